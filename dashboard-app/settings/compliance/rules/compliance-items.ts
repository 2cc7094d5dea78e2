import { type DocumentPageId, documentPageState, REGISTRATION_DOCUMENT_PAGES } from "#app/fleet-admin/company";
import type { ReadinessItem, VerificationDocument } from "#app/verification/readiness";

/** What opens beside the page to settle something that the platform asks for. */
export type ComplianceDrawer =
  | { kind: "people" | "bankDetails" | "businessProfile" | "companyCheck" | "registrationDocument" }
  | { kind: "verificationReview" | "taxProfile" }
  | { kind: "carrierDocuments"; step?: DocumentPageId };

type HintKey =
  | "businessDetailsCta"
  | "companyCheckCta"
  | "peopleCta"
  | "carrierDocumentsCta"
  | "registrationCta"
  | "taxProfileCta"
  | "payoutCta";

export type ComplianceAction =
  | { kind: "focus"; drawer: ComplianceDrawer; hint?: HintKey }
  /** Only an owner can do it. */
  | { kind: "ownerOnly" };

const focus = (kind: ComplianceDrawer["kind"], hint?: HintKey): ComplianceAction => ({
  kind: "focus",
  drawer: { kind },
  ...(hint && { hint }),
});

/** What a member can do about one thing on the platform's list. */
export function complianceAction(
  { code, status }: Pick<ReadinessItem, "code" | "status">,
  isOwner: boolean,
): ComplianceAction | null {
  switch (code) {
    case "BUSINESS_DETAILS":
      return focus("businessProfile", "businessDetailsCta");
    case "BUSINESS_VERIFICATION":
      return isOwner ? focus("companyCheck", "companyCheckCta") : { kind: "ownerOnly" };
    case "PEOPLE_VERIFICATION":
      return isOwner ? focus("people", "peopleCta") : { kind: "ownerOnly" };
    case "CARRIER_DOCUMENTS":
      return focus("carrierDocuments", "carrierDocumentsCta");
    case "BUSINESS_REGISTRATION_DOCUMENT":
      return status === "complete" || status === "pending"
        ? focus("verificationReview")
        : focus("registrationDocument", "registrationCta");
    case "TAX_PROFILE":
      return focus("taxProfile", status === "complete" ? undefined : "taxProfileCta");
    case "BANK_PAYOUT_ACCOUNT":
      if (status === "unavailable") return null;
      return focus("bankDetails", status === "pending" ? undefined : "payoutCta");
    default:
      return null;
  }
}

export const needsFleet = ({ status }: Pick<ReadinessItem, "status">): boolean =>
  status === "missing" || status === "action_required";

/** What comes after something was settled: the next open thing on the list, if it can be opened. */
export function nextComplianceDrawer(
  items: readonly ReadinessItem[],
  doneCode: ReadinessItem["code"],
  isOwner: boolean,
): ComplianceDrawer | null {
  const next = items.find((item) => item.code !== doneCode && needsFleet(item));
  const action = next && complianceAction(next, isOwner);
  return action?.kind === "focus" ? action.drawer : null;
}

/** The papers that a carrier keeps up to date. A licence belongs to heavy vehicles, or is on file anyway. */
export function carrierDocumentRows(
  heavyVehicles: boolean | null,
  documents: readonly VerificationDocument[],
): DocumentPageId[] {
  const hasLicence = documentPageState(REGISTRATION_DOCUMENT_PAGES.transport_licence, documents).current !== null;
  return [
    "liability_insurance",
    "vehicle_registration",
    ...(heavyVehicles === true || hasLicence ? (["transport_licence"] as const) : []),
  ];
}
