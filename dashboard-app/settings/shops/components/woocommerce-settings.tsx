/*
 * Renders the form for a store's address, default vehicle type, order switches, shipping prices
 * and extra services, and saves it on submit. The record form derives its values from the
 * connection, takes partial changes from the inputs and can read the stored connection again. A
 * submit checks that the connection is loaded and that an address and a vehicle are given, then
 * rewrites the prices in their stored notation and starts the save. The saved callbacks update the
 * status cache and show the toasts. The price fields and switch rows keep no form values of their
 * own and report changes upwards.
 */
import { type FormEvent, useId } from "react";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useRecordForm } from "#app/runtime/records";
import {
  EXTRA_SERVICE_MODES,
  PRICING_MODES,
  parseMoneyToCents,
  SHOP_CURRENCIES,
  SHOP_EXTRA_SERVICES,
  type WooCommerceConnection,
} from "#sdk/shops";
import { useLocale, useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard, SelectField, Switch } from "#ui/fields";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { toast } from "#ui/toast";
import { saveWooCommerceForm, useWooCommerceSaved } from "../data/use-woocommerce";
import { fetchWooCommerceStatus } from "../data/woocommerce";
import { type WooCommerceForm, withStoredPrices, wooCommerceFormFromConnection } from "../rules/woocommerce-form";

type WooCommerceSettingsProps = {
  /**
   * Null means that there is no stored connection; the form then starts from the defaults of a new
   * store.
   */
  connection: WooCommerceConnection | null;
  /** Whether the connection is what the platform has now. */
  isLoaded: boolean;
};

/** How a store offers deliveries, and at which price. */
export function WooCommerceSettings({ connection, isLoaded }: WooCommerceSettingsProps) {
  const t = useTranslations("settingsPage.woocommerce");
  const tForm = useTranslations("fleetManagement.vehicles.form");
  const locale = useLocale();
  // These callbacks go to the mutation on submit. On success they put the returned connection into
  // the cached status, and on failure they choose the toast text by the kind of error.
  const saved = useWooCommerceSaved();
  // The shop's settings have no version: what was changed here is laid over what they are when they are saved.
  const {
    values: form,
    change,
    save,
  } = useRecordForm({
    record: connection,
    // The locale is needed because prices and the percentage become text here, written as the
    // merchant's language writes numbers.
    valuesOf: (record) => wooCommerceFormFromConnection(record, locale),
    hasVersion: false,
    // The record is only the connection inside the status answer, so it is taken out before it is
    // compared with the form.
    read: async () => (await fetchWooCommerceStatus()).connection,
    // The price policy is built before the request, so a price that cannot be used rejects the
    // save without anything being sent.
    save: ({ values }): Promise<WooCommerceConnection | null> => saveWooCommerceForm(values),
  });
  // Until the types arrive the list of options is empty. A failed load is shown at the select
  // field and does not lock the form, so a vehicle that is already stored can still be saved.
  const vehicles = useVehicleTypes();

  function submit(event: FormEvent): void {
    // Without this the browser would submit the form itself and leave the page.
    event.preventDefault();
    // A submit during a running save is dropped, so that two writes of the same settings do not
    // overlap.
    if (save.isPending) return;
    // Only the first failing check is reported: with both the address and the vehicle missing, the
    // toast names the address. The loaded check stands first because changes made over an outdated
    // connection could not be judged by the other two.
    if (!isLoaded) toast.error(t("errors.reloadBeforeEditing"));
    else if (!form.storeUrl.trim()) toast.error(t("validation.storeUrlRequired"));
    else if (!form.defaultVehicleTypeId) toast.error(t("validation.vehicleRequired"));
    else {
      // This has to come before the save, so that the text in the form can equal what is derived
      // from the stored connection afterwards. A typed 5, for example, becomes the text of 500
      // cents in the merchant's notation.
      change(withStoredPrices(form, locale));
      // The save callback takes the values from the record form, so the first argument stays
      // undefined.
      save.mutate(undefined, saved);
    }
  }

  // The fieldset is disabled while a save runs, so the values cannot be edited under it. An input
  // sends only its own field; the extra services share one nested object, so their handler spreads
  // the other modes to keep them.
  return (
    <form noValidate onSubmit={submit}>
      <fieldset disabled={save.isPending} className="flex min-w-0 flex-col gap-4">
        <AdministrationSurface className="flex flex-col gap-4">
          <h3 className="font-semibold text-lg">{t("form.store")}</h3>
          <StandardInput
            size="sm"
            type="url"
            label={t("form.storeUrl")}
            placeholder="https://shop.example"
            value={form.storeUrl}
            onChange={({ target }) => change({ storeUrl: target.value })}
          />
          <SelectField
            id="woocommerce-vehicle"
            size="sm"
            label={t("form.vehicle")}
            placeholder={t("form.vehiclePlaceholder")}
            errorText={hasFailedToLoad(vehicles) && tForm("typesFailed")}
            value={form.defaultVehicleTypeId}
            options={(vehicles.data ?? []).map(({ id, name }) => ({ value: id, label: name }))}
            onValueChange={(defaultVehicleTypeId) => change({ defaultVehicleTypeId })}
          />
          <SwitchRow
            label={t("form.autoSync")}
            hint={t("form.autoSyncHint")}
            checked={form.autoSyncOrders}
            onChange={(autoSyncOrders) => change({ autoSyncOrders })}
          />
          <SwitchRow
            label={t("form.paidOnly")}
            hint={t("form.paidOnlyHint")}
            checked={form.requirePaidOrders}
            onChange={(requirePaidOrders) => change({ requirePaidOrders })}
          />
        </AdministrationSurface>
        <ShippingPriceFields form={form} onChange={change} />
        <AdministrationSurface className="flex flex-col gap-4">
          <h3 className="font-semibold text-lg">{t("form.extras")}</h3>
          <div className="grid gap-4 @xl:grid-cols-2">
            {SHOP_EXTRA_SERVICES.map((service) => (
              <SelectField
                key={service}
                id={`woocommerce-${service}`}
                size="sm"
                label={t(`extraServices.${service}`)}
                value={form.extraServiceModes[service]}
                options={EXTRA_SERVICE_MODES.map((value) => ({ value, label: t(`extraModes.${value}`) }))}
                onValueChange={(mode) => change({ extraServiceModes: { ...form.extraServiceModes, [service]: mode } })}
              />
            ))}
          </div>
        </AdministrationSurface>
        <Button type="submit" size="sm" className="self-start px-4">
          {save.isPending && <Spinner className="size-4" />}
          {t("form.save")}
        </Button>
      </fieldset>
    </form>
  );
}

