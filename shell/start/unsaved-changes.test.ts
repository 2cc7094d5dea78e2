/*
 * Plays sequences of user actions against askBeforeUnload and compares what happened, in order.
 * The fake window and page raise the same events as Electron: closing emits "close" first and then
 * "will-prevent-unload", reloading only the latter. The mayDiscard callback stays unanswered until
 * an act answers it, so a test can act while the question is open.
 */
import { EventEmitter } from "node:events";
import type { BrowserWindow } from "electron";
import { expect, it } from "vitest";
import { askBeforeUnload } from "./unsaved-changes";

/** A window whose page has something unsaved. It may only be hidden while `hides` is set. */
function openWindow() {
  const log: string[] = [];
  const answers: ((mayGo: boolean) => void)[] = [];
  const heldEvent = () => {
    const event = {
      defaultPrevented: false,
      preventDefault() {
        event.defaultPrevented = true;
      },
    };
    return event;
  };
  const end = (how: string) => {
    const event = heldEvent();
    webContents.emit("will-prevent-unload", event);
    // The meaning is the reverse of "close": preventing this event lets the page go, and leaving
    // it alone keeps the page.
    if (!event.defaultPrevented) return;
    log.push(how);
    // A new document takes back the consent, which is why reload, discard, reload asks a second
    // time.
    if (how === "reloaded") webContents.emit("did-navigate");
  };
  let saved: Promise<boolean> | undefined;
  let endSaving = () => {};
  const webContents = Object.assign(new EventEmitter(), {
    reload: () => end("reloaded"),
    executeJavaScript: async () => saved,
  });
  const window = Object.assign(new EventEmitter(), {
    webContents,
    hides: false,
    isDestroyed: () => log.at(-1) === "closed",
    close() {
      const event = heldEvent();
      window.emit("close", event);
      if (!event.defaultPrevented) end("closed");
    },
  });
  // Registered before askBeforeUnload, whose own listener must already see that the close was
  // prevented. Otherwise hide, reload, discard would end in "closed".
  window.on("close", (event) => window.hides && event.preventDefault());
  askBeforeUnload({
    window: window as unknown as BrowserWindow,
    mayDiscard: () => {
      log.push("asked");
      return new Promise((resolve) => answers.push(resolve));
    },
    onKept: () => log.push("kept"),
  });
  const acts = {
    close: () => window.close(),
    hide: () => Object.assign(window, { hides: true }).close(),
    reload: () => webContents.reload(),
    keep: () => answers.shift()?.(false),
    // From now on the page answers with a promise that stays pending until the act "saved".
    save() {
      saved = new Promise((resolve) => {
        endSaving = () => resolve(true);
      });
    },
    saved() {
      endSaving();
      // The next query finds nothing being saved, so the repeated close leads to the question.
      saved = undefined;
    },
    discard: () => answers.shift()?.(true),
  };
  return { log, acts };
}

// In reload, close, discard the second act raises no new question but replaces what follows the
// answer, so the log ends with "closed". After a "keep" that choice is forgotten, and a later
// reload is a reload again.
it.each<{ acts: (keyof ReturnType<typeof openWindow>["acts"])[]; log: string[] }>([
  { acts: ["close", "close", "keep"], log: ["asked", "kept"] },
  { acts: ["close", "discard"], log: ["asked", "closed"] },
  { acts: ["reload", "discard", "reload"], log: ["asked", "reloaded", "asked"] },
  { acts: ["reload", "close", "discard"], log: ["asked", "closed"] },
  { acts: ["close", "keep", "reload", "discard"], log: ["asked", "kept", "asked", "reloaded"] },
  { acts: ["save", "close", "close", "saved", "discard"], log: ["asked", "closed"] },
  { acts: ["hide", "reload", "discard"], log: ["asked", "reloaded"] },
])("$acts: $log", async ({ acts, log }) => {
  const window = openWindow();
  for (const act of acts) {
    window.acts[act]();
    // Lets the pending promise callbacks run before the next act.
    await new Promise((resolve) => setTimeout(resolve));
  }
  expect(window.log).toEqual(log);
});
