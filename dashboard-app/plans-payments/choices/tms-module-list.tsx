/*
 * Lists modules with a checkbox, a localized name and a monthly price each. The parent owns the
 * set of kept ids and changes it when a toggle is reported. Below the monthly price stands a
 * second line that depends on which usage the module is metered by.
 */
import { formatTmsMoney, localizedTmsCopy, type TmsModulePrice } from "#app/plans-payments/contract";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { cn } from "#ui/foundation";

type TmsModuleListProps = {
  modules: readonly TmsModulePrice[];
  /**
   * Compared by module id; an id that matches no listed module has no visible effect.
   */
  kept: ReadonlySet<string>;
  currency: string;
  disabled?: boolean;
  /**
   * Receives the state wanted, not a request to flip it. Any checkbox value other than true is
   * reported as false.
   */
  onToggle: (moduleId: string, isKept: boolean) => void;
};

/** Which modules the fleet takes. */
export function TmsModuleList({ modules, kept, currency, disabled = false, onToggle }: TmsModuleListProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const locale = useLocale();
  const money = (cents: number) => formatTmsMoney(cents, currency, locale);
  // Picks the line under the price. Issued eCMRs come first and show their price per unit; AI
  // requests show the number of included units; a module with neither meter just says that the
  // price is per month. A module with both meters shows only the eCMR price.
  const per = ({ usage }: TmsModulePrice) => {
    const ecmr = usage.find(({ meter }) => meter === "ecmr_issued");
    const ai = usage.find(({ meter }) => meter === "ai_request");
    if (ecmr) return t("moduleEcmr", { amount: money(ecmr.amountCents) });
    return ai ? t("moduleAi", { included: ai.includedUnits }) : t("perMonth");
  };
  return (
    <ul className="rounded-xl border border-trovela-creme bg-white [&>*+*]:border-trovela-creme [&>*+*]:border-t">
      {modules.map((module) => {
        // An empty name falls back to the module id, so a row is never without a label; an empty
        // summary is left out.
        const copy = localizedTmsCopy(module.copy, locale);
        return (
          <li key={module.id}>
            <label
              className={cn("flex gap-3 p-4 text-sm", disabled ? "cursor-not-allowed opacity-50" : "cursor-pointer")}
            >
              <Checkbox
                className="mt-0.5"
                checked={kept.has(module.id)}
                disabled={disabled}
                onCheckedChange={(checked) => onToggle(module.id, checked === true)}
              />
              <span className="min-w-0 flex-1">
                <span className="block font-medium">{copy.name || module.id}</span>
                {copy.summary && <span className="block text-trovela-grey">{copy.summary}</span>}
              </span>
              <span className="max-w-40 text-end tabular-nums">
                <span className="block font-medium">
                  {t("modulePrice", { amount: money(module.monthlyAmountCents) })}
                </span>
                <span className="block text-trovela-grey text-xs">{per(module)}</span>
              </span>
            </label>
          </li>
        );
      })}
    </ul>
  );
}
