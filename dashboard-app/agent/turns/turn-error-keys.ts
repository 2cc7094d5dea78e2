/** What the user reads when a turn fails: keys below `aiAgent.error.turn`. */
export const AGENT_TURN_ERROR_KEYS = {
  dispatch_agent_automatic_unavailable: "automaticUnavailable",
  dispatch_agent_automatic_not_authorized: "automaticUnavailable",
  dispatch_agent_retry_unavailable: "retryUnavailable",
  dispatch_agent_retry_mode_changed: "retryModeChanged",
  dispatch_agent_approval_expired: "approvalExpired",
  dispatch_agent_approval_order_unavailable: "approvalExpired",
  dispatch_agent_approval_replayed: "approvalExpired",
  dispatch_agent_approval_required: "approvalRequired",
  dispatch_agent_context_limit: "contextLimit",
  dispatch_agent_daily_budget_exhausted: "dailyBudgetExhausted",
  dispatch_agent_disabled: "disabled",
  dispatch_agent_file_unavailable: "fileUnavailable",
  dispatch_agent_module_disabled: "disabled",
  dispatch_agent_monthly_requests_exhausted: "monthlyRequestsExhausted",
  dispatch_agent_organization_disabled: "disabled",
  dispatch_agent_organization_busy: "busy",
  dispatch_agent_rate_limited: "rateLimited",
  dispatch_agent_thread_not_found: "threadDeleted",
  dispatch_agent_timeout: "timeout",
  dispatch_agent_turn_active: "busy",
  dispatch_agent_usage_unavailable: "usageUnavailable",
  dispatch_agent_writes_disabled: "writesDisabled",
  organization_module_disabled: "disabled",
} as const;

/**
 * `failed` is no value of the table: it stands for each error that the table does not know.
 */
export type AgentTurnErrorKey = (typeof AGENT_TURN_ERROR_KEYS)[keyof typeof AGENT_TURN_ERROR_KEYS] | "failed";

/**
 * The whole trimmed message has to equal a code: `dispatch_agent_turn_active` gives `busy`, but
 * the same code inside a longer sentence gives `failed`.
 */
export const agentTurnErrorKey = (error: Error): AgentTurnErrorKey =>
  (AGENT_TURN_ERROR_KEYS as Record<string, AgentTurnErrorKey>)[error.message.trim()] ?? "failed";

/** Refusals that stay the same however often the turn is sent: the user has to do something else first. */
const FINAL: readonly AgentTurnErrorKey[] = [
  "approvalExpired",
  "approvalRequired",
  "automaticUnavailable",
  "contextLimit",
  "disabled",
  "fileUnavailable",
  "monthlyRequestsExhausted",
  "retryModeChanged",
  "retryUnavailable",
  "threadDeleted",
  "writesDisabled",
];

/**
 * Whatever is not listed as final may be sent again: `busy`, `rateLimited`, `timeout`,
 * `usageUnavailable`, `dailyBudgetExhausted` and the general `failed`. A key newly added to the
 * table is therefore retryable until it is put into `FINAL` as well.
 */
export const canRetryTurn = (key: AgentTurnErrorKey): boolean => !FINAL.includes(key);
