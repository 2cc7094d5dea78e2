/*
 * Reads, replaces and judges a driver's uploaded papers by the name of their slot.
 * `documentInSlot` is the one reader, and `evaluateDriverCompliance` bases its verdict about
 * uploads on it. The writers never touch the papers they are given: each goes through
 * `withIdentityDocumentType`, which makes a deep copy, and returns new papers that the caller has
 * to keep. Trade licence pages take a path of their own, because they form an ordered list rather
 * than a front and a back.
 */
import type { IDENTITY_DOCUMENT_TYPES, UploadedDocument } from "#sdk/forms";
import type { DriverAccountType, DriverCompliance } from "./driver-onboarding-draft";

export type IdentityDocumentType = (typeof IDENTITY_DOCUMENT_TYPES)[number];

/** What a driver's document can be uploaded as, with the text that names it. */
export const COMPLIANCE_SLOTS = {
  trade_license: "compliance.tradeLicense",
  identity_front: "compliance.identityFront",
  identity_back: "compliance.identityBack",
  residence_permit_front: "compliance.residenceFront",
  residence_permit_back: "compliance.residenceBack",
  driver_license_front: "compliance.driverLicenseFront",
  driver_license_back: "compliance.driverLicenseBack",
  profile_photo: "compliance.profilePhoto",
} as const;

export type ComplianceSlotType = keyof typeof COMPLIANCE_SLOTS;
type Compliance = DriverCompliance | undefined;

/**
 * Photos of a residence permit lie in the identity slots, so the label depends on the kind of
 * document too: `identity_front` reads as `compliance.residenceFront` for a permit and as
 * `compliance.identityFront` for the other kinds.
 */
export function complianceSlotLabelKey(slot: ComplianceSlotType, identityType: IdentityDocumentType) {
  const isPermit = identityType === "residence_permit";
  if (isPermit && slot === "identity_front") return COMPLIANCE_SLOTS.residence_permit_front;
  if (isPermit && slot === "identity_back") return COMPLIANCE_SLOTS.residence_permit_back;
  return COMPLIANCE_SLOTS[slot];
}

/**
 * Without a stored type the papers count as an identity card, which the writers below then store
 * as the type.
 */
export const identityDocumentTypeOf = (compliance: Compliance): IdentityDocumentType =>
  compliance?.identityDocument?.type ?? "id_card";

/** What lies in a slot. */
export function documentInSlot(
  compliance: Compliance,
  slot: ComplianceSlotType,
  pageIndex = 0,
): UploadedDocument | undefined {
  const { identityDocument, driverLicense, tradeLicense, profilePhoto } = compliance ?? {};
  // The permit slots are a second view of the same front and back, open only while the type is
  // `residence_permit`. With a passport stored, `identity_front` gives its photo and
  // `residence_permit_front` gives undefined.
  const permit = identityDocument?.type === "residence_permit" ? identityDocument : undefined;
  // `pageIndex` matters for `trade_license` alone; the other slots hold one document and ignore
  // it.
  const document = {
    trade_license: tradeLicense?.pages[pageIndex],
    identity_front: identityDocument?.front,
    identity_back: identityDocument?.back,
    residence_permit_front: permit?.front,
    residence_permit_back: permit?.back,
    driver_license_front: driverLicense?.front,
    driver_license_back: driverLicense?.back,
    profile_photo: profilePhoto,
  }[slot];
  // An entry without an id counts as an empty slot, so whoever gets a document back can rely on
  // its id.
  return document?.id ? document : undefined;
}

/** The papers with another kind of identity document, apart from those that were given. */
export function withIdentityDocumentType(compliance: Compliance, type: IdentityDocumentType): DriverCompliance {
  // The deep copy keeps nested objects apart from the caller's, and missing papers start as an
  // empty object.
  const copy = structuredClone(compliance ?? {});
  // Only the type changes; a front and back that are already there stay. `{ type: "id_card", front
  // }` becomes `{ type: "passport", front }`.
  return { ...copy, identityDocument: { ...copy.identityDocument, type } };
}

export function withDocumentInSlot(
  compliance: Compliance,
  slot: ComplianceSlotType,
  document: UploadedDocument,
): DriverCompliance {
  // Setting the type to what it already is gives a fresh copy and makes sure that an identity
  // document with a type exists. Storing just a profile photo in empty papers therefore also
  // yields `identityDocument: { type: "id_card" }`.
  const papers = withIdentityDocumentType(compliance, identityDocumentTypeOf(compliance));
  const { identityDocument = { type: "id_card" }, driverLicense } = papers;
  switch (slot) {
    case "trade_license":
      // Index 0 always fits, as it is never beyond the end of the list. A second page that is
      // already there stays when the first is replaced.
      return withTradeLicensePage(compliance, 0, document);
    case "identity_front":
      return { ...papers, identityDocument: { ...identityDocument, front: document } };
    case "identity_back":
      return { ...papers, identityDocument: { ...identityDocument, back: document } };
    case "driver_license_front":
      return { ...papers, driverLicense: { ...driverLicense, front: document } };
    case "driver_license_back":
      return { ...papers, driverLicense: { ...driverLicense, back: document } };
    case "profile_photo":
      return { ...papers, profilePhoto: document };
    // The two residence permit slots end here and store nothing: photos of a permit are written
    // through `identity_front` and `identity_back`, with the type telling what they show.
    default:
      return papers;
  }
}

