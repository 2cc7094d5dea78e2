/*
 * Draws conversations as clickable rows, for support and workspace chats alike, and as a card for
 * a single recent one. `SupportConversationRow` and `WorkspaceConversationRow` translate their
 * item into the plain props of `ConversationRow`, which holds the shared layout. The card has its
 * own layout but uses the same avatar stack, state and time. Nothing here keeps state of its own:
 * a click only reports to `onOpen`.
 */
import { ChevronRight, CircleHelp, Package, Users } from "lucide-react";
import type { ReactNode } from "react";
import { useNow, useRemotePicture } from "#app/runtime";
import { deviceTimeZone, formatConversationTime } from "#app/support-chat/messages";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { useSupportChatContext, type WorkspaceConversationItem } from "../session";
import { SUPPORT_STATES, type SupportConversationItem } from "./conversation-list";

const avatar =
  "flex size-10 shrink-0 items-center justify-center overflow-hidden rounded-full bg-trovela-creme font-semibold text-sm";

/**
 * `direct` has no entry, since such a chat is shown by the first letter of its title instead of an
 * icon.
 */
const KIND_ICONS = { order: Package, group: Users } as const;

/** A chat's picture; without one, a sign of what it is. */
export function ConversationAvatar(props: Pick<WorkspaceConversationItem, "avatarUrl" | "kind" | "title">) {
  const { avatarUrl, kind, title } = props;
  const picture = useRemotePicture(avatarUrl);
  // Without a picture the icon fills the circle, or for a direct chat the first letter does:
  // "anna" gives "A", and an empty title gives "#". Spreading the title splits it by code points,
  // so a character made of two UTF-16 units is not cut in half.
  const Icon = kind === "direct" ? undefined : KIND_ICONS[kind];
  if (!picture) {
    return (
      <span aria-hidden="true" className={avatar}>
        {Icon ? <Icon className="size-5 text-trovela-grey" /> : ([...title][0]?.toUpperCase() ?? "#")}
      </span>
    );
  }
  // With a picture, the icon moves to a small badge in the corner, so a group or order can still
  // be told from a direct chat. The badge sits outside the inner span because that one clips its
  // overflow.
  return (
    <span aria-hidden="true" className="relative shrink-0">
      <span className={avatar}>
        <img src={picture} alt="" className="size-full object-cover" />
      </span>
      {Icon && (
        <span className="absolute -end-1 -bottom-1 rounded-full border bg-white p-0.5">
          <Icon className="size-3" />
        </span>
      )}
    </span>
  );
}

/** The team's faces; without any, the sign of support. */
export function SupportAvatarStack() {
  const { config } = useSupportChatContext();
  const faces = config.teamAvatars.slice(0, 3);
  // The brand picture stands in only when the team has no faces at all. If it is undefined too,
  // the list stays empty and the sign below is drawn. The url serves as the key of each image, so
  // the urls have to differ from one another.
  const pictures = faces.length > 0 ? faces : [config.brandAvatarUrl].filter((url) => url !== undefined);
  if (pictures.length === 0) {
    return (
      <span aria-hidden="true" className={cn(avatar, "bg-[var(--scw-accent,#192338)] text-white")}>
        <CircleHelp className="size-5" />
      </span>
    );
  }
  return (
    <span aria-hidden="true" className="flex shrink-0 -space-x-3">
      {pictures.map((url) => (
        <img key={url} src={url} alt="" className="size-10 rounded-full border-2 border-white object-cover" />
      ))}
    </span>
  );
}

/**
 * Gives back a function instead of a text, so that a component calls the hook once at its top and
 * may format dates wherever it needs them. All dates of one render are measured against the same
 * `now`. A missing date is passed on to the formatter as it is.
 */
export function useConversationTime(locale: string): (date: Date | undefined) => string {
  const t = useTranslations("supportChat");
  const now = new Date(useNow());
  return (date) => formatConversationTime(date, locale, { yesterday: t("yesterday") }, now, deviceTimeZone());
}

type ConversationRowProps = {
  picture: ReactNode;
  title: string;
  meta?: ReactNode;
  preview: string;
  time: string;
  unreadCount: number;
  onOpen: () => void;
};

/**
 * An empty preview is replaced by a translated text, while an empty time also drops the dot that
 * would stand before it. The number of unread messages is not drawn: it shows as bold text and a
 * red dot, and only the dot's label names the count for screen readers.
 */
