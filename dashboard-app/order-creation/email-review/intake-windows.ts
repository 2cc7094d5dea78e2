import { DISPLAY_TIME_ZONE, type TimeWindowInput } from "#app/runtime";
import { TimeWindowType } from "#sdk/gen/orders/v1/order_pb";

/** Day and times of one stop as they were read from a text: "2026-05-04", "09:30". Each may be empty. */
export type IntakeTimes = { date: string; time: string; timeEnd: string };

/** When goods are wanted where, as an order was read. */
export type IntakeRouteTimes = { pickup: IntakeTimes; stops: readonly IntakeTimes[]; dropoff: IntakeTimes };

export function isIntakeDate(text: string): boolean {
  const noon = new Date(`${text}T12:00:00Z`);
  return /^\d{4}-\d{2}-\d{2}$/.test(text) && !Number.isNaN(noon.getTime()) && noon.toISOString().startsWith(text);
}

export const isIntakeTime = (text: string): boolean => /^(?:[01]\d|2[0-3]):[0-5]\d$/.test(text);

/** The window of a stop; nothing when none was named, null when it cannot be. */
function pointWindow({ date, time, timeEnd }: IntakeTimes, base = ""): TimeWindowInput | null | undefined {
  if (!date && !time && !timeEnd) return undefined;
  const day = date || base;
  const isPossible =
    isIntakeDate(day) &&
    day >= base &&
    [time, timeEnd].every((text) => !text || isIntakeTime(text)) &&
    (!time || !timeEnd || timeEnd >= time);
  if (!isPossible) return null;
  const start = time || (timeEnd ? "" : "00:00");
  return {
    ...(start && { start: `${day}T${start}` }),
    end: `${day}T${timeEnd || time || "23:59"}`,
    timeZone: DISPLAY_TIME_ZONE,
    windowType: TimeWindowType.HARD,
  };
}

/** The windows of all stops from the pickup on; null for one that cannot be. */
export function intakeWindowsFromDraft({
  pickup,
  stops,
  dropoff,
}: IntakeRouteTimes): (TimeWindowInput | null | undefined)[] {
  const base = isIntakeDate(pickup.date) ? pickup.date : "";
  const isRange = pickup.timeEnd !== "" && base !== "" && isIntakeTime(pickup.time);
  return [
    isRange ? pointWindow(pickup, base) : undefined,
    ...[...stops, dropoff].map((stop) => pointWindow(stop, base)),
  ];
}

/** The same without those that cannot be. A pickup without an end is wanted at its very minute. */
export function intakeWindowsWithPickupPoint(times: IntakeRouteTimes): (TimeWindowInput | undefined)[] {
  const [pickup, ...others] = intakeWindowsFromDraft(times).map((window) => window ?? undefined);
  const { date, time } = times.pickup;
  const point =
    isIntakeDate(date) && isIntakeTime(time)
      ? {
          start: `${date}T${time}`,
          end: `${date}T${time}`,
          timeZone: DISPLAY_TIME_ZONE,
          windowType: TimeWindowType.HARD,
        }
      : undefined;
  return [pickup ?? point, ...others];
}
