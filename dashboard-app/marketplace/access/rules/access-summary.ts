/*
 * Works out what a fleet still has to do, which texts tell it so, and how far the marketplace is
 * open to it. `platformAccessOpenSteps` is the base: the summary builds its title and body on its
 * result, and the gate uses it to limit fleets that are otherwise eligible. It answers only for
 * approved fleets and those under review or processing. The functions return text keys and states
 * and leave the display to the caller.
 */
import type { FleetMarketplaceReadiness, VerificationSubmissionState } from "#app/verification/readiness";
import { type PlatformAccessPage, type PlatformAccessPageId, platformAccessPages } from "./access-pages";

export type PlatformAccessOpenStep =
  | { id: PlatformAccessPageId | "identity_check"; page: PlatformAccessPage }
  /** The permission to write invoices has no page of its own. */
  | { id: "invoice_mandate"; page?: undefined };

/** What an approved fleet, or one that is being reviewed, still has to do. */
export type PlatformAccessOpenSteps = {
  kind: "open_steps" | "update_required";
  body: "panel.openSteps" | "updateRequired.body" | "updateRequired.bodyUntil" | "updateRequired.bodyBlocked";
  steps: PlatformAccessOpenStep[];
  /** The day on which access ends. */
  endsAt: string | null;
  /**
   * The first step this user can act on, or null when all open steps belong to somebody else.
   */
  target: PlatformAccessOpenStep | null;
};

export type StepOptions = { actionable?: (page: PlatformAccessPage) => boolean; now?: number };

const IN_HANDS: readonly VerificationSubmissionState[] = ["in_review", "processing"];

/** When access ends unless the fleet acts: the earlier of the two dates. */
const accessEndsAt = ({ requirementsDueAt, changeReviewDeadline }: FleetMarketplaceReadiness): string | null =>
  [requirementsDueAt, changeReviewDeadline].filter((date) => date !== null).sort()[0] ?? null;

/**
 * "action_required" counts even on a page marked done. Optional pages are left out whatever their
 * status.
 */
const needsFleet = ({ required, done, status }: PlatformAccessPage): boolean =>
  required && (!done || status === "action_required");

function openSteps({ items }: FleetMarketplaceReadiness, pages: readonly PlatformAccessPage[]) {
  const steps = pages.flatMap((page): PlatformAccessOpenStep[] => {
    // Has to come before `needsFleet`: a pending page counts as done there, and the open identity
    // check would be lost.
    if (page.id === "people" && page.status === "pending") return [{ id: "identity_check", page }];
    return needsFleet(page) ? [{ id: page.id, page }] : [];
  });
  // Read from the items because the mandate has no page. If the platform does not list it, it is
  // not asked for.
  const mandate = items.find(({ code }) => code === "INVOICE_MANDATE")?.status;
  const lacksMandate = mandate !== undefined && mandate !== "complete" && mandate !== "not_applicable";
  return lacksMandate ? [...steps, { id: "invoice_mandate" as const }] : steps;
}

export function platformAccessOpenSteps(
  readiness: FleetMarketplaceReadiness,
  pages: readonly PlatformAccessPage[],
  { actionable = () => true }: StepOptions = {},
): PlatformAccessOpenSteps | null {
  const { submission, caseStatus, allowed } = readiness;
  const isApproved = caseStatus === "approved";
  // Both states have messages of their own, so no open steps are reported, even for an approved
  // case.
  if (submission.state === "restricted" || submission.state === "changes_requested") return null;
  if (!isApproved && !IN_HANDS.includes(submission.state)) return null;
  const steps = openSteps(readiness, pages);
  if (steps.length === 0) return null;
  // A step without a page has no rights to check and always qualifies.
  const target = steps.find(({ page }) => !page || actionable(page)) ?? null;
  if (!isApproved) return { kind: "open_steps", body: "panel.openSteps", steps, endsAt: null, target };
  // The earlier of two dates, found by sorting them as text. This needs both in the same ISO
  // format.
  const endsAt = accessEndsAt(readiness);
  // Lost access outranks a date: a blocked fleet is told so even if a deadline is set.
  const body = !allowed ? "updateRequired.bodyBlocked" : endsAt ? "updateRequired.bodyUntil" : "updateRequired.body";
  return { kind: "update_required", body, steps, endsAt, target };
}

