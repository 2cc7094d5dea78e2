/*
 * Shows one finished inspection as a card: its type and result on top, the date and number of
 * findings beneath, and three labelled values at the bottom. It keeps no state and changes
 * nothing; the texts come from the translations and from the shared care labels.
 */
import { useDateFormats } from "#app/runtime";
import { VehicleInspectionResult } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useFormatter, useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import type { FleetVehicleInspection } from "../rules/vehicle-care";
import { useCareLabel } from "./care-fields";

export function InspectionCard({ inspection }: { inspection: FleetVehicleInspection }) {
  const t = useTranslations("vehicleDetail.manage");
  const labelOf = useCareLabel();
  const format = useFormatter();
  const dates = useDateFormats();
  const { inspectionType, result, submittedAt, findingCount, odometerValue, safetyAffectingFindingCount } = inspection;
  // The date is left out when submittedAt is missing, while the count is always there, so 0
  // findings is said outright.
  const facts = [submittedAt && dates.date(submittedAt), `${findingCount} ${t("findings")}`];
  // Only null turns into a dash: an odometer of 0 reads "0 km", and empty notes stay empty. The
  // labels also serve as React keys, so no two may be alike, and the grid below has three columns
  // for these three pairs.
  const cells = [
    [t("fields.odometer"), odometerValue === null ? "—" : `${format.number(odometerValue)} km`],
    [t("fields.safetyFindings"), format.number(safetyAffectingFindingCount)],
    [t("fields.notes"), inspection.notes ?? "—"],
  ];
  return (
    <article className="flex flex-col gap-3 rounded-lg border border-trovela-creme p-3">
      <div className="flex items-start justify-between gap-3">
        <div>
          <h4 className="font-medium text-sm">{labelOf("inspectionType", inspectionType)}</h4>
          <p className="text-trovela-grey text-xs">{joinFacts(facts)}</p>
        </div>
        <Badge variant={result === VehicleInspectionResult.UNSAFE ? "destructive" : "outline"}>
          {labelOf("inspectionResult", result)}
        </Badge>
      </div>
      <dl className="grid grid-cols-3 gap-3 text-sm">
        {cells.map(([label, value]) => (
          <div key={label} className="min-w-0">
            <dt className="text-trovela-grey text-xs">{label}</dt>
            <dd className="break-words">{value}</dd>
          </div>
        ))}
      </dl>
    </article>
  );
}
