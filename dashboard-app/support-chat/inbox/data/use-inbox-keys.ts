/*
 * Turns key presses anywhere in the document into moves through the inbox. A press is placed in a
 * focus zone, inboxKeyCommand makes a command of it, and the command moves the focus in the DOM or
 * calls back to the page. The listeners are registered once and read the current inputs from a
 * ref. The row focus can also be set from outside, after a chat has gone.
 */
import { type RefObject, useEffect, useRef } from "react";
import {
  type InboxLayoutMode,
  inboxFocusZone,
  inboxKeyCommand,
  THREAD_ID_ATTRIBUTE,
  THREAD_PANE_ATTRIBUTE,
} from "../rules/inbox-keys";

type InboxKeys = {
  container: RefObject<HTMLElement | null>;
  /** As the list shows them. */
  ids: readonly string[];
  selectedId: string | undefined;
  mode: InboxLayoutMode;
  onSelect: (id: string) => void;
  onCloseThread: () => void;
};

const OPEN_DIALOG = "[role=dialog][aria-modal=true], [role=alertdialog]";

/** Leads to an entry of the list, or to the first one if it has gone; to the search over the list if none is left. */
export function focusInboxRow(container: HTMLElement | null, id = ""): void {
  const row =
    container?.querySelector<HTMLElement>(`[${THREAD_ID_ATTRIBUTE}="${CSS.escape(id)}"]`) ??
    container?.querySelector<HTMLElement>(`[${THREAD_ID_ATTRIBUTE}]`) ??
    container?.querySelector<HTMLElement>("input");
  // Focusing would scroll by itself, so that is turned off and the next line moves the list no
  // further than needed.
  row?.focus({ preventScroll: true });
  row?.scrollIntoView({ block: "nearest" });
}

const isPressable = (target: EventTarget | null) => target instanceof Element && target.closest("button, a") !== null;

/** Lets somebody go through the inbox without the mouse: j and k or the arrows move, Enter answers, Escape leads back. */
export function useInboxKeys(inputs: InboxKeys): void {
  // Refreshed after each render. Without it, the listeners below would keep the ids and callbacks
  // of the first render.
  const latest = useRef(inputs);
  useEffect(() => {
    latest.current = inputs;
  });

  useEffect(() => {
    // Remembers between presses whether the last pointer press was inside the thread pane. Moving
    // to a row or leaving the composer resets it.
    let arrowsScrollThread = false;
    const focusRow = (id: string | undefined) => focusInboxRow(latest.current.container.current, id);

    const noticePointer = ({ target }: PointerEvent) => {
      arrowsScrollThread = target instanceof Element && target.closest(`[${THREAD_PANE_ATTRIBUTE}]`) !== null;
    };

    const press = (event: KeyboardEvent) => {
      const { container, ids, selectedId, mode, onSelect, onCloseThread } = latest.current;
      const isModified = event.metaKey || event.ctrlKey || event.altKey || event.shiftKey;
      // Shift counts as a modifier too, and keys that an input method is still composing with are
      // left alone.
      if (event.defaultPrevented || event.isComposing || isModified || document.querySelector(OPEN_DIALOG)) return;
      const zone = inboxFocusZone(event.target, container.current);
      const command = inboxKeyCommand(event.key, zone, mode, arrowsScrollThread);
      if (!command) return;
      const focusedId =
        event.target instanceof Element
          ? event.target.closest(`[${THREAD_ID_ATTRIBUTE}]`)?.getAttribute(THREAD_ID_ATTRIBUTE)
          : undefined;

      switch (command) {
        case "next":
        case "previous": {
          event.preventDefault();
          // The focused row goes before the selected one. If neither is in the list, current is
          // -1: "next" then leads to index 0, while "previous" asks for index -2 and does nothing.
          const current = ids.indexOf(focusedId ?? selectedId ?? "");
          const id = ids[command === "next" ? current + 1 : current - 1];
          if (id === undefined) return;
          arrowsScrollThread = false;
          // Side by side, moving also opens the chat. Otherwise only the focus moves and the chat
          // stays closed.
          if (mode === "split" && id !== selectedId) onSelect(id);
          focusRow(id);
          return;
        }
        case "reply": {
          // Any other button or link is pressed by it, as everywhere.
          if (focusedId ? focusedId !== selectedId : isPressable(event.target)) return;
          const pane = container.current?.querySelector(`[${THREAD_PANE_ATTRIBUTE}]`);
          const field = pane?.querySelector<HTMLElement>("textarea:enabled");
          // Without an enabled text field Enter keeps its usual effect, as preventDefault comes
          // only after this.
          if (!field) return;
          event.preventDefault();
          field.focus();
          return;
        }
        case "leave-composer":
          event.preventDefault();
          if (event.target instanceof HTMLElement) event.target.blur();
          arrowsScrollThread = false;
          if (mode === "split") focusRow(selectedId);
          return;
        case "close-thread":
          event.preventDefault();
          onCloseThread();
          // The list is hidden while a thread fills the screen, and a hidden row can't take the
          // focus. The next frame gives the page time to show it.
          requestAnimationFrame(() => focusRow(selectedId));
      }
    };

    document.addEventListener("keydown", press);
    // Capturing sees the press even if a handler further down stops it.
    document.addEventListener("pointerdown", noticePointer, { capture: true });
    return () => {
      document.removeEventListener("keydown", press);
      document.removeEventListener("pointerdown", noticePointer, { capture: true });
    };
  }, []);
}
