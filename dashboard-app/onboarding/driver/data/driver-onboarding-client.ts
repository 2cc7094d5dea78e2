/*
 * Carries the onboarding requests to the platform and gives their failures one form. JSON requests
 * go through requestDashboardJson with a schema for the answer, while documents go through a
 * Connect client. Both hand what goes wrong to toOnboardingFailure, which keeps the original error
 * as the cause unless it is a workspace problem. onboardingFailureCode and onboardingFailureText
 * read that cause later to tell a refusal by the platform from any other failure.
 */
import { type Client, createClient } from "@connectrpc/connect";
import { z } from "zod";
import {
  DashboardApiError,
  paymentsTransport,
  readAuthSession,
  requestDashboardJson,
  toWorkspaceContextError,
} from "#app/runtime";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import { type ComplianceSlotType, driverDocumentMimeType } from "../rules/driver-documents";
import type { DriverOnboardingPatch, DriverOnboardingSubmission } from "../rules/driver-onboarding-draft";
import { driverOnboardingSessionSchema } from "../rules/driver-onboarding-session";
import { driverPayoutRequirementsSchema, driverPayoutSetupSchema } from "../rules/driver-payout-setup";

const ROOT = "/api/driver-onboarding";
export const MAX_DOCUMENT_MIB = 10;

/**
 * The platform wraps the session in a draft key; the transform takes it off, so callers get the
 * session itself.
 */
const sessionAnswer = z.object({ draft: driverOnboardingSessionSchema }).transform(({ draft }) => draft);
const statusAnswer = z.object({ status: z.string().nullish() });
const messageSchema = z.object({
  id: z.string(),
  author: z.enum(["fleet", "driver", "system"]),
  message: z.string(),
  createdAt: z.string(),
});

/** One of three failures: another workspace is needed, the platform's own words, or that it did not work. */
export function toOnboardingFailure(error: unknown, fallback: string): Error {
  // The workspace case has to come first, because the branches below would wrap it in a plain
  // Error.
  const context = toWorkspaceContextError(error);
  if (context) return context;
  if (error instanceof DashboardApiError) return new Error(error.message, { cause: error });
  return new Error(fallback, { cause: error });
}

/** What a screen says of a failure: why the platform refused, else a text in the user's language. */
export function onboardingFailureText(error: unknown, text: string): string {
  // An answer without a code is none of the platform's own words.
  return (onboardingFailureCode(error) && error instanceof Error && error.message) || text;
}

/** The platform's code for a refusal, which screens map to a text. */
export function onboardingFailureCode(error: unknown): string | undefined {
  // Only the cause is looked at, so the code is found on errors that went through
  // toOnboardingFailure; a bare DashboardApiError handed in here gives undefined unless its own
  // cause is another one.
  const { cause } = error instanceof Error ? error : { cause: undefined };
  return cause instanceof DashboardApiError ? cause.code : undefined;
}

/**
 * The request is already under way when it arrives here, so only its rejection is translated.
 */
async function asking<Answer>(fallback: string, request: Promise<Answer>): Promise<Answer> {
  try {
    return await request;
  } catch (error) {
    throw toOnboardingFailure(error, fallback);
  }
}

const post = <Answer>(path: string, body: object, responseSchema: { parse(value: unknown): Answer }) =>
  requestDashboardJson({ method: "POST", path: ROOT + path, body, responseSchema });

type JoinAction = { joinRequestId?: string | undefined };
/**
 * An absent or empty id leaves the key out altogether, so the body is then an empty object.
 */
const joinBody = ({ joinRequestId }: JoinAction) => (joinRequestId ? { joinRequestId } : {});

/**
 * Created at the first upload and kept for the later ones.
 */
let onboarding: Client<typeof OnboardingService> | undefined;

