/*
 * Turns the loose record of a cancellation into a fixed reason, a fixed party and the text keys
 * for one audience. The reason is settled first, from the code and then from the free text; the
 * party comes from whoever is named, or else follows from the reason.
 * orderCancellationPresentation joins both with the viewer's audience. Separately,
 * cancellationVariant tells how far an order has come in finding its driver.
 */
import { CancellationParty, type Order, OrderCancellationKind } from "#sdk/gen/orders/v1/order_pb";
import type { OrderDetailViewerKind } from "./order-detail-viewer-policy";
import {
  type EnumToken,
  normalizeEnumToken,
  orderStatusKey,
  orderStatusKeyOfEnum,
  trackingStageKey,
} from "./order-status";

export type CancellationReasonKey =
  | "sender_requested"
  | "driver_unavailable"
  | "customer_no_show"
  | "no_driver_found"
  | "payment_failed"
  | "fleet_cancelled"
  | "system"
  | "other";

export type CancellationPartyKey = "customer" | "driver" | "fleet" | "system";

/** To whom a cancellation is explained: "You cancelled" is true for one of them only. */
export type CancellationAudience = "customer" | "driver" | "dispatcher" | "fleet";

export type CancellationRecord = {
  /** The kind of the cancellation, or a word for its reason. */
  reasonCode?: EnumToken;
  /** In the words of whoever cancelled. */
  reason?: string;
  cancelledBy?: EnumToken;
};

/**
 * Keyed by unknown so that a missing code can be looked up too; it finds nothing, and the free
 * text decides.
 */
const reasonsByKind = new Map<unknown, CancellationReasonKey>([
  // Why he did is in his own words, if anywhere.
  [OrderCancellationKind.USER_CANCELLED, "other"],
  [OrderCancellationKind.NO_DRIVER_FOUND, "no_driver_found"],
  [OrderCancellationKind.CUSTOMER_NO_SHOW, "customer_no_show"],
]);

/**
 * Each reason key is also listed as a word for itself, because orderCancellationPresentation
 * passes its resolved key back in as a code. A new key needs such an entry, or the party may be
 * derived from the free text instead.
 */
const reasonsByWord = new Map<string, CancellationReasonKey>([
  ["sender_requested", "sender_requested"],
  ["customer_requested", "sender_requested"],
  ["driver_unavailable", "driver_unavailable"],
  ["customer_no_show", "customer_no_show"],
  ["no_driver_found", "no_driver_found"],
  ["no_drivers_found", "no_driver_found"],
  ["payment_failed", "payment_failed"],
  ["fleet_cancelled", "fleet_cancelled"],
  ["fleet_canceled", "fleet_cancelled"],
  ["system", "system"],
  ["other", "other"],
]);

/** The first that fits counts: "driver was unassigned" means that there was none. */
const reasonPatterns: readonly (readonly [CancellationReasonKey, RegExp])[] = [
  ["no_driver_found", /no\s*driver|no_driver|unassigned/],
  ["payment_failed", /payment|charge|declined|unpaid/],
  ["fleet_cancelled", /fleet|dispatch/],
  ["sender_requested", /sender|customer|requested by you|you cancell?ed/],
  ["driver_unavailable", /driver/],
  ["system", /system|auto|expired|timed out|timeout/],
];

const partiesByNumber = new Map<unknown, CancellationPartyKey>([
  [CancellationParty.CUSTOMER, "customer"],
  [CancellationParty.DISPATCHER, "fleet"],
  [CancellationParty.DRIVER, "driver"],
  [CancellationParty.SYSTEM, "system"],
  [CancellationParty.ADMIN, "system"],
]);

const partiesByWord = new Map<string, CancellationPartyKey>([
  ["customer", "customer"],
  ["sender", "customer"],
  ["driver", "driver"],
  ["fleet", "fleet"],
  ["dispatcher", "fleet"],
  ["system", "system"],
  ["admin", "system"],
  ["auto", "system"],
]);

/**
 * Used only where cancelledBy names nobody known. The Record type makes the compiler ask for an
 * entry whenever a reason key is added.
 */
const partiesByReason: Record<CancellationReasonKey, CancellationPartyKey> = {
  sender_requested: "customer",
  driver_unavailable: "driver",
  // The driver stood there and gave up.
  customer_no_show: "driver",
  no_driver_found: "system",
  payment_failed: "system",
  fleet_cancelled: "fleet",
  system: "system",
  other: "system",
};

