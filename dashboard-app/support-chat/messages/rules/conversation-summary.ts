/*
 * Builds what a list shows of a conversation: title, second line, badge, search terms and whether
 * the inbox should hide it. The viewer's own keys go into the choice of counterparts, from whom
 * the names and flags are then derived. The conversation's sort picks the rule for the title, and
 * for orders the viewer matters too. An empty string stands for "not known" throughout and hands
 * over to the next fallback, so the order of the alternatives decides what is shown.
 */
import { formatOrderReference } from "#app/orders";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";
import { type Participant, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { joinFacts } from "#sdk/locale";
import { type ChatTranslator, isPersonalName, participantRoleLabel } from "./author-label";
import {
  conversationCounterparts,
  conversationSort,
  isPlaceholderParticipant,
  isSystemParticipant,
  isTrue,
} from "./conversation-people";

export type ConversationViewer = "customer" | "driver" | "dashboard" | "default";

export type ConversationViewOptions = {
  currentActorKey: string;
  /** Further names under which the viewer writes, such as the dispatch desk's. */
  ownActorKeys?: readonly string[];
  viewer?: ConversationViewer;
  t: ChatTranslator;
  /** What is known of the order that the conversation is about. */
  order?: { driverName?: string; customerName?: string; statusLabel?: string; routeLabel?: string };
};

const MAX_NAMES_IN_TITLE = 2;
const MAX_NAMES_OF_GROUP = 3;
const BADGES = { order: "badgeOrder", support: "badgeSupport" } as const;

/**
 * Blank keys are dropped after trimming, so a currentActorKey of "" with ownActorKeys [" desk "]
 * gives ["desk"].
 */
export const ownKeysOf = ({ currentActorKey, ownActorKeys = [] }: ConversationViewOptions): string[] =>
  [currentActorKey, ...ownActorKeys].map((key) => key.trim()).filter(Boolean);

/**
 * Gives "" both for a missing participant and for a name that isPersonalName rejects, so callers
 * can chain it with ||.
 */
const nameOf = (participant: Participant | undefined) =>
  participant && isPersonalName(participant.displayName) ? participant.displayName.trim() : "";

/** How a conversation reads in a list: title, second line, and what a search finds it by. */
export function conversationSummary(conversation: Conversation, options: ConversationViewOptions) {
  const { t, viewer = "default", order = {} } = options;
  const sort = conversationSort(conversation);
  const isOrder = sort === "order";
  const isGroup = sort === "group";
  const counterparts = conversationCounterparts(conversation, ownKeysOf(options));
  // System participants are left out of names and titles, but stay in counterparts for
  // hasSystemSeed and the last role fallback.
  const people = counterparts.filter((participant) => !isSystemParticipant(participant));
  const participantNames = people.map(({ displayName }) => displayName.trim()).filter(Boolean);
  const subject = conversation.subject.trim();
  const orderLabel =
    isOrder && conversation.orderId ? `${t("order")} ${formatOrderReference(conversation.orderId)}` : "";
  const roleOf = (participant: Participant | undefined) =>
    participant ? participantRoleLabel(participant.role, t, { participant, orderConversation: isOrder }) : "";

  // Somebody with a personal name comes first, then the first person at all, and a system
  // participant only when there is no person.
  const named = people.find((participant) => nameOf(participant)) ?? people[0] ?? counterparts[0];
  // Functions, so that only the rule of the actual sort runs. The Record type makes a sort without
  // a rule a type error.
  const titles: Record<typeof sort, () => string> = {
    order: () => orderTitle({ people, subject, orderLabel, viewer, t, order }),
    direct: () => named?.displayName.trim() || roleOf(named),
    support: () => subject || t("supportEscalation"),
    group: () => subject || participantNames.slice(0, MAX_NAMES_IN_TITLE).join(", "),
    booking: () => subject || participantNames.slice(0, MAX_NAMES_IN_TITLE).join(", "),
    email_review: () => subject || participantNames.slice(0, MAX_NAMES_IN_TITLE).join(", "),
    other: () => subject || participantNames.slice(0, MAX_NAMES_IN_TITLE).join(", "),
  };
  // A group without subject and names yields "" here, and then reads as the role of its first
  // counterpart or, failing that, as the general word for a conversation.
  const title = titles[sort]() || roleOf(counterparts[0]) || t("conversation");

  const others = participantNames.filter((name) => name !== title);
  // What the title already says is not repeated. With the customer Ann as title of an order with
  // Ann and Bob, the dashboard's second line names only Bob.
  const subtitle = joinFacts([
    orderLabel !== title && orderLabel,
    order.statusLabel,
    order.routeLabel !== title && order.routeLabel,
    isGroup && participantNames.slice(0, MAX_NAMES_OF_GROUP).join(", "),
    isOrder && viewer === "dashboard" && others.slice(0, MAX_NAMES_IN_TITLE).join(", "),
  ]);

  // A redacted last message counts as a preview even though its text is empty; otherwise the
  // conversation could be hidden.
  const hasPreview = conversation.lastMessagePreview.trim() !== "" || conversation.lastMessageRedacted;
  const hasNonPlaceholderCounterparty = people.some((participant) => !isPlaceholderParticipant(participant));
  const isAutoCreated = isTrue(conversation.attributes["ui.auto_created"]);
  const hasSystemSeed = counterparts.some(isSystemParticipant);
  // An empty organizationId says nothing about where somebody belongs, so it does not make a
  // partner.
  const isPartner = people.some(
    ({ organizationId }) => organizationId !== "" && organizationId !== conversation.organizationId,
  );
  // The avatar's letter is taken by code point, so an emoji at the start is not cut in half.
  // Hiding needs all three: no preview, nobody but placeholders, and a sign that the conversation
  // was created automatically or has a system participant.
  return {
    title,
    subtitle,
    avatarLabel: [...title][0]?.toUpperCase() ?? "#",
    badge: t(sort === "order" || sort === "support" ? BADGES[sort] : isPartner ? "badgePartner" : "badgeTeam"),
    debugLabel: (isOrder && conversation.orderId) || title,
    orderLabel,
    participantNames,
    isGroup,
    isAutoCreated,
    hasPreview,
    hasNonPlaceholderCounterparty,
    hasSystemSeed,
    shouldHideFromInbox: !hasPreview && !hasNonPlaceholderCounterparty && (isAutoCreated || hasSystemSeed),
    searchTokens: [title, subtitle, orderLabel, conversation.orderId, subject, ...participantNames].filter(Boolean),
  };
}

type OrderTitle = {
  /** Without the viewer: nobody looks for a chat under his own name. */
  people: readonly Participant[];
  subject: string;
  orderLabel: string;
  viewer: ConversationViewer;
  t: ChatTranslator;
  order: NonNullable<ConversationViewOptions["order"]>;
};

/** An order's chat is named after whom the viewer talks to. */
function orderTitle({ people, subject, orderLabel, viewer, t, order }: OrderTitle): string {
  const withRole = (role: ParticipantRole) => people.find((participant) => participant.role === role);
  const driver = order.driverName?.trim() || nameOf(withRole(ParticipantRole.DRIVER));
  const customer = order.customerName?.trim() || nameOf(withRole(ParticipantRole.CUSTOMER));
  // Kept as a participant, not as a name: the driver's title still says "dispatcher" when one is
  // present without a personal name.
  const dispatcher = withRole(ParticipantRole.DISPATCHER);
  const firstName = people.map(nameOf).find(Boolean);
  switch (viewer) {
    case "customer":
      return driver || nameOf(dispatcher) || t("yourDriver");
    case "driver":
      return customer || nameOf(dispatcher) || t(dispatcher ? "dispatcher" : "orderingParty");
    case "dashboard":
      return customer || driver || firstName || order.routeLabel || orderLabel;
    case "default":
      return firstName || subject || orderLabel;
  }
}
