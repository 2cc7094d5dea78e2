/*
 * Edits the repeat settings of a series and shows the dates that follow from them. It holds no
 * state of its own: each control builds a complete new draft from the current one and passes it
 * up, and the caller must send it back in as a prop before it shows. The preview's rule is derived
 * from that same draft on each render, so controls and dates cannot drift apart.
 */
import { useId } from "react";
import { useLocale, useTranslations } from "#ui/environment";
import { DateField, SelectField, ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { cn } from "#ui/foundation";
import { useSeriesRuleText } from "../data/series-text";
import {
  holidayRegionKey,
  SERIES_HOLIDAY_REGIONS,
  type SeriesDraft,
  type SeriesTemplateChoice,
  seriesRuleFromDraft,
} from "../rules/series-rule";
import { isoWeekday, shortWeekdayName } from "../rules/weekdays";
import { SeriesDatesPreview } from "./series-dates-preview";

export type SeriesFieldsProps = {
  draft: SeriesDraft;
  /**
   * Without a first day no rule can be built, so the preview gets undefined. It is also the
   * earliest end date that can be picked.
   */
  startsOn: string | undefined;
  previewFrom?: string | undefined;
  timeZone: string;
  disabled?: boolean;
  /** Left out for the usual hint, null for none. */
  horizonHint?: string | null;
  /**
   * When this is false the toggle group still carries the same text as its accessible name.
   */
  heading?: boolean;
  skipped?: readonly string[] | undefined;
  onChange: (draft: SeriesDraft) => void;
};

const TEMPLATES = ["weekdays", "weekly"] as const;
const WEEKDAYS = [1, 2, 3, 4, 5, 6, 7];
/**
 * Stands in the select for the draft's empty region. It is translated both ways, on reading the
 * value and on change, and must not reach the draft.
 */
const NO_REGION = "none";

/** On which days something repeats, and which days that are. */
export function SeriesFields({
  draft,
  startsOn,
  previewFrom,
  timeZone,
  disabled = false,
  horizonHint,
  heading = true,
  skipped,
  onChange,
}: SeriesFieldsProps) {
  const t = useTranslations("series");
  const locale = useLocale();
  const ruleText = useSeriesRuleText();
  const id = useId();
  // Edits are laid over the draft of this render, so two calls before the caller renders again
  // would both start from the same draft and the second would drop the first.
  const change = (edit: Partial<SeriesDraft>) => onChange({ ...draft, ...edit });
  // An empty list means the weekday of the first day, shown as pressed. With a start on
  // 2026-03-31, a Tuesday, [] becomes [2], and pressing Friday then stores [2, 5]. Releasing the
  // last pressed day stores [], which falls back to the start's weekday again.
  const weekdays = draft.weekdays.length > 0 || !startsOn ? draft.weekdays : [isoWeekday(startsOn)];
  const regionName = (region: string) => {
    const key = holidayRegionKey(region);
    // For "DE-NW" the key is "NW", which selects the text `regions.NW`.
    return key ? t(`regions.${key}`) : region;
  };
  // While a kept schedule is set, neither template is selected and the weekday buttons stay
  // hidden; its description appears instead. Choosing a template clears it. Region and end date
  // remain editable, because they are applied on top of the kept schedule.
  return (
    <div className="@container flex flex-col gap-4">
      {heading && <h3 className="font-semibold">{t("form.rule")}</h3>}
      <ToggleGroup
        aria-label={t("form.rule")}
        className="self-start"
        disabled={disabled}
        value={draft.kept ? "" : draft.template}
        onValueChange={(template) => change({ template: template as SeriesTemplateChoice, kept: undefined })}
      >
        {TEMPLATES.map((template) => (
          <ToggleGroupItem key={template} value={template}>
            {t(`form.templates.${template}`)}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
      {draft.kept && <p className="text-sm">{ruleText(draft.kept, { holidays: false })}</p>}
      {draft.template === "weekly" && !draft.kept && (
        // biome-ignore lint/a11y/useSemanticElements: a fieldset brings a frame and a minimum width of its own.
        <div role="group" aria-label={t("form.weekdays")} className="flex flex-wrap gap-1.5">
          {WEEKDAYS.map((day) => {
            // Read from the derived list, not from the draft, so a day that is only implied can be
            // released too. Added days go to the end in order of clicking; the rule builder sorts
            // them.
            const isOn = weekdays.includes(day);
            return (
              <button
                key={day}
                type="button"
                aria-pressed={isOn}
                disabled={disabled}
                onClick={() =>
                  change({ weekdays: isOn ? weekdays.filter((other) => other !== day) : [...weekdays, day] })
                }
                className={cn(
                  "h-9 min-w-11 rounded-md border px-2 font-medium text-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-50",
                  isOn
                    ? "border-trovela-navy bg-trovela-navy text-white"
                    : "border-trovela-creme hover:border-trovela-navy",
                )}
              >
                {shortWeekdayName(day, locale)}
              </button>
            );
          })}
        </div>
      )}
      <div className="grid gap-4 @min-[30rem]:grid-cols-2">
        <SelectField
          id={`${id}-holidays`}
          label={t("form.holidays")}
          size="sm"
          disabled={disabled}
          value={draft.holidayRegion || NO_REGION}
          options={[
            { value: NO_REGION, label: t("form.noHolidays") },
            ...SERIES_HOLIDAY_REGIONS.map((region) => ({
              value: region,
              label: t("form.withoutHolidays", { region: regionName(region) }),
            })),
          ]}
          onValueChange={(region) => change({ holidayRegion: region === NO_REGION ? "" : region })}
        />
        <DateField
          label={t("form.endsOn")}
          size="sm"
          value={draft.endsOn}
          min={startsOn}
          placeholder={t("form.noEnd")}
          disabled={disabled}
          onChange={(endsOn) => change({ endsOn })}
        />
      </div>
      <SeriesDatesPreview
        rule={seriesRuleFromDraft(draft, startsOn)}
        timeZone={timeZone}
        previewFrom={previewFrom}
        skipped={skipped}
        hint={horizonHint === undefined ? t("form.horizonHint", { days: draft.horizonDays }) : horizonHint}
      />
    </div>
  );
}
