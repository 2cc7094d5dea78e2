import type { BrowserWindow, Session } from "electron";
import { isWorkerDocument } from "./worker-document";

type Options = {
  session: Pick<Session, "webRequest">;
  window: Pick<BrowserWindow, "webContents">;
  gatewayUrl: URL;
  token: string;
  /** The upgrade was answered with this status in place of a connection. */
  onRejected: (status: number) => void;
};

/**
 * Lets the hidden window load its page and open one socket to the gateway, and adds the credential to that one request.
 * Everything else that the session might send is stopped. Returns the function that removes the filters.
 */
export function guardUpgrade({ session, window, gatewayUrl, token, onRejected }: Options): () => void {
  const { webRequest } = session;
  const { webContents } = window;
  let credential: string | undefined = token;
  let upgradeId: number | undefined;

  const reject = (status: number) => {
    credential = undefined;
    onRejected(status);
  };
  const isDocument = ({ resourceType, url }: { resourceType: string; url: string }) =>
    resourceType === "mainFrame" && isWorkerDocument(url);

  webRequest.onBeforeRequest((details, decide) => {
    const { id, resourceType, url, webContentsId } = details;
    const isOwn = webContentsId === webContents.id;
    const isUpgrade = resourceType === "webSocket" && url === gatewayUrl.href && upgradeId === undefined;
    if (isOwn && isUpgrade && credential) upgradeId = id;
    decide({ cancel: !isOwn || !(isDocument(details) || upgradeId === id) });
  });
  webRequest.onBeforeSendHeaders((details, decide) => {
    const { id, requestHeaders } = details;
    if (id === upgradeId && credential) {
      decide({ requestHeaders: { ...requestHeaders, Authorization: `Bearer ${credential}` } });
    } else {
      decide(isDocument(details) ? { requestHeaders } : { cancel: true });
    }
  });
  webRequest.onHeadersReceived(({ id, statusCode }, decide) => {
    if (id === upgradeId) {
      credential = undefined;
      if (statusCode !== 101) reject(statusCode);
    }
    decide({});
  });
  webRequest.onBeforeRedirect(({ id, statusCode }) => {
    if (id === upgradeId) reject(statusCode);
  });
  // The event tells no status; a proxy asks with 407, a server with 401.
  webContents.on("login", (_event, _details, { isProxy }) => reject(isProxy ? 407 : 401));

  return () => {
    credential = undefined;
    webRequest.onBeforeRequest(null);
    webRequest.onBeforeSendHeaders(null);
    webRequest.onHeadersReceived(null);
    webRequest.onBeforeRedirect(null);
  };
}
