/*
 * Installs the packages first, because the generators come from them.
 */
import { generateCode } from "./build.js";
import { installPackages } from "./setup.js";

await installPackages();
await generateCode();
