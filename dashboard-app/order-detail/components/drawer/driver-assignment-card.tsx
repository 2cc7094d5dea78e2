/*
 * Shows a driver with his status, phone number and vehicle, and the buttons to call, replace or
 * remove him. For the buttons, a missing handler hides the button, while a false flag leaves it
 * visible but disabled. The vehicle column takes one of three forms: the known vehicle, a button
 * to assign one, or a note that the details are still awaited.
 */
import { Lock, Phone, Plus, Truck, UserRound } from "lucide-react";
import type { ReactNode } from "react";
import type { VehicleReadinessState } from "#app/fleet/vehicle-types";
import type { DriverStatusTone } from "#app/orders";
import { resolveAvatarImageUrl, useRemotePicture } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";
import { type VehicleEntity, VehicleEntityCard } from "./vehicle-entity-card";

/**
 * The Record type makes the compiler demand a class for each tone. Being busy and reconnecting
 * share one colour, so the status label has to tell them apart.
 */
const dots: Record<DriverStatusTone, string> = {
  online: "bg-green-progress",
  busy: "bg-amber-progress",
  busyReconnecting: "bg-amber-progress",
  reconnecting: "bg-amber-progress",
  offline: "bg-trovela-grey-muted",
  unknown: "bg-trovela-grey-muted",
};

export type DriverAssignmentCardProps = {
  driver: {
    /**
     * If missing or empty, a translated text takes its place and an icon replaces the initials.
     */
    name?: string | undefined;
    photoUrl?: string | undefined;
    /**
     * Without a tone the avatar has no dot.
     */
    statusTone?: DriverStatusTone | undefined;
    statusLabel?: string | undefined;
    /**
     * Shown only behind a label; without `statusLabel` it is dropped as well.
     */
    statusSuffix?: string | undefined;
    /**
     * The extra `plate` is a fallback, passed on as the licence plate when the vehicle has none.
     */
    vehicle?: (VehicleEntity & { plate?: string | null | undefined }) | undefined;
  };
  /**
   * If given, picture and name become a button; otherwise they are plain content that cannot be
   * focused.
   */
  onOpenDriver?: (() => void) | undefined;
  /**
   * Becomes the accessible name of that button, in place of the name and status inside it.
   */
  openLabel?: string | undefined;
  phone?: string | undefined;
  onReassign?: (() => void) | undefined;
  canReassign?: boolean;
  onUnassign?: (() => void) | undefined;
  canUnassign?: boolean;
  /** Why he cannot be taken off. */
  unassignLockedReason?: string | undefined;
  /**
   * Matters only while no vehicle is known. Once there is one, its card takes the place of this
   * button.
   */
  onAssignVehicle?: (() => void) | undefined;
  canAssignVehicle?: boolean;
  /**
   * Enough by itself to bring up the row of actions, even without a number or other handlers.
   */
  favoriteAction?: ReactNode;
  onOpenVehicle?: (() => void) | undefined;
  vehicleOpenLabel?: string | undefined;
  /**
   * This and the loading flag go straight to the vehicle card and have no effect without a
   * vehicle.
   */
  vehicleComplianceState?: VehicleReadinessState | undefined;
  vehicleComplianceLoading?: boolean | undefined;
  /**
   * Comes last, below the actions and the reason for a lock.
   */
  footer?: ReactNode;
};

