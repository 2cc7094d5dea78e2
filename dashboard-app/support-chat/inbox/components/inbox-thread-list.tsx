/*
 * Renders the inbox entries as a virtualized list of buttons, with placeholders for the first
 * loading and a text for an empty list. Selection is held by the parent: a row reports its id
 * through `onSelect`, and `selectedId` comes back to mark the row. From the kind, source and state
 * of its entry, a row works out its sign, badge, time and unread count.
 */
import { Bell, Inbox, Mail, Package, UserRound, Users } from "lucide-react";
import { memo, type ReactNode } from "react";
import { formatOrderReference } from "#app/orders";
import { platformDate, useToday } from "#app/runtime";
import { deviceTimeZone, formatConversationTime } from "#app/support-chat/messages";
import { InboxAvatar } from "#app/support-chat/thread";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, cn, Skeleton } from "#ui/foundation";
import { VirtualizedCardList } from "#ui/tables";
import type { InboxListItem } from "../rules/inbox-item";
import { THREAD_ID_ATTRIBUTE } from "../rules/inbox-keys";

/**
 * Caps the visible number: 99 is shown as it is, 100 as `99+`. Screen readers still get the exact
 * count.
 */
const MAX_COUNT = 99;
/**
 * A first estimate in pixels for the virtualized list, so it should stay close to the real height
 * if the padding or text size of a row changes.
 */
const ROW_HEIGHT = 63;

type InboxThreadListProps = {
  items: readonly InboxListItem[];
  selectedId: string | undefined;
  isLoading: boolean;
  onSelect: (id: string) => void;
  /** What stands there when nothing is to be shown. */
  empty?: ReactNode;
};

/** Everything in the inbox, a row each. */
export function InboxThreadList({ items, selectedId, isLoading, onSelect, empty }: InboxThreadListProps) {
  const t = useTranslations("dashboardInbox");
  // Placeholders stand in just while there is nothing to show. When the list loads again with
  // entries present, the rows stay.
  if (isLoading && items.length === 0) {
    return (
      <div aria-busy="true">
        {Array.from({ length: 6 }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they never change.
          <div key={index} className="flex items-center gap-3 border-b px-4 py-2.5">
            <Skeleton className="size-10 rounded-full" />
            <div className="flex flex-1 flex-col gap-2">
              <Skeleton className="h-4 w-2/3" />
              <Skeleton className="h-3.5 w-5/6" />
            </div>
          </div>
        ))}
      </div>
    );
  }
  // Reached after loading has ended without entries. An `empty` given by the caller takes the
  // place of the standard text.
  if (items.length === 0) {
    return (
      empty ?? (
        <div className="flex flex-col items-center gap-2 px-6 py-16 text-center text-sm">
          <Inbox aria-hidden="true" className="size-6 text-trovela-grey" />
          <p className="font-semibold">{t("empty.title")}</p>
          <p className="text-trovela-grey">{t("empty.description")}</p>
        </div>
      )
    );
  }
  // Rows are identified by the id of their entry and not by position, so a chat that moves up
  // after a new message keeps its row. `shownKey` passes the selected entry to the list.
  return (
    <VirtualizedCardList
      items={items}
      estimateSize={ROW_HEIGHT}
      gap={0}
      getKey={({ id }) => id}
      shownKey={selectedId}
      hasOwnKeys
      renderItem={(item) => <InboxRow item={item} isSelected={item.id === selectedId} onSelect={onSelect} />}
    />
  );
}

/**
 * Gives the content of the avatar when the kind has its own symbol; what is left is a chat, with a
 * group symbol or the first letter of its title.
 */
function signOf({ kind, isGroup, title }: InboxListItem): ReactNode {
  if (kind === "order") return <Package />;
  if (kind === "email_review") return <Mail />;
  if (kind === "request") return <UserRound />;
  if (kind === "notification") return <Bell />;
  // Spreading the title splits it by code points, so a leading emoji is not cut into half a
  // surrogate pair as `title[0]` would do. An empty title has no first element and gives `#`.
  return isGroup ? <Users /> : ([...title][0]?.toUpperCase() ?? "#");
}

