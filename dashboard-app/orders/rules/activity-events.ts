/*
 * Turns the enum values of an order's activity events into text keys, icon names and tones. The
 * tables are the source of both data and types: a row's literal name becomes part of
 * ActivityLabelKey and its icon part of ActivityIcon. activityEventPresentation looks up the
 * event's kind, settles the tone, and hands submitted proofs and resolved stops to more specific
 * tables. The tables at the end hold whole text keys for details, and their lookups give undefined
 * for a value without a row.
 */
import { DispatchEventType, DispatchExceptionKind, DispatchSeverity } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { ArrivalExceptionKind, ProofOfDeliveryArtifactKind } from "#sdk/gen/orders/v1/order_pb";
import { StopAttemptResolution, StopFailureReason } from "#sdk/gen/orders/v1/stop_attempt_pb";

export type ActivityTone = "default" | "positive" | "warning" | "negative";

/**
 * Read by place: name, icon, tone. A row without a tone counts as default unless the event's
 * severity says otherwise.
 */
type EventPresentation<Name extends string = string, Icon extends string = string> = readonly [
  name: Name,
  icon: Icon,
  tone?: ActivityTone,
];

/** What happened, its icon, and its tone where it is good or bad news. */
const events = {
  [DispatchEventType.CREATED]: ["created", "file-plus"],
  [DispatchEventType.ASSIGNED]: ["assigned", "user-check"],
  [DispatchEventType.ACKNOWLEDGED]: ["acknowledged", "check"],
  [DispatchEventType.REASSIGNED]: ["reassigned", "user-check"],
  [DispatchEventType.ARRIVED_PICKUP]: ["arrivedPickup", "map-pin"],
  [DispatchEventType.COMPLETED_PICKUP]: ["completedPickup", "package"],
  [DispatchEventType.ARRIVED_STOP]: ["arrivedStop", "map-pin"],
  [DispatchEventType.COMPLETED_STOP]: ["completedStop", "check"],
  [DispatchEventType.ARRIVED_DROPOFF]: ["arrivedDropoff", "map-pin"],
  [DispatchEventType.COMPLETED_DROPOFF]: ["completedDropoff", "check", "positive"],
  [DispatchEventType.EXCEPTION_RAISED]: ["exceptionRaised", "triangle-alert", "warning"],
  [DispatchEventType.EXCEPTION_RESOLVED]: ["exceptionResolved", "check"],
  [DispatchEventType.CANCELLED]: ["cancelled", "circle-x", "negative"],
  [DispatchEventType.COMPLETED]: ["completed", "circle-check", "positive"],
  [DispatchEventType.POD_SUBMITTED]: ["podSubmitted", "pen-line"],
  [DispatchEventType.ROUTE_REVISED]: ["routeRevised", "route"],
  [DispatchEventType.PRIORITY_FEE_ADDED]: ["priorityFeeAdded", "banknote"],
  [DispatchEventType.ASSIGNMENT_RELEASED]: ["assignmentReleased", "user-x", "warning"],
  [DispatchEventType.POD_WAIVED]: ["podWaived", "pen-line"],
  [DispatchEventType.SELL_PRICE_CHANGED]: ["sellPriceChanged", "banknote"],
  [DispatchEventType.BUY_PRICE_CHANGED]: ["buyPriceChanged", "banknote"],
  [DispatchEventType.CARRIER_OFFERED]: ["carrierOffered", "handshake"],
  [DispatchEventType.CARRIER_ACCEPTED]: ["carrierAccepted", "handshake", "positive"],
  [DispatchEventType.CARRIER_DECLINED]: ["carrierDeclined", "handshake", "warning"],
  [DispatchEventType.CARRIER_OFFER_WITHDRAWN]: ["carrierOfferWithdrawn", "handshake"],
  [DispatchEventType.CARRIER_OFFER_EXPIRED]: ["carrierOfferExpired", "handshake", "warning"],
  [DispatchEventType.TOUR_SENT]: ["tourSent", "send"],
  [DispatchEventType.TOUR_ACKNOWLEDGED]: ["tourAcknowledged", "check"],
  [DispatchEventType.TOUR_CHANGED]: ["tourChanged", "route"],
  [DispatchEventType.TOUR_CHANGE_ACKNOWLEDGED]: ["tourChangeAcknowledged", "check"],
  [DispatchEventType.STOP_NOT_POSSIBLE]: ["stopNotPossible", "triangle-alert", "warning"],
  [DispatchEventType.STOP_RESOLVED]: ["stopResolved", "route"],
} as const satisfies Partial<Record<DispatchEventType, EventPresentation>>;

