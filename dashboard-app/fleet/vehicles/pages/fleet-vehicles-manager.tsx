/*
 * Renders the page that lists a fleet's vehicles, with its filters, its trailers and the dialogs
 * above it. Search and status form the filter for useFleetVehicles, whose pages are joined into
 * one table. Dialogs share a single overlay state, while the details drawer follows the "vehicle"
 * parameter of the address. The session gives the organization, and the member's roles decide
 * whether the list offers editing.
 */
import { SearchX, Truck } from "lucide-react";
import { useCallback, useState } from "react";
import { FreightProfileDrawer, TrailersSection } from "#app/fleet/freight";
import { useFleetSettings } from "#app/fleet/settings";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { useDashboardLocation, useDashboardRouter, useDebouncedValue, useSession } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { canManageFleetSettingsFromRoles, useActiveMemberRoles } from "#app/session";
import { FleetVehicleStatus, VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { ADMINISTRATION_SURFACE_CLASS, EmptyState, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { DeleteVehicleDialog } from "../components/delete-vehicle-dialog";
import { VehicleAdditionPolicyDialog } from "../components/vehicle-addition-policy-dialog";
import { VehicleBulkImportDialog } from "../components/vehicle-bulk-import-dialog";
import { VehiclesTable } from "../components/vehicles-table";
import { VehiclesToolbar } from "../components/vehicles-toolbar";
import { useFleetVehicles, useVehicleStatusChange } from "../data/use-fleet-vehicles";
import { VehicleDetailDrawer, VehicleEditorDialog } from "../overlays";
import { addableVehicleTypeIds } from "../rules/addition-policy";
import type { FleetVehicle } from "../rules/fleet-vehicle";
import type { KnownVehicle } from "../rules/shown-vehicle";
import { plateLabel, vehicleLabel } from "../rules/vehicle-label";

/**
 * Each "show more" asks for another page of this size: of 120 vehicles, 50 show, then 100, then
 * 120.
 */
const PAGE_SIZE = 50;
/**
 * How long typing must rest before the search reaches the filter, so that not each keystroke asks
 * for a new list.
 */
const SETTLED_MS = 250;
/**
 * Stands for "any status" in the filter, and is what clearing returns to.
 */
const { UNSPECIFIED } = FleetVehicleStatus;

/** What is open over the list. It keeps its vehicle while it closes. */
type Overlay = { kind: "edit" | "delete" | "freight" | "import" | "permissions"; vehicle: FleetVehicle | null };

/** The fleet's vehicles: found, added, changed, and whoever may add them. */
export function FleetVehiclesManager() {
  const t = useTranslations("fleetManagement.vehicles");
  const organizationId = useSession().data?.session.activeOrganizationId ?? null;
  const [search, setSearch] = useState("");
  const [status, setStatus] = useState(UNSPECIFIED);
  // The search waits, but a change of status takes effect at once.
  const filter = { search: useDebouncedValue(search, SETTLED_MS), status, pageSize: PAGE_SIZE };
  const list = useFleetVehicles(organizationId, filter);
  // biome-ignore lint/plugin: the vehicles show without the names of their types
  const { data: vehicleTypes = [] } = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL });
  const settings = useFleetSettings(organizationId);
  // Undefined until the settings are there. Until then the permissions button and its dialog are
  // left out, and the editor and the import get no limit on types.
  const additionPolicy = settings.data?.vehicleTypeAdditionPolicy;
  const mayEdit = canManageFleetSettingsFromRoles(useActiveMemberRoles().roles);
  const [overlay, setOverlay] = useState<Overlay | null>(null);
  // Kept apart from the overlay so that closing flips this alone and leaves kind and vehicle for
  // the dialog that is fading out.
  const [isOpen, setOpen] = useState(false);
  const { openId, openVehicle } = useOpenVehicle();

  // Replaces whatever was open, so one dialog shows at a time. Without a vehicle, "edit" opens the
  // editor for a new one.
  const show = useCallback((kind: Overlay["kind"], vehicle: FleetVehicle | null = null) => {
    setOverlay({ kind, vehicle });
    setOpen(true);
  }, []);
  const shows = (kind: Overlay["kind"]) => isOpen && overlay?.kind === kind;
  const close = () => setOpen(false);

  const vehicles = list.pages.flatMap((page) => page.vehicles);
  // Read from the first page, and 0 until that has arrived.
  const total = list.pages[0]?.totalCount ?? 0;
  // Looks at the typed text, not the delayed one, so the trailers disappear with the first letter.
  // Blanks alone don't count as a search.
  const isFiltered = search.trim() !== "" || status !== UNSPECIFIED;
  const clear = () => {
    setSearch("");
    setStatus(UNSPECIFIED);
  };

  const content = () => {
    // Comes before the check for an empty list, as a list that failed to load has no vehicles
    // either and would look like an empty fleet.
    if (hasFailedToLoad(list)) return <LoadFailure message={t("loadFailed")} onRetry={list.refetch} />;
    // A list still loading is empty too; it goes on to the table, which shows that it loads.
    if (!list.isPending && vehicles.length === 0) {
      // An empty result under a filter offers to clear it. An empty fleet offers to add a vehicle,
      // if the member may edit.
      return (
        <div className="rounded-xl bg-white">
          {isFiltered ? (
            <EmptyState
              icon={SearchX}
              title={t("noMatch.title")}
              description={t("noMatch.description")}
              action={
                <Button variant="outline" size="sm" onClick={clear}>
                  {t("clearFilters")}
                </Button>
              }
            />
          ) : (
            <EmptyState
              icon={Truck}
              title={t("empty.title")}
              description={t("empty.description")}
              action={
                mayEdit && (
                  <Button variant="outline" size="sm" onClick={() => show("edit")}>
                    {t("add")}
                  </Button>
                )
              }
            />
          )}
        </div>
      );
    }
    return (
      <>
        <VehiclesTable
          vehicles={vehicles}
          vehicleTypes={vehicleTypes}
          openId={openId}
          isLoading={list.isPending}
          mayEdit={mayEdit}
          onOpen={openVehicle}
          onFreight={(vehicle) => show("freight", vehicle)}
          onEdit={(vehicle) => show("edit", vehicle)}
          onDelete={(vehicle) => show("delete", vehicle)}
        />
        {list.hasNextPage && (
          <div className="flex items-center justify-center gap-3 text-sm text-trovela-grey">
            {t("shown", { shown: vehicles.length, total })}
            <Button
              variant="outline"
              size="chat"
              disabled={list.isFetchingNextPage}
              onClick={() => list.fetchNextPage()}
            >
              {list.isFetchingNextPage && <Spinner className="size-4" />}
              {t("showMore")}
            </Button>
          </div>
        )}
      </>
    );
  };

  // The no-break space holds the height of the description until the count is known. An open
  // vehicle that is not among the loaded ones, being filtered out or on a later page, is passed on
  // with its id alone, so a link to it still opens the drawer. The editor takes its vehicle only
  // from an "edit" overlay; otherwise one left over from another dialog would fill it.
  return (
    <div className={cn(ADMINISTRATION_SURFACE_CLASS, "parts-4")}>
      <VehiclesToolbar
        description={list.pages[0] ? t("count", { count: total }) : "\u00a0"}
        search={search}
        onSearch={setSearch}
        status={status}
        onStatusChange={setStatus}
        mayEdit={mayEdit}
        onPermissions={additionPolicy && (() => show("permissions"))}
        onImport={() => show("import")}
        onAdd={() => show("edit")}
      />
      {content()}
      {!isFiltered && <TrailersSection organizationId={organizationId} mayEdit={mayEdit} />}
      <OpenVehicle
        known={vehicles.find(({ id }) => id === openId) ?? (openId ? { id: openId } : null)}
        organizationId={organizationId}
        onClose={() => openVehicle(null)}
      />
      <VehicleEditorDialog
        open={shows("edit")}
        onOpenChange={close}
        organizationId={organizationId}
        allowedVehicleTypeIds={addableVehicleTypeIds(additionPolicy)}
        vehicle={overlay?.kind === "edit" ? overlay.vehicle : null}
        onSuccess={(saved) => toast.success(t("form.saved", { vehicle: vehicleLabel(saved) || t("unnamed") }))}
      />
      <FreightProfileDrawer
        open={shows("freight")}
        onClose={close}
        organizationId={organizationId}
        vehicle={
          overlay?.vehicle ? { id: overlay.vehicle.id, label: vehicleLabel(overlay.vehicle) || t("unnamed") } : null
        }
      />
      <DeleteVehicleDialog open={shows("delete")} vehicle={overlay?.vehicle ?? null} onClose={close} />
      <VehicleBulkImportDialog
        open={shows("import")}
        onOpenChange={close}
        organizationId={organizationId}
        allowedVehicleTypeIds={addableVehicleTypeIds(additionPolicy)}
        onCompleted={() => {}}
      />
      {additionPolicy && (
        <VehicleAdditionPolicyDialog
          open={shows("permissions")}
          onOpenChange={close}
          vehicleTypes={vehicleTypes}
          policy={additionPolicy}
          driverSelfManagementAllowed={settings.data?.allowDriverVehicleSelfManagement ?? false}
          isSaving={settings.isUpdatingVehicleTypeAdditionPolicy}
          onSave={(change) =>
            settings.updateVehicleTypeAdditionPolicy(change).catch((error: unknown) => {
              toast.error(t("permissionsFailed"));
              // Thrown again so that the promise given to the dialog still rejects; otherwise a
              // failed save would look like a success to it.
              throw error;
            })
          }
        />
      )}
    </div>
  );
}

