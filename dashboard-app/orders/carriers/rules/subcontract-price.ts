/** At most so much is printed on a transport order. */
export const SUBCONTRACT_TERMS_MAX_LENGTH = 20_000;

export const normalizeSubcontractTerms = (terms: string): string => terms.replace(/\r\n?/g, "\n").trim();

export type AssigneeKind = "carrier" | "subcontractor" | "driver" | "none";

/** Who is to drive, as far as an assignment that is being entered says it. */
export function assigneeKindOfDraft(draft: {
  mode: string;
  carrierOrganizationId?: string | undefined;
  crmAccountId?: string | undefined;
  driverId?: string | undefined;
}): AssigneeKind {
  const { mode, carrierOrganizationId, crmAccountId, driverId } = draft;
  if (mode === "carrier") return carrierOrganizationId?.trim() ? "carrier" : "none";
  if (mode === "external") return crmAccountId?.trim() ? "subcontractor" : "none";
  return driverId?.trim() ? "driver" : "none";
}

/** Fleets may hide what their own drivers get; partners always have a price. */
export const isBuyPriceFieldVisible = (visible: boolean | undefined, assignee: AssigneeKind): boolean =>
  visible !== false || assignee === "subcontractor" || assignee === "carrier";
