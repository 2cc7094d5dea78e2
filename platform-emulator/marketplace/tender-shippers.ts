/*
 * Plays the shipper's part: some time after a carrier has asked a question or accepted a
 * counter-offer, it answers or awards the lot and notifies the carrier's dispatchers. Both entry
 * points hand a deed to `changeLater`, which runs it on the invitation as stored by then. An award
 * also reaches into the invitations of the other carriers, closing the lot there and settling
 * their bids.
 */
import { clone } from "@bufbuild/protobuf";
import {
  TenderAnswerScope,
  TenderBidStatus,
  TenderCounterOfferStatus,
  type TenderInvitation,
  TenderInvitationSchema,
  TenderLotStatus,
  TenderStatus,
} from "#sdk/gen/orders/v1/tender_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { notify } from "../notifications/notify";
import { dispatchersOf } from "../notifications/order-notices";

const THINKING_MS = 20_000;

const ANSWER = "Ja, das ist möglich. Die Einzelheiten stimmen wir vor dem ersten Transport ab.";

/**
 * `de` and `en` are the first of two texts in a notice; the tender's title is the second.
 */
type News = { kind: "tender.updated" | "tender.awarded" | "tender.declined"; de: string; en: string };
type Carrier = Pick<Caller, "organizationId" | "organizationType">;

function tellCarrier(
  backend: Backend,
  carrier: Carrier,
  { tenderId, publicTitle }: TenderInvitation,
  news: News,
): void {
  const { kind, de, en } = news;
  const text = { de: [de, publicTitle], en: [en, publicTitle] } satisfies Record<string, [string, string]>;
  const data = { tenderId, recipientKind: carrier.organizationType === "driver" ? "driver" : "fleet" };
  for (const { userId } of dispatchersOf(backend.accounts, carrier.organizationId)) {
    notify(backend, userId, { kind, text, data });
  }
}

/** A shipper needs a moment; then he changes the tender, and its carrier hears of it. */
function changeLater(
  backend: Backend,
  carrier: Carrier,
  tenderId: string,
  news: News,
  deed: (draft: TenderInvitation) => boolean,
): void {
  const { tenderInvitations } = backend.store;
  const key = `${carrier.organizationId}/${tenderId}`;
  const act = () => {
    // Reads the store when the time is up, not when the timer was set, so answers given meanwhile
    // count. A deed that returns false leaves its draft unstored and sends no notice.
    const held = tenderInvitations.get(key);
    const draft = held && clone(TenderInvitationSchema, held);
    if (!draft || !deed(draft)) return;
    tenderInvitations.put(key, draft, carrier.organizationId);
    tellCarrier(backend, carrier, draft, news);
  };
  // `unref` lets the process end while an answer is still pending; that answer is then lost.
  setTimeout(act, THINKING_MS).unref();
}

/**
 * The tender is decided once no lot is open: with two open lots, the first award leaves its status
 * alone and the second sets it.
 */
function closeLot(invitation: TenderInvitation, lotId: string): void {
  for (const lot of invitation.lots) if (lot.id === lotId) lot.status = TenderLotStatus.AWARDED;
  if (invitation.lots.every(({ status }) => status !== TenderLotStatus.OPEN)) invitation.status = TenderStatus.DECIDED;
}

/** A lot that one carrier has won is gone for all others who were invited; those who had bid for it hear so. */
function settleOthers(backend: Backend, winnerId: string, tenderId: string, lotId: string): void {
  const { store, accounts } = backend;
  for (const { id, type } of accounts.organization) {
    const invitation = id === winnerId ? undefined : store.tenderInvitations.get(`${id}/${tenderId}`);
    if (!invitation) continue;
    closeLot(invitation, lotId);
    // Without this, a carrier could still accept a price for a lot that is gone.
    for (const offer of invitation.ownCounterOffers) {
      const isOpen = offer.lotId === lotId && offer.status === TenderCounterOfferStatus.OPEN;
      if (isOpen) offer.status = TenderCounterOfferStatus.WITHDRAWN;
    }
    // Withdrawn bids and carriers without a bid pass without a notice.
    const lost = invitation.ownBids.find((bid) => bid.lotId === lotId && bid.status === TenderBidStatus.SUBMITTED);
    if (!lost) continue;
    lost.status = TenderBidStatus.NOT_AWARDED;
    const carrier = { organizationId: String(id), organizationType: type as Carrier["organizationType"] };
    tellCarrier(backend, carrier, invitation, { kind: "tender.declined", de: "Kein Zuschlag", en: "Not awarded" });
  }
}

export function answerQuestionLater(backend: Backend, caller: Caller, tenderId: string, questionId: string): void {
  const news = { kind: "tender.updated", de: "Ihre Frage ist beantwortet", en: "Your question is answered" } as const;
  changeLater(backend, caller, tenderId, news, ({ ownQuestions }) => {
    const question = ownQuestions.find(({ id }) => id === questionId);
    if (question) Object.assign(question, { answer: ANSWER, answerScope: TenderAnswerScope.ASKER });
    return question !== undefined;
  });
}

/** Who has named his price gives the work to the carrier that takes it. */
export function awardAgreedBidLater(backend: Backend, caller: Caller, tenderId: string, counterOfferId: string): void {
  const news = { kind: "tender.awarded", de: "Sie haben den Zuschlag", en: "You have won the tender" } as const;
  changeLater(backend, caller, tenderId, news, (draft) => {
    // The bid is looked up by its agreement, so new terms sent during the wait, which clear it,
    // cancel the award. When two carriers have accepted, the first timer to run marks the other's
    // bid as not awarded, and the second then stops at the status check below.
    const bid = draft.ownBids.find(({ acceptedCounterOfferId }) => acceptedCounterOfferId === counterOfferId);
    const lot = draft.lots.find(({ id }) => id === bid?.lotId);
    if (!bid || !lot || bid.status !== TenderBidStatus.SUBMITTED) return false;
    bid.status = TenderBidStatus.AWARDED;
    draft.awardedLotIds.push(lot.id);
    closeLot(draft, lot.id);
    settleOthers(backend, caller.organizationId, tenderId, lot.id);
    return true;
  });
}
