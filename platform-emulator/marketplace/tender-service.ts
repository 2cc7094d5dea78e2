/*
 * Serves a carrier's side of tenders from one stored invitation per carrier and tender. Listing
 * and opening go through `viewOf`, which adapts a copy for the reader; answers go through
 * `change`, which checks the caller and the deadline, lets a deed edit a copy, stores it and
 * returns its view. Bid revisions tie the parts together: a counter-offer holds for one revision
 * of a bid, and accepting it or sending new terms raises the revision. Accepted counter-offers and
 * questions also start a delayed reaction of the shipper in tender-shippers.
 */
import { clone, create, equals } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { PDFDocument, StandardFonts } from "pdf-lib";
import {
  type TenderBid,
  type TenderBidInput,
  TenderBidSchema,
  TenderBidStatus,
  TenderCounterOfferStatus,
  type TenderInvitation,
  TenderInvitationSchema,
  TenderInvitationScope,
  type TenderInvitationService,
  TenderInvitationStatus,
  TenderLotStatus,
  TenderQuestionSchema,
  TenderStatus,
} from "#sdk/gen/orders/v1/tender_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerIn, callerOf, hasPermission } from "../rpc/caller-context";
import { forbidden, notFound, refusal } from "../rpc/refusal";
import { answerQuestionLater, awardAgreedBidLater } from "./tender-shippers";

const MAX_PRICE_CENTS = 100_000_000n;
const MAX_QUESTION = 1000;

