/*
 * Renders the price row of the order drawer in the form that the mode of the pricing view calls
 * for, or nothing when that mode is hidden. Amounts come in as cents, and null stands for a price
 * that is not set, which is kept apart from zero. The earnings, internal and customer forms also
 * read a settlement receipt from the order. Its cashCollection row tells what is collected in cash
 * and is kept out of SettlementRows, which lists the remaining rows below the main list. The
 * carrier form needs the total alone. Nothing is changed here: the edit buttons call handlers that
 * the parent passes in.
 */
import type { ReactNode } from "react";
import { toFleetFareBreakdown, useFleetFareRows } from "#app/order-creation";
import {
  cancellationFeeSettlementKey,
  cardBrandDisplay,
  earningsLabelKey,
  formatShareAmount,
  type OrderPricingView,
  orderPaymentPresentation,
  type PaymentBadgeTone,
  paymentStatusBadgeTone,
  type SettlementReceipt,
  settledCancellationFee,
  settlementPaymentLine,
  settlementReceiptRows,
} from "#app/orders";
import { formatMoney, formatMoneyValue } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, Button, cn } from "#ui/foundation";
import { InfoPopover } from "#ui/overlays";
import { PaymentBrandIcon } from "../payment-brand-icon";
import { OrderSheetRow } from "./order-sheet-parts";
import { refundLabelKey, useOrderRefunds } from "./use-order-refunds";

type OrderPricingSectionProps = {
  order: Order;
  pricing: OrderPricingView;
  /** The viewer may know how the customer pays. */
  showCustomerPayment: boolean;
  /**
   * Reaches the internal form only. Leaving it out removes the button for the sell price, even
   * where the pricing view allows the edit.
   */
  onEditInternalPrice?: (() => void) | undefined;
  onEditBuyPrice?: (() => void) | undefined;
};

/**
 * Being a Record over the tone type, this stops compiling when a tone is added without a variant.
 * The sell price badge and the customer's payment badge both look up their colour here.
 */
const badgeVariants: Record<PaymentBadgeTone, BadgeProps["variant"]> = {
  positive: "success",
  warning: "warning",
  negative: "destructive",
  neutral: "outline",
};

type LineProps = {
  label: ReactNode;
  value: ReactNode;
  /**
   * Small text under the label; undefined or an empty string leaves it out.
   */
  hint?: string | undefined;
  className?: string;
  "data-testid"?: string | undefined;
  "data-amount-cents"?: number | undefined;
};

/**
 * Renders a dt and a dd inside a div, so it has to stand in a dl. Whatever is not destructured
 * ends up in marks and is spread onto the div as attributes. That suits the two data attributes,
 * but a new prop that is not meant for the DOM must be taken out by name.
 */
function Line({ label, value, hint, className, ...marks }: LineProps) {
  return (
    <div className={cn("flex items-baseline justify-between gap-4", className)} {...marks}>
      <dt className="min-w-0">
        {label}
        {hint && <span className="block font-normal text-trovela-grey text-xs">{hint}</span>}
      </dt>
      <dd className="shrink-0 tabular-nums">{value}</dd>
    </div>
  );
}

/**
 * Class names for the sum and, below, for the figures around it. settlementTones is built from
 * both when the module loads, so they have to be declared before it.
 */
const total = "font-semibold";
const parts = "text-trovela-grey";

/** The money of an order that its viewer may see. */
export function OrderPricingSection({ order, pricing, showCustomerPayment, ...edit }: OrderPricingSectionProps) {
  // The switch narrows pricing to the member of the union with that mode, which is what lets the
  // forms ask for a View of a single mode. The edit handlers go to the internal form alone, and
  // showCustomerPayment to the customer form alone.
  switch (pricing.mode) {
    case "hidden":
      return null;
    case "earnings":
      return <EarningsPrice order={order} pricing={pricing} />;
    case "carrier":
      return <CarrierPrice pricing={pricing} />;
    case "internal":
      return <InternalBilling {...edit} order={order} pricing={pricing} />;
    case "customer":
      return <CustomerPrice order={order} pricing={pricing} showPayment={showCustomerPayment} />;
  }
}

