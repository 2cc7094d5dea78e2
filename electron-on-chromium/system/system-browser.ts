import type { BrowserContext, Page } from "playwright-core";
import { app, appearance } from "../application/app";
import { userDataPath } from "../application/paths";
import { startChromium } from "../chromium";

/** Everything the application handed to other programs. */
export const openedLinks: string[] = [];

let browser: Promise<BrowserContext> | null = null;

/** The newest page of the browser that links open in, for tests. @internal */
export async function systemBrowserPage(): Promise<Page | null> {
  return (await browser)?.pages().at(-1) ?? null;
}

/** A second context of the same Chromium plays the system's browser; links of the application lead back into it. */
async function openSystemBrowser(): Promise<BrowserContext> {
  const first = await startChromium(userDataPath());
  const context = await first.browser()?.newContext({ viewport: null });
  if (!context) throw new Error("The system browser could not be opened");
  await context.exposeBinding("__openApplicationLink", (_, url: string) => app.openLink(url));
  await context.addInitScript(catchApplicationLinks, [...appearance.linkProtocols]);
  // A server's redirect to the application shows only here.
  context.on("request", (request) => {
    if (isApplicationLink(request.url())) app.openLink(request.url());
  });
  context.on("page", (page) => stopRedirects(context, page).catch(() => {}));
  return context;
}

function isApplicationLink(url: string): boolean {
  return appearance.linkProtocols.has(url.slice(0, url.indexOf(":")));
}

/** Chromium would ask whether to open the other program, in a box that holds up the page. */
async function stopRedirects(context: BrowserContext, page: Page): Promise<void> {
  const devtools = await context.newCDPSession(page);
  devtools.on("Fetch.requestPaused", ({ requestId, responseHeaders = [] }) => {
    const location = responseHeaders.find(({ name }) => name.toLowerCase() === "location")?.value ?? "";
    const answer = isApplicationLink(location)
      ? devtools.send("Fetch.fulfillRequest", { requestId, responseCode: 204 })
      : devtools.send("Fetch.continueRequest", { requestId });
    answer.catch(() => {});
  });
  await devtools.send("Fetch.enable", { patterns: [{ resourceType: "Document", requestStage: "Response" }] });
}

/** Runs in the browser's pages. */
function catchApplicationLinks(protocols: string[]): void {
  const page = globalThis as unknown as { navigation?: EventTarget; __openApplicationLink(url: string): void };
  page.navigation?.addEventListener("navigate", (event) => {
    const { url } = (event as Event & { destination: { url: string } }).destination;
    if (!protocols.includes(url.slice(0, url.indexOf(":")))) return;
    event.preventDefault();
    page.__openApplicationLink(url);
  });
}

export const shell = {
  async openExternal(url: string, _options?: Electron.OpenExternalOptions): Promise<void> {
    openedLinks.push(url);
    if (!/^https?:/.test(url)) return;
    browser ??= openSystemBrowser();
    const page = await (await browser).newPage();
    // An address that does not answer shows the browser's own error page.
    page.goto(url).catch(() => {});
  },

  async openPath(path: string): Promise<string> {
    openedLinks.push(path);
    return "";
  },

  showItemInFolder(_path: string): void {},
  beep(): void {},
};
