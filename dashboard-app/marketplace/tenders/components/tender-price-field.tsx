/*
 * Draws the price input of one lot. It keeps no state and parses nothing: typed text goes out
 * through `onChange` and returns as `text`, so the caller decides what counts as a price and
 * reports the verdict as `invalid`.
 */
import type { TenderLot } from "#sdk/gen/orders/v1/tender_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Input } from "#ui/foundation";
import { formatCentsDecimal } from "../rules/calendar-date";

type TenderPriceFieldProps = {
  lot: TenderLot;
  /**
   * The text as typed, not an amount in cents, so a half-written entry such as `12,` is not
   * reformatted under the cursor.
   */
  text: string;
  invalid: boolean;
  disabled: boolean;
  onChange: (text: string) => void;
};

/** What a carrier wants for a lot. */
export function TenderPriceField({ lot, text, invalid, disabled, onChange }: TenderPriceFieldProps) {
  const t = useTranslations("tenders.invitation.lots");
  const locale = useLocale();
  return (
    <span className="relative flex items-center">
      <Input
        data-lot={lot.id}
        inputMode="decimal"
        autoComplete="off"
        aria-label={t("priceLabel", { lot: lot.title })}
        aria-invalid={invalid || undefined}
        size="sm"
        className="ps-12 text-end tabular-nums"
        placeholder={formatCentsDecimal(0, locale)}
        value={text}
        disabled={disabled}
        onChange={({ target }) => onChange(target.value)}
      />
      <span aria-hidden="true" className="pointer-events-none absolute start-3 text-sm text-trovela-grey">
        EUR
      </span>
    </span>
  );
}
