/*
 * Registers a request handler that writes one text from the page to the clipboard, once the
 * sender, the number of arguments and the text itself have been checked.
 */
import type { Clipboard } from "electron";
import { assertClipboardText, DESKTOP_IPC_CHANNELS } from "#sdk/bridge";
import { type AssertSender, type HostChannels, registerRequestHandlers } from "#shell/channels";

type ClipboardHost = { ipc: HostChannels; assertSender: AssertSender; clipboard: Pick<Clipboard, "writeText"> };

/** Lets the page copy a text. Returns the function that removes the handler. */
export function registerClipboardHandler({ ipc, assertSender, clipboard }: ClipboardHost): () => void {
  return registerRequestHandlers(ipc, {
    async [DESKTOP_IPC_CHANNELS.clipboardWriteText](event, ...args) {
      // It runs first, so a message from elsewhere fails before its arguments are looked at.
      assertSender(event);
      if (args.length !== 1) throw new Error("Desktop clipboard bridge arguments are invalid");
      await clipboard.writeText(assertClipboardText(args[0]));
    },
  });
}
