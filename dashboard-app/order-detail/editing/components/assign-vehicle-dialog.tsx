/*
 * Lets a dispatcher pick a vehicle for an order and sends the assignment. The dialog is a shell
 * around the choice, which reads a first page of vehicles, searches further where needed, and
 * narrows the list to the driver's own if a driver is given. Readiness then decides which rows can
 * be pressed. Submitting sends the order's etag along with the new assignment; success closes the
 * dialog, while a failure leaves it open with a toast.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { Truck } from "lucide-react";
import { useState } from "react";
import { assignmentVehicleBlock } from "#app/fleet/vehicle-types";
import {
  type FleetVehicle,
  fleetVehicleSearch,
  useFleetVehicleReadinessMap,
  useFleetVehicles,
} from "#app/fleet/vehicles";
import { orderRefusalReason } from "#app/orders";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useListSearch } from "#app/runtime/reading";
import { useUnsavedChanges } from "#app/runtime/records";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogTitle } from "#ui/overlays";
import { SearchField } from "#ui/tables";
import { toast } from "#ui/toast";
import { orderClient, useOrderChange } from "../data/use-order-change";
import { assignmentWithVehicle, isSelectableVehicle, vehicleModel, vehiclePlate } from "../rules/vehicle-assignment";

const MAX_VEHICLES = 100;

/**
 * Both ids are optional and both are passed on when vehicles are matched to the driver. With
 * neither, the dialog uses its general description unless a name is given.
 */
type AssignedDriver = {
  /** As a member of the fleet. */
  driverId?: string | undefined;
  driverUserId?: string | undefined;
  driverName?: string | undefined;
};

type AssignVehicleDialogProps = AssignedDriver & {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  order: Order | null;
  onSuccess?: (() => void) | undefined;
};

/** Says with which of the fleet's vehicles an order is driven. */
export function AssignVehicleDialog({ open, onOpenChange, order, ...choice }: AssignVehicleDialogProps) {
  const t = useTranslations("fleetDispatch.assignVehicle");
  const { driverName } = choice;
  // Without an order nothing is drawn. With one, the choice is mounted only while the dialog is
  // open, so search, selection and the wish to see all vehicles start afresh at each opening.
  if (!order) return null;
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-w-md">
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>
          {driverName ? t("descriptionForDriver", { name: driverName }) : t("description")}
        </DialogDescription>
        {open && <VehicleChoice {...choice} order={order} onClose={() => onOpenChange(false)} />}
      </DialogContent>
    </Dialog>
  );
}

/**
 * The etag tells the server which state of the order the choice was based on.
 */
type VehicleRequest = { id: string; etag: string; assignment: ReturnType<typeof assignmentWithVehicle> };

type VehicleChoiceProps = AssignedDriver & { order: Order; onSuccess?: (() => void) | undefined; onClose: () => void };

