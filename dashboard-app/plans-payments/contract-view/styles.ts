/** A white list whose rows have lines between them. */
export const TMS_CARD_LIST_CLASS =
  "overflow-hidden rounded-2xl border border-trovela-creme bg-white [&>*+*]:border-t [&>*]:border-trovela-creme [&>*]:px-4";

export const TMS_TEXT_RESET_CLASS = "[&_h3]:mb-0 [&_p]:mb-0";

/** What went wrong, beside the thing that it is about. */
export const TMS_ALERT_CLASS =
  "flex items-start gap-2 rounded-lg border border-red-border bg-red-bg px-3 py-2 text-red-text text-sm";
