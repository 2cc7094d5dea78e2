import type { ComponentPropsWithRef, FocusEvent, MouseEvent } from "react";
import { getOptionalDashboardPlatform } from "../platform/platform-registry";
import { isExternalHref, resolveDashboardHref } from "./dashboard-href";
import { useNavigationHost } from "./navigation-host";
import { useDashboardRouter } from "./use-dashboard-router";

export type DashboardLinkProps = Omit<ComponentPropsWithRef<"a">, "href"> & {
  href: string;
  locale?: string;
  /** Loads the page as soon as the pointer or the focus is on the link. */
  prefetch?: boolean;
  replace?: boolean;
  scroll?: boolean;
};

/** A link to a page of the dashboard, or out of it. */
export function DashboardLink({
  href,
  locale,
  prefetch = true,
  replace = false,
  scroll = true,
  onClick,
  onFocus,
  onMouseEnter,
  ...props
}: DashboardLinkProps) {
  const { location } = useNavigationHost();
  const router = useDashboardRouter();
  const target = resolveDashboardHref(location.href, href, locale);
  const isExternal = isExternalHref(target);

  function openTarget(event: MouseEvent<HTMLAnchorElement>) {
    onClick?.(event);
    if (!isPlainActivation(event, props)) return;
    if (!isExternal) {
      event.preventDefault();
      router[replace ? "replace" : "push"](target, { scroll });
      return;
    }
    const platform = getOptionalDashboardPlatform();
    if (platform?.surface !== "desktop") return;
    event.preventDefault();
    // The host decides which addresses may be opened, and says so itself.
    platform.openExternal(new URL(target.startsWith("//") ? `https:${target}` : target)).catch(() => {});
  }

  function prefetchTarget(event: FocusEvent | MouseEvent) {
    if (event.defaultPrevented || !prefetch || isExternal) return;
    // Whatever is wrong with the page shows when it opens.
    router.prefetch(target).catch(() => {});
  }

  return (
    <a
      {...props}
      href={target}
      onClick={openTarget}
      onFocus={(event) => {
        onFocus?.(event);
        prefetchTarget(event);
      }}
      onMouseEnter={(event) => {
        onMouseEnter?.(event);
        prefetchTarget(event);
      }}
    />
  );
}

type LinkTarget = Pick<DashboardLinkProps, "target" | "download">;

/** A click that asks for nothing special, such as a new tab or a file. */
function isPlainActivation(event: MouseEvent, { target, download }: LinkTarget): boolean {
  if (event.defaultPrevented || event.button !== 0) return false;
  if (event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return false;
  return (!target || target === "_self") && (download === undefined || download === false);
}
