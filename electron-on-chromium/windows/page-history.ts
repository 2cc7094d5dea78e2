import type { CDPSession, Page } from "playwright-core";

/** A window's way back and forward. The browser is asked after every navigation, since the host wants answers at once. */
export class PageHistory
  implements Pick<Electron.NavigationHistory, "canGoBack" | "canGoForward" | "goBack" | "length">
{
  #index = 0;
  #length = 0;

  constructor(private readonly navigate: (change: (page: Page) => Promise<unknown>) => Promise<void>) {}

  refresh(devtools: CDPSession): void {
    this.#read(devtools).catch(() => {});
  }

  async #read(devtools: CDPSession): Promise<void> {
    const { currentIndex, entries } = await devtools.send("Page.getNavigationHistory");
    if (currentIndex > 0 && entries[0]?.url === "about:blank") {
      // The blank page that a window begins with is none of its own: no button may lead back to it.
      await devtools.send("Page.resetNavigationHistory");
      return this.#read(devtools);
    }
    this.#index = currentIndex;
    this.#length = entries.length;
  }

  canGoBack(): boolean {
    return this.#index > 0;
  }

  canGoForward(): boolean {
    return this.#index < this.#length - 1;
  }

  getActiveIndex(): number {
    return this.#index;
  }

  length(): number {
    return this.#length;
  }

  goBack(): void {
    if (this.canGoBack()) this.navigate((page) => page.goBack()).catch(() => {});
  }

  goForward(): void {
    if (this.canGoForward()) this.navigate((page) => page.goForward()).catch(() => {});
  }
}
