/*
 * Shows one vehicle in a drawer that can open with what the caller already knows and fill in as
 * the fetched record arrives. Three lookups feed it side by side: the vehicle itself, its
 * operations detail, and names for its type and driver. The known and fetched vehicle together
 * decide between loading, ready and error, while the operations detail only feeds the readiness
 * badge and the sections below the header. The lookups are switched off while the drawer is
 * closed, except for the onboarding status, which has to be settled before operations are asked
 * for.
 */
import { Code } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { ArrowLeftRight, Car } from "lucide-react";
import { type ReactNode, useState } from "react";
import { fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { FleetVehicleComplianceBadge, useVehicleTypes } from "#app/fleet/vehicle-types";
import { hasFailedToLoad, useDashboardPlatform, useOnboardingStatus, useRemotePicture, useSession } from "#app/runtime";
import { fleetModuleEnabled } from "#app/session";
import { type FleetVehicleStatus, VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Badge, Button, Skeleton } from "#ui/foundation";
import { SafeImage } from "#ui/media";
import { DrawerCloseButton, DrawerErrorState, DrawerTitle, EntityDrawerShell } from "#ui/overlays";
import { useFleetVehicleOperationsDetail } from "../data/use-fleet-vehicle-operations";
import { useFleetVehicle } from "../data/use-fleet-vehicles";
import { type KnownVehicle, shownVehicle } from "../rules/shown-vehicle";
import { catalogueName, plateLabel } from "../rules/vehicle-label";
import { deriveFleetVehicleReadiness } from "../rules/vehicle-readiness";
import { VehicleActivity, VehicleEnergy, VehicleOverview, VehicleReadiness } from "./vehicle-detail-sections";
import { VehicleManagement } from "./vehicle-management";
import { useVehicleStatusLabel, vehicleStatusTone } from "./vehicle-status";

/**
 * The drawer is controlled: it holds no open state of its own and asks for closing through
 * onOpenChange(false).
 */
export type VehicleDetailDrawerProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What the caller knows already, at least the id. */
  vehicle: KnownVehicle | null;
  /**
   * Comes before the organization that the vehicle itself names; a blank one counts as missing.
   */
  organizationId?: string | null;
  /** Offers to choose another vehicle instead. */
  onAssignVehicle?: () => void;
  /** The caller looks after the fleet's vehicles. */
  editable?: boolean;
  /**
   * Reaches the status field only together with editable; without that the status stays plain
   * text.
   */
  onStatusChange?: (status: FleetVehicleStatus) => void;
  statusChanging?: boolean;
};

