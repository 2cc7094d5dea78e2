import type { IpcMainEvent, IpcMainInvokeEvent, WebContents } from "electron";

export type SenderOf = Pick<IpcMainEvent | IpcMainInvokeEvent, "sender" | "senderFrame">;

/** Fails unless a message comes from the main window's own page. Every handler calls it first. */
export type AssertSender = (event: SenderOf) => void;

type SenderCheckOptions = {
  window: { isDestroyed(): boolean; readonly webContents: WebContents };
  rendererOrigins: ReadonlySet<string>;
};

/** Only the top frame of the given window may speak, and only while it shows a page of the dashboard. */
export function createSenderCheck({ window, rendererOrigins }: SenderCheckOptions): AssertSender {
  return ({ sender, senderFrame }) => {
    const trusted =
      !window.isDestroyed() &&
      sender === window.webContents &&
      senderFrame !== null &&
      senderFrame.parent === null &&
      rendererOrigins.has(pageOrigin(senderFrame.url) ?? "");
    if (!trusted) throw new Error("Desktop bridge sender is not trusted");
  };
}

/** The origin of a page's address. `URL` knows none for schemes of our own, so it is put together from its parts. */
export function pageOrigin(address: string): string | null {
  if (!URL.canParse(address)) return null;
  const { protocol, host } = new URL(address);
  return host ? `${protocol}//${host}` : null;
}
