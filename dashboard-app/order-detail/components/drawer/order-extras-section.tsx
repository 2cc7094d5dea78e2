/*
 * Lists an order's booked extras in one row of the sheet, each with an icon, a title and, where
 * given, a detail and an amount. The texts come from orderExtrasRows, the icons from iconOf.
 */
import { CircleArrowUp, Clock, type LucideIcon, Sparkles, Wrench } from "lucide-react";
import { type CatalogExtra, isPriorityFeeExtra, orderExtrasRows } from "#app/orders";
import type { OrderExtra } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { OrderSheetRow } from "./order-sheet-parts";

type OrderExtrasSectionProps = {
  catalogExtras?: readonly CatalogExtra[] | undefined;
  extras: readonly OrderExtra[];
  showPrices?: boolean;
  currency?: string;
  includePriorityFee?: boolean;
  /**
   * Keeps the section visible with this text when there is nothing to list; without it the section
   * disappears.
   */
  emptyLabel?: string;
};

/**
 * The first match wins: an extra with 10 loading minutes per unit that also requires equipment
 * gets the clock, not the wrench.
 */
function iconOf(extra: OrderExtra): LucideIcon {
  if (isPriorityFeeExtra(extra)) return CircleArrowUp;
  if (extra.loadingMinutesPerUnit > 0) return Clock;
  return extra.requiredEquipmentIds.length > 0 ? Wrench : Sparkles;
}

/** What was booked besides the transport. */
export function OrderExtrasSection({
  catalogExtras = [],
  extras,
  showPrices = false,
  currency = "EUR",
  includePriorityFee = false,
  emptyLabel,
}: OrderExtrasSectionProps) {
  const t = useTranslations("orderSheet");
  const locale = useLocale();
  // Extras are converted one by one rather than in a single call, so that each row can be paired
  // with the icon of the extra it came from.
  const rows = extras.flatMap((extra, position) => {
    const [row] = orderExtrasRows([extra], {
      catalogExtras,
      showPrices,
      currency,
      locale,
      includePriorityFee,
      fallbackLabel: t("price.extras"),
    });
    // An extra without a row is dropped. The position keeps keys unique when the same extra is
    // booked twice; it counts in extras, so dropping the second of three leaves the suffixes 0 and
    // 2.
    return row ? [{ ...row, key: `${row.key}-${position}`, Icon: iconOf(extra) }] : [];
  });
  if (rows.length === 0 && !emptyLabel) return null;
  return (
    <OrderSheetRow label={t("section.extraServices")}>
      {rows.length === 0 ? (
        <p className="text-trovela-grey">{emptyLabel}</p>
      ) : (
        <ul className="grid gap-x-4 gap-y-2 sm:grid-cols-2">
          {rows.map(({ key, Icon, title, detail, amountLabel }) => (
            <li key={key} className="flex items-start gap-2">
              <Icon aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-trovela-grey" />
              <span className="flex min-w-0 flex-col">
                <span>{title}</span>
                {detail && <span className="text-trovela-grey text-xs">{detail}</span>}
              </span>
              {amountLabel && <span className="ms-auto tabular-nums">{amountLabel}</span>}
            </li>
          ))}
        </ul>
      )}
    </OrderSheetRow>
  );
}
