/*
 * Keeps the bank accounts on which companies are paid, from the first entry through confirmation
 * to the upload of a bank proof. Each save adds a new revision instead of changing an old one, and
 * newestDestinations puts the latest first. A draft becomes pending by confirmation, and a
 * completed proof then lets the review verify it. Requests first pass through ownId, which checks
 * the permission and lets settleReview bring scans and decisions up to date.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { PAYMENTS_ERROR_DOMAIN } from "#sdk/errors";
import type { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import {
  BankProofSchema,
  PayoutDestinationSchema,
  PayoutDestinationStatus,
  PayoutDestinationSyncStatus,
  ProofUploadStatus,
} from "#sdk/gen/payments/v1/payout_destination_pb";
import type { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { admissionRecords, assertVersion, isRegisteredForm } from "./admission-records";
import { acceptTerms, assertUpload } from "./fleet-admission";
import { acceptedTermsKey, platformTermsVersion } from "./readiness";
import { newestDestinations, settleReview } from "./review";

/** ISO 7064: the letters count from 10, the first four characters go to the end. */
function isValidIban(iban: string): boolean {
  // Expects capitals without spaces, 15 to 34 characters in all, so the caller has to tidy the
  // input first.
  if (!/^[A-Z]{2}\d{2}[\dA-Z]{11,30}$/.test(iban)) return false;
  // Base 36 gives A the value 10 and Z 35, so a leading DE89 moves to the end as 131489.
  const digits = [...(iban.slice(4) + iban.slice(0, 4))].map((character) => Number.parseInt(character, 36)).join("");
  // The number can have far more digits than a double holds exactly, which would falsify the
  // remainder, hence BigInt.
  return BigInt(digits) % 97n === 1n;
}

/**
 * The word boundaries keep these letters inside a longer name. plainName therefore removes the
 * forms first, while spaces still separate the words: "Müller Transport GmbH" becomes
 * "müllertransport".
 */
const LEGAL_FORM_WORDS = /\b(gmbh|ug|ag|kg|ohg|gbr|e\.? ?k\.?|haftungsbeschränkt)\b/gi;
const plainName = (name: string) =>
  name
    .replaceAll(LEGAL_FORM_WORDS, "")
    .replaceAll(/[^\p{L}\d]/gu, "")
    .toLowerCase();

