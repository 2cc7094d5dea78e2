/*
 * Checks how tool calls become text and screen actions: plan steps before approval, plan results
 * afterwards, dates, error keys and view changes. Most cases share one entity index, built from
 * three fabricated answers, so the names and routes they expect come from that data. `done` builds
 * a finished call, `answer` wraps calls into an assistant message, and `plan` builds a plan call
 * whose input and output match step by step.
 */
import { expect, it } from "vitest";
import type { AgentMessage, AgentToolPart } from "../turns/agent-message";
import { toolActivity } from "./activity";
import { formatAgentDateTime } from "./agent-phrase";
import { buildAgentEntityIndex } from "./entity-index";
import { planResultActivity, planStepResultLines } from "./plan-result";
import { describePlanStep } from "./plan-steps";
import { collectUiToolActions } from "./ui-tool-actions";

const done = (tool: string, output: unknown, input: unknown = {}): AgentToolPart => ({
  type: `tool-${tool}`,
  toolCallId: `${tool}-1`,
  state: "output-available",
  input,
  output,
});
/**
 * The cast is needed because these messages carry just the id, role and parts that the tests use.
 */
const answer = (...parts: AgentToolPart[]) => [{ id: "a", role: "assistant", parts }] as unknown as AgentMessage[];

const orders = [
  { id: "o1", reference: "RT-1", pickupAddress: "Köln", dropoffAddress: "Bonn", assignedDriverId: null },
  { id: "o2", reference: null, assignedDriverId: "d1", assignedDriverName: "Anton" },
];
/**
 * The order of the answers matters: a full snapshot, then a search that knows only the id of `o1`,
 * then a list whose `orders` is a string and must not break the build.
 */
const index = buildAgentEntityIndex(
  answer(
    done("dispatch_get_snapshot", { orders, drivers: [{ id: "d2", memberId: "m2", name: "Ayla" }] }),
    done("orders_search", { results: [{ id: "o1" }] }),
    done("orders_list_urgent", { orders: "broken" }),
  ),
);

// The later search result must not wipe the reference or the pickup. The driver is looked up by
// member id here and by `d2` in the next test, so both ids have to lead to the name.
it("keeps what was known of an order when a later answer says less", () => {
  expect(index.orders.get("o1")).toMatchObject({ reference: "RT-1", pickupAddress: "Köln", driver: null });
  expect(index.drivers.get("m2")).toBe("Ayla");
});

// A view of `undefined` means that the step must not be described. Order `o9` is not in the index,
// which is why its stop reads `#2`, and the last case fails on its time although its driver is
// known.
it.each([
  [
    "orders_assign_driver",
    { orderId: "o1", driverId: "d2" },
    {
      subject: "RT-1",
      route: { pickup: "Köln" },
      changes: [{ before: { key: "approval.value.noDriver" }, after: ["Ayla"] }],
    },
  ],
  ["orders_assign_driver", { orderId: "o1" }, undefined],
  [
    "orders_update",
    { orderId: "o9", clearPrice: true, stops: [{ stop: 2, window: { from: "09:00", to: "10:00" } }] },
    { changes: [{ after: [{ key: "approval.value.noPrice" }, "#2: 09:00–10:00"] }] },
  ],
  ["orders_create_from_draft", { draftId: "unknown" }, undefined],
  ["orders_move_schedule", { orderId: "o1", driverId: "d2", scheduledTime: "tomorrow" }, undefined],
])("describes %s of %j", (tool, input, view) => {
  const described = describePlanStep({ tool, input }, 1, index, "de");
  if (view) expect(described).toMatchObject(view);
  else expect(described).toBeUndefined();
});

/**
 * Step 1 aims at `o1`, step 2 at `o2` and so on. Each step carries an error, even a done one, but
 * only failed and unknown steps have it read.
 */
const plan = (status: string, ...steps: string[]) =>
  done(
    "dispatch_run_plan",
    {
      status,
      steps: steps.map((state, at) => ({
        step: at + 1,
        tool: "orders_assign_driver",
        status: state,
        error: "driver_blocked",
      })),
    },
    {
      summary: "Plan",
      steps: steps.map((_, at) => ({ tool: "orders_assign_driver", input: { orderId: `o${at + 1}`, driverId: "d2" } })),
    },
  );

// The last value is the number of step lines. A failed step and one that was not run give a line
// each, hence 2; a running plan gives none.
it.each([
  [plan("completed", "done", "done"), { labelKey: "plan.result.completed", params: { count: 2 }, state: "done" }, 2],
  [plan("stopped", "failed", "not_run"), { labelKey: "plan.result.stoppedNone", state: "error", open: true }, 2],
  [plan("stopped", "done", "unknown"), { labelKey: "plan.result.stopped", state: "unknown" }, 2],
  [plan("running", "running"), undefined, 0],
])("tells how a plan ended (%#)", (part, activity, lineCount) => {
  if (activity) expect(planResultActivity(part)).toMatchObject(activity);
  else expect(planResultActivity(part)).toBeUndefined();
  expect(planStepResultLines(part, index)).toHaveLength(lineCount);
});

// Step 1 failed, so the names begin with step 2. Its order `o2` has no reference, and the label
// made from its id is used instead.
it("names three steps that were not carried out, and counts four", () => {
  const last = (part: AgentToolPart) => planStepResultLines(part, index).at(-1);
  expect(last(plan("stopped", "failed", "not_run", "not_run", "not_run"))?.params?.targets).toMatch(/^#o2, /);
  const left = last(plan("stopped", "failed", "not_run", "not_run", "not_run", "not_run"));
  expect(left).toMatchObject({ labelKey: "plan.result.notRunCount", params: { count: 4 } });
});

// The call with `focused: false` yields no action but is remembered all the same, so `handled`
// holds two ids and the second pass finds nothing left to do.
it("moves the view once for each call, and never for one that did not succeed", () => {
  const handled = new Set<string>();
  const messages = answer(
    done("ui_focus_order", { focused: false, orderId: "o1" }),
    done("ui_open_order_detail", { opened: true, orderId: "o2" }),
  );
  expect(collectUiToolActions(messages, handled)).toEqual([{ kind: "ui_open_order_detail", orderId: "o2" }]);
  expect(collectUiToolActions(messages, handled)).toEqual([]);
  expect(handled.size).toBe(2);
});

// A time of 24:00 is dropped and the date kept, whereas a two-digit year or 30 February makes the
// whole text `undefined`.
it.each([
  ["2026-10-13", "09:30", "13. Okt., 09:30"],
  ["2026-10-13", "24:00", "13. Okt."],
  ["26-10-13", "09:30", undefined],
  ["2026-02-30", "", undefined],
])("writes %s %s as %s", (date, time, text) => {
  expect(formatAgentDateTime(date, time, "de")).toBe(text);
});

// The prefix before the dot is not part of the key, a code without a text of its own falls back to
// `failed`, and an unknown outcome has a state other than error.
it.each([
  ["dispatch_agent.driver_blocked", "error.tool.driver_blocked", "error"],
  ["outcome_unknown", "error.tool.outcome_unknown", "unknown"],
  ["something_else", "error.tool.failed", "error"],
])("explains the failure %s", (errorText, labelKey, state) => {
  const part = { ...done("orders_cancel", undefined), state: "output-error", errorText } as const;
  expect(toolActivity(part)).toMatchObject({ labelKey, state });
});
