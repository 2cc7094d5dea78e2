/*
 * Links a tour to the series it came from and shows any issue that the series reports for that
 * day. The series' label and its occurrences are read separately, so the row appears at once and
 * fills in as each arrives.
 */
import { Repeat } from "lucide-react";
import { fromProtoDate } from "#app/runtime";
import { useSeriesDayFormatter, useSeriesDayText, useSeriesDetail, useSeriesOccurrences } from "#app/tours/series";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";

type TourSeriesRowProps = { tour: Tour; onOpenSeries: (seriesId: string) => void };

/** The series that made a tour, and what is wrong with its day. */
export function TourSeriesRow({ tour, onOpenSeries }: TourSeriesRowProps) {
  const t = useTranslations("series");
  const dayOf = useSeriesDayFormatter();
  const dayText = useSeriesDayText();
  const date = fromProtoDate(tour.seriesDate);
  const { data } = useSeriesDetail(tour.seriesId);
  // The range begins and ends on the tour's own series date, so the first entry is the day that
  // matters here.
  const { data: occurrences } = useSeriesOccurrences(tour.seriesId, date, date);
  const day = occurrences?.days[0];
  // Stays undefined until the occurrences are read, or when they hold no such day; the warning is
  // then left out.
  const issue = day && dayText(day).issue;
  return (
    <div className="flex flex-col gap-1">
      <button
        type="button"
        onClick={() => onOpenSeries(tour.seriesId)}
        className="flex items-center gap-2 self-start rounded-sm font-medium underline-offset-4 outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <Repeat aria-hidden="true" className="size-4 shrink-0" />
        {joinFacts([data?.series?.label, dayOf(date)])}
      </button>
      {issue && <p className="text-amber-text">{issue}</p>}
      <p className="text-trovela-grey text-xs">{t("tourRow.hint")}</p>
    </div>
  );
}
