/*
 * Turns a tool call of the agent into the line that the chat shows for it: a text key, a state and
 * whether it stands out. `toolActivity` chooses by the state of the call, and `LOOKUPS` separates
 * reading tools, which have running and done texts, from the others, which have a result text per
 * tool. Error texts are first reduced to a bare code, which then picks the wording, the state and
 * the hint about a missing connection.
 */
import type { AgentToolPart } from "../turns/agent-message";
import { toolNameOf } from "../turns/agent-message";

export type AgentActivityState = "running" | "done" | "error" | "unknown" | "skipped";

/** A line that tells what the agent did. */
export type AgentActivity = {
  /** Below `aiAgent`. */
  labelKey: string;
  params?: Record<string, string | number>;
  state: AgentActivityState;
  emphasis?: boolean;
  open?: boolean;
};

export const INVALID_RESULT: AgentActivity = { labelKey: "error.tool.invalidResult", state: "error" };

/** Reading tools, by the words for them: `activity.running` while they work, `activity.done` afterwards. */
const LOOKUPS: Readonly<Record<string, string>> = {
  calendar_list_events: "calendar",
  dispatch_get_snapshot: "snapshot",
  drivers_check_hours: "driverHours",
  drivers_plan_break_stops: "breakStops",
  drivers_rank_for_order: "rank",
  drivers_search: "searchDrivers",
  files_run_code: "runCode",
  intake_get_email: "intakeEmail",
  intake_list_emails: "intakeEmails",
  intake_prepare_drafts: "intakeDrafts",
  intake_read_document: "intakeDocument",
  intake_read_message: "intakeMessage",
  intake_read_spreadsheet_rows: "intakeSheet",
  invoices_get: "invoice",
  invoices_list: "invoices",
  invoices_list_billable: "invoicesBillable",
  invoices_preview: "invoicePreview",
  mail_get_account: "connectorAccount",
  mail_get_thread: "mailThread",
  mail_search: "mailSearch",
  marketplace_list_captured: "captured",
  marketplace_list_claimable: "claimable",
  orders_create_share_link: "trackingLink",
  orders_get_ops_snapshot: "opsSnapshot",
  orders_list_history: "orderHistory",
  orders_list_urgent: "urgentOrders",
  orders_search: "searchOrders",
  pricing_calculate_diesel_surcharge: "dieselSurcharge",
  roads_list_disruptions: "roadDisruptions",
  rules_get: "rules",
  vehicles_get_readiness: "vehicleReadiness",
  vehicles_list: "vehicles",
};

/**
 * Built from `LOOKUPS`, so `drivers_search` gives "activity.running.searchDrivers". The plan is
 * added by hand: it has a running text but is no reading tool.
 */
export const AGENT_RUNNING_ACTIVITY_KEYS: Readonly<Record<string, string>> = Object.freeze({
  ...Object.fromEntries(Object.entries(LOOKUPS).map(([tool, group]) => [tool, `activity.running.${group}`])),
  dispatch_run_plan: "activity.running.plan",
});

export const AGENT_TOOL_ERROR_PREFIX = "dispatch_agent.";

/** What has a text of its own below `error.tool`. */
export const AGENT_TOOL_ERROR_CODES: ReadonlySet<string> = new Set([
  "address_needs_confirmation",
  "address_not_found",
  "already_created",
  "connector_not_connected",
  "connector_reauth_required",
  "driver_blocked",
  "order_changed",
  "order_not_found",
  "outcome_unknown",
  "reminder_too_soon",
]);

/**
 * Makes "dispatch_agent.order_changed" into "order_changed". A text without the prefix comes back
 * trimmed, and a missing one as an empty string.
 */
export const toolErrorCode = (text: string | null | undefined): string => {
  const code = text?.trim() ?? "";
  return code.startsWith(AGENT_TOOL_ERROR_PREFIX) ? code.slice(AGENT_TOOL_ERROR_PREFIX.length) : code;
};

/**
 * A code outside the set, or an empty one, falls back to "error.tool.failed", so no key is made up
 * from a text that the server sent.
 */
export function toolErrorKey(text: string | null | undefined): string {
  const code = toolErrorCode(text);
  return `error.tool.${AGENT_TOOL_ERROR_CODES.has(code) ? code : "failed"}`;
}

export type MissingConnection = "connect" | "reconnect";

/** A call that failed because nobody has connected his mailbox or calendar, or the consent has run out. */
export function missingConnectionOf(part: AgentToolPart): MissingConnection | undefined {
  // The tool's name decides as well as the code: the same code from a tool that is neither `mail_`
  // nor `calendar_` gives nothing.
  if (part.state !== "output-error" || !/^tool-(?:mail|calendar)_/.test(part.type)) return undefined;
  const code = toolErrorCode(part.errorText);
  if (code === "connector_not_connected") return "connect";
  return code === "connector_reauth_required" ? "reconnect" : undefined;
}

/**
 * The keys are the `email` and `link` of the output, joined by a space just as `resultKey` joins
 * them; a changed spelling on either side ends in the fallback text.
 */
const SUBCONTRACTOR_RESULT_KEYS: Readonly<Record<string, string>> = {
  "emailing not_requested": "result.orders_assign_subcontractor",
  "emailing sent": "result.orders_assign_subcontractor_link",
  "not_sent_no_email not_requested": "result.orders_assign_subcontractor_no_email",
  "not_sent_no_email sent": "result.orders_assign_subcontractor_no_email_link",
};

/** What a call shows as its line; nothing for calls that only move the view. Plans have lines of their own. */
export function toolActivity(part: AgentToolPart): AgentActivity | undefined {
  const tool = toolNameOf(part);
  if (tool.startsWith("ui_")) return undefined;
  const lookup = LOOKUPS[tool];
  switch (part.state) {
    case "input-streaming":
    case "input-available": {
      const labelKey = AGENT_RUNNING_ACTIVITY_KEYS[tool];
      // A tool without a running text, such as `orders_create_from_draft`, shows no line until it
      // has ended.
      return labelKey ? { labelKey, state: "running" } : undefined;
    }
    case "output-denied":
      return { labelKey: "activity.denied", state: "skipped", emphasis: true };
    case "output-error": {
      const labelKey = toolErrorKey(part.errorText);
      // An unknown outcome is kept apart from a failure, since the call may have taken effect. It
      // still has its text below `error.tool`.
      const state = toolErrorCode(part.errorText) === "outcome_unknown" ? "unknown" : "error";
      // Failed reading tools stay plain; failures of other tools stand out.
      return { labelKey, state, emphasis: !lookup };
    }
    case "output-available": {
      // A preliminary output still counts as running. For a reading tool this also picks the text:
      // `orders_search` gives "activity.running.searchOrders" first and
      // "activity.done.searchOrders" at the end.
      const state = part.preliminary ? "running" : "done";
      if (lookup) return { labelKey: `activity.${state}.${lookup}`, state };
      return { labelKey: resultKey(tool, part.output), state, emphasis: true };
    }
    default:
      return undefined;
  }
}

function resultKey(tool: string, output: unknown): string {
  if (tool !== "orders_assign_subcontractor") return `result.${tool}`;
  // A null output is read as an empty object, which gives "undefined undefined", matches no key
  // and ends in the plain text.
  const { email, link } = (output ?? {}) as { email?: unknown; link?: unknown };
  return SUBCONTRACTOR_RESULT_KEYS[`${email} ${link}`] ?? "result.orders_assign_subcontractor";
}
