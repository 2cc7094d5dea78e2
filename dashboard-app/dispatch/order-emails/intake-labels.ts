/*
 * Turns the field paths of an e-mail intake into translated words: what is missing, what needs a
 * check, and where a detail was read. Both path lookups settle grouped paths by rule and the rest
 * by a table. A path that neither knows is returned as it came, so it appears raw instead of
 * vanishing.
 */
import type { useTranslations } from "#ui/environment";

export type IntakeTranslator = ReturnType<typeof useTranslations<"dashboardInbox.thread.emailIntake">>;

const CONTACT_FIELDS = ["contact_name", "contact_phone", "contact_email", "details"];

/**
 * Paths may share a key: a missing customer.name and customer.email give the same label, which
 * missingFieldLabels then shows once.
 */
const MISSING_KEYS = {
  "pickup.address": "missingPickupAddress",
  "dropoff.address": "missingDropoffAddress",
  "stops.address": "stop",
  "customer.name": "customer",
  "customer.email": "customer",
  "customer.phone": "customer",
  requested_pickup_date: "schedule",
  requested_pickup_time: "schedule",
  vehicle_hint: "vehicle",
  shipment_summary: "shipment",
  reference: "reference",
  driver_assignment: "missingDriver",
} as const;

/**
 * Compares whole paths, so "pickup.contact_phone" matches the place "pickup", but a longer path
 * that merely begins that way does not.
 */
const isContact = (path: string, place: string) => CONTACT_FIELDS.some((field) => path === `${place}.${field}`);

function missingFieldLabel(path: string, t: IntakeTranslator): string {
  // Empty text is filtered out by missingFieldLabels, so missing notes are not mentioned.
  if (path === "notes") return "";
  if (isContact(path, "pickup")) return t("missingPickupContact");
  if (isContact(path, "dropoff")) return t("missingDropoffContact");
  // Only the table's own keys count; a path such as "constructor" would otherwise find an
  // inherited member.
  return Object.hasOwn(MISSING_KEYS, path) ? t(MISSING_KEYS[path as keyof typeof MISSING_KEYS]) : path;
}

/** What an e-mail does not say about its order, each thing once. */
export const missingFieldLabels = (paths: readonly string[], t: IntakeTranslator): string[] => [
  ...new Set(paths.map((path) => missingFieldLabel(path, t)).filter(Boolean)),
];

const ISSUE_KEYS = {
  vehicle_hint: "vehicle",
  shipment_summary: "shipment",
  reference: "reference",
  driver_assignment: "driver",
  notes: "notes",
} as const;

/** A detail that somebody should check. */
export function fieldIssueLabel(path: string, stopIndex: number | undefined, t: IntakeTranslator): string {
  const startsWith = (start: string) => path.startsWith(start);
  if (path === "pickup.address") return t("missingPickupAddress");
  if (startsWith("pickup.contact_") || path === "pickup.details") return t("missingPickupContact");
  if (path === "dropoff.address") return t("missingDropoffAddress");
  if (startsWith("dropoff.contact_") || path === "dropoff.details") return t("missingDropoffContact");
  // The index counts from zero, so 2 reads as stop 3; without an index it reads as stop 1.
  if (startsWith("stops.")) return t("stopNumber", { value: (stopIndex ?? 0) + 1 });
  if (startsWith("customer.")) return t("customer");
  if (startsWith("requested_pickup_")) return t("schedule");
  return Object.hasOwn(ISSUE_KEYS, path) ? t(ISSUE_KEYS[path as keyof typeof ISSUE_KEYS]) : path;
}

/** Where a detail was read. */
export type IntakeEvidence = { source: string; attachment_name?: string; page?: number | null };

export function evidenceSourceLabel(
  { source, attachment_name: fileName = "", page }: IntakeEvidence,
  { subject, body }: { subject?: string | undefined; body?: string | undefined },
  t: IntakeTranslator,
): string {
  if (source === "email_subject" || source === "website_subject") return subject || t("sourceSubject");
  if (source === "email_body" || source === "website_body") return body || t("sourceBody");
  // A page that is missing, null or 0 leaves just the file name.
  return page && page > 0 ? t("sourceAttachmentPage", { fileName, page }) : fileName;
}
