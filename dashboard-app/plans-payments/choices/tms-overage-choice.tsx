import { useState } from "react";
import { formatTmsMoney, type TmsOverage } from "#app/plans-payments/contract";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { OptionCard } from "./option-card";

type TmsOverageChoiceProps = {
  value: TmsOverage;
  /** Orders a month. */
  ceiling: number;
  /** What each order beyond costs; null where the price list names no price. */
  unitCents: number | null;
  /** What a month costs at the ceiling. */
  ceilingCents: number;
  currency: string;
  disabled?: boolean;
  onChange: (overage: TmsOverage) => void;
};

/** What happens once the agreed volume is reached: a line that opens into the two options. */
export function TmsOverageChoice(props: TmsOverageChoiceProps) {
  const { value, ceiling, unitCents, currency, disabled } = props;
  const t = useTranslations("billingPage.fleetSubscription.tmsContract");
  const locale = useLocale();
  const [isExpanded, setExpanded] = useState(value === "stop");
  const current = () => {
    if (value === "stop") return t("overage.stop");
    if (unitCents === null) return t("overage.continue");
    return t("overage.continueValue", { unit: formatTmsMoney(unitCents, currency, locale) });
  };
  return (
    <div className="rounded-xl border border-trovela-creme bg-white p-4">
      <div className="flex items-center gap-4">
        <div className="min-w-0 flex-1 text-sm">
          <p className="text-trovela-grey text-xs">
            {t("checkout.overageRowLabel", { ceiling: ceiling.toLocaleString(locale) })}
          </p>
          <p className="font-medium">{current()}</p>
        </div>
        <Button
          variant="link"
          size="auto"
          className="text-sm"
          aria-expanded={isExpanded}
          aria-controls="tms-overage-options"
          disabled={disabled}
          onClick={() => setExpanded(!isExpanded)}
        >
          {isExpanded ? t("checkout.overageDone") : t("checkout.overageChange")}
        </Button>
      </div>
      {isExpanded && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own.
        <div
          id="tms-overage-options"
          role="group"
          aria-label={t("overage.title", { ceiling: ceiling.toLocaleString(locale) })}
          className="mt-4 grid gap-3"
        >
          <OverageOptions {...props} />
        </div>
      )}
    </div>
  );
}

/** The same choice where there is room for both options at once. @public */
export function TmsOverageCards(props: TmsOverageChoiceProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.overage");
  const locale = useLocale();
  return (
    <div>
      <p id="tms-overage-title" className="mb-3 font-medium text-sm">
        {t("title", { ceiling: props.ceiling.toLocaleString(locale) })}
      </p>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own. */}
      <div role="group" aria-labelledby="tms-overage-title" className="grid gap-3 sm:grid-cols-2">
        <OverageOptions {...props} />
      </div>
    </div>
  );
}

function OverageOptions({ value, unitCents, ceilingCents, currency, disabled, onChange }: TmsOverageChoiceProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.overage");
  const locale = useLocale();
  const money = (cents: number) => formatTmsMoney(cents, currency, locale);
  const hints = {
    continue: unitCents === null ? t("continueHintNoUnit") : t("continueHint", { unit: money(unitCents) }),
    stop: t("stopHint", { amount: money(ceilingCents) }),
  };
  return (["continue", "stop"] as const).map((option) => (
    <OptionCard
      key={option}
      selected={value === option}
      disabled={disabled}
      onSelect={() => onChange(option)}
      title={t(option)}
    >
      <span className="mt-1 text-trovela-grey">{hints[option]}</span>
    </OptionCard>
  ));
}
