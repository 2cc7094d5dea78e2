/*
 * Tests the brand helpers and the order chat connection, the latter against a messaging object
 * made of plain functions. Each connection test replaces only the calls it cares about, opens the
 * chat and reads the snapshot. Covered are the status after each kind of failure, sending again
 * under the same id, merging of repeated messages, and polling through a brief failure until
 * access ends.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import { ChatAudience, SharedOrderChatParticipantSchema } from "#sdk/gen/communications/v1/shared_order_chat_pb";
import { brandInitials, sharedOrderChatTheme } from "./brand";
import { createSharedOrderConnection } from "./shared-order-connection";

// With fake timers the polling interval passes without real waiting; the real ones come back after
// each test.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

// White calls for dark letters and the dark blue for white ones. The short form #fff is refused
// like a word, since six digits are required.
it.each([
  ["#FFFFFF", "#192338"],
  ["#192338", "#ffffff"],
  ["#fff", undefined],
  ["red", undefined],
])("writes on %s in %s", (color, letters) => {
  expect(sharedOrderChatTheme(color)?.["--scw-header-fg"]).toBe(letters);
});

it("shortens a fleet's name to two letters", () => {
  expect(brandInitials("  rheinland   Transporte GmbH ")).toBe("RT");
});

/**
 * One number gives id, sequence and text: said(2, "me") is m2 with the text "text 2".
 */
const said = (sequence: number, actorKey: string) =>
  create(MessageSchema, {
    id: `m${sequence}`,
    sequence: BigInt(sequence),
    body: { text: `text ${sequence}` },
    actor: { actorKey },
  });

/**
 * The given methods are spread after the defaults and so replace them. Only "desk" has a name
 * among the participants.
 */
function connect(methods: object) {
  const participants = [
    create(SharedOrderChatParticipantSchema, { actorKey: "desk", displayName: "Tobias", role: ChatAudience.DISPATCH }),
  ];
  return createSharedOrderConnection({
    messaging: {
      openSharedOrderChat: async () => ({ actorKey: "me", messages: [said(1, "desk")], participants }),
      listSharedOrderChatMessages: async () => ({ messages: [], participants: [] }),
      ...methods,
    } as never,
    session: { ensureSupportChatSession: async () => ({ ok: true, userId: "", activeOrganizationId: undefined }) },
    shareToken: "token",
    otherVisitorLabel: "Visitor",
    youLabel: "You",
  });
}

it.each([
  [Code.NotFound, "unavailable"],
  [Code.FailedPrecondition, "unavailable"],
  [Code.PermissionDenied, "closed"],
  [Code.Unavailable, "error"],
])("says after failure %s: %s", async (code, status) => {
  const connection = connect({ openSharedOrderChat: () => Promise.reject(new ConnectError("no", code)) });
  await connection.open();
  expect(connection.getSnapshot().status).toBe(status);
});

it("sends a message that failed once more under its name", async () => {
  const names: string[] = [];
  const connection = connect({
    async sendSharedOrderChatMessage({ clientMessageId }: { clientMessageId: string }) {
      // push returns the new length, so only the first call fails, after its id has been noted.
      if (names.push(clientMessageId) === 1) throw new ConnectError("cut off", Code.Unavailable);
      return { message: said(2, "me") };
    },
  });
  await connection.open();
  // The elements are evaluated in order, so the second send starts once the first has failed and
  // finds its message in the list.
  expect([await connection.send("Hello"), await connection.send("Hello")]).toEqual([false, true]);
  expect(new Set(names).size).toBe(1);
  // Neither the failed copy nor the outgoing one is left beside the server's m2.
  expect(connection.getSnapshot().messages.map(({ id }) => id)).toEqual(["m1", "m2"]);
});

it("shows a message once though it comes twice, keeps names, and stops when access ends", async () => {
  let refusal: Code | undefined;
  const connection = connect({
    sendSharedOrderChatMessage: async () => ({ message: said(2, "me") }),
    listSharedOrderChatMessages: async () => {
      if (refusal !== undefined) throw new ConnectError("no", refusal);
      return { messages: [said(2, "me"), said(3, "desk")], participants: [] };
    },
  });
  await connection.open();
  expect(await connection.send(" ")).toBe(false);
  expect(await connection.send("Hello")).toBe(true);
  const stop = connection.poll();
  // poll does not wait for its first question; advancing by zero lets that answer arrive before
  // the check.
  await vi.advanceTimersByTimeAsync(0);
  // m2 came from send and again from the poll but is listed once. Its author is the bare actorKey,
  // as no participant is named for "me", while "Tobias" outlasts the answer without participants.
  expect(connection.getSnapshot().messages.map(({ id, author }) => [id, author])).toEqual([
    ["m1", "Tobias"],
    ["m2", "me"],
    ["m3", "Tobias"],
  ]);
  // This code maps to "error", which poll passes over, so the chat stays ready and asks again at
  // the next tick.
  refusal = Code.Unavailable;
  await vi.advanceTimersByTimeAsync(4_000);
  expect(connection.getSnapshot().status).toBe("ready");
  // This one maps to "closed", which is stored and keeps later ticks from asking.
  refusal = Code.PermissionDenied;
  await vi.advanceTimersByTimeAsync(4_000);
  expect(connection.getSnapshot().status).toBe("closed");
  stop();
});
