/*
 * Renders the drawer in which an organization sees its invoice recipients, adds one and removes
 * one. Adding takes two steps inside one form: an address is sent off for a code, and the returned
 * challenge switches the form to the code field. Confirming that code clears both fields and
 * brings the address step back. Removal runs beside this through a confirmation dialog. The list
 * comes from the recipients query, and the changes go through the mutations of the hook for the
 * same organization.
 */
import { Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useUnsavedChanges } from "#app/runtime/records";
import type { NotificationContactPoint } from "#sdk/gen/communications/v1/notifications_pb";
import { useTranslations } from "#ui/environment";
import { Button, Input, Spinner } from "#ui/foundation";
import {
  ConfirmDialog,
  Drawer,
  DrawerClose,
  DrawerPanel,
  DrawerPanelBody,
  DrawerPanelFooter,
  DrawerPanelHeader,
  nextFocusRef,
} from "#ui/overlays";
import { toast } from "#ui/toast";
import { useChangeInvoiceRecipients, useInvoiceRecipients } from "../data/use-invoice-recipients";

export type InvoiceRecipientsDrawerProps = {
  open: boolean;
  /**
   * Called from here with false alone; the drawer never asks its owner to open it.
   */
  onOpenChange: (isOpen: boolean) => void;
  organizationId: string;
  /** Where invoices go without a recipient. `null`: nowhere. Left out: the screen does not know. */
  fallbackAddress?: string | null;
};

/** To whom invoices go: each address proves itself with a code. */
export function InvoiceRecipientsDrawer({
  open,
  onOpenChange,
  organizationId,
  fallbackAddress,
}: InvoiceRecipientsDrawerProps) {
  // The panel below is mounted only while the drawer is open, so closing it drops a typed address,
  // a pending challenge and old errors. The description checks for null strictly: an undefined
  // fallback, where the screen does not know, keeps the ordinary text and claims nothing about
  // missing delivery.
  const t = useTranslations("settingsPage.invoiceDeliveryCard.recipients");
  const tCommon = useTranslations("common");
  return (
    <Drawer open={open} onOpenChange={(next) => next || onOpenChange(false)}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader
          title={t("title")}
          description={fallbackAddress === null ? t("descriptionNoFallback") : t("description")}
          closeLabel={tCommon("close")}
        />
        {open && <RecipientsPanel organizationId={organizationId} fallbackAddress={fallbackAddress} />}
      </DrawerPanel>
    </Drawer>
  );
}

/**
 * The fallback must be passed on explicitly here, even when it is undefined, so that the panel can
 * tell unknown from nowhere.
 */
type RecipientsPanelProps = {
  organizationId: string;
  fallbackAddress: string | null | undefined;
};

