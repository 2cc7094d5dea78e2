/*
 * Answers the calls with which a fleet looks after its vehicles, settings and item catalog, and
 * judges whether a vehicle can be dispatched or has the range for a route. Reading needs a caller
 * of the organization; changing needs "fleetAdministration" or, for the status alone,
 * "fleetControl". Changes to a vehicle run through `changeVehicle`, which hands a copy to the
 * given function and saves it. Single creation and bulk import share `addVehicle`, so both meet
 * the same checks on type and plate.
 */
import { randomUUID } from "node:crypto";
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import type { Permission } from "#auth-config";
import {
  type CreateFleetVehicleRequest,
  type FleetSettings,
  type FleetVehicle,
  FleetVehicleSchema,
  type FleetVehicleService,
  FleetVehicleStatus,
  RouteReadinessStatus,
  type UpdateFleetSettingsRequest,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { refusalSentence } from "../auth/refusal-words";
import type { Backend } from "../backend";
import { callerIn, callerWith, languageOf } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { assertCurrent, invalid, notFound, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { fleetSettingsOf } from "./fleet-settings";
import { applyPatch, saveVehicle } from "./vehicle-changes";
import { withPictures } from "./vehicle-files";
import { dispatchEligibility } from "./vehicle-readiness";

/** The vehicles of fleets, their settings and their goods. */
export function fleetVehicleMethods(backend: Backend): Partial<ServiceImpl<typeof FleetVehicleService>> {
  const { store, clock } = backend;

  // A missing vehicle and one of another fleet give the same refusal, so the answer doesn't tell
  // whether a foreign id exists.
  function findVehicle(context: HandlerContext, organizationId: string, id: string): FleetVehicle {
    const caller = callerIn(context, organizationId);
    const vehicle = store.fleetVehicles.get(id);
    if (vehicle?.organizationId !== caller.organizationId) throw notFound("vehicle");
    return vehicle;
  }

  // Checks the permission before the vehicle is looked up, then lets `change` edit a copy. If
  // `change` throws, as it does for a taken plate, nothing has been saved.
  function changeVehicle(
    context: HandlerContext,
    organizationId: string,
    id: string,
    change: (draft: FleetVehicle) => void,
    permission: Permission = "fleetAdministration",
  ) {
    callerWith(context, permission, organizationId);
    const draft = clone(FleetVehicleSchema, findVehicle(context, organizationId, id));
    change(draft);
    return { vehicle: withPictures(backend, saveVehicle(backend, draft)) };
  }

  // An empty plate never counts as taken, so several vehicles may go without one. `exceptId`
  // leaves out the vehicle being changed, which may keep its own plate.
  function assertPlateFree(organizationId: string, plate: string, exceptId = ""): void {
    const taken = store.fleetVehicles
      .list(organizationId)
      .some(({ id, licensePlate }) => plate && licensePlate === plate && id !== exceptId);
    if (taken) throw refusal(Code.AlreadyExists, "LICENSE_PLATE_TAKEN", "another vehicle has this plate");
  }

  function addVehicle(organizationId: string, request: CreateFleetVehicleRequest): FleetVehicle {
    if (!store.vehicleTypes.get(request.vehicleTypeId)) throw invalid("unknown vehicle type");
    assertPlateFree(organizationId, request.licensePlate);
    // The two upload tokens belong to the request and not to the vehicle, so they are taken out
    // before the rest is copied.
    const { photoUploadToken: _photo, secondaryPhotoUploadToken: _second, ...fields } = fieldsOf(request);
    // A status of 0, meaning not set, becomes OPERATIONAL. Id and organization stand after the
    // spread and can't come from the request.
    const vehicle = create(FleetVehicleSchema, {
      ...fields,
      id: randomUUID(),
      organizationId,
      status: request.status || FleetVehicleStatus.OPERATIONAL,
      createdAt: timestampFromDate(clock.now()),
    });
    return saveVehicle(backend, vehicle);
  }

  return {
    getFleetItemCatalog: ({ organizationId }, context) => ({
      catalog: store.fleetItemCatalogs.get(callerIn(context, organizationId).organizationId),
    }),

    updateFleetItemCatalog: ({ organizationId, catalog }, context) => {
      const caller = callerWith(context, "fleetAdministration", organizationId);
      if (!catalog) throw invalid("the catalog is missing");
      const held = store.fleetItemCatalogs.get(caller.organizationId);
      // The catalog carries the revision its editor started from, and a fleet without a catalog
      // counts as revision 0. The check must run before the next line overwrites that number.
      assertCurrent(catalog.revision, held?.revision ?? 0n, "the catalog");
      // Counts on from the held revision: if 4 is held, the new catalog is stored as 5.
      catalog.revision = (held?.revision ?? 0n) + 1n;
      return { catalog: store.fleetItemCatalogs.put(caller.organizationId, catalog, caller.organizationId) };
    },

    getFleetSettings: ({ organizationId }, context) => ({
      settings: fleetSettingsOf(backend, callerIn(context, organizationId).organizationId),
    }),

    updateFleetSettings: (request, context) => {
      const caller = callerWith(context, "fleetAdministration", request.organizationId);
      // Starts from the held settings, or from the defaults of a new fleet, so fields the request
      // leaves out keep their values. The first update is what stores settings for a new fleet.
      const settings = clone(store.fleetSettings.schema, fleetSettingsOf(backend, caller.organizationId));
      Object.assign(settings, changedSettings(request));
      return { settings: store.fleetSettings.put(caller.organizationId, settings, caller.organizationId) };
    },

    listFleetVehicles: (request, context) => {
      const { organizationId } = callerIn(context, request.organizationId);
      // Plates are found however they are typed: "krt214" is K-RT 214.
      const plain = (text: string) => text.toLowerCase().replace(/[\s-]/g, "");
      // An empty search matches every vehicle, since every text includes "".
      const search = plain(request.search);
      const vehicles = store.fleetVehicles.list(organizationId).filter((vehicle) => {
        // The spaces between the parts vanish too, so a search can run across them: brand and
        // model typed together are found.
        const text = plain(`${vehicle.brandName} ${vehicle.modelName} ${vehicle.licensePlate}`);
        return text.includes(search) && (!request.statusFilter || vehicle.status === request.statusFilter);
      });
      const { page, ...rest } = tokenPage(vehicles, request);
      return { vehicles: page.map((vehicle) => withPictures(backend, vehicle)), ...rest };
    },

    getFleetVehicle: ({ id, organizationId }, context) => ({
      vehicle: withPictures(backend, findVehicle(context, organizationId, id)),
    }),

    createFleetVehicle: (request, context) => {
      const caller = callerWith(context, "fleetAdministration", request.organizationId);
      return { vehicle: withPictures(backend, addVehicle(caller.organizationId, request)) };
    },

    updateFleetVehicle: ({ id, organizationId, patch }, context) =>
      changeVehicle(context, organizationId, id, (draft) => {
        // Looks for the plate only when the patch brings one, and passes over this vehicle so that
        // sending its present plate again is no conflict.
        if (patch?.licensePlate) assertPlateFree(draft.organizationId, patch.licensePlate, id);
        if (patch) applyPatch(draft, patch);
      }),

    deleteFleetVehicle: ({ id, organizationId }, context) => {
      callerWith(context, "fleetAdministration", organizationId);
      store.fleetVehicles.delete(findVehicle(context, organizationId, id).id);
      return {};
    },

    assignDriverToFleetVehicle: ({ id, organizationId, driverId }, context) =>
      changeVehicle(context, organizationId, id, (draft) => {
        draft.assignedDriverId = driverId;
      }),

    unassignDriverFromFleetVehicle: ({ id, organizationId }, context) =>
      changeVehicle(context, organizationId, id, (draft) => {
        // An empty id means no driver; the vehicle then drops out of the former driver's own list.
        draft.assignedDriverId = "";
      }),

    toggleFleetVehicleStatus: ({ id, organizationId, status }, context) =>
      // A broken vehicle must leave dispatch at once.
      changeVehicle(
        context,
        organizationId,
        id,
        (draft) => {
          draft.status = status;
        },
        "fleetControl",
      ),

    bulkImportFleetVehicles: ({ organizationId, rows, dryRun }, context) => {
      const caller = callerWith(context, "fleetAdministration", organizationId);
      // Each row succeeds or fails by itself, and rows saved earlier stay when a later one fails.
      // As rows are saved one after another, a plate used twice in a real import is refused at its
      // second row. A dry run saves nothing and reports an empty vehicle id.
      const results = rows.map(({ reference, payload }) => {
        try {
          if (!payload || !store.vehicleTypes.get(payload.vehicleTypeId)) throw invalid("unknown vehicle type");
          if (!payload.brandId || !payload.modelId) throw invalid("brand and model are required");
          // This also refuses an unknown model, whose brand is undefined.
          if (store.vehicleModels.get(payload.modelId)?.brandId !== payload.brandId)
            throw invalid("unknown brand or model");
          assertPlateFree(caller.organizationId, payload.licensePlate);
          const vehicleId = dryRun ? "" : addVehicle(caller.organizationId, payload).id;
          return { reference, success: true, vehicleId };
        } catch (error) {
          // `ConnectError.from` accepts whatever was thrown, and `rawMessage` is its text without
          // the code in front. The row thus carries a sentence in the caller's language and the
          // import goes on.
          const errorMessage = refusalSentence(ConnectError.from(error).rawMessage, languageOf(context));
          return { reference, success: false, errorMessage };
        }
      });
      const successCount = results.filter(({ success }) => success).length;
      return { results, successCount, failureCount: results.length - successCount };
    },

    getFleetVehicleDispatchEligibility: ({ id, organizationId }, context) => ({
      eligibility: dispatchEligibility(backend, findVehicle(context, organizationId, id)),
    }),

    batchGetFleetVehicleDispatchEligibility: ({ organizationId, ids }, context) => {
      if (ids.length > 100) throw invalid("at most 100 vehicles at a time");
      // One id that isn't found fails the whole batch, as `findVehicle` throws inside the map.
      return { eligibilities: ids.map((id) => dispatchEligibility(backend, findVehicle(context, organizationId, id))) };
    },

    evaluateFleetVehicleRouteReadiness: ({ id, organizationId, routeDistanceKm, reserveDistanceKm }, context) => {
      const vehicle = findVehicle(context, organizationId, id);
      // A vehicle whose range is 0, or not set, is reckoned with 600 km.
      const range = vehicle.practicalRangeKm || 600;
      const estimatedReserveKm = range - routeDistanceKm;
      const { FIT, RISKY, HIGH_RISK } = RouteReadinessStatus;
      // With a range of 600 km and a wanted reserve of 100 km, a route of 500 km leaves 100 and is
      // FIT, 550 km leaves 50 and is RISKY, and 650 km leaves -50 and is HIGH_RISK. At 18 kWh per
      // 100 km, the 550 km take 99 kWh.
      return {
        readiness: {
          organizationId: vehicle.organizationId,
          fleetVehicleId: id,
          status: estimatedReserveKm >= reserveDistanceKm ? FIT : estimatedReserveKm >= 0 ? RISKY : HIGH_RISK,
          warningOnly: true,
          routeDistanceKm,
          requestedReserveKm: reserveDistanceKm,
          estimatedEnergyKwh: (routeDistanceKm * vehicle.consumptionKwhPer100Km) / 100,
          estimatedReserveKm,
          consumptionKwhPer100Km: vehicle.consumptionKwhPer100Km,
          practicalRangeKm: range,
          evaluatedAt: timestampFromDate(clock.now()),
        },
      };
    },
  };
}

/** The fields that a request sets; the two that are named differently are renamed. */
function changedSettings(request: UpdateFleetSettingsRequest) {
  const { organizationId: _, enabledVehicleTypes, driverJoinRequestsEnabledChange, ...fields } = fieldsOf(request);
  // Undefined values have to go, because `Object.assign` in the caller would copy them over the
  // held settings. False, 0 and "" stay, so a setting can be switched off.
  const changed: Partial<FleetSettings> = Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined),
  );
  if (driverJoinRequestsEnabledChange !== undefined) {
    changed.driverJoinRequestsEnabled = driverJoinRequestsEnabledChange;
  }
  // The list comes wrapped in a message, which tells "not sent" from "sent empty". An empty list
  // therefore replaces the held one and still marks the service catalog as configured.
  if (enabledVehicleTypes) {
    changed.enabledVehicleTypeIds = enabledVehicleTypes.vehicleTypeIds;
    changed.serviceCatalogConfigured = true;
  }
  // Sending a policy at all marks it as configured, whatever the request says in that field.
  if (changed.vehicleTypeAdditionPolicy) changed.vehicleTypeAdditionPolicy.configured = true;
  return changed;
}
