/*
 * Handles the commands of one connected client and passes events on to it. Each message is parsed,
 * counted against a rate limit and then carried out, which either answers the client or changes
 * the set of topics it listens to. That set is the state shared by subscribing, resuming and
 * pushing. A topic gets into it only after refuseTopic raised no objection, or through neither
 * path at all.
 */
import type { WebSocket } from "ws";
import { z } from "zod";
import {
  GATEWAY_COMMAND_BURST,
  GATEWAY_COMMANDS_PER_SECOND,
  GATEWAY_ERROR_CODES,
  type GatewayFrame,
  MAX_RESUME_TOPICS,
} from "#sdk/gateway";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import type { Faults } from "../faults";
import { refuseTopic } from "./topic-access";
import type { TopicLog } from "./topic-log";

const byTopic = <Value extends z.ZodType>(value: Value) => z.record(z.string(), value);

/**
 * A message that fits none of these shapes is refused as a whole. The limit on watermarks bounds
 * how many topics one resume can make the server go through.
 */
const commandSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("ping"), id: z.string() }),
  z.object({ type: z.literal("subscribe"), topic: z.string(), id: z.string(), auth_token: z.string().optional() }),
  z.object({ type: z.literal("unsubscribe"), topic: z.string(), id: z.string() }),
  z.object({
    type: z.literal("resume"),
    watermarks: byTopic(z.int().min(0)).refine((marks) => Object.keys(marks).length <= MAX_RESUME_TOPICS),
    auth_tokens: byTopic(z.string()).optional(),
  }),
]);

type Command = z.infer<typeof commandSchema>;
type Options = { backend: Backend; faults: Faults; log: TopicLog; caller: Caller; socket: WebSocket };

export type GatewayClient = {
  /** What the client listens to. */
  readonly topics: ReadonlySet<string>;
  /** Takes a message of the client. */
  receive: (text: string) => void;
  /** Passes an event on to a client that listens to its topic. */
  push: (topic: string, frame: string) => void;
};

/** The gateway's side of one connection, once it is known who speaks. */
export function serveGatewayClient({ backend, faults, log, caller, socket }: Options): GatewayClient {
  const topics = new Set<string>();
  const admit = createCommandLimit();
  const send = (frame: GatewayFrame) => socket.send(JSON.stringify(frame));
  const refuse = (code: string, message: string, id?: string) => send({ type: "error", id, error: { code, message } });

  function subscribe({ topic, id, auth_token: token }: Extract<Command, { type: "subscribe" }>): void {
    const fault = faults.take(`/gateway/subscribe/${topic}`);
    // The command stays unanswered and the topic is not added, as if the message had been lost.
    if (fault?.drop) return;
    // A fault may name the error code in its body; one without a code counts as an internal error.
    // Without a fault the code is undefined, and the access check below decides.
    const { code = fault && GATEWAY_ERROR_CODES.internal } = (fault?.body ?? {}) as { code?: string };
    const refused = code ?? refuseTopic(backend, caller, topic, token);
    if (refused) {
      refuse(refused, `${topic} can't be subscribed to`, id);
      return;
    }
    topics.add(topic);
    send({ type: "ack", id, topic });
  }

  function resume({ watermarks, auth_tokens: tokens = {} }: Extract<Command, { type: "resume" }>): void {
    for (const [topic, watermark] of Object.entries(watermarks)) {
      // A refused topic is passed over without an error, so the others are still resumed.
      if (refuseTopic(backend, caller, topic, tokens[topic])) continue;
      // From here on: an event between this and the client's next subscription would be lost unseen.
      topics.add(topic);
      for (const frame of log.missed(topic, watermark)) send(frame);
    }
  }

  return {
    topics,
    receive: (text) => {
      const command = parseCommand(text);
      if (!command) refuse(GATEWAY_ERROR_CODES.invalidCommand, "the command is not understood");
      else if (!admit()) {
        // A resume carries no id, so its refusal goes out without one.
        refuse(GATEWAY_ERROR_CODES.tenantRateLimit, "too many commands", "id" in command ? command.id : undefined);
      } else if (command.type === "ping") send({ type: "pong", id: command.id });
      else if (command.type === "subscribe") subscribe(command);
      else if (command.type === "resume") resume(command);
      else topics.delete(command.topic);
    },
    push: (topic, frame) => {
      // The frame is already text here, unlike those that send turns into JSON.
      if (topics.has(topic)) socket.send(frame);
    },
  };
}

function parseCommand(text: string): Command | undefined {
  try {
    // Broken JSON throws, and JSON of the wrong shape leaves data undefined; the caller sees
    // undefined for both.
    return commandSchema.safeParse(JSON.parse(text)).data;
  } catch {
    return undefined;
  }
}

/** Lets commands through as fast as clients may send them, with a second to spare for what the network bunches up. */
function createCommandLimit(): () => boolean {
  const capacity = GATEWAY_COMMAND_BURST + GATEWAY_COMMANDS_PER_SECOND;
  let tokens = capacity;
  let refilledAt = performance.now();
  return () => {
    const now = performance.now();
    // Refills by the time that has passed: at 10 commands per second, 250 ms bring 2.5 tokens.
    // Fractions are kept, and a long pause never fills beyond the capacity.
    tokens = Math.min(capacity, tokens + ((now - refilledAt) * GATEWAY_COMMANDS_PER_SECOND) / 1000);
    // Set even when the command is then refused, or the same time would be credited twice.
    refilledAt = now;
    if (tokens < 1) return false;
    tokens -= 1;
    return true;
  };
}
