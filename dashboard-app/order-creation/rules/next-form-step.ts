import { classifyStopExclusion, type ServiceAreaConfig, type StopExclusion } from "#sdk/forms";
import type { OrderStop } from "./order-stop";
import { isStopArea, isStopLocated } from "./stop-place";

/** What keeps a route from being driven: a stop without address, with half of one, or out of reach. */
export type RouteIssue = {
  kind: "missing" | "area" | "outside";
  /** Position of the stop. */
  index: number;
};

/** The first thing that is wrong with a route, in the order in which it is typed. */
export function findRouteIssue(
  stops: readonly OrderStop[],
  serviceArea?: ServiceAreaConfig | null,
): RouteIssue | undefined {
  for (const [index, stop] of stops.entries()) {
    if (!isStopLocated(stop)) return { kind: "missing", index };
    if (isStopArea(stop)) return { kind: "area", index };
  }
  const failed = serviceArea && stopExclusion(stops, serviceArea)?.failedStopIndex;
  return typeof failed === "number" ? { kind: "outside", index: failed } : undefined;
}

const toPoint = ({ latitude = 0, longitude = 0 }: OrderStop) => ({ latitude, longitude });

function stopExclusion(stops: readonly OrderStop[], serviceArea: ServiceAreaConfig): StopExclusion | undefined {
  const [pickup, ...others] = stops.map(toPoint);
  const dropoff = others.pop();
  return pickup && dropoff && classifyStopExclusion(serviceArea, pickup, dropoff, others);
}

export type OrderFormInput = {
  stops: readonly OrderStop[];
  selectedVehicle: string | null;
  availableVehicleTypes: readonly { id: string }[];
};

/** Why an order cannot be reviewed yet, as a text of the order form. */
export function orderFormError({
  stops,
  selectedVehicle,
  availableVehicleTypes,
}: OrderFormInput): "toastInvalidLocations" | "toastSelectVehicle" | undefined {
  if (stops.length < 2) return "toastInvalidLocations";
  if (!availableVehicleTypes.some(({ id }) => id === selectedVehicle)) return "toastSelectVehicle";
  const ends = [stops[0], stops.at(-1)];
  // 0 stands for a coordinate that nobody knows.
  return ends.some((stop) => !stop?.latitude || !stop.longitude) ? "toastInvalidLocations" : undefined;
}

const ISSUE_STEPS = {
  missing: { pickup: "addPickup", dropoff: "addDropoff", stop: "addStop" },
  area: { pickup: "changePickup", dropoff: "changeDropoff", stop: "changeStop" },
  outside: { pickup: "changePickup", dropoff: "changeDropoff", stop: "changeStop" },
} as const;

/** What the main button of the form offers next. */
export function nextFormStep(
  input: OrderFormInput,
  issue: RouteIssue | undefined,
): { key: "chooseVehicle" | "continue" | (typeof ISSUE_STEPS)[RouteIssue["kind"]]["pickup" | "dropoff" | "stop"] } {
  const stop = issue && input.stops[issue.index];
  if (issue && stop) return { key: ISSUE_STEPS[issue.kind][stop.type] };
  return { key: orderFormError(input) === "toastSelectVehicle" ? "chooseVehicle" : "continue" };
}
