/*
 * Adds a vehicle or edits one in a drawer form, with the driver and status held beside the form's
 * own fields. An outer component counts the openings and uses the count as a key, so each opening
 * mounts a fresh editor. That editor keeps the vehicle as it was at the start and measures changes
 * against it. Saving goes through one change hook, which gets a way to send and a way to look up
 * whether an unanswered save arrived after all. A new vehicle stays in the editor once saved, so
 * its photo can follow and the next save is an update.
 */
import { useQuery as useCallQuery } from "@connectrpc/connect-query";
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { DriverCombobox, fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { equipmentOver, VehicleEditorDrawer, VehicleFormField, type VehicleFormOutput } from "#app/fleet/vehicle-form";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { paymentsTransport, QUERY_STALE_TIMES, refusalText, refusedFor, WordedError } from "#app/runtime";
import { shows } from "#app/runtime/changes";
import { hasFailedToLoad } from "#app/runtime/queries";
import { normalizePlateCountry } from "#sdk/forms";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import { FleetVehicleStatus, VehicleTypeAudience } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { toast } from "#ui/toast";
import {
  assignDriverToFleetVehicle,
  createFleetVehicle,
  findFleetVehicles,
  readFleetVehicle,
  unassignDriverFromFleetVehicle,
  updateFleetVehicle,
} from "../data/fleet-vehicle-client";
import { useVehicleChange } from "../data/use-fleet-vehicles";
import type { FleetVehicle } from "../rules/fleet-vehicle";
import { VehiclePhotoSlot } from "./vehicle-photo-slot";
import { useVehicleStatusLabel } from "./vehicle-status";

/** The choice that leaves the status as it is. */
const NO_CHANGE = "__trovela_none__";

/**
 * Asked in two places, so that a taken plate is told at its field and not in a toast as well.
 */
const isPlateConflict = (error: unknown) => Boolean(refusedFor(error, "LICENSE_PLATE_TAKEN"));

/**
 * The vehicle is read into state when the editor mounts, so a changed vehicle prop does not
 * disturb a form that is already open.
 */
export type VehicleEditorDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /**
   * While this is null the form is disabled and the drivers are not loaded.
   */
  organizationId: string | null;
  /** The types that the fleet may add; all of them when left out. */
  allowedVehicleTypeIds?: readonly string[] | undefined;
  defaultVehicleTypeId?: string;
  /** What is edited; nothing for a new vehicle. */
  vehicle?: FleetVehicle | null;
  /**
   * Called after each successful save, so a vehicle that is added and then changed in the same
   * opening reports twice.
   */
  onSuccess?: (vehicle: FleetVehicle) => void;
};

/** Adds a vehicle to the fleet or changes one, with its driver, its status and its photo. */
export function VehicleEditorDialog(props: VehicleEditorDialogProps) {
  const { open } = props;
  // Remembers the last rendered value so that a change of open can be noticed during rendering.
  const [wasOpen, setWasOpen] = useState(open);
  const [opening, setOpening] = useState(0);
  // Going from closed to open raises the count from 0 to 1, closing leaves it at 1, and the next
  // opening makes it 2. The comparison also ends the extra render, since both values are equal by
  // then.
  if (open !== wasOpen) {
    setWasOpen(open);
    // Every opening begins anew; while it closes, all stays as it is.
    if (open) setOpening(opening + 1);
  }
  // A new key makes React drop the old editor with its driver, status and save error, and mount a
  // new one.
  return <VehicleEditor key={opening} {...props} />;
}

/**
 * Holds everything that belongs to one opening. The prop tells how the opening began, while the
 * vehicle in state tells what is being edited now; the two differ once a new vehicle has been
 * saved.
 */
