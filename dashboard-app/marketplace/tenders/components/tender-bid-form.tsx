/*
 * Edits and sends an offer for the lots of a tender, while a render function from the parent
 * decides where the price and deviation fields go. Typed values are kept in unsentBids as well as
 * in state, and each render lays them over the standing offer to get the draft on show. Submitting
 * checks that draft, rebuilds it on a fresh reading and sends it through the action runner.
 * Success in sending or withdrawing forgets the typed values; failure keeps them.
 */
import { type ReactNode, useRef, useState } from "react";
import { formatMoney } from "#app/runtime";
import { TenderBidStatus, type TenderInvitation, type TenderLot, TenderPriceUnit } from "#sdk/gen/orders/v1/tender_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import type { TenderActionRunner } from "../data/use-tender-action";
import type { TenderActions } from "../data/use-tender-invitation";
import { formatCentsDecimal } from "../rules/calendar-date";
import { ownStandingBid, type TenderStatusView } from "../rules/invitation-status";
import { lotMonthlyEstimate, offerTotal } from "../rules/lot-estimate";
import {
  areBidsStanding,
  type BidDraft,
  beginBidDraft,
  bidDraftOver,
  buildTenderBids,
  isLotOpenForPrice,
  parseBidPrice,
} from "../rules/tender-bid";
import { unsentBids } from "../state/unsent-bids";
import { TenderDeviationFields } from "./tender-deviation-fields";
import { TenderFailureText } from "./tender-failure-text";
import { TenderPriceField } from "./tender-price-field";

type TenderBidFormProps = {
  organizationId: string;
  invitation: TenderInvitation;
  /**
   * Without a client the form is read-only: mayEdit is false and the footer offers only to close.
   */
  client: TenderActions | undefined;
  action: TenderActionRunner;
  status: TenderStatusView;
  onDecline: () => void;
  onClose: () => void;
  /** The tender itself, with the fields of the offer in their places. */
  children: (fields: BidFields) => ReactNode;
};

/**
 * priceField is called once for a lot and may be called for many; deviation is one node for the
 * whole offer.
 */
type BidFields = {
  priceField: (lot: TenderLot) => ReactNode;
  deviation: ReactNode;
};

