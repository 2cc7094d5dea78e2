/*
 * Wraps the vehicle and catalogue services in plain async functions for the query and mutation
 * hooks. Requests are built from the app's own types, and answers about a single vehicle pass
 * through one function that demands a vehicle and converts it. Lists are read to their last page
 * before they are returned. Deletion comes as a pair of functions, one that sends and one that
 * finds out what happened when no answer came.
 */
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { pagesByToken, vehiclesTransport as transport, wholeList } from "#app/runtime";
import { untilGone } from "#app/runtime/changes";
import {
  type FleetVehicle as FleetVehicleMessage,
  FleetVehicleService,
  VehicleCatalogService,
  type VehicleModel,
  type VehicleModelProposal,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import {
  type FleetVehicle,
  type FleetVehicleChanges,
  type NewFleetVehicle,
  toCreateRequest,
  toFleetVehicle,
  toVehiclePatch,
} from "../rules/fleet-vehicle";

const vehicles = createClient(FleetVehicleService, transport);
const vehicleCatalog = createClient(VehicleCatalogService, transport);

/** Vehicles always belong to a fleet; nothing is asked of the platform without one. */
export function requireOrganization(organizationId: string | null | undefined): string {
  // Null, undefined, empty and blank ids are all refused; a valid id is returned as it came,
  // untrimmed.
  if (!organizationId?.trim()) throw new Error("Organization required");
  return organizationId;
}

/** The record that an answer has to hold. */
export function required<Value>(value: Value | undefined, problem: string): Value {
  // Only undefined counts as missing, so 0, an empty string or false passes.
  if (value === undefined) throw new Error(problem);
  return value;
}

/**
 * Shared by the reads and writes of one vehicle: an answer without a vehicle becomes an error
 * instead of an empty record.
 */
const vehicleOf = ({ vehicle }: { vehicle?: FleetVehicleMessage }): FleetVehicle =>
  toFleetVehicle(required(vehicle, "The platform returned no vehicle."));

type VehicleId = { id: string; organizationId: string };

export const readFleetVehicle = async (vehicle: VehicleId) => vehicleOf(await vehicles.getFleetVehicle(vehicle));

export const createFleetVehicle = async (vehicle: NewFleetVehicle): Promise<FleetVehicle> =>
  vehicleOf(await vehicles.createFleetVehicle(toCreateRequest(vehicle)));

/**
 * Taking changes out leaves id and organizationId, which address the vehicle; the changes travel
 * separately as a patch.
 */
export const updateFleetVehicle = async ({ changes, ...vehicle }: VehicleId & { changes: FleetVehicleChanges }) =>
  vehicleOf(await vehicles.updateFleetVehicle({ ...vehicle, patch: toVehiclePatch(changes) }));

export const assignDriverToFleetVehicle = async (assignment: VehicleId & { driverId: string }) =>
  vehicleOf(await vehicles.assignDriverToFleetVehicle(assignment));

export const unassignDriverFromFleetVehicle = async (vehicle: VehicleId) =>
  vehicleOf(await vehicles.unassignDriverFromFleetVehicle(vehicle));

/**
 * Despite the call's name, the wanted status is sent along, so the caller decides the outcome and
 * not the previous state.
 */
export const changeFleetVehicleStatus = async (change: VehicleId & { status: FleetVehicle["status"] }) =>
  vehicleOf(await vehicles.toggleFleetVehicleStatus(change));

/** A vehicle leaves the fleet for good. */
export const vehicleDeletion = {
  send: (vehicle: VehicleId) => untilGone(vehicles.deleteFleetVehicle(vehicle)),
  // Reads the vehicle to learn whether it is gone. If it is still there the result is undefined,
  // meaning not confirmed; NotFound gives true; any other error is passed on, because it proves
  // neither.
  ifUnanswered: (deleted: VehicleId) =>
    readFleetVehicle(deleted).then(
      () => undefined,
      (error) => ConnectError.from(error).code === Code.NotFound || Promise.reject(error),
    ),
};

/** The vehicles whose plate, maker or model reads like this; all of them when it is empty. */
export const findFleetVehicles = (organizationId: string, search = "", signal?: AbortSignal): Promise<FleetVehicle[]> =>
  everyEntry(async (page) => {
    // The signal goes into the call for each page, so cancelling also stops a search that is
    // halfway through.
    const answer = await vehicles.listFleetVehicles({ organizationId, search, ...page }, { signal });
    return { entries: answer.vehicles.map(toFleetVehicle), nextPageToken: answer.nextPageToken };
  });

export type VehicleImport = {
  organizationId: string;
  rows: { reference: string; payload: NewFleetVehicle }[];
  dryRun?: boolean;
};

/**
 * Each row keeps its reference beside the converted vehicle. A caller that leaves out dryRun sends
 * false, so a trial run has to be asked for.
 */
export const bulkImportFleetVehicles = ({ organizationId, rows, dryRun = false }: VehicleImport) =>
  vehicles.bulkImportFleetVehicles({
    organizationId,
    rows: rows.map(({ reference, payload }) => ({ reference, payload: toCreateRequest(payload) })),
    dryRun,
  });

/**
 * Despite its name this applies to whatever everyEntry reads, the vehicle search included.
 */
const CATALOG_PAGE_SIZE = 200;

/** Every entry of a list that comes in pages. */
async function everyEntry<Entry extends { id: string }>(
  read: (page: { pageSize: number; pageToken: string }) => Promise<{ entries: Entry[]; nextPageToken: string }>,
): Promise<Entry[]> {
  // Each page is asked for with the token of the one before, so a single list cannot be read in
  // parallel.
  const pages = pagesByToken((pageToken) => read({ pageSize: CATALOG_PAGE_SIZE, pageToken }));
  return (await wholeList("entries", pages)).entries;
}

/** The models that the platform knows, each named with its maker. */
export async function listCatalogModels(): Promise<{ id: string; brandId: string; name: string }[]> {
  // The brands must be complete first, since models are asked for brand by brand.
  const brands = await everyEntry(async (page) => {
    const { brands: entries, nextPageToken } = await vehicleCatalog.listBrands(page);
    return { entries, nextPageToken };
  });
  // Brands are read side by side, and one that fails fails the whole list. A model "B" of brand
  // "A" comes out as "A B" with the brand's id; flat() then joins the lists in the order of the
  // brands.
  const models = await Promise.all(
    brands.map((brand) =>
      everyEntry(async (page) => {
        const { models: entries, nextPageToken } = await vehicleCatalog.listModels({ ...page, brandId: brand.id });
        return {
          entries: entries.map(({ id, name }) => ({ id, brandId: brand.id, name: `${brand.name} ${name}` })),
          nextPageToken,
        };
      }),
    ),
  );
  return models.flat();
}

export type ProposedModel = {
  organizationId: string;
  brandId: string;
  name: string;
  slug?: string;
  category: string;
  bodyType?: string;
  yearFrom?: number | null;
  yearTo?: number | null;
};

/** Adds a model that the catalogue lacks. If it has the model after all, that one is meant. */
export async function proposeModel(model: ProposedModel): Promise<VehicleModel | VehicleModelProposal> {
  // The fleet is a precondition only; the request below does not carry it.
  requireOrganization(model.organizationId);
  const { existingModel, proposal } = await vehicleCatalog.proposeModel({
    brandId: model.brandId,
    name: model.name.trim(),
    slug: model.slug?.trim() ?? "",
    category: model.category,
    bodyType: model.bodyType?.trim() ?? "",
    yearFrom: finite(model.yearFrom),
    yearTo: finite(model.yearTo),
  });
  // An existing model wins over a proposal. An answer with neither is an error.
  return existingModel ?? required(proposal, "Model proposal returned no model.");
}

/**
 * The request takes plain numbers, so null, undefined, NaN and infinity become 0, while 2019 stays
 * 2019.
 */
const finite = (value: number | null | undefined): number => (Number.isFinite(value) ? Number(value) : 0);
