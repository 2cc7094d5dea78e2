/*
 * Draws the vehicle choice for an order as one radio group, from lists that arrive already sorted
 * into the driver's own, other and unavailable vehicles. Choosing a row only reports its id
 * through onSelect; the selected id comes back as a prop, so the caller owns the choice.
 * Unavailable vehicles appear as plain text with the reason, outside the reach of the arrow keys,
 * which move between enabled radio elements. One labelling hook names vehicles in all three lists,
 * so a vehicle reads the same wherever it lands.
 */
import { CarFront, Plus } from "lucide-react";
import { useId } from "react";
import { formatLicensePlate, resolveVehicleColor } from "#app/fleet/vehicle-types";
import type { FleetVehicle } from "#app/fleet/vehicles";
import { DashboardLink } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import type { AssignVehicles } from "../rules/assign-vehicles";
import { moveInRadioGroup } from "./radio-keys";

type AssignVehicleSectionProps = AssignVehicles & {
  /**
   * Decides only the wording of the empty state: 0 says that the fleet has no vehicles, anything
   * else that none of them can be chosen here.
   */
  fleetVehicleCount: number;
  /**
   * May return undefined for an id it does not know; the row then says that another driver has the
   * vehicle, without a name.
   */
  driverName: (driverId: string) => string | undefined;
  /** Whose vehicles stand first. */
  chosenDriverName: string;
  /** Empty for no vehicle. */
  selectedVehicleId: string;
  /**
   * Adds a first row that selects the empty id. With that row there is something to choose, so the
   * empty state stays away too.
   */
  allowNone: boolean;
  disabled?: boolean;
  onSelect: (vehicleId: string) => void;
};

/** The vehicle for an order: first the driver's own ones. */
export function AssignVehicleSection({
  driverVehicles,
  otherVehicles,
  unavailableVehicles,
  fleetVehicleCount,
  driverName,
  chosenDriverName,
  selectedVehicleId,
  allowNone,
  disabled = false,
  onSelect,
}: AssignVehicleSectionProps) {
  const t = useTranslations("fleetDispatch.assign");
  const describe = useVehicleLabels();
  const titleId = useId();
  // Vehicles of another type are not listed one by one but summed up in a closing line. With 5
  // unavailable vehicles, 3 of them blocked by type, 2 rows appear and the line counts 3.
  const shownUnavailable = unavailableVehicles.filter(({ block }) => block !== "type");
  const otherTypeCount = unavailableVehicles.length - shownUnavailable.length;
  // Unavailable vehicles do not count here: a fleet whose vehicles are all blocked still gets the
  // empty text and the link to add one, above the list of blocked ones.
  const isEmpty = driverVehicles.length === 0 && otherVehicles.length === 0 && !allowNone;

  // Whatever is neither equipment nor status is explained as taken by another driver. That holds
  // because entries blocked by type are filtered out beforehand; a new kind of block needs its own
  // branch here, or it would be shown as a driver's vehicle.
  const blockText = ({ vehicle, block }: AssignVehicles["unavailableVehicles"][number]) => {
    if (block === "equipment") return t("vehicleBlockedEquipment");
    if (block === "status") return t("vehicleBlockedStatus");
    const name = driverName(vehicle.assignedDriverId ?? "");
    return name ? t("vehicleBlockedDriver", { name }) : t("vehicleBlockedOtherDriver");
  };
  // Shared by both selectable lists, so that selection and disabling work alike in them. An empty
  // list yields no rows, and its header is left out by the caller's length check.
  const rows = (vehicles: readonly FleetVehicle[]) =>
    vehicles.map((vehicle) => (
      <VehicleOptionRow
        key={vehicle.id}
        {...describe(vehicle)}
        selected={vehicle.id === selectedVehicleId}
        disabled={disabled}
        onSelect={() => onSelect(vehicle.id)}
      />
    ));

  return (
    <section className="flex flex-col gap-2">
      <div>
        <h3 id={titleId} className="font-semibold text-sm">
          {t("vehicleTitle")}
        </h3>
        <p className="text-trovela-grey text-xs">{t("vehicleHint")}</p>
      </div>
      <div role="radiogroup" aria-labelledby={titleId} onKeyDown={moveInRadioGroup} className="flex flex-col gap-0.5">
        {allowNone && (
          <VehicleOptionRow
            title={t("vehicleNone")}
            selected={selectedVehicleId === ""}
            disabled={disabled}
            onSelect={() => onSelect("")}
          />
        )}
        {driverVehicles.length > 0 && (
          <GroupHeader label={t("vehicleGroupDriver", { name: chosenDriverName })} count={driverVehicles.length} />
        )}
        {rows(driverVehicles)}
        {otherVehicles.length > 0 && <GroupHeader label={t("vehicleGroupOther")} count={otherVehicles.length} />}
        {rows(otherVehicles)}
        {isEmpty && (
          <div className="flex flex-wrap items-center justify-between gap-2 py-1 text-sm">
            {t(fleetVehicleCount === 0 ? "vehicleNoneInFleet" : "vehicleEmpty")}
            <DashboardLink
              href="/fleet/fleet?tab=vehicles"
              className={cn(buttonVariants({ variant: "outline", size: "chat" }))}
            >
              <Plus aria-hidden="true" />
              {t("vehicleAdd")}
            </DashboardLink>
          </div>
        )}
        {shownUnavailable.length > 0 && (
          <GroupHeader label={t("vehicleGroupUnavailable")} count={shownUnavailable.length} />
        )}
        {shownUnavailable.map((entry) => (
          <p key={entry.vehicle.id} className="flex items-center gap-3 px-2.5 py-1.5 text-sm text-trovela-grey">
            <CarFront aria-hidden="true" className="size-4 shrink-0" />
            <span className="font-medium tabular-nums">{describe(entry.vehicle).title}</span>
            <span className="truncate text-xs">{blockText(entry)}</span>
          </p>
        ))}
        {otherTypeCount > 0 && (
          <p className="px-2.5 pt-1 text-trovela-grey text-xs">{t("vehicleOtherTypes", { count: otherTypeCount })}</p>
        )}
      </div>
    </section>
  );
}

