/*
 * Edits one extra and its settings per vehicle type in a drawer. Prices live in the form as typed
 * text: cents are formatted into it on mount, checked at each render, and parsed back to cents in
 * submit, which builds a whole entry for onSave. An extra of the fleet offers all vehicle types
 * and an editable name, description and default price; any other offers only its linked vehicle
 * types. The form is filled once, so another entry needs a new mount.
 */
import { useRef, useState } from "react";
import type { VehicleTypeCard } from "#app/fleet/vehicle-types";
import { formatTariffAmount, parseTariffAmountCents } from "#app/fleet-admin/tariffs";
import { formatMoney, sameJson } from "#app/runtime";
import { EditorDrawer } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { focusInvalid, Switch } from "#ui/fields";
import { Input } from "#ui/foundation";
import { type FleetExtraEntry, vehicleSettingOf } from "../rules/fleet-extra";

type ExtraEditorProps = {
  open: boolean;
  entry: FleetExtraEntry;
  isNew: boolean;
  vehicles: readonly VehicleTypeCard[];
  isSaving: boolean;
  /**
   * Text ready to be shown in the drawer, or null when there is nothing to report.
   */
  saveError: string | null;
  onSave: (entry: FleetExtraEntry) => void;
  onClose: () => void;
};

/** An own price as it is typed; empty while the default one applies. */
type Typed = { enabled: boolean; price: string };