/** An offer in a tender: prices, what differs from what was asked for, and the way to send or take it back. */
export function TenderBidForm({
  organizationId,
  invitation,
  client,
  action,
  status,
  onDecline,
  onClose,
  children,
}: TenderBidFormProps) {
  const t = useTranslations("tenders.invitation");
  const tScreen = useTranslations("tenderScreen");
  const locale = useLocale();
  const form = useRef<HTMLFormElement>(null);
  // Both ids are in the key, so the same tender seen by two organizations keeps two drafts.
  const draftKey = `${organizationId}/${invitation.tenderId}`;
  // The store is read once, at mount. From then on change and forget write store and state
  // together, which keeps the two in step.
  const [unsent, setUnsent] = useState(() => unsentBids.get(draftKey));
  const standing = beginBidDraft(invitation);
  // Typed values count only while bidding is allowed; otherwise the standing offer is shown.
  // bidDraftOver gets the offer that stood at the last edit, the typed draft and the offer that
  // stands now.
  const draft = status.canBid && unsent ? bidDraftOver(unsent.found, unsent.typed, standing) : standing;
  const [invalidLotIds, setInvalidLotIds] = useState<readonly string[]>([]);
  const [invalidField, setInvalidField] = useState<string>();
  const { pending, failure } = action;
  const mayEdit = status.canBid && client !== undefined;
  const isBusy = pending !== undefined;
  // Only a failed submit marks a field; a failed withdrawal leaves the fields unmarked.
  const rejected = failure?.kind === "submitBids" ? failure.field : undefined;

  const textOf = (lot: TenderLot) => {
    // Typed text wins even when it is empty, because ?? lets "" through: a price that was cleared
    // is not filled in again from the standing bid. A lot without an entry in the draft falls back
    // to its standing bid, then to an empty text.
    const bid = ownStandingBid(invitation, lot.id);
    return draft.prices[lot.id] ?? (bid ? formatCentsDecimal(bid.amountCents, locale) : "");
  };
  const openLots = invitation.lots.filter(isLotOpenForPrice);

  /** Whether the offer says all that was typed: then it has arrived, though nobody has heard the answer. */
  function hasArrived(): boolean {
    // Needs typed values and an existing offer. A draft that does not pass the check has no bids
    // to compare, so it counts as not arrived.
    const checked = unsent && status.hasBids ? buildTenderBids(invitation, draft, locale) : undefined;
    return checked !== undefined && "bids" in checked && areBidsStanding(invitation, checked.bids);
  }
  // While this holds, the footer leaves out submit failures and the note about unsent changes,
  // since both would contradict the offer that stands.
  const isSent = hasArrived();

  function change(next: BidDraft): void {
    // The failure was hidden while the offer counted as arrived. The next edit can end that state,
    // and the old message would then reappear beside a new draft.
    if (isSent) action.clearFailure();
    // The base is renewed at each edit: the draft being changed has already been laid over the
    // offer that stands now.
    const begun = { found: standing, typed: next };
    unsentBids.set(draftKey, begun);
    setUnsent(begun);
  }
  function forget(): void {
    unsentBids.delete(draftKey);
    setUnsent(undefined);
  }

  async function submit(): Promise<void> {
    // A second submit during a running action is dropped, not queued.
    if (!client || !mayEdit || isBusy) return;
    const checked = buildTenderBids(invitation, draft, locale);
    // The check returns either bids or the lots and the field that fail; nothing is sent in the
    // second case.
    if (!("bids" in checked)) {
      setInvalidLotIds(checked.invalidLotIds);
      setInvalidField(checked.invalid);
      const [first] = checked.invalidLotIds;
      // One element gets the focus. An invalid field such as vehicles_offered goes before the
      // prices; only without one is the first failing lot sought by its data-lot. CSS.escape keeps
      // the selector valid for ids with special characters.
      const field = first && !checked.invalid ? `[data-lot="${CSS.escape(first)}"]` : `[name="${checked.invalid}"]`;
      form.current?.querySelector<HTMLElement>(field)?.focus();
      return;
    }
    // Reassigned inside offer, so the check handed to the runner compares with what was really
    // sent and not with this first build.
    let { bids } = checked;
    async function offer(actionId: string) {
      // An offer is taken as a whole. What a colleague has offered for other lots stays.
      const now = (await client?.read()) ?? invitation;
      // Built again on the latest invitation, or on the one at hand if the reading gives nothing.
      // If the rebuilt draft does not pass, the bids checked before are sent.
      const latest = buildTenderBids(now, draft, locale, standing);
      if ("bids" in latest) bids = latest.bids;
      return client?.submitBids({ actionId, bids });
    }
    // The last argument tells from an invitation whether these bids stand. Typed values are
    // dropped only after a positive result, so a failed attempt can be repeated without typing
    // again.
    if (await action.run("submitBids", bids, offer, (now) => areBidsStanding(now, bids))) forget();
  }

  // Success needs at least one WITHDRAWN bid and no SUBMITTED one: two withdrawn bids pass, while
  // one withdrawn beside one submitted, or no bids at all, do not.
  async function withdraw(): Promise<void> {
    // The shipper may just have decided: then nothing is withdrawn.
    const isWithdrawn = ({ ownBids }: TenderInvitation) =>
      ownBids.some(({ status }) => status === TenderBidStatus.WITHDRAWN) &&
      !ownBids.some(({ status }) => status === TenderBidStatus.SUBMITTED);
    if (client && (await action.run("withdrawBids", null, client.withdrawBids, isWithdrawn))) forget();
  }

  const priceField = (lot: TenderLot) => {
    const text = textOf(lot);
    const cents = parseBidPrice(text, locale);
    // No estimate is made for a text that gives no price, nor for a price of 0n, which is falsy
    // too.
    const monthly = cents ? lotMonthlyEstimate(lot, Number(cents)).monthlyCents : null;
    // A price per month already is the monthly amount, so the line below would only repeat it.
    const showsEstimate = monthly !== null && lot.priceUnit !== TenderPriceUnit.PER_MONTH;
    return (
      <>
        <TenderPriceField
          lot={lot}
          text={text}
          invalid={invalidLotIds.includes(lot.id) || rejected === "amount_cents"}
          disabled={!mayEdit || !isLotOpenForPrice(lot) || pending === "submitBids"}
          onChange={(typed) => {
            change({ ...draft, prices: { ...draft.prices, [lot.id]: typed } });
            // Typing takes the mark off this lot without checking the new text; the next submit
            // checks it.
            setInvalidLotIds(invalidLotIds.filter((id) => id !== lot.id));
          }}
        />
        {showsEstimate && (
          <p className="mt-1 text-end text-trovela-grey text-xs tabular-nums">
            {tScreen("monthly", { amount: formatMoney(monthly, "EUR", locale) })}
          </p>
        )}
      </>
    );
  };
  // One set of fields serves the whole offer, and the first lot still open for a price supplies
  // its defaults. With no such lot there is nothing to show.
  const deviation = mayEdit && openLots[0] && (
    <TenderDeviationFields
      invitation={invitation}
      lot={openLots[0]}
      draft={draft}
      invalid={invalidField ?? rejected}
      disabled={isBusy}
      onChange={(next) => {
        change(next);
        setInvalidField(undefined);
      }}
    />
  );

  // A text without a price becomes 0 and is filtered out of the total. With two lots at 12000
  // cents and an empty field, only the 12000 go into offerTotal.
  const prices = openLots.map((lot) => ({ lot, cents: Number(parseBidPrice(textOf(lot), locale) ?? 0n) }));
  const total = offerTotal(prices.filter(({ cents }) => cents > 0));
  const totalAmount = total && formatMoney(total.cents, "EUR", locale);
  return (
    <form
      ref={form}
      noValidate
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={(event) => {
        event.preventDefault();
        submit();
      }}
    >
      {children({ priceField, deviation })}
      <footer
        data-page-foot=""
        className="flex shrink-0 flex-wrap items-center gap-x-4 gap-y-2 border-trovela-creme border-t px-6 py-4"
      >
        <div className="min-w-48 flex-1 text-sm">
          {totalAmount && (
            <p>
              {t("lots.totalNet")}{" "}
              <span className="font-semibold tabular-nums">
                {total.isMonthly ? tScreen("monthly", { amount: totalAmount }) : totalAmount}
              </span>
            </p>
          )}
          <TenderFailureText failure={failure} kinds={isSent ? ["withdrawBids"] : ["submitBids", "withdrawBids"]} />
          {invalidLotIds.length > 0 && (
            <p role="alert" className="text-destructive">
              {tScreen("priceMissing")}
            </p>
          )}
          {mayEdit && (
            <p className="text-trovela-grey text-xs">
              {status.hasBids && unsent && !isSent && <span className="text-amber-text">{tScreen("unsent")} </span>}
              {t("bar.confirmNote")}
            </p>
          )}
        </div>
        <div ref={nextFocusRef} className="flex flex-wrap gap-2">
          {!mayEdit && (
            <Button type="button" variant="outline" size="chat" className="h-10" onClick={onClose}>
              {t("bar.close")}
            </Button>
          )}
          {status.canDecline && client && !status.hasBids && (
            <Button type="button" variant="outline" size="chat" className="h-10" disabled={isBusy} onClick={onDecline}>
              {t("bar.decline")}
            </Button>
          )}
          {mayEdit && status.hasBids && (
            <Button type="button" variant="outline" size="chat" className="h-10" disabled={isBusy} onClick={withdraw}>
              {pending === "withdrawBids" && <Spinner />}
              {t("bar.withdraw")}
            </Button>
          )}
          {mayEdit && (
            <Button type="submit" size="chat" className="h-10" disabled={isBusy}>
              {pending === "submitBids" && <Spinner />}
              {t(status.hasBids ? "bar.change" : "bar.submit")}
            </Button>
          )}
        </div>
      </footer>
    </form>
  );
}
