/*
 * Shows what an arrival notice for one stop would say, lets the user pick channels and sends it.
 * Opening the dialog requests a preview, whose phone, email, times and tracking link decide which
 * channels are offered and what text is shown. Planned channels are ticked beforehand until the
 * user changes a box. A successful send refreshes the order's list of notices and then closes the
 * dialog; a failed one leaves it open with the selection intact. Load and send errors pass through
 * the same mapping from Connect codes to message keys.
 */
import { toJsonString } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { Copy } from "lucide-react";
import { useState } from "react";
import {
  type ArrivalNoticeGroup,
  isLoadingStop,
  isNeutralDeliveryExtra,
  type OrderStopRow,
  waypointIdAt,
} from "#app/orders";
import { dateFormats, platformDate, communicationsTransport as transport, useDashboardPlatform } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { formatPhoneNumber } from "#app/runtime/phones";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import {
  arrivalNoticePreviewText,
  NOTICE_CHANNELS,
  type NoticeChannel,
  type StopArrivalNoticeState,
} from "#app/support-chat/shipment-notifications";
import {
  ArrivalNoticeKind,
  type ArrivalNoticePreview,
  ArrivalNoticeSchema,
  ArrivalNoticeTiming,
  type ShipmentNotificationChannel,
  ShipmentNotificationService,
} from "#sdk/gen/communications/v1/shipment_notifications_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { Button, Spinner } from "#ui/foundation";
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";

/**
 * The method descriptors serve the query and its cache key; sending and the check after an
 * unanswered request go through the client below instead.
 */
const { previewArrivalNotice, listOrderArrivalNotices } = ShipmentNotificationService.method;
const notifications = createClient(ShipmentNotificationService, transport);
const meta = { silent: true };

export type ArrivalNoticeDialogProps = {
  onOpenChange: (open: boolean) => void;
  order: Order;
  stop: OrderStopRow;
  /**
   * Without a plan the dialog shows no rule, and the first channel that has an address is ticked.
   */
  plan: StopArrivalNoticeState | undefined;
  /**
   * Covers the whole order and includes notices that failed, so the dialog filters by stop and by
   * `isSent`.
   */
  notices: readonly ArrivalNoticeGroup[];
  /** The fleet in whose name the message goes out. */
  senderName: string | undefined;
};

/**
 * Translates the protocol's timing into the word that the preview text takes. An unspecified
 * timing reads like a whole day, the least exact promise.
 */
const timings = {
  [ArrivalNoticeTiming.UNSPECIFIED]: "day",
  [ArrivalNoticeTiming.ETA]: "eta",
  [ArrivalNoticeTiming.WINDOW]: "window",
  [ArrivalNoticeTiming.DAY]: "day",
} as const;

/**
 * Maps each source of a rule to the last part of its translation key; `fleet_default` is the one
 * whose spelling differs.
 */
const sourceKeys = { customer: "customer", fleet_default: "fleetDefault", own: "own", stop: "stop" } as const;

/** German numbers, and those without a country, are written to in German. */
const languageOf = (phone: string) => (/^(\+|00)(?!49|43|41)/.test(phone.replace(/\s/g, "")) ? "en" : "de");

/**
 * Keeps a missing time undefined instead of converting it, since a preview need not carry an ETA
 * and both ends of a window.
 */
const dateOf = (time: Parameters<typeof timestampDate>[0] | undefined) => time && timestampDate(time);