function useTotal({ totalCents, currency }: OrderPricingView): string {
  const locale = useLocale();
  // The comparison is with null and not a test for falsy, so a total of 0 cents is still formatted
  // as money and only an unset price becomes a dash.
  return totalCents === null ? "—" : formatMoney(totalCents, currency, locale);
}

/** "Visa 4242", "Cash at dropoff" */
function usePaymentLine(order: Order, receipt: SettlementReceipt | undefined) {
  const t = useTranslations("orderLifecycle");
  const tSettlement = useTranslations("orderSettlement");
  const { methodLabelKey, cardLabelKey, cardLast4 } = cardBrandDisplay(order);
  // Empty card parts are dropped before joining, so a brand label with 4242 gives "Visa 4242", a
  // missing brand gives "4242", and no card at all gives an empty string as the second fact.
  const method = joinFacts([t(methodLabelKey), [cardLabelKey && t(cardLabelKey), cardLast4].filter(Boolean).join(" ")]);
  // With a receipt, settlementPaymentLine words the line and gets the plain method as input;
  // without one, the method stands by itself.
  return receipt ? settlementPaymentLine(receipt, method, tSettlement) : method;
}

/**
 * Picks the union member whose mode matches. The carrier mode is not offered, because CarrierPrice
 * reads only what useTotal takes and accepts the whole union.
 */
type View<Mode extends "earnings" | "internal" | "customer"> = Extract<OrderPricingView, { mode: Mode }>;

/** What the driver has yet to collect, and where. */
function CashLine({ order, receipt }: { order: Order; receipt: SettlementReceipt | undefined }) {
  const locale = useLocale();
  // Called before the early return below, since hooks must run in the same order on each render,
  // whether or not the receipt has a cash row.
  const paymentLine = usePaymentLine(order, receipt);
  // SettlementRows filters out this same key. Both places have to agree on it, or the cash amount
  // would show up twice or not at all.
  const cash = receipt?.rows.find(({ key }) => key === "cashCollection");
  if (!cash) return null;
  return (
    <Line
      label={
        <span className="flex items-center gap-2">
          <PaymentBrandIcon brand="cash" displayName={paymentLine} decorative />
          {paymentLine}
        </span>
      }
      value={formatMoney(cash.amountCents, cash.currency, locale)}
    />
  );
}

function EarningsPrice({ order, pricing }: { order: Order; pricing: View<"earnings"> }) {
  const t = useTranslations("fleetDispatch.orderCard");
  const tSheet = useTranslations("orderSheet.section");
  // If the order is not carried, the receipt stays undefined: CashLine and SettlementRows then
  // render nothing and the earnings line is shown. With a receipt whose amountSource is
  // "net_payout", the earnings line is left out and the settlement rows give the amounts instead.
  const receipt = pricing.carried ? settlementReceiptRows(order) : undefined;
  const amount = useTotal(pricing);
  return (
    <OrderSheetRow label={tSheet("price")}>
      <dl className="flex flex-col gap-1.5">
        {receipt?.amountSource !== "net_payout" && (
          <Line label={t(earningsLabelKey(pricing.kind))} value={amount} className={total} />
        )}
        <CashLine order={order} receipt={receipt} />
      </dl>
      <SettlementRows receipt={receipt} />
    </OrderSheetRow>
  );
}

/**
 * Takes no order, so neither cash nor settlement rows can appear in this form.
 */
function CarrierPrice({ pricing }: { pricing: OrderPricingView }) {
  const t = useTranslations("privateTransports");
  const tSheet = useTranslations("orderSheet.section");
  return (
    <OrderSheetRow label={tSheet("price")}>
      <dl>
        <Line label={t("carrierPrice")} value={useTotal(pricing)} className={total} />
      </dl>
    </OrderSheetRow>
  );
}

type PriceLineProps = {
  label: ReactNode;
  /**
   * Already formatted. Null means that no price is set, so a price of zero has to arrive as text.
   */
  amount: string | null;
  /**
   * Shown only when there is neither an amount nor a way to add one.
   */
  emptyText: string;
  hint?: string | undefined;
  /** Names what the button changes. */
  editLabel: string;
  onEdit?: (() => void) | undefined;
  className?: string | undefined;
};

