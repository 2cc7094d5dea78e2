/*
 * Translates between a stored facility and the text fields of its site form, checks what was
 * typed, and builds the request that saves it. A form starts empty or from a facility, is
 * validated after edits, and is then turned into a request. The request builder does no checking
 * of its own, so validation has to come first. It also needs the original facility to recognise
 * untouched days, whose stored windows can be finer than the form can show.
 */
import { clockOfMinute, isValidTimeZone } from "#app/runtime";
import {
  type Facility,
  FacilityBookingMode,
  type FacilityCapacityPool,
  type FacilityOperatingWindow,
} from "#sdk/gen/facilities/v1/facilities_pb";

/** ISO weekdays, Monday first. */
export const WEEKDAYS = [1, 2, 3, 4, 5, 6, 7] as const;
export type Weekday = (typeof WEEKDAYS)[number];

type Hours = { start: string; end: string };
export type DayHours = Hours & { enabled: boolean };
export type DateException = Hours & { date: string; closed: boolean };

/** How a site works, as its form holds it. Numbers are what has been typed. */
export type FacilitySiteForm = {
  timeZone: string;
  arrivalGraceMinutes: number;
  hours: Record<Weekday, DayHours>;
  /**
   * Kept as text, like the two fields below, so that an empty or half-typed entry can be held and
   * reported instead of turning into a number too early.
   */
  capacity: string;
  slotMinutes: string;
  bufferMinutes: string;
  resourceNames: string[];
  reviewRequired: boolean;
  exceptions: DateException[];
};

/**
 * Also fills in the times of closed days, so that a day switched on starts with sensible hours.
 */
const USUAL_HOURS: Hours = { start: "08:00", end: "17:00" };
const DEFAULT_TIME_ZONE = "Europe/Berlin";
export const ARRIVAL_GRACE_CHOICES = [0, 5, 10, 15, 30, 45, 60];

/**
 * Builds a fresh entry for every weekday. The cast is needed because Object.fromEntries loses the
 * key type.
 */
const hoursOf = (dayOf: (weekday: Weekday) => DayHours) =>
  Object.fromEntries(WEEKDAYS.map((weekday) => [weekday, dayOf(weekday)])) as Record<Weekday, DayHours>;

/** A new site: open on working days, one truck every half hour. */
export const emptyFacilitySiteForm = (): FacilitySiteForm => ({
  timeZone: DEFAULT_TIME_ZONE,
  arrivalGraceMinutes: 15,
  hours: hoursOf((weekday) => ({ ...USUAL_HOURS, enabled: weekday <= 5 })),
  capacity: "1",
  slotMinutes: "30",
  bufferMinutes: "0",
  resourceNames: [],
  reviewRequired: false,
  exceptions: [],
});

/**
 * The first active pool stands for the whole site; without a facility or an active pool the result
 * is undefined.
 */
export const primaryPool = (facility: Pick<Facility, "capacityPools"> | undefined): FacilityCapacityPool | undefined =>
  facility?.capacityPools.find(({ active }) => active);

/** The end of a day is written as its last minute: no clock shows 24:00. */
const toTime = (minute: number) => (minute >= 1440 ? "23:59" : clockOfMinute(minute));
/**
 * Relies on two-digit hours and minutes: "06:30" gives 6 * 60 + 30 = 390.
 */
const toMinute = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3));

/** Several windows on one day are edited as one, from the first opening to the last closing. */
export function facilitySiteFormFromFacility(facility: Facility): FacilitySiteForm {
  const pool = primaryPool(facility);
  // Capacity and slot length use || because an unset number arrives as 0, which is no valid value
  // for either. A buffer of 0 is valid, so there only a missing pool needs the fallback.
  return {
    timeZone: facility.timeZone || DEFAULT_TIME_ZONE,
    arrivalGraceMinutes: facility.arrivalGraceMinutes,
    hours: hoursOf((weekday) => {
      const windows = facility.operatingWindows.filter((window) => window.weekday === weekday);
      // Has to come before the minimum and maximum, which would be infinite for an empty list.
      if (windows.length === 0) return { ...USUAL_HOURS, enabled: false };
      const start = Math.min(...windows.map(({ startMinute }) => startMinute));
      const end = Math.max(...windows.map(({ endMinute }) => endMinute));
      return { enabled: true, start: toTime(start), end: toTime(end) };
    }),
    capacity: String(pool?.concurrentCapacity || 1),
    slotMinutes: String(pool?.slotDurationMinutes || 30),
    bufferMinutes: String(pool?.bufferMinutes ?? 0),
    resourceNames: pool?.resources.filter(({ active }) => active).map(({ name }) => name) ?? [],
    reviewRequired: pool?.bookingMode === FacilityBookingMode.REVIEW_REQUIRED,
    exceptions: facility.dateExceptions.map(({ date, closed, startMinute, endMinute }) => ({
      date,
      closed,
      start: toTime(startMinute),
      end: toTime(endMinute),
    })),
  };
}

type HoursProblem = "required" | "hoursOrder";
/**
 * The three records are present even when empty, while the optional keys exist only if there is a
 * problem. hasFacilitySiteProblem counts keys and depends on this.
 */
export type FacilitySiteProblems = {
  hoursByDay: Partial<Record<Weekday, HoursProblem>>;
  hours?: "noDays";
  capacity?: "capacityRange";
  slotMinutes?: "slotRange";
  bufferMinutes?: "bufferRange";
  timeZone?: "timeZone";
  resources: Record<number, "required">;
  exceptions: Record<number, HoursProblem | "invalidDate">;
};

/**
 * Demands the fixed width that toMinute slices by, and ends at 23:59, so 24:00 is refused.
 */
