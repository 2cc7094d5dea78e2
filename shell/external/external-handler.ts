/*
 * Registers the request handler through which the page opens an address outside the application.
 * The sender and the number of arguments are checked before the address is normalized.
 */
import type { Shell } from "electron";
import { DESKTOP_IPC_CHANNELS } from "#sdk/bridge";
import { type AssertSender, type HostChannels, registerRequestHandlers } from "#shell/channels";
import type { NormalizeExternalUrl } from "./external-url";

type ExternalHost = {
  ipc: HostChannels;
  assertSender: AssertSender;
  shell: Pick<Shell, "openExternal">;
  normalizeExternalUrl: NormalizeExternalUrl;
};

/** Lets the page open an address with the system's browser, mail or phone program. */
export function registerExternalHandler({ ipc, assertSender, shell, normalizeExternalUrl }: ExternalHost): () => void {
  return registerRequestHandlers(ipc, {
    async [DESKTOP_IPC_CHANNELS.shellOpenExternal](event, ...args) {
      assertSender(event);
      if (args.length !== 1) throw new Error("Desktop shell bridge arguments are invalid");
      // What gets opened is the normalized address and not the page's own text. If normalizing
      // throws, nothing is opened and the page receives that message.
      await shell.openExternal(normalizeExternalUrl(args[0]), { activate: true });
    },
  });
}
