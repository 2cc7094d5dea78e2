import { join } from "node:path";
import { fileURLToPath } from "node:url";

/** The folder of the whole project. */
export const PROJECT = fileURLToPath(new URL("..", import.meta.url)).replace(/[/\\]$/, "");

export const inProject = (/** @type {string[]} */ ...path) => join(PROJECT, ...path);

/** The bundled platform lies one folder deep among its sources, like every module that looks for files beside it. */
export const BUILT_PLATFORM = inProject("platform-emulator", ".built", "main.js");

/** The built application: what a package would hold. */
export const BUILT_APP = inProject(".build", "app");
