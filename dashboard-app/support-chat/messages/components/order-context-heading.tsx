/*
 * Shows which order something concerns: a bold line with heading, reference and status, and below
 * it the route as dots joined by short strokes. The route comes solely from the label text, which
 * is cut at its arrows into stops. The chip puts the same heading into a rounded box for a
 * message, with colours that depend on whether the message is the viewer's own. With an address
 * the box is a link, without one a plain block.
 */
import { Fragment } from "react";
import { formatOrderReference } from "#app/orders";
import { DashboardLink } from "#app/runtime";
import { cn } from "#ui/foundation";
import type { ChatOrderContext } from "../rules/timeline-message";
import { chatTones } from "./chat-tones";

type OrderContextHeadingProps = ChatOrderContext & {
  heading: string;
  titleClassName?: string;
  routeClassName?: string;
};

/**
 * Blank pieces are dropped, so "Bremen → Kassel" gives two stops, "Bremen → " one and an empty
 * label none.
 */
const stopsOf = (label: string) =>
  label
    .split("→")
    .map((stop) => stop.trim())
    .filter(Boolean);

/** Which order something is about: its number, where it stands and its route. */
export function OrderContextHeading({
  heading,
  orderId,
  label,
  statusLabel,
  titleClassName,
  routeClassName,
}: OrderContextHeadingProps) {
  // No stops means no route line, and a single stop is plain text without a dot. With three stops,
  // the first dot is filled, the second filled but faded, and the last a hollow ring. Dots and
  // strokes are hidden from screen readers, which get the arrow as text instead.
  const stops = stopsOf(label);
  return (
    <>
      <p className={cn("font-semibold text-xs", titleClassName)}>
        {heading} {formatOrderReference(orderId)}
        {statusLabel && ` · ${statusLabel}`}
      </p>
      {stops.length === 1 && <p className={cn("truncate text-xs", routeClassName)}>{stops[0]}</p>}
      {stops.length > 1 && (
        <p className={cn("flex min-w-0 items-center gap-1.5 text-xs", routeClassName)}>
          {stops.map((stop, index) => (
            // A route may lead to one place twice.
            // biome-ignore lint/suspicious/noArrayIndexKey: stops have no other identity here.
            <Fragment key={index}>
              {index > 0 && (
                <>
                  <span className="sr-only">→</span>
                  <span aria-hidden="true" className="h-px w-3 shrink-0 bg-current opacity-50" />
                </>
              )}
              <span
                aria-hidden="true"
                className={cn(
                  "size-1.5 shrink-0 rounded-full",
                  index === stops.length - 1 ? "border border-current" : "bg-current",
                  index > 0 && index < stops.length - 1 && "opacity-50",
                )}
              />
              <span className="truncate">{stop}</span>
            </Fragment>
          ))}
        </p>
      )}
    </>
  );
}

type OrderContextChipProps = { context: ChatOrderContext; heading: string; own: boolean; href?: string | undefined };

/** The order that a message is about, at its top. */
export function OrderContextChip({ context, heading, own, href }: OrderContextChipProps) {
  // The hover colour is added only with an address, so a chip that leads nowhere does not look
  // clickable.
  const className = cn(
    "mb-1.5 block min-w-0 rounded-lg px-2.5 py-1.5",
    own ? "bg-white/15" : cn("border", chatTones.border, chatTones.mutedSurface, chatTones.muted),
    href && (own ? "hover:bg-white/25" : chatTones.hover),
  );
  const content = <OrderContextHeading {...context} heading={heading} />;
  return href ? (
    <DashboardLink href={href} className={className}>
      {content}
    </DashboardLink>
  ) : (
    <div className={className}>{content}</div>
  );
}
