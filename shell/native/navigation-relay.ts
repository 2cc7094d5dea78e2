import type { DesktopNavigationTarget } from "#sdk/bridge";

const MAX_WAITING_TARGETS = 8;

export type NavigationRelay = {
  /** Hands a place to the page, at once or as soon as it listens. */
  deliver(target: DesktopNavigationTarget): void;
  /** The page listens: it gets all that waited. */
  pageReady(): void;
  /** The page has gone or loads anew, and must announce itself again. */
  pageGone(): void;
};

/** Keeps the places that links, menus and notifications lead to until a page can open them. */
export function createNavigationRelay(send: (target: DesktopNavigationTarget) => void): NavigationRelay {
  let isReady = false;
  let waiting: DesktopNavigationTarget[] = [];
  return {
    deliver(target) {
      if (isReady) send(target);
      else waiting = [...waiting, target].slice(-MAX_WAITING_TARGETS);
    },
    pageReady() {
      isReady = true;
      const targets = waiting;
      waiting = [];
      for (const target of targets) send(target);
    },
    pageGone() {
      isReady = false;
    },
  };
}
