/*
 * Fills a drawer that shows either the list of members with unfinished accounts or, once a member
 * is chosen, a preview of the reminder for that member. The caller owns which member is chosen and
 * whether the drawer is open; this code reports choices through callbacks. The preview is fetched
 * first, and its fingerprint goes back with the send, which ties the reminder to the text on
 * screen. After a send the organization's list is invalidated and a confirmation takes the place
 * of the preview.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { ArrowLeft, ChevronRight, CircleCheck, RotateCw } from "lucide-react";
import type { ReactNode } from "react";
import { DashboardApiError } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DrawerCloseButton, DrawerTitle, EntityDrawerShell } from "#ui/overlays";
import {
  type MemberSetupEntry,
  type MemberSetupPreview,
  previewFleetMemberSetup,
  sendFleetMemberSetupReminder,
} from "../data/member-setup-client";
import { fleetMemberSetupQueryKeys } from "../data/use-member-setup";

/**
 * Translates error codes of the API into the last part of a translation key under "errors". Two
 * codes share "noLongerPending", because for the user a member who is gone and one who is done
 * come to the same. A new value here needs a text of that name.
 */
const REFUSALS = new Map([
  ["rate_limited", "cooldown"],
  ["preview_changed", "changed"],
  ["setup_not_pending", "noLongerPending"],
  ["not_found", "noLongerPending"],
  ["no_contact", "noContact"],
  ["workspace_changed", "workspaceChanged"],
] as const);

/**
 * The union of the codes above, taken from the map so that the two can't drift apart.
 */
type RefusalCode = Parameters<typeof REFUSALS.get>[0];

/**
 * Picks the message for a failed request. A DashboardApiError with the code "rate_limited" gives
 * "cooldown"; an unlisted code, or an error of another class, gives the fallback, "send" or
 * "preview". The cast below only satisfies the map's key type, since an unknown code or undefined
 * is simply not found.
 */
function problemKey(error: unknown, otherwise: "send" | "preview") {
  const code = error instanceof DashboardApiError ? error.code : undefined;
  return REFUSALS.get(code as RefusalCode) ?? otherwise;
}

export type MemberSetupReminderProps = {
  /**
   * With null no preview is rendered, even if a member is chosen. It is also the drawer's key, so
   * another organization starts with a fresh drawer.
   */
  organizationId: string | null;
  members: readonly MemberSetupEntry[];
  open: boolean;
  /**
   * Decides between the two views: null shows the list, an id shows that member's preview.
   */
  memberId: string | null;
  /** The list of members was the way in, or is what is shown. */
  overview: boolean;
  /**
   * Called with null by the back button, which leads to the list again.
   */
  onSelectMember: (memberId: string | null) => void;
  onOpenChange: (open: boolean) => void;
};

/** What members have left open in their accounts, and a reminder for each. */
export function MemberSetupReminder(props: MemberSetupReminderProps) {
  const { organizationId, members, open, memberId, overview, onSelectMember, onOpenChange } = props;
  const t = useTranslations("fleetMemberSetup");
  // May be undefined while memberId is set, for instance when a reloaded list no longer has the
  // member. The title then falls back to the unknown name, and the preview stays, as it needs
  // nothing but the id.
  const member = members.find((entry) => entry.memberId === memberId);
  const close = () => onOpenChange(false);
  // Uses || so that a name made up of blanks, trimmed to nothing, gets the fallback as well as a
  // missing one.
  const nameOf = (entry: MemberSetupEntry | undefined) => entry?.name?.trim() || t("unknownMember");
  const title = memberId ? nameOf(member) : t("overviewTitle");

  return (
    <EntityDrawerShell
      // Nothing of one organization's drawer is left in that of another.
      key={organizationId}
      open={open}
      onOpenChange={onOpenChange}
      state="ready"
      header={
        <>
          <DrawerCloseButton />
          <DrawerTitle className="text-trovela-navy text-xl">{title}</DrawerTitle>
          {!memberId && <p className="text-sm text-trovela-grey">{t("memberCount", { count: members.length })}</p>}
          {memberId && overview && (
            <Button variant="ghost" size="chat" className="-ms-3 mt-2" onClick={() => onSelectMember(null)}>
              <ArrowLeft aria-hidden="true" />
              {t("back")}
            </Button>
          )}
        </>
      }
      footer={
        <Button variant="secondary" size="chat" className="h-10" onClick={close}>
          {t("close")}
        </Button>
      }
      skeleton={null}
      errorContent={null}
    >
      {open && memberId && organizationId && (
        <ReminderPreview key={memberId} organizationId={organizationId} memberId={memberId} />
      )}
      {open && !memberId && (
        <ul>
          {members.map((entry) => (
            <li key={entry.memberId} className="border-trovela-creme border-b">
              <button
                type="button"
                onClick={() => onSelectMember(entry.memberId)}
                className="flex w-full items-center gap-3 px-6 py-3 text-start text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
              >
                <span className="min-w-0 flex-1">
                  <span className="block truncate font-medium">{nameOf(entry)}</span>
                  <span className="text-trovela-grey text-xs">{t(`steps.${entry.currentStep}.title`)}</span>
                </span>
                <ChevronRight aria-hidden="true" className="size-4 text-trovela-grey" />
              </button>
            </li>
          ))}
        </ul>
      )}
    </EntityDrawerShell>
  );
}

