/*
 * Checks the agent's transport from the outside: messages go in, and a fetch of the test's own
 * catches what would have gone over the network. Small builders make messages part by part, and
 * `open` makes a fresh transport with its own list of caught requests, so no test meets a turn
 * that another one left behind. The tests cover what is sent, what is refused before sending,
 * trying again, and the text of errors. The last test leaves the transport aside and checks when
 * decisions are sent by themselves.
 */
import { expect, it } from "vitest";
import { DEFAULT_AGENT_SURFACE_CONTEXT as context } from "#sdk/agent";
import type { AgentMessage } from "./agent-message";
import { shouldAutoSendApprovals } from "./approvals-of-message";
import { createDispatchAgentTransport } from "./turn-transport";

const hash = "a".repeat(64);
const binding = (approvalId: string) => ({ type: "data-approval-binding", data: { approvalId, argumentsHash: hash } });
/**
 * Without `approved` the call still waits for the user. The comparison is with undefined because
 * `false` is an answer too: `call("x", false)` is "approval-responded".
 */
const call = (id: string, approved?: boolean) => ({
  type: "tool-orders_cancel",
  toolCallId: `call-${id}`,
  state: approved === undefined ? "approval-requested" : "approval-responded",
  input: {},
  approval: { id, approved },
});
const answer = (...parts: object[]) => ({ id: "a1", role: "assistant", parts }) as unknown as AgentMessage;
const question = (...parts: object[]) => ({ id: "m/1", role: "user", parts }) as unknown as AgentMessage;
const text = (words: string) => ({ type: "text", text: words });
const file = (id: string) => ({ type: "file", url: `trovela-session-file:${id}`, mediaType: "text/csv" });

type Sent = { key: string | null; body: Record<string, unknown> };

/**
 * `respond` is a function because the body of a response can be read only once, and a test may
 * send several times.
 */
function open(respond: () => Response = () => new Response("data: [DONE]\n\n")) {
  const sent: Sent[] = [];
  // An object, so that a test can change the mode after the transport was made: the transport asks
  // for it whenever it prepares a turn.
  const mode = { current: "ask" as "ask" | "automatic" };
  const transport = createDispatchAgentTransport({
    context: () => context,
    executionMode: () => mode.current,
    locale: () => "de",
    fetch: async (_url, init) => {
      const key = new Headers(init?.headers).get("idempotency-key");
      sent.push({ key, body: JSON.parse(String(init?.body)) });
      return respond();
    },
  });
  // The thread stays the same, since a turn is sent again only in the thread it was made for.
  const send = (messages: AgentMessage[], trigger: "submit-message" | "regenerate-message" = "submit-message") =>
    transport.sendMessages({ chatId: "t1", messages, trigger, messageId: undefined, abortSignal: undefined });
  return { sent, mode, send };
}

it.each([
  ["words", question(text(" Hallo ")), { kind: "message", clientTurnId: "m-1", text: "Hallo" }],
  ["a file alone", question(file("f1")), { text: "Review the attached file and answer the request.", fileIds: ["f1"] }],
  [
    "a decision",
    answer(binding("x"), call("x", false)),
    { kind: "approval", approvalId: "x", approved: false, argumentsHash: hash },
  ],
])("sends %s", async (_name, message, body) => {
  const { sent, send } = open();
  await send([message]);
  expect(sent[0]?.body).toMatchObject(body);
  // In the mode "ask" the body leaves the mode out. The transport reads the gap as "ask" when it
  // compares modes for another try.
  expect(sent[0]?.body).not.toHaveProperty("executionMode");
});

// The pattern /./ accepts any error that has a message. Nothing reaches `sent` because the request
// is prepared, and fails, before fetch is called.
it.each([
  [
    "a decision that nothing binds",
    [answer(call("x", true))],
    "The server-issued dispatch approval binding is missing",
  ],
  ["five files", [question(...["1", "2", "3", "4", "5"].map(file))], /./],
  ["4001 characters", [question(text("a".repeat(4001)))], /./],
])("refuses %s before anything is sent", async (_name, messages, error) => {
  const { sent, send } = open();
  await expect(send(messages)).rejects.toThrow(error);
  expect(sent).toEqual([]);
});

it("sends a turn again as it was, and only in the same mode", async () => {
  const { sent, mode, send } = open();
  await expect(send([question(text("a"))], "regenerate-message")).rejects.toThrow("dispatch_agent_retry_unavailable");
  mode.current = "automatic";
  await send([question(text("a"))]);
  await send([question(text("b"))], "regenerate-message");
  // The message "b" is ignored: key and body are those of the first turn.
  expect(sent[1]).toEqual(sent[0]);
  expect(sent[0]?.body.executionMode).toBe("automatic");
  mode.current = "ask";
  await expect(send([question(text("a"))], "regenerate-message")).rejects.toThrow("dispatch_agent_retry_mode_changed");
  // This decision lacks its binding, so preparing it fails and the remembered turn is dropped. The
  // next try therefore finds nothing to repeat, where before it failed over the changed mode.
  await expect(send([answer(call("x", true))])).rejects.toThrow();
  await expect(send([question(text("a"))], "regenerate-message")).rejects.toThrow("dispatch_agent_retry_unavailable");
});

// The last refusal is valid JSON but a mere string, with neither code nor message. The answer
// passes through as it came, so its quotes stay in the error.
it.each([
  [{ code: "dispatch_agent_rate_limited", message: "wait" }, "dispatch_agent_rate_limited"],
  [{ message: "wait" }, "wait"],
  ["<html>", '"<html>"'],
])("makes of the refusal %o the error %s", async (body, error) => {
  const { send } = open(() => Response.json(body, { status: 429 }));
  await expect(send([question(text("a"))])).rejects.toThrow(error);
});

// The order of the expectations matters, as they share one set. Equal messages are due once and
// then no longer, so the function itself must note in the set what it lets through. The remaining
// decision becomes due when the other call has its output.
it("sends each of two decisions once, one after the other", () => {
  const sent = new Set<string>();
  const due = (...parts: object[]) => shouldAutoSendApprovals([answer(...parts)], sent);
  const done = { ...call("y", true), state: "output-available" };
  expect(due(call("x", true), call("y"))).toBe(false);
  expect(due(call("x", true), call("y", true))).toBe(true);
  expect(due(call("x", true), call("y", true))).toBe(false);
  expect(due(call("x", true), done)).toBe(true);
  expect(due(call("x", true), done)).toBe(false);
});