export function cancellationReasonKey(text: string): CancellationReasonKey | undefined {
  // The patterns are in small letters and have no "i" flag, so the text has to be lowered first.
  // "Customer says driver is late" gives "sender_requested", because the customer's pattern stands
  // before the driver's.
  const words = text.toLowerCase();
  return reasonPatterns.find(([, pattern]) => pattern.test(words))?.[0];
}

export function cancellationReasonFromText({ reasonCode, reason }: CancellationRecord): CancellationReasonKey {
  // A code that is known wins over the text, even when it means "other". An unknown or blank one
  // does not stop the search: " " with "Card declined" still ends as "payment_failed".
  const coded =
    typeof reasonCode === "string"
      ? reasonsByWord.get(normalizeEnumToken(reasonCode).replace(/^cancellation_reason_/, ""))
      : reasonsByKind.get(reasonCode);
  return coded ?? cancellationReasonKey(reason ?? "") ?? "other";
}

export function cancellationPartyKey(record: CancellationRecord): CancellationPartyKey {
  const { cancelledBy } = record;
  const named =
    typeof cancelledBy === "string"
      ? partiesByWord.get(normalizeEnumToken(cancelledBy).replace(/^cancellation_party_/, ""))
      : partiesByNumber.get(cancelledBy);
  // With cancelledBy missing and the reason "Card declined", the reason becomes "payment_failed"
  // and the party "system".
  return named ?? partiesByReason[cancellationReasonFromText(record)];
}

const audiences: Record<OrderDetailViewerKind, CancellationAudience> = {
  "personal-customer": "customer",
  "business-customer": "customer",
  "fleet-dispatcher": "dispatcher",
  "fleet-driver": "driver",
  "independent-driver": "driver",
};

/** How a cancelled order explains itself; the keys are those of the `orderLifecycle` texts. */
export type CancellationPresentation = {
  isCancelled: boolean;
  reasonCode: CancellationReasonKey;
  party: CancellationPartyKey;
  titleKey: "cancellation.title";
  reasonLabelKey: `cancellation.${CancellationAudience}.reason.${CancellationReasonKey}`;
  partyLabelKey: `cancellation.${CancellationAudience}.party.${CancellationPartyKey}`;
  /** Reason and party say more than the general words for a cancelled order, and head the drawer. */
  hasSpecificLifecycleCopy: boolean;
  /**
   * Set only when the reason is "other" and the trimmed text is not empty, so that it never
   * competes with a known reason.
   */
  rawReasonFallback?: string;
};

export function orderCancellationPresentation({
  status,
  viewer,
  ...record
}: CancellationRecord & {
  status: EnumToken;
  viewer: OrderDetailViewerKind | CancellationAudience;
}): CancellationPresentation {
  const reasonCode = cancellationReasonFromText(record);
  const party = cancellationPartyKey({ ...record, reasonCode });
  // Viewer kinds and audiences share no names, so a value not found in the table is already an
  // audience. "fleet" can only arrive that way, as no viewer kind maps to it.
  const audience = viewer in audiences ? audiences[viewer as OrderDetailViewerKind] : (viewer as CancellationAudience);
  // Reason and party are filled in for orders that are not cancelled as well, and then fall back
  // to "other" and "system" if the record is empty. Callers have to look at isCancelled first.
  const isCancelled = orderStatusKey(status) === "cancelled";
  return {
    isCancelled,
    reasonCode,
    party,
    titleKey: "cancellation.title",
    reasonLabelKey: `cancellation.${audience}.reason.${reasonCode}`,
    partyLabelKey: `cancellation.${audience}.party.${party}`,
    hasSpecificLifecycleCopy: isCancelled && reasonCode !== "other",
    rawReasonFallback: reasonCode === "other" ? record.reason?.trim() || undefined : undefined,
  };
}

/** Whether the driver search still runs, somebody is on his way, or neither. */
export function cancellationVariant({
  assignment,
  status,
  trackingStage,
}: Pick<Order, "assignment" | "status" | "trackingStage">) {
  // An assignment decides before the status is looked at, so a pending order with one still counts
  // as "assigned".
  if (assignment) return "assigned";
  // Both must hold: a pending order at another tracking stage is "generic".
  const isSearching =
    orderStatusKeyOfEnum(status) === "pending" && trackingStageKey(trackingStage) === "finding_driver";
  return isSearching ? "matching" : "generic";
}