/** The page behind a step; a step without one is done where everything is submitted. */
export const platformAccessPageId = (step: PlatformAccessOpenStep): PlatformAccessPageId | "review" =>
  step.page?.id ?? "review";

const COLLECTING: readonly VerificationSubmissionState[] = ["collecting", "ready_to_submit", "processing"];

type Decided = "in_review" | "changes_requested" | "approved" | "restricted";

/** What a fleet is told about its access to the marketplace, as texts below `fleetMarketplaceReadiness`. */
export type PlatformAccessSummary = {
  titleKey: "updateRequired.title" | "title" | `submission.${Decided}.title`;
  bodyKey:
    | PlatformAccessOpenSteps["body"]
    | "graceBody"
    | "blockedBody"
    | "submission.changes_requested.bodyStep"
    | `submission.${Decided | "ready_to_submit" | "processing"}.body`;
  open: PlatformAccessOpenSteps | null;
  /** What has to be put right after the review. */
  fixPage: PlatformAccessPage | null;
  /**
   * Null when an update is required, because `open.endsAt` carries the date then.
   */
  accessUntil: string | null;
};

export function platformAccessSummary(
  readiness: FleetMarketplaceReadiness,
  pages: readonly PlatformAccessPage[],
  options: StepOptions = {},
): PlatformAccessSummary | null {
  const open = platformAccessOpenSteps(readiness, pages, options);
  const isUpdateRequired = open?.kind === "update_required";
  // An eligible fleet with nothing to update needs no message. Open steps alone do not change that
  // unless they are of the kind "update_required".
  if (readiness.eligible && !isUpdateRequired) return null;
  const { state } = readiness.submission;
  const fixPage = (state === "changes_requested" && pages.find(({ status }) => status === "action_required")) || null;

  function titleKey(): PlatformAccessSummary["titleKey"] {
    if (isUpdateRequired) return "updateRequired.title";
    // The states in `COLLECTING` share one title. The cast holds only while each remaining state
    // is listed in `Decided`, so a new state has to be added to one of the two.
    return COLLECTING.includes(state) ? "title" : `submission.${state as Decided}.title`;
  }
  function bodyKey(): PlatformAccessSummary["bodyKey"] {
    // Open steps replace the body but not the title. A fleet in review that lacks a paper keeps
    // the title of the review and gets "panel.openSteps" below it.
    if (open) return open.body;
    if (state === "collecting") return readiness.allowed ? "graceBody" : "blockedBody";
    return fixPage ? "submission.changes_requested.bodyStep" : `submission.${state}.body`;
  }
  return {
    titleKey: titleKey(),
    bodyKey: bodyKey(),
    open,
    fixPage,
    accessUntil: isUpdateRequired ? null : accessEndsAt(readiness),
  };
}

export type MarketplaceBoardGateState = "loading" | "open" | "limited" | "blocked";

/** How much of the marketplace a fleet may use. Without a record the caller says what that means. */
export function marketplaceBoardGateState(
  readiness: FleetMarketplaceReadiness | null | undefined,
  isOpenWithoutRecord: boolean,
): MarketplaceBoardGateState {
  // Missing data reads as "loading" unless the caller says the marketplace is open without a
  // record.
  if (!readiness) return isOpenWithoutRecord ? "open" : "loading";
  const { eligible, allowed, requirementsDueAt, submission, caseStatus } = readiness;
  if (eligible) return isUpdateRequired(readiness) ? "limited" : "open";
  // Being allowed is not enough without one of these signs. An allowed fleet that is still
  // collecting and has no due date is "blocked"; with a due date it is "limited".
  const isUnderway = requirementsDueAt !== null || submission.state === "in_review" || caseStatus === "approved";
  return allowed && isUnderway ? "limited" : "blocked";
}

/**
 * Null for the papers makes the carrier pages follow the platform's status, so the gate does not
 * depend on a loaded verification case.
 */
const isUpdateRequired = (readiness: FleetMarketplaceReadiness): boolean =>
  platformAccessOpenSteps(readiness, platformAccessPages(readiness, null))?.kind === "update_required";
