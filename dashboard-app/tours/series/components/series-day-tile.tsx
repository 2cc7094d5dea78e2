/*
 * Draws one day of a series as a small bordered tile, weekday above date, with colours chosen by
 * the tone. The tile does no date work: callers hand it finished strings, and the hook here
 * supplies the function that makes the date string. Attributes for a span pass through to the
 * outer element, and a given class name is merged after the tone's.
 */
import { type ComponentPropsWithRef, useMemo } from "react";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";
import type { SeriesDayTone } from "../rules/series-day-tone";
import { noonOf } from "../rules/weekdays";

const tones: Record<SeriesDayTone, string> = {
  normal: "border-trovela-creme bg-white text-trovela-navy",
  attention: "border-amber-border bg-amber-bg text-trovela-navy",
  off: "border-trovela-creme border-dashed text-trovela-grey",
};

/** "31/03" for a day such as "2026-03-31". */
export function useShortDay(): (dateKey: string) => string {
  const locale = useLocale();
  return useMemo(() => {
    // Building a formatter is costly, so one is kept per locale. The fixed zone makes the text
    // independent of the browser's own zone.
    const format = new Intl.DateTimeFormat(locale, { day: "2-digit", month: "2-digit", timeZone: "UTC" });
    return (dateKey) => format.format(noonOf(dateKey));
  }, [locale]);
}

type SeriesDayTileProps = ComponentPropsWithRef<"span"> & {
  tone: SeriesDayTone;
  weekday: string;
  day: string;
  /** Somebody has changed this day by hand. */
  isMarked?: boolean;
};

/** One day of a series. */
export function SeriesDayTile({ tone, weekday, day, isMarked = false, className, ...props }: SeriesDayTileProps) {
  return (
    <span
      {...props}
      className={cn(
        "relative flex w-14 flex-col items-center rounded-md border px-1 py-1 text-xs leading-4",
        tones[tone],
        className,
      )}
    >
      <span>{weekday}</span>
      <span className={cn("font-semibold tabular-nums", tone === "off" && "line-through")}>{day}</span>
      {isMarked && <span className="absolute end-1 top-1 size-1.5 rounded-full bg-trovela-navy" />}
    </span>
  );
}
