/*
 * Creates a link to an order or to one of its stops for a recipient, and then shows it for copying
 * or as a QR code. The dialog holds the created link, and its presence decides between the form
 * and the finished view. The form starts from defaults derived from the order, checks the contact
 * against the chosen ways of delivery, and sends the request through useSendOrderLink, which gets
 * the dialog's setter as its callback.
 */
import { Check, Copy, QrCode as QrCodeIcon } from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { wrongContact } from "#app/order-creation/booking";
import { useDashboardPlatform } from "#app/runtime";
import { EditorDialog, useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import type { ProofOfDeliveryUploadLink } from "#app/transport-documents/proof";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox, SelectField } from "#ui/fields";
import { Button, Input } from "#ui/foundation";
import { QrCode } from "#ui/media";
import { DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useSendOrderLink } from "../data/use-send-order-link";
import { defaultProofInvite, type ProofInviteWaypoint, proofInviteWaypointChoices } from "../rules/proof-invite";

type SendOrderLinkDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; order: Order };

const QR_CODE_PX = 192;
/**
 * Stands in the select beside the waypoint ids, so it must differ from each of them. It never
 * leaves the form: send turns it into a flag and a real waypoint id.
 */
const ENTIRE_ORDER = "order";

/** Sends somebody without an account a link with which he drives the order, or hands in the proof of one stop. */
export function SendOrderLinkDialog({ open, onOpenChange, order }: SendOrderLinkDialogProps) {
  const t = useTranslations("fleetInternalOrders.podShare");
  const [link, setLink] = useState<ProofOfDeliveryUploadLink>();
  return (
    <EditorDialog open={open} onClose={() => onOpenChange(false)} className="max-w-md">
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>{t("description")}</DialogDescription>
      </DialogHeader>
      {link ? <ReadyLink link={link} /> : <OrderLinkForm order={order} onCreated={setLink} />}
      {link && (
        <DialogFooter>
          <Button variant="secondary" size="sm" onClick={() => onOpenChange(false)}>
            {t("close")}
          </Button>
        </DialogFooter>
      )}
    </EditorDialog>
  );
}

type OrderLinkFormProps = { order: Order; onCreated: (link: ProofOfDeliveryUploadLink) => void };

