/*
 * Renders the bar above a conversation, with picture, title, optional subtitle and the actions
 * that lead elsewhere. A built-in action appears only if its data is there, and for profile, order
 * and call the matching flag must be set too. The flags decide merely what is shown. The caller
 * can put content of its own before the picture and after the last action.
 */
import { ArrowUpRight, Package, Phone, UserRound, Users } from "lucide-react";
import type { ReactNode } from "react";
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn, Spinner } from "#ui/foundation";
import { ChatTitleText } from "./chat-title-text";
import { InboxAvatar } from "./inbox-avatar";

/**
 * Picks the sign in the avatar: a package for an order, people for a group, a letter for a direct
 * chat. A loaded picture takes the place of any of them.
 */
export type InboxThreadKind = "order" | "group" | "direct";

export type InboxThreadHeaderProps = {
  title: string;
  subtitle?: string;
  kind: InboxThreadKind;
  avatarUrl?: string;
  avatarLabel?: string;
  loading?: boolean;
  counterpartyActorKey?: string;
  canOpenProfile?: boolean;
  /**
   * The profile button needs this, canOpenProfile and a counterpartyActorKey; if one is missing it
   * is left out.
   */
  onOpenProfile?: ((actorKey: string) => void) | undefined;
  /**
   * Stripped of everything but digits and plus signs for the tel link: "+49 (30) 12-34" becomes
   * "+49301234".
   */
  counterpartyPhone?: string;
  canCall?: boolean;
  /**
   * The link built from this is also hidden in narrow windows, even where canViewOrder is set.
   */
  orderHref?: string | undefined;
  canViewOrder?: boolean;
  inboxHref?: string;
  translations?: { openProfile?: string; viewOrder?: string; openInInbox?: string; call?: string };
  /** Further actions, at the end. */
  children?: ReactNode;
  /** Stands before everything else, such as the way back in a narrow window. */
  leading?: ReactNode;
};

/**
 * Built once, and shared by the profile button and the inbox and call links so that they look
 * alike.
 */
const iconButton = cn(buttonVariants({ variant: "ghost", size: "chat" }), "size-9 px-0");

/** With whom one speaks, and the ways on from there. */
export function InboxThreadHeader({
  title,
  subtitle,
  kind,
  avatarUrl,
  avatarLabel,
  loading,
  counterpartyActorKey,
  canOpenProfile,
  onOpenProfile,
  counterpartyPhone,
  canCall,
  orderHref,
  canViewOrder,
  inboxHref,
  translations = {},
  children,
  leading,
}: InboxThreadHeaderProps) {
  const t = useTranslations("dashboardInbox");
  // Defaults apply to each label by itself, so a caller may give only call and keep the other
  // three. They replace undefined alone; an empty string would stay.
  const {
    openProfile = t("thread.openProfile"),
    viewOrder = t("thread.viewOrder"),
    openInInbox = t("openInInbox"),
    call = t("thread.call"),
  } = translations;
  // An empty avatarLabel falls through to the title. Spreading splits by code points, so a title
  // that begins with an emoji does not yield half a character. The title " anna" gives "A", a
  // blank one gives "#".
  const letter = avatarLabel || [...title.trim()][0]?.toUpperCase() || "#";
  return (
    <header className="flex h-16 shrink-0 items-center gap-3 border-b px-4 sm:ps-6">
      {leading}
      <InboxAvatar
        src={avatarUrl}
        isOrder={kind === "order"}
        className={cn(kind !== "order" && "bg-trovela-navy text-white")}
      >
        {kind === "order" ? <Package /> : kind === "group" ? <Users /> : letter}
      </InboxAvatar>
      <div className="min-w-0 flex-1">
        <ChatTitleText title={title} />
        {subtitle && <p className="truncate text-trovela-grey text-xs">{subtitle}</p>}
      </div>
      {loading && <Spinner className="size-4" />}
      {canOpenProfile && counterpartyActorKey && onOpenProfile && (
        <button
          type="button"
          aria-label={openProfile}
          title={openProfile}
          className={iconButton}
          onClick={() => onOpenProfile(counterpartyActorKey)}
        >
          <UserRound aria-hidden="true" />
        </button>
      )}
      {canViewOrder && orderHref && (
        <DashboardLink
          href={orderHref}
          title={viewOrder}
          className={cn(buttonVariants({ variant: "outline", size: "chat" }), "max-sm:hidden")}
        >
          {viewOrder}
        </DashboardLink>
      )}
      {inboxHref && (
        <DashboardLink href={inboxHref} aria-label={openInInbox} title={openInInbox} className={iconButton}>
          <ArrowUpRight aria-hidden="true" />
        </DashboardLink>
      )}
      {canCall && counterpartyPhone && (
        <a
          href={`tel:${counterpartyPhone.replace(/[^\d+]/g, "")}`}
          aria-label={call}
          title={call}
          className={iconButton}
        >
          <Phone aria-hidden="true" />
        </a>
      )}
      {children}
    </header>
  );
}
