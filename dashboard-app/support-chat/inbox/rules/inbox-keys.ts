/** Where the focus is: a row of the list, the field to write in, the page around them, or something with keys of its own. */
export type InboxFocusZone = "page" | "row" | "composer" | "other";

/** List and detail side by side, or in a narrow window one of them. */
export type InboxLayoutMode = "split" | "thread" | "list";

export type InboxKeyCommand = "next" | "previous" | "reply" | "leave-composer" | "close-thread";

export const THREAD_ID_ATTRIBUTE = "data-inbox-thread-id";
export const THREAD_PANE_ATTRIBUTE = "data-inbox-thread-pane";

const OWN_KEYS =
  "input, textarea, select, [contenteditable]:not([contenteditable=false]), [role=menu], [role=listbox], [role=dialog], [role=toolbar]";

export function inboxFocusZone(target: EventTarget | null, container: Element | null): InboxFocusZone {
  if (!(target instanceof Element)) return "other";
  if (target === target.ownerDocument.body || target === target.ownerDocument.documentElement) return "page";
  if (!container?.contains(target)) return "other";
  if (target.closest(`[${THREAD_ID_ATTRIBUTE}]`)) return "row";
  if (target.closest("textarea") && target.closest(`[${THREAD_PANE_ATTRIBUTE}]`)) return "composer";
  return target.closest(OWN_KEYS) ? "other" : "page";
}

/** What a key does in the inbox. After a click into the messages the arrows scroll them. */
export function inboxKeyCommand(
  key: string,
  zone: InboxFocusZone,
  mode: InboxLayoutMode,
  arrowsScrollThread: boolean,
): InboxKeyCommand | undefined {
  if (key === "Escape") {
    if (zone === "composer") return "leave-composer";
    return mode === "thread" && zone === "page" ? "close-thread" : undefined;
  }
  if (mode === "thread" || (zone !== "row" && zone !== "page")) return undefined;
  const arrowsMove = zone === "row" || !arrowsScrollThread;
  if (key === "j" || (key === "ArrowDown" && arrowsMove)) return "next";
  if (key === "k" || (key === "ArrowUp" && arrowsMove)) return "previous";
  return key === "Enter" && mode === "split" ? "reply" : undefined;
}
