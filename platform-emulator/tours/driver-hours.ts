/*
 * Checks a planned tour against limits for driving, work and rest, and says where breaks fall.
 * checkDriverHours turns the draft's stops into places and picks lorry or light rules from the
 * vehicle; checkHours then walks the places once, keeping four running totals in seconds, and
 * compares three of them with the limits at the end. The response also lists what was assumed
 * rather than known.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  type CheckDriverHoursResponse,
  CheckDriverHoursResponseSchema,
  type DispatchService,
  DriverHoursAssumption,
  DriverHoursRuleSet,
  DriverHoursViolation,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Backend } from "../backend";
import { type Point, routeLength } from "../geo/route-length";
import { orderPlaces } from "../orders/order-route";
import { callerWith } from "../rpc/caller-context";

const HOUR = 3600;
const STOP_SECONDS = 600;
const LIGHT_TYPES = ["small-van", "long-van", "box-van"];

type Rules = { isTruck: boolean; start: Date };

/** Adds up driving and work along the stops and puts the breaks where the rules want them. */
export function checkHours(points: readonly Point[], { isTruck, start }: Rules): CheckDriverHoursResponse {
  // A lorry's driver rests after four and a half hours at the wheel, any other after six hours of work.
  const rest = isTruck ? { after: 4.5 * HOUR, length: 45 * 60 } : { after: 6 * HOUR, length: 30 * 60 };
  const breaks: { afterStopNumber: number; durationSeconds: bigint; start: ReturnType<typeof timestampFromDate> }[] =
    [];
  // Breaks lengthen elapsed but not working, so only the check on daily rest feels them.
  let [driving, working, sinceBreak, elapsed] = [0, 0, 0, 0];
  for (const [index, point] of points.entries()) {
    const from = points[index - 1];
    // Rounded because BigInt throws on a fraction when the totals are converted below.
    const drive = from ? Math.round(routeLength([from, point]).durationSeconds * (isTruck ? 1.15 : 1)) : 0;
    const counted = isTruck ? drive : drive + STOP_SECONDS;
    // The break goes before the drive that would pass the limit, at the stop just finished; index
    // is that stop's number counted from 1. A lorry with legs of 3 and 2 hours would reach 5, so
    // it rests after stop 2, 12000 seconds after the start.
    if (sinceBreak + counted > rest.after && index > 0) {
      const at = timestampFromDate(new Date(start.getTime() + elapsed * 1000));
      breaks.push({ afterStopNumber: index, durationSeconds: BigInt(rest.length), start: at });
      sinceBreak = 0;
      elapsed += rest.length;
    }
    driving += drive;
    working += drive + STOP_SECONDS;
    sinceBreak += counted;
    elapsed += drive + STOP_SECONDS;
  }

  const { DAILY_DRIVING_EXTENDED, DAILY_DRIVING_EXCEEDED, DAILY_REST, DAILY_WORK_EXCEEDED } = DriverHoursViolation;
  // Reaching a limit exactly is no violation.
  const over = (code: DriverHoursViolation, seconds: number, limit: number) =>
    seconds > limit ? [{ code, excessSeconds: BigInt(seconds - limit) }] : [];
  // Up to 10 hours the excess is measured from 9, above that from 10: 9.5 hours give EXTENDED and
  // 10.5 hours EXCEEDED, each 1800 seconds over.
  const drivingCode = driving > 10 * HOUR ? DAILY_DRIVING_EXCEEDED : DAILY_DRIVING_EXTENDED;
  const drivingLimit = driving > 10 * HOUR ? 10 * HOUR : 9 * HOUR;
  return create(CheckDriverHoursResponseSchema, {
    violations: [
      ...(isTruck ? over(drivingCode, driving, drivingLimit) : []),
      ...(isTruck ? over(DAILY_REST, elapsed, 15 * HOUR) : []),
      ...over(DAILY_WORK_EXCEEDED, working, 10 * HOUR),
    ],
    breaks,
    ruleSet: isTruck ? DriverHoursRuleSet.EU_561_AND_ARBZG : DriverHoursRuleSet.ARBZG,
    workingSeconds: BigInt(working),
    workingLimitSeconds: BigInt(10 * HOUR),
    drivingSeconds: BigInt(driving),
    drivingLimitSeconds: BigInt(9 * HOUR),
  });
}

export function driverHoursMethods({ store }: Backend): Partial<ServiceImpl<typeof DispatchService>> {
  const { DRIVER_STARTS_RESTED, DEFAULT_STOP_TIME, NO_VEHICLE, TRUCK_DRIVE_TIME } = DriverHoursAssumption;
  return {
    checkDriverHours: ({ organizationId, draft }, context) => {
      const caller = callerWith(context, "fleetControl", organizationId);
      const vehicle = store.fleetVehicles.get(draft?.fleetVehicleId ?? "");
      // A vehicle that is not found, or whose type is not listed as light, is treated as a lorry.
      const isTruck = !vehicle || !LIGHT_TYPES.includes(vehicle.vehicleTypeId);
      // A stop is dropped when its order is missing or belongs to another organization, or when
      // its waypoint is not found: findIndex then gives -1, and no place has that index.
      const points = (draft?.stops ?? []).flatMap(({ orderId, waypointId }) => {
        const order = store.orders.get(orderId);
        if (order?.organizationId !== caller.organizationId) return [];
        const place = order.routeWaypoints.findIndex((waypoint) => waypoint.waypointId === waypointId);
        return orderPlaces(order)[place] ?? [];
      });
      // Without a shift start the breaks are dated from the Unix epoch, so their times read as
      // distances from the start.
      const start = draft?.shiftStart ? timestampDate(draft.shiftStart) : new Date(0);
      const result = checkHours(points, { isTruck, start });
      result.assumptions = [
        DRIVER_STARTS_RESTED,
        DEFAULT_STOP_TIME,
        ...(vehicle ? [] : [NO_VEHICLE]),
        ...(isTruck ? [TRUCK_DRIVE_TIME] : []),
      ];
      return result;
    },
  };
}
