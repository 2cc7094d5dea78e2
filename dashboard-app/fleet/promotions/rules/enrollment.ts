import type { FleetVehicle } from "#app/fleet/vehicles";
import { type BannerApplication, PromotionVehicleKind } from "#sdk/gen/promotions/v1/promotions_pb";
import { type BannerVehicleRequirement, bannerVehicleMissingRequirements } from "./banner-program";

/** The most vehicles that one application can name. */
export const BANNER_ENROLMENT_BATCH_LIMIT = 100;

export type CandidateVehicle = Pick<
  FleetVehicle,
  "id" | "licensePlate" | "licensePlateCountry" | "brandName" | "modelName" | "photoUrl" | "secondaryPhotoUrl"
>;
export type EnrollmentRow = { vehicle: CandidateVehicle; missing: BannerVehicleRequirement[] };

type RowsInput = {
  vehicles: readonly CandidateVehicle[];
  kind: PromotionVehicleKind;
  applications: readonly BannerApplication[];
};

/** All candidates with what they lack. */
export const enrollmentRows = ({ vehicles, kind, applications }: RowsInput): EnrollmentRow[] =>
  vehicles.map((vehicle) => ({ vehicle, missing: bannerVehicleMissingRequirements(vehicle, kind, applications) }));

/** Those that do not take part yet; what can be chosen comes first. */
export function offeredRows(rows: readonly EnrollmentRow[]): EnrollmentRow[] {
  const offered = rows.filter(({ missing }) => !missing.includes("already_applied"));
  return offered.toSorted((a, b) => Number(a.missing.length > 0) - Number(b.missing.length > 0));
}

type SelectionInput = {
  /** Undefined until the user has chosen anything. */
  chosen: readonly string[] | undefined;
  rows: readonly EnrollmentRow[];
  kind: PromotionVehicleKind;
  search: string;
};

/** The vehicles to apply with. Those that the list does not show at the moment stay chosen. */
export function enrollmentSelection({ chosen, rows, kind, search }: SelectionInput): string[] {
  const [only] = rows;
  const isAutomatic = kind === PromotionVehicleKind.DRIVER && rows.length === 1 && !search;
  const selected = chosen ?? (isAutomatic && only ? [only.vehicle.id] : []);
  return selected.filter((id) => !rows.some(({ vehicle, missing }) => vehicle.id === id && missing.length > 0));
}

/** Finds a driver's vehicles by plate, maker and model. */
export const matchesVehicleSearch = (
  { licensePlate, brandName, modelName }: CandidateVehicle,
  search: string,
): boolean => [licensePlate, brandName, modelName].join(" ").toLowerCase().includes(search.toLowerCase());
