/*
 * Serves the requests with which a fleet applies for marketplace orders: handing in papers,
 * accepting the terms, submitting the case and checking the VAT number. The methods share one
 * verification case per organisation and change it in place. An upload takes two calls: the first
 * lists a document without a completion time, the second finds the stored file and starts scan and
 * reading. Progress is caught up with the clock by settleReview when the case is asked for, so a
 * status moves on without a timer here. Submitting starts the review, and readinessOf decides
 * whether that is possible.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { normalizeRoleList } from "#auth-config";
import { PAYMENTS_ERROR_DOMAIN } from "#sdk/errors";
import {
  type FleetVerificationCase,
  type OnboardingService,
  VatValidationResultSchema,
  type VerificationDocument,
  VerificationDocumentSchema,
} from "#sdk/gen/payments/v1/onboarding_pb";
import {
  DocumentReadingSchema,
  DocumentReadingStatus,
  VerificationDocumentKind,
} from "#sdk/gen/payments/v1/verification_document_reading_pb";
import { VehicleDocumentType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { languageOf } from "../auth/user-language";
import type { Backend } from "../backend";
import { callerIn, callerWith } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { admissionRecords, assertVersion } from "./admission-records";
import { readContent } from "./document-reader";
import { acceptedTermsKey, platformTermsVersion, readinessOf } from "./readiness";
import { settleReview } from "./review";

const DAY_MS = 86_400_000;
/**
 * 25 × 1024 × 1024 bytes, a bigint because the sizes it is compared with are bigints.
 */
const MAX_BYTES = 26_214_400n;
const FILE_TYPES = ["application/pdf", "image/jpeg", "image/png"];
const PAPERS = [
  "gewerbeanmeldung",
  "handelsregisterauszug",
  "liability_insurance",
  "vehicle_registration",
  "transport_licence",
];
/** Papers that name the last day on which they hold. */
const DATED_PAPERS = ["liability_insurance", "transport_licence"];

/**
 * Vehicle papers of a type that has no entry here cannot be copied into the case; the copy method
 * answers them with not found.
 */
const VEHICLE_PAPERS: Partial<Record<VehicleDocumentType, string>> = {
  [VehicleDocumentType.REGISTRATION]: "vehicle_registration",
  [VehicleDocumentType.INSURANCE]: "liability_insurance",
};

/**
 * Checks only what the client declares, before an upload is prepared. Both limits are inclusive: 1
 * byte and 26,214,400 bytes pass, 0 bytes do not. Bank proofs go through the same check.
 */
export function assertUpload(contentType: string, sizeBytes: bigint): void {
  if (!FILE_TYPES.includes(contentType) || sizeBytes < 1n || sizeBytes > MAX_BYTES) {
    throw invalid("send a PDF, JPEG or PNG of up to 25 MiB");
  }
}

/** Terms that are no longer those in force cannot be accepted. */
export function acceptTerms(backend: Backend, organizationId: string, termsVersion: string): void {
  if (termsVersion !== platformTermsVersion(backend)) {
    const reason = "PLATFORM_TERMS_CHANGED";
    throw refusal(Code.FailedPrecondition, reason, "the terms have changed", {}, PAYMENTS_ERROR_DOMAIN);
  }
  // The version is kept rather than a mere yes, because getPayoutDestinations compares it with the
  // version in force.
  backend.store.values.set(acceptedTermsKey(organizationId), termsVersion);
}

