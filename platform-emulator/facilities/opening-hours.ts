/*
 * Cuts the opening hours of a site into slots, day by day in the site's own time zone. Each day's
 * hours are looked up first, then walked in steps, and minutes after midnight become instants.
 * Slots that reach outside the asked range are left out.
 */
import { TZDate } from "@date-fns/tz";
import type { Facility, FacilityCapacityPool } from "#sdk/gen/facilities/v1/facilities_pb";

type Slot = { start: Date; end: Date };

/** The slots that a site offers on the days of a range, by its opening hours in its own time zone. */
export function facilitySlots(facility: Facility, pool: FacilityCapacityPool, from: Date, to: Date): Slot[] {
  const slots: Slot[] = [];
  const day = new TZDate(from, facility.timeZone);
  day.setHours(0, 0, 0, 0);
  for (; day < to; day.setDate(day.getDate() + 1)) {
    for (const { startMinute, endMinute } of openingHours(facility, day)) {
      const step = pool.slotDurationMinutes + pool.bufferMinutes;
      // With slots of 60 minutes, a buffer of 15 and hours from 480 to 630, slots begin at 480 and
      // 555.
      for (let minute = startMinute; minute + pool.slotDurationMinutes <= endMinute; minute += step) {
        const start = atMinute(day, minute);
        const end = atMinute(day, minute + pool.slotDurationMinutes);
        if (start >= from && end <= to) slots.push({ start, end });
      }
    }
  }
  return slots;
}

function openingHours(facility: Facility, day: TZDate) {
  const date = [day.getFullYear(), day.getMonth() + 1, day.getDate()].map((part) => String(part).padStart(2, "0"));
  const exception = facility.dateExceptions.find((entry) => entry.date === date.join("-"));
  // An exception replaces the weekly hours of its date.
  if (exception) return exception.closed ? [] : [exception];
  // getDay gives 0 for Sunday, which the windows count as 7.
  return facility.operatingWindows.filter(({ weekday }) => weekday === (day.getDay() || 7));
}

function atMinute(day: TZDate, minute: number): Date {
  const time = new TZDate(day, day.timeZone ?? "Europe/Berlin");
  time.setHours(0, minute, 0, 0);
  return new Date(time.getTime());
}
