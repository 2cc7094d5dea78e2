import {
  clockOfMinute,
  DISPLAY_TIME_ZONE,
  formatZonedTime,
  localDateKey,
  zonedCalendarDay,
  zonedDateAndTimeToUtc,
} from "#app/runtime";

/**
 * When the pickup begins: a day, as calendars on this device show it (its local midnight), and a time such as "09:30". Both
 * are meant by the clocks of the dashboard's zone, whatever zone this device is in; booking pages mean their own.
 */
export type PickupSchedule = { date: Date; time: string };

const MINUTE_MS = 60_000;
const SLOT_MINUTES = 30;
const DAY_MINUTES = 1440;

// biome-ignore lint/plugin: the day that a calendar on this device shows
const midnightOf = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate());

export function timeSlots(stepMinutes: number): string[] {
  return Array.from({ length: Math.ceil(DAY_MINUTES / stepMinutes) }, (_, index) => clockOfMinute(index * stepMinutes));
}

export const PICKUP_SLOTS: readonly string[] = Object.freeze(timeSlots(SLOT_MINUTES));

export function nextHalfHourSlot(now: Date): Date {
  // Counted in time passed: on the night when an hour comes twice, the clock alone would lead back.
  const slotMs = SLOT_MINUTES * MINUTE_MS;
  return new Date((Math.floor(now.getTime() / slotMs) + 1) * slotMs);
}

/** Whether a pickup means "as soon as possible" at that moment. The form moves such a one on with the clock. */
export const isSoonestPickup = (pickup: Date, now: Date): boolean => pickup <= nextHalfHourSlot(now);

export function pickupTimeOn(date: Date, time: string, timeZone = DISPLAY_TIME_ZONE): Date | null {
  if (!/^([01]\d|2[0-3]):[0-5]\d$/.test(time) || Number.isNaN(date.getTime())) return null;
  const day = localDateKey(date);
  return zonedDateAndTimeToUtc(day, time, timeZone);
}

export const pickupScheduleAt = (pickup: Date, timeZone = DISPLAY_TIME_ZONE): PickupSchedule => ({
  date: midnightOf(zonedCalendarDay(pickup, timeZone)),
  time: formatZonedTime(pickup, timeZone),
});

/** The next half hour, which after 23:30 lies on the next day. */
export const defaultPickupSchedule = (now: Date, timeZone?: string): PickupSchedule =>
  pickupScheduleAt(nextHalfHourSlot(now), timeZone);

export function keepOrDefaultPickupSchedule(schedule: PickupSchedule, now: Date, timeZone?: string): PickupSchedule {
  const pickup = pickupTimeOn(schedule.date, schedule.time, timeZone);
  return pickup && pickup > now ? schedule : defaultPickupSchedule(now, timeZone);
}

/** The times that can still be chosen on the schedule's day. */
export function availablePickupSlots({ date, time }: PickupSchedule, now: Date, timeZone?: string): string[] {
  const isAhead = (slot: string) => (pickupTimeOn(date, slot, timeZone) ?? now) > now;
  const slots = PICKUP_SLOTS.filter(isAhead);
  return isAhead(time) && !slots.includes(time) ? [...slots, time].sort() : slots;
}

export function normalizePickupSchedule(date: Date, time: string, now: Date, timeZone?: string): PickupSchedule {
  const twoDigitTime = time.trim().replace(/^\d:/, "0$&");
  const schedule = keepOrDefaultPickupSchedule({ date, time: twoDigitTime }, now, timeZone);
  return { ...schedule, date: midnightOf(schedule.date) };
}

export function resolvePickupDateTime(date: Date, time: string, now: Date): Date {
  const schedule = normalizePickupSchedule(date, time, now);
  return pickupTimeOn(schedule.date, schedule.time) ?? nextHalfHourSlot(now);
}
