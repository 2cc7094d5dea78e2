/*
 * Turns the output of a plan call into translation keys with parameters: one activity for the plan
 * as a whole, and one list of lines for what became of its steps. Both functions parse the same
 * output through `readPlanOutput` and give nothing while the part is preliminary or the plan still
 * runs. The step lines also parse the call's input, because the order or draft that a step aimed
 * at is looked up there by step number.
 */
import { agentPlanInputSchema } from "#sdk/agent";
import type { AgentToolPart } from "../turns/agent-message";
import { type AgentActivity, type AgentActivityState, INVALID_RESULT, toolActivity, toolErrorKey } from "./activity";
import type { AgentEntityIndex } from "./entity-index";
import { orderLabel, readPlanOutput } from "./plan-steps";

export const PLAN_NOT_RUN_LIST_LIMIT = 3;

/** How a plan ended. Nothing while it waits or is being carried out. */
export function planResultActivity(part: AgentToolPart): AgentActivity | undefined {
  if (part.state === "output-denied") return { labelKey: "plan.denied", state: "error" };
  if (part.state === "output-error") return { labelKey: toolErrorKey(part.errorText), state: "error", emphasis: true };
  if (part.state !== "output-available") return undefined;
  const result = readPlanOutput(part);
  if (!result) return INVALID_RESULT;
  // An available output need not be final, so a preliminary part counts as still under way
  // whatever status it carries.
  if (part.preliminary || result.status === "running") return undefined;
  const { steps } = result;
  const count = steps.filter(({ status }) => status === "done").length;
  if (result.status === "completed") {
    return { labelKey: "plan.result.completed", params: { count }, state: "done", emphasis: true };
  }
  // Any other status is told as stopped. With one of three steps done the params are `{ count: 1,
  // total: 3 }`; a single `unknown` step outweighs failed ones in the state.
  return {
    labelKey: count === 0 ? "plan.result.stoppedNone" : "plan.result.stopped",
    params: { count, total: steps.length },
    state: steps.some(({ status }) => status === "unknown") ? "unknown" : "error",
    emphasis: true,
    open: true,
  };
}

export type PlanResultLine = {
  labelKey: string;
  descriptionKey?: string;
  params?: Record<string, string | number>;
  state: AgentActivityState;
};

/** What became of each step. */
export function planStepResultLines(part: AgentToolPart, index: AgentEntityIndex): PlanResultLine[] {
  const result = part.state === "output-available" ? readPlanOutput(part) : undefined;
  if (!result || part.preliminary || result.status === "running") return [];
  const planned = agentPlanInputSchema.safeParse(part.input).data?.steps ?? [];
  // Steps count from 1, the planned calls from 0. Ids are read only if the planned call at that
  // place names the same tool, so a mismatch cannot put another call's order into the line.
  const targetOf = (step: number, tool: string) => {
    const call = planned[step - 1];
    const { orderId, draftId } = (call?.tool === tool ? call.input : {}) as { orderId?: string; draftId?: string };
    if (typeof orderId === "string") return orderLabel(orderId, index.orders.get(orderId));
    return index.drafts.get(draftId ?? "")?.fields.reference || "—";
  };

  const lines = result.steps.flatMap(({ step, tool, status, output, error }): PlanResultLine[] => {
    if (status === "done") {
      const done = toolActivity({ type: `tool-${tool}`, toolCallId: "", state: "output-available", output });
      return done ? [{ labelKey: done.labelKey, params: done.params, state: done.state }] : [];
    }
    // Steps that were not run are left out here and gathered into one closing line below.
    if (status !== "failed" && status !== "unknown") return [];
    return [
      {
        labelKey: `plan.${status}.${tool}`,
        descriptionKey: toolErrorKey(error),
        params: { target: targetOf(step, tool) },
        state: status === "failed" ? "error" : "unknown",
      },
    ];
  });
  const left = result.steps.filter(({ status }) => status === "not_run");
  const count = left.length;
  // Three steps left are named one by one, four are only counted.
  if (count > PLAN_NOT_RUN_LIST_LIMIT) {
    lines.push({ labelKey: "plan.result.notRunCount", params: { count }, state: "skipped" });
  } else if (count > 0) {
    const targets = left.map(({ step, tool }) => targetOf(step, tool)).join(", ");
    lines.push({ labelKey: "plan.result.notRun", params: { count, targets }, state: "skipped" });
  }
  return lines;
}
