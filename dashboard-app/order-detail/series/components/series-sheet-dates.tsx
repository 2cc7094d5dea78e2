/*
 * Shows the days of a series as tiles, each with a menu, and lists below them the days that need
 * attention, a summary of the exceptions and a form for an extra day. The days arrive through the
 * props, and changes go back up through `onChangeDate`, so the tiles change when the parent hands
 * down new days. Only the extra-day form holds state of its own. The tone and state of a day
 * decide where it appears and what its menu offers.
 */
import { Plus } from "lucide-react";
import { useState } from "react";
import { OrderSheetRow } from "#app/order-detail/components";
import { fromProtoDate } from "#app/runtime";
import { SeriesDayTile, useSeriesDayFormatter, useSeriesDayText, useShortDay } from "#app/tours/series";
import { isoWeekday, seriesDayTone, shortWeekdayName } from "#app/tours/series/rules";
import { type Series, type SeriesDay, SeriesDayState, SeriesOccurrenceAction } from "#sdk/gen/orders/v1/series_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { DateField } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "#ui/overlays";
import { LoadFailure } from "#ui/tables";

export type SeriesSheetDatesProps = {
  series: Series;
  days: readonly SeriesDay[];
  /**
   * Looked at only when `onRetry` is undefined, since a failed read takes precedence over the
   * spinner.
   */
  loading: boolean;
  /** Reads the days once more, after that has failed. */
  onRetry: (() => unknown) | undefined;
  /**
   * The earliest day that the form for an extra date accepts, as a date key.
   */
  today: string;
  /** The last day that is shown. */
  until: string;
  /**
   * An ended series can still be looked at and its days opened, but skipping, restoring and adding
   * are withdrawn.
   */
  ended: boolean;
  /**
   * Set while a change to the series is running; disables the actions that would send another.
   */
  busy: boolean;
  onOpenDay: (day: SeriesDay) => void;
  /** Answers whether it succeeded. */
  onChangeDate: (date: string, action: SeriesOccurrenceAction, message: string) => Promise<boolean>;
};

const { PLANNED, CHANGED, HOLIDAY, SKIPPED } = SeriesDayState;

/**
 * Protobuf strings are empty when unset, so the comparison with "" asks whether there is an order
 * or a tour at all. A skipped day stays closed even if it still carries an id.
 */
const canOpen = ({ tourId, orderId, state }: SeriesDay) => (tourId !== "" || orderId !== "") && state !== SKIPPED;

/** The coming days of a series: which ones are driven, and which ones want a look. */
export function SeriesSheetDates(props: SeriesSheetDatesProps) {
  const { series, days, loading, onRetry, ended, onOpenDay } = props;
  const t = useTranslations("series");
  const dayOf = useSeriesDayFormatter();
  const dayText = useSeriesDayText();
  // Gets the whole props because it needs the series as well as the days: the exceptions after the
  // window are found in the series alone.
  const summary = useDatesSummary(props);
  return (
    <OrderSheetRow label={t("sheet.dates")}>
      <div className="flex flex-col gap-3">
        {onRetry ? (
          <LoadFailure inline message={t("sheet.datesFailed")} onRetry={onRetry} />
        ) : loading ? (
          <Spinner className="size-5" />
        ) : days.length === 0 ? (
          <p className="text-trovela-grey">{t("sheet.noDates")}</p>
        ) : (
          <ul className="flex flex-wrap gap-1.5">
            {days.map((day) => (
              <li key={fromProtoDate(day.date)}>
                <DayMenu {...props} day={day} />
              </li>
            ))}
          </ul>
        )}
        {days
          .filter((day) => seriesDayTone(day) === "attention")
          .map((day) => {
            // The issue says more than the state and is preferred; the state stands in when there
            // is no issue.
            const { state, issue } = dayText(day);
            return (
              <p key={fromProtoDate(day.date)} className="flex flex-wrap items-center gap-2">
                {dayOf(fromProtoDate(day.date))}
                <span className="text-amber-text">{issue ?? state}</span>
                {canOpen(day) && (
                  <Button variant="link" size="auto" className="text-sm" onClick={() => onOpenDay(day)}>
                    {day.orderId ? t("order.open") : t("actions.openTour")}
                  </Button>
                )}
              </p>
            );
          })}
        {summary && <p className="text-trovela-grey text-xs">{summary}</p>}
        <p className="text-trovela-grey text-xs">{t("sheet.horizonHint", { days: series.horizonDays })}</p>
        {!ended && <ExtraDate {...props} />}
      </div>
    </OrderSheetRow>
  );
}

