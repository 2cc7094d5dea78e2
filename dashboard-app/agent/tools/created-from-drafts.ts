/*
 * Goes through the finished tool calls of a chat and maps draft IDs to the orders made of them,
 * whether the tool was called directly or as a step of a plan. If a draft occurs twice, the later
 * order wins.
 */
import { agentCreatedOrderSchema, agentPlanOutputSchema } from "#sdk/agent";
import { type AgentMessage, isAgentToolPart, toolNameOf } from "../turns/agent-message";

type Named = { draftId?: unknown };

/** The orders that were made of drafts with the user's approval, as the chat tells it. */
export function createdFromDrafts(messages: readonly AgentMessage[]): Record<string, string> {
  const created: Record<string, string> = {};
  const note = (input: unknown, output: unknown) => {
    const { draftId } = (input ?? {}) as Named;
    const order = agentCreatedOrderSchema.safeParse(output).data;
    if (typeof draftId === "string" && order) created[draftId] = order.orderId;
  };
  for (const part of messages.flatMap(({ parts }) => parts)) {
    if (!isAgentToolPart(part) || part.state !== "output-available") continue;
    const tool = toolNameOf(part);
    if (tool === "orders_create_from_draft") note(part.input, part.output);
    if (tool !== "dispatch_run_plan") continue;
    const { steps: planned = [] } = (part.input ?? {}) as { steps?: { input?: unknown }[] };
    for (const { step, tool: name, output } of agentPlanOutputSchema.safeParse(part.output).data?.steps ?? []) {
      // Steps count from one, so step 1 has its input at `planned[0]`. The draft's ID is taken
      // from there, as the output supplies only the order.
      if (name === "orders_create_from_draft") note(planned[step - 1]?.input, output);
    }
  }
  return created;
}
