import { type FormEvent, useId, useState } from "react";
import { authClient, changePassword } from "#app/runtime";
import { EditorDialog } from "#app/runtime/records";
import { isPasswordValid, passwordRequirementLabels } from "#sdk/auth";
import { useTranslations } from "#ui/environment";
import { FloatingLabelInput, PasswordInput, Switch } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";

const MIN_PASSWORD_LENGTH = 8;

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
  const [isSaving, setSaving] = useState(false);

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    setAttempted(true);
    // The list below the field says what is missing.
    if (isSaving || !isPasswordValid(next)) return;
    if (current.length < MIN_PASSWORD_LENGTH) {
      toast.error(t("passwordLength"));
      return;
    }
    if (next !== repeated) {
      toast.error(t("passwordMismatch"));
      return;
    }
    setSaving(true);
    const { error } = await changePassword(authClient, {
      currentPassword: current,
      newPassword: next,
      revokeOtherSessions: signsOutOthers,
    });
    setSaving(false);
    if (error) {
      console.error("Error changing password:", error);
      toast.error(t("passwordChangeFail"));
      return;
    }
    toast.success(t("passwordChanged"));
    onClose();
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
