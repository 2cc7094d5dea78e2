/*
 * Renders the extras of one vehicle type as rows, each with a switch and, once it is on, a choice
 * between the default price and a custom one. The stored setting inside each entry decides what is
 * shown; a row itself keeps only the text being typed and whether that text was unreadable. Edits
 * leave through onSaveExtra as partial changes, and a row shows their result when new entries come
 * in from above.
 */
import { type FocusEvent, useState } from "react";
import { ChoiceCardGroup, formatTariffAmount, parseTariffAmountCents } from "#app/fleet-admin/tariffs";
import { formatMoney } from "#app/runtime";
import { useUnsavedChanges } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Input } from "#ui/foundation";
import { type ExtraSettingChange, type FleetExtraEntry, vehicleSettingOf } from "../rules/fleet-extra";

type VehicleExtrasListProps = {
  vehicle: { id: string };
  entries: readonly FleetExtraEntry[];
  isSaving: boolean;
  onSaveExtra: (entry: FleetExtraEntry, change: ExtraSettingChange) => void;
};

/** What can be added to a transport with one vehicle type, and at which price. */
export function VehicleExtrasList({ entries, ...props }: VehicleExtrasListProps) {
  const t = useTranslations("fleetManagement.services");
  if (entries.length === 0) return <p className="text-sm text-trovela-grey">{t("noExtras")}</p>;
  return (
    <ul className="flex flex-col [&>*+*]:border-t">
      {entries.map((entry) => (
        <VehicleExtra key={entry.extra.id} entry={entry} {...props} />
      ))}
    </ul>
  );
}

type VehicleExtraProps = Omit<VehicleExtrasListProps, "entries"> & { entry: FleetExtraEntry };

function VehicleExtra({ vehicle, entry, isSaving, onSaveExtra }: VehicleExtraProps) {
  const t = useTranslations("fleetManagement.services");
  const locale = useLocale();
  const { name, description, defaultPriceCents } = entry.extra;
  // An extra without a stored setting for this vehicle type counts as switched off. A null
  // override means that the default price applies.
  const { enabled = false, priceOverrideCents: override = null } = vehicleSettingOf(entry, vehicle.id) ?? {};
  // Null until someone types or picks the custom price, and then the field shows the stored one.
  // An empty string is typed text in its own right, so a cleared field stays empty instead of
  // jumping back.
  const [typed, setTyped] = useState<string | null>(null);
  const [isInvalid, setInvalid] = useState(false);
  useUnsavedChanges(typed !== null && !isSaving && parseTariffAmountCents(typed) !== override);

  function choose(mode: "standard" | "custom") {
    setInvalid(false);
    if (mode === "standard") {
      setTyped(null);
      // An explicit null removes the override. The switch further down sends only enabled, so a
      // custom price outlasts switching the extra off and on again.
      onSaveExtra(entry, { enabled: true, priceOverrideCents: null });
      return;
    }
    // The field starts from the price in force. With no override and a default of 1250 cents, it
    // shows 1250 formatted, and the same 1250 is saved as the override.
    setTyped(formatTariffAmount(override ?? defaultPriceCents));
    // From now on the vehicle keeps this price, even when the default one changes.
    if (override === null) onSaveExtra(entry, { enabled: true, priceOverrideCents: defaultPriceCents });
  }

  // Saving waits until the field loses focus, not for each keystroke. Enter blurs the field and so
  // ends up here too.
  function leavePrice({ relatedTarget }: FocusEvent) {
    // Whoever is asked whether the price may go has not settled on it.
    if (typed === null || relatedTarget?.closest("[role=alertdialog]")) return;
    // With an override of 1500, text that parses to 1500 saves nothing and text that parses to
    // 1800 saves 1800. Text that cannot be parsed only marks the field and stays in it for
    // correction.
    const cents = parseTariffAmountCents(typed);
    setInvalid(cents === null);
    if (cents !== null && cents !== override) onSaveExtra(entry, { enabled: true, priceOverrideCents: cents });
  }

  return (
    <li className="flex flex-col gap-3 border-trovela-creme py-4 text-sm">
      <div className="flex items-start justify-between gap-4">
        <div>
          <p className="font-medium">{name}</p>
          {description && <p className="text-trovela-grey">{description}</p>}
          <p className="text-trovela-grey">
            {t("defaultPrice", { price: formatMoney(defaultPriceCents, "EUR", locale) })}
          </p>
        </div>
        <Switch
          aria-label={t("enableExtra", { name })}
          checked={enabled}
          disabled={isSaving}
          onCheckedChange={(next) => onSaveExtra(entry, { enabled: next })}
        />
      </div>
      {enabled && (
        <>
          <ChoiceCardGroup
            value={override === null ? "standard" : "custom"}
            idPrefix={`extra-${vehicle.id}-${entry.extra.id}`}
            aria-label={name}
            disabled={isSaving}
            options={[
              { id: "standard", label: t("useDefault") },
              { id: "custom", label: t("useCustom") },
            ]}
            onValueChange={choose}
            className="sm:grid-cols-2"
          />
          {override !== null && (
            <Input
              size="sm"
              inputMode="decimal"
              autoComplete="off"
              label={t("customPrice")}
              value={typed ?? formatTariffAmount(override)}
              errorText={isInvalid ? t("invalidPrice") : undefined}
              onChange={({ target }) => setTyped(target.value)}
              onBlur={leavePrice}
              onKeyDown={({ key, currentTarget }) => key === "Enter" && currentTarget.blur()}
              className="tabular-nums"
              containerClassName="max-w-44"
            />
          )}
        </>
      )}
    </li>
  );
}
