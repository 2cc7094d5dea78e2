/*
 * Translates between the platform's punctuality enum and the short keys used for labels, colours
 * and filters.
 */
import { FacilityPunctuality, type FacilityVisitEvaluation } from "#sdk/gen/facilities/v1/facilities_pb";

export type FacilityOutcomeKey = "onTime" | "late" | "noShow";

const outcomes = new Map<FacilityPunctuality, FacilityOutcomeKey>([
  [FacilityPunctuality.ON_TIME, "onTime"],
  [FacilityPunctuality.LATE, "late"],
  [FacilityPunctuality.NO_SHOW, "noShow"],
]);

/** How the platform has judged a visit, if it has. */
export const facilityOutcome = (evaluation: FacilityVisitEvaluation | undefined): FacilityOutcomeKey | null =>
  (evaluation && outcomes.get(evaluation.punctuality)) ?? null;

/**
 * `all` uses the unspecified value, which names no outcome. The visit list offers the choices in
 * this key order.
 */
export const FACILITY_OUTCOME_FILTERS = {
  all: FacilityPunctuality.UNSPECIFIED,
  onTime: FacilityPunctuality.ON_TIME,
  late: FacilityPunctuality.LATE,
  noShow: FacilityPunctuality.NO_SHOW,
};
