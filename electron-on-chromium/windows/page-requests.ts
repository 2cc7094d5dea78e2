import type { BrowserContext, Frame, Page, Request as PageRequest, Route } from "playwright-core";
import { fromBrowserAddress, isOwnAddress, toBrowserHeader } from "../addresses";
import { userDataPath } from "../application/paths";
import { hasDisplay, startChromium } from "../chromium";
import type { Protocol } from "../network/protocol";

/** What the browser's requests need to know of a window. */
type PageOwner = { allowsNavigation(url: string): boolean; session: { protocol: Protocol } };

const owners = new Map<Page, PageOwner>();
let prepared: Promise<BrowserContext> | null = null;
let firstPageTaken = false;

/** Starts the browser before the first window needs it. */
export function prepareBrowser(): Promise<BrowserContext> {
  prepared ??= startChromium(userDataPath()).then(async (context) => {
    await context.route(() => true, answer);
    return context;
  });
  return prepared;
}

/** A page for one window. Its requests for own schemes are answered by the host, its navigations judged by it. */
export async function claimPage(owner: PageOwner): Promise<Page> {
  const context = await prepareBrowser();
  // The browser begins with a blank page. Unseen, it stays: Chromium ends with its last page.
  const blank = hasDisplay && !firstPageTaken ? context.pages()[0] : undefined;
  firstPageTaken = true;
  const page = blank ?? (await context.newPage());
  owners.set(page, owner);
  page.on("close", () => owners.delete(page));
  return page;
}

async function answer(route: Route): Promise<void> {
  const request = route.request();
  const frame = frameOf(request);
  const owner = frame && owners.get(frame.page());
  // A new window that the host has not allowed.
  if (!owner) return route.abort();

  const url = fromBrowserAddress(request.url());
  const isPageNavigation = request.isNavigationRequest() && !frame.parentFrame();
  if (isPageNavigation && !owner.allowsNavigation(url)) return route.abort("aborted");
  const { protocol } = owner.session;
  if (!isOwnAddress(url) && !protocol.isProtocolHandled(new URL(url).protocol.slice(0, -1))) return route.continue();

  try {
    const sent = request.postDataBuffer();
    const body = sent && Uint8Array.from(sent);
    const response = await protocol.answer(
      new Request(url, { method: request.method(), headers: request.headers(), body }),
    );
    // Node has unpacked the body.
    const received = [...response.headers].filter(([name]) => name !== "content-encoding");
    const headers = received.map(([name, value]) => [name, toBrowserHeader(value)]);
    await route.fulfill({
      status: response.status,
      headers: Object.fromEntries(headers),
      body: Buffer.from(await response.arrayBuffer()),
    });
  } catch {
    // The handler failed, or the page left before its answer came.
    await route.abort("failed").catch(() => {});
  }
}

/** A page that is only just opening has no frame to name yet. */
function frameOf(request: PageRequest): Frame | null {
  try {
    return request.frame();
  } catch {
    return null;
  }
}
