import { type ChildProcess, fork, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type Browser, chromium, type Page } from "playwright-core";
import { type Deferred, deferred } from "../deferred";
import { type ComputerSettings, SETTINGS_VARIABLE } from "../settings";
import type { ControlAnswer, Controls } from "./controls";

export { findChromium } from "../find-chromium.js";
export { decryptIn, encryptIn } from "../system/secrets";
export { WITHOUT_UNSEEN_PARTS } from "../unseen-parts";
export type { MenuEntry } from "./controls";

/** Long enough for a busy machine: what never comes fails the test all the same. */
export const PATIENCE_MS = 90_000;

type StartOptions = {
  /** The built host. */
  main: string;
  /** Kept at the end when given: an application that starts again finds its files there. */
  userDataPath?: string;
  args?: string[];
  environment?: Record<string, string>;
  settings?: Partial<ComputerSettings>;
};

type RemoteControls = {
  [Name in keyof Controls]: (...args: Parameters<Controls[Name]>) => Promise<Awaited<ReturnType<Controls[Name]>>>;
};

/** An application that runs on Chromium in a process of its own, with its windows as Playwright pages. */
export class TestApplication {
  readonly userDataPath: string;
  /** Everything the host wrote so far. */
  output = "";
  readonly controls: RemoteControls;
  readonly #process: ChildProcess;
  readonly #exited: Promise<number>;
  readonly #answers = new Map<number, Deferred<unknown>>();
  #browser: Promise<Browser> | null = null;
  readonly #listens: Promise<unknown>;
  #lastCall = 0;

  constructor(private readonly options: StartOptions) {
    this.userDataPath = options.userDataPath ?? mkdtempSync(join(tmpdir(), "trovela-test-"));
    this.#process = fork(options.main, this.#arguments(options.args), { env: this.#environment(), silent: true });
    this.#exited = once(this.#process, "exit").then(([code]) => code ?? 1);
    this.#process.stdout?.on("data", (text) => (this.output += text));
    this.#process.stderr?.on("data", (text) => (this.output += text));
    this.#process.on("message", ({ id, value, error }: ControlAnswer) => {
      const answer = this.#answers.get(id);
      this.#answers.delete(id);
      if (error === undefined) answer?.resolve(value);
      else answer?.reject(new Error(error));
    });
    const listens = deferred<unknown>();
    this.#answers.set(0, listens);
    this.#listens = listens.promise;
    this.#listens.catch(() => {});
    this.#exited.then(() => {
      for (const answer of this.#answers.values()) answer.reject(new Error(`The application ended:\n${this.output}`));
      this.#answers.clear();
    });
    this.controls = new Proxy({} as RemoteControls, {
      get:
        (_, name: keyof Controls) =>
        (...args: unknown[]) =>
          this.#call(name, args),
    });
  }

  /** The page of the newest window, as soon as there is one. */
  async window(): Promise<Page> {
    return this.#page(async () => (await this.controls.windowTargets()).at(-1) ?? null);
  }

  /** The page in the system's browser that the application opened last. */
  async systemBrowser(): Promise<Page> {
    return this.#page(() => this.controls.systemBrowserTarget());
  }

  /** Starts the application once more on the same user data, as a click on its icon or a link does. */
  async startAgain(...args: string[]): Promise<number> {
    const started = spawn(process.execPath, [this.options.main, ...this.#arguments(args)], {
      env: this.#environment(),
    });
    const [code] = await once(started, "exit");
    return code;
  }

  /** Ends the application the way its user would, and removes what it wrote. */
  async stop(): Promise<number> {
    await this.#browser?.then((browser) => browser.close()).catch(() => {});
    if (this.#process.connected) this.controls.quit().catch(() => {});
    const code = await this.#exited;
    if (!this.options.userDataPath) rmSync(this.userDataPath, { recursive: true, force: true, maxRetries: 5 });
    return code;
  }

  /** Ends the application without a warning. */
  async kill(): Promise<void> {
    this.#process.kill("SIGKILL");
    await this.#exited;
  }

  #arguments(args: string[] = []): string[] {
    return [`--user-data-dir=${this.userDataPath}`, ...args];
  }

  #environment(): NodeJS.ProcessEnv {
    const { environment, settings = {} } = this.options;
    return { ...process.env, CHROMIUM_HEADLESS: "1", [SETTINGS_VARIABLE]: JSON.stringify(settings), ...environment };
  }

  async #call(name: keyof Controls, args: unknown[]): Promise<unknown> {
    await this.#listens;
    const answer = deferred<unknown>();
    if (!this.#process.connected) throw new Error(`The application ended:\n${this.output}`);
    this.#answers.set(++this.#lastCall, answer);
    this.#process.send({ id: this.#lastCall, name, args });
    return answer.promise;
  }

  async #page(target: () => Promise<string | null>): Promise<Page> {
    this.#browser ??= this.controls.debuggingAddress().then((address) => chromium.connectOverCDP(address));
    const browser = await this.#browser;
    while (true) {
      const wanted = await target();
      const pages = browser.contexts().flatMap((context) => context.pages());
      for (const page of pages) {
        if (!wanted || (await targetOf(page)) !== wanted) continue;
        page.setDefaultTimeout(PATIENCE_MS);
        return page;
      }
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  }
}

const targets = new WeakMap<Page, Promise<string>>();

/** Asked once for each page: a crashed one no longer answers. */
function targetOf(page: Page): Promise<string> {
  const target = targets.get(page) ?? askTarget(page);
  targets.set(page, target);
  return target;
}

async function askTarget(page: Page): Promise<string> {
  const devtools = await page.context().newCDPSession(page);
  const { targetInfo } = await devtools.send("Target.getTargetInfo");
  await devtools.detach();
  return targetInfo.targetId;
}
