import { useQueryClient } from "@tanstack/react-query";
import { Camera } from "lucide-react";
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { buildVehiclePhotoLink, useRemotePicture, useSession } from "#app/runtime";
import { PhonePhotoHandoffPanel } from "#app/settings/phone-photo";
import { useTranslations } from "#ui/environment";
import { SafeImage } from "#ui/media";
import { toast } from "#ui/toast";
import { invalidateFleetVehicleQueries, useFleetVehicle } from "../data/use-fleet-vehicles";
import type { FleetVehicle } from "../rules/fleet-vehicle";
import { photoArrival, type SeenPhoto } from "../rules/photo-arrival";

const LOOK_EVERY_MS = 5_000;

type VehiclePhotoSlotProps = {
  organizationId: string | null;
  vehicle: FleetVehicle | null;
  /** The photo is what comes next, so it is brought into view. */
  isNext?: boolean;
};

const bringIntoView = (element: HTMLElement | null) => element?.scrollIntoView({ block: "center" });

/** The vehicle's photo. A phone takes it; this page waits until it has arrived. */
export function VehiclePhotoSlot({ organizationId, vehicle, isNext = false }: VehiclePhotoSlotProps) {
  const t = useTranslations("fleetManagement.vehicles.form.phonePhoto");
  if (!vehicle || !organizationId) return <p className="text-sm text-trovela-grey">{t("afterSave")}</p>;
  return (
    <div ref={isNext ? bringIntoView : undefined}>
      <TakenPhoto key={vehicle.id} organizationId={organizationId} vehicle={vehicle} />
    </div>
  );
}

function TakenPhoto({ organizationId, vehicle }: { organizationId: string; vehicle: FleetVehicle }) {
  const t = useTranslations("fleetManagement.vehicles.form.phonePhoto");
  const queryClient = useQueryClient();
  const userId = useSession().data?.user.id;
  const [isRetaking, setRetaking] = useState(false);
  const isWaiting = !vehicle.photoUrl || isRetaking;
  const { data: latest } = useFleetVehicle(
    { id: vehicle.id, organizationId },
    { enabled: isWaiting, refetchIntervalMs: isWaiting && LOOK_EVERY_MS },
  );
  const photoUrl = latest?.photoUrl ?? vehicle.photoUrl;
  const picture = useRemotePicture(photoUrl);

  const seen = useRef<SeenPhoto>(undefined);
  const look = useEffectEvent((current: string | null) => {
    const arrival = photoArrival(seen.current, current);
    seen.current = arrival.seen;
    if (arrival.isShown) setRetaking(false);
    if (!arrival.isNew) return;
    toast.success(t("updated"));
    invalidateFleetVehicleQueries(queryClient, organizationId);
  });
  useEffect(() => look(photoUrl), [photoUrl]);

  if (photoUrl && !isRetaking) {
    return (
      <div className="flex items-center gap-4">
        <span className="h-22.5 w-30 shrink-0 overflow-hidden rounded-lg bg-trovela-surface">
          <SafeImage src={picture} alt="" className="size-full object-cover" />
        </span>
        <button
          type="button"
          onClick={() => setRetaking(true)}
          className="inline-flex items-center gap-1.5 rounded-sm font-semibold text-sm text-trovela-blue outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          <Camera aria-hidden="true" className="size-4" />
          {t("retake")}
        </button>
      </div>
    );
  }
  return (
    <PhonePhotoHandoffPanel
      link={buildVehiclePhotoLink({ userId: userId ?? "", organizationId, vehicleId: vehicle.id })}
      copy={{
        title: t("title"),
        body: t("body"),
        noApp: t("noApp"),
        waiting: t("waiting"),
        openInApp: t("openInApp"),
        cancel: t("cancel"),
      }}
      onCancel={photoUrl ? () => setRetaking(false) : undefined}
    />
  );
}
