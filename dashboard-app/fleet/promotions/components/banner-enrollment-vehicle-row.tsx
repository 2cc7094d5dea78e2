/*
 * Draws one vehicle of the enrolment list in one of two forms. With something missing it is a
 * plain box with the reason and a link to the vehicles; otherwise it is a label around a checkbox
 * that reports to the parent, which holds the checked state.
 */
import { plateLabel } from "#app/fleet/vehicles";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { buttonVariants, cn } from "#ui/foundation";
import type { EnrollmentRow } from "../rules/enrollment";

type BannerEnrollmentVehicleRowProps = EnrollmentRow & {
  checked: boolean;
  disabled: boolean;
  onToggle: (isChecked: boolean) => void;
  vehiclesHref: string;
};

/** A vehicle to apply with, or what it still lacks. */
export function BannerEnrollmentVehicleRow({
  vehicle,
  missing,
  checked,
  disabled,
  onToggle,
  vehiclesHref,
}: BannerEnrollmentVehicleRowProps) {
  const t = useTranslations("bannerEnrollment");
  // Empty names are dropped before joining, so "" and "Kombi" give "Kombi" without a leading
  // space.
  const model = [vehicle.brandName, vehicle.modelName].filter(Boolean).join(" ");
  const plate = plateLabel(vehicle);
  const row = "flex items-center gap-3 rounded-lg border-2 border-trovela-creme px-3 py-2.5";
  // The first entry decides the form. A single reason serves as its own translation key, while two
  // or more share "photos_missing"; an empty list leaves reason undefined and leads to the
  // checkbox.
  const [reason] = missing;
  if (reason) {
    return (
      <div className={row}>
        <div className="min-w-0 flex-1">
          <p className="truncate font-medium text-sm">{plate || model}</p>
          <p className="text-amber-text text-sm">{t(missing.length > 1 ? "photos_missing" : reason)}</p>
        </div>
        <DashboardLink href={vehiclesHref} className={cn(buttonVariants({ variant: "outline", size: "chat" }))}>
          {t("addPhotos")}
        </DashboardLink>
      </div>
    );
  }
  return (
    <label className={cn(row, "cursor-pointer hover:border-trovela-navy", checked && "border-trovela-navy")}>
      <Checkbox checked={checked} disabled={disabled} onCheckedChange={(isChecked) => onToggle(isChecked)} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-medium text-sm">{plate || model}</span>
        {plate && model && <span className="block truncate text-sm text-trovela-grey">{model}</span>}
      </span>
    </label>
  );
}
