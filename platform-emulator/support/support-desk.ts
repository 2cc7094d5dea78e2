/*
 * Plays the support team in a chat: an assistant that answers by keywords, and a human agent who
 * joins when one is needed. A conversation starts with the customer and the assistant; the agent
 * is added by a hand-off in the chat or by a direct call of `assignAgent`. The field
 * `assignedToActorKey` decides who replies: while it is empty the assistant does, and afterwards
 * the agent. Replies come from timers that look at the conversation again when they fire, so
 * callers must pass the shared object and not a copy. Every line leaves through `postMessage`, in
 * the language that `spokenIn` picks.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { CHAT_CONVERSATION_ASSIGNMENT_CHANGED } from "#sdk/gateway";
import {
  type Conversation,
  ConversationKind,
  ConversationSchema,
  ConversationScope,
  ConversationStatus,
} from "#sdk/gen/communications/v1/conversations_pb";
import { MessageKind, MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import { type Participant, ParticipantKind, ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import { ChatConversationAssignmentChangedSchema } from "#sdk/gen/events/communications/v1/chat_events_pb";
import type { Caller } from "../auth/caller";
import { languageOf, type Words } from "../auth/user-language";
import type { Backend } from "../backend";
import { publishToConversation, publishToInboxes } from "../chat/chat-events";
import { newParticipant, userKey } from "../chat/chat-people";
import { setConversationState } from "../chat/end-conversation";
import { postMessage } from "../chat/post-message";

/**
 * Senders are looked up among a conversation's participants by these keys, so each key should
 * occur at most once per conversation.
 */
const ASSISTANT_KEY = "support:assistant";
const AGENT_KEY = "support:mila";

const TYPING_MS = 1_500;
/**
 * Used twice: as the wait between a hand-off and the agent's arrival, and as the wait before an
 * agent's later reply.
 */
const COLLEAGUE_MS = 4_000;

/**
 * Tested before the prepared answers, so "Invoice for damaged goods" goes to a person although it
 * also holds "invoice". Parts of words count: "damaged" matches through "damage".
 */
const NEEDS_A_PERSON = /mensch|mitarbeiter|kolleg|schaden|beschädigt|person|human|someone|damage|broken/i;

/** What the assistant knows, by the words that a question holds. */
const ANSWERS: [about: RegExp, answer: Words][] = [
  [
    /storn|cancel/i,
    {
      de: "Einen Auftrag stornieren Sie in seinen Details. Bis der Fahrer losfährt, kostet das nichts.",
      en: "You cancel an order in its details. Until the driver sets off, that is free.",
    },
  ],
  [
    /rechnung|invoice|beleg|receipt/i,
    {
      de: "Rechnungen finden Sie unter Abrechnung, den Beleg eines Auftrags in dessen Details.",
      en: "You find invoices under Billing, and the receipt of an order in its details.",
    },
  ],
  [
    /wo ist|wann|where|when/i,
    {
      de: "Den Standort des Fahrers und die voraussichtliche Ankunft sehen Sie im Auftrag.",
      en: "The order shows where the driver is and when he is expected.",
    },
  ],
];
const NO_ANSWER: Words = {
  de: "Das kann ich Ihnen nicht sicher sagen. Um welchen Auftrag geht es?",
  en: "I cannot say for sure. Which order is it about?",
};
const HAND_OFF: Words = {
  de: "Dafür hole ich eine Kollegin dazu.",
  en: "I am bringing in a colleague for this.",
};
/**
 * The first line is the greeting on taking over, the second the reply to a later message. Their
 * order matters, because the callers pass 0 and 1.
 */
const AGENT_LINES: Words[] = [
  { de: "Hallo, hier ist Mila. Ich sehe mir das gerade an.", en: "Hello, this is Mila. I am looking into it." },
  { de: "Danke, das hilft mir. Ich melde mich gleich.", en: "Thank you, that helps. I will get back to you shortly." },
];

/**
 * The word boundaries keep German out: "Wo ist mein Fahrer" does not match, although "ist" begins
 * with "is", while "Where is my driver" does.
 */
