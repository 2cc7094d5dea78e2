/*
 * Decides which papers a fleet has to hand in and how far each of them is.
 * `documentPageDefinition` narrows a fixed page to the company's legal form and vehicles, and
 * `documentPageState` then holds the uploaded documents against that page. `firstOpenDocumentPage`
 * runs both for a list of pages and stops at the first that is not done. Nothing is stored here:
 * results follow from the arguments and from the current time, which callers can pass in.
 */
import { platformDate, platformNow } from "#app/runtime";
import { legalFormRequiresRegister } from "#app/verification/legal-forms";
import {
  FAILED_SCAN_STATUSES,
  isValidityDatedDocumentKind,
  pickCurrentVerificationDocument,
  type ReadinessItemStatus,
  type VerificationDocument,
  type VerificationDocumentState,
  verificationDocumentStatus,
} from "#app/verification/readiness";
import { VerificationDocumentKind as Kind } from "#sdk/gen/payments/v1/verification_document_reading_pb";
import {
  type FleetVehicleDocument,
  VehicleDocumentStatus,
  VehicleDocumentType,
} from "#sdk/gen/vehicles/v1/vehicles_pb";

/**
 * The keys double as the `documentType` strings that pages list, and `RegistrationDocumentType` is
 * derived from them, so a new key widens that type as well.
 */
export const DOCUMENT_KINDS = {
  gewerbeanmeldung: Kind.GEWERBEANMELDUNG,
  handelsregisterauszug: Kind.HANDELSREGISTERAUSZUG,
  liability_insurance: Kind.LIABILITY_INSURANCE,
  vehicle_registration: Kind.VEHICLE_REGISTRATION,
  transport_licence: Kind.TRANSPORT_LICENCE,
} as const;

export type RegistrationDocumentType = keyof typeof DOCUMENT_KINDS;
export const toVerificationDocumentKind = (documentType: RegistrationDocumentType): Kind =>
  DOCUMENT_KINDS[documentType];

export type DocumentPageId =
  "business_registration" | "liability_insurance" | "vehicle_registration" | "transport_licence";
export type DocumentPage = {
  id: DocumentPageId;
  documentTypes: readonly RegistrationDocumentType[];
  /**
   * The least that holds for the page: `documentPageDefinition` can raise it to true for heavy
   * vehicles but does not lower it.
   */
  required: boolean;
};

/** The papers that a fleet hands in before it takes orders of the marketplace. */
export const REGISTRATION_DOCUMENT_PAGES: Readonly<Record<DocumentPageId, DocumentPage>> = {
  business_registration: {
    id: "business_registration",
    documentTypes: ["gewerbeanmeldung", "handelsregisterauszug"],
    required: true,
  },
  liability_insurance: { id: "liability_insurance", documentTypes: ["liability_insurance"], required: false },
  vehicle_registration: { id: "vehicle_registration", documentTypes: ["vehicle_registration"], required: true },
  transport_licence: { id: "transport_licence", documentTypes: ["transport_licence"], required: false },
};

export const CARRIER_DOCUMENT_PAGES: readonly DocumentPageId[] = [
  "liability_insurance",
  "vehicle_registration",
  "transport_licence",
];

/** Only who runs heavy vehicles needs these, and then has to have them. */
export const HEAVY_VEHICLE_DOCUMENT_PAGES: readonly DocumentPageId[] = ["liability_insurance", "transport_licence"];

/** The paper that proves a company of such a legal form; null while the form is not known. */
export function registrationDocumentKind(legalForm: string): RegistrationDocumentType | null {
  // Trimmed first, so a form of blanks counts as not known and gives null.
  const form = legalForm.trim();
  if (!form) return null;
  return legalFormRequiresRegister(form) ? "handelsregisterauszug" : "gewerbeanmeldung";
}

export function documentPageDefinition(
  id: DocumentPageId,
  legalForm: string,
  heavyVehicles: boolean | null = null,
): DocumentPage {
  const page = REGISTRATION_DOCUMENT_PAGES[id];
  const kind = id === "business_registration" ? registrationDocumentKind(legalForm) : null;
  // Builds a new object, so the shared page constants stay as they are. Spreading a null `kind`
  // adds nothing, which leaves a business registration with both document types while the legal
  // form is unknown. Only a definite `true` makes the insurance and the licence required; `null`
  // leaves them optional.
  return {
    ...page,
    ...(kind && { documentTypes: [kind] }),
    required: page.required || (heavyVehicles === true && HEAVY_VEHICLE_DOCUMENT_PAGES.includes(id)),
  };
}

/**
 * An unanswered question (`null`) keeps the heavy vehicle pages in the list, although
 * `documentPageDefinition` does not require them then. Only `false` removes them, which leaves
 * `vehicle_registration`.
 */
export const carrierDocumentPages = (heavyVehicles: boolean | null): DocumentPageId[] =>
  CARRIER_DOCUMENT_PAGES.filter((id) => heavyVehicles !== false || !HEAVY_VEHICLE_DOCUMENT_PAGES.includes(id));

/**
 * `Object.hasOwn` keeps inherited names such as `toString` from passing as a page id.
 */
export const documentPageId = (text: string | null | undefined): DocumentPageId | null =>
  text && Object.hasOwn(REGISTRATION_DOCUMENT_PAGES, text) ? (text as DocumentPageId) : null;

const REUSABLE_TYPES: Partial<Record<DocumentPageId, VehicleDocumentType>> = {
  vehicle_registration: VehicleDocumentType.REGISTRATION,
  liability_insurance: VehicleDocumentType.INSURANCE,
};

