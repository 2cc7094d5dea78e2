/*
 * Starts an Electron app that serves its own pages from a custom scheme and answers a hidden
 * window over IPC. Start-up registers the scheme, then opens the window once the app is ready; the
 * page is loaded last, when the protocol handler and the IPC channels already stand. Two channels
 * lead to the helpers below: one reports a redirect without following it, the other runs a socket
 * in a second window with its own session and returns what happened there.
 */
import { join } from "node:path";
import { app, BrowserWindow, MessageChannelMain, net, protocol, session, shell } from "electron";

// A host as small as can be, written for Electron, that uses each facility once.
protocol.registerSchemesAsPrivileged([{ scheme: "sample", privileges: { standard: true, secure: true } }]);
app.setAsDefaultProtocolClient("com.trovela.dashboard");

if (!app.requestSingleInstanceLock()) app.quit();
app.on("second-instance", (_event, argv) => console.log("second start:", argv.at(-1)));
app.whenReady().then(openWindow);

async function openWindow() {
  protocol.handle("sample", ({ url, headers }) => {
    const isPage = headers.get("accept")?.includes("text/html");
    const type = isPage ? "text/html" : "text/plain";
    const policy = "default-src 'none'; connect-src 'self'; form-action 'none'";
    return new Response(isPage ? `<title>Sample</title><h1>${url}</h1>` : "data", {
      headers: { "content-type": type, "content-security-policy": policy },
    });
  });

  const window = new BrowserWindow({
    show: false,
    webPreferences: { preload: join(import.meta.dirname, "bridge.cjs"), additionalArguments: ["--sample=1"] },
  });
  const { ipc } = window.webContents;
  ipc.handle("add", (event, one: number, two: number) => {
    if (event.senderFrame?.origin !== "sample://app") throw new Error("Unknown sender");
    // Types do not hold across IPC, so the sum itself is tested: "1" and 2 give the string "12",
    // which isFinite refuses, as it does NaN and Infinity.
    if (!Number.isFinite(one + two)) throw new Error("Not a number");
    return one + two;
  });
  ipc.handle("redirect", (_event, url: string) => readRedirect(url));
  ipc.handle("open", (_event, url: string) => shell.openExternal(url));
  ipc.handle("socket", (_event, url: string, token: string) => openSocket(url, token));
  ipc.on("echo", ({ ports: [port] }) => {
    port?.on("message", ({ data }) => port.postMessage(data));
    port?.start();
  });
  await window.loadURL("sample://app/deep/page?query=1");
}

function readRedirect(url: string) {
  return new Promise((resolve, reject) => {
    const isolated = session.fromPartition("isolated", { cache: false });
    // With "manual" the request stops at the redirect, since followRedirect is not called. The
    // promise is settled by then, so a later error changes nothing.
    const request = net.request({ url, session: isolated, redirect: "manual" });
    request.on("redirect", (status, _method, location, headers) => resolve({ status, location, headers }));
    request.on("error", reject);
    request.end();
  });
}

/** A hidden window opens the socket; the host adds the credential and sees how the server answers. */
async function openSocket(url: string, token: string) {
  const worker = session.fromPartition("worker", { cache: false });
  worker.protocol.unhandle("sample");
  worker.protocol.handle("sample", () => new Response("", { headers: { "content-type": "text/html" } }));
  const statuses: number[] = [];
  worker.webRequest.onBeforeSendHeaders(({ requestHeaders, resourceType }, answer) => {
    const isUpgrade = resourceType === "webSocket";
    // A page cannot set headers on a WebSocket, so the token is added here. For other requests the
    // spread of false adds nothing.
    answer({ requestHeaders: { ...requestHeaders, ...(isUpgrade && { Authorization: `Bearer ${token}` }) } });
  });
  worker.webRequest.onHeadersReceived(({ statusCode, resourceType }, answer) => {
    if (resourceType === "webSocket") statuses.push(statusCode);
    answer({});
  });
  const preload = join(import.meta.dirname, "gateway-worker.cjs");
  const window = new BrowserWindow({ show: false, webPreferences: { session: worker, preload } });
  // The page has to be loaded before the port is posted, or nobody there would receive it.
  await window.loadURL("sample://worker/");
  const { port1, port2 } = new MessageChannelMain();
  window.webContents.postMessage("port", null, [port2]);
  const events: unknown[] = [];
  return new Promise((resolve) => {
    port1.on("message", ({ data }) => {
      events.push(data);
      if (data.type !== "close") return;
      window.destroy();
      resolve({ statuses, events });
    });
    // Messages queue in the port until it is started, so the listener comes first.
    port1.start();
    port1.postMessage({ url });
  });
}
