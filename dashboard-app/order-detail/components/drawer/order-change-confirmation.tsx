/*
 * Shows a pending change of an order with its extra cost, the extras it brings and the time until
 * which it can be answered. It keeps no state: the parent supplies the translations, the busy flag
 * and any error, and handles both answers.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { ReactNode } from "react";
import { dateFormats, formatMoney, moneyToCents } from "#app/runtime";
import type { PendingOrderChange } from "#sdk/gen/orders/v1/order_pb";
import type { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

type OrderChangeConfirmationProps = {
  change: PendingOrderChange;
  locale: string;
  t: ReturnType<typeof useTranslations<"orderHandling.change">>;
  /** An answer is on its way. */
  busy: boolean;
  error?: string | null | undefined;
  onConfirm: () => void;
  onDecline: () => void;
  /** Takes the place of the buttons, such as a form for the payment. */
  children?: ReactNode;
};

/** A change that costs more: its customer agrees, or the order stays as booked. */
export function OrderChangeConfirmation({
  change,
  locale,
  t,
  busy,
  error,
  onConfirm,
  onDecline,
  children,
}: OrderChangeConfirmationProps) {
  // Without a preview all three are undefined or empty, so the text falls back to the one for a
  // changed route.
  const { fareDelta, proposedExtras = [], extrasChanged } = change.preview ?? {};
  // An empty currency counts as missing too, hence || and not ??.
  const delta = formatMoney(moneyToCents(fareDelta), fareDelta?.currency || "EUR", locale);
  // An extra with a chosen option reads "name: option", one without it just "name"; several are
  // joined by commas.
  const extras = proposedExtras
    .map(({ name, optionName }) => (optionName ? `${name}: ${optionName}` : name))
    .join(", ");
  // Gives the time of day without the date. Without an expiry the line is left out.
  const validUntil = change.expiresAt && dateFormats(locale).clock(timestampDate(change.expiresAt));
  // Only null or undefined children bring up the buttons; any other value, even false, replaces
  // them. The error is shown in both cases.
  return (
    <section id="change" aria-label={t("title")} className="flex flex-col gap-3 border-t px-6 py-4 text-sm">
      <h4 className="font-semibold text-base">{t("title")}</h4>
      <p>{extrasChanged && extras ? t("body", { extras, delta }) : t("bodyRouteOnly", { delta })}</p>
      {validUntil && <p className="text-trovela-grey">{t("validUntil", { time: validUntil })}</p>}
      {children ?? (
        <div className="flex flex-wrap gap-2">
          <Button size="sm" className="bg-trovela-blue" disabled={busy} onClick={onConfirm}>
            {t("confirm", { delta })}
          </Button>
          <Button size="sm" variant="secondary" disabled={busy} onClick={onDecline}>
            {t("decline")}
          </Button>
        </div>
      )}
      {error && (
        <p role="alert" className="text-destructive">
          {error}
        </p>
      )}
    </section>
  );
}
