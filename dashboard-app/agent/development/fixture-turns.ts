/*
 * Plays the part of the model: each turn becomes a generator of chunks, which a stream pulls one
 * by one. The last message decides the answer. An approved call gets its output, with progress
 * first if it is a plan; a refused one is marked as denied; without an answered approval a fixed
 * sentence is spoken.
 */
import type { UIMessageChunk } from "ai";
import { AGENT_PLAN_TOOL, agentPlanInputSchema } from "#sdk/agent";
import { type AgentMessage, toolNameOf } from "../turns/agent-message";
import { answeredApprovalOf } from "../turns/approvals-of-message";
import type { AgentTransportFactory } from "../turns/turn-transport";
import { approvedOutput, planRun } from "./approved-outputs";
import type { FixtureSetting } from "./fixture-setting";
import type { AgentFixture } from "./fixture-threads";

const STEP_MS = 700;

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Answers the turns of the gallery's chats: approvals with fixed outputs, everything else with one sentence. */
export function fixtureTransport({ planStops }: AgentFixture, { say }: FixtureSetting): AgentTransportFactory {
  // The three chunks share one id, which joins them into one text part.
  function* speak(text: string): Generator<UIMessageChunk> {
    const id = crypto.randomUUID();
    yield { type: "text-start", id };
    yield { type: "text-delta", id, delta: text };
    yield { type: "text-end", id };
  }

  async function* answer(threadId: string, message: AgentMessage | undefined): AsyncGenerator<UIMessageChunk> {
    yield { type: "start" };
    yield { type: "start-step" };
    await pause(STEP_MS);
    const call = message && answeredApprovalOf(message);
    if (!call) {
      yield* speak(say("This is a fixture. Nobody answers here.", "Das ist ein Beispiel. Hier antwortet niemand."));
    } else if (call.approval.approved) {
      const { toolCallId, input } = call;
      const plan = toolNameOf(call) === AGENT_PLAN_TOOL ? agentPlanInputSchema.parse(input) : undefined;
      // The stop is looked up by chat; without one the plan runs to its end.
      const run = plan && planRun(plan.steps, planStops.get(threadId));
      for (const output of run?.progress ?? []) {
        // Preliminary outputs carry the same toolCallId as the final one, so each replaces the one
        // before.
        yield { type: "tool-output-available", toolCallId, output, preliminary: true };
        await pause(STEP_MS);
      }
      const output = run?.result ?? approvedOutput(toolNameOf(call), input as Record<string, unknown>);
      yield { type: "tool-output-available", toolCallId, output };
    } else {
      yield { type: "tool-output-denied", toolCallId: call.toolCallId };
    }
    yield { type: "finish" };
  }

  return () => ({
    async sendMessages({ chatId, messages, abortSignal }) {
      const chunks = answer(chatId, messages.at(-1));
      return new ReadableStream({
        async pull(controller) {
          const { done, value } = await chunks.next();
          // Looked at after the wait, since the user may stop during a pause; the chunk just
          // fetched is then dropped.
          if (abortSignal?.aborted) controller.error(abortSignal.reason);
          else if (done) controller.close();
          else controller.enqueue(value);
        },
      });
    },
    reconnectToStream: async () => null,
  });
}