/** Tells the people at a stop by hand that the driver is coming. It is open while it is there. */
export function ArrivalNoticeDialog({
  onOpenChange,
  order,
  stop,
  plan,
  notices,
  senderName,
}: ArrivalNoticeDialogProps) {
  const t = useTranslations("orderSheet.arrivalNotice");
  const tDialog = useTranslations("orderSheet.arrivalNotice.dialog");
  const tChannel = useTranslations("shipmentNotifications.channel");
  const locale = useLocale();
  const queryClient = useQueryClient();
  const { clipboard } = useDashboardPlatform();
  const hasWhatsApp = useWhatsAppDeliveryEnabled();
  // The stop is known by its index on the route, whereas requests and notices name it by waypoint
  // id.
  const waypointId = waypointIdAt(order, stop.waypointIndex);
  // Shared by the preview and the send request, so both always concern the same order and stop.
  const input = { orderId: order.id, waypointId };
  const { data, error, isFetching, refetch } = useQuery(previewArrivalNotice, input, {
    transport,
    meta,
    retry: false,
    // It says what the message would be now.
    gcTime: 0,
  });
  // Sending twice would message the recipient twice. For a request that got no answer,
  // `ifUnanswered` therefore describes how to find the notice among those the server lists.
  const send = useChange({
    send: async (channels: ShipmentNotificationChannel[]): Promise<unknown> =>
      notifications.sendArrivalNotice({ ...input, channels }),
    ifUnanswered: {
      newIn: async () => {
        // A notice's whole content as JSON becomes its id, so two notices that differ in any
        // field, such as their time, count as two.
        const { notices: sent } = await notifications.listOrderArrivalNotices({ orderId: order.id });
        return sent.map((notice) => ({ ...notice, id: toJsonString(ArrivalNoticeSchema, notice) }));
      },
      // Matches on stop, first requested channel and kind. The kind matters because a notice sent
      // by rule to the same stop and channel must not pass for this one.
      isIt: (notice, [channel]) =>
        notice.waypointId === waypointId && notice.channel === channel && notice.kind === ArrivalNoticeKind.MANUAL,
    },
  });
  // Undefined means that the user has not touched a box yet, which is different from an empty
  // list, where he has cleared them all.
  const [chosen, setChosen] = useState<readonly NoticeChannel[]>();

  const preview = data?.preview;
  // Uses `||` so that a blank name in the preview falls back to the stop's contact. If both are
  // blank, the title and the toast use their wording without a name.
  const name = preview?.recipientName.trim() || stop.contact?.name.trim();
  const addresses = addressesOf(preview, hasWhatsApp);
  // A channel is offered only if it has an address. With a phone number, no email and WhatsApp
  // switched off, just SMS remains; before the preview arrives nothing is offered.
  const offered = NOTICE_CHANNELS.map(([channel]) => channel).filter((channel) => addresses[channel]);
  const plannedChannels = offered.filter((channel) => plan?.channels.includes(channel));
  // If SMS and email are offered and the plan names email, email alone is ticked. If the plan
  // names only a channel without an address, the first offered one is ticked instead. Once the
  // user has cleared every box, the empty list stands and the submit button stays disabled.
  const selection = chosen ?? (plannedChannels.length > 0 ? plannedChannels : offered.slice(0, 1));

  // Searches from the end because the latest notice is last. If one went out at 9:00 and a later
  // one failed, the 9:00 notice is still the one shown.
  const lastSent = notices.findLast((notice) => notice.waypointId === waypointId && notice.isSent);
  const rule = plan && ruleText(plan);
  // A function declaration is hoisted, which is why the line above can already call it. Any state
  // other than "planned" reads as a rule that is off, whatever its channels or lead time say.
  function ruleText({ state, onDeparture, leadMinutes, channels, source }: StopArrivalNoticeState): string {
    if (state !== "planned") return tDialog("ruleOff");
    return tDialog("rule", {
      departure: onDeparture ? "yes" : "no",
      minutes: leadMinutes,
      channels: joinWords(channels.map((channel) => tChannel(channel))),
      source: tDialog(`source.${sourceKeys[source]}`),
    });
  }
  const sentText =
    lastSent &&
    tDialog("lastSent", {
      time: dateFormats(locale).clock(new Date(lastSent.atMs)),
    });

  // Writing to the clipboard can be refused by the platform, so success is reported only after the
  // write has resolved.
  const copyLink = async () => {
    try {
      await clipboard.writeText(preview?.trackingUrl ?? "");
      toast.success(tDialog("linkCopied"));
    } catch {
      toast.error(tDialog("copyFailed"));
    }
  };
  const submit = () => {
    // Turns the chosen channel names into the protocol's enum values, in the order of
    // `NOTICE_CHANNELS`.
    const channels = NOTICE_CHANNELS.flatMap(([channel, value]) => (selection.includes(channel) ? [value] : []));
    send.mutate(channels, {
      onSuccess() {
        toast.success(name ? t("sentTo", { name }) : t("sent"));
        // The key has to match the one under which the order's notices are queried, including
        // transport and cardinality, or the chips beside the stops would keep their old text.
        const key = { schema: listOrderArrivalNotices, transport, input: { orderId: order.id } };
        queryClient.invalidateQueries({ queryKey: createConnectQueryKey({ ...key, cardinality: "finite" }) });
        onOpenChange(false);
      },
      // The dialog stays open after a failure, so the user can try again with the same channels.
      onError: (problem) => toast.error(tDialog(`error.${errorKey(problem)}`)),
    });
  };

  // An error from the previous attempt is hidden while a retry runs, so the spinner and the
  // failure message never show together.
  const hasFailed = !isFetching && error !== null;
  return (
    <Dialog open onOpenChange={onOpenChange} isSaving={send.isPending}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{name ? tDialog("title", { name }) : tDialog("titleNoName")}</DialogTitle>
          <DialogDescription>
            {tDialog("description", { number: stop.waypointIndex + 1, address: stop.address })}
          </DialogDescription>
        </DialogHeader>
        {(rule || sentText) && <p className="text-sm">{joinFacts([rule, sentText])}</p>}
        {isFetching && (
          <p role="status" className="flex items-center gap-2 text-sm text-trovela-grey">
            <Spinner className="size-4" />
            {tDialog("loading")}
          </p>
        )}
        {hasFailed && (
          <LoadFailure
            inline
            message={tDialog(errorKey(error) === "unavailable" ? "error.unavailable" : "loadFailed")}
            onRetry={refetch}
          />
        )}
        {preview && !isFetching && (
          <div className="flex flex-col gap-4 text-sm">
            <fieldset className="flex flex-col gap-2" disabled={send.isPending}>
              <legend className="mb-2 font-medium">{tDialog("channels")}</legend>
              {offered.map((channel) => (
                <label key={channel} className="flex items-center gap-2.5">
                  <Checkbox
                    checked={selection.includes(channel)}
                    disabled={send.isPending}
                    onCheckedChange={(isChecked) =>
                      setChosen(offered.filter((one) => (one === channel ? isChecked : selection.includes(one))))
                    }
                  />
                  {tChannel(channel)}
                  <span className="text-trovela-grey">
                    {channel === "email" ? addresses.email : formatPhoneNumber(addresses[channel])}
                  </span>
                </label>
              ))}
            </fieldset>
            <figure className="flex flex-col gap-1.5">
              <figcaption className="font-medium">{tDialog("preview")}</figcaption>
              <p className="break-words rounded-lg bg-trovela-surface p-3">
                {previewText(preview, { order, stop, senderName })}
              </p>
            </figure>
            <p className="text-trovela-grey text-xs">
              {tDialog(preview.timing === ArrivalNoticeTiming.ETA ? "hintEta" : "hintWindow")}
            </p>
          </div>
        )}
        <DialogFooter>
          <Button variant="secondary" size="sm" disabled={!preview?.trackingUrl} onClick={copyLink}>
            <Copy aria-hidden="true" />
            {tDialog("copyLink")}
          </Button>
          <Button size="sm" disabled={!preview || selection.length === 0 || send.isPending} onClick={submit}>
            {send.isPending && <Spinner className="size-4" />}
            {tDialog("submit")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

/**
 * Yields the last part of a translation key. `ConnectError.from` wraps whatever was thrown, so an
 * error that did not come from the server also ends up as "generic". The preview gives only
 * "unavailable" a message of its own, while sending has one for each key.
 */
function errorKey(error: unknown) {
  const { code } = ConnectError.from(error);
  if (code === Code.ResourceExhausted) return "rateLimited";
  return code === Code.FailedPrecondition ? "unavailable" : "generic";
}

/** Where each channel would reach the recipient. */
function addressesOf(preview: ArrivalNoticePreview | undefined, hasWhatsApp: boolean): Record<NoticeChannel, string> {
  // The defaults cover the time before the preview is there: every address is then empty and no
  // channel is offered.
  const { recipientPhone: phone = "", recipientEmail: email = "" } = preview ?? {};
  // An empty string marks a channel that cannot be used. SMS and WhatsApp share the phone number,
  // and trimming keeps a number of mere spaces from counting as an address.
  return { sms: phone.trim(), whatsapp: hasWhatsApp ? phone.trim() : "", email: email.trim() };
}

type Sender = Pick<ArrivalNoticeDialogProps, "order" | "stop" | "senderName">;

/**
 * Builds the text on the client from the preview's raw values. The recipient's phone number
 * decides its language, not the locale of the user who reads it here.
 */
function previewText(preview: ArrivalNoticePreview, { order, stop, senderName }: Sender): string {
  // The same stop index decides whether the text speaks of a pickup or a delivery.
  const stopKind = isLoadingStop(order, stop.waypointIndex) ? "pickup" : "delivery";
  return arrivalNoticePreviewText({
    locale: languageOf(preview.recipientPhone),
    now: platformDate(),
    stopKind,
    timing: timings[preview.timing] ?? "day",
    etaAt: dateOf(preview.etaAt),
    windowStart: dateOf(preview.windowStart),
    windowEnd: dateOf(preview.windowEnd),
    link: preview.trackingUrl,
    // The recipient is not to know who drives.
    senderName: order.extras.some(isNeutralDeliveryExtra) ? undefined : senderName,
    customerName: stop.crmAccountName || order.crmContext?.crmAccountDisplayName,
  });
}