/** One vehicle: whether it can drive, what it is, and what happened to it. */
export function VehicleDetailDrawer({
  open,
  onOpenChange,
  vehicle: known,
  onAssignVehicle,
  editable = false,
  onStatusChange,
  statusChanging = false,
  ...props
}: VehicleDetailDrawerProps) {
  const t = useTranslations("vehicleDetail");
  const statusLabel = useVehicleStatusLabel();
  // Trimming comes before the fallback, so an id of mere spaces gives way to the vehicle's own
  // organization and, failing that, to null.
  const organizationId = props.organizationId?.trim() || known?.organizationId?.trim() || null;
  const vehicleId = known?.id?.trim() || null;

  // The id alone is enough to start here, so a caller with nothing but a link can still open the
  // drawer.
  const fetched = useFleetVehicle({ id: vehicleId, organizationId }, { enabled: open });
  const vehicle = shownVehicle(known, fetched.data);
  const { data: status, isPending: isStatusPending } = useOnboardingStatus();
  // Decides both what the operations query asks for and whether the management part lists damages.
  const fleetOperations = fleetModuleEnabled(status?.organizationEntitlements, "fleet_operations");
  // Waits for the onboarding status, because the flag above is worked out from its entitlements.
  // Started earlier, the query would run with a flag taken from undefined entitlements and might
  // have to run again.
  const operations = useFleetVehicleOperationsDetail(organizationId, vehicleId, {
    fleetOperations,
    enabled: open && !isStatusPending,
  });
  // Missing data goes in as null and a failed query as its own flag, so that the rule can tell
  // "not known yet" from "could not be had".
  const readiness = deriveFleetVehicleReadiness({
    eligibility: operations.data?.eligibility ?? null,
    compliance: operations.data?.compliance ?? null,
    failed: operations.error !== null,
  });
  const { data: types } = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL, enabled: open });
  // Stays undefined while the types load and when the vehicle's type is not among them.
  const typeName = types?.find(({ id }) => id === vehicle?.vehicleTypeId)?.name;
  const driverName = useDriverName(organizationId, vehicle?.assignedDriverId, open);
  const { capabilities } = useDashboardPlatform();
  const userId = useSession().data?.user.id ?? null;

  // An id alone, from an old link for example, is nothing to show once its vehicle cannot be had.
  const isBare = !known?.licensePlate && !known?.modelName && !known?.label;
  // Two checks, because a query can count as failed to load by the shared rule without isError
  // being set.
  const hasFailed = fetched.isError || hasFailedToLoad(fetched);
  const hasNothing = !vehicle || (isBare && hasFailed);
  // Whatever can be shown wins over a failed fetch. A caller that knows a licence plate keeps the
  // drawer ready when the fetch fails, as long as there is a vehicle to show, while an id alone
  // turns to error. Without a vehicle, a fetch that has ended means error and one still under way
  // means loading.
  const state = !hasNothing ? "ready" : hasFailed || fetched.isFetched ? "error" : "loading";
  // Only matters in the error state. Getting there without a failure means that the fetch ended
  // and brought no vehicle, which is told the same way as a NotFound answer; other failures get
  // the general error variant.
  const isGone = !hasFailed || fetched.error?.code === Code.NotFound;
  const close = () => onOpenChange(false);
  // Built once because the finished drawer and its skeleton both carry it as their footer.
  const closeButton = (
    <Button variant="secondary" size="chat" className="h-10" onClick={close}>
      {t("actions.close")}
    </Button>
  );
  // The first text that is not empty wins: the vehicle's label, then the plate put together with
  // its country, then the masked plate. The header has its own wording for when all three are
  // missing.
  const plate =
    vehicle?.label ||
    plateLabel({
      licensePlate: vehicle?.licensePlate ?? "",
      licensePlateCountry: vehicle?.licensePlateCountry ?? "",
    }) ||
    vehicle?.maskedPlate;
  const model = catalogueName({ brandName: vehicle?.brandName ?? "", modelName: vehicle?.modelName ?? "" });
  // Readiness and activity read the same operations answer, so they leave their loading state
  // together.
  const readinessProps = { operations: operations.data, isLoading: operations.isLoading };

  return (
    <EntityDrawerShell
      open={open}
      onOpenChange={onOpenChange}
      state={open ? state : "loading"}
      width={editable ? "lg" : "md"}
      liveMessage={useAnnouncement(open, state, vehicleId)}
      header={
        <div className="flex items-center gap-4">
          <DrawerCloseButton />
          <VehiclePicture
            url={vehicle?.photoUrl?.trim() || vehicle?.secondaryPhotoUrl?.trim()}
            alt={model || plate || t("fallbackAlt")}
          />
          <div className="flex min-w-0 flex-col gap-1">
            <DrawerTitle className="text-trovela-navy text-xl">{plate || t("plateMissing")}</DrawerTitle>
            <p className="text-sm text-trovela-grey">{model || t("modelUnknown")}</p>
            <div className="flex flex-wrap gap-1.5">
              {vehicle?.status ? (
                <Badge variant={vehicleStatusTone(vehicle.status)}>{statusLabel(vehicle.status)}</Badge>
              ) : null}
              <FleetVehicleComplianceBadge state={readiness.state} loading={operations.isLoading} />
            </div>
          </div>
        </div>
      }
      actions={
        vehicle && onAssignVehicle ? (
          <Button
            variant="outline"
            size="chat"
            onClick={() => {
              // Closing is asked for before the caller's choice begins, so that whatever the
              // caller opens next comes after this drawer was told to go.
              close();
              onAssignVehicle();
            }}
          >
            <ArrowLeftRight aria-hidden="true" />
            {t("actions.changeVehicle")}
          </Button>
        ) : undefined
      }
      footer={closeButton}
      skeleton={<DetailSkeleton title={t("loading.label")} footer={closeButton} />}
      errorContent={
        <DrawerErrorState variant={isGone ? "notFound" : "error"} onRetry={() => fetched.refetch()} onClose={close} />
      }
    >
      {vehicle && (
        <>
          <VehicleOverview vehicle={vehicle} typeName={typeName} driverName={driverName} />
          <VehicleReadiness
            {...readinessProps}
            state={readiness.state}
            status={vehicle.status}
            onStatusChange={editable ? onStatusChange : undefined}
            statusChanging={statusChanging}
            label={plate || model}
          />
          <VehicleEnergy vehicle={vehicle} />
          <VehicleActivity {...readinessProps} />
          {editable && organizationId && vehicleId && operations.data && (
            <VehicleManagement
              key={vehicleId}
              organizationId={organizationId}
              vehicleId={vehicleId}
              userId={userId}
              operations={operations.data}
              hasDamages={fleetOperations}
              remoteFilesSupported={capabilities.presignedFileTransfers}
            />
          )}
        </>
      )}
    </EntityDrawerShell>
  );
}