/** The bank accounts on which companies are paid. */
export function payoutAccountMethods(backend: Backend): {
  payouts: Partial<ServiceImpl<typeof PayoutService>>;
  onboarding: Partial<ServiceImpl<typeof OnboardingService>>;
} {
  const { store, clock, storage } = backend;
  const records = admissionRecords(backend);

  // Go on with the returned id rather than the requested one, since it is the organisation for
  // which the permission was checked.
  function ownId(context: HandlerContext, organizationId: string): string {
    const caller = callerWith(context, "fleetBilling", organizationId);
    settleReview(backend, caller.organizationId);
    return caller.organizationId;
  }

  // Searches only the organisation's own accounts, so a foreign proof id is as unknown as an
  // invented one. A proof that a newer upload has replaced is not found either.
  function ownProof(context: HandlerContext, organizationId: string, proofId: string) {
    const destinations = newestDestinations(backend, ownId(context, organizationId));
    const proof = destinations.find((entry) => entry.proof?.id === proofId)?.proof;
    if (!proof) throw notFound("bank proof");
    return proof;
  }

  // Passes without comparing while the company details are not saved or the legal form is not a
  // registered one. Otherwise the names must agree apart from legal form, case, spaces and
  // punctuation.
  function assertHolder(organizationId: string, holder: string): void {
    const { saved, profile } = records.companyOf(organizationId);
    if (!saved || !profile || !isRegisteredForm(profile.legalForm)) return;
    if (plainName(holder) === plainName(profile.legalName)) return;
    const reason = "ACCOUNT_HOLDER_MISMATCH";
    throw refusal(Code.FailedPrecondition, reason, "the account is somebody else's", {}, PAYMENTS_ERROR_DOMAIN);
  }

  return {
    payouts: {
      getPayoutDestinations: ({ organizationId }, context) => {
        const id = ownId(context, organizationId);
        const termsVersion = platformTermsVersion(backend);
        const accepted = store.values.get(acceptedTermsKey(id)) === termsVersion;
        return {
          destinations: newestDestinations(backend, id),
          platformTermsAccepted: accepted,
          platformTermsVersion: termsVersion,
          platformTermsSync: accepted ? PayoutDestinationSyncStatus.SYNCED : PayoutDestinationSyncStatus.UNSPECIFIED,
          payoutsNeedPlatformTerms: !accepted,
        };
      },

      savePayoutDestination: (request, context) => {
        const organizationId = ownId(context, request.organizationId);
        const repeatKey = `saved-bank-details/${organizationId}/${request.idempotencyKey}`;
        const known = store.payoutDestinations.get(String(store.values.get(repeatKey) ?? ""));
        // Has to come before the check of the latest id: the first call made its own account the
        // latest, so a repeat would otherwise be aborted. An empty key never counts as a repeat.
        if (request.idempotencyKey && known) return { destination: known };
        const [latest] = newestDestinations(backend, organizationId);
        // An empty expected id means that the caller saw no account yet. This stops two people
        // from replacing each other's entry unnoticed.
        if (request.expectedLatestDestinationId !== (latest?.id ?? "")) {
          throw new ConnectError("the bank details have changed", Code.Aborted);
        }
        const iban = request.iban.replaceAll(/[\s-]/g, "").toUpperCase();
        const accountHolderName = request.accountHolderName.trim();
        if (!accountHolderName || !isValidIban(iban)) throw invalid("the account holder or the IBAN is not right");
        assertHolder(organizationId, accountHolderName);
        // Runs before the new account is stored, so that the new draft is not superseded along
        // with the others.
        for (const { id, status } of store.payoutDestinations.list(organizationId)) {
          const held = store.payoutDestinations.get(id);
          // The account that is paid stays until the new one is verified.
          if (held && status !== PayoutDestinationStatus.VERIFIED) held.status = PayoutDestinationStatus.SUPERSEDED;
        }
        // Only the country and the last four characters of the IBAN are kept. The revision decides
        // which account is the newest: the first gets 1, the one after revision 3 gets 4.
        const destination = create(PayoutDestinationSchema, {
          id: randomUUID(),
          organizationId,
          revision: (latest?.revision ?? 0) + 1,
          accountHolderName,
          bankCountry: iban.slice(0, 2),
          ibanLast4: iban.slice(-4),
          status: PayoutDestinationStatus.DRAFT,
          stateVersion: 1n,
        });
        store.values.set(repeatKey, destination.id);
        return { destination: store.payoutDestinations.put(destination.id, destination, organizationId) };
      },

      confirmPayoutDestination: (request, context) => {
        const organizationId = ownId(context, request.organizationId);
        const destination = store.payoutDestinations.get(request.destinationId);
        if (destination?.organizationId !== organizationId) throw notFound("bank account");
        assertVersion(request.expectedStateVersion, destination.stateVersion, "the bank account");
        if (!request.accountOwnershipConfirmed) throw invalid("confirm that the account is yours");
        // Only a draft moves on; confirming an account in another status leaves that status alone.
        if (destination.status === PayoutDestinationStatus.DRAFT) {
          destination.status = PayoutDestinationStatus.PENDING_REVIEW;
        }
        // Goes up with every confirmation, even when the status stays, so the next call has to
        // send the version returned here.
        destination.stateVersion += 1n;
        return { destination };
      },

      preparePayoutDestinationProofUpload: (request, context) => {
        const { proofId, filename, contentType, sizeBytes, checksumSha256 } = request;
        const organizationId = ownId(context, request.organizationId);
        const destination = store.payoutDestinations.get(request.destinationId);
        if (destination?.organizationId !== organizationId) throw notFound("bank account");
        assertUpload(contentType, sizeBytes);
        // Here the client chooses the id and the storage takes it over, unlike fleet papers, whose
        // id comes from the storage.
        const file = { id: proofId, fileName: filename, contentType, sizeBytes, checksumSha256 };
        const { uploadUrl, headers } = storage.prepareUpload(file);
        const proof = create(BankProofSchema, {
          id: proofId,
          organizationId,
          filename,
          contentType,
          status: ProofUploadStatus.UPLOAD_PENDING,
        });
        // An account holds one proof, so a new upload takes the place of the earlier one and
        // starts as UPLOAD_PENDING.
        destination.proof = proof;
        return { proof, uploadUrl, headers };
      },

      completePayoutDestinationProofUpload: ({ organizationId, proofId }, context) => {
        const proof = ownProof(context, organizationId, proofId);
        if (!storage.download(proofId)) throw notFound("upload");
        // A repeated call must not reset the time, from which settleReview counts the 3 seconds of
        // scanning and decide the 20 seconds of review.
        if (proof.status === ProofUploadStatus.UPLOAD_PENDING) {
          proof.status = ProofUploadStatus.SCAN_PENDING;
          store.values.set(`bank-proof/${proofId}`, clock.now().getTime());
        }
        return { proof };
      },

      getPayoutDestinationProofLink: ({ organizationId, proofId }, context) => {
        const download = storage.download(ownProof(context, organizationId, proofId).id);
        if (!download) throw notFound("file");
        return { url: download.url, expiresAt: timestampFromDate(download.expiresAt) };
      },
    },

    onboarding: {
      acceptPlatformTerms: ({ organizationId, termsVersion }, context) => {
        acceptTerms(backend, ownId(context, organizationId), termsVersion);
        return {};
      },
    },
  };
}
