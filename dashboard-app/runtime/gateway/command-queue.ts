/*
 * Limits how fast commands reach the gateway with a bucket of tokens: each command costs one, and
 * they grow back with time up to GATEWAY_COMMAND_BURST. `send` drops waiting commands that the new
 * one replaces, queues it and flushes; when the tokens run out, a timer flushes again. The queue
 * belongs to one socket at a time, and `attach` must supply an open one before `send` has any
 * effect.
 */
import {
  GATEWAY_CLIENT_CLOSE_CODES,
  GATEWAY_COMMAND_BURST,
  GATEWAY_COMMANDS_PER_SECOND,
  type GatewayCommand,
} from "#sdk/gateway";
import type { GatewaySocket } from "../platform/dashboard-platform";
import { describeGatewayError, gatewayLog } from "./gateway-log";

type QueuedCommand = { command: GatewayCommand; beforeSend?: () => void };

const SOCKET_OPEN = 1;

const topicOf = (command: GatewayCommand) => ("topic" in command ? command.topic : undefined);

/** Whether a command makes another one pointless that still waits. */
function supersedes(next: GatewayCommand, waiting: GatewayCommand): boolean {
  // A command with a topic replaces any waiting one for the same topic, and a ping replaces a
  // waiting ping. Other commands without a topic replace nothing.
  const topic = topicOf(next);
  return topic === undefined ? next.type === "ping" && waiting.type === "ping" : topicOf(waiting) === topic;
}

/** Sends commands no faster than the gateway takes them, however many topics are asked for at once. */
export class CommandQueue {
  #waiting: QueuedCommand[] = [];
  #socket: GatewaySocket | undefined;
  #tokens = GATEWAY_COMMAND_BURST;
  #refilledAt = performance.now();
  #timer: ReturnType<typeof setTimeout> | undefined;
  #isFlushing = false;
  readonly #onSendFailed: (code: number, reason: string) => void;

  constructor(onSendFailed: (code: number, reason: string) => void) {
    this.#onSendFailed = onSendFailed;
  }

  /** Forgets what waits; from now on commands go to this socket, or without one nowhere. */
  attach(socket: GatewaySocket | undefined): void {
    clearTimeout(this.#timer);
    this.#timer = undefined;
    this.#waiting = [];
    this.#socket = socket;
  }

  /**
   * Dropped without an error while no socket is open. `beforeSend` runs just before the command
   * goes out, so never for one that is replaced or forgotten.
   */
  send(command: GatewayCommand, beforeSend?: () => void): void {
    if (this.#socket?.readyState !== SOCKET_OPEN) return;
    this.#waiting = this.#waiting.filter((waiting) => !supersedes(command, waiting.command));
    // A ping goes ahead of everything that waits, so a long queue doesn't delay it.
    if (command.type === "ping") this.#waiting.unshift({ command, beforeSend });
    else this.#waiting.push({ command, beforeSend });
    this.#flush();
  }

  /** Takes a topic out of a `resume` that still waits. One that names no topic any more is not sent at all. */
  forgetTopic(topic: string): void {
    this.#waiting = this.#waiting.filter(({ command }) => {
      if (command.type !== "resume") return true;
      delete command.watermarks[topic];
      delete command.stream_instances?.[topic];
      delete command.auth_tokens?.[topic];
      return Object.keys(command.watermarks).length > 0;
    });
  }

  #flush(): void {
    const socket = this.#socket;
    // `beforeSend` may call `send` again; that command is only queued, and the loop already
    // running takes it.
    if (this.#isFlushing || socket?.readyState !== SOCKET_OPEN) return;
    this.#isFlushing = true;
    clearTimeout(this.#timer);
    this.#timer = undefined;
    const now = performance.now();
    // Tokens may be fractions: at 10 a second, 250 ms would add 2.5.
    const refilled = this.#tokens + ((now - this.#refilledAt) * GATEWAY_COMMANDS_PER_SECOND) / 1000;
    this.#tokens = Math.min(GATEWAY_COMMAND_BURST, refilled);
    this.#refilledAt = now;

    try {
      // `beforeSend` may also attach another socket; the loop must then stop, as the queue no
      // longer belongs to this one.
      while (this.#tokens >= 1 && socket === this.#socket) {
        const next = this.#waiting.shift();
        if (!next) return;
        this.#tokens -= 1;
        next.beforeSend?.();
        socket.send(JSON.stringify(next.command));
      }
    } catch (error) {
      gatewayLog("warn", "command send failed", describeGatewayError(error));
      // Detach first: done after the callback, this would throw away a socket that the callback
      // had attached.
      this.attach(undefined);
      this.#onSendFailed(GATEWAY_CLIENT_CLOSE_CODES.connectionLost, "gateway command send failed");
      return;
    } finally {
      this.#isFlushing = false;
    }
    if (this.#waiting.length > 0 && socket === this.#socket) {
      // The time until one whole token is there: with 0.4 left at 10 a second, 60 ms.
      const waitMs = Math.ceil(((1 - this.#tokens) * 1000) / GATEWAY_COMMANDS_PER_SECOND);
      this.#timer = setTimeout(() => this.#flush(), waitMs);
    }
  }
}
