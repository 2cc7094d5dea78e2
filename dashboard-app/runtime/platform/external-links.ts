import type { DashboardPlatform } from "./dashboard-platform";

const EXTERNAL_SCHEMES = ["https:", "mailto:", "tel:"];

/** Opens links that lead out of the dashboard in the system's own programs. Returns the function that ends it. */
export function interceptExternalLinks(platform: Pick<DashboardPlatform, "openExternal">): () => void {
  const openLink = (event: MouseEvent) => {
    if (event.defaultPrevented || event.button !== 0 || !(event.target instanceof Element)) return;
    const anchor = event.target.closest<HTMLAnchorElement>("a[href]");
    if (!anchor || !URL.canParse(anchor.href)) return;
    const url = new URL(anchor.href);
    if (!EXTERNAL_SCHEMES.includes(url.protocol)) return;
    event.preventDefault();
    // The host decides which addresses may be opened, and says so itself.
    platform.openExternal(url).catch(() => {});
  };
  document.addEventListener("click", openLink);
  return () => document.removeEventListener("click", openLink);
}

const BACK_BUTTON = 3;
const FORWARD_BUTTON = 4;

/** Lets the mouse's side buttons go through the window's history. Returns the function that ends it. */
export function bindMouseHistoryButtons(target: Window): () => void {
  const goThroughHistory = (event: MouseEvent) => {
    if (event.button === BACK_BUTTON) target.history.back();
    else if (event.button === FORWARD_BUTTON) target.history.forward();
    else return;
    event.preventDefault();
  };
  target.addEventListener("mouseup", goThroughHistory);
  return () => target.removeEventListener("mouseup", goThroughHistory);
}
