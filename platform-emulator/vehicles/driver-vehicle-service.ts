/*
 * Answers the calls with which a driver lists, adds, changes, removes and picks his own vehicles.
 * Adding, changing and removing go through `manager`, which refuses a caller who may not manage
 * vehicles himself; listing and picking the usual vehicle need no such right. Where a call names a
 * vehicle, `ownVehicle` looks it up among those assigned to the caller. New and changed vehicles
 * are stored by `saveVehicle`.
 */
import { randomUUID } from "node:crypto";
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { HandlerContext, ServiceImpl } from "@connectrpc/connect";
import {
  type DriverVehicleService,
  type FleetVehicle,
  FleetVehicleSchema,
  FleetVehicleStatus,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerIn } from "../rpc/caller-context";
import { forbidden, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { defaultVehicleId, setDefaultVehicle, vehiclesOf } from "./driver-vehicles";
import { applyPatch, saveVehicle } from "./vehicle-changes";
import { withPictures } from "./vehicle-files";

/** The vehicles that a driver keeps: always his own when he drives for himself, else as far as his fleet allows it. */
export function driverVehicleMethods(backend: Backend): Partial<ServiceImpl<typeof DriverVehicleService>> {
  const { store, clock } = backend;
  const settingsOf = ({ organizationId }: Caller) => store.fleetSettings.get(organizationId);
  // A fleet without stored settings counts as not allowing it, because the settings are read
  // straight from the store here. A caller of type "driver" passes whatever the settings say.
  const managesHimself = (caller: Caller) =>
    caller.organizationType === "driver" || !!settingsOf(caller)?.allowDriverVehicleSelfManagement;

  function manager(context: HandlerContext, organizationId: string): Caller {
    const caller = callerIn(context, organizationId);
    if (!managesHimself(caller)) throw forbidden("your dispatcher looks after the vehicles");
    return caller;
  }

  // Searches only the caller's assigned vehicles, so the id of a colleague's vehicle gets the same
  // refusal as an unknown id.
  function ownVehicle(caller: Caller, id: string): FleetVehicle {
    const vehicle = vehiclesOf(store, caller).find((entry) => entry.id === id);
    if (!vehicle) throw notFound("vehicle");
    return vehicle;
  }

  return {
    listDriverVehicles: ({ organizationId }, context) => {
      const caller = callerIn(context, organizationId);
      const vehicles = vehiclesOf(store, caller);
      // The limit falls back to 3 both when the fleet has no settings and when its limit is 0.
      return {
        vehicles: vehicles.map((vehicle) => withPictures(backend, vehicle)),
        defaultVehicleId: defaultVehicleId(store, caller),
        vehicleLimit: settingsOf(caller)?.maxVehiclesPerDriver || 3,
        selfManagementEnabled: managesHimself(caller),
      };
    },

    createDriverVehicle: (request, context) => {
      const caller = manager(context, request.organizationId);
      // The fields after the spread win over the request, so a driver can't choose the id, fleet,
      // driver or status of a new vehicle.
      const vehicle = create(FleetVehicleSchema, {
        ...fieldsOf(request),
        id: randomUUID(),
        organizationId: caller.organizationId,
        assignedDriverId: caller.userId,
        status: FleetVehicleStatus.OPERATIONAL,
        createdAt: timestampFromDate(clock.now()),
      });
      return { vehicle: saveVehicle(backend, vehicle) };
    },

    updateDriverVehicle: ({ id, organizationId, patch }, context) => {
      // The patch goes into a copy, so the vehicle found in the store stays as it was until
      // `saveVehicle` gets the finished draft.
      const draft = clone(FleetVehicleSchema, ownVehicle(manager(context, organizationId), id));
      if (patch) applyPatch(draft, patch);
      return { vehicle: saveVehicle(backend, draft) };
    },

    deleteDriverVehicle: ({ id, organizationId }, context) => {
      store.fleetVehicles.delete(ownVehicle(manager(context, organizationId), id).id);
      return {};
    },

    setDefaultDriverVehicle: ({ id, organizationId }, context) => {
      const caller = callerIn(context, organizationId);
      // Must come before the default is written: it throws for a vehicle that isn't the caller's.
      const vehicle = ownVehicle(caller, id);
      setDefaultVehicle(store, caller, id);
      return { vehicle };
    },
  };
}
