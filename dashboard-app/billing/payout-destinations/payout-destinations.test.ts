import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it, vi } from "vitest";
import { PAYMENTS_ERROR_DOMAIN } from "#sdk/errors";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import {
  GetPayoutDestinationsResponseSchema,
  PayoutDestinationSchema,
  PayoutDestinationStatus,
  ProofUploadStatus,
} from "#sdk/gen/payments/v1/payout_destination_pb";
import { TaxEvidenceDocumentSchema, TaxEvidenceStatus, TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import {
  classifyPayoutDestinationError,
  createPayoutDestinationClient,
  mergeSavedPayoutDestination,
  type PayoutDestinationRpc,
  payoutDestinationStatusView,
  saveDestinationWithTerms,
  selectedTaxEvidencePurpose,
  taxEvidenceRequirement,
} from "./index";

const { VERIFIED, PENDING_REVIEW } = PayoutDestinationStatus;
const now = 1_800_000_000_000;
const at = (seconds: number) => ({ seconds: BigInt(now / 1000 + seconds) });

const account = (init: MessageInitShape<typeof PayoutDestinationSchema> = {}) =>
  create(PayoutDestinationSchema, { id: "d-1", organizationId: "org-1", revision: 1, ...init });

it.each([
  [{ status: VERIFIED, usableAfter: at(0) }, "verified", false],
  [{ status: VERIFIED, usableAfter: at(1) }, "waiting", false],
  [{ status: VERIFIED }, "review_required", false],
  [{ status: PENDING_REVIEW }, "pending_review", true],
  [{ status: PENDING_REVIEW, proofExceptionReason: "Known customer" }, "pending_review", false],
  [{ status: PENDING_REVIEW, proof: { status: ProofUploadStatus.SCAN_FAILED } }, "pending_review", true],
  [{ status: PENDING_REVIEW, proof: { status: ProofUploadStatus.SCAN_PENDING } }, "pending_review", false],
])("shows %o as %s", (init, status, needsProof) => {
  expect(payoutDestinationStatusView(account(init), now)).toMatchObject({ status, needsProof });
});

const refusal = (code: Code, reason: string, domain = PAYMENTS_ERROR_DOMAIN) =>
  new ConnectError("refused", code, undefined, [{ desc: ErrorInfoSchema, value: { reason, domain } }]);

it.each([
  [refusal(Code.FailedPrecondition, "BANK_PROOF_REQUIRED"), "proofRequired"],
  [refusal(Code.PermissionDenied, "recent_authentication_required "), "reauthenticate"],
  [new ConnectError("", Code.Aborted), "conflict"],
  [new ConnectError("", Code.Unauthenticated), "reauthenticate"],
  [new Error("?"), "failed"],
])("%s means %s", (failure, outcome) => {
  expect(classifyPayoutDestinationError(failure)).toBe(outcome);
});

it("keeps a saved account where the terms have changed meanwhile", async () => {
  const destination = account({ id: "d-2" });
  const saved = await saveDestinationWithTerms(
    {
      save: async () => destination,
      acceptTerms: () => Promise.reject(refusal(Code.Aborted, "PLATFORM_TERMS_CHANGED")),
    },
    {
      draft: { accountHolderName: "A", iban: "B", bic: "" },
      idempotencyKey: "k",
      expectedLatestDestinationId: "d-1",
      termsVersion: "3",
    },
  );
  expect(saved.termsIssue).toBe("changed");
  const cached = create(GetPayoutDestinationsResponseSchema, { destinations: [account()], platformTermsVersion: "3" });
  const merged = mergeSavedPayoutDestination(cached, saved);
  expect(merged.destinations.map(({ id }) => id)).toEqual(["d-2", "d-1"]);
  expect(merged.platformTermsAccepted).toBe(false);
});

it("takes no account of another organization, and sends no file that is too large", async () => {
  const preparePayoutDestinationProofUpload = vi.fn();
  const getPayoutDestinations = async () => ({ destinations: [account({ organizationId: "org-2" })] });
  const rpc = { getPayoutDestinations, preparePayoutDestinationProofUpload } as unknown as PayoutDestinationRpc;
  const client = createPayoutDestinationClient(rpc, "org-1");
  await expect(client.get()).rejects.toThrow("Bank destination Workspace mismatch");
  const upload = { proofId: "p", filename: "a.pdf", contentType: "application/pdf", checksumSha256: "" };
  await expect(client.prepareProof(account(), { ...upload, sizeBytes: 26_214_401 })).rejects.toThrow("up to 25 MiB");
  expect(preparePayoutDestinationProofUpload).not.toHaveBeenCalled();
});

it("asks for the first accepted letter when only outdated ones are there", () => {
  const outdated = create(TaxEvidenceDocumentSchema, {
    purpose: TaxIdentifierType.TAX_NUMBER,
    status: TaxEvidenceStatus.APPROVED,
  });
  const { VAT_ID, TAX_NUMBER } = TaxIdentifierType;
  const requirement = taxEvidenceRequirement({ documents: [outdated], acceptedPurposes: [VAT_ID, TAX_NUMBER] });
  expect(requirement?.document).toBeNull();
  expect(requirement && selectedTaxEvidencePurpose(requirement)).toBe(VAT_ID);
});
