/*
 * Parses a page's JSON text, checks it by its type and serialises a fresh object made from the
 * checked values. A command with a field outside its type's list is refused, not trimmed. Each
 * failed check throws, which rejects the promise before a token is asked for. Tokens come from the
 * caller's lookup and are added last, for topics that parse as an order's.
 */
import { hasOnlyKeys, isRecord } from "#sdk/bridge";
import { type GatewayCommand, isGatewayTopic, MAX_RESUME_TOPICS, parseOrderTopic } from "#sdk/gateway";

/**
 * Without the m flag, $ matches only at the very end, so an id with a line break after it fails.
 */
const COMMAND_ID = /^[A-Za-z0-9._:-]{1,128}$/;

/** The token for one order's topic, or nothing when there is none to be had. */
export type GetOrderToken = (orderId: string) => Promise<string | undefined>;

/**
 * Checks what a page sends to the gateway and adds the tokens of orders, which pages never see. An order without a token
 * goes out without one, so that the gateway refuses that topic alone.
 */
export async function rewriteGatewayCommand(text: string, getOrderToken: GetOrderToken): Promise<string> {
  const command = parseCommand(text);
  const { id, topic, type, watermarks } = command;
  const tokenFor = async (name: string) => {
    const order = parseOrderTopic(name);
    return order && (await getOrderToken(order.orderId));
  };
  const serialize = (checked: GatewayCommand) => JSON.stringify(checked);

  switch (type) {
    case "ping":
      assertKeys(command, ["id", "type"]);
      return serialize({ id: checkId(id), type });
    case "subscribe": {
      assertKeys(command, ["id", "topic", "type"]);
      const checked = { id: checkId(id), topic: checkTopic(topic), type } as const;
      // JSON.stringify leaves out a field that is undefined, so a topic without a token is sent
      // with no auth_token key at all.
      return serialize({ auth_token: await tokenFor(checked.topic), ...checked });
    }
    case "unsubscribe":
      assertKeys(command, ["id", "topic", "type"]);
      return serialize({ id: checkId(id), topic: checkTopic(topic), type });
    case "resume": {
      assertKeys(command, ["type", "watermarks"]);
      const checked = checkWatermarks(watermarks);
      // The lookups run side by side. One that rejects fails the whole resume, whereas one that
      // yields undefined only leaves its topic without a token.
      const tokens = await Promise.all(Object.keys(checked).map(async (name) => [name, await tokenFor(name)] as const));
      const known = tokens.filter((entry): entry is [string, string] => entry[1] !== undefined);
      // With three topics and one token, auth_tokens gets one entry while watermarks keeps all
      // three. With no token the field stays undefined and drops out of the JSON, so an empty
      // object is never sent.
      const auth_tokens = known.length > 0 ? Object.fromEntries(known) : undefined;
      return serialize({ auth_tokens, type, watermarks: checked });
    }
    default:
      throw new Error("Gateway command type is not allowed on desktop");
  }
}

function parseCommand(text: string): Record<string, unknown> {
  let command: unknown;
  try {
    command = JSON.parse(text);
  } catch {
    throw new Error("Gateway command must be valid JSON");
  }
  // Valid JSON may still be no command: {"type":1} parses but stops here, so the switch on the
  // type always gets a string.
  if (!isRecord(command) || typeof command.type !== "string") throw new Error("Gateway command must be an object");
  return command;
}

function assertKeys(command: Record<string, unknown>, keys: string[]): void {
  if (!hasOnlyKeys(command, keys)) throw new Error("Gateway command has an unsupported field");
}

function checkId(id: unknown): string {
  if (typeof id === "string" && COMMAND_ID.test(id)) return id;
  throw new Error("Gateway command id is invalid");
}

function checkTopic(topic: unknown): string {
  if (isGatewayTopic(topic)) return topic;
  throw new Error("Gateway topic is invalid");
}

function checkWatermarks(watermarks: unknown): Record<string, number> {
  if (!isRecord(watermarks)) throw new Error("Gateway watermarks are invalid");
  const entries = Object.entries(watermarks);
  // An empty record is refused too, so a resume names at least one topic.
  if (entries.length === 0 || entries.length > MAX_RESUME_TOPICS) throw new Error("Gateway watermark count is invalid");
  return Object.fromEntries(entries.map(([topic, sequence]) => [checkTopic(topic), checkSequence(sequence)]));
}

function checkSequence(sequence: unknown): number {
  // Zero passes; negative numbers, fractions, numeric strings and integers above 2^53 - 1 do not.
  if (Number.isSafeInteger(sequence) && Number(sequence) >= 0) return Number(sequence);
  throw new Error("Gateway watermark sequence is invalid");
}
