/*
 * Works out who booked an order and how it came in, in a form ready for display. The sources are
 * the order's parties, its customer, contact and CRM data, and the viewer's own account where the
 * order turns out to be his. Flags about origin, channel and ownership are settled first, because
 * they decide which of these sources may supply a name. An organization's name goes before a
 * person's, and the picture follows the same choice.
 */
import { type Order, OrderOrigin, OrderPartyRole } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";

/** The way by which an order came in. */
export type OrderIntakeKey = "publicBookingPage" | "account" | "email" | "api" | "manual" | "guestPortal";

export type BookerViewer = {
  activeOrganizationId?: string;
  activeOrganizationType?: string;
  activeOrganizationName?: string;
  currentUserId?: string;
  currentUserName?: string;
  currentUserEmail?: string;
};

export type BookerPresentation = {
  primaryName?: string;
  primaryOrganizationType?: string;
  imageUrl?: string;
  /** Who to talk to, where that is not the name above. */
  bookingContactName?: string;
  contactDetail?: string;
  intakeKey: OrderIntakeKey;
  isCurrentAccount: boolean;
  isGuest: boolean;
  linkedUserId?: string;
};

const intakeByChannel = new Map<string, OrderIntakeKey>([
  ["public", "publicBookingPage"],
  ["directed", "account"],
  ["email", "email"],
  ["api", "api"],
  ["manual_pdf", "manual"],
]);

/** Channels whose user is the one who received the order, not the one who booked it. */
const CHANNELS_WITHOUT_ACCOUNT = ["public", "email", "api"];

/**
 * Takes texts in order of preference and skips blank ones. A false is allowed so that callers can
 * write a condition in front of a source.
 */
const firstText = (...texts: (string | false | undefined)[]) =>
  texts.map((text) => (text ? text.trim() : undefined)).find(Boolean);

/**
 * For comparison only, not for display: "Anna  Berg" and "anna berg" count as the same name.
 */
const comparable = (name: string) => name.trim().replace(/\s+/g, " ").toLocaleLowerCase();

const channelOf = (order: Order) => order.bookingChannel.trim().toLowerCase();

/**
 * A known channel decides by itself, also for guests. The fallback counts only for a blank or
 * unlisted channel.
 */
export function orderIntakeKey(order: Order, isGuest: boolean): OrderIntakeKey {
  const fallback = isGuest ? "guestPortal" : order.origin === OrderOrigin.FLEET_INTERNAL ? "manual" : "account";
  return intakeByChannel.get(channelOf(order)) ?? fallback;
}

/** Who booked an order, as far as the viewer may know. */
export function resolveOrderBookerPresentation(order: Order, viewer: BookerViewer = {}): BookerPresentation {
  const isInternal = order.origin === OrderOrigin.FLEET_INTERNAL;
  const isGuest = order.userId.startsWith("guest:");
  // An internal order without a channel. Only then may CRM names stand for the booker below.
  const isTypedIn = isInternal && !channelOf(order);
  const activeOrganizationId = firstText(viewer.activeOrganizationId);
  const isOwned = !isInternal && activeOrganizationId !== undefined && activeOrganizationId === order.organizationId;
  // The same user id is not enough while an organization is active: the order must belong to that
  // organization too.
  const isPlacedByViewer =
    Boolean(viewer.currentUserId) && viewer.currentUserId === order.userId && (!activeOrganizationId || isOwned);

  const company = order.parties.find(({ role }) => role === OrderPartyRole.CUSTOMER_ORG);
  const person = order.parties.find(({ role }) => role === OrderPartyRole.CUSTOMER_USER);
  const { customerParty: customer, bookerContact: contact, crmContext: crm } = order;
  const isCompanyAccount = ["business", "fleet"].includes(viewer.activeOrganizationType ?? "");

  const organizationName = firstText(
    company?.organizationName,
    company?.displayName,
    customer?.badge?.displayName,
    isTypedIn && crm?.crmAccountDisplayName,
    isTypedIn && crm?.contactSnapshot?.name,
    isOwned && isCompanyAccount && viewer.activeOrganizationName,
  );
  const personName = firstText(
    person?.displayName,
    customer?.displayName,
    isPlacedByViewer && (firstText(viewer.currentUserName) ?? viewer.currentUserEmail),
  );
  // For a typed-in order the contact does not become the main name; it can still appear as
  // bookingContactName, since it then differs from an empty primaryName.
  const primaryName =
    organizationName ?? personName ?? (isTypedIn ? undefined : firstText(contact?.name, contact?.phone));
  const contactName = firstText(contact?.name);

  return {
    primaryName,
    primaryOrganizationType: firstText(
      company?.organizationType,
      customer?.badge && "business",
      isOwned && viewer.activeOrganizationType,
    ),
    imageUrl: organizationName
      ? firstText(company?.organizationLogoUrl, customer?.badge?.imageUrl)
      : firstText(person?.avatarUrl, customer?.imageUrl),
    bookingContactName:
      contactName && comparable(contactName) !== comparable(primaryName ?? "") ? contactName : undefined,
    contactDetail: joinFacts([firstText(contact?.phone), firstText(contact?.email)]) || undefined,
    intakeKey: orderIntakeKey(order, isGuest),
    isCurrentAccount: !isInternal && (isOwned || isPlacedByViewer),
    isGuest,
    linkedUserId:
      isGuest || isInternal || CHANNELS_WITHOUT_ACCOUNT.includes(channelOf(order))
        ? undefined
        : firstText(person?.userId, order.userId),
  };
}
