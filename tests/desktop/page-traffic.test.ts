/*
 * Drives the desktop bridge from inside a plain page and checks the frames it hands over for an
 * API request, a gateway socket and a file download. One local HTTP server answers the downloads
 * and socket upgrades, while a separately started platform serves sign-in and the API. The tests
 * share one signed-in page and the growing list of credentials, on whose length the gateway's
 * answer depends.
 */
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, it } from "vitest";
import { WebSocketServer } from "ws";
import { TestApplication } from "#electron-on-chromium/testing";
import { type Platform, startPlatform } from "#platform";
import type { DesktopBridge, GatewayHostFrame, HostStreamFrame } from "#sdk/bridge";
import { platformVariables } from "../support";
import { buildPlainPageHost, signInOwner } from "./plain-page-host";

declare const trovela: DesktopBridge;

/** Stands for the platform's storage and gateway. */
const sockets = new WebSocketServer({ noServer: true });
/**
 * The response is written to but not ended, so a download stays open after its first chunk until
 * something else cuts it.
 */
const server = createServer((_request, response) => response.write("first part"));
const credentials: (string | undefined)[] = [];
server.on("upgrade", (request, socket, head) => {
  credentials.push(request.headers.authorization);
  // The credential is pushed before this check, so the length is 1 during the very first upgrade,
  // which is refused. Later upgrades are accepted and greeted at once.
  if (credentials.length === 1) socket.end("HTTP/1.1 401 Unauthorized\r\ncontent-length: 0\r\n\r\n");
  else sockets.handleUpgrade(request, socket, head, (client) => client.send('{"type":"hello_ack"}'));
});

let platform: Platform;
let application: TestApplication;
let page: Page;

beforeAll(async () => {
  const main = buildPlainPageHost("page-traffic-test", "<!doctype html><title>Page</title>");
  platform = await startPlatform();
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  // The server has to be listening by now, because port() reads the number that the system picked
  // for listen(0).
  const environment = platformVariables(platform.origin, `http://127.0.0.1:${port()}`);
  application = new TestApplication({ main, environment });
  page = await application.window();
  await page.waitForFunction(() => "trovela" in globalThis);
  await signInOwner(application, page);
});

afterAll(async () => {
  await application?.stop();
  await platform?.stop();
  // close() waits for connections that are still open, and the download response is not ended by
  // the server.
  server.closeAllConnections();
  server.close();
});

const port = () => (server.address() as AddressInfo).port;

/** Connects the page to the gateway until the connection ends or its first message comes. */
const openGateway = () =>
  page.evaluate(async () => {
    const gateway = await trovela.gateway.open({ protocols: ["json.v1"] });
    const frames: GatewayHostFrame[] = [];
    gateway.credit(262_144);
    return new Promise<GatewayHostFrame[]>((resolve) => {
      gateway.onMessage((frame) => {
        frames.push(frame);
        // Either kind settles the promise, so a refused connection gives a list ending in "close"
        // instead of waiting for a message.
        if (frame.type === "close" || frame.type === "message") resolve(frames);
      });
    });
  });

it("reaches the platform with a credential that the page never sees", async () => {
  const frames = await page.evaluate(async () => {
    const expectedSessionEpoch = await trovela.storage.captureSessionEpoch();
    const request = { destination: "api", method: "GET", path: "/api/users/profile", expectedSessionEpoch } as const;
    const stream = await trovela.network.open(request);
    const received: HostStreamFrame[] = [];
    return new Promise<HostStreamFrame[]>((resolve) => {
      stream.onMessage((frame) => {
        received.push(frame);
        if (frame.type === "headers") stream.credit(65_536);
        if (frame.type === "end" || frame.type === "error") resolve(received);
      });
    });
  });
  expect(frames.map(({ type }) => type)).toEqual(["headers", "chunk", "end"]);
});

it("brings a fresh credential to the gateway after a refusal", async () => {
  expect((await openGateway()).at(-1)).toMatchObject({ type: "close", code: 4401 });
  expect((await openGateway()).at(-1)).toEqual({ type: "message", data: '{"type":"hello_ack"}' });
  // Two entries for two openGateway() calls: the refused call did not try again by itself, and the
  // second one brought a different token.
  expect(credentials).toEqual([expect.stringMatching(/^Bearer \S+$/), expect.stringMatching(/^Bearer \S+$/)]);
  expect(credentials[0]).not.toBe(credentials[1]);
});

it("cuts what streams to the page when the organization changes", async () => {
  const query = new URLSearchParams({
    "X-Amz-Algorithm": "AWS4-HMAC-SHA256",
    "X-Amz-Credential": "key",
    "X-Amz-Expires": "300",
    "X-Amz-Signature": "a".repeat(64),
  });
  const frames = await page.evaluate(async (url) => {
    const stream = await trovela.files.open({ kind: "download", url, maxBytes: 1000 });
    const received: HostStreamFrame[] = [];
    return new Promise<HostStreamFrame[]>((resolve) => {
      stream.onMessage((frame) => {
        received.push(frame);
        if (frame.type === "headers") stream.credit(1000);
        // The switch starts inside the chunk listener, when the download is surely still running.
        // As the server sends no end, the list can only settle through the error frame.
        if (frame.type === "chunk") trovela.auth.switchOrganization("org-kessler");
        if (frame.type === "error") resolve(received);
      });
    });
  }, `http://127.0.0.1:${port()}/proof.pdf?${query}`);
  expect(frames.map(({ type }) => type)).toEqual(["headers", "chunk", "error"]);
  expect(frames.at(-1)).toMatchObject({ code: "session_changed" });
});