/** Who drives, how to reach him, and with which vehicle. */
export function DriverAssignmentCard({
  driver,
  onOpenDriver,
  openLabel,
  phone = "",
  onReassign,
  canReassign = false,
  onUnassign,
  canUnassign = false,
  unassignLockedReason,
  onAssignVehicle,
  canAssignVehicle = false,
  favoriteAction,
  onOpenVehicle,
  vehicleOpenLabel,
  vehicleComplianceState,
  vehicleComplianceLoading,
  footer,
}: DriverAssignmentCardProps) {
  const t = useTranslations("orderSheet.internal.assignment.card");
  const { name, photoUrl, statusTone, statusLabel, statusSuffix, vehicle } = driver;
  const picture = useRemotePicture(resolveAvatarImageUrl(photoUrl, 44));
  // A number of nothing but spaces becomes empty, which hides both the link and the call button.
  const number = phone.trim();
  // Keeps digits and plus signs only, so "+00 (12) 34-56" becomes "tel:+00123456". The visible
  // text is formatted separately from `number`.
  const callHref = `tel:${number.replace(/[^+\d]/g, "")}`;
  // The first plate that is not blank wins, the masked one before the others. With a masked plate
  // of " " and a licence plate of "AB 12" the result is "AB 12". It only helps to decide whether
  // there is a vehicle; the card gets the fields themselves.
  const plate = [vehicle?.maskedPlate, vehicle?.licensePlate, vehicle?.plate].map((text) => text?.trim()).find(Boolean);
  // A vehicle object alone is not enough: it needs a plate, a label, an id or a photo. One with
  // just a blank label counts as no vehicle and leads to the assign button or the note.
  const hasVehicle = Boolean(plate || vehicle?.label?.trim() || vehicle?.id || vehicle?.photoUrl);

  // Kept apart because either a button or a plain container is put around it below. It is made of
  // spans, as a button may hold no block elements.
  const identity = (
    <>
      <span className="relative shrink-0">
        <Avatar className="size-11 text-sm">
          <AvatarImage src={picture} />
          <AvatarFallback>{name ? initials(name) : <UserRound aria-hidden="true" className="size-5" />}</AvatarFallback>
        </Avatar>
        {statusTone && (
          <span
            aria-hidden="true"
            className={cn("absolute end-0 bottom-0 size-3 rounded-full border-2 border-white", dots[statusTone])}
          />
        )}
      </span>
      <span className="flex min-w-0 flex-col text-start">
        <span className="truncate font-semibold">{name || t("unknownDriver")}</span>
        {statusLabel && (
          <span className="text-trovela-grey text-xs">{[statusLabel, statusSuffix].filter(Boolean).join(" ")}</span>
        )}
      </span>
    </>
  );

  // The number appears twice with the same target, as a link under the name and as a button among
  // the actions. The reason for a lock needs `onUnassign` too, since without that button there is
  // nothing to explain.
  return (
    <div className="flex flex-col gap-3 text-sm">
      <div className="grid gap-4 sm:grid-cols-2">
        <div className="flex min-w-0 flex-col gap-2">
          {onOpenDriver ? (
            <button
              type="button"
              aria-label={openLabel}
              onClick={onOpenDriver}
              className="flex items-center gap-3 rounded-lg outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
            >
              {identity}
            </button>
          ) : (
            <div className="flex items-center gap-3">{identity}</div>
          )}
          {number && (
            <a
              href={callHref}
              className="flex items-center gap-1.5 text-trovela-grey tabular-nums hover:text-trovela-navy"
            >
              <Phone aria-hidden="true" className="size-3.5" />
              {formatPhoneNumber(number)}
            </a>
          )}
        </div>
        {hasVehicle && vehicle ? (
          <VehicleEntityCard
            vehicle={{ ...vehicle, licensePlate: vehicle.licensePlate || vehicle.plate, label: vehicle.label?.trim() }}
            onOpenDetail={onOpenVehicle}
            openLabel={vehicleOpenLabel}
            complianceState={vehicleComplianceState}
            complianceLoading={vehicleComplianceLoading}
          />
        ) : onAssignVehicle ? (
          <button
            type="button"
            disabled={!canAssignVehicle}
            onClick={onAssignVehicle}
            className="flex min-h-11 items-center justify-center gap-2 rounded-lg border border-trovela-creme-dark border-dashed font-medium outline-none enabled:hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50"
          >
            <Plus aria-hidden="true" className="size-4" />
            {t("vehicle.assignVehicle")}
          </button>
        ) : (
          <p className="flex items-center gap-2 text-trovela-grey">
            <Truck aria-hidden="true" className="size-4" />
            {t("vehicle.awaitingInfo")}
          </p>
        )}
      </div>
      {(number || onReassign || onUnassign || favoriteAction) && (
        <div className="flex flex-wrap gap-2">
          {number && (
            <a href={callHref} className={cn(buttonVariants({ variant: "outline", size: "chat" }))}>
              <Phone aria-hidden="true" />
              {t("call")}
            </a>
          )}
          {onReassign && (
            <Button variant="outline" size="chat" disabled={!canReassign} onClick={onReassign}>
              {t("reassign")}
            </Button>
          )}
          {onUnassign && (
            <Button
              variant="ghost"
              size="chat"
              className="text-destructive"
              disabled={!canUnassign}
              onClick={onUnassign}
            >
              {t("unassign")}
            </Button>
          )}
          {favoriteAction}
        </div>
      )}
      {onUnassign && unassignLockedReason && (
        <p className="flex items-center gap-2 text-trovela-grey">
          <Lock aria-hidden="true" className="size-4 shrink-0" />
          {unassignLockedReason}
        </p>
      )}
      {footer}
    </div>
  );
}
