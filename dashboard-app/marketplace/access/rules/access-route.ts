/*
 * Decides which view an application opens with and which one lies before or after a given view.
 * The functions keep no state and rely on the order of `pages`; "review" serves as the end of the
 * list.
 */
import type { VerificationSubmissionState } from "#app/verification/readiness";
import type { PlatformAccessPage, PlatformAccessView } from "./access-pages";

type Beginning = {
  pages: readonly PlatformAccessPage[];
  state: VerificationSubmissionState;
  hasStarted: boolean;
  canOpen: (page: PlatformAccessPage) => boolean;
};

const isOpen = ({ done, required, status }: PlatformAccessPage) => !done || (!required && status === "missing");

/** Where an application goes on when the address names no step. */
export function firstPlatformAccessView({ pages, state, hasStarted, canOpen }: Beginning): PlatformAccessView {
  // Checked before `hasStarted`, so an application in one of these states shows its status even if
  // it is not marked as started.
  if (state === "in_review" || state === "processing" || state === "approved" || state === "restricted")
    return "status";
  if (!hasStarted) return "start";
  // A correction is chosen without asking `canOpen`, so a user without the right still lands on
  // the page concerned.
  const correction = state === "changes_requested" && pages.find(({ status }) => status === "action_required");
  const next = correction || pages.find((page) => !page.done && canOpen(page));
  return next ? next.id : "review";
}

/** The next step that is not done, after the given one; the end when there is none. */
export function nextPlatformAccessView(
  pages: readonly PlatformAccessPage[],
  current: PlatformAccessPage["id"] | null,
): PlatformAccessView {
  // Null or an unknown id gives -1, so the slice starts at 0 and keeps the whole list.
  const rest = pages.slice(pages.findIndex(({ id }) => id === current) + 1);
  return rest.find(isOpen)?.id ?? "review";
}

export function previousPlatformAccessView(
  pages: readonly PlatformAccessPage[],
  view: PlatformAccessView,
): PlatformAccessView | null {
  if (view === "start" || view === "status") return null;
  // From the review the index is one past the end, which leads to the last page. The first page
  // looks up index -1, finds nothing and gives null.
  const index = view === "review" ? pages.length : pages.findIndex(({ id }) => id === view);
  return pages[index - 1]?.id ?? null;
}
