/*
 * Links a page's port to a gateway socket and keeps both bound to one session. The constructor
 * listens to the port and connects: it fetches a service token, creates the socket and attaches
 * the handlers before starting it. Commands from the page go through a queue that puts in order
 * tokens and sends them in order, while messages from the gateway pass through `ReceiveQueue`,
 * which the page supplies with credit. Every ending runs through `#tearDown`, which acts once.
 * After each wait the session is checked again, since it may have changed meanwhile.
 */
import type { MessagePortMain } from "electron";
import { type GatewayHostFrame, utf8Length } from "#sdk/bridge";
import { GATEWAY_CLIENT_CLOSE_CODES, GATEWAY_CLOSE_CODES } from "#sdk/gateway";
import type { DesktopAuthService } from "#shell/auth";
import type { CredentialFetch } from "#shell/credentials";
import { isGatewayText, MAX_BUFFERED_BYTES, MAX_REASON_BYTES } from "#shell/gateway-worker";
import type { SessionEpoch } from "#shell/session";
import type { CreateGatewaySocket } from "./gateway-window";
import type { GatewayWorkerSocket } from "./gateway-worker-socket";
import { fetchOrderStreamToken } from "./order-stream-token";
import { parseGatewayPortFrame } from "./port-frames";
import { ReceiveQueue } from "./receive-queue";
import { rewriteGatewayCommand } from "./rewrite-command";

/** Later commands, heartbeats too, wait for the tokens of one, so these must not take long. */
const ORDER_TOKEN_TIMEOUT_MS = 5000;
const MAX_QUEUED_COMMANDS = 256;
const MAX_QUEUED_BYTES = 1_048_576;

/**
 * When the gateway closes with one of these codes, the service token is invalidated before the
 * page hears of it.
 */
const AUTHENTICATION_CODES: readonly number[] = [
  GATEWAY_CLOSE_CODES.authenticationRequired,
  GATEWAY_CLOSE_CODES.identityIncomplete,
  GATEWAY_CLOSE_CODES.tokenExpired,
  GATEWAY_CLOSE_CODES.tokenInvalid,
];

export type GatewayServices = {
  apiBaseUrl: URL;
  gatewayUrl: URL;
  auth: Pick<DesktopAuthService, "getServiceToken" | "invalidateServiceToken">;
  createGatewaySocket: CreateGatewaySocket;
  fetchImpl: CredentialFetch;
  sessionEpoch: Pick<SessionEpoch, "assert" | "capture">;
};

/** One connection of a page to the gateway, from the page's port to the socket in the hidden window. */
export class GatewayConnection {
  /**
   * Serves as the cancel signal for pending work and also as the mark that the connection is
   * closed.
   */
  readonly #abort = new AbortController();
  readonly #services: GatewayServices;
  readonly #port: MessagePortMain;
  readonly #epoch: number;
  readonly #onClosed: () => void;
  readonly #inbound = new ReceiveQueue((data) => this.#post({ type: "message", data }));
  #socket: GatewayWorkerSocket | undefined;
  /** Commands leave one after the other, as the page sent them. */
  #outbound: Promise<void> = Promise.resolve();
  /**
   * Counts waiting commands and the one being handled, since a command leaves the count only when
   * it is done.
   */
  #queuedCommands = 0;
  #queuedBytes = 0;

  constructor(services: GatewayServices, port: MessagePortMain, epoch: number, onClosed: () => void) {
    this.#services = services;
    this.#port = port;
    this.#epoch = epoch;
    this.#onClosed = onClosed;
    port.on("message", ({ data }) => this.#hear(data));
    port.on("close", () => this.#tearDown(1001, "renderer port closed"));
    // The port holds its messages back until it is started, so the handlers above miss none.
    port.start();
    this.#connect().catch(() => {
      // The error goes first, because nothing can be posted once the connection is closed.
      this.#post({ type: "error", message: "Gateway authentication is unavailable" });
      this.close(1011, "gateway authentication failed");
    });
  }

  /** Tells the page why it is over, and ends it. */
  close(code: number, reason: string): void {
    // Must come before the teardown, after which `#post` stays silent.
    this.#post({ type: "close", code, reason: cutReason(reason) });
    this.#tearDown(code, reason);
  }

