/*
 * Changes the email address or phone number of a user in two steps: a request sends a code to the
 * new value, and a verification proves it. Both steps run through ask, which turns returned and
 * thrown errors alike into a ChangeResult with text for the form, so callers need no catch of
 * their own. The verifications share confirm, which also invalidates the cached session after a
 * success.
 */
import {
  authClient,
  invalidateDashboardAuthSession,
  phoneOtpErrorMessageKey,
  readAuthSession,
  useDashboardPlatform,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { isUnanswered } from "#app/runtime/queries";
import { useTranslations } from "#ui/environment";
import { authFailureText, type ChangeResult } from "../rules/auth-failure";
import { type PhoneOtpChannel, phoneOtpChannelHeaders } from "../rules/phone-otp-delivery";

type Answer = { error: unknown };
type ProvenIdentifier = { field: "email" | "phoneNumber"; value: string; code: string };

/** Changes the address and the number a user signs in with. Both have to be proved with a code first. */
export function useIdentifierChanges(user: { email?: string | null } | undefined) {
  const t = useTranslations("profile");
  const tToast = useTranslations("settingsPage.toast");
  const tAuth = useTranslations("auth");
  const { surface } = useDashboardPlatform();

  // A returned error is worded by the phone code's own message if there is one, then by what the
  // service says, then by the failure text. A thrown one is logged and gets the failure text only.
  async function ask(request: () => Promise<Answer>, failure: string): Promise<ChangeResult> {
    try {
      const { error } = await request();
      if (!error) return { ok: true };
      const phoneKey = phoneOtpErrorMessageKey(error);
      return { ok: false, error: phoneKey ? tAuth(phoneKey) : authFailureText(error, failure) };
    } catch (error) {
      console.error("Error changing a sign-in identifier:", error);
      return { ok: false, error: failure };
    }
  }

  const { mutateAsync: sendCode } = useChange({
    // A channel marks the value as a phone number; without one it is taken as an email address.
    // The error stays inside the answer, where ask looks for it.
    send: ({ value, channel }: { value: string; channel?: PhoneOtpChannel }): Promise<Answer> =>
      channel
        ? authClient.phoneNumber.sendOtp({ phoneNumber: value, fetchOptions: phoneOtpChannelHeaders(channel) })
        : authClient.emailOtp.requestEmailChange({ newEmail: value }),
    ifUnanswered: "again",
  });
  const { mutateAsync: prove } = useChange({
    async send({ field, value, code }: ProvenIdentifier): Promise<Answer> {
      const answer = await (field === "email"
        ? authClient.emailOtp.changeEmail({ newEmail: value, otp: code })
        : authClient.phoneNumber.verify({
            phoneNumber: value,
            code,
            // The desktop's host says itself that the number is the user's new one.
            ...(surface !== "desktop" && { updatePhoneNumber: true }),
          }));
      // A refusal is an answer.
      if (answer.error && isUnanswered(answer.error)) throw answer.error;
      // May still carry an error, such as a wrong code, which ask then puts into words.
      return answer;
    },
    // A code works once.
    async ifUnanswered({ field, value }) {
      // Sending the used code again could not show whether the first try worked, so the session is
      // asked whether it holds the new value already.
      const { data, error } = await readAuthSession();
      if (error) throw error;
      return data?.user[field]?.toLowerCase() === value.toLowerCase() ? { error: null } : undefined;
    },
  });

  async function confirm(identifier: ProvenIdentifier): Promise<ChangeResult> {
    const result = await ask(() => prove(identifier), t("verificationFailed"));
    // The cached session still has the old identifier after a change; a refused code leaves it
    // valid.
    if (result.ok) invalidateDashboardAuthSession("session");
    return result;
  }

  return {
    async requestEmailChange(typed: string): Promise<ChangeResult> {
      if (!user) return { ok: false, error: tToast("notSignedIn") };
      const newEmail = typed.trim();
      if (!newEmail) return { ok: false, error: t("emailRequired") };
      if (newEmail.toLowerCase() === user.email?.trim().toLowerCase()) {
        return { ok: false, error: tToast("emailUnchanged") };
      }
      return ask(() => sendCode({ value: newEmail }), tToast("emailUpdateFail"));
    },
    // Trimmed as in requestEmailChange, so that the code is checked against the address it was
    // sent to.
    verifyEmailChange: (newEmail: string, code: string) => confirm({ field: "email", value: newEmail.trim(), code }),
    requestPhoneChange: (phoneNumber: string, channel: PhoneOtpChannel) =>
      ask(() => sendCode({ value: phoneNumber, channel }), tToast("unexpectedError")),
    verifyPhoneChange: (value: string, code: string) => confirm({ field: "phoneNumber", value, code }),
  };
}

export type IdentifierChanges = ReturnType<typeof useIdentifierChanges>;
