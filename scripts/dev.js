import { once } from "node:events";
import { cpSync, mkdirSync, readFileSync, rmSync, watch, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import { dirname } from "node:path";
import { openApplication } from "./application.js";
import { generateCode, writePackageFile } from "./build.js";
import { buildHost } from "./build-host.js";
import { startPlatform } from "./platform.js";
import { inProject } from "./project.js";
import { chooseRuntime } from "./runtime.js";
import { installPackages, SetupError } from "./setup.js";

/** An application of its own. `npm start`, tests and packages never look here. */
const APP = inProject(".build", "development");
const WEB_PAGES = `${APP}/web`;

/** One save can raise several events. */
const QUIET_MS = 100;

/** Opens the application as `npm start` does, but with pages from Vite's server, and follows every change. */
async function develop() {
  await installPackages();
  const [runtime] = await Promise.all([chooseRuntime(), generateCode()]);
  rmSync(APP, { recursive: true, force: true });
  const platform = await startPlatform(process.argv.includes("--fresh") ? ["--fresh"] : [], {
    program: [
      inProject("node_modules", "tsx", "dist", "cli.mjs"),
      "watch",
      "--clear-screen=false",
      "platform-emulator/main.ts",
    ],
    environment: { TROVELA_WEB_PAGES: WEB_PAGES },
  });
  await servePages(Number(new URL(platform.origin).port) + 1);
  writePackageFile(APP);

  let generated = Promise.resolve();
  follow("sdk/proto", () => {
    generated = generated.then(generateCode).catch((error) => console.error(error.message));
  });

  /** @type {import("node:child_process").ChildProcess | undefined} */
  let application;
  let isOver = false;
  for (const signal of ["SIGINT", "SIGTERM"]) {
    process.on(signal, () => {
      isOver = true;
      application?.kill("SIGTERM");
    });
  }
  let isOutdated = false;
  follow("shell", () => {
    isOutdated = true;
    application?.kill("SIGTERM");
  });
  console.log(`Any browser shows the dashboard at ${platform.origin}/`);
  do {
    isOutdated = false;
    const host = {
      folder: inProject("shell"),
      entry: "development/main.ts",
      outDir: `${APP}/host`,
      runtime: runtime.name,
    };
    await buildHost(host).catch((error) => console.error(error.message));
    if (isOutdated || isOver) continue;
    application = openApplication(APP, runtime, platform.origin);
    await once(application, "exit");
  } while (isOutdated && !isOver);
  await platform.stop();
  process.exit();
}

/**
 * Starts Vite's server for the pages' code. The pages themselves lie where the platform and the host look for built ones, so
 * that both serve them from the usual addresses.
 * @param {number} port
 */
async function servePages(port) {
  const vite = await import("vite");
  const origin = `http://127.0.0.1:${port}`;
  // With a server of its own, Vite would end this process before the platform has written down its state.
  const http = createServer();
  const server = await vite.createServer({
    configFile: inProject("renderer", "development", "vite.config.ts"),
    mode: "web",
    appType: "custom",
    clearScreen: false,
    server: { middlewareMode: true, ws: { server: http }, origin },
  });
  http.on("request", server.middlewares);
  await once(http.listen(port, "127.0.0.1"), "listening");

  const pages = { "index.html": `${APP}/renderer/main_window/index.html`, "web.html": `${WEB_PAGES}/web.html` };
  for (const [name, target] of Object.entries(pages)) {
    const html = await server.transformIndexHtml(
      `/renderer/${name}`,
      readFileSync(inProject("renderer", name), "utf8"),
    );
    mkdirSync(dirname(target), { recursive: true });
    cpSync(inProject("renderer", "public"), dirname(target), { recursive: true });
    const address = (/** @type {string} */ path) => new URL(path, `${origin}/renderer/`).href;
    writeFileSync(target, html.replaceAll(/(?<=type="module" src="|from ")\.?\/[^"]+/g, address));
  }
  cpSync(inProject("renderer", "web", "files"), WEB_PAGES, { recursive: true });
}

/**
 * @param {string} folder
 * @param {() => void} work
 */
function follow(folder, work) {
  /** @type {NodeJS.Timeout | undefined} */
  let timer;
  watch(inProject(folder), { recursive: true }, () => {
    clearTimeout(timer);
    timer = setTimeout(work, QUIET_MS);
  });
}

try {
  await develop();
} catch (error) {
  console.error(error instanceof SetupError ? error.message : error);
  process.exit(1);
}
