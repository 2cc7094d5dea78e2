/** What changes something: the agent asks before it does it. */
export const AGENT_APPROVAL_TOOLS = [
  "orders_assign_driver",
  "orders_assign_subcontractor",
  "orders_update",
  "orders_update_schedule",
  "orders_move_schedule",
  "orders_create_from_draft",
  "orders_cancel",
  "orders_resend_transport_order",
  "marketplace_claim_order",
  "marketplace_release_claim",
  "messages_send_to_driver",
  "messages_send_to_customer",
  "invoices_create_drafts",
  "invoices_issue_and_send",
  "invoices_send",
  "invoices_send_reminder",
  "invoices_record_payment",
  "invoices_pause_reminders",
  "mail_create_draft",
  "mail_send_draft",
  "calendar_create_event",
] as const;

/** What a plan of several steps can be made of. */
export const AGENT_PLAN_STEP_TOOLS = [
  "orders_assign_driver",
  "orders_update",
  "orders_update_schedule",
  "orders_move_schedule",
  "orders_create_from_draft",
  "marketplace_claim_order",
  "marketplace_release_claim",
] as const;

export const AGENT_PLAN_TOOL = "dispatch_run_plan";

/** The parts of a message that can wait for an approval. */
export const AGENT_APPROVAL_PART_TYPES: readonly string[] = [...AGENT_APPROVAL_TOOLS, AGENT_PLAN_TOOL].map(
  (tool) => `tool-${tool}`,
);
