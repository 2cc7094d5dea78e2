/*
 * Turns finished `ui_` tool calls into view changes for the screen to carry out. An action needs
 * the tool's own confirmation, `focused` or `opened`, and an id where the view has a target. The
 * caller keeps `handled` and must pass the same set each time, or old calls would move the view
 * again.
 */
import { z } from "zod";
import { type AgentMessage, isAgentToolPart, toolNameOf } from "../turns/agent-message";

/** The agent moves the user's view. */
export type AgentUiAction =
  | { kind: "ui_focus_order" | "ui_open_order_detail"; orderId: string }
  | { kind: "ui_focus_driver"; driverId: string }
  | { kind: "ui_open_create_order" };

const outputs = z.object({
  focused: z.boolean().optional(),
  opened: z.boolean().optional(),
  orderId: z.string().nullish(),
  driverId: z.string().nullish(),
});

/** What has yet to be done on the screen. Each call acts at most once: `handled` remembers it. */
export function collectUiToolActions(messages: readonly AgentMessage[], handled: Set<string>): AgentUiAction[] {
  return messages
    .flatMap(({ parts }) => parts)
    .flatMap((part) => {
      // A call without an id could not be remembered, so it is passed over.
      if (!isAgentToolPart(part) || !part.toolCallId || part.state !== "output-available") return [];
      if (handled.has(part.toolCallId)) return [];
      // Marked before the output is read: a call that reports no success is used up too.
      handled.add(part.toolCallId);
      return uiActionOf(toolNameOf(part), part.output) ?? [];
    });
}

function uiActionOf(tool: string, output: unknown): AgentUiAction | undefined {
  const { focused, opened, orderId, driverId } = outputs.safeParse(output).data ?? {};
  if (tool === "ui_focus_order" && focused && orderId) return { kind: tool, orderId };
  if (tool === "ui_focus_driver" && focused && driverId) return { kind: tool, driverId };
  if (tool === "ui_open_order_detail" && opened && orderId) return { kind: tool, orderId };
  return tool === "ui_open_create_order" && opened ? { kind: tool } : undefined;
}
