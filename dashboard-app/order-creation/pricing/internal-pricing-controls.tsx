import { Radio } from "@base-ui/react/radio";
import type { ReactNode, Ref } from "react";
import { useTranslations } from "#ui/environment";
import { MoneyInput, RadioGroup } from "#ui/fields";
import { INTERNAL_PRICING_MODES, type InternalPricingMode } from "../rules/internal-pricing";

type SegmentedChoiceProps<Value extends string> = {
  options: readonly { value: Value; label: ReactNode }[];
  value: Value;
  onChange: (value: Value) => void;
  ariaLabel: string;
};

/** One of a few choices, in buttons of the same width. */
export function SegmentedChoice<Value extends string>({
  options,
  value,
  onChange,
  ariaLabel,
}: SegmentedChoiceProps<Value>) {
  return (
    <RadioGroup
      aria-label={ariaLabel}
      value={value}
      onValueChange={(chosen) => onChange(chosen as Value)}
      className="auto-cols-fr grid-flow-col gap-1 rounded-lg bg-trovela-creme p-1"
    >
      {options.map((option) => (
        <Radio.Root
          key={option.value}
          value={option.value}
          className={[
            "flex min-h-8 cursor-pointer items-center justify-center rounded-md px-2 py-1 text-center font-medium text-sm",
            "text-trovela-grey outline-none transition-colors hover:text-trovela-navy",
            "focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2",
            "data-checked:bg-trovela-navy data-checked:text-white",
          ].join(" ")}
        >
          {option.label}
        </Radio.Root>
      ))}
    </RadioGroup>
  );
}

type InternalPricingModeSelectProps = {
  value: InternalPricingMode;
  onChange: (mode: InternalPricingMode) => void;
  /** The fleet has tariffs. */
  showFleetTariff?: boolean;
};

/** Where the price of a fleet's own order comes from. */
export function InternalPricingModeSelect({ value, onChange, showFleetTariff = true }: InternalPricingModeSelectProps) {
  const t = useTranslations("dashboardPlaceOrder.internalPricing");
  const modes = INTERNAL_PRICING_MODES.filter((mode) => showFleetTariff || mode !== "fleet_tariff");
  return (
    <SegmentedChoice
      options={modes.map((mode) => ({ value: mode, label: t(`option.${mode}`) }))}
      value={value}
      onChange={onChange}
      ariaLabel={t("source")}
    />
  );
}

type InternalPriceInputProps = {
  id?: string;
  value: number | "";
  onChange: (value: number | "") => void;
  currency?: string;
  label?: ReactNode;
  ariaLabel?: string;
  errorText?: string | undefined;
  disabled?: boolean;
  inputRef?: Ref<HTMLInputElement>;
};

/** A price that a dispatcher agrees on himself. */
export function InternalPriceInput({ label, ariaLabel, ...props }: InternalPriceInputProps) {
  const t = useTranslations("dashboardPlaceOrder.internalPricing");
  return <MoneyInput {...props} size="sm" label={label ?? t("amount")} aria-label={ariaLabel ?? t("agreedTotal")} />;
}
