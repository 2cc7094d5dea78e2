/*
 * Shows a small form for a name and an email address, and puts a confirmation in its place once
 * the address is saved. The form itself holds just the two inputs. The mutation comes from the
 * caller, and its state chooses between form, spinner, error text and confirmation. Closing is
 * left to the caller too, so the confirmation stays until the card is taken away from outside.
 */
import type { UseMutationResult } from "@tanstack/react-query";
import { Check, X } from "lucide-react";
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { Button, Spinner, StandardInput } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import type { SupportChatContact } from "./support-storage";

type SupportContactCaptureProps = {
  /**
   * Its variables are the contact last submitted. The confirmation reads the address from there
   * and not from the input.
   */
  saving: UseMutationResult<unknown, Error, SupportChatContact>;
  onDismiss: () => void;
};

/** Asks somebody without a known address where an answer reaches him. */
export function SupportContactCapture({ saving, onDismiss }: SupportContactCaptureProps) {
  const t = useTranslations("supportChat");
  const [name, setName] = useState("");
  const [email, setEmail] = useState("");

  return (
    <section
      ref={nextFocusRef}
      aria-label={t("contactCaptureTitle")}
      className="relative my-3 rounded-xl border bg-white p-4 text-sm"
    >
      <button
        type="button"
        aria-label={t("contactCaptureDismiss")}
        onClick={onDismiss}
        className="absolute end-2 top-2 rounded p-1.5 outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <X aria-hidden="true" className="size-4" />
      </button>
      {saving.isSuccess ? (
        <p role="status" className="flex items-center gap-2 pe-8">
          <Check aria-hidden="true" className="size-4 text-green-text" />
          {t("contactCaptureSaved", { email: saving.variables.email })}
        </p>
      ) : (
        <form
          className="flex flex-col gap-3"
          onSubmit={(event) => {
            // Without this the browser would submit the form itself and load the page anew.
            event.preventDefault();
            // Spaces alone count as no address, and nothing is sent then.
            const address = email.trim();
            // The name may stay empty, the address may not. A name typed as " Jana " is sent as
            // "Jana".
            if (address) saving.mutate({ name: name.trim(), email: address });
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
          <Button type="submit" size="chat" className="h-10" disabled={saving.isPending || !email.trim()}>
            {saving.isPending && <Spinner className="size-4" />}
            {t("contactCaptureSubmit")}
          </Button>
          {saving.isError && (
            <p aria-live="polite" className="text-destructive">
              {t("contactCaptureSaveError")}
            </p>
          )}
        </form>
      )}
    </section>
  );
}
