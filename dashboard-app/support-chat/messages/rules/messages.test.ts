/*
 * Checks the rules for chat messages, from normalizing, loading and merging to grouping, links,
 * system events, attachments, times and e-mail quotes. Messages are made from the real schema and
 * passed through the normalizer, so most fields have the schema's defaults. Where a result depends
 * on the present moment, the tests pass a fixed one instead of reading the clock.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { readAiCallToAction } from "./ai-call-to-action";
import { checkChatAttachment } from "./attachment-policy";
import { loadChatHistory } from "./load-history";
import { mergeChatMessages } from "./merge-messages";
import { chatMessageRows } from "./message-rows";
import { splitEmailQuote, splitLinks, withoutAddress } from "./message-text";
import { normalizeChatMessage } from "./normalize-message";
import { chatSystemEventText } from "./system-events";
import { formatChatDayTime, formatConversationTime } from "./time-labels";

const { CUSTOMER, DISPATCHER } = ParticipantRole;
const names = new Map([["participant-1", "Petra Tannwald"]]);
/**
 * Without an offset the text is read in the machine's own time zone, so these times share one
 * local day wherever the tests run.
 */
const at = (text: string) => new Date(`2026-03-10T${text}`);

/**
 * The id is a default that the fields may override; noon stands in for messages without a creation
 * time.
 */
const shown = (fields: MessageInitShape<typeof MessageSchema>) =>
  normalizeChatMessage(create(MessageSchema, { id: "m1", ...fields }), names, at("12:00:00"));

it.each([
  { name: "nothing to show", message: { body: { text: "  " } }, expected: undefined },
  { name: "a deleted one", message: { body: { text: " " }, redacted: true }, expected: { deleted: true, text: "" } },
  {
    name: "a known participant",
    message: { body: { text: "Hi" }, actor: { participantId: "participant-1", actorKey: "user:7" } },
    expected: { author: "Petra Tannwald" },
  },
  {
    name: "somebody unknown",
    message: { body: { text: "Hi" }, actor: { actorKey: "user:7" } },
    expected: { author: "user:7" },
  },
  {
    name: "a customer who claims to be the assistant",
    message: {
      body: { text: "Hi" },
      actor: { role: CUSTOMER },
      attributes: { "ai.generated": "true", "ai.handoff": "true" },
    },
    expected: { authorKind: "visitor", author: "System" },
  },
])("shows $name", ({ message, expected }) => {
  const result = shown(message);
  if (!expected) expect(result).toBeUndefined();
  else expect(result).toMatchObject(expected);
  // Holds for every row: the customer's handoff attribute is ignored, and the property is left out
  // rather than set to false.
  expect(result?.isAiHandoff).toBeUndefined();
});

it("reads a history until there is no more, or no progress", async () => {
  // The third page is empty and leaves the cursor at 3n. As hasMore is always true and readAll
  // lifts the page limit, only the lack of progress can end the loop.
  const pages = [[1n, 2n], [3n], []];
  const fetchPage = async (...[, , , after]: unknown[]) => {
    const sequences = pages.shift() ?? [];
    const messages = sequences.map((sequence) =>
      create(MessageSchema, { id: `${sequence}`, sequence, body: { text: "x" } }),
    );
    // The server's cursor may lag behind its own messages.
    return { messages, nextSequenceCursor: after as bigint, hasMore: true };
  };
  const request = { conversationId: "c", organizationId: "o", actorKey: "a", names, readAll: true };
  const { messages, nextSequenceCursor } = await loadChatHistory(fetchPage, request);
  expect([messages.map(({ id }) => id), nextSequenceCursor]).toEqual([["1", "2", "3"], 3n]);
});

/**
 * The id doubles as text, so the normalizer never returns undefined here. The given fields are
 * spread last and win over everything else.
 */
const message = (id: string, time: string, fields: object = {}) => ({
  ...(shown({ id, body: { text: id }, actor: { actorKey: "a", role: DISPATCHER } }) as NonNullable<
    ReturnType<typeof shown>
  >),
  createdAt: at(time),
  ...fields,
});

it("keeps each message once, in its newest version, and what is being sent last", () => {
  // It has the earliest time and the default sequence 0n, so neither explains its place at the
  // end: localStatus does.
  const sending = message("local", "09:00:00", { localStatus: "sending" });
  const current = [message("a", "10:00:00", { sequence: 1n }), message("b", "10:01:00", { sequence: 2n }), sending];
  // The other messages have the default version 0n, so version 2n replaces the known "a".
  const deleted = message("a", "10:00:00", { sequence: 1n, version: 2n, deleted: true });
  const merged = mergeChatMessages(current, [message("c", "10:02:00", { sequence: 3n }), deleted]);
  expect(merged.map(({ id }) => id)).toEqual(["a", "b", "c", "local"]);
  expect(merged[0]?.deleted).toBe(true);
  expect(current[0]?.deleted).toBeUndefined();
});