/** A price that can be changed; where there is none yet, only the button that adds one. */
function PriceLine({ amount, emptyText, editLabel, onEdit, className, ...line }: PriceLineProps) {
  const t = useTranslations("internalPrice");
  // Undefined when there is no handler, which React renders as nothing. The visible text is just
  // "add" or "edit", so aria-label has to say which price is meant, as two such buttons can stand
  // in one list.
  const button = onEdit && (
    <Button
      variant="outline"
      aria-label={editLabel}
      onClick={onEdit}
      className="h-7 rounded-md px-2 font-medium text-xs"
    >
      {t(amount === null ? "add" : "edit")}
    </Button>
  );
  // An unset price takes the muted class in place of className, so the bold of a total appears
  // only once there is an amount.
  return (
    <Line
      {...line}
      className={cn(onEdit && "items-center", amount === null ? parts : className)}
      value={
        <span className="flex items-center gap-2">
          {button}
          {(amount !== null || !onEdit) && <span>{amount ?? emptyText}</span>}
        </span>
      }
    />
  );
}

type InternalBillingProps = Pick<OrderPricingSectionProps, "order" | "onEditInternalPrice" | "onEditBuyPrice"> & {
  pricing: View<"internal">;
};

/**
 * Lists the fare rows first, then the breakdown rows, the sell price, the cash, the buy price and
 * the margin, with the settlement rows below the list. An edit button needs both the permission in
 * the pricing view and a handler from the parent; if either is missing, the price is plain text.
 */
function InternalBilling({ order, pricing, onEditInternalPrice, onEditBuyPrice }: InternalBillingProps) {
  const t = useTranslations("internalPrice");
  const tSheet = useTranslations("orderSheet.internal.section");
  const tSource = useTranslations("dashboardPlaceOrder.internalPricing");
  const locale = useLocale();
  // Returns a function, so the hook runs here at the top level while the rows are worked out
  // further down, once the breakdown and currency are at hand.
  const fareRows = useFleetFareRows();
  const tSettlement = useTranslations("orderSettlement");
  const { currency, totalCents, priceBreakdownRows, priceSource, buyPrice } = pricing;
  // What the driver has collected belongs to the fleet.
  const cash = settlementReceiptRows(order, { hidePricing: true });
  // The breakdown may be null, and `?? undefined` turns that into undefined before it is handed
  // on.
  const tariff = fareRows(toFleetFareBreakdown(pricing.fleetFareBreakdown ?? undefined), { currency });
  // Also false when there is no buy price at all. That does no harm, as the buy labels are used
  // only inside the block that checks for buyPrice.
  const isCarrier = buyPrice?.audience === "carrier";
  const buyLabel = t(isCarrier ? "buy.labelCarrier" : "buy.label");
  // The badge beside the sell label appears only when the receipt has a cash outcome. The margin
  // turns amber strictly below zero: -1 cent is amber, 0 is not.
  return (
    <OrderSheetRow label={tSheet("billing")}>
      <dl className="flex flex-col gap-1.5">
        {tariff.map(({ key, label, amount }) => (
          <Line key={key} label={label} value={amount} className={parts} />
        ))}
        {priceBreakdownRows.map((row) => (
          <Line
            key={row.key}
            label={row.label}
            value={formatMoney(row.amountCents, currency, locale)}
            className={parts}
          />
        ))}
        <PriceLine
          label={
            <span className="flex items-center gap-1">
              {t("sellLabel")}
              <InfoPopover label={t("sellInfoLabel")} title={t("sellLabel")}>
                {t("billingHandledByFleet")}
              </InfoPopover>
              {cash?.cashOutcomeKey && (
                <Badge
                  variant={
                    cash.paymentDisplayStatus && badgeVariants[paymentStatusBadgeTone(cash.paymentDisplayStatus)]
                  }
                >
                  {tSettlement(cash.cashOutcomeKey)}
                </Badge>
              )}
            </span>
          }
          amount={totalCents === null ? null : formatMoney(totalCents, currency, locale)}
          emptyText={t("noneSet")}
          hint={priceSource ? tSource(priceSource) : undefined}
          editLabel={t("editTitle")}
          onEdit={pricing.canEditInternalPrice ? onEditInternalPrice : undefined}
          className={total}
        />
        <CashLine order={order} receipt={cash} />
        {buyPrice && (
          <PriceLine
            label={
              <span className="flex items-center gap-1">
                {buyLabel}
                <InfoPopover label={t("buy.info.label")} title={buyLabel}>
                  {t(`buy.info.${buyPrice.audience}`)}
                </InfoPopover>
              </span>
            }
            amount={buyPrice.amountCents === null ? null : formatMoney(buyPrice.amountCents, "EUR", locale)}
            emptyText={t(isCarrier ? "buy.noneCarrier" : "buy.none")}
            editLabel={t("buy.editTitle")}
            onEdit={buyPrice.canEdit ? onEditBuyPrice : undefined}
          />
        )}
        {buyPrice?.margin && (
          <Line
            label={t("marginLabel")}
            value={formatShareAmount(buyPrice.margin, locale)}
            className={cn("border-t pt-1.5", buyPrice.margin.cents < 0 && "text-amber-text")}
          />
        )}
      </dl>
      <SettlementRows receipt={cash} />
    </OrderSheetRow>
  );
}