const ENGLISH = /\b(?:the|is|are|my|where|how|can|what|please|i)\b/i;

/** Whoever writes English is answered so, whatever his account says. */
const spokenIn = ({ accounts, store }: Backend, conversation: Conversation): keyof Words => {
  // Only the first customer message in the list counts, so later messages in another language do
  // not switch the answers. Without a message, or without an English word in it, the account's
  // language decides.
  const asked = store.messages.list(conversation.id).find(({ actor }) => actor?.role === ParticipantRole.CUSTOMER);
  if (ENGLISH.test(asked?.body?.text ?? "")) return "en";
  const asking = conversation.participants.find(({ role }) => role === ParticipantRole.CUSTOMER);
  return languageOf(accounts.user.find(({ id }) => id === asking?.identityId));
};

/**
 * What a caller may choose. Organization, kind and state are left out because a support
 * conversation fixes them itself.
 */
type Beginning = Partial<Pick<Conversation, "scope" | "orderId" | "subject" | "attributes">> & { id?: string };

/** Opens a conversation with the support team. */
export function beginSupportConversation(
  backend: Backend,
  caller: Pick<Caller, "userId" | "name" | "organizationId">,
  { id = `support-${randomUUID()}`, ...fields }: Beginning = {},
): Conversation {
  const now = timestampFromDate(backend.clock.now());
  // The order of the spread matters: `scope` stands before `fields` and is a default that a caller
  // can replace, while what follows cannot be overridden. The customer must stay the first
  // participant, since callers take the first one as the author of the opening message.
  const conversation = create(ConversationSchema, {
    scope: ConversationScope.SUPPORT_ESCALATION,
    ...fields,
    id,
    organizationId: SUPPORT_ORGANIZATION_ID,
    kind: ConversationKind.SUPPORT,
    state: ConversationStatus.ACTIVE,
    createdAt: now,
    updatedAt: now,
    participants: [
      newParticipant(backend, id, caller.organizationId, {
        actorKey: userKey(caller.userId),
        role: ParticipantRole.CUSTOMER,
        displayName: caller.name,
      }),
      newParticipant(backend, id, SUPPORT_ORGANIZATION_ID, {
        actorKey: ASSISTANT_KEY,
        role: ParticipantRole.AUTOMATION,
        identityKind: ParticipantKind.BOT,
        displayName: "Trovela AI",
      }),
    ],
  });
  // Stored before the inboxes are told, so that whoever looks the conversation up on that news can
  // find it.
  backend.store.conversations.put(id, conversation, SUPPORT_ORGANIZATION_ID);
  publishToInboxes(backend, conversation);
  return conversation;
}

/**
 * Each call makes a new message id, so calling it twice posts two messages. Guards against
 * repeated lines belong in the callers.
 */
function say(backend: Backend, conversation: Conversation, sender: Participant, text: string, attributes = {}): void {
  const message = create(MessageSchema, {
    id: randomUUID(),
    type: MessageKind.TEXT,
    body: { text },
    attributes,
    actor: {
      participantId: sender.id,
      role: sender.role,
      displayName: sender.displayName,
      actorKey: sender.actorKey,
    },
  });
  postMessage(backend, conversation, sender, message);
}

/** Somebody of the team takes a conversation over, and says so. */
export function assignAgent(backend: Backend, conversation: Conversation): void {
  // Both a support case and a hand-off in the chat can get here. The first call wins, and later
  // ones neither add the agent again nor repeat the greeting.
  if (conversation.assignedToActorKey) return;
  const agent = newParticipant(backend, conversation.id, SUPPORT_ORGANIZATION_ID, {
    actorKey: AGENT_KEY,
    role: ParticipantRole.SUPPORT_AGENT,
    identityKind: ParticipantKind.EMPLOYEE,
    displayName: "Mila Brandt",
  });
  // The agent has to be among the participants before the greeting, because `speakAsAgent` looks
  // for the sender there and stays silent without one.
  conversation.participants.push(agent);
  conversation.assignedToActorKey = AGENT_KEY;
  publishToConversation(backend, conversation, "event", CHAT_CONVERSATION_ASSIGNMENT_CHANGED, [
    ChatConversationAssignmentChangedSchema,
    { organizationId: SUPPORT_ORGANIZATION_ID, conversationId: conversation.id, occurredAt: conversation.updatedAt },
  ]);
  speakAsAgent(backend, conversation, 0);
}