/** One extra with all vehicle types. Name and default price can be changed for the fleet's own ones. */
export function ExtraEditor({ open, entry, isNew, vehicles, isSaving, saveError, onSave, onClose }: ExtraEditorProps) {
  const t = useTranslations("fleetManagement.services");
  const locale = useLocale();
  const { extra, fleetOwned } = entry;
  // With a van, a truck and a bike of which the van and the bike are linked, an extra that is not
  // the fleet's own shows two rows, while an own one shows all three.
  const shown = fleetOwned ? vehicles : vehicles.filter(({ id }) => entry.linkedVehicleTypeIds.includes(id));
  // Kept in state without a setter so that it stays the baseline for isChanged, even when the
  // props change later. A new extra starts with a blank price instead of its formatted default.
  const [initial] = useState(() => ({
    name: extra.name,
    description: extra.description,
    price: isNew ? "" : formatTariffAmount(extra.defaultPriceCents),
    vehicles: Object.fromEntries(
      shown.map(({ id }): [string, Typed] => {
        const setting = vehicleSettingOf(entry, id);
        // The loose comparison covers a missing setting as well as a null or undefined price. An
        // own price of 0 cents passes it and is formatted, so free stays distinct from "use the
        // default".
        const price = setting?.priceOverrideCents == null ? "" : formatTariffAmount(setting.priceOverrideCents);
        return [id, { enabled: setting?.enabled ?? false, price }];
      }),
    ),
  }));
  const [form, setForm] = useState(initial);
  const [isAttempted, setAttempted] = useState(false);
  // Bounds the search for the first wrong input to the content of the drawer.
  const body = useRef<HTMLDivElement>(null);

  // A blank price is fine for a vehicle type: it means that the default applies.
  const isBadPrice = (text: string) => text.trim() !== "" && parseTariffAmountCents(text) === null;
  const nameError = !form.name.trim();
  // The default price gets no such exception for blank text, as there is nothing further to fall
  // back to.
  const priceError = parseTariffAmountCents(form.price) === null;
  // Only inputs that are on the screen may block saving. Name and default price are shown for own
  // extras only, and a vehicle's price only while its switch is on, so a wrong text behind a
  // switched-off vehicle does not count.
  const isInvalid =
    (fleetOwned && (nameError || priceError)) ||
    Object.values(form.vehicles).some(({ enabled, price }) => enabled && isBadPrice(price));

  function submit() {
    // From here on the error texts are shown, and they follow the typing until the drawer is
    // mounted anew.
    setAttempted(true);
    if (isInvalid) {
      focusInvalid(body.current);
      return;
    }
    const settings = shown.map(({ id: vehicleTypeId }) => {
      // The form knows the vehicle types of the first render. One that came later has no entry and
      // counts as off, without an own price.
      const { enabled = false, price = "" } = form.vehicles[vehicleTypeId] ?? {};
      // Blank text has no amount to parse; null stands for "no own price", not for zero.
      return { vehicleTypeId, enabled, priceOverrideCents: parseTariffAmountCents(price) };
    });
    // An extra of the fleet goes with the vehicle types for which it is on.
    const vehicleSettings = fleetOwned ? settings.filter(({ enabled }) => enabled) : settings;
    // Spreading the entry first keeps what this form does not edit, such as the places where the
    // extra is offered. With the van on and the truck off, an own extra is saved with the van as
    // its only setting and link; any other extra keeps both settings, the truck's as off, and its
    // links as they were.
    onSave({
      ...entry,
      extra: {
        ...extra,
        name: form.name.trim(),
        description: form.description.trim(),
        defaultPriceCents: fleetOwned ? (parseTariffAmountCents(form.price) ?? 0) : extra.defaultPriceCents,
      },
      linkedVehicleTypeIds: fleetOwned
        ? vehicleSettings.map(({ vehicleTypeId }) => vehicleTypeId)
        : entry.linkedVehicleTypeIds,
      vehicleSettings,
    });
  }

  // The price that applies to a vehicle without an own one, shown as the placeholder in its input.
  // For an own extra it follows the default price as it is typed, and reads as zero while that
  // text cannot be parsed.
  const usual = formatMoney(
    fleetOwned ? (parseTariffAmountCents(form.price) ?? 0) : extra.defaultPriceCents,
    "EUR",
    locale,
  );
  // Merges into the vehicle's entry, so switching it off keeps the typed price in the form and
  // switching it on again brings the price back.
  const changeVehicle = (id: string, changes: Partial<Typed>) => {
    const before = form.vehicles[id] ?? { enabled: false, price: "" };
    setForm({ ...form, vehicles: { ...form.vehicles, [id]: { ...before, ...changes } } });
  };

  return (
    <EditorDrawer
      open={open}
      onClose={onClose}
      title={isNew ? t("extraCatalog.add") : extra.name}
      description={fleetOwned ? undefined : t("extraEditor.platformHint", { price: usual })}
      closeLabel={t("close")}
      saveLabel={t("extraEditor.save")}
      cancelLabel={t("items.cancel")}
      isChanged={!sameJson(form, initial)}
      isSaving={isSaving}
      problem={saveError}
      onSubmit={submit}
    >
      <div ref={body} className="flex flex-col gap-6">
        {fleetOwned && (
          <div className="grid items-start gap-4 sm:grid-cols-[1fr_9rem]">
            <Input
              size="sm"
              label={t("items.name")}
              value={form.name}
              maxLength={100}
              placeholder={t("extraEditor.namePlaceholder")}
              errorText={isAttempted && nameError ? t("extraEditor.nameRequired") : undefined}
              onChange={({ target }) => setForm({ ...form, name: target.value })}
            />
            <Input
              size="sm"
              inputMode="decimal"
              label={t("extraEditor.price")}
              value={form.price}
              placeholder="12.50"
              errorText={isAttempted && priceError ? t("invalidPrice") : undefined}
              onChange={({ target }) => setForm({ ...form, price: target.value })}
              className="tabular-nums"
            />
            <Input
              size="sm"
              label={t("extraEditor.description")}
              labelHint={t("extraEditor.optional")}
              value={form.description}
              maxLength={300}
              onChange={({ target }) => setForm({ ...form, description: target.value })}
              containerClassName="sm:col-span-2"
            />
          </div>
        )}
        <section>
          <h3 className="font-semibold text-base">{t("extraCatalog.vehicles")}</h3>
          <p className="text-sm text-trovela-grey">{t("extraEditor.vehiclesHint")}</p>
          <ul className="mt-2 text-sm [&>*+*]:border-t">
            {shown.map(({ id, name }) => {
              // Same fallback as in submit, so a row looks just as it would be saved.
              const { enabled = false, price = "" } = form.vehicles[id] ?? {};
              return (
                <li key={id} className="flex min-h-16 items-center gap-4 border-trovela-creme py-2">
                  <Switch
                    aria-label={t("enableVehicle", { name })}
                    checked={enabled}
                    disabled={isSaving}
                    onCheckedChange={(next) => changeVehicle(id, { enabled: next })}
                  />
                  <span className="min-w-0 flex-1 font-medium">{name}</span>
                  {enabled && (
                    <Input
                      size="sm"
                      inputMode="decimal"
                      autoComplete="off"
                      label={t("extraEditor.priceFor", { vehicle: name })}
                      placeholder={usual}
                      value={price}
                      errorText={isAttempted && isBadPrice(price) ? t("invalidPrice") : undefined}
                      onChange={({ target }) => changeVehicle(id, { price: target.value })}
                      className="text-end tabular-nums"
                      containerClassName="w-32 [&>label]:sr-only"
                    />
                  )}
                </li>
              );
            })}
          </ul>
        </section>
      </div>
    </EditorDrawer>
  );
}