/** A driver's application on the platform. */
export const driverOnboardingClient = {
  // The signal is added only when there is one, so the request options never hold an explicit
  // undefined.
  getSession: (signal?: AbortSignal) =>
    asking(
      "Unable to load driver onboarding draft.",
      requestDashboardJson({ method: "GET", path: ROOT, responseSchema: sessionAnswer, ...(signal && { signal }) }),
    ),

  // Answers with the whole session in the same shape as getSession, so a caller can go on with it
  // without loading again.
  saveDraft: (patch: DriverOnboardingPatch) =>
    asking(
      "Unable to update driver onboarding draft.",
      requestDashboardJson({ method: "PATCH", path: ROOT, body: patch, responseSchema: sessionAnswer }),
    ),

  /** Hands the application in, or shows it to fleets. */
  submitDriverOnboardingDraft: (submission: DriverOnboardingSubmission) =>
    asking("Unable to submit driver onboarding draft.", post("/submit", submission, sessionAnswer)),

  getPayoutSetup: (organizationId: string, signal?: AbortSignal) =>
    asking(
      "Unable to load payout setup.",
      requestDashboardJson({
        method: "GET",
        path: `${ROOT}/payout?${new URLSearchParams({ organizationId })}`,
        responseSchema: z.object({ payoutSetup: driverPayoutSetupSchema }).transform(({ payoutSetup }) => payoutSetup),
        ...(signal && { signal }),
      }),
    ),

  savePayout: (payoutSetup: Record<string, unknown>) =>
    asking("Unable to save payout setup.", post("/payout", { payoutSetup }, sessionAnswer)),

  getPayoutRequirements: (signal?: AbortSignal) =>
    asking(
      "Unable to load payout requirements.",
      requestDashboardJson({
        method: "GET",
        path: `${ROOT}/payout-requirements`,
        responseSchema: driverPayoutRequirementsSchema,
        ...(signal && { signal }),
      }),
    ),

  // An answer without finalized counts as false, which handleConfirmJoinRequest tells as recorded
  // and not as confirmed.
  confirmJoinRequest: (action: JoinAction) =>
    asking(
      "Unable to confirm the join request.",
      post("/join-request/confirm", joinBody(action), statusAnswer.extend({ finalized: z.boolean().default(false) })),
    ),

  declineOffer: (action: JoinAction) =>
    asking("Unable to decline the offer.", post("/join-request/decline", joinBody(action), statusAnswer)),

  driveIndependently: (action: JoinAction) =>
    asking("", post("/join-request/drive-independently", joinBody(action), statusAnswer)),

  getEngagementMessages: (signal?: AbortSignal) =>
    asking(
      "Unable to load the messages.",
      requestDashboardJson({
        method: "GET",
        path: `${ROOT}/join-request/messages`,
        responseSchema: z.object({ messages: z.array(messageSchema) }).transform(({ messages }) => messages),
        ...(signal && { signal }),
      }),
    ),

  // The text is split off first, so that joinBody sees only the id and can leave it out.
  sendEngagementMessage: ({ message, ...action }: JoinAction & { message: string }) =>
    asking(
      "Unable to send the message.",
      post("/join-request/messages", { ...joinBody(action), message }, z.object({ message: messageSchema })),
    ),
};

/** Sends a driver's document whole, and gives the id under which the platform keeps it. */
export async function uploadDriverOnboardingDocument(type: ComplianceSlotType, file: File): Promise<string> {
  // The limit is 10 × 1,048,576 = 10,485,760 bytes: a file of exactly that size passes, one byte
  // more does not. This throws outside the try, so the error has no cause and
  // onboardingFailureText shows the caller's text for it.
  if (file.size === 0 || file.size > MAX_DOCUMENT_MIB * 1_048_576) {
    throw new Error("Document data does not match the accepted upload size");
  }
  try {
    const data = new Uint8Array(await file.arrayBuffer());
    const { data: session } = await readAuthSession();
    const driverId = session?.user.id;
    const organizationId = session?.session.activeOrganizationId;
    // Both ids come from the session at the moment of the upload. Without either of them nothing
    // is sent, and the catch below turns this error into the general upload failure.
    if (!driverId || !organizationId) throw new Error("A driver and a workspace are needed");
    onboarding ??= createClient(OnboardingService, paymentsTransport);
    // A file without a name is sent under its type, for example trade_license.jpg. The type found
    // by driverDocumentMimeType goes before the one the browser reports, which is used only when
    // the first is missing.
    const { documentId } = await onboarding.uploadOnboardingDocument({
      driverId,
      organizationId,
      documentType: type,
      filename: file.name || `${type}.jpg`,
      contentType: driverDocumentMimeType(file) ?? file.type,
      data,
    });
    return documentId;
  } catch (error) {
    throw toOnboardingFailure(error, "Failed to upload document");
  }
}