/** Papers that the fleet keeps with its vehicles already and can hand in again. */
export function reusableVehicleDocuments<
  Document extends Pick<FleetVehicleDocument, "documentType" | "fileUrl" | "status">,
>(documents: readonly Document[], pageId: DocumentPageId): Document[] {
  // Undefined for pages without an entry, such as `transport_licence`; no document type equals
  // that, so the result is empty.
  const type = REUSABLE_TYPES[pageId];
  const { ARCHIVED, REJECTED } = VehicleDocumentStatus;
  return documents.filter(
    ({ documentType, fileUrl, status }) =>
      documentType === type && fileUrl !== "" && status !== ARCHIVED && status !== REJECTED,
  );
}

/**
 * A failed scan is checked first and hides whatever the review or the validity date would say.
 */
export const verificationDocumentState = (
  document: VerificationDocument,
  now = platformNow(),
): VerificationDocumentState | "scan_failed" =>
  FAILED_SCAN_STATUSES.has(document.scanStatus) ? "scan_failed" : verificationDocumentStatus(document, now);

/**
 * `satisfies` checks the values but keeps the literal keys, from which `DocumentPageStateName` is
 * made. The status is separate from `done`: an `expiring` paper asks for action, yet its page
 * still counts as done.
 */
export const DOCUMENT_PAGE_STATUS = {
  missing: "missing",
  scanning: "scanning",
  scan_failed: "action_required",
  uploaded: "ready",
  declined: "action_required",
  valid: "complete",
  expiring: "action_required",
  expired: "action_required",
  renewal_in_review: "pending",
  renewal_declined: "action_required",
} as const satisfies Record<string, ReadinessItemStatus>;

export type DocumentPageStateName = keyof typeof DOCUMENT_PAGE_STATUS;

export type DocumentPageState = {
  state: DocumentPageStateName;
  status: ReadinessItemStatus;
  /**
   * Taken from `current`, so a renewal does not change it before it becomes the current paper
   * itself.
   */
  validUntil: string | null;
  current: VerificationDocument | null;
  /** A newer paper that is to replace the accepted one. */
  renewal: VerificationDocument | null;
  declined: VerificationDocument | null;
  done: boolean;
};

/** How far a paper is: what counts, what waits for the review, and whether the fleet has to do something. */
export function documentPageState(
  { documentTypes, required }: DocumentPage,
  documents: readonly VerificationDocument[],
  now = platformNow(),
): DocumentPageState {
  const { current, renewal } = pickCurrentVerificationDocument(documents, documentTypes);
  const own = current && verificationDocumentState(current, now);
  const isAccepted = current?.reviewStatus === "accepted";
  // An accepted paper that has not run out goes on counting while its successor is looked at.
  const isCovered = isAccepted && own !== "expired";
  // A second paper counts as a renewal only behind an accepted one; otherwise the current paper
  // alone decides the state.
  const next = isAccepted && renewal ? verificationDocumentState(renewal, now) : null;
  // The renewal's state goes before the paper's own. With a paper that ran out on 2026-03-09 and a
  // newer one awaiting review, the page is `renewal_in_review` on 10 March, not `expired`, and so
  // it is done.
  const state = next ? renewalState(next) : (own ?? "missing");
  // A failed scan or a declined renewal opens the page only when no accepted, unexpired paper
  // covers it. With a paper valid until 2027 a rejected renewal is still reported, but `done`
  // stays true.
  const isOpen =
    ["missing", "declined", "expired"].includes(state) ||
    (!isCovered && (state === "scan_failed" || state === "renewal_declined"));
  return {
    state,
    status: DOCUMENT_PAGE_STATUS[state],
    validUntil: current?.validUntil ?? null,
    current,
    renewal,
    declined: state === "renewal_declined" ? renewal : state === "declined" ? current : null,
    done: !required || !isOpen,
  };
}

/**
 * Translates a renewal's own state into the page's. Whatever is neither declined, scanning nor
 * failed in the scan is reported as in review.
 */
function renewalState(state: ReturnType<typeof verificationDocumentState>): DocumentPageStateName {
  if (state === "declined") return "renewal_declined";
  return state === "scanning" || state === "scan_failed" ? state : "renewal_in_review";
}

/** The first of these papers that still needs the fleet. */
export const firstOpenDocumentPage = (
  ids: readonly DocumentPageId[],
  documents: readonly VerificationDocument[],
  heavyVehicles: boolean | null = null,
  now = platformNow(),
): DocumentPageId | null =>
  ids.find((id) => !documentPageState(documentPageDefinition(id, "", heavyVehicles), documents, now).done) ?? null;

const VALIDITY_YEARS: Partial<Record<string, number>> = { liability_insurance: 5, transport_licence: 15 };
const USUAL_YEARS = 5;

/**
 * The day in UTC: 23:30 on 10 March at five hours behind UTC gives 11 March.
 */
const toDay = (date: Date) => date.toISOString().slice(0, 10);

/** The days that can be the last one of a paper; null for papers without an end. */
export function validityDateRange(documentType: string, today = platformDate()): { min: string; max: string } | null {
  if (!isValidityDatedDocumentKind(documentType)) return null;
  // A copy, because `setUTCFullYear` changes its date in place and `today` is still needed for
  // `min`.
  const last = new Date(today);
  // Set in UTC to agree with `toDay`. A licence gets 15 years, so 2026-03-10 gives 2041-03-10;
  // dated papers without an entry get `USUAL_YEARS`.
  last.setUTCFullYear(today.getUTCFullYear() + (VALIDITY_YEARS[documentType] ?? USUAL_YEARS));
  return { min: toDay(today), max: toDay(last) };
}