// Both messages have the same actor and the same day, so only the gap or the flag in the row can
// separate them. Five minutes are exactly the limit, which no longer counts.
it.each([
  ["4:59 minutes later", "10:04:59", {}, true],
  ["5 minutes later", "10:05:00", {}, false],
  ["an internal note", "10:00:30", { isInternalNote: true }, false],
  ["a line of the platform", "10:00:30", { isSystem: true }, false],
])("groups messages: %s", (_, time, fields, isContinuation) => {
  const [first, second] = chatMessageRows([message("a", "10:00:00"), message("b", time, fields)]);
  expect([second?.isContinuation, first?.isLastInGroup, second?.showDateSep]).toEqual([
    isContinuation,
    !isContinuation,
    false,
  ]);
});

// "3.Danke" stays text because only addresses with a scheme are recognised, and the full stop
// after the address is not part of it.
it("makes links of web addresses alone, and leaves out the one of the button", () => {
  expect(splitLinks("Tor 3.Danke https://trovela.example/a?b=1. javascript:alert(1)")).toEqual([
    "Tor 3.Danke ",
    { href: "https://trovela.example/a?b=1", label: "trovela.example/a?b=1" },
    ". javascript:alert(1)",
  ]);
  // The button's address lacks the query, but only origin and path are compared. With the link
  // gone, the ": " before it is cut off too.
  const pieces = splitLinks("Book here: https://trovela.example/book?x=1");
  expect(withoutAddress(pieces, "https://trovela.example/book")).toEqual(["Book here"]);
});

it.each([
  ["https://trovela.example/book", "https://trovela.example/book"],
  ["ftp://trovela.example/book", undefined],
])("leads to %s: %s", (url, href) => {
  // The other attributes are the same in both rows, so the scheme of the address alone decides
  // whether there is an href.
  const attributes = { "ai.cta.kind": "booking", "ai.cta.route": "Köln → Bonn", "ai.cta.url": url };
  expect(readAiCallToAction({ authorKind: "bot", attributes })?.href).toBe(href);
});

// An archived event takes its label and keeps the text from the blank line on. The reopened one
// has an empty label and "other" is unknown, so both show the raw text.
it("says what the platform reports, with the note below it", () => {
  const labels = { resolved: "Solved", reopened: "", archived: "Closed" };
  const event = (event_type: string) => ({ isSystem: true, text: "raw\n\nnote", attributes: { event_type } });
  expect(
    ["conversation_archived", "conversation_reopened", "other"].map((type) => chatSystemEventText(event(type), labels)),
  ).toEqual(["Closed\n\nnote", "raw\n\nnote", "raw\n\nnote"]);
});

// The rows also fix the order of the checks: a file that breaks every rule is reported for the
// count, then for its type, and only then for its size. Exactly 100 bytes still pass, and the
// type's case does not matter.
it.each([
  [{ mimeType: "IMAGE/PNG", sizeBytes: 100 }, 1, undefined],
  [{ mimeType: "text/html", sizeBytes: 101 }, 2, "count"],
  [{ mimeType: "text/html", sizeBytes: 101 }, 0, "mime"],
  [{ mimeType: "image/png", sizeBytes: 101 }, 0, "size"],
])("checks %o after %i files: %s", (file, count, reason) => {
  const policy = { allowedMimeTypes: ["image/png"], maxSizeBytes: 100, maxAttachmentsPerMessage: 2, enabled: true };
  const check = checkChatAttachment(policy, file, count);
  expect(check.ok ? undefined : check.reason).toBe(reason);
});

// Berlin is one hour ahead of UTC on these dates, so 22:30Z is still 9 March there while 23:30Z is
// already 00:30 on the 10th. The day thus follows the given zone and not UTC.
it.each([
  ["2026-03-09T22:30:00Z", "de", "gestern"],
  ["2026-03-09T23:30:00Z", "de", "00:30"],
  ["2026-03-10T13:23:00Z", "en", "14:23"],
  ["2025-12-31T12:00:00Z", "de", "31.12.2025"],
])("tells when %s was, in %s: %s", (date, locale, label) => {
  const now = new Date("2026-03-10T15:00:00Z");
  expect(formatConversationTime(new Date(date), locale, { yesterday: "gestern" }, now, "Europe/Berlin")).toBe(label);
});

// Both times fall on the next calendar day once the hour's offset is added: the first becomes
// today, the second tomorrow. A text that is no date gives an empty string.
it.each([
  ["2026-03-09T23:30:00Z", "heute, 00:30"],
  ["2026-03-10T23:30:00Z", "Mi., 11. März, 00:30"],
  ["soon", ""],
])("tells a pickup at %s by the order's clock: %s", (time, label) => {
  expect(formatChatDayTime(time, "de", "heute", new Date("2026-03-10T08:00:00Z"))).toBe(label);
});

// The second text has no colon after the word, so no quote begins and the whole text comes back
// unchanged as the body.
it.each([
  ["Ja, gern.\nAm 3. März schrieb Anke Ahlers:\n> Passt es?", "Ja, gern."],
  // A line that is only full of the word must not take for ever.
  [`Hallo\nAm${" schrieb ".repeat(50_000)}`, `Hallo\nAm${" schrieb ".repeat(50_000)}`],
])("finds an e-mail's own text", (text, body) => {
  expect(splitEmailQuote(text).body).toBe(body);
});
