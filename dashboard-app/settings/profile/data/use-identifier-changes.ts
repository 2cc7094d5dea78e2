import {
  authClient,
  invalidateDashboardAuthSession,
  phoneOtpErrorMessageKey,
  useDashboardPlatform,
} from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { authFailureText, type ChangeResult } from "../rules/auth-failure";
import { type PhoneOtpChannel, phoneOtpChannelHeaders } from "../rules/phone-otp-delivery";

type Answer = { error: unknown };

/** Changes the address and the number a user signs in with. Both have to be proved with a code first. */
export function useIdentifierChanges(user: { email?: string | null } | undefined) {
  const t = useTranslations("profile");
  const tToast = useTranslations("settingsPage.toast");
  const tAuth = useTranslations("auth");
  const { surface } = useDashboardPlatform();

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

  async function confirm(request: () => Promise<Answer>): Promise<ChangeResult> {
    const result = await ask(request, t("verificationFailed"));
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
      return ask(() => authClient.emailOtp.requestEmailChange({ newEmail }), tToast("emailUpdateFail"));
    },
    verifyEmailChange: (newEmail: string, otp: string) =>
      confirm(() => authClient.emailOtp.changeEmail({ newEmail: newEmail.trim(), otp })),
    requestPhoneChange: (phoneNumber: string, channel: PhoneOtpChannel) =>
      ask(
        () => authClient.phoneNumber.sendOtp({ phoneNumber, fetchOptions: phoneOtpChannelHeaders(channel) }),
        tToast("unexpectedError"),
      ),
    verifyPhoneChange: (phoneNumber: string, code: string) =>
      confirm(() =>
        // The desktop's host says itself that the number is the user's new one.
        authClient.phoneNumber.verify({ phoneNumber, code, ...(surface !== "desktop" && { updatePhoneNumber: true }) }),
      ),
  };
}

export type IdentifierChanges = ReturnType<typeof useIdentifierChanges>;