/** The vehicle whose details are open. The address names it, so that the way back closes it. */
function useOpenVehicle() {
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  // A string compares by value, so openVehicle stays the same function for as long as the query
  // does.
  const query = searchParams.toString();
  const openVehicle = useCallback(
    (vehicle: Pick<FleetVehicle, "id"> | null) => {
      // Works on a copy and keeps the other parameters: "tab=a" with vehicle "v1" becomes
      // "tab=a&vehicle=v1".
      const next = new URLSearchParams(query);
      if (vehicle) next.set("vehicle", vehicle.id);
      else next.delete("vehicle");
      // Closing adds a step to the history as well, so going back after it opens the vehicle
      // again. The list keeps its scroll position.
      router.push(`${pathname}?${next}`, { scroll: false });
    },
    [pathname, query, router],
  );
  return { openId: searchParams.get("vehicle"), openVehicle };
}

type OpenVehicleProps = { known: KnownVehicle | null; organizationId: string | null; onClose: () => void };

/** The details of a vehicle over the list. */
function OpenVehicle({ known, organizationId, onClose }: OpenVehicleProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const change = useVehicleStatusChange();
  // It stays readable while its drawer closes.
  const [last, setLast] = useState(known);
  // Setting state while rendering makes React render again at once, before anything is painted.
  // Comparing ids spares that second pass when the list merely hands over a new object for the
  // same vehicle.
  if (known && known !== last && known.id !== last?.id) setLast(known);
  // The current vehicle wins, so fresh data shows while the drawer is open; the remembered one
  // steps in once known is null.
  const vehicle = known ?? last;
  const id = vehicle?.id;
  // Open depends on known alone, so the remembered vehicle can't hold the drawer open. Of the
  // drawer's own changes, only closing is passed on.
  return (
    <VehicleDetailDrawer
      open={known !== null}
      onOpenChange={(next) => next || onClose()}
      vehicle={vehicle}
      organizationId={organizationId}
      editable
      statusChanging={change.isPending}
      onStatusChange={(status) => {
        if (!id || !organizationId) return;
        // Taken before the request, so a late failure names the vehicle that was changed, even if
        // another is open by then. A vehicle known by its id alone has no plate, and the message
        // then calls it unnamed.
        const label = plateLabel({
          licensePlate: vehicle.licensePlate ?? "",
          licensePlateCountry: vehicle.licensePlateCountry ?? "",
        });
        change.mutate(
          { id, organizationId, status },
          { onError: () => toast.error(t("statusFailed", { vehicle: label || t("unnamed") })) },
        );
      }}
    />
  );
}
