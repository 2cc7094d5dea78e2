/*
 * Asks for a rating from one to five and, once one is chosen, for an optional comment, then sends
 * both for one conversation. The choice and the text live in this card, while the state of the
 * change decides whether the questions or the thanks are shown. Sending and dismissing both leave
 * a mark in storage, which keeps the question from coming back when the conversation is opened
 * again.
 */
import { X } from "lucide-react";
import { useState } from "react";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner, Textarea } from "#ui/foundation";
import { listMySupportConversations, sendSupportCaseFeedback, useSupportChatContext } from "../session";
import { markRatingHandled } from "./support-storage";

/**
 * The number is what is sent, the label is the end of a translation key: 5 is read out as
 * "rating.great".
 */
const RATINGS = [
  { rating: 1, label: "terrible", emoji: "😠" },
  { rating: 2, label: "bad", emoji: "🙁" },
  { rating: 3, label: "okay", emoji: "😐" },
  { rating: 4, label: "good", emoji: "🙂" },
  { rating: 5, label: "great", emoji: "😍" },
] as const;

/**
 * Counted in code points and not in the units of a JavaScript string: 1000 smileys of two units
 * each have a length of 2000 and are all kept, the next one is cut off.
 */
const MAX_COMMENT = 1000;

type SupportConversationFeedbackCardProps = { conversationId: string; onClose: () => void };

/** Asks at the end of a conversation how the help was. */
export function SupportConversationFeedbackCard({ conversationId, onClose }: SupportConversationFeedbackCardProps) {
  const t = useTranslations("supportChat");
  const { clients } = useSupportChatContext();
  // Zero means that nothing is chosen yet, as the ratings begin at 1. Comment field, error and
  // submit button appear above zero, so no rating of 0 can be sent.
  const [rating, setRating] = useState(0);
  const [comment, setComment] = useState("");
  const feedback = useChange({
    send: (given: { rating: number; comment: string }) =>
      sendSupportCaseFeedback(clients.conversation, { conversationId, ...given }),
    // Looks among the user's own conversations for this one with a rating on it. A hit gives true;
    // a miss is turned from false into undefined, which stands for no result.
    async ifUnanswered() {
      const own = await listMySupportConversations(clients.conversation);
      return own.some(({ id, attributes }) => id === conversationId && attributes["feedback.rating"]) || undefined;
    },
    // Does not call onClose, so that the thanks can be read until the user closes the card.
    onSuccess: () => markRatingHandled(conversationId),
  });

  return (
    <section className="relative my-3 flex flex-col gap-3 rounded-xl border bg-white p-4 text-sm">
      <button
        type="button"
        aria-label={t("feedbackDismiss")}
        onClick={() => {
          // The mark outlasts this card, onClose only takes it away now. Without the mark the
          // question would return with the next opening.
          markRatingHandled(conversationId);
          onClose();
        }}
        className="absolute end-2 top-2 rounded p-1.5 outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue"
      >
        <X aria-hidden="true" className="size-4" />
      </button>
      {feedback.isSuccess ? (
        <p role="status" className="pe-8 font-medium">
          {t("feedbackThanks")}
        </p>
      ) : (
        <>
          <p className="pe-8 font-medium">{t("feedbackTitle")}</p>
          <div className="flex justify-between gap-1">
            {RATINGS.map(({ rating: value, label, emoji }) => (
              <button
                key={value}
                type="button"
                aria-label={t(`rating.${label}`)}
                title={t(`rating.${label}`)}
                aria-pressed={rating === value}
                onClick={() => setRating(value)}
                className={cn(
                  "rounded-full p-1.5 text-2xl leading-none outline-none transition-transform focus-visible:ring-2 focus-visible:ring-trovela-blue",
                  rating === value
                    ? "scale-115 ring-2 ring-trovela-navy"
                    : "opacity-70 grayscale hover:opacity-100 hover:grayscale-0",
                )}
              >
                {emoji}
              </button>
            ))}
          </div>
          {rating > 0 && (
            <>
              <Textarea
                rows={2}
                aria-label={t("feedbackCommentPlaceholder")}
                placeholder={t("feedbackCommentPlaceholder")}
                value={comment}
                // Counted as people count: a smiley is one.
                onChange={({ target }) => setComment([...target.value].slice(0, MAX_COMMENT).join(""))}
              />
              {feedback.isError && (
                <p role="alert" className="text-destructive">
                  {t("sendError")}
                </p>
              )}
              <Button
                size="chat"
                className="h-10"
                disabled={feedback.isPending}
                onClick={() => feedback.mutate({ rating, comment: comment.trim() })}
              >
                {feedback.isPending && <Spinner className="size-4" />}
                {t("feedbackSubmit")}
              </Button>
            </>
          )}
        </>
      )}
    </section>
  );
}
