/*
 * Renders the subcontractors of a lane as a list with trips, last trip and agreed price, and hands
 * the chosen contact to onUse. Rows whose CRM account meets a carrier rule show a blocked note in
 * place of the button, so onUse is not reached from them. The component loads nothing itself:
 * entries and rules come in as props, and without entries it renders nothing, not even the
 * heading.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { dateFormats, formatMoneyValue } from "#app/runtime";
import type { EffectiveCompanyRules } from "#sdk/forms";
import type { ExternalAssignee, LaneSubcontractor } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

type LaneSubcontractorListProps = {
  subcontractors: readonly LaneSubcontractor[];
  companyRules: Pick<EffectiveCompanyRules, "carrier">;
  onUse: (contact: ExternalAssignee) => void;
};

/** Who has driven this way before, how often, and for how much. */
export function LaneSubcontractorList({ subcontractors, companyRules, onUse }: LaneSubcontractorListProps) {
  const t = useTranslations("subcontract");
  const locale = useLocale();
  if (subcontractors.length === 0) return null;
  const dayFormat = dateFormats(locale).date;
  return (
    <section aria-label={t("laneTitle")} className="flex flex-col gap-1 text-sm">
      <h3 className="font-medium">{t("laneTitle")}</h3>
      <ul className="divide-y divide-trovela-creme">
        {subcontractors.map(({ contact, trips, lastTripAt }) => {
          // The contact may be unset in the message; such an entry has nobody to name or to hand
          // to onUse, so its row is left out.
          if (!contact) return null;
          // A company of blanks counts as none and gives way to the person's name.
          const name = contact.company.trim() || contact.name.trim();
          const price = contact.agreedPrice;
          // Missing facts leave undefined or false in this array, so joinFacts has to cope with
          // gaps. A price of 0 cents counts as not agreed; the 0n is needed because amountCents is
          // a bigint.
          const details = [
            t("laneTrips", { count: trips }),
            lastTripAt && t("laneLast", { date: dayFormat(timestampDate(lastTripAt)) }),
            price && price.amountCents > 0n && t("netPrice", { price: formatMoneyValue(price, locale) }),
          ];
          const isBlocked = companyRules.carrier(contact.crmAccountId) !== undefined;
          return (
            <li key={`${contact.crmAccountId} ${name}`} className="flex items-center gap-3 py-2">
              <div className="min-w-0 flex-1">
                <p className="truncate font-medium">{name}</p>
                <p className="truncate text-trovela-grey text-xs">{joinFacts(details)}</p>
              </div>
              {isBlocked ? (
                <span className="text-destructive">{t("blocked")}</span>
              ) : (
                <Button
                  type="button"
                  variant="outline"
                  size="chat"
                  aria-label={t("laneUseLabel", { name })}
                  onClick={() => onUse(contact)}
                >
                  {t("laneUse")}
                </Button>
              )}
            </li>
          );
        })}
      </ul>
    </section>
  );
}
