/*
 * Carries the calls by which a fleet applies for the marketplace, and turns the answers into the
 * records of the rules folder. The calls share one Connect client, made on first use. Those that
 * go through mapped report an aborted request as VersionConflictError, so that screens can tell a
 * stale version from other failures. An answer that lacks its main message is thrown as an error
 * instead of being passed on empty.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { type Client, Code, ConnectError, createClient } from "@connectrpc/connect";
import { paymentsTransport, platformDate, sha256Hex, uploadToPresignedUrl } from "#app/runtime";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import { type FleetMarketplaceReadiness, toFleetMarketplaceReadiness } from "../rules/readiness-record";
import {
  type FleetVerificationCase,
  toFleetVerificationCase,
  toVerificationDocument,
  VERIFICATION_FILE_TYPES,
  type VerificationDocument,
} from "../rules/verification-case";

/**
 * After these 12 seconds Connect ends the call with a deadline error, which mapped passes on as it
 * is. The check may have been started all the same.
 */
const VAT_RETRY_TIMEOUT_MS = 12_000;
const SUBMIT_TIMEOUT_MS = 20_000;
const DAY_MS = 86_400_000;

export type ReadinessPaymentsClient = Client<typeof OnboardingService>;

let sharedClient: ReadinessPaymentsClient | undefined;

/** The one client through which a fleet applies for the marketplace. */
export function readinessPaymentsClient(): ReadinessPaymentsClient {
  // Made on the first call and not on import, then kept for as long as the module lives.
  sharedClient ??= createClient(OnboardingService, paymentsTransport);
  return sharedClient;
}

/** The review of the fleet has moved on since the screen last saw it. */
export class VersionConflictError extends Error {
  override readonly name = "VersionConflictError";
  constructor(options?: ErrorOptions) {
    // The options carry the ConnectError as cause, so the original failure stays readable behind
    // the fixed message.
    super("verification case version conflict", options);
  }
}

/** The platform takes no papers of this kind of file. */
export class DocumentTypeError extends Error {
  override readonly name = "DocumentTypeError";
}

/**
 * Takes a request that is already running and changes only how its failure looks; a result passes
 * through untouched.
 */
async function mapped<Result>(request: Promise<Result>): Promise<Result> {
  try {
    // The await has to stay inside the try: a bare return of the promise would let its rejection
    // get past the catch.
    return await request;
  } catch (error) {
    if (error instanceof ConnectError && error.code === Code.Aborted) throw new VersionConflictError({ cause: error });
    // Errors keep their class here, so callers can still look at a ConnectError's code. Only
    // thrown values that are no Error get wrapped.
    throw error instanceof Error ? error : new Error("marketplace readiness request failed", { cause: error });
  }
}

/**
 * Stops at undefined alone, which is how a message field that was not sent reads. Values such as 0
 * or an empty text pass.
 */
function present<Value>(value: Value | undefined, message: string): Value {
  if (value === undefined) throw new Error(message);
  return value;
}

export async function fetchFleetMarketplaceReadiness(
  organizationId: string | null,
  signal?: AbortSignal,
): Promise<FleetMarketplaceReadiness> {
  // A text field of the request holds no null, so a missing id goes out as an empty text.
  const request = { organizationId: organizationId ?? "" };
  const { readiness } = await readinessPaymentsClient().getFleetMarketplaceReadiness(request, { signal });
  return toFleetMarketplaceReadiness(present(readiness, "Failed to load marketplace readiness"));
}

/** The review of the workspace that is open. */
export async function fetchFleetVerificationCase(signal?: AbortSignal): Promise<FleetVerificationCase> {
  const { verificationCase } = await mapped(readinessPaymentsClient().getFleetVerificationCase({}, { signal }));
  return toFleetVerificationCase(present(verificationCase, "Failed to load verification case"));
}

/** Has the VAT ID checked once more. */
export async function requestFleetVatValidationRetry(caseVersion: number): Promise<FleetVerificationCase> {
  // The version is a plain number in our records but a 64-bit integer on the wire. Sending the one
  // the screen holds lets the platform refuse a change made on an older state.
  const request = { expectedCaseVersion: BigInt(caseVersion) };
  const options = { timeoutMs: VAT_RETRY_TIMEOUT_MS };
  const { verificationCase } = await mapped(readinessPaymentsClient().retryFleetVatValidation(request, options));
  return toFleetVerificationCase(present(verificationCase, "Failed to load verification case"));
}