function VehicleEditor({
  open,
  onOpenChange,
  organizationId,
  allowedVehicleTypeIds,
  defaultVehicleTypeId,
  vehicle: given = null,
  onSuccess,
}: VehicleEditorDialogProps) {
  const t = useTranslations("fleetManagement.vehicles");
  const tBoard = useTranslations("dispatchBoard");
  const statusLabel = useVehicleStatusLabel();
  // As the form found it: what has changed since then, here or there, is told by this one.
  const [vehicle, setVehicle] = useState(given);
  // Driver and status are kept as text for the form controls, with an empty text for no choice.
  const [driverId, setDriverId] = useState(given?.assignedDriverId ?? "");
  const [status, setStatus] = useState(given?.status ? String(given.status) : "");

  // The list counts as fresh for 30 seconds, so opening the editor again shortly afterwards does
  // not load it anew.
  const drivers = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    enabled: open && Boolean(organizationId),
    select: selectFleetDrivers,
    staleTime: 30_000,
    meta: { silent: true },
  });
  // Only types for the fleet's own use are asked for, the same audience that the detail drawer
  // uses to name a type.
  const types = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL, enabled: open });
  // The vehicle's own type stays on offer even when it is no longer allowed, or the form could not
  // show what is selected. An empty list of allowed types therefore leaves just that one.
  const offered = (types.data ?? []).filter(
    ({ id }) => !allowedVehicleTypeIds || allowedVehicleTypeIds.includes(id) || id === vehicle?.vehicleTypeId,
  );
  // New plates are usually from where the company is registered.
  const company = useCallQuery(
    OnboardingService.method.getBusinessProfile,
    { organizationId: organizationId ?? "" },
    {
      transport: paymentsTransport,
      enabled: open && !given && Boolean(organizationId),
      staleTime: QUERY_STALE_TIMES.DYNAMIC,
      meta: { silent: true },
    },
  );
  // The address counts only when the profile is marked as saved.
  const { saved: isCompanySaved, profile } = company.data?.businessProfile ?? {};
  // Until the profile has loaded, and when it has no usable country, the form gets no default
  // country.
  const country = (isCompanySaved && normalizePlateCountry(profile?.registeredAddress?.countryCode)) || "";

  const driver = driverId.trim();
  // No choice becomes undefined, which leaves the status out of what is asked for.
  const chosenStatus = Number(status) || undefined;
  // Sends the complete form values, since there is nothing yet to compare with. The field policy
  // only steers the form and is taken out first.
  const create = ({ organizationId: fleetId, values: { fieldPolicy: _, ...fields } }: VehicleSave) => {
    if (!fleetId) throw new WordedError(t("form.organizationRequired"));
    const assignment = { assignedDriverId: driver || null, status: chosenStatus };
    return createFleetVehicle({ ...fields, ...assignment, organizationId: fleetId });
  };

  /** What is to be saved of a vehicle, laid over what a colleague has made of its equipment by `now`. */
  const changesOver = (found: FleetVehicle, now: FleetVehicle, { values: { fieldPolicy }, changes }: VehicleSave) => {
    // These fields are taken out of the changes because each needs a condition or a merge before
    // it may be sent; the others pass through as they are.
    const { fieldPolicy: _, brandId, modelId, color, year, equipmentIds, ...common } = changes;
    // A field that the policy does not allow is left out altogether, because spreading false adds
    // nothing. Equipment stays undefined when it was not touched, and otherwise the change is laid
    // over the current list.
    return {
      ...common,
      equipmentIds: equipmentIds && equipmentOver(found.equipmentIds, equipmentIds, now.equipmentIds),
      ...(fieldPolicy.catalogIdentity && { brandId, modelId }),
      ...(fieldPolicy.color && { color }),
      ...(fieldPolicy.year && { year }),
      // Somebody else may have taken it off the road meanwhile.
      status: chosenStatus === found.status ? undefined : chosenStatus,
    };
  };
  // Brings a missing driver and stray spaces to the same form as the chosen driver, so that the
  // two can be compared directly.
  const driverOf = (held: FleetVehicle) => (held.assignedDriverId ?? "").trim();
  // Saves the fields first and the driver afterwards, as these are separate calls. The result is
  // the answer of the last call made, so it includes the new driver.
  const update = async (found: FleetVehicle, sent: VehicleSave) => {
    const target = { id: found.id, organizationId: sent.organizationId };
    // The vehicle is read again only when its equipment was changed; for other changes the state
    // found at the start will do.
    const now = sent.changes.equipmentIds ? await readFleetVehicle(target) : found;
    const saved = await updateFleetVehicle({ ...target, changes: changesOver(found, now, sent) });
    // An unchanged driver is not sent, so a driver whom a colleague has assigned meanwhile is not
    // overwritten by this save.
    if (driver === driverOf(found)) return saved;
    // An emptied field means taking the driver away, which has a call of its own.
    return driver
      ? assignDriverToFleetVehicle({ ...target, driverId: driver })
      : unassignDriverFromFleetVehicle(target);
  };
  // Tells whether an update without an answer took effect, by reading the vehicle and comparing it
  // with what was sent. Undefined means that this could not be seen.
  const findUpdated = async (found: FleetVehicle, sent: VehicleSave) => {
    const now = await readFleetVehicle({ id: found.id, organizationId: sent.organizationId });
    // The driver is in order when this form did not change it or when the vehicle now has the
    // chosen one. If the driver went from A to B and the vehicle still shows A, the save does not
    // count as done.
    const hasDriver = driver === driverOf(found) || driver === driverOf(now);
    return hasDriver && shows(now, changesOver(found, now, sent)) ? now : undefined;
  };
  // The vehicle in state decides which way is taken, so the first save of a new vehicle creates it
  // and the following ones update it. An existing vehicle can be read by its id, while a new one
  // has no known id and must be searched for.
  const save = useVehicleChange<VehicleSave, FleetVehicle>(
    vehicle
      ? { send: (sent) => update(vehicle, sent), ifUnanswered: (sent) => findUpdated(vehicle, sent) }
      : {
          send: create,
          ifUnanswered: {
            // The licence plate is what the search goes by, since it is known before the vehicle
            // has an id.
            newIn: ({ organizationId: fleetId, values }) => findFleetVehicles(fleetId, values.licensePlate),
            // The type is compared as well, so a find by plate alone is not taken for the vehicle
            // just sent.
            isIt: ({ vehicleTypeId }, { values }) => vehicleTypeId === values.vehicleTypeId,
          },
        },
  );

  // Hands over both the full values and the changed part: creating uses the first, updating mostly
  // the second along with the policy from the values.
  const submit = (values: VehicleFormOutput, changes: Partial<VehicleFormOutput>) =>
    save.mutate(
      { organizationId: organizationId ?? "", values, changes },
      {
        // The caller hears of the vehicle before the drawer is asked to close. After an edit it
        // closes; after adding it stays open.
        onSuccess: (saved) => {
          onSuccess?.(saved);
          if (vehicle) onOpenChange(false);
          else {
            // From here on the saved vehicle is the one being edited, which also makes the photo
            // slot the next step.
            setVehicle(saved);
            // When no status was chosen, the select now shows the one that the answer carries.
            setStatus(String(saved.status));
          }
        },
        onError: (error) => {
          // Other errors show the refusal's own words if there are any, and a general message if
          // not.
          if (!isPlateConflict(error)) toast.error(refusalText(error) ?? t("form.errors.saveFailed"));
        },
      },
    );

  // The vehicle's own status is added below when it is not among these three, as the select would
  // otherwise have no option for it. The array is built anew for each render, so adding to it does
  // not pile up.
  const { OPERATIONAL, DAMAGED, INACTIVE } = FleetVehicleStatus;
  const offeredStatuses = [OPERATIONAL, DAMAGED, INACTIVE];
  // A vehicle in the workshop shows that, although nobody sends it there from here.
  if (vehicle && !offeredStatuses.includes(vehicle.status)) offeredStatuses.push(vehicle.status);
  // The first option has a marker value of its own, which is turned back into no choice when it is
  // picked.
  const statuses = [
    { value: NO_CHANGE, label: t("form.status.placeholder") },
    ...offeredStatuses.map((value) => ({ value: String(value), label: statusLabel(value) })),
  ];

  // The driver and status fields live outside the form's own values, so isChanged has to report
  // them separately. It compares them with the vehicle in state, and a change to either counts
  // even if no other field was touched.
  return (
    <VehicleEditorDrawer
      open={open}
      onOpenChange={onOpenChange}
      vehicle={vehicle}
      vehicleTypes={offered}
      vehicleTypesLoading={types.isLoading}
      emptyTypesText={hasFailedToLoad(types) ? t("form.typesFailed") : t("additionPolicy.empty")}
      defaultPlateCountry={country}
      defaultVehicleTypeId={defaultVehicleTypeId}
      catalogEnabled={Boolean(organizationId)}
      proposalOrganizationId={organizationId}
      palletSlots
      serverError={isPlateConflict(save.error) ? { field: "licensePlate", message: t("form.errors.plateInUse") } : null}
      submitting={save.isPending}
      disabled={!organizationId}
      photos={
        <VehiclePhotoSlot organizationId={organizationId} vehicle={vehicle} isNext={!given && vehicle !== null} />
      }
      assignment={{
        title: t("form.section.assignment"),
        isChanged: driverId !== (vehicle?.assignedDriverId ?? "") || status !== String(vehicle?.status || ""),
        content: (
          <div className="grid items-start gap-4 sm:grid-cols-2 [&_input]:border-2 [&_input]:placeholder:font-normal [&_label]:text-sm">
            <VehicleFormField field="assignedDriverId" htmlFor="vehicle-driver" label={t("form.driverLabel")}>
              <DriverCombobox
                id="vehicle-driver"
                drivers={drivers.data ?? []}
                value={driverId || null}
                onValueChange={(id) => setDriverId(id ?? "")}
                loading={drivers.isLoading}
                label={t("form.driverLabel")}
                placeholder={t("form.driverPlaceholder")}
                clearLabel={t("form.driverClear")}
                emptyLabel={hasFailedToLoad(drivers) ? tBoard("driversFailed") : t("form.driverNone")}
                loadingLabel={t("form.driverLoading")}
              />
            </VehicleFormField>
            <SelectField
              id="vehicle-status"
              size="sm"
              label={t("form.statusLabel")}
              value={status || NO_CHANGE}
              options={statuses}
              onValueChange={(value) => setStatus(value === NO_CHANGE ? "" : value)}
            />
          </div>
        ),
      }}
      onSubmit={submit}
    />
  );
}

/**
 * The values hold the whole form, the changes only what differs from the vehicle it began with.
 */
type VehicleSave = { organizationId: string; values: VehicleFormOutput; changes: Partial<VehicleFormOutput> };
