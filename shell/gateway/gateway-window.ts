/*
 * Builds a socket to the gateway in stages: borrow the lease, pin the proxy, open a hidden window,
 * set the request guard and permissions, load the page, then hand one end of a message channel to
 * it and the other to a GatewayWorkerSocket. The order matters, since the window's session must be
 * restricted before the page loads. The lease stays taken for the life of the socket, and one
 * `cleanup` gives it back whether setup fails or the socket is terminated.
 */
import type * as Electron from "electron";
import type { BrowserWindow, Session } from "electron";
import { constrainSessionProxy, resolveProxyWithTimeout } from "#shell/credentials";
import { WORKER_PORT_CHANNEL } from "#shell/gateway-worker";
import { AsyncLease } from "./async-lease";
import { GatewayWorkerSocket } from "./gateway-worker-socket";
import { guardUpgrade } from "./upgrade-credential";
import { isWorkerDocument, registerGatewayWorkerScheme, WORKER_DOCUMENT_URL } from "./worker-document";

const PROXY_RESOLUTION_TIMEOUT_MS = 10_000;

/** All hidden windows share a session and its request filters, so there is one at a time, whichever page asked. */
const lease = new AsyncLease();

type FactoryOptions = {
  electron: Pick<typeof Electron, "BrowserWindow" | "MessageChannelMain" | "session">;
  /** The built script of the hidden window. */
  script: string;
};

type SocketOptions = { gatewayUrl: URL; signal: AbortSignal; token: string };

export type CreateGatewaySocket = (options: SocketOptions) => Promise<GatewayWorkerSocket>;

/** Prepares sockets to the gateway: each lives in a hidden window of its own, which alone may speak to the gateway. */
export function createGatewaySocketFactory({ electron, script }: FactoryOptions): CreateGatewaySocket {
  // A partition name without the `persist:` prefix gives an in-memory session, which the check
  // below insists on. The same name yields the same session each time, so successive sockets share
  // it.
  const open = (partition: string) => electron.session.fromPartition(partition, { cache: false });

  return async function createGatewayWorkerSocket({ gatewayUrl, signal, token }) {
    const session = open("trovela-gateway");
    const resolver = open("trovela-gateway-proxy-resolver");
    if (session.isPersistent() || resolver.isPersistent()) {
      throw new Error("Gateway network requires isolated in-memory sessions");
    }
    registerGatewayWorkerScheme(session, gatewayUrl);

    // Waiting happens before the try, so an abort in the queue leaves nothing to clean up.
    const release = await lease.acquire(signal);
    let window: BrowserWindow | undefined;
    let socket: GatewayWorkerSocket | undefined;
    let removeGuard = () => {};
    // Until the socket exists the window is all there is to take down; afterwards `terminate`
    // destroys it and runs `cleanup` as well.
    const abort = () => (socket ? socket.terminate() : window?.destroy());
    const cleanup = () => {
      signal.removeEventListener("abort", abort);
      removeGuard();
      // Comes last, so the next holder sets its guard on the shared session after this one is
      // gone.
      release();
    };
    try {
      await pinProxy(session, resolver, gatewayUrl.href, signal);
      window = openHiddenWindow(electron.BrowserWindow, session, script);
      signal.addEventListener("abort", abort, { once: true });
      removeGuard = guardUpgrade({
        session,
        window,
        gatewayUrl,
        token,
        onRejected: (status) => socket?.emit("upgrade-rejected", status),
      });
      limitWindow(window, gatewayUrl);
      await window.loadURL(WORKER_DOCUMENT_URL);
      // An abort during loading destroys the window, so this must stop the setup before
      // `webContents` is used again.
      assertWanted(signal);
      const { port1, port2 } = new electron.MessageChannelMain();
      window.webContents.postMessage(WORKER_PORT_CHANNEL, null, [port2]);
      socket = new GatewayWorkerSocket({ gatewayUrl, port: port1, window, cleanup });
      return socket;
    } catch (error) {
      cleanup();
      if (window && !window.isDestroyed()) window.destroy();
      throw error;
    }
  };
}

function assertWanted(signal: AbortSignal): void {
  if (signal.aborted) throw new Error("Gateway session setup was aborted");
}

async function pinProxy(session: Session, resolver: Session, url: string, signal: AbortSignal): Promise<void> {
  // The proxy is looked up on the separate resolver session, and the result is then fixed on the
  // one the window uses.
  const proxies = await resolveProxyWithTimeout(resolver, url, signal, PROXY_RESOLUTION_TIMEOUT_MS);
  await constrainSessionProxy(session, proxies, url);
  // The caller adds its abort listener only after this returns, and a signal that has already
  // fired would not call it.
  assertWanted(signal);
}

function openHiddenWindow(Window: typeof BrowserWindow, session: Session, script: string): BrowserWindow {
  return new Window({
    width: 1,
    height: 1,
    show: false,
    skipTaskbar: true,
    webPreferences: {
      // Heartbeats must go out in time.
      backgroundThrottling: false,
      contextIsolation: true,
      devTools: false,
      nodeIntegration: false,
      preload: script,
      sandbox: true,
      session,
      spellcheck: false,
      webSecurity: true,
    },
  });
}

/** The hidden window stays on its page and may ask the system for nothing but the way to a gateway on this machine. */
function limitWindow({ webContents }: BrowserWindow, gatewayUrl: URL): void {
  const isOnThisMachine = ["localhost", "127.0.0.1"].includes(gatewayUrl.hostname);
  const isAllowed = (permission: string) =>
    isOnThisMachine && ["local-network", "local-network-access", "loopback-network"].includes(permission);
  const { session } = webContents;
  session.setPermissionCheckHandler((_contents, permission) => isAllowed(permission));
  session.setPermissionRequestHandler((_contents, permission, answer) => answer(isAllowed(permission)));
  webContents.setWindowOpenHandler(() => ({ action: "deny" }));
  webContents.on("will-attach-webview", (event) => event.preventDefault());
  webContents.on("will-navigate", (event) => {
    if (!isWorkerDocument(event.url)) event.preventDefault();
  });
}
