/*
 * Reduces any thrown value to a short list of error kinds, then to translation keys. Loading,
 * saving and uploading word the same kind differently, so each has its own mapping.
 */
import { DashboardApiError } from "#app/runtime";

const KINDS = {
  dispatch_agent_file_blocked: "blocked",
  dispatch_agent_file_edit_invalid: "editInvalid",
  dispatch_agent_file_invalid: "invalid",
  dispatch_agent_file_limit: "threadLimit",
  dispatch_agent_file_not_found: "notFound",
  dispatch_agent_file_preview_too_large: "tooLarge",
  dispatch_agent_thread_not_found: "notFound",
} as const;

/**
 * Derived from the table, so a new code there with a new kind makes both key tables below fail to
 * compile until they cover it.
 */
export type AgentFileErrorKind = (typeof KINDS)[keyof typeof KINDS] | "loadFailed";

export function agentFileErrorKind(error: unknown): AgentFileErrorKind {
  const code = error instanceof DashboardApiError ? error.code : undefined;
  // A value that is not a DashboardApiError, and a code missing from the table, both end as
  // "loadFailed".
  return (KINDS as Record<string, AgentFileErrorKind>)[code ?? ""] ?? "loadFailed";
}

/** What the user reads, below `aiAgent`. */
export const AGENT_FILE_LOAD_ERROR_KEYS = {
  blocked: "viewer.blocked",
  editInvalid: "viewer.loadFailed",
  invalid: "viewer.invalid",
  loadFailed: "viewer.loadFailed",
  notFound: "viewer.notFound",
  threadLimit: "viewer.loadFailed",
  tooLarge: "viewer.tooLarge",
} as const satisfies Record<AgentFileErrorKind, string>;

export const AGENT_FILE_SAVE_ERROR_KEYS = {
  blocked: "viewer.blocked",
  editInvalid: "viewer.editInvalid",
  invalid: "viewer.invalid",
  loadFailed: "viewer.saveFailed",
  notFound: "viewer.notFound",
  threadLimit: "attachments.errors.threadLimit",
  tooLarge: "viewer.saveFailed",
} as const satisfies Record<AgentFileErrorKind, string>;

/** Below `aiAgent.attachments.errors`. */
export type AgentUploadErrorKey = "type" | "empty" | "tooLarge" | "blocked" | "threadLimit" | "failed";

export function agentUploadErrorKey(error: unknown): AgentUploadErrorKey {
  const kind = agentFileErrorKind(error);
  // These two kinds have the same name in both sets and pass straight through. "invalid" is told
  // as a wrong type, and the rest, "notFound" for example, becomes "failed".
  if (kind === "blocked" || kind === "threadLimit") return kind;
  return kind === "invalid" ? "type" : "failed";
}
