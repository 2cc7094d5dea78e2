/*
 * Moves a new address or number through two steps: a code is sent, then that code is verified.
 * useSteps holds the state of this sequence, and its caller passes the whole result to
 * IdentifierDialog as steps. The dialog reads it for its button text, spinner and lock, and hands
 * each submit to onSubmit without sending anything itself. CodeField is the input for the code and
 * keeps no state of its own.
 */
import { type FormEvent, type ReactNode, useState } from "react";
import { EditorDialog } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import type { ChangeResult } from "../rules/auth-failure";

/** First the new address or number, then the code that was sent to it. */
export function useSteps() {
  const [isCodeSent, setCodeSent] = useState(false);
  const [busy, setBusy] = useState<"send" | "verify" | null>(null);
  const [error, setError] = useState("");

  /** Takes one step; tells whether it has worked. */
  async function run(step: "send" | "verify", request: () => Promise<ChangeResult>): Promise<boolean> {
    // A call during a running request sends nothing, keeps the present error and reports false,
    // just like a failed step.
    if (busy) return false;
    setBusy(step);
    setError("");
    const result = await request();
    setBusy(null);
    if (!result.ok) setError(result.error);
    // Success does not move on to the next step by itself; the caller does that with setCodeSent.
    return result.ok;
  }
  // Clears the error in both directions, so a message about the address does not stay under the
  // code field.
  const go = (next: boolean) => {
    setError("");
    setCodeSent(next);
  };
  return { isCodeSent, setCodeSent: go, busy, error, setError, run };
}

type IdentifierDialogProps = {
  open: boolean;
  onClose: () => void;
  title: string;
  /** A new address or number has been typed. */
  isChanged: boolean;
  steps: ReturnType<typeof useSteps>;
  /**
   * Counts only after the code was sent; before that, only a running request locks the button.
   */
  canVerify: boolean;
  onSubmit: () => void;
  children: ReactNode;
};

export function IdentifierDialog({
  open,
  onClose,
  title,
  isChanged,
  steps,
  canVerify,
  onSubmit,
  children,
}: IdentifierDialogProps) {
  const t = useTranslations("profile");
  const { busy, isCodeSent } = steps;

  function submit(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault();
    // A number is only written out in full when its field is left.
    const field = event.currentTarget.querySelector("input");
    field?.blur();
    // The focus goes straight back, so the user keeps his place if the step fails.
    field?.focus();
    onSubmit();
  }
  const label = isCodeSent
    ? t(busy === "verify" ? "verifying" : "verifyAndUpdate")
    : t(busy === "send" ? "sendingCode" : "sendCode");

  return (
    <EditorDialog open={open} onClose={onClose} isChanged={isChanged} isSaving={busy !== null} className="max-w-110">
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>{t("identifierDialogHint")}</DialogDescription>
      </DialogHeader>
      <form noValidate onSubmit={submit} className="flex flex-col gap-4">
        {children}
        <DialogFooter>
          <Button type="submit" size="sm" disabled={busy !== null || (isCodeSent && !canVerify)}>
            {busy && <Spinner className="size-4" />}
            {label}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}

type CodeFieldProps = { value: string; onChange: (code: string) => void; errorText: string };

/**
 * Drops everything but digits before the value reaches the caller, so "123 456" arrives as
 * "123456".
 */
export function CodeField({ value, onChange, errorText }: CodeFieldProps) {
  const t = useTranslations("profile");
  return (
    <StandardInput
      size="sm"
      inputMode="numeric"
      autoComplete="one-time-code"
      // It takes the place of the field that the focus was in.
      autoFocus
      maxLength={8}
      label={t("verificationCodeLabel")}
      value={value}
      errorText={errorText}
      onChange={({ target }) => onChange(target.value.replace(/\D/g, ""))}
    />
  );
}
