/*
 * Works out what an invited carrier sees of a tender and what it can still do, from the invitation
 * and a clock value that the caller passes in as `nowMs`. The deadline and the counter-offer state
 * of the own bids come first, then one phase is chosen from them, and tone and progress follow
 * from that phase. Nothing is stored and the system clock is not read, so the same input gives the
 * same view. The deadline label at the end turns the computed deadline into a text key with
 * values, apart from the phase.
 */
import { timestampDate, timestampMs } from "@bufbuild/protobuf/wkt";
import type { LifecycleTone } from "#app/orders";
import {
  type TenderBid,
  TenderBidStatus,
  type TenderCounterOffer,
  TenderCounterOfferStatus,
  type TenderInvitation,
  TenderInvitationStatus,
  TenderLotStatus,
  TenderStatus,
} from "#sdk/gen/orders/v1/tender_pb";
import { formatMoment } from "./calendar-date";
import type { TenderText } from "./tender-text";

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

export type TenderPhase =
  "open" | "submitted" | "counter_offer" | "won" | "not_considered" | "ended" | "declined" | "withdrawn";
export type TenderTone = LifecycleTone | "neutral";

/**
 * `ended` means that the tender stopped being open while there was still time left, `passed` that
 * the due time itself is over.
 */
export type TenderDeadline =
  | { state: "none" }
  | { state: "running" | "soon"; dueAt: Date; msLeft: number }
  | { state: "passed"; dueAt: Date }
  | { state: "ended" };

/**
 * Only `open` carries `respondBy`, because it is the one state in which that time is known to be
 * set and still ahead.
 */
export type BidCounterOffer =
  | { state: "none" }
  | { state: "open"; counterOffer: TenderCounterOffer; respondBy: Date }
  | { state: "expired" | "declined"; counterOffer: TenderCounterOffer }
  | { state: "accepted"; counterOffer: TenderCounterOffer; previousAmountCents: bigint };

const phaseTones: Record<TenderPhase, TenderTone> = {
  open: "driver_assigned",
  submitted: "en_route",
  counter_offer: "finding_driver",
  won: "delivered",
  not_considered: "neutral",
  ended: "neutral",
  declined: "neutral",
  withdrawn: "cancelled",
};

/** A tender may ask for a promise of silence before it tells what it is about. */
export function tenderTermsGate({ confidentialityTerms: terms }: Pick<TenderInvitation, "confidentialityTerms">) {
  // Without terms there is no gate; with terms the gate holds until `confirmedAt` is set.
  return {
    gated: terms !== undefined && !terms.confirmedAt,
    text: terms?.text ?? "",
    documents: terms?.documents ?? [],
  };
}

function deadlineOf({ responsesDueAt, status }: TenderInvitation, nowMs: number): TenderDeadline {
  if (!responsesDueAt) return { state: "none" };
  const dueAt = timestampDate(responsesDueAt);
  const msLeft = dueAt.getTime() - nowMs;
  // Tested before the status, so a tender that closed early reads `ended` only up to its due time
  // and `passed` from then on.
  if (msLeft <= 0) return { state: "passed", dueAt };
  if (status !== TenderStatus.OPEN) return { state: "ended" };
  // Exactly 24 hours left is still `running`; one millisecond less is `soon`.
  return { state: msLeft < DAY_MS ? "soon" : "running", dueAt, msLeft };
}

