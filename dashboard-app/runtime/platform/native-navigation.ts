import type { DesktopBridge, DesktopNavigationTarget, DesktopSection } from "#sdk/bridge";
import { isSupportedLocale } from "#sdk/locale";

const WORKSPACES = ["business", "driver", "fleet"];
const DRIVER_SHELL_SECTIONS: Record<DesktopSection, string> = {
  inbox: "",
  "new-order": "/assignments",
  orders: "/assignments",
  settings: "/settings",
};

/** Where a menu, link or notification leads from the page that is open: it stays in the same language and workspace. */
export function resolveNativeNavigationHref(target: DesktopNavigationTarget, currentPathname: string): string {
  const [first, second, third] = currentPathname.split("/").filter(Boolean);
  const locale = `/${isSupportedLocale(first) ? first : "de"}`;
  const workspace = second && WORKSPACES.includes(second) ? second : undefined;
  const home = workspace ? `${locale}/${workspace}` : locale;
  const driverShell = workspace === "fleet" && third === "driver" ? `${locale}/fleet/driver` : undefined;

  switch (target.type) {
    case "mission": {
      const query = new URLSearchParams({ section: "missions", mission: target.campaignId });
      if (target.participationId) query.set("participation", target.participationId);
      return `${driverShell ?? home}/promotions?${query}`;
    }
    case "section": {
      if (driverShell) return driverShell + DRIVER_SHELL_SECTIONS[target.section];
      if (target.section !== "new-order") return `${home}/${target.section}`;
      return `${home}/${workspace === undefined || workspace === "business" ? "order" : "orders"}`;
    }
    case "conversation":
      return `${home}/inbox?conversationId=${encodeURIComponent(target.conversationId)}`;
    case "order":
      return `${home}/orders?orderId=${encodeURIComponent(target.orderId)}`;
  }
}

type NavigableRouter = {
  navigate(options: { href: string }): unknown;
  subscribe(event: "onResolved", listener: () => void): () => void;
  state: { resolvedLocation?: { pathname: string } | undefined };
};

/** On these pages nobody is in a workspace yet. */
const WAYS_IN = ["sign-in", "account-type", "account-profile", "account-select", "onboarding"];

/**
 * Lets the host lead the page somewhere. Whoever still signs in or chooses his workspace gets there as soon as he is in it.
 * Resolves with the function that ends it, once the host knows.
 */
export async function connectNativeNavigation(
  native: DesktopBridge["native"],
  router: NavigableRouter,
): Promise<() => void> {
  let wanted: DesktopNavigationTarget | undefined;
  function lead(): void {
    const { resolvedLocation: shown } = router.state;
    if (!wanted || !shown || WAYS_IN.includes(shown.pathname.split("/")[2] ?? "")) return;
    const href = resolveNativeNavigationHref(wanted, shown.pathname);
    wanted = undefined;
    router.navigate({ href });
  }
  const stopWaiting = router.subscribe("onResolved", lead);
  const stop = await native.navigationReady((target) => {
    wanted = target;
    lead();
  });
  return () => {
    stopWaiting();
    stop();
  };
}
