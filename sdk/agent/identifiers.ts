import { z } from "zod";

/** Threads, turns, approvals and messages are named by whoever begins them; these forms are safe in a path. */
export const agentThreadIdSchema = z.string().regex(/^[A-Za-z0-9_-]{1,128}$/, "Dispatch agent thread ID is invalid");

const identifier = (what: string) =>
  z.string().regex(/^[A-Za-z0-9._:-]{1,200}$/, `Dispatch agent ${what} ID is invalid`);

export const agentClientTurnIdSchema = identifier("client turn");
export const agentApprovalIdSchema = identifier("approval");
export const agentMessageIdSchema = identifier("message");

/** The id of an order, a driver or another record of the platform. */
export const AGENT_ID_TEXT = z.string().trim().min(1).max(200);