/**
 * Loads and sends for a single member. The drawer keys it by memberId and renders it only while
 * open, so choosing another member or closing drops the confirmation and errors of the previous
 * one.
 */
function ReminderPreview({ organizationId, memberId }: { organizationId: string; memberId: string }) {
  const t = useTranslations("fleetMemberSetup");
  const locale = useLocale();
  const queryClient = useQueryClient();
  // Nothing is kept: with both times at zero, each opening fetches a new preview instead of
  // showing an earlier one. Failures aren't retried by themselves, so a refusal is shown at once
  // and the user decides. The locale is part of the key, because the request asks for the preview
  // in that language.
  const preview = useQuery({
    queryKey: fleetMemberSetupQueryKeys.preview(organizationId, memberId, locale),
    // Passing the signal on lets the query library abort the request when the preview is no longer
    // wanted.
    queryFn: ({ signal }) => previewFleetMemberSetup(organizationId, memberId, locale, signal),
    staleTime: 0,
    gcTime: 0,
    retry: false,
    meta: { silent: true },
  });
  const reminder = useChange({
    // Takes the fingerprint from the preview given to mutate, never from a later one. The API's
    // refusal "preview_changed" has its own message, and refreshing brings a new fingerprint to
    // send with.
    send: ({ fingerprint }: MemberSetupPreview, requestId) =>
      sendFleetMemberSetupReminder(organizationId, { member: { memberId }, locale, fingerprint, requestId }),
    ifUnanswered: "again",
    // Returns the promise of the invalidation, so whoever awaits this callback also waits for the
    // list.
    onSuccess: () => queryClient.invalidateQueries({ queryKey: fleetMemberSetupQueryKeys.list(organizationId) }),
  });
  // Clears the outcome of the last send before loading, or its error would stand beside a preview
  // it doesn't belong to.
  const refresh = () => {
    reminder.reset();
    preview.refetch();
  };
  // Shared by the failure view and the preview view. It is disabled during a fetch, so clicks
  // don't pile up.
  const refreshButton = (
    <Button variant="outline" size="chat" className="h-10" disabled={preview.isFetching} onClick={refresh}>
      <RotateCw aria-hidden="true" />
      {t("refreshPreview")}
    </Button>
  );

  // Tested before the state of the preview, so that a later fetch can't bring the send button back
  // after a success. It stays until this component is unmounted.
  if (reminder.isSuccess) {
    return (
      <div role="status" className="flex flex-col items-center gap-2 px-6 py-12 text-center text-sm">
        <CircleCheck aria-hidden="true" className="size-10 text-green-text" />
        <p className="font-semibold text-base">{t("queued")}</p>
        <p className="text-trovela-grey">{t("queuedDescription")}</p>
      </div>
    );
  }
  // True only while there is neither data nor an error. Refreshing a preview that is already there
  // leaves it on screen with both buttons disabled.
  if (preview.isPending) {
    return (
      <p role="status" className="flex items-center gap-2 px-6 py-8 text-sm text-trovela-grey">
        <Spinner />
        {t("loading")}
      </p>
    );
  }
  // A failed refresh ends up here too, although older data may still exist, so an outdated preview
  // can't be sent. An answer without data isn't a failure and gets a neutral text instead of an
  // alert.
  if (preview.isError || !preview.data) {
    return (
      <div className="flex flex-col items-start gap-4 px-6 py-8 text-sm">
        {preview.isError ? (
          <p role="alert" className="text-destructive">
            {t(`errors.${problemKey(preview.error, "preview")}`)}
          </p>
        ) : (
          <p className="text-trovela-grey">{t("empty")}</p>
        )}
        {refreshButton}
      </div>
    );
  }

  // The send button below passes on this same preview.data, and it is locked during a refresh, so
  // what is sent matches what is shown.
  const { currentStep, recipient, channel, message } = preview.data;
  return (
    <div className="flex flex-col gap-5 px-6 py-5 text-sm">
      <div>
        <p className="text-trovela-grey text-xs">{t("currentStep")}</p>
        <p className="font-semibold text-base">{t(`steps.${currentStep}.title`)}</p>
        <p className="text-trovela-grey">{t(`steps.${currentStep}.description`)}</p>
      </div>
      <dl className="grid grid-cols-[7rem_1fr] gap-y-2">
        <Fact label={t("recipient")}>{recipient}</Fact>
        <Fact label={t("channel")}>{t(`channels.${channel}`)}</Fact>
        <Fact label={t("messagePreview")}>
          <span className="whitespace-pre-line">{message}</span>
        </Fact>
      </dl>
      {reminder.isError && (
        <p role="alert" className="text-destructive">
          {t(`errors.${problemKey(reminder.error, "send")}`)}
        </p>
      )}
      <div className="flex flex-wrap gap-2">
        <Button
          size="chat"
          className="h-10"
          disabled={reminder.isPending || preview.isFetching}
          onClick={() => reminder.mutate(preview.data as MemberSetupPreview)}
        >
          {reminder.isPending && <Spinner />}
          {t(reminder.isPending ? "sending" : "send")}
        </Button>
        {refreshButton}
      </div>
    </div>
  );
}

/**
 * Returns a fragment because both elements must be direct children of the dl, whose grid puts them
 * into its two columns.
 */
function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <>
      <dt className="text-trovela-grey">{label}</dt>
      <dd className="min-w-0 break-words">{children}</dd>
    </>
  );
}
