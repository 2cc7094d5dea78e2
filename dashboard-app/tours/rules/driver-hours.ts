/*
 * Turns the result of a driver hours check into message keys with values, which a screen then
 * translates. The verdict is built from the violations, the planned breaks and the used time, in
 * that order of weight: the first that applies becomes the headline, and the rest is listed as
 * details. Durations pass through one rounding to whole minutes, so the texts agree with each
 * other. A separate function merges the breaks into the list of stops for display.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { formatMinutes } from "#app/orders";
import {
  type CheckDriverHoursResponse,
  DriverHoursAssumption,
  type DriverHoursBreak,
  type DriverHoursFinding,
  DriverHoursRuleSet,
  DriverHoursViolation,
} from "#sdk/gen/dispatch/v1/dispatch_pb";

export type DriverHoursCheckResult = CheckDriverHoursResponse;

/** The check as a screen knows it; the last result stays while a new one is worked out. */
export type DriverHoursCheckState = { result: DriverHoursCheckResult | undefined; checking: boolean; failed: boolean };

type Values = Record<string, string | number>;

/**
 * `UNSPECIFIED` shares the text of a missing break, which is also the fallback for codes that this
 * table does not know.
 */
const violationKeys = {
  [DriverHoursViolation.UNSPECIFIED]: "violations.breakMissing",
  [DriverHoursViolation.DAILY_DRIVING_EXTENDED]: "violations.dailyDrivingExtended",
  [DriverHoursViolation.DAILY_DRIVING_EXCEEDED]: "violations.dailyDrivingExceeded",
  [DriverHoursViolation.DAILY_REST]: "violations.dailyRest",
  [DriverHoursViolation.DAILY_WORK_EXCEEDED]: "violations.dailyWorkExceeded",
  [DriverHoursViolation.BREAK_MISSING]: "violations.breakMissing",
} as const;

/**
 * Assumptions without an entry, `UNSPECIFIED` among them, are left out of the verdict.
 */
const assumptionKeys = {
  [DriverHoursAssumption.DRIVER_STARTS_RESTED]: "assumptions.driverStartsRested",
  [DriverHoursAssumption.STARTS_AT_FIRST_STOP]: "assumptions.startsAtFirstStop",
  [DriverHoursAssumption.DEFAULT_STOP_TIME]: "assumptions.defaultStopTime",
  [DriverHoursAssumption.NO_VEHICLE]: "assumptions.noVehicle",
  [DriverHoursAssumption.VEHICLE_CLASS_UNKNOWN]: "assumptions.vehicleClassUnknown",
  [DriverHoursAssumption.TRUCK_DRIVE_TIME]: "assumptions.truckDriveTime",
} as const;

type UsageKey = "usage.driving" | "usage.working";
type AssumptionKey = (typeof assumptionKeys)[keyof typeof assumptionKeys];

/** A text of the `tourSheet.driverHours` catalog with its values. */
export type DriverHoursMessage = {
  key: (typeof violationKeys)[DriverHoursViolation] | UsageKey | "breaks" | "fitsDriving" | "fitsWorking" | "breakRow";
  values: Values;
};

export type DriverHoursVerdict = {
  tone: "ok" | "attention";
  headline: DriverHoursMessage;
  details: DriverHoursMessage[];
  assumptions: AssumptionKey[];
};

/**
 * Rounds up, so that a started minute counts and a small excess does not show as zero: 59 s gives
 * 1, 7500 s gives 125.
 */
const minutesOf = (seconds: bigint | number) => Math.ceil(Number(seconds) / 60);

/** "2:05 h" */
export function formatHoursMinutes(seconds: bigint | number): string {
  const minutes = minutesOf(seconds);
  // 125 minutes become 2 and 5, padded to "2:05 h". Hours are not wrapped at 24.
  return `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, "0")} h`;
}

/** "9 h" */
export function formatHoursLimit(seconds: bigint | number): string {
  const minutes = minutesOf(seconds);
  // Full hours lose their minutes: 36,000 s give "10 h", while 34,200 s give "9:30 h".
  return minutes % 60 === 0 ? `${minutes / 60} h` : formatHoursMinutes(seconds);
}

export function formatExcess(seconds: bigint | number, locale: string): string {
  const minutes = minutesOf(seconds);
  // The limit is checked after rounding: 1800 s read as 30 minutes, but 3570 s round up to 60 and
  // read "1:00 h".
  return minutes < 60 ? formatMinutes(minutes, locale) : formatHoursMinutes(seconds);
}

