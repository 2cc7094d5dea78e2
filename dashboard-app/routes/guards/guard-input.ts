import { redirect } from "@tanstack/react-router";
import { buildAccountSelectPath } from "#app/runtime";
import { decideQuickly, type Lookup } from "./route-lookups";
import type { RouterContext } from "./router-context";

/** What the router tells a guard. */
type GuardedNavigation = {
  context: RouterContext;
  params: { locale: string };
  location: { href: string; pathname: string; searchStr: string };
};

export type GuardInput = Pick<RouterContext, "platform" | "queryClient"> & {
  locale: string;
  /** The address that somebody wants to open. */
  href: string;
  pathname: string;
  search: URLSearchParams;
  lookup: Lookup;
};

/** Turns a decision into what a route runs before it loads. */
export const guardedBy =
  <Result>(decide: (input: GuardInput) => Promise<Result>) =>
  ({ context: { platform, queryClient }, params: { locale }, location }: GuardedNavigation): Promise<Result> => {
    const { href, pathname, searchStr } = location;
    const search = new URLSearchParams(searchStr);
    return decideQuickly(queryClient, (lookup) =>
      decide({ platform, queryClient, locale, href, pathname, search, lookup }),
    );
  };

/** Ends the navigation and leads elsewhere. Going back does not return to the refused page. */
export function leadTo(href: string): never {
  throw redirect({ href, replace: true });
}

/** Lets the user choose a workspace, and come back when it suits the page. */
export function leadToAccountSelection({ locale, href }: Pick<GuardInput, "locale" | "href">): never {
  return leadTo(buildAccountSelectPath({ locale, returnTo: href }));
}