/**
 * Texts for a proof of a single kind. These rows carry no tone, because the tone is settled before
 * this table is asked.
 */
const proofs = {
  [ProofOfDeliveryArtifactKind.SIGNATURE]: ["signatureCaptured", "pen-line"],
  [ProofOfDeliveryArtifactKind.PHOTO]: ["photoUploaded", "camera"],
  [ProofOfDeliveryArtifactKind.SIGNED_DELIVERY_NOTE]: ["signedDeliveryNoteUploaded", "camera"],
} as const satisfies Partial<Record<ProofOfDeliveryArtifactKind, EventPresentation>>;

/**
 * More exact texts for a resolved stop, by what was decided about it.
 */
const resolutions = {
  [StopAttemptResolution.RETRY_ON_TOUR]: ["stopRetryOnTour", "route"],
  [StopAttemptResolution.RETURN_TO_SENDER]: ["stopReturnToSender", "package"],
  [StopAttemptResolution.REMOVED_FROM_TOUR]: ["stopRemovedFromTour", "circle-x"],
} as const satisfies Partial<Record<StopAttemptResolution, EventPresentation>>;

/**
 * The union of all rows in the three tables. Because of `as const` the names and icons stay
 * literal, so a new row widens the label keys and icon names by itself, and its text and glyph
 * have to exist too.
 */
type Known =
  | (typeof events)[keyof typeof events]
  | (typeof proofs)[keyof typeof proofs]
  | (typeof resolutions)[keyof typeof resolutions];

/** Names of glyphs; the list of activities draws them. */
export type ActivityIcon = Known[1] | "activity";

/** Keys of the `orderLifecycle` texts. */
export type ActivityLabelKey = `activityTimeline.event.${Known[0]}` | "activityTimeline.updated";

/**
 * The part of a presentation that depends on what happened; the tone is added separately.
 */
export type ActivityEventText = { labelKey: ActivityLabelKey; iconName: ActivityIcon };

/**
 * Accepts any number as key and admits undefined in its result, so callers have to deal with enum
 * values that have no row.
 */
const lookUp = <Value>(table: Partial<Record<number, Value>>, key: number): Value | undefined => table[key];

/**
 * Drops the row's tone on purpose: activityEventPresentation sets it, with the severity taken into
 * account.
 */
const textOf = ([name, iconName]: Known): ActivityEventText => ({
  labelKey: `activityTimeline.event.${name}`,
  iconName,
});

/** A proof names what it is, unless it is of several kinds. */
export function podActivityEventPresentation(artifactKinds: readonly ProofOfDeliveryArtifactKind[]): ActivityEventText {
  // Unspecified kinds and repeats go first, so [SIGNATURE, UNSPECIFIED] counts as one kind and
  // [SIGNATURE, PHOTO] as two.
  const kinds = new Set(artifactKinds.filter((kind) => kind !== ProofOfDeliveryArtifactKind.UNSPECIFIED));
  // Without the size check, destructuring would pick the first of several kinds and name the proof
  // after it alone.
  const [only] = kinds.size === 1 ? kinds : [];
  // No kind, several kinds and a single kind without a row all end at the general text for a
  // submitted proof.
  return textOf((only && lookUp<Known>(proofs, only)) ?? events[DispatchEventType.POD_SUBMITTED]);
}

/**
 * A resolution without a row of its own gets the general text for a resolved stop.
 */
export function stopActivityEventPresentation(resolution: StopAttemptResolution): ActivityEventText {
  return textOf(lookUp<Known>(resolutions, resolution) ?? events[DispatchEventType.STOP_RESOLVED]);
}

/**
 * Severities not listed here leave the tone to the event's own row.
 */
const severityTones: Partial<Record<number, ActivityTone>> = {
  [DispatchSeverity.WARNING]: "warning",
  [DispatchSeverity.CRITICAL]: "negative",
};

/**
 * Settles the tone first, so that it applies alike to unknown kinds, proofs, resolved stops and
 * plain events.
 */
