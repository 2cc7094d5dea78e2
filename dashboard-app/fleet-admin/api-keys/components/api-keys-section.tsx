/*
 * Shows an organisation's API keys in a table and lets the user create and revoke them. One query
 * feeds the table, the header button and the scopes offered in the create dialog. Both changes
 * invalidate that query once they settle, so the table follows the server and is not edited
 * locally. A new key's secret takes another path: from the answer into component state, then to
 * the dialog, until that has closed.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { ExternalLink, KeyRound, Plus, Trash2 } from "lucide-react";
import { useMemo, useState } from "react";
import {
  buildPublicSiteUrl,
  DashboardLink,
  dateFormats,
  hasFailedToLoad,
  platformNow,
  QUERY_STALE_TIMES,
  useSession,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { FleetTabHeader, useOpened } from "#app/runtime/records";
import type { ApiKeyCreateRequest, ApiKeyRecord, CreatedApiKey } from "#sdk/forms";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, buttonVariants, cn, Skeleton } from "#ui/foundation";
import { ConfirmDialog } from "#ui/overlays";
import { AdministrationRowAction, DataTable, type DataTableColumn, EmptyState, LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { createApiKey, isApiKeyForbidden, listApiKeys, revokeApiKey } from "../data/api-keys";
import { CreateApiKeyDialog } from "./create-api-key-dialog";

/** The keys with which a company's own systems book and follow transports. */
export function ApiKeysSection() {
  const t = useTranslations("apiKeys");
  const locale = useLocale();
  const queryClient = useQueryClient();
  const organizationId = useSession().data?.session.activeOrganizationId ?? null;
  // The organisation is part of the key, so switching to another one never shows the cached keys
  // of the previous one.
  const queryKey = ["organization-api-keys", organizationId];
  // Without an active organisation the query does not run, and the section keeps showing its
  // skeleton.
  const keys = useQuery({
    queryKey,
    queryFn: ({ signal }) => listApiKeys(signal),
    enabled: organizationId !== null,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    // A failed load is repeated up to twice, three requests in all. A refusal for lack of
    // permission is final and not repeated.
    retry: (count, error) => count < 2 && !isApiKeyForbidden(error),
    meta: { silent: true },
  });
  // Runs after failures too, since a change that reported an error may still have reached the
  // server.
  const onSettled = () => queryClient.invalidateQueries({ queryKey });
  // The secret is kept here alone, and goes with the dialog.
  const [created, setCreated] = useState<CreatedApiKey | null>(null);
  const create = useChange({
    // The opening number is taken out before the request is sent; it is there to tell one opening
    // of the dialog from the next. The function resolves to nothing, so the secret does not stay
    // behind in the mutation's result.
    send: async ({ opening: _, ...request }: ApiKeyCreateRequest & { opening: number }, requestId) =>
      setCreated(await createApiKey(request, requestId)),
    // The secret is in the answer alone. Only the same dialog asks for it again: later, the key may have been revoked.
    ifUnanswered: "again",
    onSettled,
  });
  const revoke = useChange({
    send: revokeApiKey,
    // Reads the list afresh to learn whether the key is gone: true if no entry has its id, which
    // includes an empty list, and undefined, never false, while it is still there.
    ifUnanswered: async (revoked) => (await listApiKeys()).keys.every(({ id }) => id !== revoked) || undefined,
    onSettled,
  });
  const dialog = useOpened<true>();
  const question = useOpened<ApiKeyRecord>();
  // Taken out so that the memoised columns depend on this function and not on the whole dialog
  // state, which changes whenever a key is picked.
  const { open: ask } = question;

  const columns = useMemo<DataTableColumn<ApiKeyRecord>[]>(() => {
    const dateOf = (text: string) => dateFormats(locale).date(new Date(text));
    // A key without an expiry date never expires. The comparison uses the platform's time.
    const isExpired = ({ expiresAt }: ApiKeyRecord) => expiresAt !== null && Date.parse(expiresAt) < platformNow();
    // Header and cells must be hidden at the same container width, or the columns would no longer
    // line up.
    const small = { headerClassName: "@max-2xl:hidden", className: "text-trovela-grey @max-2xl:hidden" };
    return [
      {
        id: "name",
        header: t("name"),
        cell: ({ row: { original } }) => (
          <div>
            <p className="font-medium">{original.label}</p>
            {original.start && <code className="text-trovela-grey text-xs">{original.start}…</code>}
          </div>
        ),
      },
      {
        id: "state",
        header: t("mode"),
        // The order matters: a key that is both expired and switched off shows as expired, and its
        // mode appears only when neither applies.
        cell: ({ row: { original } }) => {
          if (isExpired(original)) return <Badge variant="destructive">{t("expired")}</Badge>;
          if (!original.enabled) return <Badge variant="outline">{t("off")}</Badge>;
          return (
            <Badge variant={original.mode === "live" ? "success" : "secondary"}>{t(`modes.${original.mode}`)}</Badge>
          );
        },
      },
      {
        id: "lastUsed",
        header: t("lastUsed"),
        cell: ({ row: { original } }) => (original.lastRequestAt ? dateOf(original.lastRequestAt) : t("neverUsed")),
        meta: small,
      },
      {
        id: "expires",
        header: t("expires"),
        cell: ({ row: { original } }) => (original.expiresAt ? dateOf(original.expiresAt) : t("noExpiry")),
        meta: { className: "text-trovela-grey" },
      },
      { id: "created", header: t("created"), cell: ({ row }) => dateOf(row.original.createdAt), meta: small },
      {
        id: "actions",
        header: "",
        cell: ({ row: { original } }) => (
          <AdministrationRowAction label={t("revoke.action", { name: original.label })} onClick={() => ask(original)}>
            <Trash2 aria-hidden="true" className="size-4" />
          </AdministrationRowAction>
        ),
        meta: { headerClassName: "w-16" },
      },
    ];
  }, [t, locale, ask]);

  // Used in two places that exclude each other: in the empty state while there are no keys, and in
  // the header once there are some.
  const add = (
    <Button size="chat" className="h-10" onClick={() => dialog.open(true)}>
      <Plus aria-hidden="true" />
      {t("create.title")}
    </Button>
  );
  const list = keys.data;

  // The checks go from failure to loading to access to emptiness. Each relies on those before it:
  // the list's fields can be read only after the skeleton case has returned.
  const content = () => {
    if (hasFailedToLoad(keys)) {
      // Trying again would not grant permission, so this case gets a notice without a retry
      // button.
      if (isApiKeyForbidden(keys.error)) return <Notice title={t("forbidden.title")} text={t("forbidden.text")} />;
      return <LoadFailure message={t("loadFailed")} onRetry={keys.refetch} />;
    }
    if (!list) return <Skeleton className="h-40 w-full rounded-xl" />;
    if (!list.apiAccessEnabled) return <Notice title={t("notEnabled.title")} text={t("notEnabled.text")} />;
    if (list.keys.length === 0) {
      return (
        <div className="rounded-2xl bg-white">
          <EmptyState icon={KeyRound} title={t("empty.title")} description={t("empty.text")} action={add} />
        </div>
      );
    }
    return (
      <DataTable
        columns={columns}
        data={list.keys}
        getRowId={({ id }) => id}
        appearance="administration"
        size="compact"
        ariaLabel={t("title")}
      />
    );
  };

  // The create dialog is keyed by its opening number, so a new number mounts a fresh one and no
  // earlier input carries over.
  return (
    <div className="flex flex-col parts-6">
      <FleetTabHeader
        title={t("title")}
        description={t("description")}
        actions={
          <>
            <DashboardLink
              href={buildPublicSiteUrl(locale, "/developers")}
              target="_blank"
              rel="noopener noreferrer"
              className={cn(buttonVariants({ variant: "outline", size: "chat" }), "h-10")}
            >
              {t("documentation")}
              <ExternalLink aria-hidden="true" />
            </DashboardLink>
            {list?.apiAccessEnabled && list.keys.length > 0 && add}
          </>
        }
      />
      {content()}
      <CreateApiKeyDialog
        key={dialog.opening}
        open={dialog.isOpen}
        availableScopes={list?.availableScopes ?? []}
        isSaving={create.isPending}
        saveError={create.isError ? t(isApiKeyForbidden(create.error) ? "forbidden.text" : "create.failed") : null}
        created={created}
        onCreate={(request) => create.mutate({ ...request, opening: dialog.opening })}
        onClose={dialog.close}
        onClosed={() => {
          // Happens in onClosed rather than onClose, apart from the request to close. It drops
          // both the last error and the secret, so the next opening starts with neither.
          create.reset();
          setCreated(null);
        }}
      />
      <ConfirmDialog
        open={question.isOpen}
        title={t("revoke.title", { name: question.content?.label ?? "" })}
        description={t("revoke.text")}
        error={revoke.isError && t("revoke.failed")}
        cancelLabel={t("cancel")}
        confirmLabel={t("revoke.confirm")}
        isDestructive
        isPending={revoke.isPending}
        onConfirm={() => {
          // Held in a constant because the success message still needs the name after the question
          // has been closed.
          const key = question.content;
          if (!key) return;
          // The question closes on success alone. After a failure it stays open with the error,
          // and the user can confirm again.
          revoke.mutate(key.id, {
            onSuccess() {
              question.close();
              toast.success(t("revoke.done", { name: key.label }));
            },
          });
        }}
        onClose={() => {
          // Clears a failed attempt, whose error would otherwise appear when the next key is asked
          // about.
          revoke.reset();
          question.close();
        }}
      />
    </div>
  );
}

/**
 * Stands in for the table when access is forbidden or not enabled, where the user has nothing to
 * do in this section.
 */
const Notice = ({ title, text }: { title: string; text: string }) => (
  <div className="rounded-2xl bg-white px-6 py-5 text-sm">
    <p className="font-semibold text-base">{title}</p>
    <p className="text-trovela-grey">{text}</p>
  </div>
);
