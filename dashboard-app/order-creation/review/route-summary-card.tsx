/*
 * Renders the route part of an order review as one card: numbered stops, a list of labelled facts,
 * and whatever children the caller passes below them. The props flow one way, from the card to a
 * line per stop and a pair per fact, and nothing here keeps state. Clicks travel back up through
 * two callbacks, one for editing the card and one for picking a stop. The caller supplies texts,
 * labels and prices of any kind as finished strings, so nothing is translated or formatted here.
 */
import type { ReactNode } from "react";
import type { NoticePlanText } from "#app/support-chat/shipment-notifications";
import { Button, cn } from "#ui/foundation";
import { ReviewCard } from "../components/frame/review-card";

export type RouteSummaryStop = {
  /**
   * Heads the stop when it is filled, with the address moved to a grey line below. Without a name,
   * or with an empty one, the address becomes the heading and is not repeated.
   */
  name?: string | undefined;
  address: string;
  /**
   * If this is empty and the stops can be selected, the line shows the label for adding a contact
   * in its place.
   */
  contact?: string | undefined;
  /** When somebody is there. */
  timeWindow?: string | undefined;
  /** What the people there hear of the driver's arrival. */
  notice?: NoticePlanText | undefined;
};

type RouteSummaryCardProps = {
  /**
   * The order is the order of the route. The position gives a stop its React key and its number,
   * and is what onStopSelect receives, so index 0 is the stop shown as 1.
   */
  stops: readonly RouteSummaryStop[];
  /** Opens the contact of a stop. */
  onStopSelect?: ((index: number, element: HTMLElement) => void) | undefined;
  pickupLabel: string;
  vehicleName: string;
  /**
   * Shown beside the name with an empty alt text, because the name already says what the picture
   * shows.
   */
  vehicleIconSrc?: string | undefined;
  extrasLabel?: string | undefined;
  /** What else was agreed; what is empty is left out. */
  facts?: readonly { label: string; text: string | undefined }[];
  onEdit: () => void;
  /**
   * Locks the edit button and the stop buttons together, as both lead to changes of the order.
   */
  editDisabled?: boolean;
  labels: Record<"route" | "edit" | "addContact" | "pickup" | "vehicle", string>;
  /** What is transported. */
  children?: ReactNode;
};

/** Where, when and with what, at a glance. */
export function RouteSummaryCard({
  stops,
  onStopSelect,
  pickupLabel,
  vehicleName,
  vehicleIconSrc,
  extrasLabel,
  facts = [],
  onEdit,
  editDisabled = false,
  labels,
  children,
}: RouteSummaryCardProps) {
  // Pickup and vehicle are rendered unconditionally, while a further fact disappears when its text
  // is missing or blank. Fact labels serve as React keys and therefore have to differ from each
  // other.
  return (
    <ReviewCard
      title={labels.route}
      action={
        <Button variant="link" size="auto" className="text-sm" disabled={editDisabled} onClick={onEdit}>
          {labels.edit}
        </Button>
      }
    >
      <ol>
        {stops.map((stop, index) => (
          <StopLine
            // biome-ignore lint/suspicious/noArrayIndexKey: a stop of the review is its place in the route.
            key={index}
            stop={stop}
            number={index + 1}
            isLast={index === stops.length - 1}
            addContactLabel={labels.addContact}
            disabled={editDisabled}
            onSelect={onStopSelect && ((element) => onStopSelect(index, element))}
          />
        ))}
      </ol>
      <dl className="mt-4 grid gap-x-6 gap-y-4 border-trovela-creme border-t pt-4 sm:grid-cols-[repeat(auto-fit,minmax(10rem,1fr))]">
        <Fact label={labels.pickup}>{pickupLabel}</Fact>
        <Fact label={labels.vehicle}>
          <span className="flex items-center gap-3">
            {vehicleName}
            {vehicleIconSrc && <img src={vehicleIconSrc} alt="" className="h-7 w-auto" />}
          </span>
          {extrasLabel && <span className="block font-normal text-trovela-grey text-xs">{extrasLabel}</span>}
        </Fact>
        {facts.map(
          ({ label, text }) =>
            text?.trim() && (
              <Fact key={label} label={label}>
                <span className="whitespace-pre-line break-words">{text.trim()}</span>
              </Fact>
            ),
        )}
      </dl>
      {children}
    </ReviewCard>
  );
}

/**
 * One term and its value. The div around the pair keeps both in the same grid cell, and min-w-0
 * lets long text wrap instead of widening the column.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className="min-w-0">
      <dt className="text-trovela-grey text-xs">{label}</dt>
      <dd className="mt-0.5 font-medium text-[15px]">{children}</dd>
    </div>
  );
}

type StopLineProps = {
  stop: RouteSummaryStop;
  number: number;
  isLast: boolean;
  addContactLabel: string;
  disabled: boolean;
  /**
   * Receives the clicked button itself, so that the caller has an element to work with. Leaving it
   * out turns the line into plain text.
   */
  onSelect?: ((element: HTMLElement) => void) | undefined;
};

function StopLine({ stop, number, isLast, addContactLabel, disabled, onSelect }: StopLineProps) {
  // Built once because the button and the plain div below show the same content. It consists of
  // spans, since a button may not contain block elements such as p or div.
  const content = (
    <>
      <span className="block font-semibold text-[15px]">{stop.name || stop.address}</span>
      {stop.name && <span className="block text-sm text-trovela-grey">{stop.address}</span>}
      {stop.timeWindow && <span className="block text-sm">{stop.timeWindow}</span>}
      {stop.contact && <span className="block text-sm text-trovela-grey">{stop.contact}</span>}
      {stop.notice && (
        <span className={cn("block text-sm text-trovela-grey", stop.notice.tone === "warning" && "text-amber-text")}>
          {stop.notice.label}
        </span>
      )}
      {onSelect && !stop.contact && (
        <span className="block font-medium text-sm text-trovela-blue">{addContactLabel}</span>
      )}
    </>
  );
  // The dashed line joins a stop to the next one, so the last stop has none and also drops its
  // bottom spacing. With three stops, numbers 1 and 2 get the connector.
  return (
    <li className="flex gap-3">
      <span className="flex flex-col items-center">
        <span className="flex size-6 shrink-0 items-center justify-center rounded-full bg-trovela-navy font-semibold text-white text-xs">
          {number}
        </span>
        {!isLast && <span aria-hidden="true" className="w-0 flex-1 border-trovela-grey border-s-2 border-dashed" />}
      </span>
      {onSelect ? (
        <button
          type="button"
          disabled={disabled}
          onClick={({ currentTarget }) => onSelect(currentTarget)}
          className={cn(
            "-mx-2 -mt-1 min-w-0 flex-1 rounded-lg px-2 py-1 text-start outline-none",
            "hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue",
            !isLast && "mb-3",
          )}
        >
          {content}
        </button>
      ) : (
        <div className={cn("min-w-0 flex-1", !isLast && "pb-4")}>{content}</div>
      )}
    </li>
  );
}
