/*
 * Lists which vehicle of a provider stands for which vehicle of the fleet, switches these links on
 * or off, and adds new ones through a form. Vehicles and mappings come from two loads that are
 * joined into one reading; until it has data, a placeholder or a failure notice is shown and the
 * vehicle picker is disabled. Switching and saving are separate mutations, so the one doesn't lock
 * the controls of the other.
 */
import { type FormEvent, useState } from "react";
import { useAllFleetVehicles, VehicleCombobox, vehicleLabel } from "#app/fleet/vehicles";
import { NotRead, readTogether } from "#app/runtime/reading";
import { hasChanges, useUnsavedChanges } from "#app/runtime/records";
import type { TelematicsSource } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { SelectFieldShell } from "#ui/fields";
import { Badge, Button, Input, Skeleton, Spinner } from "#ui/foundation";
import { AdministrationSurface } from "#ui/tables";
import { toast } from "#ui/toast";
import {
  type TelemetryMapping,
  useSaveTelemetryMapping,
  useSwitchTelemetryMapping,
  useTelemetryMappings,
} from "../data/telemetry-client";

/**
 * Serves as the form's start, as its state after a save and as the measure for unsaved changes.
 * Its keys are also the fields that `text` can draw.
 */
const EMPTY = { providerVehicleId: "", vin: "", displayName: "" };

type MappingsPanelProps = { organizationId: string | null; provider: TelematicsSource };

/** Which vehicle of the provider is which of the fleet. */
export function MappingsPanel({ organizationId, provider }: MappingsPanelProps) {
  const t = useTranslations("fleetTelematics.mapping");
  const tCommon = useTranslations("fleetTelematics");
  const tPickers = useTranslations("fleetManagement.companyRules.pickers");
  const tVehicles = useTranslations("fleetDispatch.assignVehicle");
  // The list is used directly for labels and for the picker, while the rest of the result goes
  // into the joined reading.
  const { vehicles, ...vehicleList } = useAllFleetVehicles(organizationId);
  const reading = readTogether({ vehicleList, mappings: useTelemetryMappings({ organizationId, provider }) });
  // Undefined until the joined reading has data, which is not the same as an empty list: the first
  // brings up `NotRead`, the second the text for a provider without mappings.
  const mappings = reading.data?.mappings;
  const save = useSaveTelemetryMapping();
  const toggle = useSwitchTelemetryMapping();
  const [vehicleId, setVehicleId] = useState<string | null>(null);
  const [entry, setEntry] = useState(EMPTY);
  // The chosen vehicle lives outside `entry`, so it has to be checked separately; picking one
  // already counts as unsaved work.
  useUnsavedChanges(vehicleId !== null || hasChanges(EMPTY, entry), save.isPending);
  const onError = () => toast.error(tCommon("failed"));

  function submit(event: FormEvent) {
    event.preventDefault();
    // A link needs both ids, and a provider id made up of spaces counts as missing. The VIN and
    // the name may stay empty.
    if (!vehicleId || !entry.providerVehicleId.trim()) {
      toast.error(t("incomplete"));
      return;
    }
    save.mutate(
      { organizationId, provider, fleetVehicleId: vehicleId, ...entry },
      {
        // Vehicle and entry are kept in two states and must be emptied together, or the form would
        // still count as unsaved. After a failure both stay as they were typed.
        onSuccess: () => {
          toast.success(t("saved"));
          setVehicleId(null);
          setEntry(EMPTY);
        },
        onError,
      },
    );
  }
  // Sends the opposite of the state that the row shows, and names the link by the provider's
  // vehicle id, not by `mapping.id`. The rows share this one mutation, so while one switch is
  // under way the buttons of all rows are disabled.
  const turn = ({ providerVehicleId, active }: TelemetryMapping) =>
    toggle.mutate({ organizationId, provider, providerVehicleId, active: !active }, { onError });
  const labelOf = (id: string) => {
    // A vehicle that isn't in the list, perhaps because the list is still loading, is shown by its
    // id, so that the row can still be told apart.
    const known = vehicles.find((candidate) => candidate.id === id);
    return known ? vehicleLabel(known) : id;
  };
  // Called as a plain function and not used as a component. A component defined in here would be a
  // new type at each render, and React would mount the input anew and lose the focus while
  // somebody types.
  const text = (field: keyof typeof EMPTY, label: string) => (
    <Input
      size="sm"
      label={label}
      value={entry[field]}
      onChange={({ target }) => setEntry({ ...entry, [field]: target.value })}
    />
  );

  return (
    <AdministrationSurface className="flex flex-col gap-4">
      <h3 className="font-semibold text-lg">{t("title")}</h3>
      {!mappings && (
        <NotRead of={reading} inline failed={tCommon("loadFailed")} waiting={<Skeleton className="h-11" />} />
      )}
      {mappings?.length === 0 && <p className="text-sm text-trovela-grey">{t("empty")}</p>}
      <ul className="flex flex-col text-sm">
        {mappings?.map((mapping) => (
          <li key={mapping.id} className="flex items-center gap-4 border-trovela-creme border-b py-2.5">
            <span className="w-32 font-medium">{labelOf(mapping.fleetVehicleId)}</span>
            <span className="min-w-0 flex-1 truncate text-trovela-grey">
              {joinFacts([mapping.providerVehicleId, mapping.displayName, mapping.vin])}
            </span>
            <Badge variant={mapping.active ? "success" : "outline"}>{t(mapping.active ? "active" : "inactive")}</Badge>
            <Button variant="ghost" size="chat" disabled={toggle.isPending} onClick={() => turn(mapping)}>
              {t(mapping.active ? "switchOff" : "switchOn")}
            </Button>
          </li>
        ))}
      </ul>
      <form onSubmit={submit} className="flex flex-col gap-4">
        <fieldset disabled={save.isPending} className="grid min-w-0 items-start gap-4 @md:grid-cols-2 @4xl:grid-cols-4">
          <SelectFieldShell id="telematics-vehicle" label={t("vehicle")}>
            {(control) => (
              <VehicleCombobox
                {...control}
                vehicles={vehicles.map((item) => ({ id: item.id, label: vehicleLabel(item) }))}
                value={vehicleId}
                onValueChange={setVehicleId}
                disabled={!reading.data}
                label={t("vehicle")}
                placeholder={t("choose")}
                clearLabel={tPickers("clear")}
                emptyLabel={tVehicles("empty")}
              />
            )}
          </SelectFieldShell>
          {text("providerVehicleId", t("providerId"))}
          {text("displayName", t("name"))}
          {text("vin", t("vin"))}
        </fieldset>
        <Button type="submit" variant="outline" size="sm" disabled={save.isPending} className="self-start px-4">
          {save.isPending && <Spinner className="size-4" />}
          {t("save")}
        </Button>
      </form>
    </AdministrationSurface>
  );
}
