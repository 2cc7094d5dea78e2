/*
 * Measures how soon the first rows of the orders page show, first for the whole application from
 * its npm command, then within the page alone. The first test prepares a signed-in state during an
 * unmeasured start, which the measured starts then find on disk. Each start polls the
 * application's pages through a debugging port, and ends the whole process group before it gives
 * its time. The second test compares the page with and without a delay on its requests.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as wait } from "node:timers/promises";
import { type Browser, chromium } from "playwright-core";
import { it } from "vitest";
import { startPlatform } from "#platform";
import { benchmark, listRows, openDashboard } from "../support";
import { writeLastRoute, writeSignedInState } from "../support/signed-in-state";

const WHO = "tobias.arndt@trovela.example";
const FIRST_ROW = "tbody tr[tabindex]";

it("opens", async () => {
  const files = mkdtempSync(join(tmpdir(), "trovela-bench-"));
  const platformPort = await freePort();
  // Lies in the directory that the measured starts get as XDG_CONFIG_HOME. The unmeasured start
  // gets another one, so it leaves nothing here itself.
  const userDataPath = join(files, "Trovela Dashboard");
  mkdirSync(userDataPath);
  // The platform keeps who is signed in until the next start.
  await start({ files: join(files, "signed-out"), platformPort, until: "#root *" }, async () => {
    // Must run while the first start is still up, since it talks to the platform on this port. The
    // measured starts use the same port, so the state written here fits them.
    await writeSignedInState({ userDataPath, apiOrigin: `http://127.0.0.1:${platformPort}`, email: WHO });
    writeLastRoute(userDataPath, "/en/fleet/orders");
  });
  await benchmark("npm start to the first rows", 2500, () => start({ files, platformPort, until: FIRST_ROW }));
  rmSync(files, { recursive: true, force: true, maxRetries: 5 });
});

it("waits for few answers one after the other", async () => {
  const platform = await startPlatform();
  const timeFirstRows = async (delayMs: number) => {
    const lift = platform.faults.add({ path: "/", delayMs });
    const { page, close } = await openDashboard({
      signedInAs: WHO,
      path: "/en/fleet/orders",
      platform,
    });
    await listRows(page).first().waitFor();
    // The page's clock begins with its navigation, so the time to open a browser is not in the
    // figure.
    const time = await page.evaluate(() => performance.now());
    await close();
    lift();
    return time;
  };
  await benchmark("First rows from the page's start, with empty caches", 700, () => timeFirstRows(0));
  // Only the added time counts. Two requests that wait for each other add about 200 ms and stay
  // within 220, while a third in the row would add about 300 and exceed it.
  await benchmark("First rows, later with 100 ms on every request", 220, async () => {
    const near = await timeFirstRows(0);
    return (await timeFirstRows(100)) - near;
  });
  await platform.stop();
});

type Start = { files: string; platformPort: number; until: string };

/** Starts the application as people do, until something shows. Ends it after whatever is to be done meanwhile. */
async function start({ files, platformPort, until }: Start, meanwhile?: () => Promise<void>): Promise<number> {
  const port = await freePort();
  const begin = performance.now();
  const application = spawn("npm", ["start"], {
    env: {
      ...process.env,
      XDG_CONFIG_HOME: files,
      TROVELA_PLATFORM_PORT: String(platformPort),
      CHROMIUM_HEADLESS: "1",
      CHROMIUM_DEBUGGING_PORT: String(port),
    },
    detached: true,
    stdio: "ignore",
  });
  // Listened for right away, as an exit that came before the listener would leave the wait at the
  // end hanging.
  const exited = once(application, "exit");
  const browser = await connect(port);
  while (!(await shows(browser, until))) await wait(10);
  const time = performance.now() - begin;
  await meanwhile?.();
  await browser.close();
  // The whole group, as Ctrl+C in a terminal does.
  if (application.pid) process.kill(-application.pid, "SIGINT");
  // The next run uses the same files, so it must not begin before this one has ended.
  await exited;
  return time;
}

async function connect(port: number): Promise<Browser> {
  while (true) {
    // Connecting fails until the application's browser listens, so a failure here means not yet,
    // and the loop tries again.
    const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`).catch(() => null);
    if (browser) return browser;
    await wait(10);
  }
}

async function shows(browser: Browser, selector: string): Promise<boolean> {
  const pages = browser.contexts().flatMap((context) => context.pages());
  // A page that navigates or closes meanwhile rejects the call. That counts as not shown, and the
  // caller looks again.
  const found = pages.map((page) =>
    page.evaluate((wanted) => Boolean(document.querySelector(wanted)?.textContent), selector).catch(() => false),
  );
  return (await Promise.all(found)).includes(true);
}

async function freePort(): Promise<number> {
  const server = createServer().listen(0, "127.0.0.1");
  await once(server, "listening");
  // Read before the server closes, for a closed server has no address any more.
  const address = server.address();
  server.close();
  return typeof address === "object" && address ? address.port : 0;
}
