/*
 * Shows one notice with a link to its subject and a button to dismiss it. The target is resolved
 * to an address within the workspace or outside it, and the kind of address decides how the link
 * behaves. Dismissing goes through `useChange`, which can look the notice up again if the server's
 * answer is lost, and success tells the parent that the entry is gone. The header with the way
 * back is shared with the driver request view.
 */
import { useQueryClient } from "@tanstack/react-query";
import { ArrowLeft, Bell } from "lucide-react";
import { DashboardLink, dateFormats, findListed, isExternalHref, pagesByToken } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type InboxNotification,
  type NotificationAction,
  notificationActionHref,
  notificationInbox,
  type WorkspaceBasePath,
} from "#app/support-chat/notifications";
import { InboxAvatar } from "#app/support-chat/thread";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn } from "#ui/foundation";
import { toast } from "#ui/toast";
import { refreshAfterLifecycleNotification } from "../data/refresh-after-notification";

/**
 * Partial on purpose: a type without an entry falls back to the general `openAction` label, so a
 * new type still gets a button text.
 */
const ACTION_LABELS: Partial<
  Record<NotificationAction["type"], "openChat" | "openMarketplace" | "viewOrder" | "viewCase" | "openTour">
> = {
  conversation: "openChat",
  fleet_marketplace: "openMarketplace",
  order: "viewOrder",
  support_case: "viewCase",
  tour: "openTour",
};

type DetailBackProps = { title: string; subtitle?: string | undefined; onBack: (() => void) | undefined };

/** In a narrow window, the way back to the list. */
export function DetailBack({ title, subtitle, onBack }: DetailBackProps) {
  const t = useTranslations("dashboardInbox");
  // Without a way back the whole header is left out, title and subtitle included.
  if (!onBack) return null;
  return (
    <header className="flex h-16 shrink-0 items-center gap-2 border-b px-4">
      <button
        type="button"
        aria-label={t("back")}
        title={t("back")}
        onClick={onBack}
        className={cn(buttonVariants({ variant: "ghost", size: "chat" }), "size-9 px-0")}
      >
        <ArrowLeft aria-hidden="true" />
      </button>
      <div className="min-w-0">
        <h2 className="truncate font-semibold">{title}</h2>
        {subtitle && <p className="truncate text-trovela-grey text-xs">{subtitle}</p>}
      </div>
    </header>
  );
}

type NotificationDetailProps = {
  notification: InboxNotification;
  target: NotificationAction | undefined;
  basePath: WorkspaceBasePath;
  scope: { organizationId: string | undefined; userId: string };
  onBack: (() => void) | undefined;
  onDismissed: () => void;
};

/** A notice with the way to what it is about. */
export function NotificationDetail({
  notification,
  target,
  basePath,
  scope,
  onBack,
  onDismissed,
}: NotificationDetailProps) {
  const t = useTranslations("dashboardInbox");
  const tToast = useTranslations("settingsPage.toast");
  const locale = useLocale();
  const queryClient = useQueryClient();
  const { id, title, body, createdAt, dismissedAt, data } = notification;
  // Undefined when the target leads nowhere, in which case no link is rendered.
  const href = notificationActionHref(target, basePath);
  const labelKey = target && ACTION_LABELS[target.type];
  const ownLabel = target?.type === "external_link" ? target.label : undefined;
  // An external link may bring its own label, which goes first. Otherwise an `order` gives
  // `notification.viewOrder`, and a missing target or unlisted type gives
  // `notification.openAction`.
  const label = ownLabel ?? t(`notification.${labelKey ?? "openAction"}`);
  // The empty address just satisfies the type, since the link is rendered when `href` is set. Both
  // forms of the link share these properties.
  const link = { href: href ?? "", className: buttonVariants({ size: "chat" }), children: label };
  // An outside address opens in a new tab. An inside one stays in the dashboard, and its click
  // also refreshes cached data, so the page it leads to does not show the state from before the
  // notice.
  const isOutside = href !== undefined && isExternalHref(href);

  const dismissal = useChange({
    // Dismissing marks the notice as read in the same request, so it does not go on counting as
    // unread.
    send: () => notificationInbox.updateNotificationState(id, { read: true, dismissed: true }),
    async ifUnanswered() {
      // Dismissed notices have to be included: if the lost request did get through, the notice
      // sought is now one of them.
      const read = (cursor: string) => notificationInbox.listNotifications({ includeDismissed: true, cursor });
      // Goes through the pages by their cursor, looking for this id.
      const notice = await findListed("notifications", pagesByToken(read), (listed) => listed.id === id);
      // A notice without `dismissedAt` counts as not found, because the change has not taken
      // effect on the server.
      return notice?.dismissedAt ? notice : undefined;
    },
    onSuccess: onDismissed,
    onError: () => void toast.error(tToast("unexpectedError")),
  });

  // A notice that is already dismissed has no button for it, and while a dismissal is running the
  // button is disabled, so a second click sends nothing.
  return (
    <div className="flex h-full flex-col bg-white">
      <DetailBack title={t("filters.notifications")} onBack={onBack} />
      <article className="mx-auto flex w-full max-w-140 flex-col gap-4 p-6 lg:pt-16">
        <InboxAvatar>
          <Bell />
        </InboxAvatar>
        <div>
          <h2 className="font-semibold text-lg">{title}</h2>
          <time dateTime={createdAt} className="text-trovela-grey text-xs">
            {dateFormats(locale).moment(new Date(createdAt))}
          </time>
        </div>
        {body && <p className="whitespace-pre-line">{body}</p>}
        <div className="flex flex-wrap gap-2">
          {href &&
            (isOutside ? (
              <DashboardLink {...link} target="_blank" rel="noreferrer" />
            ) : (
              <DashboardLink {...link} onClick={() => refreshAfterLifecycleNotification(queryClient, data, scope)} />
            ))}
          {!dismissedAt && (
            <Button variant="outline" size="chat" disabled={dismissal.isPending} onClick={() => dismissal.mutate()}>
              {t("notification.dismiss")}
            </Button>
          )}
        </div>
      </article>
    </div>
  );
}