/**
 * Maps the kind of a discount to a translation key under "price", so "voucher" leads to
 * price.voucherHint. `as const` keeps the values as literal types, so the key put together in
 * hintOf is a known set of strings and not just any string.
 */
const discountHints = {
  welcome: "welcomeDiscountHint",
  voucher_code: "voucherCodeHint",
  voucher: "voucherHint",
} as const;

/**
 * Test ids by the key of a breakdown row. A row that is not listed gets undefined, and React then
 * leaves the attribute out.
 */
const rowMarks = new Map([
  ["cargo-insurance", "order-detail-cargo-insurance"],
  ["discount", "order-detail-discount"],
]);

type CustomerPriceProps = { order: Order; pricing: View<"customer">; showPayment: boolean };

/**
 * showPayment governs the payment method, the status badge, the refund state and the settlement
 * rows. The breakdown, the total and a settled cancellation fee do not depend on it.
 */
function CustomerPrice({ order, pricing, showPayment }: CustomerPriceProps) {
  const t = useTranslations("orderSheet");
  const tInsurance = useTranslations("dashboardPlaceOrder.cargoInsurance");
  const tLifecycle = useTranslations("orderLifecycle");
  const tCancellation = useTranslations("orderCancellation");
  const tSettlement = useTranslations("orderSettlement");
  const tPayment = useTranslations("settingsPage.organizationDeliveryCard.payment");
  const locale = useLocale();
  // Of the settlement, only the cash that he hands over is the customer's business.
  const cash = settlementReceiptRows(order, { hidePricing: true });
  // Worked out even when showPayment is false, because it is a hook and cannot be called
  // conditionally; the markup decides whether it is seen.
  const paymentLine = usePaymentLine(order, cash);
  const amount = useTotal(pricing);
  const payment = orderPaymentPresentation(order);
  // The refund lines below render whatever data this returns without asking showPayment again, so
  // the flag passed here is what they depend on. As long as there is no data, NotRead takes their
  // place under the list.
  const refunds = useOrderRefunds(order, showPayment);
  // What the driver has reported says more than the payment.
  const paymentStatus = cash?.paymentDisplayStatus ?? payment.displayStatusKey;
  const fee = settledCancellationFee(order.cancellation);
  const { currency, priceBreakdownRows, cargoInsurance, discount } = pricing;

  // Gives the small text under a breakdown row. A discount of kind "welcome" yields
  // price.welcomeDiscountHint. A discount without a kind falls through to the next check and, not
  // being cargo insurance, yields undefined, as other rows do.
  const hintOf = (key: string) => {
    if (key === "discount" && discount?.kind) return t(`price.${discountHints[discount.kind]}`);
    if (key !== "cargo-insurance" || !cargoInsurance) return undefined;
    // This is the declared value of the goods, up to which they are insured, and not the amount of
    // the row itself.
    const value = formatMoney(cargoInsurance.declaredValueCents, "EUR", locale, { digits: "auto" });
    return tInsurance("insuredUpTo", { value });
  };

  // The method line is left out for "other". In the badge, the colour follows paymentStatus, while
  // the text prefers the cash outcome and falls back to the name of that status.
  return (
    <OrderSheetRow label={t("section.price")}>
      {showPayment && payment.methodKey !== "other" && (
        <p className="flex items-center gap-2 pb-3">
          <PaymentBrandIcon
            brand={payment.methodKey}
            displayName={paymentLine}
            size={payment.methodKey === "cash" ? "lg" : "md"}
            decorative
          />
          {paymentLine}
        </p>
      )}
      <dl className="flex flex-col gap-1.5">
        {priceBreakdownRows.map((row) => (
          <Line
            key={row.key}
            data-testid={rowMarks.get(row.key)}
            data-amount-cents={row.key === "discount" ? discount?.amountCents : undefined}
            label={row.label}
            value={formatMoney(row.amountCents, currency, locale)}
            hint={hintOf(row.key)}
            className={row.key === "discount" ? "text-green-text" : parts}
          />
        ))}
        <Line
          label={
            <span className="flex items-center gap-2">
              {t("price.total")}
              {showPayment && paymentStatus && (
                <Badge variant={badgeVariants[paymentStatusBadgeTone(paymentStatus)]}>
                  {cash?.cashOutcomeKey
                    ? tSettlement(cash.cashOutcomeKey)
                    : tLifecycle(`payment.status.${paymentStatus}`)}
                </Badge>
              )}
            </span>
          }
          value={amount}
          className={total}
        />
        {refunds.data?.map((refund) => (
          <Line
            key={refund.id}
            label={tLifecycle(refundLabelKey(refund))}
            value={formatMoneyValue(refund.amount, locale)}
            className={parts}
          />
        ))}
        {showPayment && payment.refund.kind !== "none" && (
          <Line label={tLifecycle(payment.refund.labelKey)} value={null} className={parts} />
        )}
        {fee && (
          <Line
            label={tCancellation(cancellationFeeSettlementKey(order.cancellation?.feeSettlementStatus))}
            value={formatMoneyValue(fee, locale)}
          />
        )}
      </dl>
      {!refunds.data && <NotRead of={refunds} inline failed={tPayment("loadFailed")} waiting={null} />}
      {showPayment && <SettlementRows receipt={cash} />}
    </OrderSheetRow>
  );
}

