/*
 * Turns the photos sent for the banner into figures and into a grid of vehicles and months. The
 * summary feeds coverageTone with its percentage, while the grid reduces several photos for one
 * cell to the strongest state. Months are compared as text keys in universal time, so the clock of
 * the viewer does not shift them.
 */
import { platformDate } from "#app/runtime";
import { type BannerProof, PromotionProofStatus } from "#sdk/gen/promotions/v1/promotions_pb";
import { toUtcMonthKey } from "./constants";

type Proof = Pick<BannerProof, "monthYear" | "status">;
const { PENDING, APPROVED, REJECTED, OVERDUE } = PromotionProofStatus;

/** How well the listed photos cover the months. */
export function summarizeBannerProofs(proofs: readonly Proof[], activeVehicleCount: number, now = platformDate()) {
  const approved = proofs.filter(({ status }) => status === APPROVED);
  // Counts photos, not vehicles, so the percentage below is capped. One photo for three vehicles
  // gives 33, three for two give 100, and without active vehicles it is undefined.
  const thisMonthApproved = approved.filter(({ monthYear }) => monthYear === toUtcMonthKey(now)).length;
  return {
    monthsCovered: new Set(approved.map(({ monthYear }) => monthYear)).size,
    pendingCount: proofs.filter(({ status }) => status === PENDING).length,
    totalApproved: approved.length,
    thisMonthApproved,
    thisMonthCoverage:
      activeVehicleCount > 0 ? Math.min(100, Math.round((thisMonthApproved / activeVehicleCount) * 100)) : undefined,
    activeVehicleCount,
  };
}
export type BannerFigures = ReturnType<typeof summarizeBannerProofs>;

export type BannerFigureTone = "neutral" | "success" | "warning" | "danger";

/**
 * Undefined means that there is nothing to measure, which is not the same as zero: zero gives
 * "danger".
 */
export function coverageTone(coverage: number | undefined): BannerFigureTone {
  if (coverage === undefined) return "neutral";
  if (coverage >= 80) return "success";
  return coverage >= 40 ? "warning" : "danger";
}

/** What a month shows, the strongest first: an approved photo counts, whatever else was sent. */
export const COVERAGE_STATES = ["approved", "pending", "rejected", "missing"] as const;
export type CoverageState = (typeof COVERAGE_STATES)[number];

/**
 * An overdue month looks like a rejected one. Any status not named here shows as missing.
 */
const coverageOf = (status: PromotionProofStatus): CoverageState => {
  if (status === APPROVED) return "approved";
  if (status === PENDING) return "pending";
  return status === REJECTED || status === OVERDUE ? "rejected" : "missing";
};

/**
 * Includes the present month. For March 2026 the first month index is 2 - 12 + 1 = -9, which
 * Date.UTC carries back to April 2025.
 */
const COVERED_MONTHS = 12;

/** The last twelve months of the programme, the present one last. */
export const coverageMonths = (now: Date): string[] =>
  Array.from({ length: COVERED_MONTHS }, (_, index) =>
    toUtcMonthKey(new Date(Date.UTC(now.getUTCFullYear(), now.getUTCMonth() - COVERED_MONTHS + 1 + index, 1))),
  );

type GridInput = {
  applicationId: string;
  vehicleIds: readonly string[];
  proofs: readonly (Proof & Pick<BannerProof, "applicationId" | "fleetVehicleId">)[];
};

/** How vehicles and months are covered, by vehicle id and month. What is not named is missing. */
export function coverageByMonth({ applicationId, vehicleIds, proofs }: GridInput): Map<string, CoverageState> {
  const cells = new Map<string, CoverageState>();
  for (const proof of proofs) {
    // With a single vehicle, every proof of the application must be its own, even if the proof
    // names no vehicle. The empty id is excluded, or proofs without an application would match it.
    const isOnly = applicationId !== "" && proof.applicationId === applicationId && vehicleIds.length === 1;
    const vehicleId = isOnly ? vehicleIds[0] : proof.fleetVehicleId;
    if (!vehicleId || !proof.monthYear) continue;
    const cell = `${vehicleId} ${proof.monthYear}`;
    // The new state competes with the one already in the cell and the first in COVERAGE_STATES
    // wins, so the order of the proofs does not matter.
    const states = [coverageOf(proof.status), cells.get(cell) ?? "missing"];
    cells.set(cell, COVERAGE_STATES.find((state) => states.includes(state)) ?? "missing");
  }
  return cells;
}