type ShippingPriceFieldsProps = { form: WooCommerceForm; onChange: (changes: Partial<WooCommerceForm>) => void };

/** What the shop's customers pay for a delivery, and how much the merchant bears. */
function ShippingPriceFields({ form, onChange }: ShippingPriceFieldsProps) {
  const t = useTranslations("settingsPage.woocommerce");
  // Both come from the form on each render, so a new mode changes the visible fields at once.
  const { pricingMode: mode, pricingCurrency: currency } = form;
  // It is not used for free deliveries, but keeps them from being saved until somebody corrects it.
  const isFreeAboveUnreadable = parseMoneyToCents(form.freeAboveSubtotal, { positive: true }).issue !== null;
  // Builds one text field for an amount or the percentage. What is typed is stored as it stands
  // and not parsed here, so a half-finished number is not rewritten under the cursor.
  const amount = (
    field: "liveAdjustmentPercent" | "fixedPrice" | "freeAboveSubtotal" | "carrierCostCeiling",
    label: string,
    helperText?: string,
  ) => (
    <StandardInput
      size="sm"
      inputMode="decimal"
      autoComplete="off"
      label={label}
      helperText={helperText}
      endIcon={field === "liveAdjustmentPercent" ? "%" : currency}
      value={form[field]}
      onChange={({ target }) => onChange({ [field]: target.value })}
    />
  );
  // The adjustment shows only in live mode and the fixed price only in fixed mode. The
  // free-delivery threshold is hidden only in free mode, and even there it stays visible while its
  // text is unreadable. Hiding a field does not clear it, so its text is back when the mode is.
  return (
    <AdministrationSurface className="flex flex-col gap-4">
      <h3 className="font-semibold text-lg">{t("form.pricing")}</h3>
      <RadioGroup
        aria-label={t("form.pricing")}
        value={mode}
        onValueChange={(next) => {
          // Looking the value up narrows it to a known pricing mode; any other value leaves the
          // form unchanged.
          const pricingMode = PRICING_MODES.find((known) => known === next);
          if (pricingMode) onChange({ pricingMode });
        }}
        className="@xl:grid-cols-3"
      >
        {PRICING_MODES.map((option) => (
          <RadioOptionCard
            key={option}
            value={option}
            label={t(`pricingModes.${option}.label`)}
            description={t(`pricingModes.${option}.hint`)}
            selected={mode === option}
          />
        ))}
      </RadioGroup>
      <div className="grid gap-4 @xl:grid-cols-2">
        <SelectField
          id="woocommerce-currency"
          size="sm"
          label={t("form.currency")}
          value={currency}
          options={SHOP_CURRENCIES.map((value) => ({ value, label: value }))}
          onValueChange={(pricingCurrency) => onChange({ pricingCurrency })}
        />
        {mode === "live" && amount("liveAdjustmentPercent", t("form.adjustment"), t("form.adjustmentHint"))}
        {mode === "fixed" && amount("fixedPrice", t("form.fixedPrice"))}
        {(mode !== "free" || isFreeAboveUnreadable) && amount("freeAboveSubtotal", t("form.freeAbove"))}
        {amount(
          "carrierCostCeiling",
          t(mode === "free" ? "form.ceiling" : "form.ceilingOptional"),
          t("form.ceilingHint"),
        )}
      </div>
    </AdministrationSurface>
  );
}

type SwitchRowProps = { label: string; hint: string; checked: boolean; onChange: (checked: boolean) => void };

function SwitchRow({ label, hint, checked, onChange }: SwitchRowProps) {
  // The generated id ties the label to its switch, so that a click on the text toggles it and
  // several rows do not share an id.
  const id = useId();
  return (
    <div className="flex items-center justify-between gap-4">
      <label htmlFor={id} className="flex flex-col">
        <span className="font-medium">{label}</span>
        <span className="text-trovela-grey text-xs">{hint}</span>
      </label>
      <Switch id={id} checked={checked} onCheckedChange={onChange} />
    </div>
  );
}
