import type { MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { parseMoneyInput, refusedFor } from "#app/runtime";
import { shows } from "#app/runtime/changes";
import { changedFields, laidOver } from "#app/runtime/records";
import {
  type TenderBid,
  type TenderBidInputSchema,
  type TenderInvitation,
  type TenderLot,
  TenderLotKind,
  TenderLotStatus,
} from "#sdk/gen/orders/v1/tender_pb";
import { plainNumber } from "#sdk/locale";
import {
  type CalendarDate,
  dateOfDayNumber,
  dateOfTimestamp,
  dayNumber,
  isSameDate,
  isValidDate,
} from "./calendar-date";
import { ownStandingBid } from "./invitation-status";

const USUAL_VALIDITY_DAYS = 30;
const LONGEST_VALIDITY_DAYS = 180;

export type BidDefaults = {
  deadlineDate: CalendarDate;
  vehiclesOffered: number;
  availableFrom?: CalendarDate;
  validUntil: CalendarDate;
  validUntilMin: CalendarDate;
  validUntilMax: CalendarDate;
};

/** What an offer says unless its carrier says otherwise: what was asked for, binding for a month. */
export function bidDeviationDefaults(
  { kind, schedule }: TenderLot,
  { responsesDueAt }: Pick<TenderInvitation, "responsesDueAt">,
): BidDefaults | null {
  if (!responsesDueAt) return null;
  const deadlineDate = dateOfTimestamp(responsesDueAt);
  const isRecurring = kind === TenderLotKind.RECURRING;
  const startsOn = isRecurring ? schedule?.startsOn : undefined;
  const inDays = (days: number) => dateOfDayNumber(dayNumber(deadlineDate) + days);
  return {
    deadlineDate,
    vehiclesOffered: isRecurring ? Math.max(1, schedule?.vehiclesPerOccurrence ?? 1) : 1,
    ...(isValidDate(startsOn) && { availableFrom: startsOn }),
    validUntil: inDays(USUAL_VALIDITY_DAYS),
    validUntilMin: deadlineDate,
    validUntilMax: inDays(LONGEST_VALIDITY_DAYS),
  };
}

export type BidDeviation = { vehiclesOffered?: number; availableFrom?: CalendarDate; validUntil?: CalendarDate };
export type BidTerms = Pick<BidDefaults, "vehiclesOffered" | "availableFrom" | "validUntil">;

const BID_FIELDS = ["amount_cents", "vehicles_offered", "available_from", "valid_until", "body"] as const;
export type BidField = (typeof BID_FIELDS)[number];

export function validateBidDeviation(
  { vehiclesOffered, availableFrom, validUntil }: BidDeviation,
  defaults: BidDefaults,
): { terms: BidTerms } | { invalid: "vehicles_offered" | "valid_until" } {
  if (vehiclesOffered !== undefined && !(vehiclesOffered >= 1)) return { invalid: "vehicles_offered" };
  if (validUntil) {
    const isInRange =
      isValidDate(validUntil) &&
      dayNumber(validUntil) >= dayNumber(defaults.validUntilMin) &&
      dayNumber(validUntil) <= dayNumber(defaults.validUntilMax);
    if (!isInRange) return { invalid: "valid_until" };
  }
  const from = availableFrom ?? defaults.availableFrom;
  return {
    terms: {
      vehiclesOffered: vehiclesOffered ?? defaults.vehiclesOffered,
      ...(from && { availableFrom: from }),
      validUntil: validUntil ?? defaults.validUntil,
    },
  };
}

/** The field that the platform did not take, among those that the form has. */
export function invalidBidField(error: unknown): BidField | null {
  if (ConnectError.from(error).code !== Code.InvalidArgument) return null;
  const field = refusedFor(error, "TENDER_BID_INVALID")?.metadata.field;
  return BID_FIELDS.find((name) => name === field) ?? null;
}

export const isLotOpenForPrice = ({ status }: TenderLot): boolean =>
  status === TenderLotStatus.OPEN || status === TenderLotStatus.UNSPECIFIED;

const MAX_PRICE_CENTS = 100_000_000n;

/** The amount that was typed: nothing for an empty field, null for what is no price. */
export function parseBidPrice(text: string, locale: string): bigint | null | undefined {
  if (text.trim() === "") return undefined;
  const cents = parseMoneyInput(plainNumber(text, locale) ?? text);
  return cents !== null && cents > 0n && cents <= MAX_PRICE_CENTS ? cents : null;
}

export type BidDraft = {
  /** As typed, by lot; lots that were not touched keep the price of the standing offer. */
  prices: Readonly<Record<string, string>>;
  deviation: BidDeviation;
  comment: string;
  /** The shipper's proposals that were accepted, by lot. */
  agreed: Readonly<Record<string, string>>;
};

type BidCheck =
  | { bids: MessageInitShape<typeof TenderBidInputSchema>[] }
  | { invalidLotIds: string[]; invalid?: "vehicles_offered" | "valid_until" };

/** What was typed without what would take back a price that has been agreed on since: of the other lots, their prices are left. */
function typedBesideAgreed(found: BidDraft, typed: BidDraft, now: BidDraft): BidDraft {
  const isNew = (lotId: string) => lotId in now.agreed && now.agreed[lotId] !== found.agreed[lotId];
  if (!Object.keys(now.agreed).some(isNew)) return typed;
  return { ...found, prices: Object.fromEntries(Object.entries(typed.prices).filter(([lotId]) => !isNew(lotId))) };
}

/** What was typed, over another offer that a colleague has sent since. */
export function bidDraftOver(found: BidDraft, typed: BidDraft, now: BidDraft): BidDraft {
  const kept = typedBesideAgreed(found, typed, now);
  return {
    ...laidOver(found, kept, now),
    deviation: laidOver(found.deviation, kept.deviation, now.deviation, [["availableFrom"], ["validUntil"]]),
  };
}

/**
 * The whole offer, ready to be sent, or what is still wrong with it. Of a bid that stands, only that changes which was changed since
 * the form `began`.
 */
export function buildTenderBids(
  invitation: TenderInvitation,
  typedDraft: BidDraft,
  locale: string,
  began = beginBidDraft(invitation),
): BidCheck {
  const draft = typedBesideAgreed(began, typedDraft, beginBidDraft(invitation));
  const bids: MessageInitShape<typeof TenderBidInputSchema>[] = [];
  const invalidLotIds: string[] = [];
  const open = invitation.lots.filter(isLotOpenForPrice);
  const changed = changedFields(began.deviation, draft.deviation);
  for (const lot of open) {
    const typed = draft.prices[lot.id];
    const standing = ownStandingBid(invitation, lot.id);
    const amountCents = typed === undefined ? standing?.amountCents : parseBidPrice(typed, locale);
    if (amountCents === undefined) continue;
    const defaults = bidDeviationDefaults(lot, invitation);
    if (amountCents === null || !defaults) {
      invalidLotIds.push(lot.id);
      continue;
    }
    const deviation = standing ? { ...deviationOf(standing, defaults), ...changed } : draft.deviation;
    const checked = validateBidDeviation(deviation, defaults);
    if ("invalid" in checked) return { invalidLotIds, invalid: checked.invalid };
    const comment = standing && draft.comment === began.comment ? standing.comment : draft.comment.trim();
    bids.push({ lotId: lot.id, amountCents, ...checked.terms, comment });
  }
  if (invalidLotIds.length > 0) return { invalidLotIds };
  return bids.length > 0 ? { bids } : { invalidLotIds: open.slice(0, 1).map(({ id }) => id) };
}

/** Whether these are the bids that stand, and no others. */
export function areBidsStanding(
  invitation: TenderInvitation,
  bids: readonly MessageInitShape<typeof TenderBidInputSchema>[],
): boolean {
  const offered = invitation.lots.filter((lot) => isLotOpenForPrice(lot) && ownStandingBid(invitation, lot.id));
  return offered.length === bids.length && bids.every((bid) => shows(ownStandingBid(invitation, bid.lotId ?? ""), bid));
}

/** What a bid says beyond the usual. */
const deviationOf = (
  { vehiclesOffered, availableFrom, validUntil }: TenderBid,
  defaults: BidDefaults,
): BidDeviation => ({
  ...(vehiclesOffered > 0 && vehiclesOffered !== defaults.vehiclesOffered && { vehiclesOffered }),
  ...(availableFrom && !isSameDate(availableFrom, defaults.availableFrom) && { availableFrom }),
  ...(validUntil && !isSameDate(validUntil, defaults.validUntil) && { validUntil }),
});

/** The form as it opens: with what a standing offer says beyond the usual. */
export function beginBidDraft(invitation: TenderInvitation): BidDraft {
  const lot = invitation.lots.find(({ id }) => ownStandingBid(invitation, id));
  const bid = lot && ownStandingBid(invitation, lot.id);
  const defaults = lot && bidDeviationDefaults(lot, invitation);
  const agreed = Object.fromEntries(
    invitation.lots.flatMap(({ id }) => {
      const acceptedId = ownStandingBid(invitation, id)?.acceptedCounterOfferId;
      return acceptedId ? [[id, acceptedId]] : [];
    }),
  );
  if (!bid || !defaults) return { prices: {}, deviation: {}, comment: "", agreed };
  return { prices: {}, deviation: deviationOf(bid, defaults), comment: bid.comment, agreed };
}
