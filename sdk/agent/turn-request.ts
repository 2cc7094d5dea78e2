import { z } from "zod";
import { agentApprovalIdSchema, agentClientTurnIdSchema } from "./identifiers";
import { intakeDraftEditSchema } from "./intake-draft";
import { agentSurfaceContextSchema } from "./surface-context";

export const AGENT_MESSAGE_MAX_LENGTH = 4000;
export const AGENT_FILES_PER_TURN = 4;
/** A turn has a text, also when the user has sent only files. */
export const AGENT_TEXT_FOR_FILES_ALONE = "Review the attached file and answer the request.";

/** `ask` waits for an approval before each change, `automatic` makes it at once. */
export const AGENT_EXECUTION_MODES = ["ask", "automatic"] as const;
export type AgentExecutionMode = (typeof AGENT_EXECUTION_MODES)[number];

/** One exchange with the agent: a new message, or the answer to one approval. */
export const agentTurnRequestSchema = z.discriminatedUnion("kind", [
  z.strictObject({
    kind: z.literal("message"),
    clientTurnId: agentClientTurnIdSchema,
    text: z.string().trim().min(1).max(AGENT_MESSAGE_MAX_LENGTH),
    executionMode: z.enum(AGENT_EXECUTION_MODES).optional(),
    fileIds: z.array(z.string().min(1).max(200)).min(1).max(AGENT_FILES_PER_TURN).optional(),
    uiContext: agentSurfaceContextSchema,
    intakeDraftEdits: z.array(intakeDraftEditSchema).max(25).optional(),
  }),
  z.strictObject({
    kind: z.literal("approval"),
    approvalId: agentApprovalIdSchema,
    approved: z.boolean(),
    /** Says which arguments the user saw, so that nothing else can be approved with his answer. */
    argumentsHash: z.string().regex(/^[0-9a-f]{64}$/),
    uiContext: agentSurfaceContextSchema,
  }),
]);

export type AgentTurnRequest = z.output<typeof agentTurnRequestSchema>;

/** Comes with each tool call that waits for an approval. */
export const agentApprovalBindingSchema = z.object({
  approvalId: agentApprovalIdSchema,
  argumentsHash: z.string().regex(/^[0-9a-f]{64}$/),
  expiresAt: z.string().optional(),
});
