/*
 * Gives screens push, replace and prefetch on top of the navigation host. Each address is first
 * resolved against the host's current location, which adds the language, and only then handed on.
 * Back, forward and refresh go straight to the host.
 */
import { useMemo } from "react";
import { isExternalHref, resolveDashboardHref } from "./dashboard-href";
import { useNavigationHost } from "./navigation-host";

export type NavigateOptions = {
  locale?: string;
  scroll?: boolean;
  reloadDocument?: boolean;
};

export type DashboardRouter = {
  push(href: string, options?: NavigateOptions): Promise<void>;
  replace(href: string, options?: NavigateOptions): Promise<void>;
  prefetch(href: string, options?: { locale?: string }): Promise<void>;
  back(): void;
  forward(): void;
  refresh(): Promise<void>;
};

/** Moves between pages: `/orders` leads to the orders in the language that is open. */
export function useDashboardRouter(): DashboardRouter {
  const host = useNavigationHost();
  // The router stays the same object while the host does, so it can be used in dependency lists.
  return useMemo(() => {
    const go = async (href: string, replace: boolean, options: NavigateOptions = {}) => {
      // Resolving throws on a forbidden scheme or an unknown language; inside the async function
      // this becomes a rejected promise.
      const target = resolveDashboardHref(host.location.href, href, options.locale);
      await host.navigate({
        href: target,
        replace,
        resetScroll: options.scroll ?? true,
        reloadDocument: options.reloadDocument === true || isExternalHref(target),
      });
    };
    return {
      push: (href, options) => go(href, false, options),
      replace: (href, options) => go(href, true, options),
      async prefetch(href, { locale } = {}) {
        const target = resolveDashboardHref(host.location.href, href, locale);
        // Pages outside the dashboard are not preloaded, and a host without preload makes this do
        // nothing.
        if (!isExternalHref(target)) await host.preload?.(target);
      },
      back: () => host.back(),
      forward: () => host.forward(),
      refresh: () => host.refresh(),
    };
  }, [host]);
}
