/** What driving a route takes. */
export type RouteCost = { durationSeconds: number; distanceMeters: number };

type Difference = { value: string; saves: boolean };

const MINUTES_PER_HOUR = 60;

function formatUnit(value: number, unit: "minute" | "hour" | "kilometer", locale: string, digits = 0): string {
  return new Intl.NumberFormat(locale, {
    style: "unit",
    unit,
    unitDisplay: "short",
    minimumFractionDigits: digits,
    maximumFractionDigits: digits,
  }).format(value);
}

/** "12 min", "2 hr" or "1 hr 5 min", in the words of the language. */
export function formatDriveDuration(minutes: number, locale: string): string {
  const hours = Math.floor(minutes / MINUTES_PER_HOUR);
  const rest = minutes % MINUTES_PER_HOUR;
  if (hours === 0) return formatUnit(rest, "minute", locale);
  const hoursText = formatUnit(hours, "hour", locale);
  return rest === 0 ? hoursText : `${hoursText} ${formatUnit(rest, "minute", locale)}`;
}

/** What a new order of the stops saves or costs against the one before; null when nobody would notice. */
export function compareRouteCost(
  cost: RouteCost,
  baseline: RouteCost,
  locale: string,
): { time?: Difference; distance?: Difference } | null {
  const minutes = Math.round((baseline.durationSeconds - cost.durationSeconds) / 60);
  const kilometers = Math.round((baseline.distanceMeters - cost.distanceMeters) / 100) / 10;
  if (minutes === 0 && kilometers === 0) return null;
  return {
    ...(minutes !== 0 && { time: { value: formatDriveDuration(Math.abs(minutes), locale), saves: minutes > 0 } }),
    ...(kilometers !== 0 && {
      distance: { value: formatUnit(Math.abs(kilometers), "kilometer", locale, 1), saves: kilometers > 0 },
    }),
  };
}
