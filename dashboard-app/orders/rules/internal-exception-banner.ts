/*
 * Maps a dispatch exception to the colours and text keys of its banner. One table holds a name and
 * a tone for each kind it covers, and the title and description keys are both built from that
 * name.
 */
import { DispatchExceptionKind } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { phaseToneClasses, type ToneClasses } from "./order-tones";

const amber = phaseToneClasses.exception;
const sky = phaseToneClasses.headingToPickup;
/**
 * A quiet tone of its own, used for a missing cost, where the other two are borrowed from the
 * order phases.
 */
const slate: ToneClasses = {
  badgeClass: "border-trovela-creme-dark bg-trovela-creme text-trovela-navy",
  progressClass: "bg-trovela-grey",
  toneClass: "border-trovela-creme bg-trovela-surface text-trovela-navy",
};

/**
 * `as const` keeps the names as literals, from which `Name` and the typed text keys follow, while
 * `satisfies` checks the entries without widening them. A new entry needs both texts under its
 * name.
 */
const banners = {
  [DispatchExceptionKind.ASSIGNMENT_OVERDUE]: ["assignmentOverdue", amber],
  [DispatchExceptionKind.PICKUP_ETA_RISK]: ["pickupEtaRisk", amber],
  [DispatchExceptionKind.DRIVER_UNRESPONSIVE]: ["driverUnresponsive", amber],
  [DispatchExceptionKind.CAPACITY_MISMATCH]: ["capacityMismatch", amber],
  [DispatchExceptionKind.CUSTOMER_HOLD]: ["customerHold", sky],
  [DispatchExceptionKind.MANUAL_REVIEW_REQUIRED]: ["manualReviewRequired", amber],
  [DispatchExceptionKind.COST_UNSET]: ["costUnset", slate],
  [DispatchExceptionKind.STOP_NOT_POSSIBLE]: ["stopNotPossible", amber],
} as const satisfies Partial<Record<DispatchExceptionKind, readonly [string, ToneClasses]>>;

type Name = (typeof banners)[keyof typeof banners][0];

/** What is wrong with a fleet's own order, in place of its state; keys of the `orderSheet` texts. */
export function internalExceptionBanner(exception: DispatchExceptionKind | undefined):
  | (ToneClasses & {
      titleKey: `internal.exception.${Name}.title`;
      descriptionKey: `internal.exception.${Name}.description`;
    })
  | undefined {
  // The cast admits kinds that the table does not list, so the lookup can give undefined and the
  // check below is needed. A missing exception is looked up as 0.
  const banner = (banners as Partial<Record<DispatchExceptionKind, readonly [Name, ToneClasses]>>)[exception ?? 0];
  if (!banner) return undefined;
  const [name, tone] = banner;
  return {
    ...tone,
    titleKey: `internal.exception.${name}.title`,
    descriptionKey: `internal.exception.${name}.description`,
  };
}
