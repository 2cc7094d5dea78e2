/*
 * Proves that the invited address belongs to the signed-in user and then accepts the invitation. A
 * code goes out on request, the typed code is checked by the auth client, and a right one leads
 * straight on to acceptance.accept(), whose reported success makes the page replace this form.
 * Somebody who has verified in another way can have the session read anew instead. The three
 * actions share one busy flag, so that one of them has to end before the next begins.
 */
import { useEffect, useId, useState } from "react";
import { authClient } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { Button, Input, Label, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import type { AcceptancePlatform, InvitationAcceptance } from "../data/invitation-acceptance";
import { InvitationError, type InvitationProblem, invitationProblem } from "../rules/invitation-problem";
import { useProblemText } from "./use-problem-text";

/**
 * The input drops everything but digits and then cuts: a pasted "12 34-5678" becomes "123456".
 * verify() refuses anything shorter.
 */
const CODE_LENGTH = 6;
const RESEND_AFTER_SECONDS = 60;

type EmailVerificationFormProps = {
  platform: AcceptancePlatform;
  acceptance: InvitationAcceptance;
  /** The check itself has failed. */
  onFailed: (problem: InvitationProblem) => void;
};

/** Makes sure that the invited address is the user's own, by a code that is sent to it. */
export function EmailVerificationForm({ platform, acceptance, onFailed }: EmailVerificationFormProps) {
  const t = useTranslations("acceptInvitationPage.requiresVerification");
  const problemText = useProblemText();
  const id = useId();
  const [code, setCode] = useState("");
  const [message, setMessage] = useState<string | null>(null);
  // Names the running action, since the buttons choose their wording by it; null means that none
  // is running.
  const [busy, setBusy] = useState<"verify" | "send" | "check" | null>(null);
  const [cooldown, setCooldown] = useState(0);
  useEffect(() => {
    if (cooldown === 0) return;
    // One timeout per second: each new value runs the effect again, from 60 over 59 down to 0,
    // where it stops. The cleanup drops the pending one on unmount.
    const timer = setTimeout(() => setCooldown(cooldown - 1), 1000);
    return () => clearTimeout(timer);
  }, [cooldown]);

  // Asked for at each use and not kept, so sending and checking both go by the user of that
  // moment. Nobody signed in, or a blank address, ends as the generic problem.
  async function readEmail(): Promise<string> {
    const email = (await platform.readUser())?.email?.trim();
    if (!email) throw new InvitationError({ key: "generic" });
    return email;
  }

  const verification = useChange({
    async send(code: { email: string; otp: string }) {
      const { error } = await authClient.emailOtp.verifyEmail(code);
      // invitationProblem() hands the problem of an InvitationError back unchanged, so these words
      // reach the user as they are, without being matched against the known codes.
      if (error) throw new InvitationError({ text: error.message || t("invalidCode") });
    },
    // The code may have been taken although no answer came. The fresh session tells: null if the
    // address is verified by now, undefined if it is not.
    ifUnanswered: async () => ((await platform.readUser({ fresh: true }))?.emailVerified ? null : undefined),
  });

  const { mutateAsync: sendCode } = useChange({
    async send(email: string) {
      const { error } = await authClient.emailOtp.sendVerificationOtp({ email, type: "email-verification" });
      if (error) throw error;
    },
    ifUnanswered: "again",
  });

  async function verify(): Promise<void> {
    if (code.length !== CODE_LENGTH || busy) return;
    setBusy("verify");
    try {
      // Verification has to come first. A failure of either step ends in the message below the
      // buttons, and the form stays open.
      await verification.mutateAsync({ email: await readEmail(), otp: code });
      await acceptance.accept();
    } catch (error) {
      console.error("[Invitation] Failed to verify email OTP", error);
      setMessage(problemText(invitationProblem(error)));
    } finally {
      setBusy(null);
    }
  }

  async function resend(): Promise<void> {
    if (busy || cooldown > 0) return;
    setBusy("send");
    try {
      const email = await readEmail();
      await sendCode(email);
      // The wait begins only after a successful send; a failed one can be repeated at once.
      setCooldown(RESEND_AFTER_SECONDS);
      setMessage(null);
      toast.success(t("emailSent", { email }));
    } catch (error) {
      console.error("[Invitation] Failed to resend verification email", error);
      setMessage(problemText(invitationProblem(error)));
      setCooldown(0);
    } finally {
      setBusy(null);
    }
  }

  async function check(): Promise<void> {
    if (busy) return;
    setBusy("check");
    try {
      // A cached session could still call the address unverified after it was confirmed elsewhere,
      // hence the fresh read.
      const user = await platform.readUser({ fresh: true });
      if (user?.emailVerified) await acceptance.accept();
      else setMessage(t("stillNotVerified"));
    } catch (error) {
      console.error("[Invitation] Failed to check verification and retry", error);
      // Unlike the other two actions, a failure here leaves the form: the page goes to its error
      // step, where a retry starts over.
      onFailed(invitationProblem(error));
    } finally {
      setBusy(null);
    }
  }

  return (
    <form
      className="flex w-full max-w-80 flex-col gap-3 text-start"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page again.
        event.preventDefault();
        verify();
      }}
    >
      <div className="flex flex-col gap-1.5">
        <Label htmlFor="email-otp">{t("codeLabel")}</Label>
        <Input
          id="email-otp"
          inputMode="numeric"
          autoComplete="one-time-code"
          placeholder="12345"
          value={code}
          disabled={busy === "verify"}
          aria-describedby={message ? id : undefined}
          onChange={({ target }) => setCode(target.value.replace(/\D/g, "").slice(0, CODE_LENGTH))}
          className="h-11 text-base tabular-nums"
        />
      </div>
      <Button type="submit" size="sm" disabled={code.length !== CODE_LENGTH || busy !== null}>
        {busy === "verify" && <Spinner />}
        {t(busy === "verify" ? "verifying" : "verifyCode")}
      </Button>
      <Button type="button" variant="outline" size="sm" disabled={busy !== null || cooldown > 0} onClick={resend}>
        {t(busy === "send" ? "sending" : "resendEmail")}
        {cooldown > 0 && <span className="tabular-nums">({cooldown})</span>}
      </Button>
      <Button type="button" variant="ghost" size="sm" disabled={busy !== null} onClick={check}>
        {t(busy === "check" ? "checking" : "checkStatus")}
      </Button>
      {message && (
        <p id={id} role="alert" className="text-center text-destructive text-sm">
          {message}
        </p>
      )}
    </form>
  );
}
