/*
 * Builds the neighbouring page for production, serves it locally and has Chromium measure two
 * tables in it. The page does the timing in its measure function; this side repeats the calls,
 * slows the processor down and prints medians beside their limits. Nothing is asserted, so a
 * figure above its limit does not fail the run.
 */
import { fileURLToPath } from "node:url";
import tailwindcss from "@tailwindcss/vite";
import react from "@vitejs/plugin-react";
import { chromium } from "playwright-core";
import { build, preview } from "vite";
import { it } from "vitest";

const RUNS = 5;
const root = fileURLToPath(new URL(".", import.meta.url));
const outDir = fileURLToPath(new URL("../../../.build/benchmarks/data-table", import.meta.url));

type Measured = { standsMs: number; longestFrameMs: number };

// The test runner sets another one, with which React would be built for development.
process.env.NODE_ENV = "production";

it("shows a long table", measureDataTable);

/** A page of 100 rows with eight columns, beside the bare table library with the same rows. */
async function measureDataTable(): Promise<void> {
  const options = { configFile: false, logLevel: "warn", root } as const;
  // The output lies outside the root, where Vite does not empty a directory unless told to.
  await build({ ...options, plugins: [react(), tailwindcss()], build: { outDir, emptyOutDir: true } });
  // Port 0 lets the system pick a free one, so the address has to be read from the server
  // afterwards.
  const server = await preview({ ...options, build: { outDir }, preview: { host: "127.0.0.1", port: 0 } });
  const browser = await chromium.launch({ executablePath: "/usr/bin/chromium", args: ["--no-sandbox"] });
  try {
    const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
    await page.goto(server.resolvedUrls?.local[0] ?? "");
    // The page sets this function last, so once it exists the tables are ready to be measured.
    await page.waitForFunction("window.measure");
    const processor = await page.context().newCDPSession(page);

    // The limits in milliseconds grow with the slowdown: 25 and 20 become 100 and 80 at 4. The
    // ratio to the bare library keeps its 1.5.
    for (const slowdown of [1, 4]) {
      await processor.send("Emulation.setCPUThrottlingRate", { rate: slowdown });
      const results = { plain: [] as Measured[], kit: [] as Measured[] };
      // The first two runs only warm the browser up. Both tables take turns, so that other work hits them alike.
      for (let run = -2; run < RUNS; run++) {
        for (const kind of ["plain", "kit"] as const) {
          const measured = (await page.evaluate(`measure("${kind}")`)) as Measured;
          if (run >= 0) results[kind].push(measured);
        }
      }
      const kit = median(results.kit.map((result) => result.standsMs));
      const plain = median(results.plain.map((result) => result.standsMs));
      const frame = median(results.kit.map((result) => result.longestFrameMs));
      const name = `data table, 100 rows${slowdown > 1 ? `, processor slowed by ${slowdown}` : ""}`;
      console.log(`${name}: stands after ${kit.toFixed(1)} ms (limit ${25 * slowdown})`);
      console.log(`${name}: ${(kit / plain).toFixed(2)} times the bare library's ${plain.toFixed(1)} ms (limit 1.5)`);
      console.log(`${name}: longest frame while scrolling ${frame.toFixed(1)} ms (limit ${20 * slowdown})`);
    }
  } finally {
    await browser.close();
    await server.close();
  }
}

/**
 * Sorts the array it is given, which here is always a fresh one from map. With five values it
 * takes index 2, the middle one; an empty array gives NaN.
 */
function median(values: number[]): number {
  return values.sort((a, b) => a - b)[Math.floor(values.length / 2)] ?? Number.NaN;
}