/** Hands in a paper for the review. Its scan goes on after the answer. */
export async function uploadVerificationDocument(
  file: File,
  documentType: string,
  validUntil?: string | null,
): Promise<VerificationDocument> {
  // Refused before anything is hashed or sent, so a wrong type leaves no half-made document
  // behind.
  if (!VERIFICATION_FILE_TYPES.includes(file.type)) throw new DocumentTypeError("Document must be PDF, JPEG, or PNG");
  const checksumSha256 = await sha256Hex(file);
  const client = readinessPaymentsClient();
  // Three steps that must keep their order: prepare announces the checksum and size and gives back
  // the address, headers and id; the bytes then go to that address; completion names the id. The
  // checksum is needed first, which is why the whole file is hashed before the first call.
  const { uploadUrl, headers, documentId } = await mapped(
    client.prepareFleetVerificationDocumentUpload({
      documentType,
      filename: file.name,
      contentType: file.type,
      sizeBytes: BigInt(file.size),
      checksumSha256,
      validUntil: validUntil ?? "",
    }),
  );
  // An upload that is not ok ends here, so the document is not reported as complete.
  const { ok } = await uploadToPresignedUrl({ url: uploadUrl, headers, body: file });
  if (!ok) throw new Error("Document upload failed");
  const { document } = await mapped(client.completeFleetVerificationDocumentUpload({ documentId }));
  return toVerificationDocument(present(document, "Failed to verify upload"));
}

/** Takes over a paper that the fleet keeps with one of its vehicles. */
export async function copyVehicleDocumentToVerification(
  organizationId: string,
  fleetVehicleDocumentId: string,
  validUntil?: string | null,
): Promise<VerificationDocument> {
  const request = { organizationId, fleetVehicleDocumentId, validUntil: validUntil ?? "" };
  const { document } = await mapped(readinessPaymentsClient().copyFleetVehicleDocumentToVerification(request));
  return toVerificationDocument(present(document, "Failed to copy the vehicle document"));
}

/** Begins the application, and makes sure that it is this workspace's. */
export async function startFleetPlatformAccessConfirmed(
  client: Pick<ReadinessPaymentsClient, "startFleetPlatformAccess">,
  organizationId: string,
): Promise<void> {
  const started = await client.startFleetPlatformAccess({ organizationId });
  // An answer without an error is not enough: it must name the same workspace and carry a start
  // time, or the caller gets an error.
  if (started.organizationId === organizationId && started.startedAt) return;
  throw new Error("Platform access start was not confirmed for this workspace");
}

export async function submitFleetPlatformAccessApplication(
  acceptTerms: boolean,
  termsVersion: string,
): Promise<FleetMarketplaceReadiness> {
  const options = { timeoutMs: SUBMIT_TIMEOUT_MS };
  const { readiness } = await mapped(
    readinessPaymentsClient().submitFleetPlatformAccess({ acceptTerms, termsVersion }, options),
  );
  return toFleetMarketplaceReadiness(present(readiness, "Failed to load marketplace readiness"));
}

/** Reminds the owner of a step that only the owner can take. */
export async function remindOwnerAboutPlatformAccess(
  step: string,
  now = platformDate(),
): Promise<{ remindedAt: Date; nextAllowedAt: Date }> {
  const answer = await readinessPaymentsClient().remindFleetOwnerAboutPlatformAccess({ step });
  const remindedAt = answer.remindedAt ? timestampDate(answer.remindedAt) : now;
  // Without a time from the platform, the next reminder is due 24 hours after remindedAt, not
  // after now. Reminded on 1 May at 10:00, the owner may be reminded again on 2 May at 10:00.
  const nextAllowedAt = answer.nextAllowedAt
    ? timestampDate(answer.nextAllowedAt)
    : new Date(remindedAt.getTime() + DAY_MS);
  return { remindedAt, nextAllowedAt };
}