function OrderLinkForm({ order, onCreated }: OrderLinkFormProps) {
  const t = useTranslations("fleetInternalOrders.podShare");
  const tWrong = useTranslations("fleetBookingPage.public.validation");
  const locale = useLocale();
  const targetId = useId();
  const hasWhatsApp = useWhatsAppDeliveryEnabled();
  // Worked out once, on the first render. A newer state of the order does not overwrite what the
  // user has typed or ticked since.
  const [prefill] = useState(() => defaultProofInvite(order));
  const [recipient, setRecipient] = useState({
    name: prefill.recipientName,
    email: prefill.recipientEmail,
    phone: prefill.recipientPhone,
  });
  const [methods, setMethods] = useState<readonly string[]>(prefill.deliveryMethods);
  const [target, setTarget] = useState(ENTIRE_ORDER);
  const [isChecked, setChecked] = useState(false);
  const choices = proofInviteWaypointChoices(order);
  const create = useSendOrderLink(onCreated);
  // The recipient alone decides whether something is unsaved. Another stop or another way of
  // delivery does not count.
  useUnsavedChanges(useIsChanged(recipient), create.isPending);

  // Blanks alone count as empty. Email needs an address, while SMS and WhatsApp share the phone
  // number. A method that is not ticked demands nothing.
  const lacksEmail = methods.includes("email") && !recipient.email.trim();
  const lacksPhone = (methods.includes("sms") || methods.includes("whatsapp")) && !recipient.phone.trim();
  // Stays undefined until the first attempt to send, so nobody is corrected while still typing.
  // After that it follows each change.
  const wrong = isChecked ? wrongContact(recipient) : undefined;
  // WhatsApp is offered only when it is enabled for the session, push only when the defaults for
  // this order contain it.
  const offered = [
    "email",
    "sms",
    ...(hasWhatsApp ? (["whatsapp"] as const) : []),
    ...(prefill.deliveryMethods.includes("push") ? (["push"] as const) : []),
  ] as const;
  // The last drop-off is named as such, without a number. Other stops go by their index, with the
  // address if there is one.
  const stopName = ({ final, index, address }: ProofInviteWaypoint) => {
    if (final) return t("finalDropoff");
    return address ? t("stopWaypointWithAddress", { number: index, address }) : t("stopWaypoint", { number: index });
  };

  function send(event: FormEvent): void {
    event.preventDefault();
    setChecked(true);
    // The contact is checked anew here because setChecked takes effect only with the next render,
    // so on the first attempt wrong is still undefined. The pending test stops a second submit
    // while a link is being created.
    if (lacksEmail || lacksPhone || wrongContact(recipient) || create.isPending) return;
    const isWholeOrder = target === ENTIRE_ORDER;
    // The request carries a waypoint even for the whole order, and the one from the defaults
    // serves for that. With a single stop chosen, the select's value already is the id.
    const stopId = isWholeOrder ? prefill.waypointId : target;
    // The index is looked up by id among the choices, so a default stop with index 3 sends 3. If
    // the id is not among them, 1 is sent. Contact texts are trimmed only here, so the fields keep
    // what was typed.
    create.mutate({
      orderId: order.id,
      orderExecution: isWholeOrder,
      checkpoint: "dropoff",
      waypointId: stopId,
      waypointIndex: choices.find(({ waypointId }) => waypointId === stopId)?.index ?? 1,
      locale,
      recipientName: recipient.name.trim(),
      recipientEmail: recipient.email.trim(),
      recipientPhone: recipient.phone.trim(),
      deliveryMethods: methods,
    });
  }

  // Gives the three inputs their common props, bound to one key of recipient. A change copies the
  // whole object and replaces that key, so the other two values survive.
  const field = (name: keyof typeof recipient) => ({
    size: "sm" as const,
    autoComplete: "off",
    value: recipient[name],
    onChange: ({ target: { value } }: { target: { value: string } }) => setRecipient({ ...recipient, [name]: value }),
  });
  // The browser's own validation is switched off, so that send runs and the messages come from
  // here. For each field a missing value is reported before a wrong format.
  return (
    <form noValidate className="flex flex-col gap-4" onSubmit={send}>
      <SelectField
        id={targetId}
        label={t("waypoint")}
        size="sm"
        value={target}
        options={[
          { value: ENTIRE_ORDER, label: t("entireOrder") },
          ...choices.map((choice) => ({ value: choice.waypointId, label: stopName(choice) })),
        ]}
        onValueChange={setTarget}
      />
      <Input {...field("name")} label={t("recipientName")} />
      <Input
        {...field("email")}
        type="email"
        label={t("recipientEmail")}
        errorText={isChecked && lacksEmail ? t("emailRequired") : wrong === "email" && tWrong("customerEmailInvalid")}
      />
      <Input
        {...field("phone")}
        type="tel"
        label={t("recipientPhone")}
        errorText={isChecked && lacksPhone ? t("phoneRequired") : wrong === "phone" && tWrong("customerPhoneInvalid")}
      />
      <fieldset className="flex flex-wrap gap-x-5 gap-y-2 text-sm">
        <legend className="mb-2 font-medium">{t("deliveryTitle")}</legend>
        {offered.map((method) => (
          <label key={method} className="flex items-center gap-2.5">
            <Checkbox
              checked={methods.includes(method)}
              onCheckedChange={(isWanted) =>
                setMethods(isWanted ? [...methods, method] : methods.filter((other) => other !== method))
              }
            />
            {t(`methods.${method}`)}
          </label>
        ))}
      </fieldset>
      <DialogFooter>
        <Button type="submit" size="sm" disabled={create.isPending}>
          {t(create.isPending ? "creating" : "create")}
        </Button>
      </DialogFooter>
    </form>
  );
}

function ReadyLink({ link }: { link: ProofOfDeliveryUploadLink }) {
  const t = useTranslations("fleetInternalOrders.podShare");
  const { clipboard } = useDashboardPlatform();
  const [isCopied, setCopied] = useState(false);
  const [showsQr, setShowsQr] = useState(false);
  // Any method other than the plain link means that the recipient is notified. The text names the
  // recipient only then, and only if there is something to name.
  const isNotified = link.deliveryMethods.some((method) => method !== "link");
  const recipient = joinFacts([link.recipientName, link.recipientPhone, link.recipientEmail]);
  // The button says "copied" only after the clipboard has accepted the text. A refusal becomes a
  // toast and leaves the button as it was.
  const copy = () =>
    clipboard.writeText(link.url).then(
      () => setCopied(true),
      () => toast.error(t("copyError")),
    );
  // Without a url there is neither a field nor a button, just the text. The QR code can be opened
  // only by a button of that block, so it too needs a url.
  return (
    <div className="flex flex-col gap-4">
      <p role="status" className="text-sm">
        {isNotified && recipient ? t("deliveryRecipient", { recipient }) : t("deliveryLinkOnly")}
      </p>
      {link.url && (
        <>
          <Input readOnly size="sm" label={t("linkLabel")} value={link.url} onFocus={({ target }) => target.select()} />
          <div className="flex flex-wrap gap-2">
            <Button size="chat" onClick={copy}>
              {isCopied ? <Check aria-hidden="true" /> : <Copy aria-hidden="true" />}
              {t(isCopied ? "copied" : "copy")}
            </Button>
            <Button variant="outline" size="chat" aria-expanded={showsQr} onClick={() => setShowsQr(!showsQr)}>
              <QrCodeIcon aria-hidden="true" />
              {t(showsQr ? "hideQr" : "showQr")}
            </Button>
          </div>
        </>
      )}
      {showsQr && <QrCode value={link.url} sizePx={QR_CODE_PX} label={t("qrLabel")} />}
    </div>
  );
}
