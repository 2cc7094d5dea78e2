import { timestampMs } from "@bufbuild/protobuf/wkt";
import { issueUpdatedAt } from "#app/orders";
import { type OrderIssue, OrderIssueSupportStatus, type OrderIssueTimelineEvent } from "#sdk/gen/orders/v1/order_pb";

/** Keys below `helpSupport.caseSheet.timeline`. */
export const CASE_TIMELINE_EVENT_KEYS = {
  issue_submitted: "issueSubmitted",
  status_changed: "statusChanged",
  conversation_linked: "conversationLinked",
  operator_assigned: "operatorAssigned",
  feedback_submitted: "feedbackSubmitted",
  case_reopened: "caseReopened",
  compensation_action: "compensationAction",
  payment_event: "paymentEvent",
} as const;

type TimelineKey = (typeof CASE_TIMELINE_EVENT_KEYS)[keyof typeof CASE_TIMELINE_EVENT_KEYS];

export const caseTimelineKey = (eventType: string): TimelineKey | undefined =>
  Object.hasOwn(CASE_TIMELINE_EVENT_KEYS, eventType)
    ? CASE_TIMELINE_EVENT_KEYS[eventType as keyof typeof CASE_TIMELINE_EVENT_KEYS]
    : undefined;

const timeOf = ({ occurredAt }: Pick<OrderIssueTimelineEvent, "occurredAt">): number => {
  const time = occurredAt ? timestampMs(occurredAt) : 0;
  return Number.isFinite(time) ? time : 0;
};

/** What has happened to a case as far as its reporter may know, oldest first. */
export const visibleCaseTimeline = <Event extends Pick<OrderIssueTimelineEvent, "occurredAt" | "visibleToUser">>(
  events: readonly Event[],
): Event[] => events.filter(({ visibleToUser }) => visibleToUser).sort((one, other) => timeOf(one) - timeOf(other));

type DatedCase = Pick<OrderIssue, "supportStatus" | "updatedAt" | "createdAt">;

const isDone = ({ supportStatus }: DatedCase) =>
  supportStatus === OrderIssueSupportStatus.RESOLVED || supportStatus === OrderIssueSupportStatus.CLOSED;

/** Open cases before solved ones, and each group with the newest first. */
export const sortSupportCases = <Case extends DatedCase>(cases: readonly Case[]): Case[] =>
  [...cases].sort(
    (one, other) =>
      Number(isDone(one)) - Number(isDone(other)) ||
      (issueUpdatedAt(other)?.getTime() ?? 0) - (issueUpdatedAt(one)?.getTime() ?? 0),
  );

/** The part of the help centre that is written for those who use a workspace. */
export const helpCenterCollectionFor = (context: string): "/delivery-fleet" | "/customer" =>
  context.startsWith("fleet") ? "/delivery-fleet" : "/customer";
