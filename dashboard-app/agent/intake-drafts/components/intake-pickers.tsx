/*
 * Offers the vehicle, customer and price of a draft as three summary controls: closed, each shows
 * the current choice; opened, it holds the fields to change it. None of them keeps a choice of its
 * own. Values come in as props and changes go out through callbacks, while the shared control
 * props decide whether one is open, marked or disabled.
 */
import { Banknote, Truck, UserRound } from "lucide-react";
import type { ComponentProps } from "react";
import { ContactFields, type ContactValue, useVehiclePickerLabels } from "#app/order-creation/components";
import { InternalPriceInput, InternalPricingModeSelect } from "#app/order-creation/pricing";
import { formatMoney } from "#app/runtime";
import { INTAKE_MAX_PRICE_CENTS } from "#sdk/agent";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { VehicleTypePicker } from "#ui/logistics";
import type { IntakePricingState } from "../data/use-intake-pricing";
import { type IntakeControlProps, IntakeSummaryControl } from "./intake-summary-control";

export type IntakeVehicles = Pick<ComponentProps<typeof VehicleTypePicker>, "vehicles" | "isLoading" | "error"> & {
  /** As the draft's reader names them, for as long as the fleet's own list is not there. */
  names: ReadonlyMap<string, string>;
};

type IntakeVehiclePickerProps = IntakeControlProps & {
  vehicles: IntakeVehicles;
  /** The vehicle as the source names it; may be empty. */
  wish: string;
  /**
   * Null while no vehicle has been settled on; the summary then asks for one.
   */
  value: string | null;
  onChange: (vehicleTypeId: string) => void;
};

export function IntakeVehiclePicker({
  vehicles: { names, ...vehicles },
  wish,
  value,
  onChange,
  ...control
}: IntakeVehiclePickerProps) {
  const t = useTranslations("fleetDispatch.aiAgent.intake");
  const labels = useVehiclePickerLabels();
  // The fleet's own list goes first. The reader's names bridge the time until it is loaded, so a
  // vehicle that is already set does not look as if it were missing.
  const name = vehicles.vehicles.find(({ id }) => id === value)?.name ?? names.get(value ?? "");
  return (
    <IntakeSummaryControl
      {...control}
      icon={Truck}
      label={joinFacts([t("vehicle"), wish && t("readAs", { text: wish })])}
      value={name ?? t("chooseVehicle")}
      className="thin-scrollbar max-h-96 w-lg overflow-y-auto"
    >
      <VehicleTypePicker
        {...vehicles}
        layout="tiles"
        showHeading={false}
        gutter="flush"
        labels={labels}
        testIdPrefix="intake-vehicle-type"
        selectedVehicle={value ?? undefined}
        onSelect={(id) => {
          // A vehicle is chosen with one press, so the control closes right after it. The customer
          // and price controls stay open, as their fields are typed into.
          onChange(id);
          control.onOpenChange(false);
        }}
      />
    </IntakeSummaryControl>
  );
}

type IntakeCustomerPickerProps = IntakeControlProps & {
  /**
   * Goes into the ids of the contact fields, which have to differ between the cards on one page.
   */
  id: string;
  value: ContactValue;
  onChange: (customer: ContactValue) => void;
};

export function IntakeCustomerPicker({ id, value, onChange, ...control }: IntakeCustomerPickerProps) {
  const t = useTranslations("fleetDispatch.aiAgent.intake");
  const tOwn = useTranslations("agentIntake");
  // Trimmed for the summary only. The fields below get the value as typed, so a space between two
  // words survives while the user is still writing.
  const summary = joinFacts([value.name, value.phone, value.email].map((text) => text.trim()));
  return (
    <IntakeSummaryControl
      {...control}
      icon={UserRound}
      label={t("customer")}
      value={summary || tOwn("addCustomer")}
      className="w-88"
    >
      <ContactFields id={`intake-customer-${id}`} value={value} onChange={onChange} />
    </IntakeSummaryControl>
  );
}

type IntakePricePickerProps = IntakeControlProps & {
  state: IntakePricingState;
  /**
   * Unknown is treated like false: the tariff is offered only once it is known to be configured.
   */
  fleetTariffsConfigured: boolean | undefined;
};

export function IntakePricePicker({ state, fleetTariffsConfigured, ...control }: IntakePricePickerProps) {
  const t = useTranslations("fleetDispatch.aiAgent.intake");
  const tOwn = useTranslations("agentIntake");
  const tPricing = useTranslations("dashboardPlaceOrder.internalPricing");
  const locale = useLocale();
  // `amount` is in euros and is an empty string while nothing is entered. Each `status` other than
  // "ready" is also used as a translation key below, so a new one needs a text.
  const { mode, amount, isAmountTooHigh, status, quote } = state;
  // The limit is held in cents and is formatted here for the message about a price that is too
  // high.
  const highest = formatMoney(INTAKE_MAX_PRICE_CENTS, "EUR", locale);

  // The summary follows the mode: no price, then the typed amount, then the tariff's quote. A
  // typed 0 is shown as a price; only an empty field asks for one.
  function value() {
    if (mode === "none") return tPricing("none");
    // Rounding is needed because euros times 100 can miss the whole cent: 19.99 gives
    // 1998.9999999999998, which becomes 1999.
    if (mode === "manual")
      return amount === "" ? t("choosePrice") : formatMoney(Math.round(amount * 100), "EUR", locale);
    // A quote is already in cents and brings its own currency, unlike the typed amount, which is
    // shown in euros.
    if (quote) return formatMoney(quote.amountCents, quote.currency, locale);
    return status === "loading" ? tPricing("loading") : t("choosePrice");
  }

  return (
    <IntakeSummaryControl
      {...control}
      icon={Banknote}
      label={joinFacts([t("price"), mode === "fleet_tariff" && tPricing("fleet_tariff")])}
      value={value()}
      title={tPricing("source")}
      className="flex w-96 flex-col gap-4"
    >
      <InternalPricingModeSelect
        value={mode}
        onChange={state.setMode}
        showFleetTariff={fleetTariffsConfigured === true}
      />
      {mode === "fleet_tariff" && status !== "ready" && (
        <p aria-live="polite" className="text-sm text-trovela-grey">
          {tPricing(status)}
        </p>
      )}
      {mode === "manual" && (
        <InternalPriceInput
          value={amount}
          onChange={state.setAmount}
          errorText={isAmountTooHigh ? tOwn("priceTooHigh", { amount: highest }) : undefined}
        />
      )}
    </IntakeSummaryControl>
  );
}
