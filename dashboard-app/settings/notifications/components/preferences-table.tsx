/*
 * Lays out the user's notification preferences as a grid, one row for each kind and one cell for
 * each channel. The table object from the hook travels down through row and cell, and a switch
 * writes back through its setChannelEnabled. Each cell works out for itself whether it can be
 * switched, and if not, says what is missing. Keys that other cards handle are filtered out first.
 */
import { DashboardLink } from "#app/runtime";
import {
  type NotificationChannel,
  type NotificationPreferencesSnapshot,
  useWhatsAppDeliveryEnabled,
} from "#app/session/notification-preferences";
import { useBrowserPush } from "#app/support-chat/web-push";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Skeleton, Spinner } from "#ui/foundation";
import { toast } from "#ui/toast";
import { DISPATCH_UPDATE_KEYS } from "../data/use-dispatch-updates";
import { cellIdOf, type useNotificationPreferencesTable } from "../data/use-notification-preferences-table";
import { isOptedIn, marketingCategoryOf } from "../rules/preference-change";

type Table = ReturnType<typeof useNotificationPreferencesTable>;
type Preference = NotificationPreferencesSnapshot["preferences"][number];

/**
 * Sets the order of the columns. Header and rows both map over it, so they cannot drift apart.
 */
const CHANNELS: readonly NotificationChannel[] = ["push", "email", "sms", "whatsapp"];

/** These have a card of their own. */
const SHOWN_ELSEWHERE: readonly string[] = ["marketplace_demand", ...DISPATCH_UPDATE_KEYS];

/**
 * The kinds whose title and description are looked up in the catalog. A key outside this list
 * still gets a row.
 */
const KNOWN = [
  "announcements",
  "facility_bookings",
  "fleet_billing",
  "fleet_booking",
  "general",
  "incentive",
  "lifecycle_service",
  "marketing",
  "orders",
] as const;

/** Every kind of notice with its channels; where a table has no room, each channel has a line of its own. */
export function PreferencesTable({ table }: { table: Table }) {
  const t = useTranslations("notification");
  const { data, isPending } = table;
  // Filtered before the check for emptiness, so a user whose only preferences have their own cards
  // sees the "empty" line.
  const rows = (data?.preferences ?? []).filter(({ key }) => !SHOWN_ELSEWHERE.includes(key));
  // Skeleton and empty line span the title column plus the channels, which makes five.
  return (
    <div className="@container rounded-2xl border bg-white text-sm">
      <table aria-label={t("table.ariaLabel")} aria-busy={isPending} className="w-full @max-[40rem]:block">
        <thead className="@max-[40rem]:sr-only">
          <tr className="border-b text-trovela-grey text-xs">
            <th scope="col" className="px-5 py-3 text-start font-medium">
              {t("table.notification")}
            </th>
            {CHANNELS.map((channel) => (
              <th key={channel} scope="col" className="w-28 px-2 py-3 text-center font-medium">
                {t(`channels.${channel}`)}
              </th>
            ))}
          </tr>
        </thead>
        <tbody className="@max-[40rem]:block">
          {isPending &&
            [1, 2, 3, 4].map((row) => (
              <tr key={row}>
                <td colSpan={CHANNELS.length + 1} className="px-5 py-3">
                  <Skeleton className="h-9 w-full" />
                </td>
              </tr>
            ))}
          {data && rows.length === 0 && (
            <tr>
              <td colSpan={CHANNELS.length + 1} className="px-5 py-8 text-center text-trovela-grey">
                {t("empty")}
              </td>
            </tr>
          )}
          {data &&
            rows.map((preference) => (
              <PreferenceRow key={preference.key} preference={preference} snapshot={data} table={table} />
            ))}
        </tbody>
      </table>
    </div>
  );
}

type PreferenceRowProps = { preference: Preference; snapshot: NotificationPreferencesSnapshot; table: Table };

