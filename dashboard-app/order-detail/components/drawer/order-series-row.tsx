/*
 * Shows the series an order came from, with its label, its rule in words and a button that leads
 * to it in the series list.
 */
import { Repeat } from "lucide-react";
import { useDashboardRouter } from "#app/runtime";
import { seriesListHref, useSeriesDetail, useSeriesRuleText } from "#app/tours/series";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { OrderSheetRow } from "./order-sheet-parts";

/** The series that has created an order. */
export function OrderSeriesRow({ seriesId, label }: { seriesId: string; label: string }) {
  const t = useTranslations("series");
  const router = useDashboardRouter();
  const ruleText = useSeriesRuleText();
  // Only the rule waits for this. The label comes in as a prop and the link needs just the id, so
  // the row is usable before the details are loaded or if they fail to load.
  const { data } = useSeriesDetail(seriesId);
  return (
    <OrderSheetRow label={t("order.seriesRow")}>
      <div className="flex items-center gap-3">
        <Repeat aria-hidden="true" className="size-4 shrink-0" />
        <div className="min-w-0 flex-1">
          <p className="truncate font-medium">{label}</p>
          {data?.series && <p className="text-trovela-grey">{ruleText(data.series.rule)}</p>}
        </div>
        <Button variant="outline" size="chat" className="border" onClick={() => router.push(seriesListHref(seriesId))}>
          {t("actions.open")}
        </Button>
      </div>
    </OrderSheetRow>
  );
}
