/*
 * Asks a driver which vehicle he takes for a job and passes its id to `onAccept`. His vehicles are
 * narrowed to the operational ones and then to those with the equipment that the order requires;
 * the rest fill a select field, or a notice if none remain. Accepting is up to the caller, who
 * reports through `isPending` that it is under way.
 */
import { useState } from "react";
import { useDriverVehicles } from "#app/fleet/driver-vehicles";
import { vehicleLabel } from "#app/fleet/vehicles";
import { NotRead } from "#app/runtime/reading";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Button, Skeleton, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { requiredEquipmentOf, vehiclesWithEquipment } from "../rules/driver-job";

type JobVehicleDialogProps = {
  order: Order;
  organizationId: string;
  isPending: boolean;
  onAccept: (driverVehicleId: string) => void;
  onClose: () => void;
};

/**
 * Defined outside the component so that the hook receives the same function on each render.
 */
const isNeverAwaited = () => false;

/** Lets a driver choose with which of his vehicles he takes a job that needs equipment. */
export function JobVehicleDialog({ order, organizationId, isPending, onAccept, onClose }: JobVehicleDialogProps) {
  const t = useTranslations("driverJobs");
  const tCommon = useTranslations("common");
  const vehicles = useDriverVehicles(organizationId, isNeverAwaited);
  const { data } = vehicles;
  // Holds only what the driver picked himself. The suggestion is worked out during rendering
  // instead, so it can appear once the vehicles have arrived.
  const [chosenId, setChosenId] = useState<string>();
  // Until there is data this list is empty, so no vehicle is suggested and the accept button stays
  // disabled.
  const active = (data?.vehicles ?? []).filter(({ status }) => status === FleetVehicleStatus.OPERATIONAL);
  const fitting = vehiclesWithEquipment(active, requiredEquipmentOf(order));
  // The default vehicle is suggested only if it fits. With A and B fitting, a default of B gives
  // B, while a default of C gives A, the first in the list.
  const usual = fitting.find(({ id }) => id === data?.defaultVehicleId) ?? fitting[0];
  const vehicleId = chosenId ?? usual?.id;
  // The dialog is open for as long as it is mounted, so the caller has to remove it in `onClose`.
  // Attempts to close it are ignored while an acceptance is pending. `data` is tested before the
  // empty list, or loading would look like having no suitable vehicle.
  return (
    <Dialog open onOpenChange={(isOpen) => !isOpen && !isPending && onClose()}>
      <DialogContent className="max-w-md">
        <DialogHeader>
          <DialogTitle>{t("fulfillment.title")}</DialogTitle>
          <DialogDescription>{t("fulfillment.description")}</DialogDescription>
        </DialogHeader>
        {!data ? (
          <NotRead of={vehicles} inline failed={tCommon("error")} waiting={<Skeleton className="h-16" />} />
        ) : fitting.length === 0 ? (
          <p role="status" className="text-sm">
            {t("fulfillment.noEligibleVehicle")}
          </p>
        ) : (
          <SelectField
            id="job-vehicle"
            size="sm"
            label={t("fulfillment.vehicleLabel")}
            value={vehicleId}
            options={fitting.map((vehicle) => ({ value: vehicle.id, label: vehicleLabel(vehicle) || vehicle.id }))}
            disabled={isPending}
            onValueChange={setChosenId}
          />
        )}
        <DialogFooter>
          <Button variant="secondary" size="sm" disabled={isPending} onClick={onClose}>
            {t("fulfillment.cancel")}
          </Button>
          <Button
            size="sm"
            className="px-4"
            disabled={!vehicleId || isPending}
            onClick={() => vehicleId && onAccept(vehicleId)}
          >
            {isPending && <Spinner />}
            {t("accept")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
