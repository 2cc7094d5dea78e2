/*
 * Lets a user choose a month in a popover that shows one year at a time, and turns month keys into
 * localized labels. Months travel as "YYYY-MM" strings, which sort in time order, so limits are
 * plain string comparisons. The selected month belongs to the caller; the field keeps just the
 * open flag and the year on view, which is set again from the value when the popover opens. With
 * `anyLabel` it becomes a list filter whose choice can be cleared.
 */
import { CalendarDays, ChevronLeft, ChevronRight } from "lucide-react";
import { useId, useState } from "react";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTrigger } from "#ui/overlays";
import { useFilterTrigger } from "#ui/tables";

/**
 * "01" to "12". The leading zero is needed both for the ISO dates built from them and for
 * comparing months as strings.
 */
const MONTHS = Array.from({ length: 12 }, (_, index) => String(index + 1).padStart(2, "0"));

/**
 * Parsed and formatted in UTC. In a local zone west of it, midnight on 1 March 2026 would still be
 * February, and "2026-03" would get the wrong name.
 */
export const monthLabel = (month: string, locale: string, style: "long" | "short" = "long"): string =>
  new Date(`${month}-01T00:00Z`).toLocaleDateString(locale, { month: style, year: "numeric", timeZone: "UTC" });

type MonthFieldProps = {
  label: string;
  /** As in 2026-03; empty for none. */
  value: string;
  /**
   * Gets an empty string when the user picks the "any" entry.
   */
  onChange: (month: string) => void;
  /**
   * The last month that can be chosen, itself included, and the source of the year on view when
   * there is no value.
   */
  latest: string;
  /** Stands for no month, which can then be chosen: the field narrows a list. */
  anyLabel?: string;
  disabled?: boolean;
  className?: string;
};

/** A month, chosen from its year. */
export function MonthField({ label, value, onChange, latest, anyLabel, disabled, className }: MonthFieldProps) {
  const t = useTranslations("bannerProgramme");
  const locale = useLocale();
  const id = useId();
  const [isOpen, setOpen] = useState(false);
  // 0 stands for not opened yet; the month buttons get no spoken label until a real year is set.
  const [year, setYear] = useState(0);
  const choose = (month: string) => {
    onChange(month);
    setOpen(false);
  };
  // Goes back to the year of the selection, so paging through years without choosing leaves no
  // trace. A value of "2025-11" opens on 2025; with no value and a latest of "2026-03" it opens on
  // 2026.
  const open = (next: boolean) => {
    setYear(Number((value || latest).slice(0, 4)));
    setOpen(next);
  };
  // Called even when the plain trigger is shown, since hooks must run in the same order in each
  // render.
  const filter = useFilterTrigger({ name: label, choice: value ? monthLabel(value, locale) : undefined });
  return (
    <div className={cn("flex min-w-0 flex-col gap-1.5", className)}>
      {!anyLabel && (
        <span id={`${id}-label`} className="font-medium text-label">
          {label}
        </span>
      )}
      <Popover open={isOpen} onOpenChange={(next) => open(next)}>
        {anyLabel ? (
          <PopoverTrigger {...filter} />
        ) : (
          <PopoverTrigger
            id={id}
            disabled={disabled}
            aria-labelledby={`${id}-label ${id}`}
            className={cn(
              "flex h-(--control-tool) w-full items-center justify-between gap-2 rounded-lg border-2 border-trovela-creme",
              "bg-white px-3 text-start text-sm outline-none transition-colors enabled:hover:border-trovela-navy",
              "focus-visible:ring-2 focus-visible:ring-trovela-navy disabled:cursor-not-allowed disabled:opacity-50",
            )}
          >
            <span className="truncate">{value && monthLabel(value, locale)}</span>
            <CalendarDays aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
          </PopoverTrigger>
        )}
        <PopoverContent align="start" aria-label={label} className="flex w-72 flex-col gap-3">
          <div className="flex items-center justify-between">
            <YearButton label={t("previousYear")} icon={ChevronLeft} onClick={() => setYear(year - 1)} />
            <span aria-live="polite" className="font-semibold text-sm tabular-nums">
              {year}
            </span>
            <YearButton
              label={t("nextYear")}
              icon={ChevronRight}
              disabled={String(year) >= latest.slice(0, 4)}
              onClick={() => setYear(year + 1)}
            />
          </div>
          <div className="grid grid-cols-3 gap-1">
            {MONTHS.map((number) => {
              // With a latest of "2026-03", the key "2026-03" stays enabled and "2026-04" is
              // disabled. The forward year button stops at 2026 by the same kind of comparison.
              const month = `${year}-${number}`;
              return (
                <button
                  key={number}
                  type="button"
                  disabled={month > latest}
                  aria-pressed={month === value}
                  aria-label={year ? monthLabel(month, locale) : undefined}
                  onClick={() => choose(month)}
                  className={cn(
                    "h-9 rounded-md text-sm outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue",
                    "disabled:pointer-events-none disabled:opacity-40 aria-pressed:bg-trovela-navy aria-pressed:text-white",
                  )}
                >
                  {new Date(`2026-${number}-01T00:00Z`).toLocaleDateString(locale, { month: "short", timeZone: "UTC" })}
                </button>
              );
            })}
          </div>
          {anyLabel && value && (
            <Button variant="ghost" size="chat" onClick={() => choose("")}>
              {anyLabel}
            </Button>
          )}
        </PopoverContent>
      </Popover>
    </div>
  );
}

type YearButtonProps = { label: string; icon: typeof ChevronLeft; disabled?: boolean; onClick: () => void };

/**
 * The button holds nothing but an icon, so the label is given both as its accessible name and as
 * its tooltip.
 */
function YearButton({ label, icon: Icon, disabled = false, onClick }: YearButtonProps) {
  return (
    <Button
      variant="ghost"
      size="icon"
      aria-label={label}
      title={label}
      disabled={disabled}
      onClick={onClick}
      className="size-8"
    >
      <Icon aria-hidden="true" />
    </Button>
  );
}
