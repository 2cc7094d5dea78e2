import { clone } from "@bufbuild/protobuf";
import {
  TenderAnswerScope,
  TenderBidStatus,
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

type News = { kind: "tender.updated" | "tender.awarded"; de: string; en: string };

/** A shipper needs a moment; then he changes the tender, and its carrier hears of it. */
function changeLater(
  backend: Backend,
  { organizationId, organizationType }: Caller,
  tenderId: string,
  { kind, de, en }: News,
  deed: (draft: TenderInvitation) => boolean,
): void {
  const { store, accounts } = backend;
  const key = `${organizationId}/${tenderId}`;
  const act = () => {
    const held = store.tenderInvitations.get(key);
    const draft = held && clone(TenderInvitationSchema, held);
    if (!draft || !deed(draft)) return;
    store.tenderInvitations.put(key, draft, organizationId);
    const text = { de: [de, draft.publicTitle], en: [en, draft.publicTitle] } satisfies Record<
      string,
      [string, string]
    >;
    const data = { tenderId, recipientKind: organizationType === "driver" ? "driver" : "fleet" };
    for (const { userId } of dispatchersOf(accounts, organizationId)) notify(backend, userId, { kind, text, data });
  };
  setTimeout(act, THINKING_MS).unref();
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
    const bid = draft.ownBids.find(({ acceptedCounterOfferId }) => acceptedCounterOfferId === counterOfferId);
    const lot = draft.lots.find(({ id }) => id === bid?.lotId);
    if (!bid || !lot || bid.status !== TenderBidStatus.SUBMITTED) return false;
    bid.status = TenderBidStatus.AWARDED;
    lot.status = TenderLotStatus.AWARDED;
    draft.awardedLotIds.push(lot.id);
    if (draft.lots.every(({ status }) => status !== TenderLotStatus.OPEN)) draft.status = TenderStatus.DECIDED;
    return true;
  });
}
