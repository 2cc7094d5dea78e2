/*
 * Draws the stops of an order as a vertical list, with a numbered or ticked marker, the details of
 * the stop and its time window. It holds no state: progress, notice chips and the time action come
 * from the parent, each looked up by waypointIndex. The place in the list matters only for the
 * visible number and the connecting line.
 */
import { Check } from "lucide-react";
import type { ReactNode } from "react";
import type { ArrivalPunctuality, OrderStopRow } from "#app/orders";
import { formatPhoneNumber } from "#app/runtime/phones";
import type { ContactInfo } from "#sdk/gen/common/v1/types_pb";
import { cn } from "#ui/foundation";

/**
 * A short note under a stop, with an optional button behind it.
 */
export type RouteStopChip = {
  label: string;
  tone: "default" | "warning";
  /**
   * Without it the chip is plain text.
   */
  action?: { label: string; onPress: () => void };
};

/**
 * The set, the map and the callback share one key, the waypointIndex of a row. Passing list
 * positions instead would mark the wrong stops wherever the two differ.
 */
type OrderRouteStopsProps = {
  stops: readonly OrderStopRow[];
  /** The stops that are done, by their index. */
  doneIndexes: ReadonlySet<number>;
  /** What the people at a stop have been told. */
  chips?: ReadonlyMap<number, RouteStopChip>;
  /** What can be done about the time of a stop. */
  renderTimeAction?: ((waypointIndex: number) => ReactNode) | undefined;
};

/**
 * Warning and negative look the same here, so the wording of the arrival label has to carry the
 * difference.
 */
const arrivalTones: Record<ArrivalPunctuality["tone"], string> = {
  positive: "text-green-text",
  warning: "text-amber-text",
  negative: "text-amber-text",
};

/** The stops of an order from top to bottom: what is done, and when the next ones are due. */
export function OrderRouteStops({ stops, doneIndexes, chips, renderTimeAction }: OrderRouteStopsProps) {
  return (
    <ol className="flex min-w-0 flex-col gap-3">
      {stops.map((stop, position) => {
        // Decides the tick, the colour of the marker and the line that leads on to the next stop.
        const isDone = doneIndexes.has(stop.waypointIndex);
        const chip = chips?.get(stop.waypointIndex);
        // May be missing; then the time window keeps the default text colour and no arrival text
        // appears below it.
        const { arrival } = stop;
        // The connecting line belongs to the stop above it and is left out on the last one. It
        // reaches below its own item to bridge the gap of the list, so `-bottom-3` and `gap-3`
        // have to change together. The number is position + 1, so the first open stop shows 1.
        // Without a name, the address moves up into the bold line and is not repeated beneath it.
        // The chip's button puts the name or address into its aria-label, since the same action
        // can occur at several stops.
        return (
          <li key={stop.waypointIndex} className="relative flex gap-2.5">
            {position < stops.length - 1 && (
              <span
                aria-hidden="true"
                className={cn(
                  "absolute start-[9px] top-5 -bottom-3 border-s-2",
                  isDone ? "border-green-progress" : "border-trovela-navy/50 border-dashed",
                )}
              />
            )}
            <span
              className={cn(
                "flex size-5 shrink-0 items-center justify-center rounded-full font-semibold text-[11px] text-white tabular-nums",
                isDone ? "bg-green-text" : "bg-trovela-navy",
              )}
            >
              {isDone ? <Check aria-hidden="true" strokeWidth={3} className="size-3" /> : position + 1}
            </span>
            <div className="min-w-0 flex-1">
              <p className="break-words font-semibold leading-5">{stop.name ?? stop.address}</p>
              {stop.name && <p className="break-words text-trovela-grey text-xs leading-4">{stop.address}</p>}
              {stop.contact && <StopContact {...stop.contact} />}
              {[stop.activityLabel, stop.details].filter(Boolean).map((text) => (
                <p key={text} className="break-words text-trovela-grey text-xs leading-4">
                  {text}
                </p>
              ))}
              {stop.externalShipments && (
                <p className="text-trovela-grey text-xs leading-4" title={stop.externalShipments.numbers}>
                  {stop.externalShipments.title}
                </p>
              )}
              {chip && (
                <p
                  className={cn(
                    "flex flex-wrap gap-x-2 text-xs leading-4",
                    chip.tone === "warning" ? "text-amber-text" : "text-trovela-grey",
                  )}
                >
                  {chip.label}
                  {chip.action && (
                    <button
                      type="button"
                      aria-label={`${chip.action.label}: ${stop.name ?? stop.address}`}
                      onClick={chip.action.onPress}
                      className="rounded-sm font-medium text-trovela-navy underline outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
                    >
                      {chip.action.label}
                    </button>
                  )}
                </p>
              )}
            </div>
            <div className="max-w-40 shrink-0 text-balance text-end tabular-nums">
              <p className={cn("font-semibold leading-5", arrival && arrivalTones[arrival.tone])}>
                {stop.timeWindowLabel}
              </p>
              {arrival && <p className="text-trovela-grey text-xs leading-4">{arrival.label}</p>}
            </div>
            {renderTimeAction?.(stop.waypointIndex)}
          </li>
        );
      })}
    </ol>
  );
}

/**
 * Shared by the phone and mail links, so both keep the same visible focus ring.
 */
const contactLink = cn(
  "rounded-sm text-trovela-navy underline outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue",
);

/** Whom to ask for at a stop, and how he is reached. */
function StopContact({ name, phone, email }: Pick<ContactInfo, "name" | "phone" | "email">) {
  // A contact can be present with all three fields empty. Returning null then avoids a blank line
  // under the stop.
  if (!name && !phone && !email) return null;
  // The tel link keeps only digits and plus signs, so "+49 (30) 123-45" becomes "+493012345",
  // while the text shown comes from formatPhoneNumber. Each part is optional, and the wrapping row
  // lets a long address move to the next line.
  return (
    <p className="flex flex-wrap gap-x-2 break-words text-trovela-grey text-xs leading-4">
      {name && <span>{name}</span>}
      {phone && (
        <a href={`tel:${phone.replace(/[^+\d]/g, "")}`} className={contactLink}>
          {formatPhoneNumber(phone)}
        </a>
      )}
      {email && (
        <a href={`mailto:${email}`} className={contactLink}>
          {email}
        </a>
      )}
    </p>
  );
}
