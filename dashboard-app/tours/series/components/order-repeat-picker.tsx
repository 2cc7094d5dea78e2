/*
 * Shows a button that opens a popover, where a switch turns repeating on or off and the fields of
 * the series can be edited. The component keeps no draft of its own: the caller passes `series` in
 * and gets each change back through `onChange`. An undefined series means off, and the switch, the
 * look of the button and the fields all follow from that.
 */
import { Repeat } from "lucide-react";
import { useId } from "react";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { buttonVariants, cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";
import { useSeriesRuleText } from "../data/series-text";
import type { SeriesBlocker } from "../rules/order-series";
import { defaultSeriesDraft, SERIES_TIME_ZONE, type SeriesDraft, seriesRuleFromDraft } from "../rules/series-rule";
import { SeriesFields } from "./series-fields";

export type OrderRepeatPickerProps = {
  /** Nothing while the order is placed only once. */
  series: SeriesDraft | undefined;
  startsOn: string | undefined;
  /** Why this order cannot be repeated. */
  blocker: SeriesBlocker | undefined;
  /**
   * Gets undefined when the switch is turned off. Turning it on again starts from
   * `defaultSeriesDraft`, so earlier edits return only if the caller kept them.
   */
  onChange: (series: SeriesDraft | undefined) => void;
};

/** Turns an order into one that repeats, beside the time of its pickup. */
export function OrderRepeatPicker({ series, startsOn, blocker, onChange }: OrderRepeatPickerProps) {
  const t = useTranslations("series");
  const ruleText = useSeriesRuleText();
  // Ties the switch to the heading of the popover, which serves as its accessible name.
  const id = useId();
  // Without a rule, the button falls back to its plain label instead of the rule text.
  const rule = series && seriesRuleFromDraft(series, startsOn);
  // A blocker disables the switch only while the series is off. If it appears once the order
  // repeats, its reason is shown and the series can still be turned off.
  return (
    <Popover>
      <PopoverTrigger
        className={cn(
          buttonVariants({ variant: series ? "outline" : "ghost" }),
          "h-9 min-w-0 gap-1.5 px-2 text-sm",
          series && "border-trovela-navy",
        )}
      >
        <Repeat aria-hidden="true" />
        <span className="truncate">
          {rule ? t("order.repeatTrigger", { rule: ruleText(rule, { holidays: false }) }) : t("form.repeat")}
        </span>
      </PopoverTrigger>
      <PopoverContent align="end" aria-label={t("form.repeat")} className="w-[26rem] max-w-[calc(100vw-2rem)]">
        <div className="flex flex-col gap-4">
          <div className="flex items-start justify-between gap-4">
            <div>
              <h3 id={id} className="font-semibold text-base">
                {t("form.repeat")}
              </h3>
              <p className="text-sm text-trovela-grey">{t("order.repeatHint")}</p>
            </div>
            <Switch
              aria-labelledby={id}
              checked={series !== undefined}
              disabled={series === undefined && blocker !== undefined}
              onCheckedChange={(isOn) => onChange(isOn ? defaultSeriesDraft : undefined)}
            />
          </div>
          {blocker && (
            <p role="alert" className="rounded-md bg-amber-surface px-3 py-2 text-amber-text text-sm">
              {t(`order.blockers.${blocker}`)}
            </p>
          )}
          {series && (
            <SeriesFields
              draft={series}
              startsOn={startsOn}
              timeZone={SERIES_TIME_ZONE}
              heading={false}
              horizonHint={null}
              onChange={onChange}
            />
          )}
        </div>
      </PopoverContent>
    </Popover>
  );
}
