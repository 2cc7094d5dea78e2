/*
 * Moves an issue through its support stages by the time that has passed since it was created.
 * Opening a case stores who reported it and sets three timers, and each timer runs the same follow
 * function, which works out afresh what is due. The steps change the issue in place, and its own
 * fields guard them, so following a case again repeats no finished step. The chat step comes first
 * because the later ones look up the conversation that it links.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { ConversationScope, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { MessageKind, MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import {
  type OrderIssue,
  OrderIssueReporter,
  OrderIssueSupportStatus,
  ProofOfDeliveryCheckpointKind,
  ProofOfDeliveryWaiverActor,
  ProofOfDeliveryWaiverReason,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { postMessage } from "../chat/post-message";
import { notify } from "../notifications/notify";
import { isOfFleet } from "../orders/order-access";
import { assertOpen } from "../orders/own-order";
import { waiveProof } from "../orders/proof-waiver";
import { assignAgent, beginSupportConversation, setSupportState } from "./support-desk";

/**
 * All three spans count from the issue's creation, not from one another: after 5 seconds only the
 * chat is due, after 20 seconds the review too, and after 600 seconds everything.
 */
const CHAT_AFTER_MS = 4_000;
const REVIEW_AFTER_MS = 15_000;
const SOLVED_AFTER_MS = 10 * 60_000;

/**
 * Matches parts of words in any case: "refus" finds "Refused to sign", and "lehnt" finds
 * "abgelehnt". "Unterschrift fehlt" does not match, since a missing signature alone is no refusal.
 */
const REFUSED =
  /verweiger|lehnt|abgelehnt|nicht unterschr|annahme|refus|declin|reject|won't (?:sign|accept|take)|not sign/i;

type Reporter = Pick<Caller, "userId" | "name" | "organizationId">;
const keyOf = ({ id }: OrderIssue) => `support-case/${id}`;

/** From now on the support team looks after an issue. */
export function openSupportCase(backend: Backend, issue: OrderIssue, caller: Caller): void {
  const { userId, name, organizationId } = caller;
  // Stored before the timers start, because following a case does nothing for an issue without a
  // reporter entry.
  backend.store.values.set(keyOf(issue), { userId, name, organizationId } satisfies Reporter);
  // The timers hold this very issue object. `unref` keeps a waiting timer from holding the process
  // open for up to ten minutes.
  for (const ms of [CHAT_AFTER_MS, REVIEW_AFTER_MS, SOLVED_AFTER_MS])
    setTimeout(() => followSupportCase(backend, issue), ms).unref();
}

/** Brings a case to where the team is by now: it opens a chat, somebody takes it on, and in the end it is solved. */
export function followSupportCase(backend: Backend, issue: OrderIssue): OrderIssue {
  const { store, clock } = backend;
  const reporter = store.values.get(keyOf(issue)) as Reporter | undefined;
  if (!reporter || !issue.createdAt) return issue;
  const begun = timestampDate(issue.createdAt).getTime();
  // Uses the backend's clock, unlike the timers, so after that clock is set forward the next call
  // catches up.
  const isAfter = (ms: number) => clock.now().getTime() - begun >= ms;
  // Numbers an event by the length of the list before it is added: with two events there, the next
  // id ends in "-3". The ids stay unique only while events are appended and not removed.
  const note = (eventType: string) => {
    const occurredAt = timestampFromDate(clock.now());
    issue.updatedAt = occurredAt;
    issue.timelineEvents.push({
      $typeName: "orders.v1.OrderIssueTimelineEvent",
      id: `${issue.id}-${issue.timelineEvents.length + 1}`,
      eventType,
      occurredAt,
      visibleToUser: true,
    });
  };

  if (!issue.linkedConversationId && isAfter(CHAT_AFTER_MS)) {
    const conversation = beginSupportConversation(backend, reporter, {
      scope: ConversationScope.SUPPORT_CASE,
      orderId: issue.orderId,
      attributes: { "case.issue_id": issue.id, "case.order_id": issue.orderId },
    });
    // The link is the guard of this step; once it is set, no second chat is opened.
    issue.linkedConversationId = conversation.id;
    note("conversation_linked");
    // `beginSupportConversation` puts the customer first among the participants, so the issue's
    // note is posted as the reporter's own message.
    const [author] = conversation.participants;
    if (author && issue.note) {
      const { id: participantId, role, displayName, actorKey } = author;
      const actor = { participantId, role, displayName, actorKey };
      const fields = { id: `${conversation.id}-1`, type: MessageKind.TEXT, body: { text: issue.note }, actor };
      postMessage(backend, conversation, author, create(MessageSchema, fields));
    }
  }
  if (issue.supportStatus === OrderIssueSupportStatus.SUBMITTED && isAfter(REVIEW_AFTER_MS)) {
    issue.supportStatus = OrderIssueSupportStatus.UNDER_REVIEW;
    const conversation = store.conversations.get(issue.linkedConversationId);
    if (conversation) assignAgent(backend, conversation);
    note("operator_assigned");
    waiveRefusedProof(backend, issue);
  }
  // Deliberately a separate `if` rather than an `else`: a first call after ten minutes goes from
  // SUBMITTED through UNDER_REVIEW to RESOLVED at once and leaves three timeline events.
  if (issue.supportStatus === OrderIssueSupportStatus.UNDER_REVIEW && isAfter(SOLVED_AFTER_MS)) {
    issue.supportStatus = OrderIssueSupportStatus.RESOLVED;
    note("status_changed");
    const conversation = store.conversations.get(issue.linkedConversationId);
    if (conversation) setSupportState(backend, conversation, ConversationStatus.RESOLVED);
    notify(backend, reporter.userId, {
      kind: "order.issue_status_changed",
      text: {
        de: ["Ihr Supportfall ist abgeschlossen", "Schreiben Sie im Chat, wenn Sie noch Hilfe brauchen."],
        en: ["Your support case is closed", "Write in its chat if you still need help."],
      },
      data: { orderId: issue.orderId, issueId: issue.id },
    });
  }
  return issue;
}

/** On the marketplace nobody but the platform can let a driver go on whose recipient refuses. */
function waiveRefusedProof(backend: Backend, { orderId, reporter, note, waypoint }: OrderIssue): void {
  const order = backend.store.orders.get(orderId);
  const isRefusal = reporter === OrderIssueReporter.DRIVER && REFUSED.test(note);
  // An order of a fleet is left alone, as is an issue without a waypoint, since the waiver has to
  // name the stop.
  if (!order || isOfFleet(order) || !waypoint || !isRefusal) return;
  const target = {
    waypointId: waypoint.waypointId,
    waypointIndex: waypoint.index,
    checkpoint: ProofOfDeliveryCheckpointKind.DROPOFF,
  };
  const actor = ProofOfDeliveryWaiverActor.PLATFORM_ADMIN;
  // An error from either call ends only the waiver. The case itself goes on and can still be
  // resolved.
  try {
    assertOpen(order);
    waiveProof(backend, order, target, { actor, reason: ProofOfDeliveryWaiverReason.CUSTOMER_DECLINED_PROOF, note });
  } catch {
    // Meanwhile the driver has brought the proof after all.
  }
}
