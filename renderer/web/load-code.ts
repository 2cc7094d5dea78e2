import { sayThatLineIsGone } from "./line-notice";

const FIRST_PAUSE_MS = 500;
const LONGEST_PAUSE_MS = 10_000;

const files = new Map<string, Promise<void>>();
/** While it lasts, a single file is asked for, and all others wait. */
let outage: Promise<void> | undefined;

/**
 * Every `import()` of the pages for browsers goes through here, with the files that it needs. A browser that could not fetch a
 * module once never asks for it again, so nothing is imported before its files are in the browser's cache: whoever wants code
 * while the network is away gets it afterwards.
 */
export async function loadCode<Code>(load: () => Promise<Code>, needed: string[] = []): Promise<Code> {
  await Promise.all(needed.map(bring));
  return load();
}

function bring(path: string): Promise<void> {
  const { href } = new URL(path, window.location.origin);
  const coming = files.get(href) ?? (isInPage(href) ? Promise.resolve() : fetchPatiently(href));
  files.set(href, coming);
  return coming;
}

const isInPage = (href: string): boolean =>
  [...document.querySelectorAll<HTMLLinkElement | HTMLScriptElement>("link, script")].some(
    (element) => ("href" in element ? element.href : element.src) === href,
  );

async function fetchPatiently(href: string): Promise<void> {
  while (!(await isAnswered(href))) {
    outage ??= untilAnswered(href).finally(() => {
      outage = undefined;
    });
    await outage;
  }
  if (href.endsWith(".css")) await addStyles(href);
}

async function untilAnswered(href: string): Promise<void> {
  let pauseMs = FIRST_PAUSE_MS;
  let takeBack: (() => void) | undefined;
  while (true) {
    await pause(pauseMs);
    if (await isAnswered(href)) break;
    // Else a press on whatever needs the code would have no effect, and no word.
    takeBack ??= sayThatLineIsGone();
    pauseMs = Math.min(pauseMs * 3, LONGEST_PAUSE_MS);
  }
  takeBack?.();
}

/** Ends early when the browser has its line back. */
const pause = (pauseMs: number): Promise<void> =>
  new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      window.removeEventListener("online", end);
      resolve();
    };
    const timer = setTimeout(end, pauseMs);
    window.addEventListener("online", end);
  });

/** A file that is gone, as after an update, is an answer too: its import fails, and the page is loaded anew. */
async function isAnswered(href: string): Promise<boolean> {
  try {
    const answer = await fetch(href);
    await answer.arrayBuffer();
    return answer.status < 500;
  } catch {
    return false;
  }
}

function addStyles(href: string): Promise<void> {
  const link = Object.assign(document.createElement("link"), { rel: "stylesheet", crossOrigin: "", href });
  return new Promise((resolve) => {
    link.onload = () => resolve();
    link.onerror = () => resolve();
    document.head.append(link);
  });
}