const GroupHeader = ({ label, count }: { label: string; count: number }) => (
  <p className="px-2.5 pt-2 pb-0.5 font-medium text-trovela-grey text-xs">
    {label} · {count}
  </p>
);

type VehicleOptionRowProps = {
  title: string;
  detail?: string;
  selected: boolean;
  disabled: boolean;
  onSelect: () => void;
};

/**
 * A button in the role of a radio. The role and the native disabled attribute both matter to
 * moveInRadioGroup: it finds rows by role=radio, skips disabled ones, and chooses the row it
 * reaches by clicking it, which runs onSelect.
 */
export function VehicleOptionRow({ title, detail, selected, disabled, onSelect }: VehicleOptionRowProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a native radio button could not hold a row.
    <button
      type="button"
      role="radio"
      aria-checked={selected}
      disabled={disabled}
      onClick={onSelect}
      className={cn(
        "flex items-center gap-3 rounded-lg border border-transparent px-2.5 py-1.5 text-start text-sm outline-none",
        "focus-visible:ring-2 focus-visible:ring-trovela-blue enabled:hover:bg-trovela-surface disabled:opacity-50",
        selected && "border-trovela-navy bg-trovela-surface",
      )}
    >
      <CarFront aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
      <span className="shrink-0 font-medium tabular-nums">{title}</span>
      {detail && <span className="truncate text-trovela-grey text-xs">{detail}</span>}
    </button>
  );
}

/** Names vehicles by their plate, and tells them apart by what they are. */
function useVehicleLabels(): (vehicle: FleetVehicle) => { title: string; detail: string } {
  // The hook is called once per component and returns a plain function, which may therefore be
  // used inside loops and callbacks where a hook may not.
  const tColor = useTranslations("vehicleColors");
  return (vehicle) => {
    const { licensePlate, licensePlateCountry, maskedPlate, brandName, modelName } = vehicle;
    // Trimmed first, so that a plate of mere spaces counts as missing. The title then falls back
    // to the masked plate and at last to the vehicle id, which keeps a row from standing without a
    // name.
    const plate = licensePlate.trim();
    const color = resolveVehicleColor(vehicle.color);
    // Dropping empty parts before joining avoids stray spaces: a vehicle without a brand name
    // shows just its model.
    const model = [brandName, modelName].filter(Boolean).join(" ");
    return {
      title: plate ? formatLicensePlate(plate, licensePlateCountry) : maskedPlate.trim() || vehicle.id,
      detail: joinFacts([model, color && (color.key ? tColor(color.key) : color.label)]),
    };
  };
}