function ConversationRow({ picture, title, meta, preview, time, unreadCount, onOpen }: ConversationRowProps) {
  const t = useTranslations("supportChat");
  const isUnread = unreadCount > 0;
  return (
    <li>
      <button
        type="button"
        onClick={onOpen}
        className="flex w-full items-center gap-3 px-4 py-3 text-start text-sm outline-none hover:bg-[var(--scw-hover,#f4f5f7)] focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset"
      >
        {picture}
        <span className="flex min-w-0 flex-1 flex-col">
          <span className="flex items-center gap-2">
            <span className={cn("truncate", isUnread ? "font-semibold" : "font-medium")}>{title}</span>
            {meta}
          </span>
          <span className="flex text-trovela-grey text-xs">
            <span className={cn("truncate", isUnread && "font-semibold text-trovela-navy")}>
              {preview || t("messagesNoPreview")}
            </span>
            {time && <span className="shrink-0">&nbsp;· {time}</span>}
          </span>
        </span>
        {isUnread && (
          <span
            role="img"
            aria-label={t("unreadCountLabel", { count: unreadCount })}
            className="size-2.5 shrink-0 rounded-full bg-destructive"
          />
        )}
      </button>
    </li>
  );
}

function SupportState({ status }: Pick<SupportConversationItem, "status">) {
  const t = useTranslations("supportChat.state");
  // A protobuf enum can arrive with a number this build does not know, for which the table has no
  // entry. Entry 0, the unknown state, is then used, since destructuring undefined would throw.
  const { label, dot } = SUPPORT_STATES[status] ?? SUPPORT_STATES[0];
  return (
    <span className="flex shrink-0 items-center gap-1 text-trovela-grey text-xs">
      <span aria-hidden="true" className={cn("size-1.5 rounded-full", dot)} />
      {t(label)}
    </span>
  );
}

type SupportConversationRowProps = { item: SupportConversationItem; locale: string; onOpen: (id: string) => void };

/**
 * Each support row has the same title and picture, so state, preview and time are what tell two of
 * them apart. `onOpen` receives just the id here, whereas a workspace row hands over its whole
 * item.
 */
export function SupportConversationRow({ item, locale, onOpen }: SupportConversationRowProps) {
  const t = useTranslations("supportChat");
  const timeOf = useConversationTime(locale);
  return (
    <ConversationRow
      picture={<SupportAvatarStack />}
      title={t("fallbackAgentName")}
      meta={<SupportState status={item.status} />}
      preview={item.lastMessagePreview}
      time={timeOf(item.lastMessageAt)}
      unreadCount={item.unreadCount}
      onOpen={() => onOpen(item.id)}
    />
  );
}

type WorkspaceConversationRowProps = {
  item: WorkspaceConversationItem;
  locale: string;
  onOpen: (item: WorkspaceConversationItem) => void;
};

/**
 * The item is spread into the avatar, which picks out its picture, kind and title. Tag and
 * subtitle each appear only when they are not empty; the subtitle may be cut short, but the tag
 * keeps its full width.
 */
export function WorkspaceConversationRow({ item, locale, onOpen }: WorkspaceConversationRowProps) {
  const timeOf = useConversationTime(locale);
  return (
    <ConversationRow
      picture={<ConversationAvatar {...item} />}
      title={item.title}
      meta={
        <>
          {item.tag && <span className="shrink-0 rounded bg-trovela-creme px-1.5 text-xs">{item.tag}</span>}
          {item.subtitle && <span className="truncate text-trovela-grey text-xs">{item.subtitle}</span>}
        </>
      }
      preview={item.preview}
      time={timeOf(item.lastMessageAt)}
      unreadCount={item.unreadCount}
      onOpen={() => onOpen(item)}
    />
  );
}

type HomeRecentConversationCardProps = SupportConversationRowProps & { cardClassName?: string };

/** The latest question, on the widget's first page. */
export function HomeRecentConversationCard({ item, locale, onOpen, cardClassName }: HomeRecentConversationCardProps) {
  const t = useTranslations("supportChat");
  const timeOf = useConversationTime(locale);
  const isUnread = item.unreadCount > 0;
  // The preview is the main line here, as the heading already says what the card is about. Only
  // the button opens the conversation; the heading stays outside it.
  return (
    <section className={cn("rounded-xl border bg-white text-sm", cardClassName)}>
      <h3 className="px-4 pt-3 font-semibold">{t("homeRecentTitle")}</h3>
      <button
        type="button"
        onClick={() => onOpen(item.id)}
        className="flex w-full items-center gap-3 rounded-xl px-4 py-3 text-start outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <SupportAvatarStack />
        <span className="flex min-w-0 flex-1 flex-col">
          <span className={cn("truncate", isUnread && "font-semibold")}>
            {item.lastMessagePreview || t("messagesNoPreview")}
          </span>
          <span className="flex items-center gap-2 text-trovela-grey text-xs">
            <SupportState status={item.status} />
            {timeOf(item.lastMessageAt)}
          </span>
        </span>
        {isUnread && (
          <span
            role="img"
            aria-label={t("unreadCountLabel", { count: item.unreadCount })}
            className="size-2.5 rounded-full bg-destructive"
          />
        )}
        <ChevronRight aria-hidden="true" className="size-4 shrink-0 text-trovela-grey" />
      </button>
    </section>
  );
}
