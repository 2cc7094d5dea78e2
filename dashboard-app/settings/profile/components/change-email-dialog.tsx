/*
 * Changes the sign-in e-mail in two steps within one dialog: a code is requested for the typed
 * address, then checked. `useSteps` holds the current step, the running action and the error, and
 * the form's submit runs `send` or `verify` accordingly. A successful check closes the dialog.
 */
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { Button, StandardInput } from "#ui/foundation";
import type { IdentifierChanges } from "../data/use-identifier-changes";
import { useResendWait } from "../data/use-resend-wait";
import { CodeField, IdentifierDialog, useSteps } from "./identifier-dialog";

type ChangeEmailDialogProps = Pick<IdentifierChanges, "requestEmailChange" | "verifyEmailChange"> & {
  open: boolean;
  onClose: () => void;
};

export function ChangeEmailDialog({ open, onClose, requestEmailChange, verifyEmailChange }: ChangeEmailDialogProps) {
  const t = useTranslations("profile");
  const [email, setEmail] = useState("");
  const [code, setCode] = useState("");
  const wait = useResendWait();
  const steps = useSteps();

  async function send(): Promise<void> {
    // When `run` reports no success, neither the step nor the wait changes: a failed first request
    // stays at the address field, and a failed resend starts no new wait.
    if (!(await steps.run("send", () => requestEmailChange(email)))) return;
    steps.setCodeSent(true);
    wait.begin();
  }
  async function verify(): Promise<void> {
    // The address field is not drawn during this step, so `email` is still the value the code was
    // requested for.
    if (await steps.run("verify", () => verifyEmailChange(email, code))) onClose();
  }

  return (
    <IdentifierDialog
      open={open}
      onClose={onClose}
      title={t("changeLoginEmailTitle")}
      isChanged={email.trim() !== ""}
      steps={steps}
      canVerify={code !== ""}
      onSubmit={steps.isCodeSent ? verify : send}
    >
      {steps.isCodeSent ? (
        <>
          <p className="text-sm">{t("codeSentTo", { value: email.trim() })}</p>
          <CodeField value={code} onChange={setCode} errorText={steps.error} />
          <div className="flex flex-wrap gap-2">
            <Button variant="outline" size="chat" disabled={steps.busy !== null || wait.seconds > 0} onClick={send}>
              {wait.seconds > 0 ? t("resendIn", { seconds: wait.seconds }) : t("resendCode")}
            </Button>
            <Button
              variant="ghost"
              size="chat"
              disabled={steps.busy !== null}
              onClick={() => {
                // A code belongs to the address it was requested for, so it goes when that address
                // is edited. The address itself stays, ready to be corrected.
                setCode("");
                steps.setCodeSent(false);
              }}
            >
              {t("editEmail")}
            </Button>
          </div>
        </>
      ) : (
        <StandardInput
          size="sm"
          type="email"
          autoComplete="email"
          label={t("newEmailLabel")}
          value={email}
          errorText={steps.error}
          onChange={({ target }) => setEmail(target.value)}
        />
      )}
    </IdentifierDialog>
  );
}
