const CONTENTS = ["complete", "vehicle", "route-contact"] as const;
const LAYOUTS = ["funnel", "inline"] as const;

/** How much of the booking form is shown: all of it, without the extras, or neither goods nor vehicle. */
export type BookingContent = (typeof CONTENTS)[number];
/** Step by step, or everything on one form. */
export type BookingLayoutKind = (typeof LAYOUTS)[number];
export type BookingPresentation = { content: BookingContent; layout: BookingLayoutKind };

export const BOOKING_CONTENTS = CONTENTS;
export const BOOKING_LAYOUTS = LAYOUTS;

/** The page on the fleet's own host. */
export const BOOKING_PRESENTATION_DEFAULT: BookingPresentation = Object.freeze({
  content: "complete",
  layout: "funnel",
});
/** The card inside another web site. */
export const EMBED_PRESENTATION_DEFAULT: BookingPresentation = Object.freeze({ content: "vehicle", layout: "funnel" });

export const isBookingContent = (value: unknown): value is BookingContent =>
  (CONTENTS as readonly unknown[]).includes(value);
export const isBookingLayout = (value: unknown): value is BookingLayoutKind =>
  (LAYOUTS as readonly unknown[]).includes(value);

/**
 * What an address says about the presentation; what it says wrongly is left out. For pages that get the values of an
 * address as a whole.
 * @public
 */
export const parseBookingPresentation = ({
  content,
  layout,
}: Record<string, unknown>): Partial<BookingPresentation> => ({
  ...(isBookingContent(content) && { content }),
  ...(isBookingLayout(layout) && { layout }),
});

export const resolveBookingPresentation = (
  { content, layout }: Partial<BookingPresentation>,
  usual: BookingPresentation,
): BookingPresentation => ({ content: content ?? usual.content, layout: layout ?? usual.layout });

/** Whether customers say what is transported, and with which vehicle. */
export const bookingContentIncludesTransport = (content: BookingContent): boolean => content !== "route-contact";

export const isCompleteBookingContent = (content: BookingContent): boolean => content === "complete";
