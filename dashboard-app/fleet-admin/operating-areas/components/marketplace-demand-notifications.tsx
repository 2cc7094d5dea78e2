/*
 * Lets a member switch notices of new marketplace orders on or off and, while they are on, choose
 * the channels. The outer component decides whether the member is concerned at all, the card holds
 * the main switch, and the channel list has a query and a change of its own. While a change is
 * pending, its switch shows the value being sent; afterwards it shows what is in the cache. The
 * main switch updates the cache from the answer, whereas the channels are read again.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useId } from "react";
import { dispatchTransport, useActiveOrganization, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { hasFailedToLoad } from "#app/runtime/queries";
import { canAccessFleetControlCenter, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Button, Skeleton } from "#ui/foundation";
import { AdministrationSurface, LoadFailure } from "#ui/tables";
import { type DemandReader, listDemandChannels, updateDemandChannel } from "../data/marketplace-demand-channels";
import { createOperatingAreasApi, operatingAreasQueryKeys } from "../data/operating-areas-api";

const api = createOperatingAreasApi(dispatchTransport);
const CHANNELS = ["push", "email", "sms", "whatsapp"] as const;

/** Whether a member hears of new orders on the marketplace, and how. It is for those who can take them. */
export function MarketplaceDemandNotifications() {
  const { data: organization } = useActiveOrganization();
  const userId = useSession().data?.user.id ?? "";
  const type = organization?.type;
  const { roles } = useActiveMemberRoles(type === "fleet");
  // A driver organization qualifies by its type alone, while in a fleet the member's roles decide.
  const canTakeOrders = type === "driver" || (type === "fleet" && canAccessFleetControlCenter(roles));
  // The session or the organization may still be loading, in which case the user id is an empty
  // string. Nothing is rendered until both are there, so the card never asks with an empty id.
  if (!organization || !userId || !canTakeOrders) return null;
  return <DemandCard key={organization.id} organizationId={organization.id} userId={userId} />;
}

type Member = { organizationId: string; userId: string };

function DemandCard({ organizationId, userId }: Member) {
  const t = useTranslations("operatingAreas");
  const switchId = useId();
  const queryClient = useQueryClient();
  // The preferences belong to one member in one organization, so both ids are part of the key.
  const queryKey = operatingAreasQueryKeys.notificationPreferences(organizationId, userId);
  const settings = useQuery({
    queryKey,
    queryFn: async ({ signal }) => {
      // Picks just the two fields that the card uses, the same shape that a successful save writes
      // into the cache.
      const { preferences, isFleetOperator } = await api.getPreferences(organizationId, signal);
      return { preferences, isFleetOperator };
    },
    meta: { silent: true },
  });
  const save = useChange({
    // Sends the revision that was last loaded, or 0n if no preferences have been stored yet.
    send: (enabled: boolean) =>
      api.savePreferences(organizationId, { enabled, revision: settings.data?.preferences?.revision ?? 0n }),
    // Reads the preferences again and takes them as the answer if they show the wanted value.
    // Otherwise undefined says that the save cannot be confirmed.
    ifUnanswered: async (enabled) => {
      const now = await api.getPreferences(organizationId);
      return now.preferences?.enabled === enabled ? now : undefined;
    },
    // The answer brings the new revision with it. Putting it in the cache lets the next save send
    // that revision without another read.
    onSuccess: ({ preferences, isFleetOperator }) =>
      queryClient.setQueryData<typeof settings.data>(queryKey, { preferences, isFleetOperator }),
  });

  if (hasFailedToLoad(settings)) return <LoadFailure panel message={t("loadError")} onRetry={settings.refetch} />;

  if (!settings.data) return <Skeleton role="status" aria-label={t("loading")} className="h-28 w-full rounded-2xl" />;

  // A member without stored preferences counts as switched on, so the channels are shown as well.
  const stored = settings.data.preferences?.enabled ?? true;
  // After a failed save this falls back to the stored value, so the switch returns to its former
  // position.
  const isOn = save.isPending ? save.variables : stored;
  // Reads the settings again instead of repeating the save, so the member flips the switch anew on
  // the current revision. The error is cleared last and stays visible until the read has finished.
  async function startOver(): Promise<void> {
    await settings.refetch();
    save.reset();
  }
  return (
    <AdministrationSurface className="flex flex-col gap-5 text-sm">
      <h2 className="font-semibold text-lg">{t("title")}</h2>
      <div className="flex items-center justify-between gap-4">
        <label htmlFor={switchId} className="font-medium">
          {t("enabled")}
        </label>
        <Switch id={switchId} checked={isOn} disabled={save.isPending} onCheckedChange={(next) => save.mutate(next)} />
      </div>
      {save.isError && <SaveProblem onRetry={startOver} />}
      {stored && (
        <DemandChannels
          reader={{ organizationId, userId, surface: settings.data.isFleetOperator ? "dashboard" : "driver_mobile" }}
        />
      )}
    </AdministrationSurface>
  );
}

function DemandChannels({ reader }: { reader: DemandReader }) {
  const t = useTranslations("operatingAreas");
  const queryClient = useQueryClient();
  // The reader is a new object on each render of the card, but query keys are compared by their
  // content, so it still finds the same cache entry.
  const queryKey = ["marketplace-demand-channels", reader];
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => listDemandChannels(reader, signal),
    meta: { silent: true },
  });
  const save = useChange({
    send: ({ channel, enabled }: { channel: string; enabled: boolean }) =>
      updateDemandChannel(reader, channel, enabled),
    // Counts as saved if the channel is listed with the wanted value; a missing channel or the old
    // value gives undefined.
    ifUnanswered: async ({ channel, enabled }) =>
      (await listDemandChannels(reader)).some((stored) => stored.channel === channel && stored.enabled === enabled) ||
      undefined,
    onSettled: () => queryClient.invalidateQueries({ queryKey }),
  });
  if (hasFailedToLoad(query)) return <LoadFailure inline message={t("loadError")} onRetry={query.refetch} />;
  return (
    <fieldset className="flex flex-col">
      <legend className="pb-1 font-semibold">{t("channels")}</legend>
      {query.data?.map(({ channel, enabled, canDisable }) => {
        // A channel outside the known names is still listed and can be switched, under its raw
        // name in place of a translation.
        const known = CHANNELS.find((name) => name === channel);
        const label = known ? t(known) : channel;
        // Only the row being saved shows the value on its way. The others keep their stored value,
        // though all switches are disabled until the change is through.
        const isSaved = save.isPending && save.variables.channel === channel;
        return (
          <div key={channel} className="flex items-center justify-between gap-4 border-trovela-creme border-t py-3">
            <span>{label}</span>
            <Switch
              aria-label={label}
              checked={isSaved ? save.variables.enabled : enabled}
              disabled={save.isPending || !canDisable}
              onCheckedChange={(next) => save.mutate({ channel, enabled: next })}
            />
          </div>
        );
      })}
      {save.isError && <SaveProblem />}
    </fieldset>
  );
}

/**
 * The button appears only with a handler. The channel list passes none, since its switches can
 * simply be used again.
 */
function SaveProblem({ onRetry }: { onRetry?: () => void }) {
  const t = useTranslations("operatingAreas");
  return (
    <div role="alert" className="flex items-center gap-3 text-destructive">
      <p>{t("saveError")}</p>
      {onRetry && (
        <Button variant="outline" size="chat" onClick={onRetry}>
          {t("retry")}
        </Button>
      )}
    </div>
  );
}
