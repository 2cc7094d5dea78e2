/*
 * Shows a vehicle's photo, or a waiting state while a phone is taking it. The outer component
 * handles a vehicle that has not been saved or has no fleet; the inner one holds the retaking flag
 * and polls the vehicle while a photo is due. What the poll finds goes to PhotoFromPhone, whose
 * arrival callback then refreshes the rest of the fleet's queries.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { buildVehiclePhotoLink, useSession } from "#app/runtime";
import { PhotoFromPhone } from "#app/session/phone-photo";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { invalidateFleetVehicleQueries, useFleetVehicle } from "../data/use-fleet-vehicles";
import type { FleetVehicle } from "../rules/fleet-vehicle";

const LOOK_EVERY_MS = 5_000;

type VehiclePhotoSlotProps = {
  organizationId: string | null;
  vehicle: FleetVehicle | null;
  /** The photo is what comes next. */
  isNext?: boolean;
};

/** The vehicle's photo. A phone takes it; this page waits until it has arrived. */
export function VehiclePhotoSlot({ organizationId, vehicle, isNext = false }: VehiclePhotoSlotProps) {
  const t = useTranslations("fleetManagement.vehicles.form.phonePhoto");
  if (!vehicle || !organizationId) return <p className="text-sm text-trovela-grey">{t("afterSave")}</p>;
  // The key gives another vehicle a fresh component, so a retake begun for one does not carry over
  // to the next.
  return <VehiclePhoto key={vehicle.id} organizationId={organizationId} vehicle={vehicle} isNext={isNext} />;
}

type VehiclePhotoProps = { organizationId: string; vehicle: FleetVehicle; isNext: boolean };

function VehiclePhoto({ organizationId, vehicle, isNext }: VehiclePhotoProps) {
  const t = useTranslations("fleetManagement.vehicles.form.phonePhoto");
  const queryClient = useQueryClient();
  const userId = useSession().data?.user.id ?? "";
  const [isRetaking, setRetaking] = useState(false);
  // Without a photo it waits from the first render; with one, only during a retake. This flag
  // switches the polling on and off.
  const isWaiting = !vehicle.photoUrl || isRetaking;
  const { data: latest } = useFleetVehicle(
    { id: vehicle.id, organizationId },
    { enabled: isWaiting, refetchIntervalMs: isWaiting && LOOK_EVERY_MS },
  );
  return (
    <PhotoFromPhone
      photoUrl={latest?.photoUrl ?? vehicle.photoUrl}
      link={buildVehiclePhotoLink({ userId, organizationId, vehicleId: vehicle.id })}
      copy={{
        title: t("title"),
        body: t("body"),
        noApp: t("noApp"),
        waiting: t("waiting"),
        openInApp: t("openInApp"),
        cancel: t("cancel"),
        retake: t("retake"),
      }}
      isNext={isNext}
      isRetaking={isRetaking}
      onRetakingChange={setRetaking}
      onArrival={() => {
        toast.success(t("updated"));
        // The poll refreshes just this one vehicle's query, so the lists and readiness queries
        // have to be marked stale here.
        invalidateFleetVehicleQueries(queryClient, organizationId);
      }}
    />
  );
}
