/*
 * Renders the switch, timing, channels, stops and preview of the notice for people at a stop. It
 * holds no state of its own: each control hands a complete new notice to onChange. What lies below
 * the switch is mounted only while the notice is enabled. Channels and stops pass through the same
 * helper, which keeps them in the fixed order of their tables, and the preview is built from the
 * same notice, so it follows each change.
 */
import { useNow } from "#app/runtime";
import { arrivalNoticePreviewText, LEAD_MINUTES } from "#app/support-chat/shipment-notifications";
import { TRACKING_ORIGIN } from "#sdk/addresses";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox, Switch, ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { type NotificationProfileForm, withArrivalNotice } from "../rules/profile-form";
import type { ShipmentNotificationFormProps } from "./shipment-notification-form";

type ArrivalNotice = NotificationProfileForm["arrivalNotice"];

/**
 * Gives the order of the rows and, through toggled, the order in which chosen channels are kept in
 * the notice.
 */
const CHANNELS = ["sms", "whatsapp", "email"] as const;
const STOPS = ["pickup", "delivery"] as const;
/**
 * Appears in the preview text only; the chosen settings have no influence on it.
 */
const SAMPLE_LINK = `${TRACKING_ORIGIN}/t/R3TX8VN2PL6D`;

/**
 * Taken from the form's own props, so the form can spread all of its props here and then set
 * notice and onChange over them.
 */
type ArrivalNoticeFieldsProps = Pick<
  ShipmentNotificationFormProps,
  "idPrefix" | "variant" | "disabled" | "whatsappEnabled" | "senderName" | "customerName"
> & { notice: ArrivalNotice; onChange: (notice: ArrivalNotice) => void };

/**
 * Returns the new choice in the order of all, whatever the order of the clicks. With sms,
 * whatsapp, email as all and email chosen, switching sms on gives sms, email. Switching on what is
 * already on adds no duplicate, and a chosen entry that all does not list is dropped.
 */
const toggled = <Item extends string>(all: readonly Item[], chosen: readonly Item[], item: Item, isOn: boolean) =>
  all.filter((one) => (one === item ? isOn : chosen.includes(one)));

/** Whether the people at a stop hear that the driver is coming, when, and what they read. */
export function ArrivalNoticeFields({ notice, onChange, disabled = false, ...props }: ArrivalNoticeFieldsProps) {
  // The rest of the props also goes on to ArrivalPreview, which takes variant, senderName and
  // customerName from it.
  const { idPrefix, whatsappEnabled } = props;
  const t = useTranslations("shipmentNotifications");
  // Labels and descriptions point at controls by these ids. With the card's prefix, "sms" becomes
  // "shipment-notifications-arrival-sms"; two forms on one page need different prefixes.
  const id = (name: string) => `${idPrefix}arrival-${name}`;
  // For changes of single fields. The main switch goes through withArrivalNotice instead, which
  // receives the whole notice and the new setting.
  const set = (fields: Partial<ArrivalNotice>) => onChange({ ...notice, ...fields });

  return (
    <section className="flex flex-col gap-5">
      <div className="flex items-start justify-between gap-4">
        <div>
          <label htmlFor={id("enabled")} className="font-semibold text-base">
            {t("arrival.title")}
          </label>
          <p id={id("description")} className="text-trovela-grey">
            {t("arrival.description")}
          </p>
        </div>
        <Switch
          id={id("enabled")}
          aria-describedby={id("description")}
          checked={notice.enabled}
          disabled={disabled}
          onCheckedChange={(enabled) => onChange(withArrivalNotice(notice, enabled))}
        />
      </div>
      {notice.enabled && (
        <>
          <fieldset className="flex flex-col gap-3">
            <legend className="pb-2 font-medium">{t("arrival.when")}</legend>
            <CheckRow
              id={id("departure")}
              label={t("arrival.onDeparture")}
              hint={t("arrival.onDepartureHint")}
              checked={notice.onDeparture}
              disabled={disabled}
              onChange={(onDeparture) => set({ onDeparture })}
            />
            <div className="flex flex-wrap items-center gap-3">
              <span id={id("lead")}>{t("arrival.beforeArrival")}</span>
              <ToggleGroup
                aria-labelledby={id("lead")}
                value={String(notice.leadMinutes)}
                disabled={disabled}
                onValueChange={(minutes) => set({ leadMinutes: Number(minutes) })}
              >
                {LEAD_MINUTES.map((minutes) => (
                  <ToggleGroupItem key={minutes} value={String(minutes)}>
                    {t("arrival.leadOption", { minutes })}
                  </ToggleGroupItem>
                ))}
              </ToggleGroup>
              <span className="text-trovela-grey">{t("arrival.leadHint")}</span>
            </div>
          </fieldset>
          <div className="grid gap-5 sm:grid-cols-2">
            <fieldset className="flex flex-col gap-3">
              <legend className="pb-2 font-medium">{t("arrival.channels")}</legend>
              {CHANNELS.map((channel) => {
                // Without WhatsApp the row is locked but keeps its tick: a channel chosen earlier
                // stays in the notice, also when another channel is toggled.
                const isUnavailable = channel === "whatsapp" && !whatsappEnabled;
                // The empty hint is falsy, so CheckRow leaves out the paragraph. When WhatsApp is
                // unavailable, that explanation takes the place of the hint.
                const hints = { sms: t("arrival.smsSenderHint"), whatsapp: "", email: t("arrival.emailHint") };
                return (
                  <CheckRow
                    key={channel}
                    id={id(channel)}
                    label={t(`channel.${channel}`)}
                    hint={isUnavailable ? t("whatsappUnavailable") : hints[channel]}
                    checked={notice.channels.includes(channel)}
                    disabled={disabled || isUnavailable}
                    onChange={(isOn) => set({ channels: toggled(CHANNELS, notice.channels, channel, isOn) })}
                  />
                );
              })}
            </fieldset>
            <fieldset className="flex flex-col gap-3">
              <legend className="pb-2 font-medium">{t("arrival.stops")}</legend>
              {STOPS.map((stop) => (
                <CheckRow
                  key={stop}
                  id={id(stop)}
                  label={t(`stop.${stop}`)}
                  checked={notice.stopKinds.includes(stop)}
                  disabled={disabled}
                  onChange={(isOn) => set({ stopKinds: toggled(STOPS, notice.stopKinds, stop, isOn) })}
                />
              ))}
            </fieldset>
          </div>
          <ArrivalPreview notice={notice} {...props} />
        </>
      )}
    </section>
  );
}

