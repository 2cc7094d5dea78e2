/*
 * Takes a mobile number and asks the platform to invite its owner as a driver, over one channel at
 * a time. Typing goes through change, which keeps the number both in state and in a ref; a send
 * normalizes the ref's value and hands it to the mutation. After a success the number joins the
 * list of sent invitations, the field is emptied and the caller is told. While a send is pending,
 * the field and both buttons are disabled.
 */
import { type FormEvent, useRef, useState } from "react";
import { useChange } from "#app/runtime/changes";
import { formatPhoneNumber, normalizePhoneNumber } from "#app/runtime/phones";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import { useTranslations } from "#ui/environment";
import { PhoneInputLazy } from "#ui/fields";
import { Button, cn, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import {
  createPhoneMembershipInvite,
  listPhoneMembershipInvites,
  type PhoneInviteChannel,
} from "../data/phone-invites";

/** Of a masked number the last digits are shown. */
const SHOWN_DIGITS = 3;

/**
 * Serves twice: as what a send asks for, and as an entry of the list, where the channel is the one
 * the platform queued.
 */
type SentInvite = { phone: string; channel: PhoneInviteChannel };

type PhoneInviteFormProps = { locale: "de" | "en"; onInvited?: (() => void) | undefined };

/** Has the platform send a driver his invitation, by WhatsApp or text message. */
export function PhoneInviteForm({ locale, onInvited }: PhoneInviteFormProps) {
  const t = useTranslations("fleetJoinLink");
  const tInvite = useTranslations("teamInvite");
  const hasWhatsApp = useWhatsAppDeliveryEnabled();
  const [number, setNumber] = useState("");
  /** The field tells its whole international number only when it is left, right before a send. */
  const latestNumber = useRef("");
  const [isInvalid, setInvalid] = useState(false);
  const [sent, setSent] = useState<SentInvite[]>([]);

  // Writes both places together: the state redraws the field, while the ref can be read at once,
  // before the next render.
  function change(text: string): void {
    latestNumber.current = text;
    setNumber(text);
  }

  const invite = useChange({
    send: ({ phone, channel }: SentInvite) =>
      createPhoneMembershipInvite({
        phone,
        role: "driver",
        channels: [channel],
        language: locale,
        ...(channel === "whatsapp" && { whatsappOptInAttested: true }),
      }),
    ifUnanswered: {
      // Copies deliveryChannels to queuedChannels, so that a listed invitation can be read by
      // onSuccess just like the answer to a create.
      newIn: async () =>
        (await listPhoneMembershipInvites()).map(({ id, ...sent }) => ({
          ...sent,
          id,
          queuedChannels: sent.deliveryChannels,
        })),
      // Compares the last three digits, the ones the mask leaves readable: a mask ending in 567
      // fits +4915112345567.
      isIt: ({ maskedPhone }, { phone }) => phone.endsWith(maskedPhone.slice(-SHOWN_DIGITS)),
    },
    // Takes the first queued channel. If the list is empty, used is undefined and the throw comes
    // before the number is listed or the field emptied.
    onSuccess({ queuedChannels: [used] }, { phone }) {
      if (!used) throw new Error("No invitation channel was queued");
      // A number invited again moves to the end with its latest channel instead of appearing
      // twice, which also keeps the phone usable as a React key.
      setSent((before) => [...before.filter((entry) => entry.phone !== phone), { phone, channel: used }]);
      change("");
      onInvited?.();
    },
    onError: () => toast.error(t("sendFailed")),
  });
  const sending = invite.isPending ? invite.variables.channel : null;

  function send(channel: PhoneInviteChannel): void {
    // Reads the ref, not the state, because a blur in the same event has changed the number after
    // this render took its copy. The hint lets a number without a country code be read as German.
    const phone = normalizePhoneNumber(latestNumber.current, { countryHint: "DE", mobileOnly: true });
    if (phone) invite.mutate({ phone, channel });
    else setInvalid(true);
  }

  function submit(event: FormEvent<HTMLFormElement>): void {
    event.preventDefault();
    const field = event.currentTarget.querySelector("input");
    // Leaving the field makes it report the full international number, so this has to come before
    // send; the focus then returns to where the user was.
    field?.blur();
    field?.focus();
    send(hasWhatsApp ? "whatsapp" : "sms");
  }

  const button = (channel: PhoneInviteChannel, label: string) => {
    // With WhatsApp available the WhatsApp button is primary, without it the text message button.
    // The primary one submits the form and has no click handler, or a click would send twice.
    const isPrimary = (channel === "whatsapp") === hasWhatsApp;
    return (
      <Button
        type={isPrimary ? "submit" : "button"}
        variant={isPrimary ? "default" : "outline"}
        size="chat"
        className={cn("h-10", isPrimary && channel === "whatsapp" && "bg-green-text hover:bg-green-text/90")}
        disabled={sending !== null || (channel === "whatsapp" && !hasWhatsApp)}
        onClick={isPrimary ? undefined : () => send(channel)}
      >
        {sending === channel && <Spinner className="size-4" />}
        {label}
      </Button>
    );
  };

  return (
    <form noValidate onSubmit={submit} className="flex flex-col gap-3">
      <PhoneInputLazy
        id="driver-invite-phone"
        label={t("phoneLabel")}
        autoComplete="off"
        value={number}
        disabled={sending !== null}
        onChange={({ target }) => {
          // Leaving the field only writes the same number out in full.
          if ("id" in target) setInvalid(false);
          // Runs in both cases, so that the ref also receives the number written out on leaving
          // the field.
          change(target.value);
        }}
        errorText={isInvalid ? t("phoneInvalid") : undefined}
      />
      <div className="flex flex-wrap gap-2">
        {button("whatsapp", t("sendWhatsapp"))}
        {button("sms", t("sendSms"))}
      </div>
      {!hasWhatsApp && <p className="text-trovela-grey text-xs">{tInvite("whatsappHint")}</p>}
      <ul aria-live="polite" className="flex flex-col gap-1 text-green-text text-sm empty:hidden">
        {sent.map(({ phone, channel }) => (
          <li key={phone}>
            {t(channel === "whatsapp" ? "sentWhatsapp" : "sentSms", { phone: formatPhoneNumber(phone) })}
          </li>
        ))}
      </ul>
    </form>
  );
}