function RecipientsPanel({ organizationId, fallbackAddress }: RecipientsPanelProps) {
  const t = useTranslations("settingsPage.invoiceDeliveryCard.recipients");
  const tStatus = useTranslations("settingsPage.invoiceDeliveryCard.status");
  const recipients = useInvoiceRecipients(organizationId);
  const { requestCode, confirmCode, remove } = useChangeInvoiceRecipients(organizationId);
  // The recipient whose removal awaits confirmation; null keeps the dialog closed. The whole
  // record is kept because removal needs its id and source, while the dialog shows its masked
  // address.
  const [leaving, setLeaving] = useState<NotificationContactPoint | null>(null);
  // Decides which step the form is in: null shows the address field, a value shows the code field.
  // The masked address is kept for the text above the code field and for the later confirmation.
  const [challenge, setChallenge] = useState<{ challengeId: string; maskedAddress: string } | null>(null);
  const [email, setEmail] = useState("");
  const [code, setCode] = useState("");
  // The address stays in state during the code step, so the form still counts as changed until a
  // confirmation empties it. Blanks alone do not count.
  useUnsavedChanges(email.trim() !== "", requestCode.isPending || confirmCode.isPending);
  // Each attempt replaces the whole object, so at most one of the two fields shows an error at a
  // time.
  const [errors, setErrors] = useState<{ email?: string; code?: string }>({});
  const emailField = useRef<HTMLInputElement>(null);
  const codeField = useRef<HTMLInputElement>(null);

  const request = async () => {
    // The form is marked noValidate, so the browser does not stop a malformed address on submit.
    // Its verdict is read from the field instead, and blank input is caught separately because an
    // empty field that is not required counts as valid.
    if (!email.trim() || emailField.current?.validity.valid === false) {
      setErrors({ email: t("emailInvalid") });
      emailField.current?.focus();
      return;
    }
    // Removes the message of an earlier attempt before the new one starts, so that an old error
    // does not stand beside the spinner.
    setErrors({});
    try {
      const { challengeId, maskedAddress } = await requestCode.mutateAsync(email);
      // Switches the form to the code step. It happens only after the server has answered, since
      // the challenge id comes from that answer.
      setChallenge({ challengeId, maskedAddress });
      // Digits typed for an earlier challenge must not appear under the new one.
      setCode("");
      toast.success(t("codeSent"));
    } catch {
      // No challenge was set, so the form stays on the address step with the typed address intact
      // for another try.
      setErrors({ email: t("requestFailed") });
      toast.error(t("requestFailed"));
    }
  };
  const confirm = async () => {
    // Exactly six digits are asked for, so "12345" or "12a456" is refused here without a call to
    // the server. The check for a challenge also narrows the type for the spread below.
    if (!challenge || !/^\d{6}$/.test(code.trim())) {
      setErrors({ code: t("codeInvalid") });
      codeField.current?.focus();
      return;
    }
    setErrors({});
    try {
      // The spread hands over the masked address along with the challenge id. The server request
      // does not carry it; the hook compares it with the recipient list when an answer fails to
      // arrive.
      await confirmCode.mutateAsync({ ...challenge, code });
      setCode("");
      // Emptying the address ends the unsaved state and keeps the address field, which returns
      // with the next line, from taking the focus.
      setEmail("");
      setChallenge(null);
      toast.success(t("verified"));
    } catch {
      // The challenge is kept, so the payer can correct the code without asking for a new one.
      setErrors({ code: t("confirmFailed") });
      toast.error(t("confirmFailed"));
    }
  };

  return (
    <form
      noValidate
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the page. Enter and the
        // submit button share this path, and the challenge alone picks the action.
        event.preventDefault();
        if (challenge) confirm();
        else request();
      }}
    >
      <DrawerPanelBody className="flex flex-col gap-6">
        {hasFailedToLoad(recipients) && (
          <p role="alert" className="text-destructive text-sm">
            {tStatus("recipientsUnavailable")}
          </p>
        )}
        {recipients.data && recipients.data.length > 0 && (
          <ul ref={nextFocusRef} className="text-sm [&>*+*]:border-trovela-creme [&>*+*]:border-t">
            {recipients.data.map((recipient) => (
              <li key={recipient.id} className="flex items-center justify-between gap-3 py-2">
                <span className="min-w-0 truncate">{recipient.maskedAddress}</span>
                <Button
                  variant="ghost"
                  size="icon"
                  className="size-9"
                  aria-label={t("remove", { address: recipient.maskedAddress })}
                  onClick={() => setLeaving(recipient)}
                >
                  <Trash2 aria-hidden="true" />
                </Button>
              </li>
            ))}
          </ul>
        )}
        {recipients.data?.length === 0 && fallbackAddress && (
          <p className="text-sm text-trovela-grey">{t("fallback", { address: fallbackAddress })}</p>
        )}
        {challenge ? (
          <div className="flex flex-col gap-3">
            <p className="text-sm">{t("codeSentTo", { address: challenge.maskedAddress })}</p>
            <Input
              ref={codeField}
              autoFocus
              size="sm"
              label={t("code")}
              inputMode="numeric"
              autoComplete="one-time-code"
              containerClassName="max-w-40"
              value={code}
              errorText={errors.code}
              onChange={({ currentTarget }) => setCode(currentTarget.value)}
            />
            <div className="flex gap-2">
              <Button type="submit" size="chat" disabled={confirmCode.isPending}>
                {confirmCode.isPending && <Spinner className="size-4" />}
                {t("confirm")}
              </Button>
              <Button
                variant="ghost"
                size="chat"
                disabled={confirmCode.isPending}
                onClick={() => {
                  // Goes back to the address step but leaves the address in place, so a typing
                  // mistake can be corrected. As it is not empty, the field takes the focus when
                  // it appears.
                  setChallenge(null);
                  setErrors({});
                }}
              >
                {t("otherAddress")}
              </Button>
            </div>
          </div>
        ) : (
          <div className="flex flex-col items-start gap-3">
            <Input
              ref={emailField}
              autoFocus={email !== ""}
              type="email"
              size="sm"
              label={t("email")}
              containerClassName="w-full"
              value={email}
              errorText={errors.email}
              onChange={({ currentTarget }) => setEmail(currentTarget.value)}
            />
            <Button type="submit" variant="outline" size="chat" disabled={requestCode.isPending}>
              {requestCode.isPending && <Spinner className="size-4" />}
              {t("requestCode")}
            </Button>
          </div>
        )}
      </DrawerPanelBody>
      <DrawerPanelFooter>
        <DrawerClose render={<Button variant="secondary" size="sm" />}>{t("done")}</DrawerClose>
      </DrawerPanelFooter>
      <ConfirmDialog
        open={leaving !== null}
        title={t("removeTitle")}
        description={t("removeText", { address: leaving?.maskedAddress ?? "" })}
        cancelLabel={t("cancel")}
        confirmLabel={t("removeConfirm")}
        onConfirm={() => {
          // The dialog closes at once without waiting for the server. A failure therefore shows up
          // as a toast, and the list itself is refreshed by the hook after a success.
          if (leaving) remove.mutate(leaving, { onError: () => toast.error(t("removeFailed")) });
          setLeaving(null);
        }}
        onClose={() => setLeaving(null)}
      />
    </form>
  );
}
