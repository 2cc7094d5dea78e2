/*
 * Draws a collapsible list of activity lines, with a heading wherever a new calendar day begins.
 * It relies on the caller having put the items in time order, as it compares each day only with
 * the last one seen. Days, years and headings are all reckoned in the display time zone, so they
 * do not shift with the browser's own. The parent holds whether the list is open.
 */
import { ChevronDown, type LucideIcon } from "lucide-react";
import type { ReactNode, Ref } from "react";
import type { ActivityTone } from "#app/orders";
import { DISPLAY_TIME_ZONE, dateFormats, formatZonedDateKey, platformDate } from "#app/runtime";
import { useLocale } from "#ui/environment";
import { cn } from "#ui/foundation";

export type ActivityLine = {
  key: string;
  label: string;
  /**
   * Without an icon, the line gets a small dot in the colour of its tone.
   */
  icon?: LucideIcon | undefined;
  meta?: ReactNode;
  occurredAt: Date | undefined;
  tone?: ActivityTone | undefined;
  /**
   * Sets the label in bold. The icon turns navy only with the default tone; a positive, warning or
   * negative line keeps its own colour.
   */
  isLatest: boolean;
};

type OrderActivityTimelineProps = {
  title: string;
  emptyLabel: string;
  items: readonly ActivityLine[];
  open: boolean;
  /**
   * The browser's toggle event also fires after the open prop itself has changed the element. The
   * handler therefore compares the two and calls this only when they differ, which keeps a change
   * by the parent from being reported back to it.
   */
  onToggle: (open: boolean) => void;
  detailsRef?: Ref<HTMLDetailsElement>;
};

const toneClasses: Record<ActivityTone, string> = {
  default: "text-trovela-grey",
  positive: "text-green-text",
  warning: "text-amber-text",
  negative: "text-red-text",
};

/** What has happened, oldest first, day by day. */
export function OrderActivityTimeline({
  title,
  emptyLabel,
  items,
  open,
  onToggle,
  detailsRef,
}: OrderActivityTimelineProps) {
  const locale = useLocale();
  // The leading four characters of the day key serve as the year; headings name the year only for
  // days outside the current one.
  const thisYear = formatZonedDateKey(platformDate(), DISPLAY_TIME_ZONE).slice(0, 4);
  // Starts empty on each render and is carried along while the items are mapped, so the items have
  // to be visited in order.
  let lastDay: string | undefined;
  return (
    <details
      ref={detailsRef}
      open={open}
      onToggle={({ currentTarget }) => currentTarget.open !== open && onToggle(currentTarget.open)}
      className="group/activity border-t px-6 py-4 text-sm"
    >
      <summary className="flex cursor-pointer list-none items-center gap-1.5 rounded-sm font-semibold text-caps text-trovela-grey uppercase outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue [&::-webkit-details-marker]:hidden">
        <ChevronDown
          aria-hidden="true"
          className="size-3.5 -rotate-90 transition-transform group-open/activity:rotate-0 rtl:not-group-open/activity:rotate-90"
        />
        {title}
      </summary>
      {items.length === 0 ? (
        <p className="pt-3 text-trovela-grey">{emptyLabel}</p>
      ) : (
        <ol className="flex flex-col gap-2 pt-3">
          {items.map(({ key, label, icon: Icon, meta, occurredAt, tone = "default", isLatest }) => {
            // An invalid Date is treated like a missing one, because toISOString would throw on it
            // below.
            const isDated = occurredAt !== undefined && !Number.isNaN(occurredAt.getTime());
            const day = isDated ? formatZonedDateKey(occurredAt, DISPLAY_TIME_ZONE) : undefined;
            const isNewDay = day !== undefined && day !== lastDay;
            // An undated line leaves the last day standing. With 3 May, no date, 3 May, the
            // heading appears once and is not repeated for the third line.
            lastDay = day ?? lastDay;
            return (
              <li key={key} className="flex flex-col gap-2">
                {isNewDay && (
                  <h5 className="pt-1 font-medium text-trovela-grey text-xs">
                    {occurredAt?.toLocaleDateString(locale, {
                      timeZone: DISPLAY_TIME_ZONE,
                      day: "numeric",
                      month: "long",
                      ...(!day.startsWith(thisYear) && { year: "numeric" }),
                    })}
                  </h5>
                )}
                <div className="flex items-start gap-2.5">
                  <span
                    className={cn(
                      "flex size-5 shrink-0 items-center justify-center",
                      isLatest && tone === "default" ? "text-trovela-navy" : toneClasses[tone],
                    )}
                  >
                    {Icon ? (
                      <Icon aria-hidden="true" className="size-4" />
                    ) : (
                      <span className="size-1.5 rounded-full bg-current" />
                    )}
                  </span>
                  <div className="min-w-0 flex-1">
                    <p title={label} className={cn("truncate", isLatest && "font-semibold")}>
                      {label}
                    </p>
                    {meta}
                  </div>
                  {isDated ? (
                    <time dateTime={occurredAt.toISOString()} className="text-trovela-grey tabular-nums">
                      {dateFormats(locale).clock(occurredAt)}
                    </time>
                  ) : (
                    <span className="text-trovela-grey">—</span>
                  )}
                </div>
              </li>
            );
          })}
        </ol>
      )}
    </details>
  );
}
