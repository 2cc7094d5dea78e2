import { createContext, type ReactNode, useContext, useMemo } from "react";
import type { Locale } from "#sdk/locale";
import type { Move } from "#ui/overlays";
import { localeOfPath, normalizePath, stripLocalePrefix } from "./dashboard-href";

export type NavigationRequest = {
  href: string;
  reloadDocument: boolean;
  replace: boolean;
  resetScroll: boolean;
};

/** What moves between pages. The route tree hands it in; screens use the hooks and the link. */
export type NavigationHost = {
  location: { hash: string; href: string; pathname: string; search: string };
  params?: Record<string, string | undefined>;
  navigate(request: NavigationRequest): Promise<void>;
  preload?(href: string): Promise<void>;
  /** Fetches a page's code, and asks nothing of the platform yet. It stays the same function from page to page. */
  fetchCode?(href: string): Promise<void>;
  /**
   * Is asked before another address opens, however somebody gets there. Returns the function that ends it. It stays the same
   * function from page to page.
   */
  beforeLeaving?(mayLeave: (move: Move) => Promise<boolean>): () => void;
  back(): void;
  forward(): void;
  /** Reads the data of the open pages anew. */
  refresh(): Promise<void>;
};

const NavigationContext = createContext<NavigationHost | null>(null);
const DestinationContext = createContext("/");

type DashboardNavigationProviderProps = {
  host: NavigationHost;
  /** The path that was asked for last; its page may still be on the way. */
  destination?: string;
  children: ReactNode;
};

export function DashboardNavigationProvider({ host, destination, children }: DashboardNavigationProviderProps) {
  return (
    <NavigationContext value={host}>
      <DestinationContext value={destination ?? host.location.pathname}>{children}</DestinationContext>
    </NavigationContext>
  );
}

/** Where a click has led, without the language, for what answers it at once. The page itself reads `usePathname`. */
export const useDestination = (): string => stripLocalePrefix(normalizePath(useContext(DestinationContext)));

export function useNavigationHost(): NavigationHost {
  const host = useContext(NavigationContext);
  if (host) return host;
  throw new Error(
    "Dashboard navigation host is not configured. Wrap dashboard screens in DashboardNavigationProvider.",
  );
}

export type DashboardLocation = {
  hash: string;
  href: string;
  locale: Locale;
  localizedPathname: string;
  /** The path without its language, as screens write it. */
  pathname: string;
  searchParams: URLSearchParams;
};

export function useDashboardLocation(): DashboardLocation {
  const { location } = useNavigationHost();
  const { hash, href, pathname, search } = location;
  const searchParams = useMemo(() => new URLSearchParams(search), [search]);
  return useMemo(
    () => ({
      hash,
      href,
      locale: localeOfPath(pathname),
      localizedPathname: pathname,
      pathname: stripLocalePrefix(normalizePath(pathname)),
      searchParams,
    }),
    [hash, href, pathname, searchParams],
  );
}

export const usePathname = (): string => useDashboardLocation().pathname;
export const useSearchParams = (): URLSearchParams => useDashboardLocation().searchParams;

const noParams: Record<string, string | undefined> = {};
export const useRouteParams = (): Record<string, string | undefined> => useNavigationHost().params ?? noParams;