type CheckRowProps = {
  id: string;
  label: string;
  hint?: string;
  checked: boolean;
  disabled: boolean;
  onChange: (checked: boolean) => void;
};

/**
 * The hint's id is derived from the checkbox id. An empty or absent hint removes both the
 * paragraph and aria-describedby, so the attribute does not point at an element that is not there.
 */
function CheckRow({ id, label, hint, checked, disabled, onChange }: CheckRowProps) {
  return (
    <div className="flex items-start gap-3">
      <Checkbox
        id={id}
        aria-describedby={hint ? `${id}-hint` : undefined}
        checked={checked}
        disabled={disabled}
        onCheckedChange={onChange}
        className="mt-0.5"
      />
      <div className="min-w-0">
        <label htmlFor={id}>{label}</label>
        {hint && (
          <p id={`${id}-hint`} className="text-trovela-grey text-xs">
            {hint}
          </p>
        )}
      </div>
    </div>
  );
}

type ArrivalPreviewProps = { notice: ArrivalNotice } & Pick<
  ArrivalNoticeFieldsProps,
  "variant" | "senderName" | "customerName"
>;

/**
 * Shows the text of the notice before arrival. The timing is fixed to "eta", so the preview stays
 * the same when the notice on departure is ticked or cleared.
 */
function ArrivalPreview({ notice, variant, senderName, customerName }: ArrivalPreviewProps) {
  // The narrower scope matters for the keys: "preview" here is "arrival.preview" in the scope used
  // by the fields above.
  const t = useTranslations("shipmentNotifications.arrival");
  const locale = useLocale();
  const now = new Date(useNow());
  // Pickup is previewed only when it is the sole stop chosen; both stops, or none, give delivery.
  // The arrival time is the present plus the lead: at 10:00 with 30 minutes, 30 * 60_000 ms are
  // added and the text is given 10:30. The fleet variant takes a translated example customer, the
  // others the customerName they were given.
  const text = arrivalNoticePreviewText({
    locale,
    now,
    stopKind: notice.stopKinds.length === 1 && notice.stopKinds[0] === "pickup" ? "pickup" : "delivery",
    timing: "eta",
    etaAt: new Date(now.getTime() + notice.leadMinutes * 60_000),
    link: SAMPLE_LINK,
    senderName,
    customerName: variant === "fleet" ? t("exampleCustomer") : customerName,
  });
  return (
    <figure className="flex flex-col gap-2">
      <figcaption className="text-trovela-grey text-xs">
        {t("preview")} · {t("previewBeforeArrival", { minutes: notice.leadMinutes })}
      </figcaption>
      <p className="w-fit max-w-md break-words rounded-2xl rounded-es-sm bg-trovela-surface px-4 py-3">{text}</p>
    </figure>
  );
}
