/*
 * Serves a company's tax details over the onboarding service and keeps the documents that prove
 * them. Handlers first resolve the organization through ownId, which also settles a due review, so
 * they work on the state after that. Writes then go through writableCase, which compares the
 * versions the client last saw, change the case object it returns and raise caseVersion. Evidence
 * has its own path: an upload is prepared, then completed, then linked for download. Saving a
 * different tax number or VAT ID ties both together, as older evidence stops matching the profile.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { OrganizationDocumentIssuerProfileSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import type { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import {
  BillingProfileStatus,
  type TaxProfileCase,
  TaxProfileSchema,
  VatRegime,
} from "#sdk/gen/payments/v1/payments_common_pb";
import { TaxEvidenceDocumentSchema, TaxEvidenceStatus, TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { admissionRecords, assertVersion } from "./admission-records";
import { assertUpload, checkVatId } from "./fleet-admission";
import { settleReview } from "./review";

/**
 * The states in which a draft may be saved; in the others saveOrganizationTaxProfileDraft refuses.
 */
const EDITABLE = [BillingProfileStatus.DRAFT, BillingProfileStatus.CHANGES_REQUESTED];

/** A company's tax details, and the letters that prove them. */
export function taxDetailMethods(backend: Backend): Partial<ServiceImpl<typeof OnboardingService>> {
  const { store, clock, storage } = backend;
  const records = admissionRecords(backend);
  const now = () => timestampFromDate(clock.now());

  // Resolves which organization the request may act for and demands the fleetBilling right. The
  // review is settled before the ID is returned, so whatever a handler reads afterwards already
  // shows its outcome.
  function ownId(context: HandlerContext, organizationId = ""): string {
    const caller = callerWith(context, "fleetBilling", organizationId);
    settleReview(backend, caller.organizationId);
    return caller.organizationId;
  }

  type Versions = { expectedProfileVersion: bigint; expectedCaseVersion: bigint };
  // Optimistic locking: both versions must equal what the client last read, otherwise
  // assertVersion refuses. A case without a profile counts as profile version 0, so the very first
  // save has to send 0 for it. Call this before changing anything.
  function writableCase(organizationId: string, versions: Versions): TaxProfileCase {
    const taxCase = records.taxCaseOf(organizationId);
    assertVersion(versions.expectedCaseVersion, taxCase.caseVersion, "the tax case");
    assertVersion(versions.expectedProfileVersion, taxCase.profile?.version ?? 0n, "the tax profile");
    return taxCase;
  }

  function ownEvidence(context: HandlerContext, organizationId: string, documentId: string) {
    const document = store.taxEvidence.get(documentId);
    // An unknown document yields undefined here, which differs from the caller's ID, so a missing
    // document and one of another organization get the same answer.
    if (document?.organizationId !== ownId(context, organizationId)) throw notFound("document");
    return document;
  }

  return {
    getTaxProfileCase: ({ organizationId }, context) => ({
      taxProfileCase: records.taxCaseOf(ownId(context, organizationId)),
    }),

    saveOrganizationTaxProfileDraft: ({ profile, ...versions }, context) => {
      const organizationId = ownId(context);
      const taxCase = writableCase(organizationId, versions);
      const address = records.companyOf(organizationId).profile?.registeredAddress;
      const isFleet = callerWith(context, "fleetBilling").organizationType === "fleet";
      // Fleets need a street line and a city on record before they can save; other organization
      // types skip this check.
      if (isFleet && !(address?.line1 && address.city)) {
        const reason = "SUPPLIER_DETAILS_INCOMPLETE";
        throw refusal(Code.FailedPrecondition, reason, "verified supplier address is incomplete");
      }
      if (!EDITABLE.includes(taxCase.status)) {
        throw new ConnectError("the tax details are being reviewed", Code.FailedPrecondition);
      }
      // One of the two is enough, and an empty string counts as missing. A request without a
      // profile ends here too, which is why the fields can be read below.
      if (!profile?.taxNumber && !profile?.vatId) throw invalid("a tax number or a VAT ID is needed");
      const { taxNumber, vatId, taxTreatment, taxExemptionReason } = profile;
      // Without a stored profile the first comparison sets a string against undefined and is true,
      // so the right side, which reads the profile, isn't reached. A change of tax treatment alone
      // doesn't count, since the evidence proves the numbers.
      const hasChanged = taxNumber !== taxCase.profile?.taxNumber || vatId !== taxCase.profile.vatId;
      // The profile is built anew from the listed fields, so the accepted mandate has to be
      // carried over by hand or it would be lost. The version goes from none to 1, or from 4 to 5.
      taxCase.profile = create(TaxProfileSchema, {
        taxNumber,
        vatId,
        taxTreatment,
        taxExemptionReason,
        version: (taxCase.profile?.version ?? 0n) + 1n,
        ...(taxCase.profile?.thirdPartyInvoiceMandateAcceptedAt && {
          thirdPartyInvoiceMandateAcceptedAt: taxCase.profile.thirdPartyInvoiceMandateAcceptedAt,
        }),
      });
      taxCase.caseVersion += 1n;
      if (hasChanged) {
        // The old evidence is unmarked before confirmVatId runs. The other way round, the loop
        // would also unmark the document that confirmVatId has just added.
        for (const document of store.taxEvidence.list(organizationId)) document.matchesCurrentProfile = false;
        confirmVatId(organizationId, vatId);
      }
      const issuer =
        store.documentIssuers.get(organizationId) ??
        create(OrganizationDocumentIssuerProfileSchema, { organizationId });
      // Assigning onto the stored issuer keeps its other fields and replaces the two numbers, so
      // documents are issued with the same numbers as the tax profile.
      store.documentIssuers.put(organizationId, Object.assign(issuer, { taxNumber, vatId }), organizationId);
      return { taxProfileCase: taxCase };
    },

    submitTaxProfile: (versions, context) => {
      const taxCase = writableCase(ownId(context), versions);
      if (!taxCase.profile) throw new ConnectError("save the tax details first", Code.FailedPrecondition);
      // This status isn't in EDITABLE, so drafts are refused from here on until the status changes
      // again. The profile version stays, as its content does.
      taxCase.status = BillingProfileStatus.PENDING_VERIFICATION;
      taxCase.caseVersion += 1n;
      return { taxProfileCase: taxCase };
    },

    saveSmallBusinessDetails: ({ businessStartedOn, ...versions }, context) => {
      const taxCase = writableCase(ownId(context), versions);
      if (!taxCase.smallBusinessTurnover) throw notFound("turnover");
      // The start date belongs to the turnover and not to the profile, hence just the case version
      // goes up.
      taxCase.smallBusinessTurnover.businessStartedOn = businessStartedOn;
      taxCase.caseVersion += 1n;
      return { taxProfileCase: taxCase };
    },

    switchToStandardVat: (versions, context) => {
      const taxCase = writableCase(ownId(context), versions);
      if (!taxCase.profile) throw notFound("tax profile");
      // Profile and case both change, so both versions rise. With the turnover removed,
      // saveSmallBusinessDetails answers "not found" afterwards. The evidence keeps its mark
      // because the numbers stay the same.
      taxCase.profile.taxTreatment = VatRegime.STANDARD;
      taxCase.profile.version += 1n;
      taxCase.caseVersion += 1n;
      taxCase.smallBusinessTurnover = undefined;
      return { taxProfileCase: taxCase };
    },

    listOrganizationTaxEvidence: ({ organizationId }, context) => {
      const id = ownId(context, organizationId);
      const profile = records.taxCaseOf(id).profile;
      // Evidence is accepted for the numbers the profile holds: with a tax number and no VAT ID
      // the list is TAX_NUMBER alone, and without a profile it is empty.
      const { TAX_NUMBER, VAT_ID } = TaxIdentifierType;
      return {
        documents: store.taxEvidence.list(id).reverse(),
        acceptedPurposes: [...(profile?.taxNumber ? [TAX_NUMBER] : []), ...(profile?.vatId ? [VAT_ID] : [])],
      };
    },

    prepareOrganizationTaxEvidenceUpload: (request, context) => {
      const { purpose, filename, contentType, sizeBytes, checksumSha256 } = request;
      const organizationId = ownId(context, request.organizationId);
      const profile = records.taxCaseOf(organizationId).profile;
      // The new document is marked as matching the current profile, so the client must have seen
      // that very version.
      assertVersion(request.expectedProfileVersion, profile?.version ?? 0n, "the tax profile");
      assertUpload(contentType, sizeBytes);
      const file = { fileName: filename, contentType, sizeBytes, checksumSha256 };
      const { uploadId, uploadUrl, headers } = storage.prepareUpload(file);
      // The upload ID doubles as the document ID. That is how completing and linking find the file
      // in storage with nothing but the document ID.
      const document = create(TaxEvidenceDocumentSchema, {
        id: uploadId,
        organizationId,
        filename,
        contentType,
        purpose,
        status: TaxEvidenceStatus.UPLOAD_PENDING,
        matchesCurrentProfile: true,
        createdAt: now(),
      });
      return { document: store.taxEvidence.put(uploadId, document, organizationId), uploadUrl, headers };
    },

    completeOrganizationTaxEvidenceUpload: ({ organizationId, documentId }, context) => {
      const document = ownEvidence(context, organizationId, documentId);
      if (!storage.download(documentId)) throw notFound("upload");
      // Completing twice is harmless: the second call finds another status, leaves the document as
      // it is and doesn't raise stateVersion again.
      if (document.status === TaxEvidenceStatus.UPLOAD_PENDING) {
        Object.assign(document, { status: TaxEvidenceStatus.SCAN_PENDING, completedAt: now() });
        document.stateVersion += 1n;
      }
      return { document };
    },

    getOrganizationTaxEvidenceLink: ({ organizationId, documentId }, context) => {
      // Ownership is checked by ownEvidence before storage is asked for a link.
      const download = storage.download(ownEvidence(context, organizationId, documentId).id);
      if (!download) throw notFound("file");
      return { url: download.url, expiresAt: timestampFromDate(download.expiresAt) };
    },
  };

  /** What the European register knows needs no letter. */
  function confirmVatId(organizationId: string, vatId: string): void {
    const held = records.caseOf(organizationId);
    // The check has to run first, because its result is read from the same record on the next
    // line. Unless that result is "valid", no document is added and the company has to upload a
    // letter.
    checkVatId(backend, held);
    if (held.vatValidationResult?.status !== "valid") return;
    // The ID is made of organization and VAT ID, so confirming the same number again writes to the
    // same key instead of adding a second document.
    const id = `vies-${organizationId}-${vatId}`;
    const document = create(TaxEvidenceDocumentSchema, {
      id,
      organizationId,
      purpose: TaxIdentifierType.VAT_ID,
      status: TaxEvidenceStatus.APPROVED,
      matchesCurrentProfile: true,
      confirmedByVies: true,
      manualException: true,
      createdAt: now(),
      completedAt: now(),
    });
    store.taxEvidence.put(id, document, organizationId);
  }
}
