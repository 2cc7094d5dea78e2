/*
 * Checks whom a conversation names as the counterpart, and how a support connection starts, fails
 * and sends. The clients are plain functions that answer with fixed records, and a test replaces
 * those it cares about. There is no live data, so messages come from page reads and from the send
 * itself. Results are read from the connection's snapshot after the awaited call.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { normalizeChatMessage } from "#app/support-chat/messages";
import { ConversationSchema } from "#sdk/gen/communications/v1/conversations_pb";
import { MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import { ParticipantKind, ParticipantRole, ParticipantSchema } from "#sdk/gen/communications/v1/participants_pb";
import type { SupportClients } from "../session";
import { createSupportConnection } from "./support-connection";
import { resolveSupportCounterpart } from "./support-people";

const { AUTOMATION, CUSTOMER, SUPPORT_AGENT } = ParticipantRole;
/**
 * The identity is the part after the colon: "user:me" gives "me", the same userId that connect
 * passes on. An automation becomes a bot, the other roles become users.
 */
const person = (actorKey: string, role: ParticipantRole, displayName = "") =>
  create(ParticipantSchema, {
    actorKey,
    role,
    displayName,
    identityId: actorKey.split(":")[1],
    identityKind: role === AUTOMATION ? ParticipantKind.BOT : ParticipantKind.USER,
  });
const me = person("user:me", CUSTOMER, "Jana");
const ai = person("support:ai", AUTOMATION);
const mila = person("support:mila", SUPPORT_AGENT, "Mila");

/**
 * said(2, ai) has the id "m2", the sequence 2n and the text "text 2", so the tests can tell
 * messages apart by id.
 */
const said = (sequence: number, by: typeof me, attributes = {}) =>
  create(MessageSchema, {
    id: `m${sequence}`,
    sequence: BigInt(sequence),
    body: { text: `text ${sequence}` },
    actor: { actorKey: by.actorKey, role: by.role, displayName: by.displayName },
    attributes,
  });
/**
 * A message that normalizes to nothing becomes an empty list, which flat() drops below.
 */
const shown = (...message: Parameters<typeof said>) => normalizeChatMessage(said(...message), new Map()) ?? [];

// In the second row the user is the assignee and also wrote last, yet Mila's earlier message
// decides. The last row carries the hand-off in the message's attributes.
it.each([
  { name: "who looks after it", assigned: mila.actorKey, messages: [], kind: "agent", as: "Mila" },
  {
    name: "the last colleague, not the user himself",
    assigned: me.actorKey,
    messages: [shown(1, mila), shown(2, me)],
    kind: "agent",
    as: "Mila",
  },
  { name: "the assistant", messages: [shown(1, me)], kind: "bot", as: "AI" },
  {
    name: "the team after a hand-off",
    messages: [shown(1, ai, { "ai.generated": "true", "ai.handoff": "true" })],
    kind: "team",
    as: "Team",
  },
])("names $name", ({ assigned = "", messages, kind, as }) => {
  // The assistant has no displayName, so "AI" can come from the fallback alone, as does "Team".
  const counterpart = resolveSupportCounterpart({
    participants: [me, ai, mila],
    assignedToActorKey: assigned,
    messages: messages.flat(),
    ownActorKey: me.actorKey,
    aiFirstResponder: true,
    fallbackAgentName: "Team",
    fallbackAiName: "AI",
  });
  expect(counterpart).toMatchObject({ kind, name: as });
});

/**
 * The defaults let a start succeed, and a method passed in replaces the default of its name.
 * Without conversationId the start goes through ensureSupportConversation.
 */
