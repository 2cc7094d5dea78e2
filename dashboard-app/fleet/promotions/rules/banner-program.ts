/*
 * Holds the rules for taking part with a vehicle and for proving its banner by photo. The
 * functions are pure: they get applications, vehicles or files as arguments and return a verdict,
 * a list of reasons or a request, and leave loading and sending to their callers. Requirements
 * tell whether a vehicle can be entered, and the request builder then names the chosen vehicles.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import type { FleetVehicle } from "#app/fleet/vehicles";
import {
  type ApplyForBannerRequestSchema,
  type BannerApplication,
  type BannerProof,
  FleetProofUploadPolicy,
  PromotionApplicationStatus,
  PromotionProofStatus,
  type PromotionVehicleKind,
} from "#sdk/gen/promotions/v1/promotions_pb";
import { BANNER_PROOF_MAX_BYTES, isBannerProofImageType } from "./constants";

const { PENDING, APPROVED, REJECTED, SUSPENDED } = PromotionApplicationStatus;

/** Whether the driver of an approved vehicle may prove its banner himself. */
export const canDriverSubmitBannerProof = (
  { status, fleetProofUploadPolicy }: Pick<BannerApplication, "status" | "fleetProofUploadPolicy">,
  enabled: boolean,
): boolean => enabled && status === APPROVED && fleetProofUploadPolicy === FleetProofUploadPolicy.ADMINS_AND_DRIVERS;

/**
 * Without a member id the result is empty. Comparing anyway could match vehicles that have no
 * driver, since undefined equals undefined.
 */
export const vehiclesAssignedToMember = <Vehicle extends Pick<FleetVehicle, "assignedDriverId">>(
  vehicles: readonly Vehicle[],
  memberId: string | null | undefined,
): Vehicle[] => (memberId ? vehicles.filter(({ assignedDriverId }) => assignedDriverId === memberId) : []);

/** The vehicle that is meant: the chosen one, or the only one that there is. */
export function pickBannerVehicleId(options: readonly { id: string }[], chosenId: string): string | undefined {
  // A choice counts only while it is among the options, so a stale id cannot slip through.
  if (chosenId && options.some(({ id }) => id === chosenId)) return chosenId;
  return options.length === 1 ? options[0]?.id : undefined;
}

/**
 * The figures need not add up to the number of applications: needsVehicle overlaps with the
 * statuses, and a status outside these four is counted nowhere.
 */
export function countBannerApplications(applications: readonly Pick<BannerApplication, "status" | "vehicle">[]) {
  const having = (wanted: PromotionApplicationStatus) => applications.filter(({ status }) => status === wanted).length;
  return {
    pending: having(PENDING),
    approved: having(APPROVED),
    rejected: having(REJECTED),
    suspended: having(SUSPENDED),
    needsVehicle: applications.filter(({ vehicle }) => !vehicle?.vehicleId).length,
  };
}

/**
 * The reasons weigh differently: offeredRows drops a vehicle that has already_applied, but still
 * lists one that only lacks a photo.
 */
export type BannerVehicleRequirement = "front_photo_missing" | "rear_photo_missing" | "already_applied";

/** Why a vehicle cannot take part now. */
export function bannerVehicleMissingRequirements(
  { id, photoUrl, secondaryPhotoUrl }: Pick<FleetVehicle, "id" | "photoUrl" | "secondaryPhotoUrl">,
  kind: PromotionVehicleKind,
  applications: readonly BannerApplication[],
): BannerVehicleRequirement[] {
  // The kind is compared along with the id, as the same id under the other kind is another
  // vehicle. REJECTED is left out on purpose of the rule that a refused vehicle may apply again.
  const isTaken = applications.some(
    ({ vehicle, status }) =>
      vehicle?.kind === kind && vehicle.vehicleId === id && [PENDING, APPROVED, SUSPENDED].includes(status),
  );
  // Blank addresses count as missing. Each check yields its reason or false, and the false ones
  // are dropped below, so the order here is the order of the result.
  const missing: (BannerVehicleRequirement | false)[] = [
    !photoUrl?.trim() && "front_photo_missing",
    !secondaryPhotoUrl?.trim() && "rear_photo_missing",
    isTaken && "already_applied",
  ];
  return missing.filter((reason) => reason !== false);
}

export type BannerVehicle = { kind: PromotionVehicleKind; vehicleId: string };

/** A repeated attempt carries the same key, and so applies once. */
export function buildApplyForBannerRequest(
  programKey: string,
  vehicles: readonly BannerVehicle[],
  submissionKey: string,
): { request: MessageInitShape<typeof ApplyForBannerRequestSchema>; headers: { "Idempotency-Key": string } } {
  const key = submissionKey.trim();
  // Measured after trimming; 16 and 200 are both allowed. The key must come from the caller and
  // outlive a failed attempt, because one made up here would differ on each retry.
  if (key.length < 16 || key.length > 200) throw new Error("A stable banner submission key is required");
  // Only kind and id are copied, so further fields of the objects passed in do not reach the
  // request.
  return {
    request: { programKey, vehicles: vehicles.map(({ kind, vehicleId }) => ({ kind, vehicleId })) },
    headers: { "Idempotency-Key": key },
  };
}

/** Why a file cannot be the photo of a month. */
export function bannerPhotoProblem({ type, size }: Pick<File, "type" | "size">): "type" | "size" | undefined {
  // The type is checked first, so a file that is both foreign and too large is reported as "type".
  if (!isBannerProofImageType(type)) return "type";
  return size > BANNER_PROOF_MAX_BYTES ? "size" : undefined;
}

/** Whether a month is proved already, or about to be. */
export const isMonthProved = (
  proofs: readonly Pick<BannerProof, "monthYear" | "status">[],
  monthYear: string,
): boolean => proofs.some((proof) => proof.monthYear === monthYear && proof.status !== PromotionProofStatus.REJECTED);
