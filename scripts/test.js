import { existsSync, mkdirSync, readFileSync, rmSync } from "node:fs";
import { relative } from "node:path";
import { buildApplication, generateCode } from "./build.js";
import { inProject } from "./project.js";
import { run } from "./run.js";
import { installPackages, requireChromium, SetupError } from "./setup.js";

/** @typedef {{ passed: number, failed: number }} Totals */
/** @typedef {{ status: string, fullName: string, failureMessages: string[] }} TestResult */
/** @typedef {{ numPassedTests?: number, numTotalTests?: number, testResults?: { assertionResults: TestResult[] }[] }} VitestResults */

const RESULTS = inProject(".cache", "test-results");

/** Runs every check there is, side by side where they don't need each other, and prints each one's output as a whole. */
async function test() {
  await installPackages();
  const chromium = await requireChromium();
  rmSync(RESULTS, { recursive: true, force: true });
  mkdirSync(RESULTS, { recursive: true });

  const lint = check("Formatting and lint", () => run("biome", ["check", "--error-on-warnings"]));
  const schema = check("API schema", checkSchema);
  const generated = await check("Generated code", async () => {
    await generateCode();
    return { code: 0, output: "" };
  });
  const types = check("Types", checkTypes);
  const unused = check("Nothing left unused", () => run("knip", ["--production"]));
  const units = vitest("Unit tests", "vitest.config.ts", {});
  const built = check("Build", async () => {
    await buildApplication("chromium");
    return { code: 0, output: "" };
  });
  // The real window wants the machine to itself as far as it can have it.
  await Promise.all([built, units]);
  const windows = vitest("Tests in the real window", "tests/vitest.config.ts", { CHROMIUM_PATH: chromium });

  const totals = await Promise.all([lint, schema, generated, types, unused, units, built, windows]);
  const passed = totals.reduce((sum, total) => sum + total.passed, 0);
  const failed = totals.reduce((sum, total) => sum + total.failed, 0);
  console.log(`${passed} passed, ${failed} failed`);
  return failed === 0;
}

/**
 * One step that passes or fails as a whole.
 * @param {string} name
 * @param {() => Promise<{ code: number, output: string }>} work
 * @returns {Promise<Totals>}
 */
async function check(name, work) {
  const begin = performance.now();
  const { code, output } = await work().catch((error) => ({ code: 1, output: `${error.stack ?? error}\n` }));
  report(name, begin, code === 0, output);
  return code === 0 ? { passed: 1, failed: 0 } : { passed: 0, failed: 1 };
}

/** The schema's style, and that it still reads what programs write that were built from the main branch. */
async function checkSchema() {
  const lint = await run("buf", ["lint"]);
  if (lint.code !== 0) return lint;
  // A clone that does not know the main branch is held to its own last commit.
  const { code, output } = await run("git", ["merge-base", "HEAD", "origin/main"]);
  const before = inProject(".cache", "schema-before.tar");
  const commit = code === 0 ? output.trim() : "HEAD";
  const archive = await run("git", ["archive", "--output", before, commit, "buf.yaml", "sdk/proto"]);
  // Without a history there is nothing to compare with.
  return archive.code === 0 ? run("buf", ["breaking", "--against", before]) : lint;
}

/** One import against the references makes an error in every file behind it: of these only the import itself is told. */
async function checkTypes() {
  const { code, output } = await run("tsc", ["-b"]);
  const unlisted =
    /^(.+?)\((\d+),\d+\): error TS6307: File '(.+?)' is not listed .+? project '(.+?)\/tsconfig\.json'/gm;
  const wrong = [...output.matchAll(unlisted)]
    .filter(([, file, , , project]) => inProject(file).startsWith(`${project}/`))
    .map(([, file, line, imported, project]) => {
      const [target, area] = [imported, project].map((path) => relative(inProject(), path));
      return `${file}:${line} imports ${target}, on which ${area} does not build (${area}/tsconfig.json)\n`;
    });
  return { code, output: wrong.length > 0 ? wrong.join("") : output };
}

/**
 * A step that counts its tests one by one. A skipped test counts as failed, and so does a run that ends without results.
 * @param {string} name
 * @param {string} config
 * @param {Record<string, string>} environment
 * @returns {Promise<Totals>}
 */
async function vitest(name, config, environment) {
  const begin = performance.now();
  const results = `${RESULTS}/${config.replaceAll("/", "-")}.json`;
  const { code, output } = await run(
    "vitest",
    [
      ...["run", "--root", ".", "--config", config, "--silent=passed-only"],
      ...["--reporter=default", "--reporter=json", `--outputFile.json=${results}`],
    ],
    { environment: { ...environment, NO_COLOR: "1" } },
  );
  /** @type {VitestResults} */
  const {
    numPassedTests: passed = 0,
    numTotalTests: all = 0,
    testResults = [],
  } = existsSync(results) ? JSON.parse(readFileSync(results, "utf8")) : {};
  const failed = Math.max(all - passed, code === 0 ? 0 : 1);
  report(`${name}: ${passed} of ${all}`, begin, failed === 0, output);
  const tests = testResults.flatMap(({ assertionResults }) => assertionResults);
  for (const { status, fullName, failureMessages } of tests) {
    if (status === "passed" && failureMessages.length > 0) {
      console.log(`  Passed at its second try: ${fullName}\n${failureMessages[0]}`);
    }
  }
  return { passed, failed };
}

/**
 * @param {string} name
 * @param {number} begin
 * @param {boolean} isPassed
 * @param {string} output
 */
function report(name, begin, isPassed, output) {
  const seconds = ((performance.now() - begin) / 1000).toFixed(1);
  if (!isPassed) console.log(output.trimEnd());
  console.log(`${isPassed ? "✓" : "✗"} ${name} (${seconds} s)`);
}

try {
  process.exitCode = (await test()) ? 0 : 1;
} catch (error) {
  console.error(error instanceof SetupError ? error.message : error);
  console.log("0 passed, 1 failed");
  process.exitCode = 1;
}
