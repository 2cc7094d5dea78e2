import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { promotionsTransport } from "#app/runtime";
import { ReferralService, ReferralUseStatus } from "#sdk/gen/referrals/v1/referrals_pb";
import { toast } from "#ui/toast";
import { clearPendingReferral, isSameReferral, type PendingReferral, readPendingReferral } from "./pending-referral";

export const DRIVER_REFERRAL_PROGRAM_KEY = "referral-default";
export const ORGANIZATION_REFERRAL_PROGRAM_KEY = "referral-org-first-payment";

/** Asking again with the same code would bring the same refusal. */
const FINAL_CODES: readonly Code[] = [
  Code.AlreadyExists,
  Code.InvalidArgument,
  Code.NotFound,
  Code.PermissionDenied,
  Code.ResourceExhausted,
  Code.FailedPrecondition,
];

export type ReferralRegistration =
  | { ok: true; status: "no-context"; applied: false }
  | { ok: true; status: "registered"; applied: true; programKey: string; code: string }
  | { ok: true; status: "rejected"; applied: false; programKey: string; code: string }
  | { ok: false; status: "incomplete" | "error"; error: unknown };

type ReferralUse = { status: ReferralUseStatus };
type SendReferral = (referral: { programKey: string; code: string }) => Promise<{ use?: ReferralUse | undefined }>;

const sendReferral: SendReferral = (referral) =>
  createClient(ReferralService, promotionsTransport).registerReferral(referral);

type RegistrationOptions = {
  /** Told to the user when the recommendation does not count. */
  failureMessage?: string;
  send?: SendReferral;
};

/**
 * Tells the platform who recommended it, once there is a workspace that can count. Never fails: whoever calls goes on, and
 * what could not be sent is tried again at the next occasion.
 */
export async function registerReferral({
  failureMessage,
  send = sendReferral,
}: RegistrationOptions = {}): Promise<ReferralRegistration> {
  const referral = readPendingReferral();
  if (!referral) return { ok: true, status: "no-context", applied: false };
  const { code } = referral;
  const programKey = referral.programKey ?? usualProgram(referral);

  // A newer recommendation may have come in meanwhile; it neither goes nor fails with this one.
  const finish = ({ isUsedUp, hasFailed }: { isUsedUp: boolean; hasFailed: boolean }) => {
    if (!isSameReferral(readPendingReferral(), referral)) return;
    if (isUsedUp) clearPendingReferral();
    if (hasFailed && failureMessage) toast.error(failureMessage, { id: "referral-apply-failed" });
  };

  try {
    const { use } = await send({ programKey, code });
    if (!use) {
      finish({ isUsedUp: false, hasFailed: true });
      const error = new Error("RegisterReferral succeeded without a referral use");
      return { ok: false, status: "incomplete", error };
    }
    const isRejected = use.status === ReferralUseStatus.REJECTED;
    finish({ isUsedUp: true, hasFailed: isRejected });
    return isRejected
      ? { ok: true, status: "rejected", applied: false, programKey, code }
      : { ok: true, status: "registered", applied: true, programKey, code };
  } catch (error) {
    finish({ isUsedUp: FINAL_CODES.includes(ConnectError.from(error).code), hasFailed: true });
    return { ok: false, status: "error", error };
  }
}

const usualProgram = ({ accountType }: PendingReferral) =>
  accountType === "driver" ? DRIVER_REFERRAL_PROGRAM_KEY : ORGANIZATION_REFERRAL_PROGRAM_KEY;