/** How the shipper's last word on a bid stands. A word on an older version of the bid no longer counts. */
export function bidCounterOfferState(
  bid: TenderBid,
  counterOffers: readonly TenderCounterOffer[],
  nowMs: number,
): BidCounterOffer {
  // An offer without a creation time counts as age 0, so it gives way to a dated one.
  const age = ({ createdAt }: TenderCounterOffer) => (createdAt ? timestampMs(createdAt) : 0);
  let last: TenderCounterOffer | undefined;
  for (const offer of counterOffers) {
    // With `>=` the later entry in the list wins when two offers are equally old.
    if (offer.bidId === bid.id && (!last || age(offer) >= age(last))) last = offer;
  }
  if (!last) return { state: "none" };
  const counterOffer = last;
  if (counterOffer.status === TenderCounterOfferStatus.ACCEPTED) {
    // Acceptance is matched by the id that the bid carries, not by revision. That is why this case
    // stands before the revision test: a bid whose revision differs from that of the offer can
    // still show it as accepted.
    const isStanding = bid.acceptedCounterOfferId === counterOffer.id;
    return isStanding
      ? { state: "accepted", counterOffer, previousAmountCents: counterOffer.bidAmountCents }
      : { state: "none" };
  }
  // Only the latest offer is looked at, so the result is `none` here even if an earlier offer in
  // the list belongs to the current revision.
  if (counterOffer.bidRevision !== bid.revision) return { state: "none" };
  switch (counterOffer.status) {
    case TenderCounterOfferStatus.OPEN: {
      const respondBy = counterOffer.respondBy && timestampDate(counterOffer.respondBy);
      // An offer that is still marked open counts as expired when it has no response time or when
      // that time equals `nowMs` or lies before it.
      return respondBy && respondBy.getTime() > nowMs
        ? { state: "open", counterOffer, respondBy }
        : { state: "expired", counterOffer };
    }
    case TenderCounterOfferStatus.DECLINED:
      return { state: "declined", counterOffer };
    case TenderCounterOfferStatus.EXPIRED:
      return { state: "expired", counterOffer };
    default:
      return { state: "none" };
  }
}

/**
 * The bid states that count as the carrier's current offer for a lot; bids in other states are
 * passed over by the lookups below.
 */
const STANDING = [TenderBidStatus.SUBMITTED, TenderBidStatus.AWARDED, TenderBidStatus.NOT_AWARDED];

/**
 * If several standing bids exist for one lot, the first in list order is taken.
 */
export const ownStandingBid = ({ ownBids }: Pick<TenderInvitation, "ownBids">, lotId: string): TenderBid | undefined =>
  ownBids.find((bid) => bid.lotId === lotId && STANDING.includes(bid.status));

export const isLotDecided = ({ status }: { status: TenderLotStatus }): boolean =>
  status === TenderLotStatus.AWARDED || status === TenderLotStatus.NOT_AWARDED;

/** Whether the shipper has given the work of this carrier's bids to others. */
function wasNotConsidered({ ownBids, lots, status }: TenderInvitation): boolean {
  const standing = ownBids.filter((bid) => STANDING.includes(bid.status));
  // `every` is true for an empty list, so without this return a carrier with no standing bid could
  // show as not considered.
  if (standing.length === 0) return false;
  const isDecided = ({ lotId }: TenderBid) => lots.some((lot) => lot.id === lotId && isLotDecided(lot));
  // A lot that was awarded to this very carrier is decided too, so the answer is only meaningful
  // once the caller has ruled out won lots. A bid whose lot is not in the list counts as
  // undecided.
  return status === TenderStatus.DECIDED || standing.every(isDecided);
}

type Progress = { activeSegmentIndex: number | null; completedSegments: number; paused: boolean };

function progressOf(phase: TenderPhase, isBeforeDeadline: boolean): Progress {
  // Segments are indexed from 0, so the active index equals the number of segments completed
  // before it: `at(2)` means two done and the third active.
  const at = (segment: number, paused = false) => ({ activeSegmentIndex: segment, completedSegments: segment, paused });
  const over = (completedSegments: number) => ({ activeSegmentIndex: null, completedSegments, paused: false });
  switch (phase) {
    case "open":
      return at(1);
    case "submitted":
    case "counter_offer":
      // The deadline moves a bid one segment on, from 2 to 3, without a change of phase. An open
      // counter-offer keeps the same place but is marked as paused.
      return at(isBeforeDeadline ? 2 : 3, phase === "counter_offer");
    case "won":
    case "not_considered":
      return over(4);
    default:
      return over(0);
  }
}

