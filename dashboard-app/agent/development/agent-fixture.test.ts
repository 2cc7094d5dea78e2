/*
 * Checks the made-up chats against the code that reads them: pending approvals are counted and
 * turned into views, an edited draft is told as an order, and a plan run is followed step by step.
 * The first two tests share one fixture, built once for the module.
 */
import { expect, it } from "vitest";
import { pendingApprovalsOf } from "../approvals/approval-expiry";
import { buildApprovalView, hasApprovalView } from "../approvals/approval-view";
import {
  buildInvoiceApprovalView,
  buildPaymentApprovalView,
  buildReminderApprovalView,
} from "../approvals/invoice-approvals";
import { buildAgentEntityIndex } from "../tools/entity-index";
import { readPlan } from "../tools/plan-steps";
import { type AgentMessage, isAgentToolPart, toolNameOf } from "../turns/agent-message";
import { planRun } from "./approved-outputs";
import { fixtureDraftId } from "./fixture-drafts";
import { fixtureSetting } from "./fixture-setting";
import { agentFixture } from "./fixture-threads";

/**
 * A fixed moment and language keep the thread counts and dates the same in each run.
 */
const fixture = agentFixture(fixtureSetting(new Date("2026-10-14T09:00:00Z"), "de"));

/** What the user would read before he approves what a chat waits for. */
function viewOf(messages: AgentMessage[]) {
  // Inputs such as a bare draft id say little by themselves; the index built from the chat is what
  // the views look names up in.
  const index = buildAgentEntityIndex(messages);
  // Takes the first tool part that carries an approval, whatever its state.
  const call = messages.flatMap(({ parts }) => parts).find((part) => isAgentToolPart(part) && part.approval);
  if (!call || !isAgentToolPart(call)) return undefined;
  const tool = toolNameOf(call);
  // Tools without a view of their own leave this undefined, and the readers below are then tried
  // in turn until one recognises the input.
  const view = hasApprovalView(tool) ? buildApprovalView(tool, call.input, index, "de") : undefined;
  return (
    view ??
    readPlan(call.input, index, "de") ??
    buildInvoiceApprovalView(tool, call.input, index, "de") ??
    buildReminderApprovalView(call.input, index, "de") ??
    buildPaymentApprovalView(call.input, index, "de")
  );
}

it("holds a chat for each kind of answer, and every change that waits can be told", () => {
  const { threads, attentionCount } = fixture.threads;
  expect([threads.length, attentionCount]).toEqual([18, 7]);
  // Gathers the threads that fail instead of stopping at the first, so the assertion prints them
  // all. A thread without messages passes only if it claims no pending approvals.
  const untold = threads.filter(({ id, pendingApprovalCount }) => {
    const messages = fixture.messages.get(id) ?? [];
    return (
      pendingApprovalsOf(messages).length !== pendingApprovalCount || (pendingApprovalCount > 0 && !viewOf(messages))
    );
  });
  expect(untold).toEqual([]);
});

it("tells an order that comes of a draft as the user has put the draft right", () => {
  const messages = fixture.messages.get("dispatch-ai-dev-create") ?? [];
  // Row 2 is the first order of the sheet, as row 1 holds the headings.
  const draftId = fixtureDraftId(2);
  const start = "2026-10-16T14:00";
  const window = { start, end: start, timeZone: "Europe/Berlin", windowType: 1 } as const;
  const customer = { name: "Talhof Gartenbau", email: "", phone: "" };
  // The call carries nothing but the draft id, so the customer and time expected below can reach
  // the view only through this edit in the index.
  const edit = { draftId, windows: [{ index: 0, window }], takenPlaces: [], customer };
  const index = buildAgentEntityIndex(messages, { [draftId]: edit });
  const view = buildApprovalView("orders_create_from_draft", { draftId }, index, "en");
  const facts = Object.fromEntries(view?.facts.map(({ fieldKey, value }) => [fieldKey, value]) ?? []);
  expect(facts).toMatchObject({ customer: "Talhof Gartenbau", schedule: "Oct 16, 14:00" });
});

it("stops a plan where it should, and reports each step that begins", () => {
  const steps = [1, 2, 3, 4].map((id) => ({ tool: "orders_assign_driver" as const, input: { orderId: `${id}` } }));
  const stop = { step: 3, error: "outcome_unknown", nextStep: "", status: "unknown" } as const;
  const { progress, result } = planRun(steps, stop);
  const statesOf = ({ steps: reported }: typeof result) => reported.map(({ status }) => status).join(" ");
  // Step 4 never begins, so there are three reports for four steps.
  expect(progress.map(statesOf)).toEqual([
    "running pending pending pending",
    "done running pending pending",
    "done done running pending",
  ]);
  // The status given with the stop replaces the default `failed` for step 3, and the step after it
  // is marked as not run.
  expect(statesOf(result)).toBe("done done unknown not_run");
  expect(planRun(steps).result).toMatchObject({ status: "completed", steps: steps.map(() => ({ status: "done" })) });
});
