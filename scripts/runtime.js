import { lookup } from "node:dns/promises";
import { existsSync, readFileSync } from "node:fs";
import { inProject } from "./project.js";
import { run } from "./run.js";
import { requireChromium } from "./setup.js";

const DOWNLOAD_HOST = "github.com";

export const hasDisplay = process.platform !== "linux" || Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY);

/**
 * What the application opens on: Electron where its program is there or can be had, else an installed Chromium. Electron
 * needs a display, Chromium does without.
 * @returns {Promise<{ name: "electron" | "chromium", program: string }>}
 */
export async function chooseRuntime() {
  const electron = hasDisplay && (findElectron() ?? (await downloadElectron()));
  if (electron) return { name: "electron", program: electron };
  return { name: "chromium", program: await requireChromium() };
}

function findElectron() {
  const folder = inProject("node_modules", "electron");
  if (!existsSync(`${folder}/path.txt`)) return null;
  const program = `${folder}/dist/${readFileSync(`${folder}/path.txt`, "utf8")}`;
  return existsSync(program) ? program : null;
}

async function downloadElectron() {
  const isOnline = await lookup(DOWNLOAD_HOST).then(
    () => true,
    () => false,
  );
  if (!isOnline) return null;
  console.log("Downloading Electron…");
  await run(process.execPath, [inProject("node_modules", "electron", "install.js")]);
  return findElectron();
}
