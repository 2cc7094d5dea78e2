/*
 * Shows each vehicle row with its plate, a type picker, its model and a status. It keeps no state:
 * picking a type calls `review.chooseType`, and the new types and check results come back through
 * the `review` prop. Rows that are already added have their picker locked, since a new type would
 * no longer reach the saved vehicle.
 */
import { useTranslations } from "#ui/environment";
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from "#ui/fields";
import { cn } from "#ui/foundation";
import type { ListedVehicle } from "../data/read-fleet-setup-list";
import type { VehicleReview } from "../data/use-vehicle-review";
import { ReviewTable } from "./review-table";

type VehicleReviewListProps = {
  rows: readonly ListedVehicle[];
  review: VehicleReview;
  vehicleTypes: readonly { id: string; name: string }[];
  /** Rows that are vehicles of the fleet by now. */
  added: ReadonlySet<number>;
  /**
   * The review passes false while a save or undo runs, so that types do not change under rows that
   * are being sent.
   */
  canChooseTypes: boolean;
};

/** The vehicles of a list with what each is, and whether it can be added. */
export function VehicleReviewList({ rows, review, vehicleTypes, added, canChooseTypes }: VehicleReviewListProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup.lists");

  // The order of the tests matters. An added row is settled, whatever a later check says about it,
  // and a missing type is reported before the check is looked up, as the user has to act on it
  // first.
  function statusOf(row: ListedVehicle): { text: string; isGood: boolean } {
    if (added.has(row.row)) return { text: t("added"), isGood: true };
    if (!review.types.get(row.row)) return { text: t("issues.type_unclear"), isGood: false };
    const check = review.checkOf(row);
    // A row without a result counts as being checked, and during a new check the earlier verdict
    // is not shown.
    if (review.isChecking || !check) return { text: t("checking"), isGood: false };
    return check === "ready" ? { text: t("ready"), isGood: true } : { text: t(`issues.${check}`), isGood: false };
  }

  return (
    <ReviewTable
      heads={[t("vehicles.plate"), t("vehicles.type"), t("vehicles.brandModel"), t("status")]}
      rows={rows.map((row) => {
        const status = statusOf(row);
        // Tells the pickers apart for screen readers. A row 7 with neither plate nor type text is
        // called "7".
        const vehicle = row.licensePlate || row.typeText || String(row.row);
        const typeId = review.types.get(row.row);
        return {
          id: row.row,
          cells: [
            <span key="plate" className="whitespace-nowrap font-medium">
              {row.licensePlate || "—"}
            </span>,
            <Select
              key="type"
              value={typeId ?? null}
              disabled={!canChooseTypes || added.has(row.row)}
              onValueChange={(id: string | null) => id && review.chooseType(row, id)}
            >
              <SelectTrigger size="sm" aria-label={t("vehicles.typeFor", { vehicle })} className="w-full sm:w-48">
                <SelectValue placeholder={t("vehicles.chooseType")}>
                  {vehicleTypes.find(({ id }) => id === typeId)?.name}
                </SelectValue>
              </SelectTrigger>
              <SelectContent>
                {vehicleTypes.map(({ id, name }) => (
                  <SelectItem key={id} value={id}>
                    {name}
                  </SelectItem>
                ))}
              </SelectContent>
            </Select>,
            review.modelOf(row)?.label || [row.brand, row.model].filter(Boolean).join(" ") || "—",
            <span key="status" className={cn("text-sm", status.isGood ? "text-green-text" : "text-amber-text")}>
              {status.text}
            </span>,
          ],
        };
      })}
    />
  );
}