/** Pages come in their order: one after a gap changes nothing. */
export function withTradeLicensePage(
  compliance: Compliance,
  pageIndex: number,
  document: UploadedDocument,
): DriverCompliance {
  const papers = withIdentityDocumentType(compliance, identityDocumentTypeOf(compliance));
  const pages = [...(papers.tradeLicense?.pages ?? [])];
  // An index equal to the length appends, a smaller one replaces, and a larger one would leave a
  // hole in the list. With one page stored, index 1 adds the second page, while index 2 returns
  // the papers as they were.
  if (pageIndex > pages.length) return papers;
  pages[pageIndex] = document;
  return { ...papers, tradeLicense: { pages } };
}

/** The text for how far the check of a document has come. */
export function documentStatusKey(status: string | undefined) {
  // `pending` and `submitted` share one text. An unknown or missing status gives undefined, so the
  // caller must be ready to show none.
  switch (status) {
    case "pending":
    case "submitted":
      return "compliance.status.submitted";
    case "processing":
    case "verified":
    case "rejected":
      return `compliance.status.${status}` as const;
    default:
      return undefined;
  }
}

/** The text for what still keeps somebody from going on. */
export const COMPLIANCE_BLOCKERS = {
  missing_profile_photo: "compliance.missingProfilePhotoDetailed",
  missing_required_documents: "compliance.missingDocumentsDetailed",
  missing_identity_check: "compliance.identityCheckMissing",
  missing_trade_license: "accountType.tradeLicense.required",
  missing_trade_license_page_2: "compliance.tradeSecondPageMissing",
} as const;

type ComplianceCheck = {
  accountType: DriverAccountType | undefined;
  compliance: Compliance;
  hasProfilePhoto: boolean;
  /** Undefined where photos of the identity card are taken instead. */
  identityCheckPassed?: boolean | undefined;
};

/** Whether the papers are there, and else what is missing first. */
export function evaluateDriverCompliance({
  accountType,
  compliance,
  hasProfilePhoto,
  identityCheckPassed,
}: ComplianceCheck) {
  const has = (slot: ComplianceSlotType, pageIndex?: number) =>
    documentInSlot(compliance, slot, pageIndex) !== undefined;
  const hasDriverLicenseFront = has("driver_license_front");
  const hasDriverLicenseBack = has("driver_license_back");
  const hasIdentityFront = has("identity_front");
  const hasIdentityBack = has("identity_back");
  const hasTradeLicense = has("trade_license");
  // An account type that is not chosen yet counts as not independent, so no trade licence is asked
  // for until then.
  const isIndependent = accountType === "independent";

  // Any result of the live check, even false, takes the place of the photos. A failed check is
  // thus reported as `missing_identity_check` and not as missing documents, provided that both
  // sides of the driver licence are there.
  const hasIdentity = identityCheckPassed !== undefined || (hasIdentityFront && hasIdentityBack);
  // The order of these keys is the order of priority, since `find` below stops at the first true
  // one. Without any trade licence page both trade entries are true, and the first page is asked
  // for before the second. Moving a line changes what the driver is told first.
  const isMissing: Record<keyof typeof COMPLIANCE_BLOCKERS, boolean> = {
    missing_profile_photo: !hasProfilePhoto,
    missing_required_documents: !hasDriverLicenseFront || !hasDriverLicenseBack || !hasIdentity,
    missing_identity_check: identityCheckPassed === false,
    missing_trade_license: isIndependent && !hasTradeLicense,
    missing_trade_license_page_2: isIndependent && !has("trade_license", 1),
  };
  const blockers = Object.keys(isMissing) as (keyof typeof isMissing)[];
  const blockerReason = blockers.find((blocker) => isMissing[blocker]);
  return {
    hasProfilePhoto,
    hasDriverLicenseFront,
    hasDriverLicenseBack,
    hasIdentityFront,
    hasIdentityBack,
    hasTradeLicense,
    readyForContinue: blockerReason === undefined,
    blockerReason,
  };
}

/**
 * The table serves twice: its keys translate file endings, and its values are the types that are
 * accepted. A new entry therefore does both at once.
 */
const MIME_TYPES: Record<string, string> = {
  pdf: "application/pdf",
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
};

/** As what a file is sent, or nothing where nobody could open it. Some systems give files no type: then the name tells. */
export function driverDocumentMimeType({ type, name }: Pick<File, "type" | "name">): string | undefined {
  // `Scan.PDF` gives `pdf`. A name without a dot gives the whole name, which normally matches no
  // ending.
  const ending = name.toLowerCase().split(".").at(-1) ?? "";
  // A type that the file brings wins over its name: `image/heic` on a file called `photo.jpg`
  // gives undefined. The ending counts only when the type is empty.
  return Object.values(MIME_TYPES).find((known) => known === (type || MIME_TYPES[ending]));
}