function connect(methods: { conversation?: object; messaging?: object }, conversationId?: string) {
  const conversation = create(ConversationSchema, { id: "c1", participants: [me, ai] });
  const clients = {
    conversation: {
      getConversation: async () => ({ conversation }),
      ensureSupportConversation: async () => ({ conversation }),
      ...methods.conversation,
    },
    messaging: { listMessages: async () => ({ messages: [said(2, ai), said(1, me)] }), ...methods.messaging },
  } as unknown as SupportClients;
  return createSupportConnection({
    clients,
    session: {
      ensureSupportChatSession: async () => ({ ok: true, userId: "me", activeOrganizationId: undefined }),
      getDataToken: async () => "data-token",
    },
    // Thrown while the watch is set up, where the connection catches it and stays ready.
    getGatewayOptions: () => {
      throw new Error("no gateway here");
    },
    conversationId,
    source: "test",
    userId: "me",
    displayName: "Jana",
    visitorName: "You",
    aiFirstResponder: true,
  });
}

// The first and the third row share the code and differ in the id: a refusal concerns the thread
// just when a certain conversation was asked for.
it.each([
  { name: "a conversation of somebody else", id: "c1", code: Code.PermissionDenied, error: "thread-unavailable" },
  { name: "a broken network", id: "c1", code: Code.Unavailable, error: "connection" },
  { name: "a refused new question", code: Code.PermissionDenied, error: "connection" },
])("tells of $name", async ({ id, code, error }) => {
  const refuse = () => Promise.reject(new ConnectError("no", code));
  const connection = connect({ conversation: { getConversation: refuse, ensureSupportConversation: refuse } }, id);
  // start resolves on failure too; the error has to be looked up in the snapshot.
  await connection.start();
  expect(connection.getSnapshot()).toMatchObject({ status: "error", error });
});

it("sends nothing again when only the answer was lost", async () => {
  let arrived: ReturnType<typeof said>[] = [];
  const connection = connect({
    messaging: {
      listMessages: async () => ({ messages: [said(1, me), ...arrived] }),
      // Stores the message before it throws, as when the answer gets lost on the way back. The
      // connection then reads on, finds the message by the key in its attributes, and the send
      // resolves.
      sendMessage: async ({ attributes }: { attributes: object }) => {
        arrived = [said(2, me, attributes)];
        throw new ConnectError("no", Code.Unavailable);
      },
    },
  });
  await connection.start();
  await connection.sendMessage({ text: "Hello", localId: "l1" });
  expect(connection.getSnapshot().messages.map(({ id }) => id)).toEqual(["m1", "m2"]);
});

it("sends one message at a time, shows it once, and gives it back when it cannot be sent", async () => {
  const sent: [object, object][] = [];
  let fails = true;
  const connection = connect({
    messaging: {
      sendMessage: async (request: object, options: object) => {
        sent.push([request, options]);
        if (fails) throw new ConnectError("no", Code.Unavailable);
        return { message: said(3, me) };
      },
    },
  });
  await connection.start();
  expect(connection.getSnapshot().messages.map(({ id }) => id)).toEqual(["m1", "m2"]);

  // Blank text returns before a request is made. With the early one below, four calls leave two
  // entries in sent.
  await connection.sendMessage({ text: "  " });
  await expect(connection.sendMessage({ text: "Hello", localId: "l1" })).rejects.toThrow();
  expect(connection.getSnapshot()).toMatchObject({ sending: false, messages: { length: 2 } });

  fails = false;
  // Not awaited yet, so the sending flag is still set when the next call comes in and returns
  // without a request.
  const first = connection.sendMessage({ text: "Hello", localId: "l1" });
  await connection.sendMessage({ text: "too early" });
  await first;
  expect(connection.getSnapshot().messages.map(({ id }) => id)).toEqual(["m1", "m2", "m3"]);
  // The user wrote last, nobody is assigned and there was no hand-off, so the assistant is
  // awaited.
  expect(connection.getSnapshot().aiPendingSince).toBeTypeOf("number");
  expect(sent.map(([request]) => request)).toMatchObject([{ idempotencyKey: "l1" }, { idempotencyKey: "l1" }]);
  expect(sent[1]?.[1]).toEqual({ headers: { "x-support-data-token": "data-token" } });
});
