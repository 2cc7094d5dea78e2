/*
 * Checks what the screen reports along with a question: selection, map center and visible records.
 * Selections and the center must be given, as null if there are none; only canCreateOrder may be
 * left out, which means false.
 */
import { z } from "zod";
import { AGENT_ID_TEXT } from "./identifiers";

const entityId = AGENT_ID_TEXT.nullable();
const MAX_VISIBLE = 500;

/** What the user has before his eyes while he asks. */
export const agentSurfaceContextSchema = z.strictObject({
  canCreateOrder: z.boolean().default(false),
  selectedOrderId: entityId,
  selectedDriverId: entityId,
  mapCenter: z.strictObject({ lat: z.number().min(-90).max(90), lng: z.number().min(-180).max(180) }).nullable(),
  visibleOrderIds: z.array(AGENT_ID_TEXT).max(MAX_VISIBLE),
  visibleDriverIds: z.array(AGENT_ID_TEXT).max(MAX_VISIBLE),
});

export type AgentSurfaceContext = z.output<typeof agentSurfaceContextSchema>;

/**
 * Throws on input that does not fit, rather than falling back to the default context.
 */
export const parseAgentSurfaceContext = (candidate: unknown): AgentSurfaceContext =>
  agentSurfaceContextSchema.parse(candidate);

export const DEFAULT_AGENT_SURFACE_CONTEXT: AgentSurfaceContext = Object.freeze({
  canCreateOrder: false,
  selectedOrderId: null,
  selectedDriverId: null,
  mapCenter: null,
  visibleOrderIds: [],
  visibleDriverIds: [],
});
