/*
 * Joins the controls for arrival notices, shipment updates, copies, the WhatsApp number and
 * document addresses over one form value. The value belongs to the parent: each part reports its
 * own field, which is laid over the present value and passed up whole. Only unfinished text is
 * held locally, in the address lists and the number field, until it is committed.
 */
import { useId, useState } from "react";
import { useUnsavedChanges } from "#app/runtime/records";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { StandardInput } from "#ui/foundation";
import {
  MAX_CC_EMAILS,
  MAX_DOCUMENT_EMAILS,
  type NotificationProfileForm,
  SHIPMENT_EVENTS,
  UPDATE_CHANNELS,
} from "../rules/profile-form";
import { AddressListField } from "./address-list-field";
import { ArrivalNoticeFields } from "./arrival-notice-fields";

export type ShipmentNotificationFormProps = {
  idPrefix: string;
  /**
   * Only "fleet" is told apart by the form and its fields: it adds a second hint to the copies and
   * an example customer to the preview.
   */
  variant: "business" | "fleet" | "crm";
  value: NotificationProfileForm;
  /**
   * Receives the complete form and not just the changed field. The profile card saves on each
   * call, so a control should call it only for a finished change.
   */
  onChange: (value: NotificationProfileForm) => void;
  disabled?: boolean;
  /**
   * False locks the WhatsApp boxes and the number field, but the values chosen earlier stay in the
   * form.
   */
  whatsappEnabled: boolean;
  senderName: string;
  /** Whose shipments these are, in the form of one customer. */
  customerName?: string | undefined;
  /**
   * Shown under the number field. The card sets it once the platform has refused the number.
   */
  phoneError?: string | undefined;
};

/** Everything that people hear of shipments: at the stops, and whoever ordered them. */
export function ShipmentNotificationForm(props: ShipmentNotificationFormProps) {
  const { idPrefix, variant, value, onChange, disabled = false, phoneError } = props;
  const t = useTranslations("shipmentNotifications");
  // Lays the fields over the value of the current render. A second call before the next render
  // would start from the same old value, so one event has to put all its fields into one call.
  const set = (fields: Partial<NotificationProfileForm>) => onChange({ ...value, ...fields });
  return (
    <div className="flex flex-col gap-8 text-sm">
      <ArrivalNoticeFields
        {...props}
        notice={value.arrivalNotice}
        onChange={(arrivalNotice) => set({ arrivalNotice })}
      />
      <ShipmentUpdatesTable {...props} />
      <AddressListField
        id={`${idPrefix}cc`}
        label={t("cc.label")}
        hint={variant === "fleet" ? `${t("cc.hint")} ${t("cc.hintFleet")}` : t("cc.hint")}
        addresses={value.ccEmails}
        limit={MAX_CC_EMAILS}
        disabled={disabled}
        onChange={(ccEmails) => set({ ccEmails })}
      />
      <WhatsappNumberField
        // What the platform has made of the number shows at once.
        key={value.whatsappPhone}
        id={`${idPrefix}whatsapp`}
        number={value.whatsappPhone}
        disabled={disabled || !props.whatsappEnabled}
        hint={t(props.whatsappEnabled ? "whatsapp.hint" : "whatsappUnavailable")}
        error={phoneError}
        onChange={(whatsappPhone) => set({ whatsappPhone })}
      />
      <AddressListField
        id={`${idPrefix}documents`}
        label={t("documents.label")}
        hint={t("documents.hint")}
        addresses={value.documentEmails}
        limit={MAX_DOCUMENT_EMAILS}
        disabled={disabled}
        onChange={(documentEmails) => set({ documentEmails })}
      />
    </div>
  );
}

/**
 * Draws one row per shipment event and one column per channel. An event without channels is an
 * empty list, not a missing entry: each box reads value.updates[event] directly.
 */
function ShipmentUpdatesTable({ value, onChange, disabled = false, whatsappEnabled }: ShipmentNotificationFormProps) {
  const t = useTranslations("shipmentNotifications");
  // Makes the ids of the row headings differ between two tables on the same page.
  const id = useId();
  return (
    <section className="flex flex-col gap-3">
      <h3 className="font-semibold text-base">{t("updates.title")}</h3>
      <table className="w-full">
        <thead>
          <tr className="border-b text-trovela-grey text-xs">
            <th scope="col" className="py-2 text-start font-medium">
              {t("updates.event")}
            </th>
            {UPDATE_CHANNELS.map((channel) => (
              <th key={channel} scope="col" className="w-24 py-2 text-center font-medium">
                {t(`channel.${channel}`)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody>
          {SHIPMENT_EVENTS.map(([event]) => (
            <tr key={event} className="border-b last:border-0">
              <th scope="row" id={`${id}-${event}`} className="py-3 pe-4 text-start font-normal">
                <span className="block font-medium">{t(`event.${event}.title`)}</span>
                <span className="text-trovela-grey text-xs">{t(`event.${event}.description`)}</span>
              </th>
              {UPDATE_CHANNELS.map((channel) => (
                <td key={channel} className="text-center">
                  <Checkbox
                    aria-label={`${t(`event.${event}.title`)}: ${t(`channel.${channel}`)}`}
                    checked={value.updates[event].includes(channel)}
                    disabled={disabled || (channel === "whatsapp" && !whatsappEnabled)}
                    onCheckedChange={(isOn) => {
                      // Filters the full list of channels instead of appending to the chosen ones,
                      // which keeps their order fixed and rules out duplicates. Clearing the last
                      // box leaves an empty list.
                      const channels = UPDATE_CHANNELS.filter((one) =>
                        one === channel ? isOn : value.updates[event].includes(one),
                      );
                      // Both levels are copied, so the other events and the rest of the form stay
                      // as they were and the old value is not mutated.
                      onChange({ ...value, updates: { ...value.updates, [event]: channels } });
                    }}
                  />
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {!whatsappEnabled && <p className="text-trovela-grey text-xs">{t("whatsappUnavailable")}</p>}
    </section>
  );
}

type WhatsappNumberFieldProps = {
  id: string;
  /**
   * The number as the form has it, against which the typed text is compared.
   */
  number: string;
  disabled: boolean;
  hint: string;
  error: string | undefined;
  onChange: (number: string) => void;
};

/** Counts when the field is left: half a number is none. */
function WhatsappNumberField({ id, number, disabled, hint, error, onChange }: WhatsappNumberFieldProps) {
  const t = useTranslations("shipmentNotifications");
  // useState reads number on mounting only. The form therefore uses the number as this field's
  // key: when it changes, the field is mounted again with the new text.
  const [typed, setTyped] = useState(number);
  useUnsavedChanges(typed.trim() !== number);
  // Surrounding spaces alone are no change, so leaving the field untouched starts no save.
  // Clearing a filled field is a change and sends an empty number.
  const commit = () => typed.trim() !== number && onChange(typed.trim());
  return (
    <StandardInput
      id={id}
      type="tel"
      autoComplete="off"
      size="sm"
      containerClassName="max-w-xs"
      label={t("whatsapp.label")}
      helperText={hint}
      errorText={error}
      value={typed}
      disabled={disabled}
      onChange={({ target }) => setTyped(target.value)}
      onBlur={commit}
      onKeyDown={(event) => {
        // Enter commits like leaving the field does. Its default is prevented because it could
        // submit a surrounding HTML form.
        if (event.key !== "Enter") return;
        event.preventDefault();
        commit();
      }}
    />
  );
}