export const driverHoursViolationMessage = (
  { code, excessSeconds, afterStopNumber }: DriverHoursFinding,
  locale: string,
): DriverHoursMessage => ({
  key: violationKeys[code] ?? "violations.breakMissing",
  values: { excess: formatExcess(excessSeconds, locale), stop: afterStopNumber },
});

/** How much of the allowed time the tour takes; driving counts only for vehicles under the EU rules. */
export function driverHoursUsageLines(
  result: DriverHoursCheckResult,
): [{ key: UsageKey; values: Values }, ...{ key: UsageKey; values: Values }[]] {
  const line = (key: UsageKey, used: bigint, limit: bigint) => ({
    key,
    values: { used: formatHoursMinutes(used), limit: formatHoursLimit(limit) },
  });
  const working = line("usage.working", result.workingSeconds, result.workingLimitSeconds);
  // The tuple type promises at least one line, which lets the verdict take the first without a
  // check. Under the EU rules driving stands first and therefore becomes the headline when all is
  // well.
  if (result.ruleSet !== DriverHoursRuleSet.EU_561_AND_ARBZG) return [working];
  return [line("usage.driving", result.drivingSeconds, result.drivingLimitSeconds), working];
}

export function driverHoursBreakMessage(
  { durationSeconds, start }: DriverHoursBreak,
  locale: string,
  formatTime: (date: Date) => string,
): DriverHoursMessage {
  // A break without a start time gets an empty text, so the message still has its `time` value.
  const time = start ? formatTime(timestampDate(start)) : "";
  return { key: "breakRow", values: { duration: formatMinutes(minutesOf(durationSeconds), locale), time } };
}

/** Whether a tour can be driven within the rules, in one line and what there is to add. It never forbids anything. */
export function driverHoursVerdict(result: DriverHoursCheckResult, locale: string): DriverHoursVerdict {
  const usage = driverHoursUsageLines(result);
  const assumptions = result.assumptions.flatMap(
    (assumption) => assumptionKeys[assumption as keyof typeof assumptionKeys] ?? [],
  );
  // The order of the findings counts: the first becomes the headline, the others lead the details,
  // ahead of the usage lines. Breaks are not mentioned in this case.
  const [violation, ...others] = result.violations.map((entry) => driverHoursViolationMessage(entry, locale));
  if (violation) return { tone: "attention", headline: violation, details: [...others, ...usage], assumptions };

  // Each stop number is named once. Breaks after 3, 3 and 5 give the list "3 and 5" in English and
  // a count of 2.
  const stops = [...new Set(result.breaks.map(({ afterStopNumber }) => String(afterStopNumber)))];
  if (stops.length > 0) {
    const list = new Intl.ListFormat(locale, { type: "conjunction" }).format(stops);
    const headline = { key: "breaks" as const, values: { count: stops.length, stops: list } };
    return { tone: "attention", headline, details: usage, assumptions };
  }
  // Nothing to object to: the first usage line moves into the headline and only the remaining ones
  // stay as details, so no figure appears twice.
  const [first, ...rest] = usage;
  const key = first.key === "usage.driving" ? "fitsDriving" : "fitsWorking";
  return { tone: "ok", headline: { key, values: first.values }, details: rest, assumptions };
}

export type StopOrBreak<View> = { kind: "stop"; view: View } | { kind: "break"; pause: DriverHoursBreak };

/** Puts planned breaks between the stops after which they are due. */
export function interleaveStopsAndBreaks<View extends { number?: number | undefined }>(
  views: readonly View[],
  breaks: readonly DriverHoursBreak[],
): StopOrBreak<View>[] {
  // Several breaks after the same number keep their given order.
  const after = (number: number) =>
    breaks
      .filter(({ afterStopNumber }) => afterStopNumber === number)
      .map((pause): StopOrBreak<View> => ({ kind: "break", pause }));
  // Breaks with number 0 come before all stops. A break whose number no view carries does not
  // appear in the list.
  return [
    ...after(0),
    ...views.flatMap((view, index): StopOrBreak<View>[] => {
      const { number } = view;
      // Stops may share a number, and the break belongs behind the last of them. With 1, 2, 2 and
      // a view without number, a break after 2 follows the third view. Equal numbers have to stand
      // side by side; otherwise the break would be repeated behind each group.
      const isLastOfNumber = number !== undefined && views[index + 1]?.number !== number;
      return [{ kind: "stop", view }, ...(isLastOfNumber ? after(number) : [])];
    }),
  ];
}
