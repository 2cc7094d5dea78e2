/*
 * Chooses the card for a conversation that came in by e-mail, going by its attributes. Without a
 * tour notice kind it is an order to review; otherwise it is a tour that was cancelled or changed.
 * The cards share one way to close the conversation, and the parent hears of it through onDecided.
 * A tour decision has already been made when the closing starts, while dismissing an order review
 * consists of the closing itself.
 */
import {
  type EmailIntakeExtraction,
  emailIntakeBusinessPartner,
  emailIntakeOrderId,
  emailIntakeTourNoticeKind,
  emailIntakeTourOrderId,
  parseEmailIntakeJson,
} from "#app/order-creation/email-review";
import { useChange } from "#app/runtime/changes";
import { getChatConversation, resolveChatConversation } from "#app/support-chat/client";
import { type Conversation, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { EmailReviewCard } from "./email-review-card";
import { TourCancellationCard } from "./tour-cancellation-card";
import { TourChangeCard } from "./tour-change-card";

type EmailIntakeNoticeProps = {
  conversation: Conversation;
  organizationId: string;
  actorKey: string;
  orderDetailBasePath: string;
  /**
   * Also called when closing fails after a tour decision, so it doesn't prove that the
   * conversation is resolved.
   */
  onDecided: () => void;
};

/** What came by e-mail: an order to create, or news of a tour. Once somebody has decided, the conversation is closed. */
export function EmailIntakeNotice({
  conversation,
  organizationId,
  actorKey,
  orderDetailBasePath,
  onDecided,
}: EmailIntakeNoticeProps) {
  const t = useTranslations("dashboardInbox.thread.emailIntake");
  const { attributes, id: conversationId, state } = conversation;
  const resolved = state === ConversationStatus.RESOLVED;
  // The text given to close is stored as the resolution note. The check below reads the
  // conversation again and returns it only if it is resolved, which tells a close that took effect
  // from one that did not.
  const { mutateAsync: close } = useChange({
    send: (resolutionNote: string) =>
      resolveChatConversation({ organizationId, conversationId, requestedByActorKey: actorKey, resolutionNote }),
    ifUnanswered: async () => {
      const current = await getChatConversation(conversationId, organizationId);
      return current?.state === ConversationStatus.RESOLVED ? current : undefined;
    },
    onSuccess: onDecided,
  });
  // Shows the success message before closing, because the tour decision is already made. onDecided
  // then runs either way: through onSuccess, or through the catch.
  const tell = (text: string) => {
    toast.success(text);
    // The decision stands; an open conversation only asks once more.
    close(text).catch(onDecided);
  };

  // The id is encoded so that its characters can't break the query: "a&b" becomes "a%26b".
  const orderHrefOf = (orderId: string) => `${orderDetailBasePath}?orderId=${encodeURIComponent(orderId)}`;

  const kind = emailIntakeTourNoticeKind(attributes);
  // The order card gets close itself, not tell, so a failure reaches the card and it can show its
  // own message. Without a created order its link stays empty, and the card offers to create one.
  if (!kind) {
    const createdOrderId = emailIntakeOrderId(attributes);
    return (
      <EmailReviewCard
        conversation={conversation}
        organizationId={organizationId}
        resolved={resolved}
        orderHref={createdOrderId && orderHrefOf(createdOrderId)}
        onDismiss={close}
      />
    );
  }
  const orderId = emailIntakeTourOrderId(attributes);
  // An extraction that is absent or can't be parsed counts as empty, which leaves tour undefined
  // and the fields below blank.
  const { external_tms: tour } = (parseEmailIntakeJson(attributes["email_intake.extraction"]) ??
    {}) as EmailIntakeExtraction;
  // Uses || so that an empty short name also falls through to the system named in the extraction.
  const system = emailIntakeBusinessPartner(attributes)?.shortName || tour?.system || "";
  // The fields that both tour cards take. Without a tour number the label stays empty, so no
  // half-filled text is shown.
  const card = {
    tourLabel: tour?.tour_number ? t("externalTour", { system, tourNumber: tour.tour_number }) : "",
    orderId,
    orderHref: orderHrefOf(orderId),
    resolved,
    onDecided: tell,
  };
  if (kind === "cancelled") return <TourCancellationCard {...card} />;
  return <TourChangeCard {...card} changeId={attributes["email_intake.change_id"]?.trim() ?? ""} />;
}
