/*
 * Draws the order sheet's row for the series behind an order: its name, its rule in words and a
 * button that leads to the series list. The label passed in is shown at once, while the detail
 * loads by id and supplies the rule, and also the name if the label is empty.
 */
import { Repeat } from "lucide-react";
import { seriesListHref, useSeriesDetail, useSeriesRuleText } from "#app/order-detail/series";
import { useDashboardRouter } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { OrderSheetRow } from "../drawer-parts";

/** The series that makes an order every so often. */
export function OrderSeriesRow({ seriesId, label }: { seriesId: string; label: string }) {
  const t = useTranslations("series");
  const ruleText = useSeriesRuleText();
  const router = useDashboardRouter();
  const { data } = useSeriesDetail(seriesId);
  // Before the detail has loaded there is no rule to put into words, and an empty text leaves its
  // paragraph out.
  const rule = ruleText(data?.series?.rule);
  return (
    <OrderSheetRow label={t("list.title")}>
      <div className="flex items-start gap-2">
        <Repeat aria-hidden="true" className="mt-0.5 size-4 shrink-0 text-trovela-grey" />
        <div className="min-w-0 flex-1">
          <p className="font-medium">{label || data?.series?.label}</p>
          {rule && <p className="text-trovela-grey">{rule}</p>}
        </div>
        <Button variant="outline" size="chat" onClick={() => router.push(seriesListHref(seriesId))}>
          {t("actions.open")}
        </Button>
      </div>
    </OrderSheetRow>
  );
}