function speakAsAgent(backend: Backend, conversation: Conversation, line: number): void {
  const agent = conversation.participants.find(({ actorKey }) => actorKey === AGENT_KEY);
  // The remainder keeps any line number from 0 upwards within the list: with two lines, 2 starts
  // again at the greeting.
  const words = AGENT_LINES[line % AGENT_LINES.length];
  if (agent && words) say(backend, conversation, agent, words[spokenIn(backend, conversation)]);
}

/**
 * The keys of this table are also the states that `setSupportState` accepts, so a further state
 * needs its news here.
 */
const STATE_NEWS = {
  [ConversationStatus.RESOLVED]: {
    eventType: "conversation_resolved",
    text: { de: "Supportfall abgeschlossen", en: "Support case closed" },
  },
  [ConversationStatus.ACTIVE]: {
    eventType: "conversation_reopened",
    text: { de: "Supportfall wieder geöffnet", en: "Support case reopened" },
  },
};

/** The team is done with a conversation, or takes it up again; a line in it says so. */
export function setSupportState(backend: Backend, conversation: Conversation, state: keyof typeof STATE_NEWS): void {
  if (conversation.state === state) return;
  // Takes the first match in the order of joining. The assistant is there from the beginning, so
  // it is the sender even after the agent has joined.
  const sender = conversation.participants.find(({ actorKey }) => actorKey === AGENT_KEY || actorKey === ASSISTANT_KEY);
  // Without a sender the state stays as it is, too.
  if (!sender) return;
  const { eventType, text } = STATE_NEWS[state];
  const message = create(MessageSchema, {
    id: randomUUID(),
    type: MessageKind.SYSTEM,
    body: { text: text[spokenIn(backend, conversation)] },
    attributes: { event_type: eventType },
    actor: { participantId: sender.id, role: ParticipantRole.SYSTEM, actorKey: sender.actorKey, isSystem: true },
  });
  // The line is posted while the conversation still has its former state; the change follows.
  postMessage(backend, conversation, sender, message);
  setConversationState(backend, conversation, state, sender.actorKey);
}

/** Answers whoever has written: first the assistant, and a colleague for what needs a person. */
export function answerVisitor(backend: Backend, conversation: Conversation, question: string): void {
  const later = (ms: number, work: () => void) => setTimeout(work, ms).unref();
  // Decided when the question arrives, so a message to an assigned conversation goes straight to
  // the agent, whatever words it holds.
  if (conversation.assignedToActorKey) {
    later(COLLEAGUE_MS, () => speakAsAgent(backend, conversation, 1));
    return;
  }
  later(TYPING_MS, () => {
    const assistant = conversation.participants.find(({ actorKey }) => actorKey === ASSISTANT_KEY);
    // Checked again when the timer fires, since an agent may have taken over during the 1.5
    // seconds of typing.
    if (!assistant || conversation.assignedToActorKey) return;
    const language = spokenIn(backend, conversation);
    const generated = { "ai.generated": "true" };
    if (NEEDS_A_PERSON.test(question)) {
      say(backend, conversation, assistant, HAND_OFF[language], { ...generated, "ai.handoff": "true" });
      // The agent arrives about 5.5 seconds after the question: 1,500 ms of typing and 4,000 ms
      // more. Until then the assistant still answers further messages.
      later(COLLEAGUE_MS, () => assignAgent(backend, conversation));
      return;
    }
    // The first matching entry wins: "Wo ist meine Rechnung" gets the answer about invoices, as
    // that entry stands before the one for "wo ist".
    const [, answer] = ANSWERS.find(([about]) => about.test(question)) ?? [undefined, NO_ANSWER];
    say(backend, conversation, assistant, answer[language], generated);
  });
}
