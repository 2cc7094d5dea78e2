/** When the pickup begins: a day (its local midnight) and a time such as "09:30". */
export type PickupSchedule = { date: Date; time: string };

const MINUTE_MS = 60_000;
const SLOT_MINUTES = 30;
const DAY_MINUTES = 1440;

const pad = (value: number) => String(value).padStart(2, "0");
const timeOf = (date: Date) => `${pad(date.getHours())}:${pad(date.getMinutes())}`;
const midnightOf = (date: Date) => new Date(date.getFullYear(), date.getMonth(), date.getDate());

export function timeSlots(stepMinutes: number): string[] {
  return Array.from({ length: Math.ceil(DAY_MINUTES / stepMinutes) }, (_, index) => {
    const minutes = index * stepMinutes;
    return `${pad(Math.floor(minutes / 60))}:${pad(minutes % 60)}`;
  });
}

export const PICKUP_SLOTS: readonly string[] = Object.freeze(timeSlots(SLOT_MINUTES));

export function nextHalfHourSlot(now: Date): Date {
  // Counted in time passed: on the night when an hour comes twice, the clock alone would lead back.
  const minuteStart = Math.floor(now.getTime() / MINUTE_MS) * MINUTE_MS;
  return new Date(minuteStart + (SLOT_MINUTES - (now.getMinutes() % SLOT_MINUTES)) * MINUTE_MS);
}

/** Whether a pickup means "as soon as possible" at that moment. The form moves such a one on with the clock. */
export const isSoonestPickup = (pickup: Date, now: Date): boolean => pickup <= nextHalfHourSlot(now);

export function pickupTimeOn(date: Date, time: string): Date | null {
  const [, hours, minutes] = /^([01]\d|2[0-3]):([0-5]\d)$/.exec(time) ?? [];
  if (!hours || !minutes || Number.isNaN(date.getTime())) return null;
  return new Date(date.getFullYear(), date.getMonth(), date.getDate(), Number(hours), Number(minutes));
}

export const pickupScheduleAt = (pickup: Date): PickupSchedule => ({ date: midnightOf(pickup), time: timeOf(pickup) });

/** The next half hour, which after 23:30 lies on the next day. */
export const defaultPickupSchedule = (now: Date): PickupSchedule => pickupScheduleAt(nextHalfHourSlot(now));

export function keepOrDefaultPickupSchedule(schedule: PickupSchedule, now: Date): PickupSchedule {
  const pickup = pickupTimeOn(schedule.date, schedule.time);
  return pickup && pickup > now ? schedule : defaultPickupSchedule(now);
}

/** The times that can still be chosen on the schedule's day. */
export function availablePickupSlots({ date, time }: PickupSchedule, now: Date): string[] {
  const isAhead = (slot: string) => (pickupTimeOn(date, slot) ?? now) > now;
  const slots = PICKUP_SLOTS.filter(isAhead);
  return isAhead(time) && !slots.includes(time) ? [...slots, time].sort() : slots;
}

export function normalizePickupSchedule(date: Date, time: string, now: Date): PickupSchedule {
  const twoDigitTime = time.trim().replace(/^\d:/, "0$&");
  const schedule = keepOrDefaultPickupSchedule({ date, time: twoDigitTime }, now);
  return { ...schedule, date: midnightOf(schedule.date) };
}

export function resolvePickupDateTime(date: Date, time: string, now: Date): Date {
  const schedule = normalizePickupSchedule(date, time, now);
  return pickupTimeOn(schedule.date, schedule.time) ?? nextHalfHourSlot(now);
}
