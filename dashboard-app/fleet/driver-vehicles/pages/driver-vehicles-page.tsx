/*
 * Shows a driver his vehicles and, where self-management is enabled, lets him add, edit,
 * photograph and delete them. Rows, header and drawer all draw on one query, while the page's
 * state holds what is open and for which vehicle. `edit` leads into the drawer for a new vehicle,
 * an existing one or its photo. While the open vehicle awaits a photo from the phone, the query
 * polls, and the drawer gets the newest copy from each answer. Deleting passes through a
 * confirmation dialog first.
 */
import { Plus, Truck } from "lucide-react";
import { useMemo, useState } from "react";
import { VehicleEditorDrawer } from "#app/fleet/vehicle-form";
import { toVehicleTypeCards, useVehicleTypes } from "#app/fleet/vehicle-types";
import type { FleetVehicle } from "#app/fleet/vehicles";
import { buildVehiclePhotoLink, hasFailedToLoad, useSession } from "#app/runtime";
import { PhotoFromPhone } from "#app/session/phone-photo";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { ConfirmDialog, nextFocusRef } from "#ui/overlays";
import { EmptyState, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { DriverVehicleRow } from "../components/driver-vehicle-row";
import {
  useDeleteDriverVehicle,
  useDriverVehicles,
  useSaveDriverVehicle,
  useSetDefaultDriverVehicle,
} from "../data/use-driver-vehicles";

/** The vehicles that a driver brings along. He changes them himself where his fleet lets him. */
export function DriverVehiclesPage() {
  const t = useTranslations("driverVehicles");
  const tForm = useTranslations("fleetManagement.vehicles.form");
  const locale = useLocale();
  const session = useSession().data;
  const organizationId = session?.session.activeOrganizationId ?? null;
  const [isEditing, setEditing] = useState(false);
  // Undefined while a vehicle is being added. It keeps its value when the drawer closes, so it
  // means something only together with `isEditing`.
  const [editedId, setEditedId] = useState<string>();
  // True while a vehicle that already has a photo waits for another one. The old `photoUrl` would
  // otherwise end the polling too early.
  const [isRetaking, setRetaking] = useState(false);
  const [isPhotoNext, setPhotoNext] = useState(false);
  // Kept whole, because the dialog needs the plate and the removal needs the vehicle's
  // organization. Null means that the dialog is closed.
  const [deleted, setDeleted] = useState<FleetVehicle | null>(null);

  // Polling needs an open drawer, the edited vehicle in the list, and either no photo or a retake.
  // A vehicle still being added has no id, so nothing is found and nothing polled. Once a first
  // photo arrives, `photoUrl` is set, `isRetaking` is false, and the polling stops.
  const query = useDriverVehicles(organizationId, (vehicles) => {
    const photographed = isEditing && vehicles.find(({ id }) => id === editedId);
    return photographed ? isRetaking || !photographed.photoUrl : false;
  });

  const { data } = query;
  const types = useVehicleTypes();
  // The fallback array is made inside the callback; as a dependency, a new array on each render
  // would defeat the memo.
  const cards = useMemo(() => toVehicleTypeCards(types.data ?? [], locale), [types.data, locale]);
  // One hook serves adding and editing: an undefined `editedId` makes it create. The shown
  // vehicles let it tell a new one from those that were there before.
  const save = useSaveDriverVehicle(data?.vehicles, editedId);
  const remove = useDeleteDriverVehicle();
  const setDefault = useSetDefaultDriverVehicle();

  const vehicles = data?.vehicles ?? [];
  // Looked up on each render instead of being stored, so a photo found by polling reaches the open
  // drawer. It is null for a new vehicle, and also while a vehicle just added has not yet reached
  // the list.
  const edited = vehicles.find(({ id }) => id === editedId) ?? null;
  // False until the list is there. With a limit of 3, three vehicles already count as full and
  // disable the add button.
  const isFull = data !== undefined && vehicles.length >= data.vehicleLimit;
  const edit = (id: string | undefined, isForPhoto = false) => {
    setEditedId(id);
    setPhotoNext(isForPhoto);
    // Ends a retake begun on another vehicle, which would otherwise keep the polling on for this
    // one.
    setRetaking(false);
    setEditing(true);
  };
  // Makes the callbacks for a single `mutate` call. The keys take their type from `t` itself, so
  // they follow whatever keys it accepts.
  const write = (message: Parameters<typeof t>[0], failure: Parameters<typeof t>[0]) => ({
    onSuccess: () => toast.success(t(message)),
    onError: () => toast.error(t(failure)),
  });

  const list = () => {
    // Asked before `data`, since a failed first load has no data either and would otherwise go on
    // showing the skeleton.
    if (hasFailedToLoad(query)) {
      return <LoadFailure message={t("loadFailed")} onRetry={query.refetch} />;
    }
    if (!data) {
      return (
        <div role="status" aria-label={t("loading")} className="flex flex-col gap-4 p-5">
          <Skeleton className="h-24" />
          <Skeleton className="h-24" />
        </div>
      );
    }
    // Must follow the check of `data`: `vehicles` is an empty array during loading too, and the
    // driver would be told that he has none.
    if (vehicles.length === 0) return <EmptyState icon={Truck} title={t("title")} description={t("empty")} />;
    return (
      <ul ref={nextFocusRef}>
        {vehicles.map((vehicle) => {
          const { id } = vehicle;
          // The list is queried only for an organization, so the empty string is there for the
          // type.
          const target = { id, organizationId: organizationId ?? "" };
          return (
            <DriverVehicleRow
              key={id}
              vehicle={vehicle}
              type={cards.find((card) => card.id === vehicle.vehicleTypeId)}
              isDefault={id === data.defaultVehicleId}
              isSettingDefault={setDefault.isPending && setDefault.variables.id === id}
              isDeleting={remove.isPending && remove.variables.id === id}
              actions={
                data.selfManagementEnabled
                  ? {
                      onEdit: () => edit(id),
                      // Opens the same drawer as editing, with the photo marked as the next step.
                      onPhoto: () => edit(id, true),
                      onSetDefault: () =>
                        setDefault.mutate(target, write("toast.defaultUpdated", "toast.defaultFailed")),
                      // Only opens the dialog; the removal starts when the driver confirms.
                      onDelete: () => setDeleted(vehicle),
                    }
                  : undefined
              }
            />
          );
        })}
      </ul>
    );
  };

  // Drawer and dialog are rendered throughout and opened by state. The photo part needs a saved
  // vehicle, because its link carries the vehicle's id; until then a hint takes its place. Its key
  // is that id, so its inner state starts anew for each vehicle.
  return (
    <div className="mx-auto flex w-full max-w-190 flex-col gap-4 px-[calc(1rem-var(--frame-side,0px))] py-4 lg:p-6">
      <header className="flex flex-wrap items-center justify-between gap-4">
        <div>
          <h1 className="font-semibold text-2xl">{t("title")}</h1>
          {data && (
            <p className="text-sm text-trovela-grey">
              {t("count", { count: vehicles.length, limit: data.vehicleLimit })}
            </p>
          )}
        </div>
        {data?.selfManagementEnabled && (
          <Button size="chat" className="h-10" disabled={isFull} onClick={() => edit(undefined)}>
            <Plus aria-hidden="true" />
            {t("add")}
          </Button>
        )}
      </header>
      {data && !data.selfManagementEnabled && (
        <p className="text-sm text-trovela-grey">{t("selfManagementDisabled")}</p>
      )}
      {data?.selfManagementEnabled && isFull && <p className="text-sm text-trovela-grey">{t("limitReached")}</p>}
      <section className="overflow-hidden rounded-xl bg-white">{list()}</section>

      <VehicleEditorDrawer
        open={isEditing}
        onOpenChange={setEditing}
        vehicle={edited}
        vehicleTypes={types.data ?? []}
        vehicleTypesLoading={types.isLoading}
        emptyTypesText={hasFailedToLoad(types) ? tForm("typesFailed") : t("noTypes")}
        catalogEnabled={Boolean(organizationId)}
        proposalOrganizationId={organizationId}
        loadFields={false}
        submitting={save.isPending}
        disabled={!organizationId}
        photos={
          edited && organizationId ? (
            <PhotoFromPhone
              key={edited.id}
              photoUrl={edited.photoUrl}
              link={buildVehiclePhotoLink({ userId: session?.user.id ?? "", vehicleId: edited.id })}
              copy={{
                title: t("photos.codeTitle"),
                body: t("photos.codeBody"),
                noApp: t("photos.noApp"),
                waiting: t("photos.waiting"),
                openInApp: t("photos.openInApp"),
                cancel: t("photos.cancel"),
                retake: t("photos.retake"),
              }}
              isNext={isPhotoNext}
              isRetaking={isRetaking}
              onRetakingChange={setRetaking}
              onArrival={() => toast.success(t("photos.updated"))}
            />
          ) : (
            <p className="text-sm text-trovela-grey">{t("photos.afterSave")}</p>
          )
        }
        onSubmit={(values, changes) =>
          save.mutate(
            { organizationId: organizationId ?? "", values, changes },
            {
              // `editedId` is the value from the render that submitted the form, so it still tells
              // an added vehicle from an updated one. After adding, `edit` stores the new id, and
              // submitting again updates that vehicle instead of creating a second.
              onSuccess: ({ id }) => {
                toast.success(t(editedId ? "toast.updated" : "toast.added"));
                // A new vehicle stays open, so that its photo can be taken.
                if (editedId) setEditing(false);
                else edit(id, true);
              },
              // Leaves `isEditing` alone, so the drawer stays open and the driver can submit
              // again.
              onError: () => toast.error(t(editedId ? "toast.updateFailed" : "toast.addFailed")),
            },
          )
        }
      />
      <ConfirmDialog
        open={deleted !== null}
        title={t("deleteQuestion", { plate: deleted?.licensePlate ?? "" })}
        cancelLabel={tForm("cancel")}
        confirmLabel={t("delete")}
        onConfirm={() => {
          if (!deleted) return;
          // The organization is the vehicle's own here and shadows the page's, which may be null.
          const { id, organizationId } = deleted;
          remove.mutate({ id, organizationId }, write("toast.removed", "toast.removeFailed"));
          // Closes the dialog without waiting for the answer. The row shows the progress
          // meanwhile, through `remove.variables`.
          setDeleted(null);
        }}
        onClose={() => setDeleted(null)}
      />
    </div>
  );
}
