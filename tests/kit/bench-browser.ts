import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, onTestFinished } from "vitest";
import { PATIENCE_MS } from "#electron-on-chromium/testing";
import type { BenchPart } from "#ui/bench";
import { startBrowser } from "../support";
import { buildBench, serveBench } from "./bench-server";

const axeSource = readFileSync(createRequire(import.meta.url).resolve("axe-core/axe.min.js"), "utf8");

export type BenchView = { locale?: string; width?: number; parts?: BenchPart[] };

/**
 * One bench and one browser for all tests of a file. The function given back opens it for one test, and collects what the
 * browser refuses or reports as an error.
 */
export function sharedBench() {
  let bench: Awaited<ReturnType<typeof serveBench>>;
  let browser: Browser;
  beforeAll(async () => {
    await buildBench();
    bench = await serveBench();
    browser = await startBrowser();
  });
  afterAll(async () => {
    await browser?.close();
    bench?.close();
  });

  return async ({ locale = "en", width = 1440, parts = [] }: BenchView = {}) => {
    const context = await browser.newContext({ viewport: { width, height: 900 }, reducedMotion: "reduce" });
    onTestFinished(() => context.close());
    context.setDefaultTimeout(PATIENCE_MS);
    const page = await context.newPage();
    const complaints: string[] = [];
    page.on("pageerror", (error) => complaints.push(error.message));
    page.on("console", (message) => {
      if (message.type() === "error" && !message.text().includes("404")) complaints.push(message.text());
    });
    await page.goto(
      `${bench.url}?${new URLSearchParams([["locale", locale], ...parts.map((part) => ["part", part])])}`,
    );
    await page.getByRole("heading", { level: 1 }).waitFor();
    await page.evaluate(axeSource);
    return { page, complaints };
  };
}

/** What axe finds in a part of the page, without the colors that are fixed although they miss a contrast of 4.5:1. */
export async function accessibilityFaults(page: Page, part: string, fixedColors: string): Promise<string[]> {
  return page.evaluate(
    async ([part, fixedColors]) => {
      const { axe } = window as unknown as { axe: typeof import("axe-core") };
      const { violations } = await axe.run(part, {
        resultTypes: ["violations"],
        // What floats above the page belongs to none of its landmarks.
        rules: { region: { enabled: part === "html" } },
      });
      return violations.flatMap(({ id, nodes }) =>
        nodes
          .filter(({ target }) => {
            const element = document.querySelector(String(target[0]));
            return !(id === "color-contrast" && element?.matches(fixedColors));
          })
          .map(({ html, failureSummary }) => `${id}: ${html.slice(0, 200)} ${failureSummary}`),
      );
    },
    [part, fixedColors] as const,
  );
}
