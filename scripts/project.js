import { join } from "node:path";
import { fileURLToPath } from "node:url";

/** The folder of the whole project. */
export const PROJECT = fileURLToPath(new URL("..", import.meta.url)).replace(/[/\\]$/, "");

export const inProject = (/** @type {string[]} */ ...path) => join(PROJECT, ...path);

/** The built application: what a package would hold. */
export const BUILT_APP = inProject(".build", "app");
