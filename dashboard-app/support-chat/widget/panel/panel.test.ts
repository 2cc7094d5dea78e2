/*
 * Checks the panel's navigation and the reuse of start requests as plain functions, without
 * rendering a component. Each test follows one sequence, so later expectations build on the state
 * left by earlier calls.
 */
import { expect, it } from "vitest";
import { movePanel, type PanelNavigation } from "./panel-views";
import { createSupportConversationStartRequests, isSameQuestion } from "./start-requests";

/**
 * Starting at 3 shows that moves count on from the given number: the push gives 4 and the way back
 * 5.
 */
const home: PanelNavigation = { stack: [{ name: "home" }], direction: "none", navNonce: 3 };

it("goes on and back through its views, and stays where it began", () => {
  const deeper = movePanel(home, { type: "push", view: { name: "conversation", conversationId: " c1 " } });
  expect(deeper).toMatchObject({ stack: [{ name: "home" }, { conversationId: "c1" }], direction: "push", navNonce: 4 });
  expect(movePanel(deeper, { type: "replace", view: { name: "help" } })).toMatchObject({
    stack: [{ name: "home" }, { name: "help" }],
    direction: "none",
  });
  expect(movePanel(deeper, { type: "reset", view: { name: "news" } }).stack).toEqual([{ name: "news" }]);
  expect(movePanel(deeper, { type: "back" })).toMatchObject({
    stack: [{ name: "home" }],
    direction: "pop",
    navNonce: 5,
  });
  // `toBe` asks for the very same object: going back from the only view changes nothing, not even
  // `navNonce`.
  expect(movePanel(home, { type: "back" })).toBe(home);
});

it("begins a conversation with the same request until the platform refuses it", () => {
  // Counts how often a basis is drawn, so the ids tell which basis a request was built from.
  let count = 0;
  const requests = createSupportConversationStartRequests(() => {
    count += 1;
    return { organizationId: "support", requestId: `r${count}`, messageId: `m${count}`, source: "test" };
  });
  const ask = (text: string) => requests.start({ displayName: "", email: "", text });
  const first = ask(" Hello ");
  expect(first).toMatchObject({
    requestId: "r1",
    firstMessage: { text: "Hello", contentFormat: "plain_text" },
    attributes: { source: "test" },
  });
  // The held request wins over the new text until `rejected` is called; after that, "Other" gets
  // the ids of the second basis.
  expect(ask("Other")).toBe(first);
  const question = { displayName: "", email: "", text: "Hello" };
  expect(isSameQuestion(first, question)).toBe(true);
  expect(isSameQuestion(first, { ...question, attachmentIds: ["photo"] })).toBe(false);
  expect(isSameQuestion(first, { ...question, messageAttributes: { "order.id": "o1" } })).toBe(false);
  requests.rejected();
  expect(ask("Other")).toMatchObject({ requestId: "r2", firstMessage: { text: "Other" } });
  // 10.6 is rounded to 11, and -5 is raised to 0.
  expect([10.6, -5].map((sizeBytes) => requests.attachment({ sizeBytes }).sizeBytes)).toEqual([11n, 0n]);
});
