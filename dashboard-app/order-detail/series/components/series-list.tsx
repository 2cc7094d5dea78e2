/*
 * Draws the list of repeating series under a heading with a checkbox for ended ones and a button
 * that leads to the orders. Ticking the checkbox changes an argument of the list query, so ended
 * series come or go through the read itself and no card is filtered here. The result of that read
 * picks one of three views: waiting or failed, empty, or a grid of cards. A card works out its
 * texts from the series message alone and reports a click upwards, so opening a series is left to
 * the parent.
 */
import { Repeat } from "lucide-react";
import { useId, useState } from "react";
import { NotRead, readTogether } from "#app/runtime/reading";
import { useSeriesList, useSeriesRuleText, useSeriesStatusPresentation } from "#app/tours/series";
import { clockRangeText, orderRouteSummary, seriesTemplateOrder } from "#app/tours/series/rules";
import { type Series, SeriesStatus } from "#sdk/gen/orders/v1/series_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Badge, Button, cn, Label, Spinner } from "#ui/foundation";
import { EmptyState } from "#ui/tables";

export type SeriesListProps = { onOpenSeries: (seriesId: string) => void; onShowOrders: () => void };

/** Everything that a fleet repeats. */
export function SeriesList({ onOpenSeries, onShowOrders }: SeriesListProps) {
  const t = useTranslations("series.list");
  const id = useId();
  const [includeEnded, setIncludeEnded] = useState(false);
  const reading = readTogether({ list: useSeriesList(true, includeEnded) });
  // Undefined as long as there is no list to show, which is not the same as an empty array: the
  // first leads to the spinner or the failure text, the second to the empty state.
  const found = reading.data?.list.series;
  return (
    <section aria-label={t("title")} className="flex min-h-0 flex-1 flex-col gap-3">
      <div className="flex flex-wrap items-center gap-4">
        <h1 className="font-semibold text-xl">{t("title")}</h1>
        <Label htmlFor={id} className="flex items-center gap-2 font-normal text-sm">
          <Checkbox id={id} checked={includeEnded} onCheckedChange={setIncludeEnded} />
          {t("includeEnded")}
        </Label>
        <Button variant="outline" size="chat" className="ms-auto h-10 border" onClick={onShowOrders}>
          {t("showOrders")}
        </Button>
      </div>
      {!found ? (
        <NotRead of={reading} failed={t("loadFailed")} waiting={<Spinner className="m-auto size-6" />} />
      ) : found.length === 0 ? (
        <EmptyState icon={Repeat} title={t("emptyTitle")} description={t("emptyText")} />
      ) : (
        <ul className="thin-scrollbar grid min-h-0 gap-3 overflow-y-auto pb-4 md:grid-cols-2">
          {found.map((series) => (
            <li key={series.id}>
              <SeriesCard series={series} onOpen={() => onOpenSeries(series.id)} />
            </li>
          ))}
        </ul>
      )}
    </section>
  );
}

function SeriesCard({ series, onOpen }: { series: Series; onOpen: () => void }) {
  const ruleText = useSeriesRuleText();
  const status = useSeriesStatusPresentation()(series);
  const order = seriesTemplateOrder(series);
  // The fallback object lets a series without a template through; `kind` is then undefined and the
  // tour case below does not apply.
  const { kind } = series.template ?? {};
  // A tour is described by its shift and an order by its route. If the template is neither, the
  // falsy `order` itself becomes the subject.
  const subject =
    kind?.case === "tour"
      ? clockRangeText(kind.value.shiftStartMinute, kind.value.shiftEndMinute)
      : order && orderRouteSummary(order);
  return (
    <button
      type="button"
      onClick={onOpen}
      className={cn(
        "flex w-full flex-col gap-1 rounded-xl bg-white p-4 text-start text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue",
        series.status === SeriesStatus.ENDED && "opacity-70",
      )}
    >
      <span className="flex w-full items-center gap-2">
        <Repeat aria-hidden="true" className="size-4 shrink-0" />
        <span className="min-w-0 flex-1 truncate font-semibold">{series.label}</span>
        <Badge className={status.badgeClass}>{status.label}</Badge>
      </span>
      <span className="text-trovela-grey">{joinFacts([ruleText(series.rule), subject])}</span>
    </button>
  );
}
