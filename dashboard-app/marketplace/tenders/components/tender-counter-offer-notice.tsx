/*
 * Puts one counter-offer before the carrier with a button for each answer. Both buttons go through
 * answer, which hands the call to the shared action runner together with a test of whether the
 * answer has taken hold. Without a client the text stays and the buttons are left out. A pending
 * action of whatever kind disables both, while the spinner shows only for acceptance.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { formatMoney } from "#app/runtime";
import { type TenderCounterOffer, TenderCounterOfferStatus, type TenderInvitation } from "#sdk/gen/orders/v1/tender_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import type { TenderActionRunner } from "../data/use-tender-action";
import { useTenderConditions } from "../data/use-tender-conditions";
import type { TenderActions } from "../data/use-tender-invitation";
import { formatMoment } from "../rules/calendar-date";

type TenderCounterOfferNoticeProps = {
  invitation: TenderInvitation;
  counterOffer: TenderCounterOffer;
  client: TenderActions | undefined;
  action: TenderActionRunner;
  variant?: "drawer" | "page";
};

/** The shipper proposes another price; the carrier takes it or stays at his own. */
export function TenderCounterOfferNotice({
  invitation,
  counterOffer,
  client,
  action: { run, pending },
  variant = "drawer",
}: TenderCounterOfferNoticeProps) {
  const t = useTranslations("tenders.invitation.counterOffer");
  const conditions = useTenderConditions();
  const locale = useLocale();
  const { id, lotId, amountCents, bidAmountCents, respondBy, message } = counterOffer;
  // The lot may not be found in the invitation; its title and price unit are then empty texts in
  // the sentence.
  const lot = invitation.lots.find((entry) => entry.id === lotId);
  // Cents arrive as bigint and become a Number for formatting, which is exact up to 2^53 - 1. The
  // sentence uses the default decimals of formatMoney, the buttons its "auto" digits.
  const money = (cents: bigint, fixedDecimals = false) =>
    formatMoney(Number(cents), "EUR", locale, fixedDecimals ? {} : { digits: "auto" });
  // The name serves twice, as the runner's action and as the method called on the client, so the
  // two cannot drift apart. Success means that the counter-offer with this very id has the wanted
  // status; an answer to another one does not count.
  const answer = (name: "acceptCounterOffer" | "declineCounterOffer", status: TenderCounterOfferStatus) =>
    client &&
    run(
      name,
      id,
      (actionId) => client[name](actionId, id),
      (now) => now.ownCounterOffers.some((offer) => offer.id === id && offer.status === status),
    );
  // The two buttons carry different amounts: accepting names the proposed price, keeping names the
  // carrier's own bid.
  return (
    <section
      className={cn(
        "flex shrink-0 flex-wrap items-center gap-3 border-b px-6 py-3 text-sm",
        variant === "drawer" ? "border-amber-border bg-amber-surface text-amber-text" : "border-trovela-creme bg-white",
      )}
    >
      <div className="min-w-56 flex-1">
        <p className="font-medium">
          {t("text", {
            owner: invitation.ownerDisplayName,
            lot: lot?.title ?? "",
            amount: money(amountCents, true),
            unit: lot ? conditions.priceUnit(lot.priceUnit) : "",
            respondBy: respondBy ? formatMoment(timestampDate(respondBy), locale) : "",
          })}
        </p>
        {message && <p className="whitespace-pre-line">{message}</p>}
      </div>
      {client && (
        <div className="flex gap-2">
          <Button
            type="button"
            size="chat"
            disabled={pending !== undefined}
            onClick={() => answer("acceptCounterOffer", TenderCounterOfferStatus.ACCEPTED)}
          >
            {pending === "acceptCounterOffer" && <Spinner />}
            {t("accept", { amount: money(amountCents) })}
          </Button>
          <Button
            type="button"
            variant="outline"
            size="chat"
            disabled={pending !== undefined}
            onClick={() => answer("declineCounterOffer", TenderCounterOfferStatus.DECLINED)}
          >
            {t("keep", { amount: money(bidAmountCents) })}
          </Button>
        </div>
      )}
    </section>
  );
}
