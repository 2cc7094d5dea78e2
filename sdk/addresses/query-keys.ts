/** What a page's address may say that is remembered, in a readable file, to open the same place at the next start. */
export const REMEMBERED_QUERY_KEYS = [
  "accountId",
  "add",
  "analyticsStatus",
  "analyticsView",
  "billing",
  "capacityPoolId",
  "carrier",
  "confirm",
  "content",
  "conversationId",
  "create",
  "date",
  "facilityDirection",
  "facilityId",
  "fleet",
  "from",
  "intent",
  "layout",
  "mission",
  "mode",
  "module",
  "modules",
  "open",
  "orderId",
  "organizationId",
  "origin",
  "page",
  "participation",
  "period",
  "planned",
  "program",
  "q",
  "resume",
  "rows",
  "scans",
  "section",
  "series",
  "site",
  "status",
  "step",
  "stop",
  "support",
  "tab",
  "tender",
  "term",
  "to",
  "tour",
  "type",
  "upgradePlan",
  "vehicleTypeId",
  "view",
  "volume",
] as const;

/** What counts once, or may hold a secret of a payment or an invitation, or a whole booking. It is never written down. */
type PassingQueryKey =
  | "booking"
  | "checkout_session_id"
  | "commit"
  | "connect"
  | "error"
  | "invite"
  | "locale"
  | "next"
  | "payment"
  | "paymentOrderId"
  | "payment_intent"
  | "payment_intent_client_secret"
  | "redirect_status"
  | "returnTo"
  | "setup_intent"
  | "setup_intent_client_secret"
  | "subscription"
  | "token";

/** Every key that a page takes from its address. Whoever adds one decides here whether it is remembered. */
export type QueryKey = (typeof REMEMBERED_QUERY_KEYS)[number] | PassingQueryKey;
