import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import {
  AlertDialog,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from "#ui/overlays";
import { toast } from "#ui/toast";
import { deleteFleetVehicle } from "../data/fleet-vehicle-client";
import { useVehicleWrite } from "../data/use-fleet-vehicles";
import type { FleetVehicle } from "../rules/fleet-vehicle";
import { vehicleLabel } from "../rules/vehicle-label";

type DeleteVehicleDialogProps = { open: boolean; vehicle: FleetVehicle | null; onClose: () => void };

/** Asks before a vehicle leaves the fleet for good. */
export function DeleteVehicleDialog({ open, vehicle: asked, onClose }: DeleteVehicleDialogProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const remove = useVehicleWrite(deleteFleetVehicle);
  const vehicle = (asked && vehicleLabel(asked)) || t("unnamed");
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
    <AlertDialog
      open={open}
      onOpenChange={(next) => {
        if (!next && !remove.isPending) onClose();
      }}
    >
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle>{t("remove.title", { vehicle })}</AlertDialogTitle>
          <AlertDialogDescription>{t("remove.description")}</AlertDialogDescription>
        </AlertDialogHeader>
        {remove.isError && (
          <p role="alert" className="text-destructive text-sm">
            {t("remove.failed", { vehicle })}
          </p>
        )}
        <AlertDialogFooter>
          <AlertDialogCancel disabled={remove.isPending} className="h-11 text-sm">
            {t("form.cancel")}
          </AlertDialogCancel>
          <Button variant="destructive" size="sm" onClick={confirm} disabled={remove.isPending} className="px-4">
            {remove.isPending && <Spinner className="size-4" />}
            {t("remove.confirm")}
          </Button>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}
