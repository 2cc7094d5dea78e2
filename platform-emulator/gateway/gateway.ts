/*
 * Lets clients connect over WebSocket and pushes the backend's events to them. An upgrade first
 * meets the injected faults, then the path check, then the question of who calls; after that the
 * connection either joins at once or has to name itself in its first frame. Both ways end in
 * `welcome`, which alone adds to the shared `clients` map. An event is recorded in the topic log
 * before it is offered to those clients, because recording gives it its number.
 */
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { type WebSocket, WebSocketServer } from "ws";
import { GATEWAY_AUTH_SUBPROTOCOL, GATEWAY_CLOSE_CODES, GATEWAY_SUBPROTOCOL } from "#sdk/gateway";
import type { Caller } from "../auth/caller";
import { isTokenExpired, type TokenClaims } from "../auth/token-age";
import type { Backend } from "../backend";
import type { Faults } from "../faults";
import { type GatewayClient, serveGatewayClient } from "./gateway-client";
import { createTopicLog } from "./topic-log";

export const GATEWAY_PATH = "/ws";

const AUTHENTICATION_TIMEOUT_MS = 10_000;

export type Gateway = {
  /** Takes over a connection that asks to become a WebSocket. */
  upgrade: (message: IncomingMessage, socket: Duplex, head: Buffer) => Promise<void>;
  /** Ends all connections: with a code as the gateway does, without one as a broken network does. */
  drop: (code?: number) => void;
  /** How many clients are connected. */
  size: () => number;
  /** What they listen to. */
  topics: () => string[];
  stop: () => void;
};

/** Pushes what happens on the platform to the clients that listen to its topic. */
export function createGateway(backend: Backend, faults: Faults): Gateway {
  const log = createTopicLog();
  const clients = new Map<WebSocket, GatewayClient>();
  const server = new WebSocketServer({
    noServer: true,
    // The order of this list decides, not the client's: whoever offers both gets the plain gateway
    // protocol. The other is chosen only when the plain one is not offered, the same case that
    // `isSilent` finds in `upgrade`.
    handleProtocols: (offered) =>
      [GATEWAY_SUBPROTOCOL, GATEWAY_AUTH_SUBPROTOCOL].find((protocol) => offered.has(protocol)) ?? false,
  });

  const unsubscribe = backend.events.subscribe((happening) => {
    const event = log.record(happening);
    // Turned into text once, however many clients there are.
    const frame = JSON.stringify(event);
    for (const client of clients.values()) client.push(event.topic, frame);
  });

  function welcome(socket: WebSocket, caller: Caller): void {
    const client = serveGatewayClient({ backend, faults, log, caller, socket });
    clients.set(socket, client);
    socket.on("message", (data, isBinary) => {
      if (!isBinary) client.receive(String(data));
    });
    socket.on("close", () => clients.delete(socket));
    // From here on the client's frames are heard. What it sent while its token was still being
    // looked up had no listener and is gone, so it has to wait for this answer.
    socket.send(JSON.stringify({ type: "hello_ack" }));
  }

  /** In browsers, which can't add headers, the first frame tells who speaks; an empty token means the cookie. */
  function awaitAuthentication(socket: WebSocket, headers: Headers): void {
    const { authenticationRequired, tokenExpired, tokenInvalid, identityIncomplete } = GATEWAY_CLOSE_CODES;
    const timer = setTimeout(() => socket.close(authenticationRequired), AUTHENTICATION_TIMEOUT_MS);
    socket.once("close", () => clearTimeout(timer));
    // Only the first frame is read as authentication; later ones go to the listener that `welcome`
    // adds.
    socket.once("message", async (data) => {
      clearTimeout(timer);
      const token = readToken(String(data));
      if (token === undefined) return socket.close(authenticationRequired);
      // Tokens count at the host at which they were asked for.
      const host = headers.get("host") ?? "";
      // With a token, the cookie is left out, so a bad token can't fall back on a session that
      // happens to be open.
      const credentials = token ? new Headers({ host, authorization: `Bearer ${token}` }) : headers;
      const caller = await backend.identify(credentials);
      // The order sets the close code: a full caller is let in, a known person who is no caller
      // yet learns that, and only then does the token's age matter.
      if (caller) welcome(socket, caller);
      else if (await backend.identifyPerson(credentials)) socket.close(identityIncomplete);
      else if (token) socket.close(isExpired(token, backend.clock.now()) ? tokenExpired : tokenInvalid);
      else socket.close(authenticationRequired);
    });
  }

  return {
    upgrade: async (message, socket, head) => {
      const refuse = (status: string) => socket.end(`HTTP/1.1 ${status}\r\nconnection: close\r\n\r\n`);
      // Without a listener, an error on the raw socket, such as a reset by the other side, would
      // be thrown and could end the process.
      socket.on("error", () => socket.destroy());
      const fault = faults.take(message.url ?? "/");
      // A delay goes together with the other faults: the connection first waits and is then
      // dropped or refused. A drop wins over a status.
      if (fault?.delayMs) await new Promise((resolve) => setTimeout(resolve, fault.delayMs));
      if (fault?.drop) return void socket.destroy();
      if (fault?.status) return void refuse(`${fault.status} Refused`);

      if (new URL(message.url ?? "/", backend.origin).pathname !== GATEWAY_PATH) return void refuse("404 Not Found");
      const { authorization, cookie, host = "", origin } = message.headers;
      // Other sites' pages must not speak in the name of whoever is signed in here.
      const headers = new Headers({ host, ...(cookie && origin === `http://${host}` && { cookie }) });
      if (authorization) headers.set("authorization", authorization);
      const offered = message.headers["sec-websocket-protocol"]?.split(",").map((name) => name.trim()) ?? [];
      const isSilent = !offered.includes(GATEWAY_SUBPROTOCOL) && offered.includes(GATEWAY_AUTH_SUBPROTOCOL);
      // A silent client can't be refused yet, so it gets its connection without a caller and has
      // to authenticate within the time limit.
      const caller = isSilent ? undefined : await backend.identify(headers);
      if (!caller && !isSilent) return void refuse("401 Unauthorized");
      server.handleUpgrade(message, socket, head, (client) => {
        if (caller) welcome(client, caller);
        else awaitAuthentication(client, headers);
      });
    },
    // Goes over the server's own connections, not `clients`, so that those which have yet to
    // authenticate end too.
    drop: (code) => {
      for (const client of server.clients) code ? client.close(code) : client.terminate();
    },
    size: () => clients.size,
    topics: () => [...new Set([...clients.values()].flatMap((client) => [...client.topics]))],
    stop: () => {
      unsubscribe();
      for (const client of server.clients) client.terminate();
    },
  };
}

/**
 * Undefined means that the frame is no authentication, whereas an empty string is a valid token
 * field; the two must stay apart.
 */
function readToken(text: string): string | undefined {
  try {
    const frame = JSON.parse(text) as { type?: unknown; token?: unknown };
    return frame.type === "authenticate" && typeof frame.token === "string" ? frame.token : undefined;
  } catch {
    return undefined;
  }
}

/**
 * Reads the claims without checking the signature, which is enough to pick a close code after
 * identification has failed. What can't be read counts as not expired and is thus reported as
 * invalid.
 */
function isExpired(token: string, now: Date): boolean {
  try {
    const claims = JSON.parse(Buffer.from(token.split(".")[1] ?? "", "base64url").toString()) as TokenClaims;
    return isTokenExpired(claims, now);
  } catch {
    return false;
  }
}