/** Tenders of shippers, as the carriers see and answer them that were invited. */
export function tenderMethods(backend: Backend): ServiceImpl<typeof TenderInvitationService> {
  const { store, clock, storage } = backend;
  // tender-shippers builds the same key by itself, so both must change together.
  const keyOf = ({ organizationId }: Caller, tenderId: string) => `${organizationId}/${tenderId}`;

  function invitationOf(caller: Caller, tenderId: string): TenderInvitation {
    const invitation = store.tenderInvitations.get(keyOf(caller, tenderId));
    if (!invitation || invitation.ownStatus === TenderInvitationStatus.REMOVED) throw notFound("tender");
    return invitation;
  }

  /** What runs out by itself, and what stays hidden until its reader has promised not to tell. */
  function viewOf(held: TenderInvitation): TenderInvitation {
    // Works on a copy, so expiry and blanked fields are seen by the reader but not stored. An
    // offer without a time limit counts as expired.
    const invitation = clone(TenderInvitationSchema, held);
    for (const offer of invitation.ownCounterOffers) {
      const isOver = !offer.respondBy || timestampDate(offer.respondBy) <= clock.now();
      if (offer.status === TenderCounterOfferStatus.OPEN && isOver) offer.status = TenderCounterOfferStatus.EXPIRED;
    }
    // Counted before the lots are blanked: a gated tender with three lots shows a count of 3 and
    // an empty list.
    invitation.lotCount = invitation.lots.length;
    if (isGated(invitation)) {
      Object.assign(invitation, {
        lots: [],
        attachments: [],
        notes: [],
        publicDescription: "",
        paymentTerms: undefined,
      });
    }
    return invitation;
  }

  function dispatcher(context: HandlerContext): Caller {
    const caller = callerOf(context);
    if (!hasPermission(caller, "fleetControl") && caller.organizationType !== "driver") throw forbidden();
    return caller;
  }

  /** Changes an invitation; an answer needs an open tender before its deadline. */
  function change(
    context: HandlerContext,
    tenderId: string,
    deed: (draft: TenderInvitation, caller: Caller) => void,
    { needsOpen = true } = {},
  ) {
    const caller = dispatcher(context);
    const draft = clone(TenderInvitationSchema, invitationOf(caller, tenderId));
    // A tender without a deadline counts as over, and so does one whose deadline is this very
    // moment.
    const isOver = !draft.responsesDueAt || timestampDate(draft.responsesDueAt) <= clock.now();
    if (needsOpen && (draft.status !== TenderStatus.OPEN || isOver)) throw over();
    // Runs before the store is written, so a refusal thrown here drops the draft with everything
    // done to it.
    deed(draft, caller);
    store.tenderInvitations.put(keyOf(caller, tenderId), draft, caller.organizationId);
    return { invitation: viewOf(draft) };
  }

  function takeBid(draft: TenderInvitation, input: TenderBidInput): TenderBid {
    const { lotId, amountCents, vehiclesOffered } = input;
    if (!draft.lots.some(({ id, status }) => id === lotId && status === TenderLotStatus.OPEN)) throw over();
    if (amountCents <= 0n || amountCents > MAX_PRICE_CENTS) throw invalidField("amount_cents");
    if (vehiclesOffered < 1) throw invalidField("vehicles_offered");
    if (!input.validUntil) throw invalidField("valid_until");
    const before = draft.ownBids.find((bid) => bid.lotId === lotId);
    const { availableFrom, validUntil, comment } = input;
    // Starts with the old revision and agreement, so that the comparison below sees just what the
    // carrier has changed. Sent unchanged, revision 2 stays 2; another price makes it 3 and clears
    // the agreement; a first bid goes from 0 to 1. A withdrawn bid sent again also rises, since
    // its status differs.
    const bid = create(TenderBidSchema, {
      id: before?.id || `${draft.tenderId}-bid-${lotId}`,
      lotId,
      status: TenderBidStatus.SUBMITTED,
      revision: before?.revision ?? 0,
      acceptedCounterOfferId: before?.acceptedCounterOfferId ?? "",
      amountCents,
      vehiclesOffered,
      comment,
      ...(availableFrom && { availableFrom }),
      validUntil,
    });
    // Who changes one lot sends them all. A bid that stays as it was also stays open to what the shipper proposes for it; with
    // another price or other terms, nothing is agreed any more.
    if (!before || !equals(TenderBidSchema, bid, before)) {
      Object.assign(bid, { revision: bid.revision + 1, acceptedCounterOfferId: "" });
    }
    return bid;
  }

  function answerCounterOffer(draft: TenderInvitation, id: string, accepts: boolean): void {
    const offer = draft.ownCounterOffers.find((entry) => entry.id === id);
    const bid = draft.ownBids.find((entry) => entry.id === offer?.bidId);
    // The offer must still refer to the current revision: one made for revision 2 lapses once the
    // bid has reached 3. The time limit is checked separately below, because the stored status
    // stays open after it has passed.
    const isOpen = offer?.status === TenderCounterOfferStatus.OPEN && offer.bidRevision === bid?.revision;
    if (!offer || !bid || !isOpen || !offer.respondBy || timestampDate(offer.respondBy) <= clock.now()) throw over();
    offer.status = accepts ? TenderCounterOfferStatus.ACCEPTED : TenderCounterOfferStatus.DECLINED;
    if (accepts) {
      // The carrier takes the shipper's price. Raising the revision also ends other offers made
      // for the bid as it was. The bid's status isn't touched here; the award comes later.
      Object.assign(bid, {
        amountCents: offer.amountCents,
        acceptedCounterOfferId: offer.id,
        revision: bid.revision + 1,
      });
    }
  }

  return {
    listTenderInvitations: ({ organizationId, scope }, context) => {
      const caller = callerIn(context, organizationId);
      // Any scope but ended lists the open ones.
      const wantsOpen = scope !== TenderInvitationScope.ENDED;
      const invitations = store.tenderInvitations
        .list(caller.organizationId)
        .filter((entry) => entry.ownStatus !== TenderInvitationStatus.REMOVED && isOpen(entry) === wantsOpen)
        .map(viewOf);
      return { invitations };
    },

    getTenderInvitation: ({ organizationId, tenderId }, context) => {
      const caller = callerIn(context, organizationId);
      const invitation = invitationOf(caller, tenderId);
      // The first look at a single tender marks it as viewed; listing doesn't.
      if (invitation.ownStatus === TenderInvitationStatus.INVITED) {
        invitation.ownStatus = TenderInvitationStatus.VIEWED;
        store.tenderInvitations.put(keyOf(caller, tenderId), invitation, caller.organizationId);
      }
      return { invitation: viewOf(invitation) };
    },

    submitTenderBids: ({ tenderId, bids }, context) =>
      change(context, tenderId, (draft) => {
        if (isGated(draft) || draft.ownStatus === TenderInvitationStatus.DECLINED) throw over();
        // Giving up every lot has its own method, so an empty list is refused.
        if (bids.length === 0) throw invalidField("amount_cents");
        // An offer is taken as a whole: lots that it leaves out are no longer bid for.
        const decided = draft.ownBids.filter(({ status }) => DECIDED_BIDS.includes(status));
        // `takeBid` looks up earlier bids in `draft.ownBids`, which is replaced only after the
        // whole list is built; emptying it first would restart the revisions.
        draft.ownBids = [...decided, ...bids.map((bid) => takeBid(draft, bid))];
        draft.ownStatus = TenderInvitationStatus.RESPONDED;
      }),

    withdrawTenderBids: ({ tenderId }, context) =>
      change(context, tenderId, (draft) => {
        withdrawBids(draft);
        draft.ownStatus = TenderInvitationStatus.VIEWED;
      }),

    declineTenderInvitation: ({ tenderId }, context) =>
      change(context, tenderId, (draft) => {
        if (draft.ownStatus === TenderInvitationStatus.DECLINED) throw over();
        withdrawBids(draft);
        draft.ownStatus = TenderInvitationStatus.DECLINED;
      }),

    // Shippers may negotiate after the deadline.
    acceptTenderCounterOffer: ({ tenderId, counterOfferId }, context) =>
      change(
        context,
        tenderId,
        (draft, caller) => {
          answerCounterOffer(draft, counterOfferId, true);
          // Reached only when the answer above went through. The award reads the stored invitation
          // later, after `change` has written it.
          awardAgreedBidLater(backend, caller, tenderId, counterOfferId);
        },
        { needsOpen: false },
      ),

    declineTenderCounterOffer: ({ tenderId, counterOfferId }, context) =>
      change(context, tenderId, (draft) => answerCounterOffer(draft, counterOfferId, false), { needsOpen: false }),

    confirmTenderTerms: ({ tenderId }, context) =>
      change(
        context,
        tenderId,
        ({ confidentialityTerms: terms }) => {
          // Keeps the first time of consent when confirmed again; without terms, nothing changes.
          if (terms) terms.confirmedAt ??= timestampFromDate(clock.now());
        },
        { needsOpen: false },
      ),

    askTenderQuestion: ({ tenderId, actionId, lotId, body }, context) =>
      change(context, tenderId, (draft, caller) => {
        const text = body.trim();
        if (!text || text.length > MAX_QUESTION) throw invalidField("body");
        const askedAt = timestampFromDate(clock.now());
        // The action id becomes the question's id, by which the later answer finds it.
        draft.ownQuestions.push(create(TenderQuestionSchema, { id: actionId, lotId, body: text, askedAt }));
        answerQuestionLater(backend, caller, tenderId, actionId);
      }),

    downloadTenderAttachment: async ({ tenderId, attachmentId }, context) => {
      const invitation = invitationOf(callerOf(context), tenderId);
      const { attachments, confidentialityTerms } = invitation;
      // Documents of the confidentiality terms can be downloaded before consent, the other
      // attachments only after it.
      const readable = [...(isGated(invitation) ? [] : attachments), ...(confidentialityTerms?.documents ?? [])];
      const file = readable.find(({ id }) => id === attachmentId);
      if (!file) throw notFound("file");
      const { id, fileName } = file;
      // The PDF is made when storage holds nothing under this id, and served from there
      // afterwards.
      if (!storage.describe(id)) {
        storage.write({ id, fileName, contentType: "application/pdf" }, await writeAttachment(fileName, invitation));
      }
      return { downloadUrl: storage.download(id)?.url ?? "", fileName };
    },
  };
}

