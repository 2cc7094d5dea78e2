/*
 * Shows a fleet's vehicle types as checkboxes and reports the chosen ids to its parent, which
 * holds the value. The types come from a hook that also takes the page into account.
 */
import { useFleetVehicleTypes } from "#app/fleet/vehicle-types";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Button, Skeleton } from "#ui/foundation";
import type { FleetBookingPageView } from "../rules/booking-page-settings";

type BookingVehicleChoiceProps = {
  page: Pick<FleetBookingPageView, "enabledVehicleTypeIds" | "serviceCatalogConfigured"> | null;
  /** Nothing stands for all. */
  value: readonly string[];
  disabled: boolean;
  onChange: (vehicleTypeIds: string[]) => void;
};

/** Which of its vehicle types a fleet offers on its booking page. */
export function BookingVehicleChoice({ page, value, disabled, onChange }: BookingVehicleChoiceProps) {
  const t = useTranslations("fleetManagement.bookingPages.page");
  const { cards, isLoading, error } = useFleetVehicleTypes(page);
  if (isLoading) return <Skeleton className="h-24 w-full" />;
  // An error counts only when there is nothing to show; cards already there stay usable.
  if (error && cards.length === 0) {
    return (
      <p role="alert" className="text-destructive text-sm">
        {t("vehiclesFailed")}
      </p>
    );
  }
  // Built from the cards, not from the old value, so the ids follow the order of the cards and
  // those without a card drop out. With cards a, b, c and value [c, x], checking a gives [a, c].
  const toggle = (id: string, isOffered: boolean) =>
    onChange(cards.map((card) => card.id).filter((other) => (other === id ? isOffered : value.includes(other))));
  // Customers then have nothing to choose.
  const isNoneOffered = value.length > 0 && !cards.some(({ id }) => value.includes(id));
  // The fieldset is named by an element with the id booking-page-vehicles, which the surrounding
  // screen has to render.
  return (
    <fieldset disabled={disabled} aria-labelledby="booking-page-vehicles" className="grid gap-3 @xl:grid-cols-2">
      {isNoneOffered && (
        <div role="status" className="flex flex-wrap items-center gap-3 text-amber-text text-sm @xl:col-span-2">
          {t("vehiclesGone")}
          <Button variant="outline" size="chat" onClick={() => onChange([])}>
            {t("vehiclesAll")}
          </Button>
        </div>
      )}
      {cards.map(({ id, name }) => (
        <label key={id} className="flex cursor-pointer items-center gap-2.5 text-sm">
          <Checkbox
            checked={value.includes(id)}
            disabled={disabled}
            onCheckedChange={(checked) => toggle(id, checked)}
          />
          {name}
        </label>
      ))}
    </fieldset>
  );
}
