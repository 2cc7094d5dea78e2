/*
 * Asks for an email address and an optional message and sends them as an invitation to a customer.
 * The two fields live in local state; submitting trims them and hands them to `useChange`, which
 * sends the invitation and can look it up among the customer links if no answer arrives. On
 * success the new link goes to the parent before the dialog closes, while a refusal leaves the
 * dialog open with what was typed.
 */
import { useState } from "react";
import { isValidBookingEmail } from "#app/order-creation/booking";
import { type FleetCustomerLinkView, inviteCustomer } from "#app/order-creation/fleet-links";
import { refusalText } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { EditorDialog } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { StandardInput, StandardTextarea } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { listEveryCustomerLink } from "../data/use-fleet-customer-links";
import { COMPACT_TEXTAREA } from "./crm-form-props";

const MAX_MESSAGE_LENGTH = 500;

type FleetCustomerInviteDialogProps = { onClose: () => void; onInvited: (link: FleetCustomerLinkView) => void };

/** Invites a customer to the fleet's booking page. Mount it only while it is open, so that it begins empty. */
export function FleetCustomerInviteDialog({ onClose, onInvited }: FleetCustomerInviteDialogProps) {
  const t = useTranslations("fleetCustomers.inviteDialog");
  const [email, setEmail] = useState("");
  const [message, setMessage] = useState("");
  const isValid = isValidBookingEmail(email);
  const invite = useChange({
    // An empty message is left out as undefined rather than sent as an empty text.
    send: (sent: { email: string; message: string }) => inviteCustomer(sent.email, sent.message || undefined),
    ifUnanswered: {
      // Without an answer, the invitation may exist all the same. It is looked for among all
      // customer links, so that a lost answer need not lead to a second invitation.
      newIn: () => listEveryCustomerLink(),
      isIt: ({ invitedEmail }, sent) => invitedEmail?.toLowerCase() === sent.email.toLowerCase(),
    },
    // Uses the address that was sent, not the field, which may have been edited since. Closing
    // comes last, after the parent has received the link.
    onSuccess: (link, sent) => {
      toast.success(t("success", { email: sent.email }));
      onInvited(link);
      onClose();
    },
    // The reason for the refusal is shown if there is one to read, otherwise a general text.
    onError: (error) => toast.error(refusalText(error) ?? t("error")),
  });

  return (
    <EditorDialog
      open
      onClose={onClose}
      isSaving={invite.isPending}
      isChanged={Boolean(email || message)}
      className="max-w-lg"
      showCloseButton={false}
    >
      <form
        className="flex flex-col gap-5"
        onSubmit={(event) => {
          // Without this the browser would submit the form itself and reload the page.
          event.preventDefault();
          // Checks the same conditions that disable the button, so that no second invitation
          // starts while one is pending. A message of three spaces is trimmed to an empty text
          // here and then left out by `send`.
          if (isValid && !invite.isPending) invite.mutate({ email: email.trim(), message: message.trim() });
        }}
      >
        <DialogHeader>
          <DialogTitle>{t("title")}</DialogTitle>
          <DialogDescription>{t("description")}</DialogDescription>
        </DialogHeader>
        <StandardInput
          label={t("email")}
          size="sm"
          type="text"
          inputMode="email"
          autoCapitalize="none"
          autoCorrect="off"
          spellCheck={false}
          placeholder="versand@kaffee-kranz.example"
          value={email}
          errorText={email && !isValid ? t("emailInvalid") : undefined}
          onChange={({ target }) => setEmail(target.value)}
        />
        <StandardTextarea
          containerStyle={COMPACT_TEXTAREA}
          id="fleet-customer-invite-message"
          label={t("message")}
          placeholder={t("messagePlaceholder")}
          maxLength={MAX_MESSAGE_LENGTH}
          value={message}
          onChange={({ target }) => setMessage(target.value)}
        />
        <DialogFooter>
          <DialogClose disabled={invite.isPending} render={<Button variant="secondary" size="sm" />}>
            {t("cancel")}
          </DialogClose>
          <Button type="submit" size="sm" disabled={!isValid || invite.isPending}>
            {invite.isPending && <Spinner className="size-4" />}
            {t("confirm")}
          </Button>
        </DialogFooter>
      </form>
    </EditorDialog>
  );
}
