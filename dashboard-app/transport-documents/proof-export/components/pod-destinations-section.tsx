/*
 * Lists the destinations of the active organization and starts what can be done with them: adding,
 * editing, connecting, testing, replaying and switching the subscription. The table shows what the
 * server last reported, and actions that change something there read the list again afterwards
 * instead of adjusting it locally. What a row offers depends on three things together: the
 * destination's own capabilities, how far its setup has come, and whether the platform supports
 * remote document actions. Editor and replay dialog are opened from local state.
 */
import { useQuery } from "@tanstack/react-query";
import {
  Archive,
  Cable,
  Cloud,
  Database,
  FlaskConical,
  type LucideIcon,
  Plus,
  RotateCcw,
  Server,
  Webhook,
} from "lucide-react";
import { useEffect, useState } from "react";
import { useDashboardPlatform, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { NotRead } from "#app/runtime/reading";
import { FleetTabHeader } from "#app/runtime/records";
import { canManagePodDestinationsFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Switch } from "#ui/fields";
import { Badge, Button, Skeleton, Spinner } from "#ui/foundation";
import { AdministrationRowAction, DataTable, type DataTableColumn, EmptyState } from "#ui/tables";
import { toast } from "#ui/toast";
import {
  listPodDestinations,
  sendPodTestDelivery,
  startDocuwareConnection,
  switchPodSubscription,
} from "../data/pod-destinations";
import { isNonWebhookDestinationType, type PodDestination, podDestinationSetup } from "../rules/destination";
import { DestinationEditor } from "./destination-editor";
import { ReplayDialog } from "./replay-dialog";

/**
 * Looked up by destination type. A type without an entry gets the cable icon instead.
 */
const ICONS: Record<string, LucideIcon> = {
  webhook: Webhook,
  storage: Cloud,
  docuware: Archive,
  snowflake: Database,
  sftp: Server,
};

/**
 * Badge colours for destinations whose setup is complete; the others show a setup badge in place
 * of their status.
 */
const STATUS = { active: "success", paused: "warning", disabled: "outline" } as const;
const NAMED_KINDS = ["webhook", "docuware", "snowflake", "sftp"] as const;
/**
 * Storage destinations share one type, so the provider in their configuration tells them apart.
 */
const PROVIDERS = ["s3", "gcs", "azure"] as const;

/**
 * One enabled subscription is enough. If the list is missing or empty, the result is false.
 */
const isSubscribed = ({ subscriptions = [] }: PodDestination) => subscriptions.some(({ enabled }) => enabled);

/**
 * The counter serves as the editor's key, and 0 means that it has never been opened and isn't
 * rendered. Closing only sets isOpen to false, so the editor stays mounted until the next opening
 * replaces it.
 */
type Editing = { destination?: PodDestination; opening: number; isOpen: boolean };

/** The places of its own to which a fleet sends its proofs of delivery. */
export function PodDestinationsSection() {
  const t = useTranslations("podDestinations");
  const { capabilities, openExternal } = useDashboardPlatform();
  // An empty string stands for "no organization yet" and keeps the query below from running.
  const organizationId = useSession().data?.session.activeOrganizationId ?? "";
  const { roles, isLoading: rolesLoading } = useActiveMemberRoles();
  // Decides only about the add button and the read-only note. The actions in a row go by the
  // capabilities of that destination.
  const mayManage = canManagePodDestinationsFromRoles(roles);
  const [editing, setEditing] = useState<Editing>({ opening: 0, isOpen: false });
  const [replayed, setReplayed] = useState<PodDestination>();
  const query = useQuery({
    queryKey: ["pod-destinations", organizationId],
    queryFn: ({ signal }) => listPodDestinations(signal),
    enabled: organizationId !== "",
    meta: { silent: true },
  });
  const { data, refetch } = query;
  const isConnecting = data?.some((destination) => podDestinationSetup(destination) === "unconnected") ?? false;
  // Listens only while at least one destination is unconnected. Coming back to this window reads
  // the list again, and once nothing is left to connect, the effect runs anew and the listener is
  // gone.
  useEffect(() => {
    // A connection is made in another window; this one has been in view all the time.
    const look = () => void refetch();
    if (isConnecting) addEventListener("focus", look);
    return () => removeEventListener("focus", look);
  }, [isConnecting, refetch]);
  const onError = () => toast.error(t("editor.failed"));
  const subscribe = useChange({
    send: async (wanted: Parameters<typeof switchPodSubscription>[0]): Promise<unknown> =>
      switchPodSubscription(wanted),
    // After a lost answer the list is read afresh, and the change counts as done only if the
    // destination has the wanted state. If it is gone or still in the old state, the result is
    // undefined.
    async ifUnanswered({ id, enabled }) {
      const now = (await listPodDestinations()).find((destination) => destination.id === id);
      return now && isSubscribed(now) === enabled ? now : undefined;
    },
    // Runs after failure too. The switch takes its position from the list, so this is what moves
    // it, or confirms that it hasn't moved.
    onSettled: () => refetch(),
    onError,
  });
  const test = useChange({
    send: ({ id }: PodDestination) => sendPodTestDelivery(id),
    ifUnanswered: "again",
    // An answer can itself report a failed delivery, so arriving here doesn't yet mean that the
    // test went well. On success a remote reference is added in brackets, except for webhooks:
    // "abc" becomes " (abc)".
    onSuccess({ error, remoteRef }, { type }) {
      const place = isNonWebhookDestinationType(type) && remoteRef ? ` (${remoteRef})` : "";
      if (error) toast.error(t("testFailed", { error }));
      else toast.success(t("testDone") + place);
      refetch();
    },
    onError,
  });
  // Here the platform opens the address once it is known, unlike the editor, which opens its
  // window before asking for it.
  const connect = useChange({
    send: async ({ id }: PodDestination) => openExternal(new URL(await startDocuwareConnection(id))),
    ifUnanswered: "again",
    onError,
  });

  // Raising the counter gives the editor a new key, so it mounts again and fills its form from the
  // given destination. The former state isn't spread in: adding after an edit must not bring back
  // the destination edited before.
  const edit = (destination?: PodDestination) =>
    setEditing(({ opening }) => ({ opening: opening + 1, isOpen: true, ...(destination && { destination }) }));
  const refuse = () => toast.info(t("toast.readOnlyDestination"));
  // An unknown storage provider is labelled as S3, and an unknown type is shown as it came from
  // the server.
  const kindLabel = ({ type, config }: PodDestination) => {
    const provider = PROVIDERS.find((name) => name === config.provider) ?? "s3";
    if (type === "storage") return t("labels.storageWithProvider", { provider: t(`kinds.${provider}`) });
    const kind = NAMED_KINDS.find((name) => name === type);
    return kind ? t(`labels.${kind}`) : type;
  };

  const columns: DataTableColumn<PodDestination>[] = [
    {
      id: "name",
      header: t("columns.name"),
      cell: ({ row: { original } }) => (
        <div className="flex flex-wrap items-center gap-2">
          <span className="font-medium">{original.name}</span>
          {podDestinationSetup(original) === "ready" ? (
            <Badge variant={STATUS[original.status]}>{t(`status.${original.status}`)}</Badge>
          ) : (
            <Badge variant="warning">{t("labels.setupRequired")}</Badge>
          )}
          {original.isSystem && (
            <>
              <Badge variant="outline">{t("labels.default")}</Badge>
              <span className="basis-full text-trovela-grey text-xs">{t("labels.managedByTrovela")}</span>
            </>
          )}
        </div>
      ),
    },
    {
      id: "type",
      header: t("columns.type"),
      cell: ({ row: { original } }) => {
        const Icon = ICONS[original.type] ?? Cable;
        return (
          <span className="flex items-center gap-2">
            <Icon aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
            {kindLabel(original)}
          </span>
        );
      },
    },
    {
      id: "subscription",
      header: t("columns.subscription"),
      // While one change is under way, the switches of all rows are disabled, because they share a
      // single mutation. The handler checks the capability again before it sends anything.
      cell: ({ row: { original } }) => {
        const event = t("labels.podUploaded");
        return (
          <span className="flex items-center gap-3">
            <Switch
              aria-label={t("subscribe", { name: original.name, event })}
              checked={isSubscribed(original)}
              disabled={!original.capabilities.canToggleSubscription || subscribe.isPending}
              onCheckedChange={(enabled) =>
                original.capabilities.canToggleSubscription ? subscribe.mutate({ id: original.id, enabled }) : refuse()
              }
            />
            {event}
          </span>
        );
      },
    },
    {
      id: "actions",
      header: "",
      cell: ({ row: { original } }) => {
        const setup = podDestinationSetup(original);
        const { canTest, canReplay, canEdit } = original.capabilities;
        const isRemote = capabilities.remoteDocumentActions;
        // An unfinished destination can't be tested, even if its capabilities would allow it.
        const mayTest = canTest && setup === "ready";
        // For SFTP the test belongs to the editor, which takes over the host key found by it, so
        // this only opens the editor. Other types are tested right away.
        const runTest = () => {
          if (!mayTest) refuse();
          else if (original.type === "sftp") edit(original);
          else test.mutate(original);
        };
        // Where remote actions are available, an unfinished row offers the next step of its setup
        // instead of the edit action: connecting first, then choosing a target. Without them those
        // buttons are missing, so the edit action appears regardless of setup, though disabled for
        // DocuWare. The test mutation is shared as well, and its variables tell which row gets the
        // spinner.
        return (
          <div className="flex items-center justify-end gap-1">
            {isRemote && canEdit && setup === "unconnected" && (
              <Button
                variant="outline"
                size="chat"
                disabled={connect.isPending}
                onClick={() => connect.mutate(original)}
              >
                {t("actions.connect")}
              </Button>
            )}
            {isRemote && canEdit && setup === "untargeted" && (
              <Button variant="outline" size="chat" onClick={() => edit(original)}>
                {t("actions.finishSetup")}
              </Button>
            )}
            <span title={isRemote ? undefined : t("desktopTest")}>
              <AdministrationRowAction
                label={isRemote ? t("actions.test") : `${t("actions.test")}: ${t("desktopTest")}`}
                disabled={test.isPending || !mayTest || !isRemote}
                onClick={runTest}
              >
                {test.isPending && test.variables.id === original.id ? (
                  <Spinner className="size-4" />
                ) : (
                  <FlaskConical aria-hidden="true" className="size-4" />
                )}
              </AdministrationRowAction>
            </span>
            <AdministrationRowAction
              label={t("actions.replay")}
              disabled={!canReplay}
              onClick={() => (canReplay ? setReplayed(original) : refuse())}
            >
              <RotateCcw aria-hidden="true" className="size-4" />
            </AdministrationRowAction>
            {(setup === "ready" || !isRemote) && (
              <AdministrationRowAction
                label={t("actions.edit")}
                disabled={!canEdit || (original.type === "docuware" && !isRemote)}
                onClick={() => edit(original)}
              />
            )}
          </div>
        );
      },
    },
  ];

  // Becomes false for those who may not manage destinations, hence the "add || undefined" further
  // down. The button sits in the header when there are rows and in the empty state when there are
  // none, so it doesn't appear twice.
  const add = mayManage && (
    <Button size="chat" className="h-10" onClick={() => edit()}>
      <Plus aria-hidden="true" />
      {t("add")}
    </Button>
  );
  // The editor gets the destination from the current list, found by id, and falls back to the one
  // it was opened with. The fallback matters right after creation, when the list may not have it
  // yet, and during deletion, when the list is read again before the drawer closes; without it the
  // editor would turn into one for a new destination.
  return (
    <div className="flex flex-col parts-6">
      <FleetTabHeader
        title={t("title")}
        description={t("description")}
        actions={data && data.length > 0 ? add : undefined}
      />
      {!mayManage && !rolesLoading && <p className="text-sm text-trovela-grey">{t("readOnly")}</p>}
      {!query.data && (
        <NotRead of={query} failed={t("loadFailed")} waiting={<Skeleton className="h-40 w-full rounded-xl" />} />
      )}
      {data?.length === 0 && (
        <div className="rounded-2xl bg-white">
          <EmptyState icon={Cable} title={t("empty.title")} description={t("empty.text")} action={add || undefined} />
        </div>
      )}
      {data && data.length > 0 && (
        <DataTable
          columns={columns}
          data={data}
          getRowId={({ id }) => id}
          appearance="administration"
          size="compact"
          ariaLabel={t("title")}
        />
      )}
      {editing.opening > 0 && (
        <DestinationEditor
          key={editing.opening}
          open={editing.isOpen}
          // A test changes what is stored while the editor is open.
          destination={data?.find(({ id }) => id === editing.destination?.id) ?? editing.destination}
          onClose={() => setEditing((known) => ({ ...known, isOpen: false }))}
          onChanged={refetch}
          onContinue={edit}
        />
      )}
      {replayed && <ReplayDialog destination={replayed} onClose={() => setReplayed(undefined)} />}
    </div>
  );
}
