/*
 * Asks for a preview of a recurrence rule and shows each returned date as a tile, with holidays
 * spelled out below. Each date is first turned into a string key, and days listed in `skipped` are
 * marked over what the preview says. Tiles, tooltips and the holiday line all read that merged
 * list.
 */
import { fromProtoDate, hasFailedToLoad } from "#app/runtime";
import type { RecurrenceRule } from "#sdk/gen/orders/v1/recurrence_pb";
import { SeriesOccurrenceStatus } from "#sdk/gen/orders/v1/series_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { useSeriesDayFormatter } from "../data/series-text";
import { useSeriesPreview } from "../data/use-series";
import { isoWeekday, shortWeekdayName } from "../rules/weekdays";
import { SeriesDayTile, useShortDay } from "./series-day-tile";

type SeriesDatesPreviewProps = {
  rule: RecurrenceRule | undefined;
  timeZone: string;
  previewFrom?: string | undefined;
  /**
   * Null, undefined and an empty text all leave the line out.
   */
  hint?: string | null;
  /** Days on which the series was called off. */
  skipped?: readonly string[] | undefined;
};

const { HOLIDAY, SKIPPED, EXTRA } = SeriesOccurrenceStatus;

/** The next days on which something will be created, as the platform works them out. */
export function SeriesDatesPreview({ rule, timeZone, previewFrom, hint, skipped = [] }: SeriesDatesPreviewProps) {
  const t = useTranslations("series");
  const locale = useLocale();
  const dayOf = useSeriesDayFormatter();
  const shortDay = useShortDay();
  const preview = useSeriesPreview(rule, timeZone, previewFrom);
  const hasFailed = hasFailedToLoad(preview);
  // While there is no data the list is simply empty, and a failure is told apart by `hasFailed`.
  const dates = (preview.data?.dates ?? []).map(({ date, ...entry }) => {
    // `skipped` must write its days in the same form as this key, or they will not match.
    const key = fromProtoDate(date);
    return { ...entry, key, kind: skipped.includes(key) ? SKIPPED : entry.kind };
  });
  // Filtered after the merge: a holiday that is also in `skipped` counts as skipped and is not
  // named here.
  const holidays = dates
    .filter(({ kind }) => kind === HOLIDAY)
    .map(({ key, holidayName: name }) =>
      name ? t("sheet.holidayDate", { date: dayOf(key), name }) : `${dayOf(key)} ${t("days.holiday")}`,
    );
  // A failure replaces the tiles and hides the holiday line, but the hint stays. The tiles are
  // hidden from screen readers, so each item repeats its tooltip as hidden text. Holidays and
  // skipped days keep their place in the row in the "off" tone, and extra days get a plus before
  // the weekday.
  return (
    <section aria-label={t("form.nextDates")} className="flex flex-col gap-2 text-sm">
      <h4 className="font-medium">{t("form.nextDates")}</h4>
      {hasFailed ? (
        <p role="alert" className="text-destructive">
          {t("form.previewFailed")}
        </p>
      ) : (
        <ul aria-busy={preview.isFetching} className="flex min-h-12 flex-wrap gap-1.5">
          {dates.map(({ key, kind, holidayName }) => (
            <li key={key} title={joinFacts([dayOf(key), kind === SKIPPED ? t("days.skipped") : holidayName])}>
              <span className="sr-only">
                {joinFacts([dayOf(key), kind === SKIPPED ? t("days.skipped") : holidayName])}
              </span>
              <SeriesDayTile
                aria-hidden="true"
                tone={kind === HOLIDAY || kind === SKIPPED ? "off" : "normal"}
                weekday={`${kind === EXTRA ? "+ " : ""}${shortWeekdayName(isoWeekday(key), locale)}`}
                day={shortDay(key)}
              />
            </li>
          ))}
        </ul>
      )}
      {holidays.length > 0 && !hasFailed && <p className="text-trovela-grey text-xs">{joinFacts(holidays)}</p>}
      {hint && <p className="text-trovela-grey text-xs">{hint}</p>}
    </section>
  );
}
