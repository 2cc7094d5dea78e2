/*
 * Finds the application's package and answers where its folders lie. Package folder, name and
 * version are worked out once on import, while the named paths are computed at each call from a
 * chosen value or else a default. Defaults build on one another, so choosing one path can move
 * others.
 */
import { mkdirSync, readFileSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { dirname, join, resolve } from "node:path";

type PackageFile = { name?: string; productName?: string; version?: string };

const USER_DATA_SWITCH = "--user-data-dir=";
const chosen = new Map<string, string>();

/** The folder of the package that the running script belongs to. */
export const appPath = findPackageFolder(dirname(resolve(process.argv[1] ?? ".")));

export const appPackage = readPackage(appPath) ?? {};
export const appName = appPackage.productName ?? appPackage.name ?? "Electron";

export function userDataPath(): string {
  return pathOf("userData");
}

export function setPath(name: string, path: string): void {
  chosen.set(name, path);
}

/**
 * Asking for the user-data folder also creates it, so callers can write there at once. After
 * `setPath("userData", "/x")`, "logs" gives `/x/logs`.
 */
export function pathOf(name: string): string {
  const path = chosen.get(name) ?? defaultPath(name);
  if (name === "userData") mkdirSync(path, { recursive: true });
  return path;
}

function defaultPath(name: string): string {
  const home = homedir();
  switch (name) {
    case "home":
      return home;
    case "temp":
      return tmpdir();
    case "exe":
      return process.execPath;
    case "appData":
      if (process.platform === "darwin") return join(home, "Library", "Application Support");
      return (
        (process.platform === "win32" ? process.env.APPDATA : process.env.XDG_CONFIG_HOME) ?? join(home, ".config")
      );
    case "userData":
    case "sessionData": {
      // The switch wins over the default: `--user-data-dir=data` gives `data` below the working
      // directory.
      const given = process.argv.find((argument) => argument.startsWith(USER_DATA_SWITCH));
      return given ? resolve(given.slice(USER_DATA_SWITCH.length)) : join(pathOf("appData"), appName);
    }
    case "logs":
    case "crashDumps":
      return join(pathOf("userData"), name);
    default:
      // An unlisted name does not fail: "downloads" becomes `Downloads` in the home folder.
      return join(home, `${name.charAt(0).toUpperCase()}${name.slice(1)}`);
  }
}

function findPackageFolder(folder: string): string {
  // The root is its own parent, which ends the climb when no package is found.
  if (readPackage(folder) || folder === dirname(folder)) return folder;
  return findPackageFolder(dirname(folder));
}

function readPackage(folder: string): PackageFile | null {
  try {
    return JSON.parse(readFileSync(join(folder, "package.json"), "utf8"));
  } catch {
    // A missing and an unparsable file count alike as no package, so the search goes on above.
    return null;
  }
}