type InboxRowProps = { item: InboxListItem; isSelected: boolean; onSelect: (id: string) => void };

/**
 * With `memo`, a row renders again when its entry, its selection or `onSelect` changes. That saves
 * work only as long as the parent passes the same `onSelect` function and keeps unchanged entries
 * as the same objects.
 */
const InboxRow = memo(function InboxRow({ item, isSelected, onSelect }: InboxRowProps) {
  const t = useTranslations("dashboardInbox");
  const tChat = useTranslations("supportChat");
  const locale = useLocale();
  const { id, kind, title, preview, updatedAt, unreadCount = 0, actingActorKey, listTag, statusBadge, source } = item;
  const isUnread = unreadCount > 0;
  // A review that is resolved loses the warning colours and the review badge, and is tagged like
  // the other entries.
  const isReview = kind === "email_review" && !item.resolved;
  // The first match wins: open review, then a chat held under another acting key, then the list
  // tag for chats and the status for the rest. An order chat with an `actingActorKey` skips the
  // dispatch label and shows its `listTag`, because its source is `chat`.
  const tag = isReview
    ? t("thread.emailReviewBadge")
    : actingActorKey && kind !== "order"
      ? t("filters.dispatch")
      : source === "chat"
        ? listTag
        : statusBadge;
  // The day has to be followed inside the row: `memo` would hold back a new render that comes from
  // the list alone.
  const timeZone = deviceTimeZone();
  // At midnight a time becomes "Yesterday", though nothing about the message has changed.
  useToday(timeZone);
  // A timestamp of 0 stands for no known time here and yields `false`, so the `time` element is
  // left out instead of showing a date in 1970.
  const time =
    updatedAt.getTime() > 0 &&
    formatConversationTime(updatedAt, locale, { yesterday: tChat("yesterday") }, platformDate(), timeZone);
  // The id is also written as an attribute, under the shared name THREAD_ID_ATTRIBUTE, so that a
  // row can be found in the DOM. `aria-current` is left off unselected rows by passing undefined.
  return (
    <button
      type="button"
      {...{ [THREAD_ID_ATTRIBUTE]: id }}
      aria-current={isSelected || undefined}
      onClick={() => onSelect(id)}
      className={cn(
        "flex w-full items-center gap-3 border-b px-4 py-2.5 text-start text-sm outline-none hover:bg-trovela-surface",
        "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
        isSelected && "shadow-[inset_3px_0_0_var(--color-trovela-navy)]",
        isSelected && (isReview ? "bg-amber-surface" : "bg-trovela-navy/6"),
      )}
    >
      <InboxAvatar src={item.avatarUrl} isOrder={kind === "order"}>
        {signOf(item)}
      </InboxAvatar>
      <span className="min-w-0 flex-1">
        <span className="flex items-baseline gap-2">
          <span className={cn("min-w-0 flex-1 truncate", isUnread ? "font-bold" : "font-medium")}>
            {item.orderId ? `${title}, ${formatOrderReference(item.orderId)}` : title}
          </span>
          {time && (
            <time
              dateTime={updatedAt.toISOString()}
              className={cn("shrink-0 text-xs", isUnread ? "font-semibold" : "text-trovela-grey")}
            >
              {time}
            </time>
          )}
        </span>
        <span className="mt-0.5 flex items-center gap-2">
          <span className={cn("min-w-0 flex-1 truncate", !isUnread && "text-trovela-grey")}>
            {preview || t("thread.noPreview")}
          </span>
          {tag && <Badge variant={isReview ? "warning" : "secondary"}>{tag}</Badge>}
          {isUnread && (
            <span className="flex h-4.5 min-w-4.5 items-center justify-center rounded-full bg-trovela-navy px-1 font-semibold text-caps text-white">
              <span aria-hidden="true">{unreadCount > MAX_COUNT ? `${MAX_COUNT}+` : unreadCount}</span>
              <span className="sr-only">{tChat("unreadCountLabel", { count: unreadCount })}</span>
            </span>
          )}
        </span>
      </span>
    </button>
  );
});
