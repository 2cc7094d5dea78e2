import { lstatSync, readFileSync } from "node:fs";
import { findChromium } from "../electron-on-chromium/find-chromium.js";
import { inProject } from "./project.js";
import { run } from "./run.js";

/** The ways in which systems install Chromium, each tried where its program exists. */
const PACKAGE_MANAGERS = [
  [
    ["apt-get", "update"],
    ["apt-get", "install", "--yes", "--no-install-recommends", "chromium"],
  ],
  [["dnf", "install", "--assumeyes", "chromium"]],
  [["apk", "add", "chromium"]],
];

/** A failure whose message says all that the user needs. */
export class SetupError extends Error {}

/** Installs the packages that the lock file names, when one of them is missing or another version. */
export async function installPackages() {
  if (arePackagesInstalled()) return;
  // A linked folder belongs to another checkout, which looks after it.
  if (lstatSync(inProject("node_modules"), { throwIfNoEntry: false })?.isSymbolicLink()) {
    console.log("The linked node_modules differs from package-lock.json; it is left as it is.");
    return;
  }
  console.log("Installing packages…");
  const { code } = await run("npm", ["ci", "--ignore-scripts", "--no-audit", "--no-fund"], { isShown: true });
  if (code !== 0) throw new SetupError("The packages could not be installed.");
}

function arePackagesInstalled() {
  const wanted = readPackages("package-lock.json");
  const installed = readPackages("node_modules/.package-lock.json");
  return Object.entries(wanted ?? {}).every(
    // npm leaves out what is optional and made for another system.
    ([path, { version, optional }]) => path === "" || optional || installed?.[path]?.version === version,
  );
}

/**
 * @param {string} path
 * @returns {Record<string, { version?: string, optional?: boolean }> | null}
 */
function readPackages(path) {
  try {
    return JSON.parse(readFileSync(inProject(path), "utf8")).packages;
  } catch {
    return null;
  }
}

/** The path of an installed Chromium. Root gets it installed, everyone else is told to. */
export async function requireChromium() {
  const installed = findChromium(process.env);
  if (installed) return installed;
  if (process.getuid?.() === 0) {
    console.log("Installing Chromium…");
    for (const commands of PACKAGE_MANAGERS) await runAll(commands);
    const added = findChromium(process.env);
    if (added) return added;
  }
  throw new SetupError("Chromium is missing: install it, or name its program in CHROMIUM_PATH.");
}

/** @param {string[][]} commands */
async function runAll(commands) {
  for (const [program = "", ...args] of commands) {
    const { code, output } = await run(program, args, { environment: { DEBIAN_FRONTEND: "noninteractive" } });
    if (code === 0) continue;
    // A system has one of the package managers; the others are simply not there.
    if (!output.includes("ENOENT")) console.log(output.trimEnd());
    return;
  }
}
