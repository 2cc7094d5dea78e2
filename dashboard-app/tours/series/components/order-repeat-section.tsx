/*
 * Sums up a repeating order: its rule with start and end, a field for the label, and a preview of
 * the coming dates. The rule is derived from the draft and the pickup day on every render, and the
 * same rule feeds both the summary and the preview. Only the label can be edited here.
 */
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Input } from "#ui/foundation";
import { useSeriesDayFormatter, useSeriesRuleText } from "../data/series-text";
import { seriesStartDate } from "../rules/order-series";
import { MAX_SERIES_LABEL_LENGTH, SERIES_TIME_ZONE, type SeriesDraft, seriesRuleFromDraft } from "../rules/series-rule";
import { SeriesDatesPreview } from "./series-dates-preview";

export type OrderRepeatSectionProps = {
  series: SeriesDraft;
  /** The pickup of the order. */
  scheduledAt: string | undefined;
  /**
   * Shown as a placeholder only. It does not enter the draft, so an untouched label stays empty
   * there.
   */
  suggestedLabel: string;
  disabled?: boolean;
  /**
   * Gets the whole draft with the new label, not just the change.
   */
  onChange: (series: SeriesDraft) => void;
};

/** What an order that repeats will create, before it is confirmed. */
export function OrderRepeatSection({
  series,
  scheduledAt,
  suggestedLabel,
  disabled = false,
  onChange,
}: OrderRepeatSectionProps) {
  const t = useTranslations("series");
  const ruleText = useSeriesRuleText();
  const dayOf = useSeriesDayFormatter();
  // The series starts on the day taken from the pickup, so moving the pickup moves the rule as
  // well.
  const startsOn = seriesStartDate(scheduledAt);
  const rule = seriesRuleFromDraft(series, startsOn);
  const facts = [
    ruleText(rule),
    startsOn && t("sheet.since", { date: dayOf(startsOn) }),
    series.endsOn && t("sheet.endsOn", { date: dayOf(series.endsOn) }),
  ];
  return (
    <section aria-label={t("form.repeat")} className="flex flex-col gap-4 text-sm">
      <div>
        <h3 className="font-semibold text-base">{t("form.repeat")}</h3>
        <p className="text-trovela-grey">{joinFacts(facts)}</p>
      </div>
      <Input
        label={t("form.label")}
        size="sm"
        value={series.label ?? ""}
        placeholder={suggestedLabel}
        maxLength={MAX_SERIES_LABEL_LENGTH}
        disabled={disabled}
        onChange={({ target }) => onChange({ ...series, label: target.value })}
      />
      <SeriesDatesPreview
        rule={rule}
        timeZone={SERIES_TIME_ZONE}
        hint={t("order.horizonHint", { days: series.horizonDays })}
      />
    </section>
  );
}