function PreferenceRow({ preference, ...cell }: PreferenceRowProps) {
  const t = useTranslations("notification");
  // Finding the key in the list, rather than testing for it, gives the literal type the
  // translation keys are built from. An unknown key appears as its own title, without a
  // description.
  const known = KNOWN.find((key) => key === preference.key);
  const title = known ? t(`preferences.${known}.title`) : preference.key;
  return (
    <tr className="border-b align-top last:border-0 @max-[40rem]:block @max-[40rem]:px-5 @max-[40rem]:py-3">
      <th scope="row" className="px-5 py-3 text-start font-normal @max-[40rem]:block @max-[40rem]:p-0">
        <span className="block font-medium">{title}</span>
        {known && <span className="text-trovela-grey text-xs">{t(`preferences.${known}.description`)}</span>}
      </th>
      {CHANNELS.map((channel) => (
        <td
          key={channel}
          className="px-2 py-3 text-center text-xs @max-[40rem]:flex @max-[40rem]:min-h-11 @max-[40rem]:items-center @max-[40rem]:justify-between @max-[40rem]:gap-4 @max-[40rem]:p-0"
        >
          <span className="text-sm @min-[40rem]:hidden">{t(`channels.${channel}`)}</span>
          <ChannelCell {...cell} preference={preference} channel={channel} title={title} />
        </td>
      ))}
    </tr>
  );
}

type ChannelCellProps = PreferenceRowProps & { channel: NotificationChannel; title: string };

/**
 * Passes through three stages: a dash if the preference lacks this channel, plain text if it
 * cannot be turned off, and otherwise a switch with a hint where something blocks it.
 */
function ChannelCell({ preference, snapshot, table, channel, title }: ChannelCellProps) {
  const t = useTranslations("notification");
  const { status } = useBrowserPush();
  const isWhatsappOn = useWhatsAppDeliveryEnabled();
  const entry = preference.channels.find((one) => one.channel === channel);
  if (!entry) {
    return (
      <span role="img" aria-label={t("notAvailable")} className="text-trovela-grey">
        —
      </span>
    );
  }
  // Either side can forbid switching off: the channel's entry or the preference as a whole.
  if (!entry.canDisable || !preference.canDisable) return <span className="text-trovela-grey">{t("alwaysOn")}</span>;

  const { key } = preference;
  // Marketing kinds need an opt-in besides the channel's own setting. An entry with enabled true
  // shows as off as long as its category is not opted in.
  const category = marketingCategoryOf(preference);
  // Saving is tracked by cell, so other switches stay usable while this one waits.
  const isSaving = table.pendingCellIds.has(cellIdOf({ key, channel }));
  const isWhatsappOff = channel === "whatsapp" && !isWhatsappOn;
  // Push reaches a browser and not a contact, so it is exempt here and has its own condition in
  // the next line.
  const lacksContact = channel !== "push" && !snapshot.eligibleContactChannels[channel];
  const lacksBrowser = channel === "push" && status !== "enabled";

  // The switch's state comes from the snapshot and not from here. A rejected change only raises
  // the toast.
  async function change(enabled: boolean): Promise<void> {
    try {
      await table.setChannelEnabled({ key, channel, enabled });
      toast.success(t("updateSuccess"));
    } catch {
      toast.error(t("updateFail"));
    }
  }

  // One hint at most is shown. WhatsApp being off comes before a missing contact, since verifying
  // a number would not help then. The browser hint concerns push alone and so never competes with
  // the other two.
  return (
    <span className="flex flex-col items-center gap-1.5 @max-[40rem]:flex-row-reverse">
      <span className="relative inline-flex">
        <Switch
          aria-label={t("toggleLabel", { channel: t(`channels.${channel}`), notification: title })}
          checked={entry.enabled && (!category || isOptedIn(snapshot, category))}
          disabled={isSaving || isWhatsappOff || lacksContact || lacksBrowser}
          onCheckedChange={change}
        />
        {isSaving && <Spinner className="absolute -end-6 top-1.5 size-4" />}
      </span>
      {isWhatsappOff ? (
        <span className="text-trovela-grey">{t("whatsappUnavailable")}</span>
      ) : lacksContact ? (
        <DashboardLink href="?section=profile" className="underline underline-offset-2">
          {t("verifyInProfile")}
        </DashboardLink>
      ) : (
        lacksBrowser && <span className="text-trovela-grey">{t("enableBrowserFirst")}</span>
      )}
    </span>
  );
}
