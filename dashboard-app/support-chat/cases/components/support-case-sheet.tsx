/*
 * Shows one reported issue in a drawer: its status, its timeline, the reporter's note and the way
 * to reach support. The issue is loaded while the sheet is open and fetched again when the user's
 * inbox topic reports something. Once it has a linked conversation and the platform supports chat,
 * an effect opens the chat widget and closes the sheet, which renders nothing from then on. Until
 * that happens, the chat section offers a check for the chat, an email button, or a note that the
 * chat is not available to this user.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Mail, RotateCw } from "lucide-react";
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from "react";
import { issueUpdatedAt, useOrderIssue } from "#app/orders";
import {
  DashboardLink,
  DISPLAY_TIME_ZONE,
  openSupportEmail,
  useDashboardPlatform,
  useOnboardingStatus,
  useSession,
} from "#app/runtime";
import { openSupportWidget } from "#app/runtime/support-widget";
import { useTopicRefresh } from "#app/support-chat/notifications";
import { SUPPORT_EMAIL } from "#sdk/addresses";
import { buildChatInboxTopic } from "#sdk/gateway";
import type { OrderIssue } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, buttonVariants, cn, Skeleton } from "#ui/foundation";
import { DrawerCloseButton, DrawerTitle, EntityDrawerShell } from "#ui/overlays";
import { caseTimelineKey, visibleCaseTimeline } from "../rules/support-cases";
import { CaseStatusBadge, useIssueTypeLabel } from "./case-state";

export type SupportCaseSheetProps = {
  orderId: string;
  issueId: string;
  open: boolean;
  /**
   * Also called with false by the sheet itself when the chat takes over, so the parent has to
   * update `open` in response.
   */
  onOpenChange: (open: boolean) => void;
  /** Where the workspace lists its orders; leads to this one. */
  ordersHref?: string;
};

/** What support does about an issue. As soon as there is a chat about it, that opens in its place. */
export function SupportCaseSheet({ orderId, issueId, open, onOpenChange, ordersHref }: SupportCaseSheetProps) {
  const t = useTranslations("helpSupport");
  const { capabilities } = useDashboardPlatform();
  const typeLabel = useIssueTypeLabel();
  const formatTime = useCaseTimeFormat();
  // Nothing is requested while the sheet is closed, so a parent may keep it mounted.
  const { data, isPending, isFetching, refetch } = useOrderIssue(orderId, issueId, { enabled: open });
  const issue = data?.issue;

  // Whatever support does about the case, it also tells the user's inbox.
  const organizationId = useOnboardingStatus().data?.activeOrganizationId;
  const userId = useSession().data?.user.id;
  // The topic belongs to the user's inbox and not to this case, so news about another case causes
  // a refetch too. It is built only while the sheet is open and both ids are known.
  useTopicRefresh(open && organizationId && userId ? buildChatInboxTopic(organizationId, userId) : undefined, () =>
    refetch(),
  );

  // Empty while the sheet is closed, where the platform has no chat, or before a conversation is
  // linked. A value here means that the chat takes over.
  const conversationId = (open && capabilities.supportChat && issue?.linkedConversationId) || "";
  // The conversation that was last handed over. It is a ref because changing it must not cause a
  // render.
  const handedOver = useRef("");
  // An effect event sees the latest `onOpenChange` without being a dependency, so a parent that
  // passes a new function on each render does not run the effect again.
  const handOver = useEffectEvent(() => {
    openSupportWidget({ conversationId });
    onOpenChange(false);
  });
  useEffect(() => {
    // Closing resets the memory, so opening the same case again leads to its chat again. While the
    // sheet stays open, the check below keeps one conversation from being opened twice.
    if (!open) handedOver.current = "";
    if (!conversationId || handedOver.current === conversationId) return;
    handedOver.current = conversationId;
    handOver();
  }, [open, conversationId]);
  // Hides the sheet before the effect has run, so the case does not flash up in front of the chat.
  // All hooks have to stay above this return.
  if (conversationId) return null;

  const updatedAt = issue && issueUpdatedAt(issue);
  // The chat about what somebody else has reported is his.
  const isOthers =
    !issue?.linkedConversationId && issue?.timelineEvents.some(({ eventType }) => eventType === "conversation_linked");
  // A loaded issue counts as ready even during a refetch, so the content stays in place. Without
  // one, a pending request shows the skeleton and anything else the not-found text.
  return (
    <EntityDrawerShell
      open={open}
      onOpenChange={onOpenChange}
      state={issue ? "ready" : isPending ? "loading" : "error"}
      liveMessage={issue && t("caseSheet.title")}
      header={
        issue && (
          <>
            <DrawerCloseButton />
            <DrawerTitle className="font-semibold text-xl">{t("caseSheet.title")}</DrawerTitle>
            <div className="flex flex-wrap items-center gap-2 pt-2 text-sm">
              <CaseStatusBadge status={issue.supportStatus} />
              <span>{typeLabel(issue.issueType)}</span>
              {updatedAt && <time className="ms-auto text-trovela-grey tabular-nums">{formatTime(updatedAt)}</time>}
            </div>
          </>
        )
      }
      actions={
        ordersHref && (
          <DashboardLink
            href={`${ordersHref}?orderId=${encodeURIComponent(orderId)}`}
            className={cn(buttonVariants({ variant: "outline", size: "chat" }))}
          >
            {t("orderHelpViewOrder")}
          </DashboardLink>
        )
      }
      skeleton={
        <div className="flex flex-col gap-4 p-6">
          <DrawerTitle className="sr-only">{t("caseSheet.title")}</DrawerTitle>
          <Skeleton className="h-7 w-1/2" />
          <Skeleton className="h-5 w-3/4" />
          <Skeleton className="h-32 w-full" />
        </div>
      }
      errorContent={
        <div className="flex h-full items-center justify-center p-6">
          <DrawerCloseButton />
          <DrawerTitle className="text-center font-normal text-sm text-trovela-grey">
            {t("caseSheet.notFound")}
          </DrawerTitle>
        </div>
      }
    >
      {issue && (
        <div className="flex flex-col gap-6 p-6 text-sm">
          <CaseSection title={t("caseSheet.chatTitle")}>
            {isOthers ? (
              <p className="text-trovela-grey">{t("caseSheet.chatUnavailable")}</p>
            ) : capabilities.supportChat ? (
              <SupportCasePendingChat isChecking={isFetching} onCheck={() => refetch()} />
            ) : (
              <SupportCaseEmailFallback />
            )}
          </CaseSection>
          <CaseTimeline issue={issue} />
          {issue.note && (
            <CaseSection title={isOthers ? typeLabel(issue.issueType) : t("caseSheet.yourNote")}>
              <p className="whitespace-pre-wrap break-words">{issue.note}</p>
            </CaseSection>
          )}
        </div>
      )}
    </EntityDrawerShell>
  );
}

function CaseSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="flex flex-col gap-2">
      <h3 className="font-semibold">{title}</h3>
      {children}
    </section>
  );
}

/**
 * Formats in the user's language but in the fixed display time zone, so that a case shows the same
 * times on each device.
 */
function useCaseTimeFormat(): (date: Date) => string {
  const format = new Intl.DateTimeFormat(useLocale(), {
    timeZone: DISPLAY_TIME_ZONE,
    day: "2-digit",
    month: "2-digit",
    year: "numeric",
    hour: "2-digit",
    minute: "2-digit",
  });
  // `Intl.DateTimeFormat` throws a RangeError for an invalid date, which would break the whole
  // drawer; such a date gives an empty text instead.
  return (date) => (Number.isNaN(date.getTime()) ? "" : format.format(date));
}

function CaseTimeline({ issue }: { issue: OrderIssue }) {
  const t = useTranslations("helpSupport.caseSheet");
  const formatTime = useCaseTimeFormat();
  const events = visibleCaseTimeline(issue.timelineEvents);
  // Drops the heading as well when no event is visible to the user.
  if (events.length === 0) return null;
  return (
    <CaseSection title={t("timelineTitle")}>
      <ol className="flex flex-col gap-3 border-s ps-4">
        {events.map(({ id, eventType, occurredAt }) => {
          // Event types that the key table does not know still get a line, with a general text.
          const key = caseTimelineKey(eventType);
          return (
            <li key={id} className="flex justify-between gap-4">
              <span>{key ? t(`timeline.${key}`) : t("timelineFallback")}</span>
              {occurredAt && (
                <time className="shrink-0 text-trovela-grey tabular-nums">{formatTime(timestampDate(occurredAt))}</time>
              )}
            </li>
          );
        })}
      </ol>
    </CaseSection>
  );
}

/**
 * Shown while no conversation is linked yet. `onCheck` refetches the issue; if the answer names a
 * conversation, the sheet hands over to the chat by itself. The button is disabled during any
 * fetch, including one that the inbox topic started.
 */
function SupportCasePendingChat({ isChecking, onCheck }: { isChecking: boolean; onCheck: () => void }) {
  const t = useTranslations("helpSupport.caseSheet");
  return (
    <div className="flex flex-col items-start gap-3 rounded-lg bg-trovela-surface p-4">
      <div>
        <p className="font-medium">{t("chatPendingTitle")}</p>
        <p className="text-trovela-grey">{t("chatPending")}</p>
      </div>
      <Button variant="outline" size="chat" disabled={isChecking} onClick={onCheck}>
        <RotateCw aria-hidden="true" className={cn(isChecking && "animate-spin motion-reduce:animate-none")} />
        {t("retryChat")}
      </Button>
    </div>
  );
}

function SupportCaseEmailFallback() {
  const t = useTranslations("helpSupport");
  const [hasFailed, setFailed] = useState(false);
  return (
    <div className="flex flex-col items-start gap-3 rounded-lg bg-trovela-surface p-4">
      <p>{t("caseSheet.chatHostUnavailable")}</p>
      <Button
        variant="outline"
        size="chat"
        onClick={() => {
          // Clears the message of an earlier attempt, so that the alert on screen belongs to the
          // latest one.
          setFailed(false);
          openSupportEmail().catch(() => setFailed(true));
        }}
      >
        <Mail aria-hidden="true" />
        {t("emailSupport")}
      </Button>
      {hasFailed && (
        <p role="alert" className="text-destructive">
          {t("caseSheet.emailLaunchFailed", { email: SUPPORT_EMAIL })}
        </p>
      )}
    </div>
  );
}
