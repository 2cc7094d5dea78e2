/*
 * Gives components one function to open a tour. An opener provided by a surrounding page wins;
 * otherwise the function navigates to the dispatch board with the tour in the query.
 */
import { createContext, type ReactNode, useContext } from "react";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";

type OpenTour = (tourId: string) => void;

const OpenerContext = createContext<OpenTour | null>(null);

const DISPATCH_PATH = "/fleet/dispatch";

/** Lets a page open tours beside what it shows, instead of leading to the dispatch board. */
export function TourSheetOpenerProvider({ open, children }: { open: OpenTour | null; children: ReactNode }) {
  return <OpenerContext value={open}>{children}</OpenerContext>;
}

export function useOpenTourSheet(): OpenTour {
  const opener = useContext(OpenerContext);
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  // Comes after all hooks, so their order stays the same with and without an opener.
  if (opener) return opener;
  return (tourId) => {
    const isThere = pathname === DISPATCH_PATH;
    // On the board the other parameters are kept: `?view=week` becomes `?view=week&tour=t7`. From
    // elsewhere the query starts empty.
    const query = new URLSearchParams(isThere ? searchParams : undefined);
    query.set("tour", tourId);
    const href = `${DISPATCH_PATH}?${query}`;
    // Replacing adds no history entry, so going back leaves the board instead of stepping through
    // each opened tour.
    if (isThere) router.replace(href, { scroll: false });
    else router.push(href);
  };
}
