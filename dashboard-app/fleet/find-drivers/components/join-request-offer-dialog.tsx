/*
 * Lets a fleet write an offer to a driver, and shows an offer that was made. The dialog is a frame
 * that knows how to close; the form inside holds the input and turns it into an offer on each
 * render. Without a valid offer nothing can be sent. Success and refusal both close the dialog and
 * refresh the list, while other failures leave the form as it was.
 */
import { useId, useState } from "react";
import type { DriverJoinOffer, DriverJoinRequest } from "#app/fleet/people/join-requests";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { EMPLOYMENT_TYPES } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { SelectField, Switch } from "#ui/fields";
import { Button, Input, Label, Spinner, Textarea } from "#ui/foundation";
import { DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { isOfferRefused, useRefreshJoinRequests, useSendOffer } from "../data/use-join-requests";
import { beginOffer, toOffer, withEmploymentType } from "../rules/offer-form";

/**
 * Both limits go to the inputs as maxLength, so the browser stops typing there and no message for
 * a text that is too long is needed.
 */
const MAX_COMPENSATION_LENGTH = 200;
const MAX_MESSAGE_LENGTH = 2000;

type JoinRequestOfferDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  request: DriverJoinRequest;
  organizationId: string;
};

/** Offers a driver work. */
export function JoinRequestOfferDialog({ open, onOpenChange, request, organizationId }: JoinRequestOfferDialogProps) {
  const t = useTranslations("fleetDrivers.joinRequests");
  const name = request.driver.name?.trim() || t("fallbackName");
  // One way out for the frame, the cancel button and a finished send alike.
  const close = () => onOpenChange(false);
  return (
    <EditorDialog open={open} onClose={close} className="max-w-md">
      <DialogHeader>
        <DialogTitle>{t("offer.title", { name })}</DialogTitle>
      </DialogHeader>
      <JoinRequestOfferForm request={request} organizationId={organizationId} onDone={close} />
    </EditorDialog>
  );
}

type JoinRequestOfferFormProps = { request: DriverJoinRequest; organizationId: string; onDone: () => void };

/**
 * Does not know that it sits in a dialog: it calls onDone when it is cancelled or finished, and
 * leaves closing to its owner.
 */
export function JoinRequestOfferForm({ request, organizationId, onDone }: JoinRequestOfferFormProps) {
  const t = useTranslations("fleetDrivers.joinRequests");
  const id = useId();
  // The initialiser runs on the first render only, so a list that reloads while someone is typing
  // does not overwrite the input.
  const [form, setForm] = useState(() => beginOffer(request.screening.employmentTypes));
  const send = useSendOffer(request.id);
  const refresh = useRefreshJoinRequests(organizationId);
  // Recomputed from the form on each render. A falsy result means that the form is not ready to
  // send; it disables the send button and stops submit.
  const offer = toOffer(form);
  const isBusy = send.isPending;
  useUnsavedChanges(useIsChanged(form), isBusy);

  function submit(): void {
    // Keeps a second submit from sending twice while the first is under way, and narrows offer to
    // a real value for the call below.
    if (!offer || isBusy) return;
    // Closes first and does not wait for the refresh, so a slow list does not hold the dialog
    // open.
    const finish = () => {
      onDone();
      refresh();
    };
    // The toasts come from useSendOffer; these callbacks only decide what happens to the dialog.
    send.mutate(offer, {
      onSuccess: finish,
      // A refusal, status 409, ends the matter: sending again would not help and the list is out
      // of date, so the form closes as after a success. With a status of 500 the check is false,
      // the dialog stays and the text can be sent again.
      onError: (error) => isOfferRefused(error) && finish(),
    });
  }

  // Fields are locked while sending, so what is on screen stays what was sent. The switch also
  // sets vehicleTouched, which marks the value as chosen by hand; withEmploymentType receives the
  // whole form, that mark included, when the kind of work changes.
  return (
    <form
      className="flex flex-col gap-4 text-sm"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        submit();
      }}
    >
      <SelectField
        id={`${id}-type`}
        size="sm"
        label={t("offer.employmentType")}
        placeholder={t("offer.employmentTypePlaceholder")}
        value={form.employmentType}
        options={EMPLOYMENT_TYPES.map((value) => ({ value, label: t(`employmentTypes.${value}`) }))}
        disabled={isBusy}
        onValueChange={(type) => setForm(withEmploymentType(form, type))}
      />
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={`${id}-pay`}>{t("offer.compensation")}</Label>
        <Input
          id={`${id}-pay`}
          required
          size="sm"
          maxLength={MAX_COMPENSATION_LENGTH}
          placeholder={t("offer.compensationPlaceholder")}
          value={form.compensation}
          disabled={isBusy}
          onChange={({ target }) => setForm({ ...form, compensation: target.value })}
        />
      </div>
      <div className="flex items-center justify-between gap-3">
        <Label id={`${id}-vehicle`}>{t("offer.vehicleProvided")}</Label>
        <Switch
          aria-labelledby={`${id}-vehicle`}
          checked={form.vehicleProvided}
          disabled={isBusy}
          onCheckedChange={(vehicleProvided) => setForm({ ...form, vehicleProvided, vehicleTouched: true })}
        />
      </div>
      <div className="flex flex-col gap-1.5">
        <Label htmlFor={`${id}-message`}>{t("offer.message")}</Label>
        <Textarea
          id={`${id}-message`}
          rows={3}
          className="min-h-20 text-sm"
          maxLength={MAX_MESSAGE_LENGTH}
          placeholder={t("offer.messagePlaceholder")}
          value={form.message}
          disabled={isBusy}
          onChange={({ target }) => setForm({ ...form, message: target.value })}
        />
      </div>
      <DialogFooter>
        <Button type="button" variant="secondary" size="sm" disabled={isBusy} onClick={onDone}>
          {t("offer.cancel")}
        </Button>
        <Button type="submit" size="sm" className="px-4" disabled={!offer || isBusy}>
          {isBusy && <Spinner />}
          {t("offer.send")}
        </Button>
      </DialogFooter>
    </form>
  );
}

/** The offer as the driver has got it. */
export function JoinRequestOfferSummary({ offer }: { offer: DriverJoinOffer }) {
  const t = useTranslations("fleetDrivers.joinRequests");
  // Pairs of label and text. A message that is null or empty adds no row. The label serves as the
  // React key below, so no two labels may read the same.
  const rows = [
    [t("offer.employmentType"), t(`employmentTypes.${offer.employmentType}`)],
    [t("offer.compensation"), offer.compensation],
    [t("offer.vehicleProvided"), t(offer.vehicleProvided ? "offer.yes" : "offer.no")],
    ...(offer.message ? [[t("offer.messageLabel"), offer.message]] : []),
  ];
  // The wrapper with class contents gives each pair a key but no box, so label and value still
  // fall into the two grid columns. Line breaks in the values are kept.
  return (
    <dl className="grid grid-cols-[8rem_1fr] gap-y-2 text-sm">
      {rows.map(([label, value]) => (
        <div key={label} className="contents">
          <dt className="text-trovela-grey">{label}</dt>
          <dd className="min-w-0 whitespace-pre-line break-words">{value}</dd>
        </div>
      ))}
    </dl>
  );
}
