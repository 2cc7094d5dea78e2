/*
 * Changes the sign-in phone number in two steps: a code goes to the typed number by a default
 * channel, then the code is checked. After the first send, the number and channel used are kept
 * together, and resends, other channels and the check all work from them, not from the input
 * field. `phoneOtpDelivery` derives from them how the code was delivered and which channels to
 * offer next. A successful check closes the dialog.
 */
import { useRef, useState } from "react";
import { formatPhoneNumber, normalizePhoneNumber } from "#app/runtime/phones";
import { useTranslations } from "#ui/environment";
import { PhoneInputLazy } from "#ui/fields";
import { Button } from "#ui/foundation";
import type { IdentifierChanges } from "../data/use-identifier-changes";
import { useResendWait } from "../data/use-resend-wait";
import {
  defaultPhoneOtpChannel,
  type LastPhoneOtp,
  type PhoneOtpChannel,
  phoneOtpDelivery,
} from "../rules/phone-otp-delivery";
import { CodeField, IdentifierDialog, useSteps } from "./identifier-dialog";

/**
 * Message keys by channel. This table is read with the channel that delivered the last code, the
 * two below with the one a resend would use; the two channels are separate values of `delivery`.
 */
const SENT = { whatsapp: "codeSentWhatsApp", sms: "codeSentTo", voice: "codeCalledTo" } as const;
const RESEND = { whatsapp: "resendWhatsApp", sms: "resendCode", voice: "callAgain" } as const;
const RESEND_IN = { whatsapp: "resendWhatsAppIn", sms: "resendIn", voice: "callAgainIn" } as const;

type ChangePhoneDialogProps = Pick<IdentifierChanges, "requestPhoneChange" | "verifyPhoneChange"> & {
  open: boolean;
  onClose: () => void;
};

export function ChangePhoneDialog({ open, onClose, requestPhoneChange, verifyPhoneChange }: ChangePhoneDialogProps) {
  const t = useTranslations("profile");
  const tAuth = useTranslations("auth");
  const [typed, setTyped] = useState("");
  // Leaving the field writes the number out in full, before it is drawn anew.
  const latest = useRef("");
  // Null until a code has been sent. The number is stored in its normalized form.
  const [lastSend, setLastSend] = useState<LastPhoneOtp | null>(null);
  const [code, setCode] = useState("");
  const wait = useResendWait();
  const steps = useSteps();
  const phoneNumber = lastSend?.phoneNumber ?? "";
  const delivery = phoneOtpDelivery(phoneNumber, lastSend);

  async function send(number: string, channel: PhoneOtpChannel): Promise<void> {
    // Number, step and wait change only after a successful request. A failed resend thus leaves
    // the last delivery on screen, and `verify` keeps using the number that received a code.
    if (!(await steps.run("send", () => requestPhoneChange(number, channel)))) return;
    setLastSend({ phoneNumber: number, channel });
    steps.setCodeSent(true);
    wait.begin();
  }
  async function sendFirst(): Promise<void> {
    // Reads the ref, because submitting can follow directly on the field's rewriting of the
    // number, when `typed` in this render is still the older text. A number that cannot be
    // normalized sets an error and sends nothing.
    const number = normalizePhoneNumber(latest.current);
    if (number) await send(number, defaultPhoneOtpChannel(number));
    else steps.setError(tAuth("validPhoneNumber"));
  }
  async function verify(): Promise<void> {
    if (await steps.run("verify", () => verifyPhoneChange(phoneNumber, code))) onClose();
  }
  // One wait covers every channel: after a text message, the button for a call is disabled too
  // until the seconds reach 0.
  const isWaiting = steps.busy !== null || wait.seconds > 0;
  // Sends again to the number already used, so these buttons make sense only once `lastSend` is
  // set, which is when they are drawn.
  const offer = (channel: PhoneOtpChannel, label: string) => (
    <Button variant="outline" size="chat" disabled={isWaiting} onClick={() => send(phoneNumber, channel)}>
      {label}
    </Button>
  );

  return (
    <IdentifierDialog
      open={open}
      onClose={onClose}
      title={t("changeLoginPhoneTitle")}
      isChanged={typed.trim() !== ""}
      steps={steps}
      canVerify={code !== ""}
      onSubmit={steps.isCodeSent ? verify : sendFirst}
    >
      {steps.isCodeSent ? (
        <>
          <p className="text-sm">{t(SENT[delivery.deliveredBy], { value: formatPhoneNumber(phoneNumber) })}</p>
          <CodeField value={code} onChange={setCode} errorText={steps.error} />
          <p className="text-sm text-trovela-grey">{t("noCodePrompt")}</p>
          <div className="flex flex-wrap gap-2">
            {offer(
              delivery.resendChannel,
              wait.seconds > 0
                ? t(RESEND_IN[delivery.resendChannel], { seconds: wait.seconds })
                : t(RESEND[delivery.resendChannel]),
            )}
            {delivery.canOfferSms && offer("sms", t("bySms"))}
            {delivery.canOfferCall && offer("voice", t("byCall"))}
          </div>
        </>
      ) : (
        <PhoneInputLazy
          id="new-sign-in-phone"
          label={t("newPhoneLabel")}
          autoComplete="tel"
          // It loads after the dialog, which has given the focus to its button by then.
          autoFocus
          className="h-10! text-sm!"
          value={typed}
          errorText={steps.error}
          onChange={({ target }) => {
            // The ref changes at once, the state with the next render. Both are needed: the state
            // draws the field and marks the dialog as changed, the ref serves `sendFirst`.
            latest.current = target.value;
            setTyped(target.value);
          }}
        />
      )}
    </IdentifierDialog>
  );
}
