/*
 * Changes the password from a form that checks its input before anything is sent. A refusal by the
 * platform comes back as an ordinary answer, while a request without an answer is thrown, because
 * its outcome is unknown. In that case a second request finds out whether the new password already
 * holds. Both ways of failing end in the same message and leave the dialog open with its input.
 */
import { type FormEvent, useId, useState } from "react";
import { authClient, changePassword } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { isUnanswered } from "#app/runtime/queries";
import { EditorDialog } from "#app/runtime/records";
import { isPasswordValid, passwordRequirementLabels } from "#sdk/auth";
import { useTranslations } from "#ui/environment";
import { FloatingLabelInput, PasswordInput, Switch } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";

/**
 * Applied to the current password alone; the new one is held to `isPasswordValid`.
 */
const MIN_PASSWORD_LENGTH = 8;

type PasswordChange = Parameters<typeof changePassword>[1];

/** A refusal is an answer. */
async function sendPassword(change: PasswordChange) {
  const answer = await changePassword(authClient, change);
  // The client reports failures in `error` rather than by throwing. Throwing just the unanswered
  // ones keeps "refused" apart from "unknown"; a refusal is returned and reaches `onSuccess`.
  if (answer.error && isUnanswered(answer.error)) throw answer.error;
  return answer;
}

export function ChangePasswordDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useTranslations("settingsPage.toast");
  const tDialog = useTranslations("settingsPage.passwordDialog");
  const tProfile = useTranslations("profile");
  const tAuth = useTranslations("auth");
  const tForm = useTranslations("expo");
  const tRules = useTranslations("PasswordRequirements");
  const switchId = useId();
  const [current, setCurrent] = useState("");
  const [next, setNext] = useState("");
  const [repeated, setRepeated] = useState("");
  const [signsOutOthers, setSignsOutOthers] = useState(false);
  const [isAttempted, setAttempted] = useState(false);
  const { mutate, isPending: isSaving } = useChange({
    send: sendPassword,
    // Only the platform can tell which password holds: the new one does if it may be replaced by itself.
    async ifUnanswered(change) {
      // Say the change from A to B got no answer. This asks to change B to B: if the first request
      // took effect, B is the current password and is accepted; if not, the current password is
      // still A and the request is refused. The spread keeps `revokeOtherSessions` as the user
      // chose it.
      const { data, error } = await sendPassword({ ...change, currentPassword: change.newPassword });
      // With the other devices, this one is signed out too: its new session was in the lost answer.
      const isSignedOut = change.revokeOtherSessions && error?.status === 401;
      // An accepted check, or the 401 explained above, becomes an answer without error, so that
      // `onSuccess` reports the change. Any other refusal gives `undefined`, since it does not
      // show that the change was made. A 401 without `revokeOtherSessions` falls under this too.
      return error && !isSignedOut ? undefined : { data, error: null };
    },
    onSuccess({ error }) {
      // Reaching this point means that an answer came, not that it was a yes, so a refusal has to
      // be sorted out before the success message.
      if (error) return fail(error);
      toast.success(t("passwordChanged"));
      onClose();
    },
    onError: fail,
  });

  function fail(error: unknown): void {
    console.error("Error changing password:", error);
    toast.error(t("passwordChangeFail"));
  }

  function submit(event: FormEvent): void {
    event.preventDefault();
    // Set before the checks return, so that the password field learns of the attempt even when
    // nothing is sent.
    setAttempted(true);
    // The list below the field says what is missing.
    if (isSaving || !isPasswordValid(next)) return;
    // Spares a request that could not succeed: a current password of 7 characters stops here with
    // a message, one of 8 goes on. The new password is checked first, so this message does not
    // appear while the new one still breaks the rules.
    if (current.length < MIN_PASSWORD_LENGTH) {
      toast.error(t("passwordLength"));
      return;
    }
    if (next !== repeated) {
      toast.error(t("passwordMismatch"));
      return;
    }
    // `ifUnanswered` receives this same object as `change`, so its check uses the passwords that
    // were sent, not what the fields hold by then.
    mutate({ currentPassword: current, newPassword: next, revokeOtherSessions: signsOutOthers });
  }

  return (
    <EditorDialog
      open={open}
      onClose={onClose}
      isChanged={Boolean(current || next || repeated)}
      isSaving={isSaving}
      className="max-w-110"
    >
      <DialogHeader>
        <DialogTitle>{tProfile("changePassword")}</DialogTitle>
        <DialogDescription>{tDialog("description")}</DialogDescription>
      </DialogHeader>
      <form noValidate onSubmit={submit} className="flex flex-col gap-4">
        <FloatingLabelInput
          size="md"
          type="password"
          autoComplete="current-password"
          label={tForm("currentPassword")}
          value={current}
          onChange={({ target }) => setCurrent(target.value)}
        />
        <PasswordInput
          size="md"
          label={tAuth("newPassword")}
          value={next}
          attempted={isAttempted}
          requirementsLabels={passwordRequirementLabels((key) => tRules(key))}
          showPasswordLabel={tAuth("showPassword")}
          hidePasswordLabel={tAuth("hidePassword")}
          onChange={({ target }) => setNext(target.value)}
        />
        <FloatingLabelInput
          size="md"
          type="password"
          autoComplete="new-password"
          label={tAuth("confirmPassword")}
          value={repeated}
          onChange={({ target }) => setRepeated(target.value)}
        />
        <div className="flex items-center justify-between gap-4 text-sm">
          <label htmlFor={switchId}>
            <span className="font-medium">{tForm("revokeSessions")}</span>
            <span className="block text-trovela-grey">{tDialog("otherDevicesHint")}</span>
          </label>
          <Switch id={switchId} checked={signsOutOthers} onCheckedChange={setSignsOutOthers} />
        </div>
        <DialogFooter>
          <Button type="submit" size="sm" disabled={isSaving}>
            {isSaving && <Spinner className="size-4" />}
            {tProfile("changePassword")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}