/**
 * Finds a driver's name in the list of the whole fleet. Without a driver id the result is
 * undefined; with one there is always a text, since a list still loading, an unknown id and a
 * blank name all end in the fallback wording.
 */
function useDriverName(organizationId: string | null, driverId: string | null | undefined, enabled: boolean) {
  const t = useTranslations("vehicleDetail.fields");
  const id = driverId?.trim();
  // Nothing is asked for unless the drawer is open and both the organization and the driver are
  // known. The enabled value has to follow the spread options, or one set there would replace it.
  const { data: drivers } = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    enabled: enabled && Boolean(organizationId && id),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  return id ? drivers?.find((driver) => driver.id === id)?.name.trim() || t("assignedDriverFallback") : undefined;
}

/** What is told to those who cannot see the drawer: each vehicle is announced once for each opening. */
function useAnnouncement(open: boolean, state: "loading" | "ready" | "error", vehicleId: string | null): string {
  const t = useTranslations("vehicleDetail.loading");
  const [announced, setAnnounced] = useState<{ id: string | null; message: string } | null>(null);
  // Forgetting the announcement on closing lets the same vehicle be announced at the next opening.
  // The inner check is needed because state is set while rendering, and doing so without a
  // condition would never settle.
  if (!open) {
    if (announced) setAnnounced(null);
    return "";
  }
  // Loading is not recorded, so the ready message can still follow for the same vehicle.
  if (state === "loading") return t("label");
  // Setting state here makes React render again at once, and in that second pass the ids match and
  // the message is returned. An error is recorded with an empty message.
  if (announced?.id !== vehicleId || !announced) {
    setAnnounced({ id: vehicleId, message: state === "ready" ? t("ready") : "" });
  }
  return announced?.message ?? "";
}

/**
 * The choice between image and icon hangs on the given url, not on the resolved picture, so the
 * car icon does not stand in while an existing photo is being resolved. The image size of 80 by 64
 * matches the w-20 and h-16 frame.
 */
function VehiclePicture({ url, alt }: { url: string | null | undefined; alt: string }) {
  const picture = useRemotePicture(url);
  return (
    <span className="flex h-16 w-20 shrink-0 items-center justify-center overflow-hidden rounded-lg bg-trovela-surface">
      {url ? (
        <SafeImage src={picture} alt={alt} width={80} height={64} className="size-full object-cover" />
      ) : (
        <Car aria-hidden="true" className="size-8 text-trovela-grey-muted" />
      )}
    </span>
  );
}

/**
 * Turns the pair counts into index lists that serve as React keys, so 4 becomes 0, 1, 2, 3. In the
 * grid of two columns, four pairs fill two rows and three pairs leave the last cell empty.
 */
const PLACEHOLDERS = [4, 3, 3].map((pairs, section) => ({
  section,
  pairs: Array.from({ length: pairs }, (_, pair) => pair),
}));

/**
 * Stands in for the whole drawer, header and footer included. The hidden title gives it a name for
 * screen readers while there is no plate to show.
 */
function DetailSkeleton({ title, footer }: { title: string; footer: ReactNode }) {
  return (
    <div className="flex h-full flex-col">
      <DrawerTitle className="sr-only">{title}</DrawerTitle>
      <div className="flex items-center gap-4 border-trovela-creme border-b px-6 py-5">
        <Skeleton className="h-16 w-20" />
        <div className="flex flex-col gap-2">
          <Skeleton className="h-5 w-32" />
          <Skeleton className="h-4 w-44" />
        </div>
      </div>
      <div className="flex-1">
        {PLACEHOLDERS.map(({ section, pairs }) => (
          <div key={section} className="grid grid-cols-2 gap-4 border-trovela-creme border-b px-6 py-5">
            {pairs.map((pair) => (
              <div key={pair} className="flex flex-col gap-2">
                <Skeleton className="h-3 w-20" />
                <Skeleton className="h-4 w-28" />
              </div>
            ))}
          </div>
        ))}
      </div>
      <div className="border-trovela-creme border-t px-6 py-4">{footer}</div>
    </div>
  );
}