/**
 * Keyed by the tone of a settlement row and looked up directly, so a new tone needs an entry here.
 */
const settlementTones = { credit: "text-green-text", debit: "text-amber-text", total, neutral: parts };

/** What the carrier gets, line by line. */
function SettlementRows({ receipt }: { receipt: SettlementReceipt | undefined }) {
  const t = useTranslations("orderSettlement");
  const locale = useLocale();
  // An undefined receipt and one that holds nothing but the cash row both end as an empty list.
  const rows = receipt?.rows.filter(({ key }) => key !== "cashCollection") ?? [];
  // Keeps the title from standing over an empty list. The note of the receipt goes with it, as it
  // is rendered only below rows.
  if (rows.length === 0) return null;
  // The gap and the border apply only if the element just before is not empty. In the earnings
  // form the list above can be empty, when the earnings line is left out and there is no cash, and
  // then no stray divider is drawn.
  return (
    <section aria-label={t("title")} className="[:not(:empty)+&]:mt-3 [:not(:empty)+&]:border-t [:not(:empty)+&]:pt-3">
      <h5 className="pb-1.5 text-trovela-grey text-xs">{t("title")}</h5>
      <dl className="flex flex-col gap-1.5">
        {rows.map((row) => (
          <Line
            key={row.key}
            label={t(`row.${row.key}`)}
            value={formatMoney(row.amountCents, row.currency, locale)}
            className={settlementTones[row.tone]}
          />
        ))}
      </dl>
      {receipt?.noteKey && <p className="pt-2 text-trovela-grey text-xs">{t(receipt.noteKey)}</p>}
    </section>
  );
}
