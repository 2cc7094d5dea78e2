/*
 * Confirms the deletion of a vehicle and warns when open orders are still planned with it. The
 * orders are looked up to count those assigned to the vehicle, but neither a count nor a failed
 * lookup blocks the deletion. Success shows a toast and closes the dialog, while a failure keeps
 * it open with an error.
 */
import { useOpenOrders } from "#app/orders";
import { NotRead } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { ConfirmDialog } from "#ui/overlays";
import { toast } from "#ui/toast";
import { vehicleDeletion } from "../data/fleet-vehicle-client";
import { useVehicleChange } from "../data/use-fleet-vehicles";
import type { FleetVehicle } from "../rules/fleet-vehicle";
import { vehicleLabel } from "../rules/vehicle-label";

type DeleteVehicleDialogProps = { open: boolean; vehicle: FleetVehicle | null; onClose: () => void };

/** Asks before a vehicle leaves the fleet for good. */
export function DeleteVehicleDialog({ open, vehicle: asked, onClose }: DeleteVehicleDialogProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const tOrders = useTranslations("ordersList");
  const remove = useVehicleChange(vehicleDeletion);
  // Covers both a missing vehicle and one whose label is empty, so the texts have a name to show.
  const vehicle = (asked && vehicleLabel(asked)) || t("unnamed");
  const orders = useOpenOrders(open);
  // Undefined means that the orders have not been read, which is not the same as 0: the first
  // shows the reading state, the second shows nothing.
  const planned = orders.data?.filter(({ assignment }) => assignment?.fleetVehicleId === asked?.id).length;
  function confirm() {
    if (!asked) return;
    remove.mutate(
      { id: asked.id, organizationId: asked.organizationId },
      {
        onSuccess: () => {
          toast.success(t("remove.done", { vehicle }));
          onClose();
        },
      },
    );
  }
  return (
    <ConfirmDialog
      open={open}
      title={t("remove.title", { vehicle })}
      description={
        <>
          <p>{t("remove.description")}</p>
          {planned ? <p className="mt-2">{t("remove.planned", { count: planned })}</p> : null}
          {planned === undefined && (
            <NotRead of={orders} inline className="mt-2" failed={tOrders("loadFailed")} waiting={null} />
          )}
        </>
      }
      error={remove.isError && t("remove.failed", { vehicle })}
      cancelLabel={t("form.cancel")}
      confirmLabel={t("remove.confirm")}
      isDestructive
      isPending={remove.isPending}
      onConfirm={confirm}
      onClose={() => {
        // Clears a failed attempt, so its error is not still there when the dialog opens for
        // another vehicle.
        remove.reset();
        onClose();
      }}
    />
  );
}
