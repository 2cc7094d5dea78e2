/*
 * Judges whether an electric vehicle can drive a route, in two ways that share one result shape.
 * estimateRouteFit works from the vehicle's charged energy and distance with fixed limits, while
 * toRouteFit translates an assessment by the platform. Both answer with translation keys for the
 * texts, and only the platform's assessment can add free text.
 */
import type { FleetVehicleRouteReadiness } from "#app/fleet/vehicles";
import { RouteReadinessStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { VehicleEnergyRow } from "./energy-analysis";

/** What an electric van is taken to need and to reach while its own receipts say nothing. */
const USUAL_KWH_PER_100_KM = 28;
/**
 * Used for every vehicle, even one with its own consumption; receipts change the estimated energy,
 * not the reserve.
 */
const USUAL_RANGE_KM = 220;
const HIGH_RISK_RESERVE_KM = 20;
const RISKY_RESERVE_KM = 50;

export type RouteFitStatus = "unknown" | "fit" | "risky" | "high_risk";

/** Whether an electric vehicle can drive a route and still has something left. */
export type RouteFit = {
  status: RouteFitStatus;
  labelKey: `routeFit.labels.${"unknown" | "noEvProfile" | "fit" | "risky" | "highRisk"}`;
  detailKey: `routeFit.details.${
    | "unknown"
    | "selectVehicle"
    | "noChargingEvidence"
    | "highRisk"
    | "defaultConsumption"
    | "thinReserve"
    | "fit"}`;
  /** The platform's own words. */
  detail?: string;
  estimatedKwh: number | null;
  /**
   * Null when unknown. An estimate can be negative: a route of 250 km gives -30.
   */
  reserveKm: number | null;
};

const nothing = { status: "unknown", estimatedKwh: null, reserveKm: null } as const;

/** By the receipts of the vehicle. */
export function estimateRouteFit(
  row: Pick<VehicleEnergyRow, "electricKwh" | "distanceKm"> | undefined,
  routeKm: number,
): RouteFit {
  // A missing distance for the route is answered like a missing vehicle, before the receipts are
  // looked at.
  if (!row || routeKm <= 0) {
    return { ...nothing, labelKey: "routeFit.labels.unknown", detailKey: "routeFit.details.selectVehicle" };
  }
  if (row.electricKwh <= 0) {
    return { ...nothing, labelKey: "routeFit.labels.noEvProfile", detailKey: "routeFit.details.noChargingEvidence" };
  }
  const isMeasured = row.distanceKm > 0;
  // 54 kWh over 200 km are 27 per 100 km, so a route of 100 km needs 27 kWh. The usual value also
  // spares the division by a distance of 0.
  const consumption = isMeasured ? (row.electricKwh / row.distanceKm) * 100 : USUAL_KWH_PER_100_KM;
  const reserveKm = USUAL_RANGE_KM - routeKm;
  const estimate = { estimatedKwh: (routeKm * consumption) / 100, reserveKm };
  // Comes before the check for measured consumption, so a route that is too long stays high risk
  // even when the consumption is only assumed. Exactly 20 km left is no longer high risk.
  if (reserveKm < HIGH_RISK_RESERVE_KM) {
    const texts = { labelKey: "routeFit.labels.highRisk", detailKey: "routeFit.details.highRisk" } as const;
    return { status: "high_risk", ...texts, ...estimate };
  }
  // Without a known distance the answer is never better than risky, however short the route; the
  // detail then names the assumed consumption as the reason.
  if (reserveKm < RISKY_RESERVE_KM || !isMeasured) {
    const detailKey = isMeasured ? "routeFit.details.thinReserve" : "routeFit.details.defaultConsumption";
    return { status: "risky", labelKey: "routeFit.labels.risky", detailKey, ...estimate };
  }
  return { status: "fit", labelKey: "routeFit.labels.fit", detailKey: "routeFit.details.fit", ...estimate };
}

type Readiness = Pick<
  FleetVehicleRouteReadiness,
  "status" | "recommendation" | "reasons" | "estimatedEnergyKwh" | "estimatedReserveKm" | "practicalRangeKm"
>;

/** As the platform sees it. */
export function toRouteFit(readiness: Readiness): RouteFit {
  const { FIT, RISKY, HIGH_RISK } = RouteReadinessStatus;
  // A status that is not listed, such as an unspecified one, gets the unknown look below.
  const looks = new Map<RouteReadinessStatus, Pick<RouteFit, "status" | "labelKey">>([
    [FIT, { status: "fit", labelKey: "routeFit.labels.fit" }],
    [RISKY, { status: "risky", labelKey: "routeFit.labels.risky" }],
    [HIGH_RISK, { status: "high_risk", labelKey: "routeFit.labels.highRisk" }],
  ]);
  // An empty recommendation gives way to the first reason as null does. With neither, the field is
  // left out of the result.
  const detail = readiness.recommendation || readiness.reasons[0];
  // An energy of 0 means no estimate. The reserve hangs on the practical range instead of its own
  // value, so a reserve of 0 or less survives when the range is known.
  return {
    ...(looks.get(readiness.status) ?? { status: "unknown", labelKey: "routeFit.labels.unknown" }),
    detailKey: "routeFit.details.unknown",
    ...(detail && { detail }),
    estimatedKwh: readiness.estimatedEnergyKwh > 0 ? readiness.estimatedEnergyKwh : null,
    reserveKm: readiness.practicalRangeKm > 0 ? readiness.estimatedReserveKm : null,
  };
}