/** A fleet's application for the marketplace, and the papers for it. */
export function fleetAdmissionMethods(backend: Backend): Partial<ServiceImpl<typeof OnboardingService>> {
  const { store, clock, storage, accounts } = backend;
  const records = admissionRecords(backend);
  const now = () => timestampFromDate(clock.now());

  // Settling comes before the case is read, so that callers decide on statuses that are up to
  // date. Use the organisation of the returned case, not the requested one, which may be empty.
  function ownCase(context: HandlerContext, organizationId = ""): FleetVerificationCase {
    const caller = callerWith(context, "fleetAdministration", organizationId);
    settleReview(backend, caller.organizationId);
    return records.caseOf(caller.organizationId);
  }

  // The completion time set here is what settleReview counts from: the scan ends 3 seconds later,
  // the reading 5 seconds later. Calling this again for the same document would start both anew.
  function handIn(held: FleetVerificationCase, document: VerificationDocument): VerificationDocument {
    Object.assign(document, {
      completedAt: now(),
      scanStatus: "pending",
      reading: create(DocumentReadingSchema, { status: DocumentReadingStatus.PENDING }),
    });
    // A prepared upload is already in the list and is recognised as the same object; a copied
    // vehicle paper is not and gets added.
    if (!held.documents.includes(document)) held.documents.push(document);
    return document;
  }

  return {
    getFleetMarketplaceReadiness: ({ organizationId }, context) => ({
      readiness: readinessOf(backend, callerWith(context, "fleetControl", organizationId)),
    }),

    getFleetVerificationCase: (_request, context) => {
      const { organizationId } = callerWith(context, "fleetControl");
      settleReview(backend, organizationId);
      return { verificationCase: records.caseOf(organizationId) };
    },

    startFleetPlatformAccess: ({ organizationId }, context) => {
      const held = ownCase(context, organizationId);
      held.platformAccessStarted = true;
      return { organizationId: held.organizationId, startedAt: now() };
    },

    submitFleetPlatformAccess: ({ acceptTerms: accepts, termsVersion }, context) => {
      const caller = callerWith(context, "fleetBilling");
      // Submitting takes two permissions: fleetBilling from the line above and fleetAdministration
      // inside ownCase.
      const held = ownCase(context);
      if (!accepts) throw invalid("accept the terms to submit");
      // This also turns away a case that is already approved or in review, because canSubmit is
      // false for both.
      if (!readinessOf(backend, caller).submission?.canSubmit) {
        throw refusal(Code.FailedPrecondition, "PLATFORM_ACCESS_INCOMPLETE", "some steps are still open");
      }
      // Throws on an outdated version, so it has to run before the case is marked as submitted.
      acceptTerms(backend, caller.organizationId, termsVersion);
      // The submission time starts the 20 seconds of review in settleReview. The reason of an
      // earlier refusal is cleared, since it no longer applies.
      Object.assign(held, { status: "pending_review", submittedAt: now(), latestReviewReason: "" });
      records.touch(held);
      return { readiness: readinessOf(backend, caller) };
    },

    remindFleetOwnerAboutPlatformAccess: ({ step }, context) => {
      const caller = callerWith(context, "fleetControl");
      // Each step has its own key, so a reminder about one step does not hold back a reminder
      // about another.
      const key = `owner-reminder/${caller.organizationId}/${step}`;
      const last = Number(store.values.get(key) ?? 0);
      const at = clock.now().getTime();
      // Without an earlier reminder last is 0 and the request passes. After one at 10:00 the next
      // is refused until 10:00 the following day, when it is allowed again.
      if (at < last + DAY_MS) throw refusal(Code.ResourceExhausted, "REMINDED_TODAY", "the owner was reminded today");
      store.values.set(key, at);
      const owners = accounts.member.filter(
        (row) => row.organizationId === caller.organizationId && normalizeRoleList(row.role).includes("owner"),
      );
      for (const { userId } of owners) {
        const owner = accounts.user.find(({ id }) => id === userId);
        const language = languageOf(owner);
        const subject = {
          de: `${caller.name} bittet Sie um einen Schritt`,
          en: `${caller.name} asks you for one step`,
        };
        const text = `${backend.origin}/${language}/fleet/platform-access?step=${step}`;
        backend.deliver({ to: String(owner?.email), kind: "email", subject: subject[language], text });
      }
      return { remindedAt: now(), nextAllowedAt: timestampFromDate(new Date(at + DAY_MS)) };
    },

    prepareFleetVerificationDocumentUpload: (request, context) => {
      const { documentType, filename, contentType, sizeBytes, checksumSha256, validUntil } = request;
      const held = ownCase(context);
      if (!PAPERS.includes(documentType)) throw invalid("nobody asks for such a document");
      if (DATED_PAPERS.includes(documentType) && !validUntil) throw invalid("say until when the document is valid");
      assertUpload(contentType, sizeBytes);
      // The storage's upload id becomes the document id, which lets the completing call find both
      // the document and its file with one id.
      const { uploadId, uploadUrl, headers } = storage.prepareUpload({
        fileName: filename,
        contentType,
        sizeBytes,
        checksumSha256,
      });
      // There is no completedAt yet, and paperState ignores such a document, so an abandoned
      // upload does not count as handed in.
      const document = { id: uploadId, documentType, filename, contentType, sizeBytes, validUntil, createdAt: now() };
      held.documents.push(create(VerificationDocumentSchema, document));
      return { uploadUrl, headers, documentId: uploadId };
    },

    completeFleetVerificationDocumentUpload: ({ documentId }, context) => {
      const held = ownCase(context);
      const document = held.documents.find(({ id }) => id === documentId);
      if (!document || !storage.download(documentId)) throw notFound("upload");
      // A repeated call returns the document as it stands; handing it in again would reset its
      // scan and reading.
      return { document: document.completedAt ? document : handIn(held, document) };
    },

    copyFleetVehicleDocumentToVerification: ({ organizationId, fleetVehicleDocumentId, validUntil }, context) => {
      const held = ownCase(context, organizationId);
      const paper = store.vehicleDocuments.get(fleetVehicleDocumentId);
      // An unknown paper falls back to UNSPECIFIED, which has no entry, so documentType becomes
      // undefined and the next line refuses it.
      const documentType = VEHICLE_PAPERS[paper?.documentType ?? VehicleDocumentType.UNSPECIFIED];
      // A paper of another organisation gets the same answer as one that does not exist.
      if (!paper || paper.organizationId !== held.organizationId || !documentType) throw notFound("vehicle document");
      // The timestamp becomes a UTC day, the form in which paperState compares dates:
      // 1,767,225,600 seconds give 2026-01-01.
      const expiresOn = paper.expiresAt && new Date(Number(paper.expiresAt.seconds) * 1_000).toISOString().slice(0, 10);
      const isDated = DATED_PAPERS.includes(documentType);
      if (isDated && !validUntil && !expiresOn) throw invalid("say until when the document is valid");
      // The copy is a new document with its own id, and its name is built from the type. For
      // papers that run out, a date typed by the caller wins over the one on the vehicle paper; a
      // registration gets none.
      const copy = create(VerificationDocumentSchema, {
        id: randomUUID(),
        documentType,
        filename: `${documentType}.pdf`,
        contentType: "application/pdf",
        validUntil: isDated ? validUntil || expiresOn : "",
        createdAt: now(),
      });
      return { document: handIn(held, copy) };
    },

    retryFleetVatValidation: ({ expectedCaseVersion }, context) => {
      const held = ownCase(context);
      assertVersion(expectedCaseVersion, held.version, "the review");
      checkVatId(backend, held);
      records.touch(held);
      return { verificationCase: held };
    },

    readVerificationDocument: ({ organizationId, kind, content, readingId, typed = {} }, context) => {
      const caller = callerIn(context, organizationId);
      // Reading takes two calls. The first works out the answer at once but keeps it back and
      // reports PENDING with a new id; the second fetches it with that id.
      if (!readingId) {
        const id = randomUUID();
        const name = VerificationDocumentKind[kind].toLowerCase();
        const answer = readContent(backend, caller.organizationId, content, name, typed);
        answer.reading.readingId = id;
        readings.set(id, answer);
        return { reading: { readingId: id, status: DocumentReadingStatus.PENDING } };
      }
      const answer = readings.get(readingId);
      if (!answer) throw notFound("reading");
      return answer;
    },
  };
}

/** Readings of files that nobody has handed in; they are asked for within seconds. */
const readings = new Map<string, ReturnType<typeof readContent>>();

/**
 * Asks the European register, which knows every well-formed number that does not end in 000. About one that ends in 999 it has to
 * be asked twice.
 */
export function checkVatId(backend: Backend, held: FleetVerificationCase): void {
  const records = admissionRecords(backend);
  const vatId = records.taxCaseOf(held.organizationId).profile?.vatId ?? "";
  held.normalizedVatId = vatId;
  // DE123456999 is unavailable at the first call. At the second the stored status is unavailable,
  // so isAway is false and the number is valid. A third call finds valid and starts over with
  // unavailable.
  const isAway = vatId.endsWith("999") && held.vatValidationResult?.status !== "unavailable";
  // Two capital letters and 8 to 12 digits or capitals: DE123456789 is known, while DE123456000
  // and de123456789 are not.
  const isKnown = /^[A-Z]{2}[\dA-Z]{8,12}$/.test(vatId) && !vatId.endsWith("000");
  held.vatValidationResult = vatId
    ? create(VatValidationResultSchema, { status: (isAway && "unavailable") || (isKnown ? "valid" : "invalid") })
    : undefined;
}
