/*
 * Gives some vehicles a rear photo and files banner applications with monthly proofs for the first
 * four of the fleet. It reads vehicles, their plates and their assigned drivers from the store, so
 * those must be seeded before. Each application is filed under its organization, and its proofs
 * under the application.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  BannerApplicationSchema,
  BannerProofSchema,
  FleetProofUploadPolicy,
  PromotionApplicationStatus,
  PromotionProofStatus,
  PromotionVehicleKind,
} from "#sdk/gen/promotions/v1/promotions_pb";
import { drawnPhotoUrl } from "../vehicles/drawn-photos";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

/** How many of the fleet's vehicles have been photographed from both sides. */
const PHOTOGRAPHED = 12;

const { APPROVED, REJECTED } = PromotionApplicationStatus;

/** The month so many months before today, as in 2026-03. */
function monthBefore(now: Date, months: number): string {
  // Date.UTC carries negative months into the year before: two months before January 2026 is
  // 2025-11. The fixed first day matters, since 31 March less one month would otherwise roll over
  // into March again.
  return new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - months, 1)).toISOString().slice(0, 7);
}

/** Some of the fleet's vans have carried the banner for months. Emre has photographed his van and could apply. */
export function seedBannerProgramme({ store, now }: SeedWorld): void {
  const fleet = store.fleetVehicles.list("org-rheinland").slice(0, PHOTOGRAPHED);
  for (const vehicle of [...fleet, ...store.fleetVehicles.list("org-yildiz")]) {
    vehicle.secondaryPhotoUrl = drawnPhotoUrl("rear", vehicle.id);
  }

  for (const [index, vehicle] of fleet.slice(0, 4).entries()) {
    // The fourth application is the rejected one; it stays without proofs because the loop moves
    // on below.
    const status = index === 3 ? REJECTED : APPROVED;
    const application = create(BannerApplicationSchema, {
      id: `banner-${vehicle.id}`,
      status,
      vehicle: { kind: PromotionVehicleKind.FLEET, vehicleId: vehicle.id },
      plateSnapshot: vehicle.licensePlate,
      fleetProofUploadPolicy: FleetProofUploadPolicy.ADMINS_AND_DRIVERS,
      organizationId: vehicle.organizationId,
      createdAt: timestampFromDate(dayAt(now, -150, 10)),
      reviewedAt: timestampFromDate(dayAt(now, -148, 10)),
    });
    store.bannerApplications.put(application.id, application, vehicle.organizationId);
    if (status !== APPROVED) continue;
    // Four proofs for each of three approved vehicles. The oldest is submitted 120 days ago, still
    // after the review 148 days ago. Drivers hand in the odd months, user-renate the even ones,
    // and the second vehicle's proof from two months ago is rejected.
    for (const months of [1, 2, 3, 4]) {
      const id = `banner-proof-${vehicle.id}-${months}`;
      const proof = create(BannerProofSchema, {
        id,
        applicationId: application.id,
        fleetVehicleId: vehicle.id,
        monthYear: monthBefore(now, months),
        status: index === 1 && months === 2 ? PromotionProofStatus.REJECTED : PromotionProofStatus.APPROVED,
        proofUrl: drawnPhotoUrl("banner", vehicle.id),
        submittedByUserId: months % 2 ? vehicle.assignedDriverId : "user-renate",
        submittedAt: timestampFromDate(dayAt(now, -30 * months, 16)),
      });
      store.bannerProofs.put(id, proof, application.id);
    }
  }
}
