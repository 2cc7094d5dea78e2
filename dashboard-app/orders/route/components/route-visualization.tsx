/*
 * Draws a route as an ordered list, with a marker, texts and a connecting line for each stop. The
 * caller prepares all labels and states; nothing is fetched or kept here. `RouteVisualization`
 * builds each row once and wraps it in a button if stops can be chosen, or in a plain box if not.
 * The ids it hands to `StopTexts` tie that button to the texts that describe it, so both must
 * build them the same way.
 */
import { Check, Minus, TriangleAlert } from "lucide-react";
import { useId } from "react";
import { LIFECYCLE_TONE_COLORS } from "#app/orders";
import { splitDisplayAddress } from "#app/runtime";
import { cn } from "#ui/foundation";
import type { RouteStopState } from "../rules/route-progress";

export const ROUTE_STOP_TONES = {
  positive: "border-green-border bg-green-bg text-green-text",
  warning: "border-amber-border bg-amber-bg text-amber-text",
  negative: "border-red-border bg-red-bg text-red-text",
} as const;

/**
 * `current` is for status chips only; an arrival cannot have it.
 */
const chipTones = { ...ROUTE_STOP_TONES, current: "border-trovela-navy bg-white text-trovela-navy" };

export type RouteStop = {
  address: string;
  type?: "pickup" | "stop" | "dropoff";
  name?: string | undefined;
  /**
   * Shown in the marker in place of the position in the list, for callers that pass only part of a
   * route or number it differently.
   */
  number?: number | undefined;
  state?: RouteStopState | undefined;
  /** Somebody has to look at it. */
  attention?: boolean;
  timeWindowLabel?: string | undefined;
  activityLabel?: string | undefined;
  /**
   * The numbers appear only as the tooltip of the title.
   */
  externalShipments?: { title: string; numbers: string } | undefined;
  arrival?: { label: string; tone: keyof typeof ROUTE_STOP_TONES } | undefined;
  statusChip?: { label: string; tone: keyof typeof chipTones } | undefined;
};

/**
 * Generic so that the callbacks get back the caller's own stop type with any further fields it
 * has.
 */
type RouteVisualizationProps<Stop extends RouteStop> = {
  stops: readonly Stop[];
  completedLabel?: string;
  skippedLabel?: string;
  getStopAccessibilityLabel?: (stop: Stop, index: number) => string;
  /** Lets the user choose a stop. */
  onStopSelect?: (stop: Stop, index: number) => void;
};

/** The stops of a route from top to bottom, and how far the driver has come. */
export function RouteVisualization<Stop extends RouteStop>({
  stops,
  completedLabel,
  skippedLabel,
  getStopAccessibilityLabel,
  onStopSelect,
}: RouteVisualizationProps<Stop>) {
  // Keeps the element ids of two routes on one page apart.
  const id = useId();
  return (
    <ol className="flex min-w-0 flex-col text-sm">
      {stops.map((stop, index) => {
        // Has an effect only with `onStopSelect`, as it names the button. An `aria-label` replaces
        // the button's content as its name, which is why activity and times are added again
        // through `aria-describedby`.
        const label = getStopAccessibilityLabel?.(stop, index);
        const row = (
          <>
            <StopMarker stop={stop} number={stop.number ?? index + 1} />
            <StopTexts
              stop={stop}
              timesId={`${id}-${index}`}
              stateLabel={
                stop.state === "completed" ? completedLabel : stop.state === "skipped" ? skippedLabel : undefined
              }
            />
          </>
        );
        // The activity id is listed only if there is an activity, since otherwise no element
        // carries it. The connector belongs to the stop above it: it turns solid once that stop is
        // completed and stays dashed after a skipped one. The last stop has none.
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: a route may come to one place twice.
          <li key={index} className="group relative">
            {index < stops.length - 1 && <RouteConnector completed={stop.state === "completed"} />}
            {onStopSelect ? (
              <button
                type="button"
                aria-label={label}
                aria-describedby={`${stop.activityLabel ? `${id}-${index}-activity ` : ""}${id}-${index}`}
                onClick={() => onStopSelect(stop, index)}
                className="flex w-full gap-2.5 rounded-md pb-3 text-start group-last:pb-0 outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
              >
                {row}
              </button>
            ) : (
              <div className="flex gap-2.5 pb-3 group-last:pb-0">{row}</div>
            )}
          </li>
        );
      })}
    </ol>
  );
}

