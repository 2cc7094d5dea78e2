import { Check, X } from "lucide-react";
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import type { SupportChatContact } from "./support-storage";

type SupportContactCaptureProps = {
  onSave: (contact: SupportChatContact) => Promise<unknown>;
  onDismiss: () => void;
};

/** Asks somebody without a known address where an answer reaches him. */
export function SupportContactCapture({ onSave, onDismiss }: SupportContactCaptureProps) {
  const t = useTranslations("supportChat");
  const [name, setName] = useState("");
  const [email, setEmail] = useState("");
  const [isSaving, setSaving] = useState(false);
  const [hasFailed, setFailed] = useState(false);
  const [savedEmail, setSavedEmail] = useState("");

  async function save(): Promise<void> {
    const address = email.trim();
    if (!address || isSaving) return;
    setSaving(true);
    setFailed(false);
    try {
      await onSave({ name: name.trim(), email: address });
      setSavedEmail(address);
    } catch {
      setFailed(true);
    } finally {
      setSaving(false);
    }
  }

  return (
    <section aria-label={t("contactCaptureTitle")} className="relative my-3 rounded-xl border bg-white p-4 text-sm">
      <button
        type="button"
        aria-label={t("contactCaptureDismiss")}
        onClick={onDismiss}
        className="absolute end-2 top-2 rounded p-1.5 outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <X aria-hidden="true" className="size-4" />
      </button>
      {savedEmail ? (
        <p role="status" className="flex items-center gap-2 pe-8">
          <Check aria-hidden="true" className="size-4 text-green-text" />
          {t("contactCaptureSaved", { email: savedEmail })}
        </p>
      ) : (
        <form
          className="flex flex-col gap-3"
          onSubmit={(event) => {
            event.preventDefault();
            save();
          }}
        >
          <p className="pe-8">{t("contactCaptureHint")}</p>
          <StandardInput
            size="sm"
            label={t("contactCaptureNameLabel")}
            autoComplete="name"
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
          <StandardInput
            size="sm"
            type="email"
            required
            label={t("contactCaptureEmailLabel")}
            autoComplete="email"
            value={email}
            onChange={({ target }) => setEmail(target.value)}
          />
          <Button type="submit" size="chat" className="h-10" disabled={isSaving || !email.trim()}>
            {isSaving && <Spinner className="size-4" />}
            {t("contactCaptureSubmit")}
          </Button>
          {hasFailed && (
            <p aria-live="polite" className="text-destructive">
              {t("contactCaptureSaveError")}
            </p>
          )}
        </form>
      )}
    </section>
  );
}
