/*
 * Draws the sections in the body of a vehicle's detail drawer: its facts, its readiness, its
 * energy figures and its latest activity. Each section turns raw values into translated labels and
 * formatted text, then hands the resulting entries or tiles to the shared detail components.
 * Nothing is fetched for the vehicle here and no state is kept: the vehicle and its operations
 * come in as props. Readiness and activity share one operations answer, which is undefined until
 * it has loaded and also when it could not be had.
 */
import type { ReactNode } from "react";
import { resolveVehicleColor, type VehicleReadinessState } from "#app/fleet/vehicle-types";
import { useDateFormats } from "#app/runtime";
import type { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useFormatter, useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import {
  DetailColorSwatch,
  type DetailEntry,
  DetailFieldList,
  DetailHint,
  DetailSection,
  DetailStatTiles,
} from "#ui/overlays";
import type { FleetVehicleOperationsDetail } from "../data/use-fleet-vehicle-operations";
import { CARE_LABELS } from "../rules/care-labels";
import type { KnownVehicle } from "../rules/shown-vehicle";
import { useCareLabel } from "./care-fields";
import { useVehicleStatusLabel } from "./vehicle-status";
import { VehicleStatusSelect } from "./vehicle-status-select";

/** A number with its unit; nothing when it was never given. */
function useMeasure() {
  // Gives back a function rather than a text, so one call of the hook serves all the measures of a
  // section.
  const format = useFormatter();
  // Zero counts as not given, just like null and undefined. The unit brings its own space where it
  // needs one: 75 with " kWh" reads "75 kWh", while 90 with "%" reads "90%".
  return (value: number | null | undefined, unit: string) => (value ? `${format.number(value)}${unit}` : undefined);
}

/**
 * Both names are looked up by the caller and may be undefined while their lists load or when there
 * is nothing to name.
 */
type VehicleOverviewProps = { vehicle: KnownVehicle; typeName: string | undefined; driverName: string | undefined };

/**
 * Lists the basic facts in a fixed order. Each entry carries either a plain value or, for the
 * colour, a node with its swatch.
 */
export function VehicleOverview({ vehicle, typeName, driverName }: VehicleOverviewProps) {
  const t = useTranslations("vehicleDetail");
  const tColor = useTranslations("vehicleColors");
  const measure = useMeasure();
  const color = resolveVehicleColor(vehicle.color);
  // A colour with a key is translated; one without a key keeps the label that it came with.
  const colorLabel = color?.key ? tColor(color.key) : color?.label;
  const entries: DetailEntry[] = [
    { label: t("fields.vehicleType"), value: typeName },
    {
      label: t("fields.color"),
      node: color && (
        <>
          {color.hex && <DetailColorSwatch hex={color.hex} />}
          {colorLabel}
        </>
      ),
    },
    { label: t("fields.year"), value: vehicle.year },
    { label: t("fields.assignedDriver"), value: driverName },
    { label: t("fields.capacity"), value: measure(vehicle.capacityCubicMeters, " m³") },
    { label: t("fields.seats"), value: vehicle.seatCount },
  ];
  return (
    <DetailSection title={t("sections.overview")} first>
      <DetailFieldList entries={entries} />
    </DetailSection>
  );
}

/**
 * Shows consumption, battery and range, or nothing at all when none of these is known, so a
 * vehicle without such data gets no empty section.
 */
export function VehicleEnergy({ vehicle }: { vehicle: KnownVehicle }) {
  const t = useTranslations("vehicleDetail");
  const labelOf = useCareLabel();
  const measure = useMeasure();
  // The default covers only a missing class, and the check below then decides whether the number
  // has a label.
  const { energyClass = 0 } = vehicle;
  // The map is typed with plain numbers so that any class can be looked up, even one that the
  // label table does not list. Such a class yields no text instead of being passed to the label
  // function.
  const isKnown = new Map<number, string>(CARE_LABELS.energyClass).has(energyClass);
  const entries: DetailEntry[] = [
    { label: t("fields.energyClass"), value: isKnown ? labelOf("energyClass", energyClass) : undefined },
    { label: t("fields.battery"), value: measure(vehicle.batteryCapacityKwh, " kWh") },
    { label: t("fields.usableBattery"), value: measure(vehicle.usableBatteryPercent, "%") },
    { label: t("fields.range"), value: measure(vehicle.practicalRangeKm, " km") },
    { label: t("fields.electricConsumption"), value: measure(vehicle.consumptionKwhPer100Km, " kWh/100 km") },
    { label: t("fields.fuelConsumption"), value: measure(vehicle.consumptionLitersPer100Km, " l/100 km") },
  ];
  // This works because every entry above uses value and measure leaves out zeros. A vehicle whose
  // only figure is a range of 0 therefore has no section, while one with a range of 300 has it. An
  // entry built with node alone would not be counted here.
  if (!entries.some(({ value }) => value)) return null;
  return (
    <DetailSection title={t("sections.energy")}>
      <DetailFieldList entries={entries} />
    </DetailSection>
  );
}

/**
 * Loading is passed separately because undefined operations alone do not say whether an answer is
 * still to come.
 */
type OperationsProps = { operations: FleetVehicleOperationsDetail | undefined; isLoading: boolean };

type VehicleReadinessProps = OperationsProps & {
  /**
   * Worked out by the caller from eligibility and compliance; here it only picks the wording under
   * the compliance. key.
   */
  state: VehicleReadinessState;
  status: FleetVehicleStatus | undefined;
  /** Without it the status is only shown. */
  onStatusChange?: ((status: FleetVehicleStatus) => void) | undefined;
  statusChanging: boolean;
  /**
   * Names the vehicle in the label of the status select, so it should tell one vehicle from
   * another.
   */
  label: string;
};

/**
 * Puts the dispatch status and the compliance state first, then the counts, then the reasons
 * behind them. The first two do not wait for operations, so the status can be changed while the
 * rest is still loading.
 */
export function VehicleReadiness({
  operations,
  isLoading,
  state,
  status,
  onStatusChange,
  statusChanging,
  label,
}: VehicleReadinessProps) {
  const t = useTranslations("vehicleDetail");
  const tVehicles = useTranslations("fleetManagement.vehicles");
  const statusLabel = useVehicleStatusLabel();
  const eligibility = operations?.eligibility;
  // The select needs both a handler and a defined status. The two branches treat 0 differently:
  // with a handler it goes into the select as a value, without one it is shown as no status at
  // all.
  const statusEntry: DetailEntry =
    onStatusChange && status !== undefined
      ? {
          label: t("fields.dispatchStatus"),
          node: (
            <VehicleStatusSelect
              value={status}
              onChange={onStatusChange}
              isChanging={statusChanging}
              label={tVehicles("statusLabel", { vehicle: label })}
            />
          ),
        }
      : { label: t("fields.dispatchStatus"), value: status ? statusLabel(status) : undefined };
  // The tiles hang on eligibility alone and the reasons on loading, so the tiles are left out, not
  // filled with zeros, when there is no eligibility.
  return (
    <DetailSection title={t("sections.readiness")}>
      <DetailFieldList entries={[statusEntry, { label: t("fields.compliance"), value: t(`compliance.${state}`) }]} />
      {eligibility && (
        <DetailStatTiles
          tiles={[
            { label: t("metrics.expiredDocuments"), value: eligibility.expiredDocumentCount },
            { label: t("metrics.rejectedDocuments"), value: eligibility.rejectedDocumentCount },
            { label: t("metrics.criticalDamage"), value: eligibility.criticalOpenDamageCount },
          ]}
        />
      )}
      {isLoading ? (
        <DetailHint>{t("readiness.loading")}</DetailHint>
      ) : (
        <div className="grid gap-4 sm:grid-cols-2">
          <Reasons
            title={t("readiness.blockingReasons")}
            reasons={eligibility?.blockingReasons ?? []}
            variant="destructive"
          />
          <Reasons
            title={t("readiness.warningReasons")}
            reasons={eligibility?.warningReasons ?? []}
            variant="warning"
          />
        </div>
      )}
    </DetailSection>
  );
}

/**
 * The reasons are numeric codes that get their wording from the care labels.
 */
type ReasonsProps = { title: string; reasons: readonly number[]; variant: "destructive" | "warning" };

/**
 * One column of badges under a heading, with a line of text in place of an empty list. Each code
 * is also the React key, so a list has to name a reason only once.
 */
function Reasons({ title, reasons, variant }: ReasonsProps) {
  const t = useTranslations("vehicleDetail.reasons");
  const labelOf = useCareLabel();
  return (
    <div className="flex flex-col items-start gap-1.5">
      <h4 className="text-trovela-grey text-xs">{title}</h4>
      {reasons.length === 0 && <p className="text-sm">{t("none")}</p>}
      {reasons.map((reason) => (
        <Badge key={reason} variant={variant}>
          {labelOf("reason", reason)}
        </Badge>
      ))}
    </div>
  );
}

/**
 * Limits the rows under each heading; the tiles still count the full lists.
 */
const SHOWN_EVENTS = 3;

/**
 * The common shape into which damages, documents and inspections are brought, so that one loop can
 * draw them all. Within this module the name hides the browser's own Event type.
 */
type Event = { id: string; title: string; detail: string };

/**
 * Shows how many damages, documents and inspections there are and the first few of each.
 */
export function VehicleActivity({ operations, isLoading }: OperationsProps) {
  const t = useTranslations("vehicleDetail");
  const labelOf = useCareLabel();
  const dates = useDateFormats();
  // Passes a missing date through unformatted, so that each caller below can leave it out in its
  // own way.
  const dateOf = (date: Date | null | undefined) => date && dates.date(date);
  // Keeps the same titled frame around the loading hint, the empty hint and the full content.
  const section = (children: ReactNode) => <DetailSection title={t("sections.activity")}>{children}</DetailSection>;
  // Has to come before the next check, because operations are undefined while loading too and
  // would then be reported as empty.
  if (isLoading) return section(<DetailHint>{t("activity.loading")}</DetailHint>);
  if (!operations) return section(<DetailHint>{t("activity.empty")}</DetailHint>);

  const { damageCases, documents, inspections } = operations;
  const joined = (...facts: (string | null | undefined)[]) => joinFacts(facts);
  // The count is taken before the list is cut: five damages give a tile with 5 and three rows.
  // Nothing is sorted here, so the rows are the first three in the order in which the lists
  // arrive. A damage without a title is headed by its status, and an inspection shows when it was
  // submitted or, failing that, when it was started.
  const groups: { title: string; count: number; events: Event[] }[] = [
    {
      title: t("activity.damage"),
      count: damageCases.length,
      events: damageCases.slice(0, SHOWN_EVENTS).map(({ id, title, severity, status }) => ({
        id,
        title: title || labelOf("damageStatus", status),
        detail: joined(labelOf("damageSeverity", severity), labelOf("damageStatus", status)),
      })),
    },
    {
      title: t("activity.documents"),
      count: documents.length,
      events: documents.slice(0, SHOWN_EVENTS).map(({ id, documentType, status, expiresAt }) => ({
        id,
        title: labelOf("documentType", documentType),
        detail: joined(labelOf("documentStatus", status), dateOf(expiresAt)),
      })),
    },
    {
      title: t("activity.inspections"),
      count: inspections.length,
      events: inspections.slice(0, SHOWN_EVENTS).map(({ id, result, submittedAt, startedAt }) => ({
        id,
        title: labelOf("inspectionResult", result),
        detail: dateOf(submittedAt ?? startedAt) ?? "",
      })),
    },
  ];
  // A group without events keeps its tile with 0 but loses its heading and rows.
  return section(
    <>
      <DetailStatTiles tiles={groups.map(({ title, count }) => ({ label: title, value: count }))} />
      {groups.map(
        ({ title, events }) =>
          events.length > 0 && (
            <div key={title} className="flex flex-col gap-1">
              <h4 className="text-trovela-grey text-xs">{title}</h4>
              {events.map((event) => (
                <p key={event.id} className="flex flex-wrap items-baseline justify-between gap-x-4 text-sm">
                  <span className="font-medium">{event.title}</span>
                  <span className="text-trovela-grey">{event.detail}</span>
                </p>
              ))}
            </div>
          ),
      )}
    </>,
  );
}