/**
 * `attention` goes before the state, so a completed stop that needs a look shows the triangle and
 * not the check. Stops that are next, inactive or without a state show their number. The icons are
 * hidden from screen readers, so the state has to be told in the texts. `relative z-1` lifts the
 * marker above the connector that runs behind it.
 */
function StopMarker({ stop: { state, attention }, number }: { stop: RouteStop; number: number }) {
  return (
    <span
      className={cn(
        "relative z-1 flex size-5 shrink-0 items-center justify-center rounded-full bg-trovela-navy font-semibold text-[11px] text-white tabular-nums",
        state === "completed" && "bg-green-text",
        (state === "skipped" || state === "inactive") && "bg-trovela-grey",
        state === "next" && "ring-2 ring-trovela-blue/30",
        attention && "bg-amber-text",
      )}
    >
      {attention ? (
        <TriangleAlert aria-hidden="true" className="size-3" />
      ) : state === "completed" ? (
        <Check aria-hidden="true" strokeWidth={3} className="size-3" />
      ) : state === "skipped" ? (
        <Minus aria-hidden="true" strokeWidth={3} className="size-3" />
      ) : (
        number
      )}
    </span>
  );
}

type StopTextsProps = {
  stop: RouteStop;
  /** Of what is said about its time and state. */
  timesId: string;
  /**
   * Gives way to `statusChip` if the stop has one.
   */
  stateLabel?: string | undefined;
};

/**
 * With a name, the address moves to a smaller second line, and a dash stands in for an empty one.
 * Without a name, the address itself is the heading, street in bold. The `-activity` suffix must
 * match the one in `aria-describedby` of the button.
 */
function StopTexts({ stop, timesId, stateLabel }: StopTextsProps) {
  const { name, address, activityLabel, externalShipments, timeWindowLabel, arrival, statusChip } = stop;
  return (
    <>
      <span className="min-w-0 flex-1 leading-5">
        {name && <span className="block truncate font-semibold">{name}</span>}
        <span className={cn("block break-words", name && "text-trovela-grey text-xs")}>
          {name ? address || "—" : <RouteAddressLine address={address} />}
        </span>
        {activityLabel && (
          <span id={`${timesId}-activity`} className="block text-trovela-grey text-xs">
            {activityLabel}
          </span>
        )}
        {externalShipments && (
          <span className="block text-trovela-grey text-xs" title={externalShipments.numbers}>
            {externalShipments.title}
          </span>
        )}
      </span>
      <span
        id={timesId}
        className="flex max-w-40 shrink-0 flex-col items-end gap-1 text-end text-xs leading-5 tabular-nums"
      >
        {timeWindowLabel && <span className="font-medium">{timeWindowLabel}</span>}
        {arrival && <Chip className={ROUTE_STOP_TONES[arrival.tone]}>{arrival.label}</Chip>}
        {statusChip && <Chip className={chipTones[statusChip.tone]}>{statusChip.label}</Chip>}
        {stateLabel && !statusChip && <span className="text-trovela-grey">{stateLabel}</span>}
      </span>
    </>
  );
}

const Chip = ({ className, children }: { className: string; children: string }) => (
  <span className={cn("rounded-md border px-1.5 font-medium leading-5", className)}>{children}</span>
);

/** An address with its street first. */
export function RouteAddressLine({ address }: { address: string }) {
  const { street, locality } = splitDisplayAddress(address);
  // Without a street the locality is not shown either, only a dash.
  if (!street) return "—";
  return (
    <>
      <strong className="font-semibold">{street}</strong>
      {locality && `, ${locality}`}
    </>
  );
}

const DONE_COLOR = LIFECYCLE_TONE_COLORS.delivered.progress;
/**
 * Dashes of 3 pixels with gaps of 3, in the text colour that the line inherits.
 */
const DASHES = "repeating-linear-gradient(to bottom, currentColor 0 3px, transparent 3px 6px)";

/** The line from a stop's marker down to the next one. Its row is `relative`. */
export function RouteConnector({ completed }: { completed: boolean }) {
  return (
    <span
      aria-hidden="true"
      className="absolute start-[9px] top-[18px] h-full w-0.5"
      style={{ background: completed ? DONE_COLOR : DASHES }}
    />
  );
}