  get #isClosed(): boolean {
    return this.#abort.signal.aborted;
  }

  #assertSession(): void {
    // A closed connection fails with the abort reason, before the session is looked at.
    this.#abort.signal.throwIfAborted();
    this.#services.sessionEpoch.assert(this.#epoch);
  }

  async #connect(): Promise<void> {
    const { auth, createGatewaySocket, gatewayUrl } = this.#services;
    const { signal } = this.#abort;
    this.#assertSession();
    const token = await auth.getServiceToken(false, signal);
    this.#assertSession();
    const socket = await createGatewaySocket({ gatewayUrl, signal, token });
    try {
      this.#assertSession();
    } catch (error) {
      // `#tearDown` does not know this socket yet, as it is stored only below. Without this line
      // it would outlive the connection.
      socket.terminate();
      throw error;
    }
    this.#socket = socket;
    this.#listen(socket);
    socket.start();
  }

  #listen(socket: GatewayWorkerSocket): void {
    const { auth } = this.#services;
    socket.on("open", () => {
      try {
        this.#assertSession();
      } catch {
        this.close(1008, "session scope changed");
        return;
      }
      this.#post({ type: "open" });
    });
    socket.on("message", (data, isBinary) => {
      if (isBinary) this.close(1003, "binary frames are not supported");
      else if (!this.#inbound.offer(data)) this.close(1009, "gateway receive buffer exceeded");
    });
    // Reports only. The connection ends with the socket's close event.
    socket.on("error", () => this.#post({ type: "error", message: "The gateway transport failed" }));
    socket.on("upgrade-rejected", (status) => {
      // Only 401 blames the token. Any other refused upgrade leaves it in place and closes with
      // 1011.
      const isExpired = status === 401;
      if (isExpired) auth.invalidateServiceToken();
      const message = isExpired ? "Gateway authentication expired" : "The gateway upgrade was rejected";
      this.#post({ type: "error", message });
      if (isExpired) this.close(GATEWAY_CLOSE_CODES.tokenExpired, "gateway authentication expired");
      else this.close(1011, "gateway upgrade failed");
    });
    socket.on("close", (code, reason) => {
      if (AUTHENTICATION_CODES.includes(code)) auth.invalidateServiceToken();
      this.close(code, reason);
    });
  }

  #hear(data: unknown): void {
    if (this.#isClosed) return;
    const frame = parseGatewayPortFrame(data);
    if (!frame) this.close(1008, "invalid client frame");
    else if (frame.type === "credit") this.#inbound.grant(frame.bytes);
    else if (frame.type === "close") this.close(frame.code ?? 1000, frame.reason ?? "client closed");
    else this.#queueCommand(frame.data);
  }

  #queueCommand(text: string): void {
    const size = utf8Length(text);
    // With 255 commands in the queue one more is accepted; with 256 the connection closes instead
    // of dropping the command.
    if (this.#queuedCommands >= MAX_QUEUED_COMMANDS || this.#queuedBytes + size > MAX_QUEUED_BYTES) {
      this.close(1009, "gateway command queue exceeded");
      return;
    }
    this.#queuedCommands += 1;
    this.#queuedBytes += size;
    // Each command starts when the one before has settled. The catch keeps the chain from staying
    // rejected, and commands still queued after a close fail at the first check in `#sendCommand`.
    this.#outbound = this.#outbound
      .then(() => this.#sendCommand(text))
      .catch(() => this.close(1008, "gateway command rejected"))
      .finally(() => {
        this.#queuedCommands -= 1;
        this.#queuedBytes -= size;
      });
  }

  async #sendCommand(text: string): Promise<void> {
    this.#assertSession();
    const command = await rewriteGatewayCommand(text, (orderId) => this.#getOrderToken(orderId));
    // Fetching tokens may take seconds, so the session is checked again before anything is sent.
    this.#assertSession();
    const socket = this.#socket;
    // Nothing is held for a socket that is still connecting: a command sent before the open frame
    // closes the connection with 1008, so the page must wait for that frame.
    if (socket?.readyState !== 1) throw new Error("gateway is not open");
    // Measured after the rewriting, because the command that leaves may differ in size from the
    // one the page sent.
    if (!isGatewayText(command) || socket.bufferedAmount + utf8Length(command) > MAX_BUFFERED_BYTES) {
      throw new Error("gateway send buffer exceeded");
    }
    socket.send(command);
  }

  /** Without a token the gateway refuses the one topic; the connection and its other topics live on. */
  async #getOrderToken(orderId: string): Promise<string | undefined> {
    const { apiBaseUrl, auth, fetchImpl } = this.#services;
    // Whichever comes first ends the request: the close of the connection or the five seconds.
    const signal = AbortSignal.any([this.#abort.signal, AbortSignal.timeout(ORDER_TOKEN_TIMEOUT_MS)]);
    const assertSessionEpoch = () => this.#assertSession();
    try {
      // A changed session fails here too and becomes undefined, but the check after the rewriting
      // still stops the command.
      return await fetchOrderStreamToken({ apiBaseUrl, assertSessionEpoch, auth, fetchImpl, orderId, signal });
    } catch {
      return undefined;
    }
  }

  #post(frame: GatewayHostFrame): void {
    if (this.#isClosed) return;
    try {
      this.#port.postMessage(frame);
    } catch {
      // A port that no longer takes messages counts as closed by the page.
      this.#tearDown(1001, "renderer port closed");
    }
  }

  #tearDown(code: number, reason: string): void {
    // Closing the port or the socket may lead back here, and `close` may find that its own post
    // has already torn everything down.
    if (this.#isClosed) return;
    // Before the abort, which ends the socket without a word to the gateway.
    this.#socket?.close(toWireCode(code), cutReason(reason));
    // From here on `#isClosed` holds, so what the following steps set off cannot start a second
    // teardown.
    this.#abort.abort();
    this.#onClosed();
    this.#socket?.terminate();
    this.#inbound.clear();
    this.#port.close();
  }
}

const cutReason = (reason: string) => reason.slice(0, MAX_REASON_BYTES);

/** The window's socket closes with 1000 or an application's own code only. */
const toWireCode = (code: number) =>
  code === 1000 || code >= 3000 ? code : GATEWAY_CLIENT_CLOSE_CODES.protocolViolated;
