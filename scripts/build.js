import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { buildHost } from "./build-host.js";
import { BUILT_APP, inProject } from "./project.js";
import { runPackageProgram } from "./run.js";
import { whenStale } from "./stale.js";

const SHARED_SOURCES = ["package-lock.json", "package.json", "scripts", "sdk", "auth-config"];
const PAGE_SOURCES = [...SHARED_SOURCES, "locales", "ui", "web-maps", "dashboard-app", "renderer"];

/** Writes the code that others are compiled with: the messages of the platform's API, and the tree of routes. */
export async function generateCode() {
  await Promise.all([
    whenStale({
      name: "messages",
      sources: ["package-lock.json", "buf.yaml", "buf.gen.yaml", "scripts/protoc-gen-method-paths.js", "sdk/proto"],
      makes: ["sdk/gen"],
      work: () => runPackageProgram("buf", "generate"),
    }),
    existsSync(inProject("dashboard-app", "routes", "tree")) &&
      whenStale({
        name: "routes",
        sources: ["package-lock.json", "renderer/tsr.config.json", "dashboard-app/routes/tree"],
        makes: ["dashboard-app/routes/route-tree.gen.ts"],
        work: generateRouteTree,
      }),
  ]);
}

async function generateRouteTree() {
  const { Generator, getConfig } = await import("@tanstack/router-generator");
  const root = inProject("renderer");
  await new Generator({ root, config: getConfig({}, root) }).run();
}

/**
 * Builds what the desktop application consists of, as far as it is stale.
 * @param {"electron" | "chromium"} runtime
 */
export async function buildApplication(runtime) {
  await generateCode();
  await Promise.all([
    buildPages("desktop", ".build/app/renderer/main_window"),
    existsSync(inProject("renderer", "web.html")) && buildPages("web", ".build/web"),
    whenStale({
      name: `host-on-${runtime}`,
      sources: [...SHARED_SOURCES, "shell", ...(runtime === "chromium" ? ["electron-on-chromium"] : [])],
      makes: [".build/app/host/bridge.cjs"],
      work: () => buildHost({ folder: inProject("shell"), outDir: inProject(".build/app/host"), runtime }),
    }),
  ]);
  writePackageFile(BUILT_APP);
}

/**
 * @param {"desktop" | "web"} mode
 * @param {string} outDir
 */
function buildPages(mode, outDir) {
  return whenStale({
    name: `pages-${mode}`,
    sources: PAGE_SOURCES,
    makes: [outDir],
    // A process of its own: whoever asks for the pages may run in another mode, and React would follow it.
    work: () => runPackageProgram("vite", "build", "renderer", "--mode", mode, "--outDir", inProject(outDir)),
  });
}

/**
 * Electron reads the application's name and version from here.
 * @param {string} folder
 */
export function writePackageFile(folder) {
  const { name, productName, version, description } = JSON.parse(readFileSync(inProject("package.json"), "utf8"));
  mkdirSync(folder, { recursive: true });
  const file = { name, productName, version, description, type: "module", main: "host/main.js" };
  writeFileSync(`${folder}/package.json`, `${JSON.stringify(file, null, 2)}\n`);
}
