/** What the platform notes at a conversation about an order that came by e-mail. */
export type EmailIntakeAttributes = Readonly<Record<string, string>>;

const textOf = (attributes: EmailIntakeAttributes, name: string) => attributes[`email_intake.${name}`]?.trim() ?? "";

const REJECTED = "orderCreationRejected";

const OUTCOMES = {
  unresolved_address: "unresolvedAddress",
  order_creation_rejected: REJECTED,
  invalid_submission: REJECTED,
  intake_page_not_found: REJECTED,
  intake_not_enabled: REJECTED,
  intake_not_configured: REJECTED,
  intake_rate_limited: REJECTED,
  unsafe_attachment: "unsafeAttachment",
  attachment_unavailable: "attachmentUnavailable",
  unverified_sender: "unverifiedSender",
  sender_not_approved: "senderNotApproved",
  driver_not_found: "driverNotFound",
  driver_ambiguous: "driverAmbiguous",
  driver_phone_invalid: "driverPhoneInvalid",
  driver_assignment_incomplete: "driverAssignmentIncomplete",
  driver_assignment_sender_not_approved: "driverAssignmentSenderNotApproved",
  external_tms_tour_exists: "externalTmsTourExists",
  external_tms_change_applied: "externalTmsChangeApplied",
  external_tms_change_review: "externalTmsChangeReview",
  external_tms_tour_cancelled: "externalTmsTourCancelled",
  automation_limit_reached: "automationLimitReached",
  not_transport_order: "notTransportOrder",
  empty_email: "emptyEmail",
} as const;

type OutcomeKey = (typeof OUTCOMES)[keyof typeof OUTCOMES] | "incomplete" | "senderAuthFailed" | "senderAuthUnverified";

/** Why no order was made of an e-mail, or what became of it, as a text of the inbox (`dashboardInbox.thread`). */
export function emailIntakeOutcomeMessage(
  reason: string | undefined,
  senderAuthentication = "",
): `emailIntake.${OutcomeKey}` {
  // Whoever pretends to be somebody else matters more than what he wrote.
  if (senderAuthentication === "failed") return "emailIntake.senderAuthFailed";
  if (senderAuthentication === "unverified") return "emailIntake.senderAuthUnverified";
  const known = reason?.trim() ?? "";
  return `emailIntake.${Object.hasOwn(OUTCOMES, known) ? OUTCOMES[known as keyof typeof OUTCOMES] : "incomplete"}`;
}

/** The order that was made of the e-mail. */
export const emailIntakeOrderId = (attributes: EmailIntakeAttributes): string => textOf(attributes, "order_id");

/** The order that carries the customer's tour. */
export const emailIntakeTourOrderId = (attributes: EmailIntakeAttributes): string =>
  textOf(attributes, "tour_order_id");

/** Whether an e-mail brings a new version of a tour, or its end. */
export function emailIntakeTourNoticeKind(attributes: EmailIntakeAttributes): "cancelled" | "change" | null {
  const reason = textOf(attributes, "reason");
  if (reason === "external_tms_tour_cancelled") return "cancelled";
  const isChange = reason === "external_tms_change_applied" || reason === "external_tms_change_review";
  return isChange && emailIntakeTourOrderId(attributes) && textOf(attributes, "change_id") ? "change" : null;
}

export type EmailIntakeBusinessPartner = { accountId: string; displayName: string; shortName: string };

/** The fleet's customer from whom the e-mail came. */
export function emailIntakeBusinessPartner(attributes: EmailIntakeAttributes): EmailIntakeBusinessPartner | undefined {
  const accountId = textOf(attributes, "crm_account_id");
  if (!accountId) return undefined;
  return {
    accountId,
    displayName: textOf(attributes, "crm_account_name"),
    shortName: textOf(attributes, "crm_account_short_name"),
  };
}

export function parseEmailIntakeJson(text: string | undefined): object | null {
  try {
    const value: unknown = JSON.parse(text || "null");
    return typeof value === "object" ? value : null;
  } catch {
    return null;
  }
}

export function parseEmailIntakeStringList(text: string | undefined): string[] {
  const value = parseEmailIntakeJson(text);
  return Array.isArray(value) ? value.filter((entry) => typeof entry === "string" && entry.trim() !== "") : [];
}