/** Where a tender stands for a carrier that was invited, and what he can still do. */
export function tenderInvitationStatusView(invitation: TenderInvitation, nowMs: number) {
  const { status, ownStatus, ownBids, ownCounterOffers, awardedLotIds: wonLotIds } = invitation;
  const deadline = deadlineOf(invitation, nowMs);
  const isBeforeDeadline = deadline.state === "running" || deadline.state === "soon";
  const isDeclined = ownStatus === TenderInvitationStatus.DECLINED;
  // Gives at most one counter-offer for each own bid, since only the latest one on a bid is
  // judged.
  const openCounterOffers = ownBids.flatMap((bid) => {
    const answer = bidCounterOfferState(bid, ownCounterOffers, nowMs);
    return answer.state === "open" ? [answer.counterOffer] : [];
  });
  const hasBids = ownBids.some((bid) => bid.status === TenderBidStatus.SUBMITTED);

  const phase = ((): TenderPhase => {
    // The first match wins, so the order sets the priority. An open counter-offer outranks a won
    // lot: a carrier that won one lot and has a proposal pending on another sees `counter_offer`.
    // The test for won lots has to stay ahead of `wasNotConsidered`, which treats won lots as
    // decided.
    if (status === TenderStatus.CANCELLED) return "withdrawn";
    if (isDeclined) return "declined";
    if (openCounterOffers.length > 0) return "counter_offer";
    if (wonLotIds.length > 0) return "won";
    if (wasNotConsidered(invitation)) return "not_considered";
    if (hasBids) return "submitted";
    // A tender with no due date has the deadline state `none`, which is not before the deadline,
    // so without bids it shows as `ended` even while its status is open.
    return status === TenderStatus.OPEN && isBeforeDeadline ? "open" : "ended";
  })();

  // Declining is possible before the confidentiality terms are confirmed, whereas bidding needs
  // this condition and the confirmation as well.
  const canDecline = status === TenderStatus.OPEN && isBeforeDeadline && !isDeclined;
  return {
    phase,
    labelKey: `phases.${phase}` as const,
    tone: phaseTones[phase],
    progress: progressOf(phase, isBeforeDeadline),
    deadline,
    canBid: canDecline && !tenderTermsGate(invitation).gated,
    canDecline,
    hasBids,
    openCounterOffers,
    wonLotIds,
  };
}

export type TenderStatusView = ReturnType<typeof tenderInvitationStatusView>;

/** Whether the carrier should do something: it has not answered at all, or the shipper proposes another price. */
export function isAwaitingAnswer(invitation: TenderInvitation, nowMs: number): boolean {
  const { phase } = tenderInvitationStatusView(invitation, nowMs);
  return phase === "open" || phase === "counter_offer";
}

/** The time that is left for an offer. */
export function tenderDeadlineLabel(deadline: TenderDeadline, locale: string): TenderText | null {
  if (deadline.state === "none") return null;
  if (deadline.state === "ended") return { key: "deadline.ended" };
  const at = formatMoment(deadline.dueAt, locale);
  if (deadline.state === "passed") return { key: "deadline.passed", values: { at } };
  const { msLeft } = deadline;
  // Days and hours are rounded down, minutes up and to at least 1. So 47 hours read as 1 day, 90
  // minutes as 1 hour and 20 seconds as 1 minute.
  if (msLeft >= DAY_MS) return { key: "deadline.daysLeft", values: { at, count: Math.floor(msLeft / DAY_MS) } };
  if (msLeft >= HOUR_MS) return { key: "deadline.hoursLeft", values: { at, count: Math.floor(msLeft / HOUR_MS) } };
  return { key: "deadline.minutesLeft", values: { at, count: Math.max(1, Math.ceil(msLeft / MINUTE_MS)) } };
}
