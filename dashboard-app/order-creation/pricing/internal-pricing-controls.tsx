/*
 * Two controlled inputs for pricing a fleet's own order: a choice of the price's source and a
 * field for an agreed amount. Neither keeps state; the value comes in through the props and a
 * change goes out through onChange, so the caller has to store it.
 */
import type { ReactNode, Ref } from "react";
import { useTranslations } from "#ui/environment";
import { MoneyInput, ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { INTERNAL_PRICING_MODES, type InternalPricingMode } from "../rules/internal-pricing";

type InternalPricingModeSelectProps = {
  value: InternalPricingMode;
  onChange: (mode: InternalPricingMode) => void;
  /** The fleet has tariffs. */
  showFleetTariff?: boolean;
};

/** Where the price of a fleet's own order comes from. */
export function InternalPricingModeSelect({ value, onChange, showFleetTariff = true }: InternalPricingModeSelectProps) {
  const t = useTranslations("dashboardPlaceOrder.internalPricing");
  // Keeps the order of INTERNAL_PRICING_MODES. With showFleetTariff off, the caller must not pass
  // "fleet_tariff" as the value, since no item would carry it.
  const modes = INTERNAL_PRICING_MODES.filter((mode) => showFleetTariff || mode !== "fleet_tariff");
  return (
    <ToggleGroup
      aria-label={t("source")}
      value={value}
      onValueChange={(mode) => onChange(mode as InternalPricingMode)}
      className="grid auto-cols-fr grid-flow-col"
    >
      {modes.map((mode) => (
        <ToggleGroupItem key={mode} value={mode} className="min-h-8 px-2 py-1">
          {t(`option.${mode}`)}
        </ToggleGroupItem>
      ))}
    </ToggleGroup>
  );
}

type InternalPriceInputProps = {
  id?: string;
  /**
   * An empty string stands for an empty field and so stays apart from a price of 0.
   */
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
  // The spread comes first, so the size and labels set here win over it. Both labels fall back to
  // a text through ??, so an empty string from the caller would be kept.
  return <MoneyInput {...props} size="sm" label={label ?? t("amount")} aria-label={ariaLabel ?? t("agreedTotal")} />;
}