/** Everything that differs from the rule, also beyond the days that are shown. */
function useDatesSummary({ series, days, until }: SeriesSheetDatesProps): string {
  const t = useTranslations("series");
  const dayOf = useSeriesDayFormatter();
  // Yields one entry for a skipped day or a holiday and none for the rest, which is why this is a
  // `flatMap`. A holiday without a name falls back to the general word for it after the date.
  const entries = days.flatMap(({ date, state, holidayName: name }) => {
    const key = fromProtoDate(date);
    if (state === SKIPPED) return [{ key, text: t("sheet.skippedDate", { date: dayOf(key) }) }];
    if (state !== HOLIDAY) return [];
    const text = name ? t("sheet.holidayDate", { date: dayOf(key), name }) : `${dayOf(key)} ${t("days.holiday")}`;
    return [{ key, text }];
  });
  // Keeps dates strictly after `until`, because the days up to and including it are already
  // covered by the entries above or by their tiles; a looser comparison could name a skipped day
  // twice. Comparing the keys as text relies on their text order being the order of the calendar.
  const later = (dates: Series["skippedDates"], text: "sheet.skippedDate" | "sheet.extraDate") =>
    dates
      .map(fromProtoDate)
      .filter((key) => key > until)
      .map((key) => ({ key, text: t(text, { date: dayOf(key) }) }));
  // The three sources are merged first and sorted afterwards, so a skipped day and an extra one
  // stand in calendar order and not grouped by kind. Without entries the result is an empty
  // string, and the caller leaves the paragraph out.
  return [
    ...entries,
    ...later(series.skippedDates, "sheet.skippedDate"),
    ...later(series.extraDates, "sheet.extraDate"),
  ]
    .sort((a, b) => a.key.localeCompare(b.key))
    .map(({ text }) => text)
    .join(" · ");
}

/**
 * One tile together with its menu. The menu repeats the day in full, then offers what its state
 * permits; the separator is drawn only if at least one action follows.
 */
function DayMenu({ day, ended, busy, onOpenDay, onChangeDate }: SeriesSheetDatesProps & { day: SeriesDay }) {
  const t = useTranslations("series");
  const locale = useLocale();
  const dayOf = useSeriesDayFormatter();
  const shortDay = useShortDay();
  const { state, issue } = useSeriesDayText()(day);
  const key = fromProtoDate(day.date);
  const extra = day.extra ? t("sheet.extraDateField") : undefined;
  // The tile has room for a weekday and a short date, so the full wording serves as both its
  // accessible name and its tooltip.
  const name = joinFacts([dayOf(key), extra, state, issue]);
  // Skipping and restoring exclude each other, as they ask for different states. A holiday or a
  // kept day offers neither, though it can still be opened if it has an order or a tour.
  const canSkip = !ended && (day.state === PLANNED || day.state === CHANGED);
  const canRestore = !ended && day.state === SKIPPED;
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={name}
        title={name}
        className="rounded-md outline-none hover:opacity-80 focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <SeriesDayTile
          tone={seriesDayTone(day)}
          weekday={`${day.extra ? "+ " : ""}${shortWeekdayName(isoWeekday(key), locale)}`}
          day={shortDay(key)}
          isMarked={day.state === CHANGED}
        />
      </DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="min-w-56">
        <div className="px-3 py-2 text-sm">
          <p className="font-semibold">{dayOf(key)}</p>
          <p className="text-trovela-grey">{joinFacts([extra, state])}</p>
          {issue && <p className="text-amber-text">{issue}</p>}
        </div>
        {(canOpen(day) || canSkip || canRestore) && <DropdownMenuSeparator />}
        {canOpen(day) && (
          <DropdownMenuItem onClick={() => onOpenDay(day)}>
            {day.orderId ? t("order.open") : t("actions.openTour")}
          </DropdownMenuItem>
        )}
        {canSkip && (
          <DropdownMenuItem
            disabled={busy}
            onClick={() => onChangeDate(key, SeriesOccurrenceAction.SKIP, t("messages.dateSkipped"))}
          >
            {t("actions.skipDate")}
          </DropdownMenuItem>
        )}
        {canRestore && (
          <DropdownMenuItem
            disabled={busy}
            onClick={() => onChangeDate(key, SeriesOccurrenceAction.RESTORE, t("messages.dateRestored"))}
          >
            {t("actions.restoreDate")}
          </DropdownMenuItem>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

/**
 * Starts as a link and turns into a date field with two buttons once clicked.
 */
function ExtraDate({ today, busy, onChangeDate }: SeriesSheetDatesProps) {
  const t = useTranslations("series");
  const [isOpen, setOpen] = useState(false);
  // Empty means that no day has been chosen, which keeps the add button disabled.
  const [date, setDate] = useState("");
  // Clears the day as well, so that the form starts empty when it is opened again. Serves the
  // cancel button and a successful change alike.
  function close(): void {
    setOpen(false);
    setDate("");
  }
  async function add(): Promise<void> {
    // Closes after a success only; if the change fails, the form stays open with the chosen day
    // still in it.
    if (await onChangeDate(date, SeriesOccurrenceAction.ADD, t("messages.dateAdded"))) close();
  }
  if (!isOpen) {
    return (
      <Button variant="link" size="auto" className="self-start text-sm" onClick={() => setOpen(true)}>
        <Plus aria-hidden="true" />
        {t("sheet.extraDateField")}
      </Button>
    );
  }
  return (
    <div className="flex flex-wrap items-end gap-2">
      <DateField
        label={t("sheet.extraDateField")}
        size="sm"
        value={date}
        min={today}
        onChange={setDate}
        className="w-48"
      />
      <Button variant="outline" size="chat" className="h-10 border" disabled={busy || !date} onClick={add}>
        {t("actions.addDate")}
      </Button>
      <Button variant="ghost" size="chat" className="h-10" onClick={close}>
        {t("actions.keep")}
      </Button>
    </div>
  );
}