function VehicleChoice({ order, driverId, driverUserId, onSuccess, onClose }: VehicleChoiceProps) {
  const t = useTranslations("fleetDispatch.assignVehicle");
  const tToast = useTranslations("fleetDispatch.toast");
  const tEditing = useTranslations("orderEditing");
  const tStatus = useTranslations("vehicleEntity.status");
  const [search, setSearch] = useState("");
  // Kept as the whole vehicle, not as an id. A later search may take its row out of the list, and
  // the submit button must still be able to name its plate.
  const [selected, setSelected] = useState<FleetVehicle>();
  const [showsAll, setShowsAll] = useState(false);
  // biome-ignore lint/plugin: what is typed is sought further
  const list = useFleetVehicles(order.organizationId, { pageSize: MAX_VEHICLES });
  const firstPage = list.pages[0];
  // Once all vehicles are asked for, no driver ids are handed on, which lifts the limit to the
  // driver's own.
  const driverIds = showsAll ? [] : [driverId, driverUserId];
  // Leaves the search text out, so a word that doesn't match the driver's vehicle is no reason to
  // count it as missing.
  const isOwn = (vehicle: FleetVehicle) => isSelectableVehicle(vehicle, { search: "", driverIds });
  const found = useListSearch({
    listed: firstPage?.vehicles,
    hasMore: Boolean(firstPage?.nextPageToken),
    text: search,
    // Inactive vehicles are left out altogether. Those blocked for another reason stay in the
    // list, disabled and with their status, so that one can see why they can't be chosen.
    fits: (vehicle) =>
      vehicle.status !== FleetVehicleStatus.INACTIVE && isSelectableVehicle(vehicle, { search, driverIds }),
    // Vehicles past the first page are reached through this query. It is wanted as soon as there
    // is text or a driver id.
    further: (text) => fleetVehicleSearch(order.organizationId, text),
    // The driver's own may stand anywhere in the list.
    isWanted: search.trim() !== "" || driverIds.some(Boolean),
  });
  // Readiness is asked for everything read so far, not just for the rows that fit, because
  // `hasOwn` also judges vehicles which the search has hidden.
  const known = [...(firstPage?.vehicles ?? []), ...(found.data ?? [])];
  const readiness = useFleetVehicleReadinessMap(
    order.organizationId,
    known.map(({ id }) => id),
  );
  // Null means that nothing stands in the way; otherwise the value is the key of the status shown
  // in the row.
  const blockOf = (vehicle: FleetVehicle) => assignmentVehicleBlock(vehicle, readiness);
  const { mutate, isPending } = useOrderChange(order.id, {
    send: (request: VehicleRequest) => orderClient.assignInternalOrder(request),
    // The change has taken hold once the order names the vehicle that was requested.
    isMade: (now, { assignment }) => now.assignment?.fleetVehicleId === assignment.fleetVehicleId,
  });
  // A choice is soon made again.
  useUnsavedChanges(false, isPending);
  // A blocked vehicle doesn't count. If the driver's one vehicle is blocked, this is false and the
  // button for all vehicles appears, although that vehicle is still listed.
  const hasOwn = known.some((vehicle) => isOwn(vehicle) && blockOf(vehicle) === null);

  function assign(): void {
    // Repeats the condition of the submit button and also narrows `selected` to a vehicle for the
    // lines below.
    if (!selected || isPending) return;
    const etag = order.etag.trim();
    // An order without an etag, or with blanks alone, is treated as out of date. No request is
    // sent, and the dialog stays open.
    if (!etag) {
      toast.error(tToast("staleOrder"));
      return;
    }
    const assignment = assignmentWithVehicle(order, { driverId, driverUserId }, selected.id);
    mutate(
      { id: order.id, etag, assignment },
      {
        // The dialog is closed before the caller hears of the success.
        onSuccess() {
          onClose();
          onSuccess?.();
        },
        onError(error) {
          // The stale case is tested first in the toast: an aborted call says that the order is
          // out of date, whatever its reason. After that, a booking conflict gets its own words
          // and the rest share a general message. The selection is kept, so another vehicle can be
          // tried right away.
          const isTaken = orderRefusalReason(error) === "vehicle_booking_conflict";
          const isStale = ConnectError.from(error).code === Code.Aborted;
          toast.error(isStale ? tToast("staleOrder") : tEditing(isTaken ? "vehicleConflict" : "vehicleFailed"));
        },
      },
    );
  }

  const describe = (vehicle: FleetVehicle) => {
    const block = blockOf(vehicle);
    return joinFacts([vehicleModel(vehicle), block && tStatus(block)]);
  };
  const hasFailed = hasFailedToLoad(list) || found.hasFailed;
  // The first case that fits wins: an error hides rows that were already read, then missing data
  // means loading, and an empty result has its own text. With two vehicles found the last test
  // gives false, and the list is drawn.
  const message = hasFailed ? "error" : !found.data ? "loading" : found.data.length === 0 && "empty";
  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={(event) => {
        // Keeps the browser from sending the form itself and loading the page anew.
        event.preventDefault();
        assign();
      }}
    >
      <SearchField label={t("searchVehicles")} value={search} onChange={setSearch} />
      <div className="thin-scrollbar max-h-75 overflow-y-auto">
        {message ? (
          <p role="status" className="py-6 text-center text-sm text-trovela-grey">
            {t(message)}
          </p>
        ) : (
          <ul className="flex flex-col gap-1">
            {found.data?.map((vehicle) => (
              <li key={vehicle.id}>
                <button
                  type="button"
                  disabled={Boolean(blockOf(vehicle))}
                  aria-pressed={vehicle.id === selected?.id}
                  onClick={() => setSelected(vehicle)}
                  className={cn(
                    "flex min-h-12 w-full items-center gap-3 rounded-lg border px-3 py-2 text-start text-sm outline-none",
                    "focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50",
                    vehicle.id === selected?.id
                      ? "border-trovela-navy bg-trovela-surface"
                      : "border-transparent enabled:hover:bg-trovela-surface",
                  )}
                >
                  <Truck aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
                  <span className="min-w-0">
                    <span className="block truncate font-semibold tabular-nums">{vehiclePlate(vehicle)}</span>
                    <span className="block truncate text-trovela-grey text-xs">{describe(vehicle)}</span>
                  </span>
                </button>
              </li>
            ))}
          </ul>
        )}
      </div>
      {found.data && known.length > 0 && !hasOwn && !showsAll && (
        <Button type="button" variant="outline" size="chat" className="self-center" onClick={() => setShowsAll(true)}>
          {tEditing("allVehicles")}
        </Button>
      )}
      <DialogFooter>
        <Button type="button" variant="secondary" size="sm" disabled={isPending} onClick={onClose}>
          {t("cancel")}
        </Button>
        <Button type="submit" size="sm" disabled={isPending || !selected}>
          {isPending ? t("assigning") : selected ? t("confirm", { plate: vehiclePlate(selected) }) : t("confirmEmpty")}
        </Button>
      </DialogFooter>
    </form>
  );
}
