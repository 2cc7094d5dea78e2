/*
 * Decides which filters an inbox offers and which of its rows pass one. The keys of the icon table
 * are the filter names, and the table of tests is typed by them, so a new filter does not compile
 * until it has a test. A row has to pass that test and hold the searched text; the offer of
 * support and dispatch runs through the same function as the list itself.
 */
import { Bell, Headset, Inbox, type LucideIcon, MessageCircle, Package, UserPlus, Users } from "lucide-react";
import type { InboxListItem } from "./inbox-item";

export type InboxContext = "personal" | "business" | "driver" | "fleet";

const FILTERS = {
  all: Inbox,
  chats: MessageCircle,
  notifications: Bell,
  orders: Package,
  team: Users,
  requests: UserPlus,
  support: Headset,
  dispatch: Headset,
} as const satisfies Record<string, LucideIcon>;

export type InboxFilter = keyof typeof FILTERS;

const FILTERS_OF_CONTEXT: Record<InboxContext, readonly InboxFilter[]> = {
  personal: ["all", "chats", "notifications", "orders"],
  business: ["all", "chats", "notifications", "orders", "team"],
  driver: ["all", "chats", "notifications", "orders"],
  fleet: ["all", "chats", "notifications", "orders", "team", "requests"],
};

export type InboxFilterChoice = { id: InboxFilter; icon: LucideIcon };

/** The ways to cut the list down. Those for support and dispatch stand there while there is something behind them. */
export function inboxFilterChoices(context: InboxContext, items: readonly InboxListItem[]): InboxFilterChoice[] {
  // Asked with no search text, so that typing in the search field cannot make a choice come or go.
  const extra = (["support", "dispatch"] as const).filter((filter) => filterInboxItems(items, filter, "").length > 0);
  return [...FILTERS_OF_CONTEXT[context], ...extra].map((id) => ({ id, icon: FILTERS[id] }));
}

const PASSES: Record<InboxFilter, (item: InboxListItem) => boolean> = {
  all: () => true,
  // Goes by source, not kind: a chat about an order passes here and under "orders" as well.
  chats: ({ source }) => source === "chat",
  notifications: ({ kind }) => kind === "notification",
  orders: ({ kind }) => kind === "order" || kind === "email_review",
  team: ({ kind }) => kind === "team",
  requests: ({ kind }) => kind === "request",
  support: ({ kind }) => kind === "support",
  dispatch: ({ actingActorKey }) => Boolean(actingActorKey),
};

function searchableText({ title, preview, orderId, requestId, notification, participants }: InboxListItem): string {
  // The parts become one text, so a search may run from the end of one into the next.
  const parts = [title, preview, orderId, requestId, notification?.kind, notification?.channelId, ...participants];
  return parts.filter(Boolean).join(" ").toLowerCase();
}

export function filterInboxItems(
  items: readonly InboxListItem[],
  filter: InboxFilter,
  search: string,
): InboxListItem[] {
  // People type an order's number as they read it.
  const wanted = search.trim().toLowerCase().replace(/^#/, "").replace(/\s+/g, " ");
  return items.filter((item) => {
    // A row that is dealt with shows only under "orders" or in a search: "all" with no text drops
    // it, "all" with part of its title finds it.
    if (item.resolved && filter !== "orders" && !wanted) return false;
    return PASSES[filter](item) && (!wanted || searchableText(item).includes(wanted));
  });
}

/**
 * Sorting works in place, hence the copy; rows of the same time keep their order.
 */
export const newestFirst = (items: readonly InboxListItem[]): InboxListItem[] =>
  [...items].sort((one, other) => other.updatedAt.getTime() - one.updatedAt.getTime());
