/*
 * Shows a tariff's base fare, minimum fare and tiers as text in the user's locale. It only formats
 * what it is given and neither loads nor changes anything.
 */
import { formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import type { FleetTariff, TariffTier } from "../rules/fleet-tariff";

/** A stored tariff line by line. */
export function TariffBreakdown({ tariff, title }: { tariff: FleetTariff; title?: string }) {
  const t = useTranslations("fleetManagement.bookingPages.tariffs");
  const locale = useLocale();
  const money = (cents: number) => formatMoney(cents, tariff.currencyCode || "EUR", locale);
  // Rounds to one decimal at most: 1500 metres reads 1.5.
  const km = (metres: number) => (metres / 1000).toLocaleString(locale, { maximumFractionDigits: 1 });
  // An end of 0 means open-ended, not a stretch of no length. A tier from 0 to 5000 reads "0–5
  // km", and one from 5000 to 0 reads "≥ 5 km".
  const stretch = ({ startMeters, endMeters }: TariffTier) =>
    endMeters > 0 ? `${km(startMeters)}–${km(endMeters)} km` : `≥ ${km(startMeters)} km`;
  return (
    <div className="flex flex-col gap-1 rounded-lg bg-trovela-surface px-4 py-3 text-sm tabular-nums">
      {title && <p className="font-medium">{title}</p>}
      <p>
        {t("baseFare")}: {money(tariff.baseFareCents)} · {t("minFare")}: {money(tariff.minFareCents)}
      </p>
      {tariff.tiers.map((tier) => (
        <p key={tier.startMeters}>
          {stretch(tier)} · {money(tier.pricePerKmCents)}/km
        </p>
      ))}
    </div>
  );
}