/** What a shipper has decided stays as it is. */
const DECIDED_BIDS = [TenderBidStatus.AWARDED, TenderBidStatus.NOT_AWARDED];

function withdrawBids({ ownBids }: TenderInvitation): void {
  for (const bid of ownBids) if (!DECIDED_BIDS.includes(bid.status)) bid.status = TenderBidStatus.WITHDRAWN;
}

const over = () => refusal(Code.FailedPrecondition, "TENDER_CHANGED", "the tender no longer takes this answer");

const invalidField = (field: string) =>
  refusal(Code.InvalidArgument, "TENDER_BID_INVALID", `${field} is invalid`, { field });

/**
 * Without confidentiality terms nothing is gated; with them, the gate holds until `confirmedAt` is
 * set.
 */
const isGated = ({ confidentialityTerms: terms }: TenderInvitation) => terms !== undefined && !terms.confirmedAt;

/**
 * Closed tenders still count as open here, as counter-offers can be answered after the deadline.
 * Not to be mixed up with the local `isOpen` in `answerCounterOffer`.
 */
const isOpen = ({ status, ownStatus }: TenderInvitation) =>
  (status === TenderStatus.OPEN || status === TenderStatus.CLOSED) && ownStatus !== TenderInvitationStatus.DECLINED;

async function writeAttachment(fileName: string, { number, publicTitle }: TenderInvitation): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  // 595 × 842 points is an A4 page, measured from the bottom left: y 770 puts the title 72 points
  // below the top edge, and the line at 744 goes beneath it.
  const page = pdf.addPage([595, 842]);
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  page.drawText(fileName.replace(/\.pdf$/, ""), { x: 56, y: 770, size: 18, font });
  page.drawText(`${number} · ${publicTitle}`, { x: 56, y: 744, size: 11, font });
  return pdf.save();
}