export function activityEventPresentation(event: {
  kind: DispatchEventType;
  severity: DispatchSeverity;
  /**
   * Read for submitted proofs alone.
   */
  artifactKinds: readonly ProofOfDeliveryArtifactKind[];
  /**
   * Read for resolved stops alone.
   */
  stopAttemptResolution: StopAttemptResolution;
}): ActivityEventText & { tone: ActivityTone } {
  // The wider annotation lets `known?.[2]` compile, since many rows are pairs that have no third
  // place in their literal type.
  const known: EventPresentation | undefined = lookUp<Known>(events, event.kind);
  // Severity outranks the row: COMPLETED is positive by its row, but with severity WARNING it
  // shows as warning. Without a listed severity the row's tone counts, and after that the default.
  const tone = severityTones[event.severity] ?? known?.[2] ?? "default";
  // A kind without a row still gives an entry with a neutral text, and a warning or critical
  // severity still colors it.
  if (!known) return { labelKey: "activityTimeline.updated", iconName: "activity", tone };
  // The row found above served for the tone; the text now comes from the proof kinds.
  if (event.kind === DispatchEventType.POD_SUBMITTED) {
    return { ...podActivityEventPresentation(event.artifactKinds), tone };
  }
  // Likewise, the row gives the tone and the resolution gives the text.
  if (event.kind === DispatchEventType.STOP_RESOLVED) {
    return { ...stopActivityEventPresentation(event.stopAttemptResolution), tone };
  }
  // The cast brings back the literal names that the wider annotation gave up. It holds because the
  // row came out of `events`.
  return { ...textOf(known as Known), tone };
}

/**
 * These are whole text keys rather than names, since they are handed on without passing through
 * textOf.
 */
const failureReasons = {
  [StopFailureReason.RECIPIENT_ABSENT]: "activityTimeline.stopFailureReason.recipientAbsent",
  [StopFailureReason.REFUSED]: "activityTimeline.stopFailureReason.refused",
  [StopFailureReason.NO_ACCESS]: "activityTimeline.stopFailureReason.noAccess",
  [StopFailureReason.ADDRESS_NOT_FOUND]: "activityTimeline.stopFailureReason.addressNotFound",
  [StopFailureReason.CARGO_NOT_READY]: "activityTimeline.stopFailureReason.cargoNotReady",
  [StopFailureReason.CARGO_DAMAGED]: "activityTimeline.stopFailureReason.cargoDamaged",
  [StopFailureReason.OTHER]: "activityTimeline.stopFailureReason.other",
} as const;

/**
 * The timeline asks this table only for events of the kind EXCEPTION_RAISED.
 */
const exceptions = {
  [DispatchExceptionKind.ASSIGNMENT_OVERDUE]: "activityTimeline.exception.assignmentOverdue",
  [DispatchExceptionKind.PICKUP_ETA_RISK]: "activityTimeline.exception.pickupEtaRisk",
  [DispatchExceptionKind.DRIVER_UNRESPONSIVE]: "activityTimeline.exception.driverUnresponsive",
  [DispatchExceptionKind.CAPACITY_MISMATCH]: "activityTimeline.exception.capacityMismatch",
  [DispatchExceptionKind.CUSTOMER_HOLD]: "activityTimeline.exception.customerHold",
  [DispatchExceptionKind.MANUAL_REVIEW_REQUIRED]: "activityTimeline.exception.manualReviewRequired",
  [DispatchExceptionKind.COST_UNSET]: "activityTimeline.exception.costUnset",
  [DispatchExceptionKind.STOP_NOT_POSSIBLE]: "activityTimeline.exception.stopNotPossible",
} as const;

/**
 * Unlike the dispatch exceptions, these are looked up for events of every kind.
 */
const arrivalExceptions = {
  [ArrivalExceptionKind.STOP_LOCATION_WRONG]: "activityTimeline.arrivalException.stopLocationWrong",
  [ArrivalExceptionKind.LARGE_SITE]: "activityTimeline.arrivalException.largeSite",
  [ArrivalExceptionKind.HANDOFF_ELSEWHERE]: "activityTimeline.arrivalException.handoffElsewhere",
  [ArrivalExceptionKind.POSITION_UNAVAILABLE]: "activityTimeline.arrivalException.positionUnavailable",
} as const;

/**
 * Gives the union of a table's literal text keys, so the lookups below return exact keys instead
 * of plain strings.
 */
type ValueOf<Table> = Table[keyof Table];

/**
 * Undefined for a reason without a row, which leaves the reason out of the timeline entry.
 */
export const stopFailureReasonKey = (reason: StopFailureReason) =>
  lookUp<ValueOf<typeof failureReasons>>(failureReasons, reason);

export const internalOrderExceptionKey = (exception: DispatchExceptionKind) =>
  lookUp<ValueOf<typeof exceptions>>(exceptions, exception);

export const arrivalExceptionKey = (exception: ArrivalExceptionKind) =>
  lookUp<ValueOf<typeof arrivalExceptions>>(arrivalExceptions, exception);