const TIME = /^(?:[01]\d|2[0-3]):[0-5]\d$/;

function hoursProblem({ start, end }: Hours): HoursProblem | undefined {
  if (!TIME.test(start) || !TIME.test(end)) return "required";
  // Equal times are refused as well, and so are hours across midnight: 22:00 to 06:00 compares
  // 1320 with 360.
  return toMinute(start) < toMinute(end) ? undefined : "hoursOrder";
}

/**
 * The digit test comes first because Number would turn an empty text into 0 and accept "7.5". Both
 * bounds are included.
 */
const isWithin = (text: string, min: number, max: number) =>
  /^\d+$/.test(text.trim()) && Number(text) >= min && Number(text) <= max;

/**
 * 30 February may parse as a day in March, depending on the engine, so the date is written out
 * again and compared. The NaN check must come first, since toISOString throws on an invalid date.
 */
function isCalendarDate(date: string): boolean {
  const parsed = new Date(`${date}T00:00Z`);
  return !Number.isNaN(parsed.getTime()) && parsed.toISOString().slice(0, 10) === date;
}

export function validateFacilitySiteForm(form: FacilitySiteForm): FacilitySiteProblems {
  const openDays = WEEKDAYS.filter((weekday) => form.hours[weekday].enabled);
  // The date is checked for closed exceptions too; their times are not, as they may be empty.
  const exceptionProblem = (exception: DateException) => {
    if (!isCalendarDate(exception.date)) return "invalidDate";
    return exception.closed ? undefined : hoursProblem(exception);
  };
  // Spreading false adds no key, so a field without a problem is absent, not undefined.
  return {
    hoursByDay: found(
      openDays,
      (weekday) => weekday,
      (weekday) => hoursProblem(form.hours[weekday]),
    ),
    ...(openDays.length === 0 && { hours: "noDays" }),
    ...(!isWithin(form.capacity, 1, 1000) && { capacity: "capacityRange" }),
    ...(!isWithin(form.slotMinutes, 5, 1440) && { slotMinutes: "slotRange" }),
    ...(!isWithin(form.bufferMinutes, 0, 240) && { bufferMinutes: "bufferRange" }),
    ...(!isValidTimeZone(form.timeZone) && { timeZone: "timeZone" }),
    resources: found(
      form.resourceNames,
      (_, index) => index,
      (name) => (name.trim() ? undefined : "required"),
    ),
    exceptions: found(form.exceptions, (_, index) => index, exceptionProblem),
  };
}

/** The entries that have a problem, by their keys. */
function found<Entry, Problem>(
  entries: readonly Entry[],
  keyOf: (entry: Entry, index: number) => number,
  problemOf: (entry: Entry) => Problem | undefined,
): Record<number, Problem> {
  // Entries without a problem vanish, but the others keep their original position as key: names
  // "A" and " " give { 1: "required" }.
  return Object.fromEntries(
    entries.flatMap((entry, index) => {
      const problem = problemOf(entry);
      return problem ? [[keyOf(entry, index), problem]] : [];
    }),
  );
}

/**
 * The optional keys are gathered into one object, so the same count of keys serves all four
 * groups.
 */
export const hasFacilitySiteProblem = ({ hoursByDay, resources, exceptions, ...single }: FacilitySiteProblems) =>
  [hoursByDay, resources, exceptions, single].some((problems) => Object.keys(problems).length > 0);

type OperatingWindow = Pick<FacilityOperatingWindow, "weekday" | "startMinute" | "endMinute">;

/** A day that nobody has touched keeps its windows, also when the form shows them as one. */
function operatingWindows(form: FacilitySiteForm, facility: Facility | undefined): OperatingWindow[] {
  // Runs the facility through the same conversion as the form, so that both sides of the
  // comparison below are written alike. A new site has nothing to compare with.
  const stored = facility && facilitySiteFormFromFacility(facility).hours;
  return WEEKDAYS.flatMap((weekday): OperatingWindow[] => {
    const { enabled, start, end } = form.hours[weekday];
    if (!enabled) return [];
    const before = stored?.[weekday];
    // The enabled check matters: a closed day already shows 08:00 to 17:00, so opening it
    // unchanged would otherwise pass as untouched and save no windows. Returning the stored
    // windows also keeps an end of 1440, which the form can only show as 23:59.
    if (before?.enabled && before.start === start && before.end === end) {
      return facility?.operatingWindows.filter((window) => window.weekday === weekday) ?? [];
    }
    return [{ weekday, startMinute: toMinute(start), endMinute: toMinute(end) }];
  });
}

/** What the platform is told of the site and of its docks. */
export function facilitySiteRequest(form: FacilitySiteForm, facility?: Facility) {
  // Closed exceptions send 0 for both minutes, whatever times are left in the form.
  return {
    site: {
      timeZone: form.timeZone.trim(),
      arrivalGraceMinutes: form.arrivalGraceMinutes,
      operatingWindows: operatingWindows(form, facility),
      dateExceptions: form.exceptions.map(({ date, closed, start, end }) => ({
        date,
        closed,
        startMinute: closed ? 0 : toMinute(start),
        endMinute: closed ? 0 : toMinute(end),
      })),
    },
    docks: {
      concurrentCapacity: Number(form.capacity),
      slotDurationMinutes: Number(form.slotMinutes),
      bufferMinutes: Number(form.bufferMinutes),
      bookingMode: form.reviewRequired ? FacilityBookingMode.REVIEW_REQUIRED : FacilityBookingMode.AUTO_CONFIRM,
      resourceNames: form.resourceNames.map((name) => name.trim()),
    },
  };
}
