/*
 * Shows thumbs up and down for an answer and, after a thumbs down, a panel with reasons and a
 * comment. The feedback itself belongs to the parent: a click hands a complete new value to
 * onChange, and the buttons light up from the value that comes back. Local state holds the
 * comment's draft and whether the panel or the thanks are shown.
 */
import { Check, ThumbsDown, ThumbsUp } from "lucide-react";
import { useState } from "react";
import type { AiFeedback, AiFeedbackReason } from "#app/support-chat/messages";
import { useTranslations } from "#ui/environment";
import { Button, cn, Textarea } from "#ui/foundation";

const MAX_COMMENT = 500;

/**
 * A misspelt reason fails to compile here, but a reason that is missing from the list does not.
 * The order is the order on screen.
 */
const REASONS = [
  ["wrong_or_made_up", "aiFeedbackReasonWrong"],
  ["not_helpful", "aiFeedbackReasonNotHelpful"],
  ["didnt_understand", "aiFeedbackReasonMisunderstood"],
  ["other", "aiFeedbackReasonOther"],
] as const satisfies readonly (readonly [AiFeedbackReason, string])[];

/** Pressing the current rating takes it back. Only a bad one has a reason and a comment. */
export function changeAiRating(value: AiFeedback, rating: "up" | "down"): AiFeedback {
  // The confirmation is kept apart from the rating and survives the change. From { rating: "down",
  // reason: "other" }, pressing "down" leaves neither rating nor reason, and pressing "up" gives
  // "up" with an empty comment.
  const { resolvedConfirmed } = value;
  return value.rating === rating ? { comment: "", resolvedConfirmed } : { rating, comment: "", resolvedConfirmed };
}

type SupportAiAnswerFeedbackProps = {
  value: AiFeedback;
  /**
   * An answer that is confirmed already shows the button without this too, so the confirmation can
   * be taken back.
   */
  offerResolution: boolean;
  failed: boolean;
  onChange: (value: AiFeedback) => void;
};

const chip =
  "inline-flex items-center gap-1 rounded-full border px-2.5 py-1 text-xs outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue aria-pressed:border-trovela-navy aria-pressed:bg-trovela-creme";

/** Whether an answer of the assistant helped, and if not, why. */
export function SupportAiAnswerFeedback({ value, offerResolution, failed, onChange }: SupportAiAnswerFeedbackProps) {
  const t = useTranslations("supportChat");
  // Starts closed even when a bad rating is stored, so the panel opens on a press of the thumb and
  // not when the answer is merely shown again.
  const [asksWhy, setAsksWhy] = useState(false);
  const [isThanked, setThanked] = useState(false);
  // Takes the stored comment at the first render. Later it changes by typing or through rate, so
  // picking a reason leaves the draft alone.
  const [comment, setComment] = useState(value.comment);

  function rate(rating: "up" | "down"): void {
    // A second press on thumbs down yields no rating, which closes the panel as well.
    const next = changeAiRating(value, rating);
    setAsksWhy(next.rating === "down");
    setThanked(false);
    setComment(next.comment);
    onChange(next);
  }

  const thumb =
    "rounded p-1.5 text-trovela-grey outline-none hover:bg-trovela-creme focus-visible:ring-2 focus-visible:ring-trovela-blue";
  return (
    <div className="flex flex-col items-start gap-2 pt-1 text-xs">
      <div className="flex items-center gap-1">
        {(["up", "down"] as const).map((rating) => {
          const label = t(rating === "up" ? "aiFeedbackHelpful" : "aiFeedbackNotHelpful");
          const Thumb = rating === "up" ? ThumbsUp : ThumbsDown;
          return (
            <button
              key={rating}
              type="button"
              aria-label={label}
              title={label}
              aria-pressed={value.rating === rating}
              onClick={() => rate(rating)}
              className={thumb}
            >
              <Thumb aria-hidden="true" className={cn("size-4", value.rating === rating && "fill-current")} />
            </button>
          );
        })}
        {(offerResolution || value.resolvedConfirmed) && (
          <button
            type="button"
            aria-pressed={value.resolvedConfirmed}
            onClick={() => onChange({ ...value, resolvedConfirmed: !value.resolvedConfirmed })}
            className={chip}
          >
            <Check aria-hidden="true" className="size-3.5" />
            {t("aiFeedbackResolved")}
          </button>
        )}
      </div>
      {value.rating === "down" && asksWhy && (
        <div className="flex w-full flex-col items-start gap-2 rounded-lg border bg-white p-3">
          <p className="font-medium">{t("aiFeedbackReasonsTitle")}</p>
          <div className="flex flex-wrap gap-1.5">
            {REASONS.map(([reason, label]) => (
              <button
                key={reason}
                type="button"
                aria-pressed={value.reason === reason}
                onClick={() => onChange({ ...value, reason })}
                className={chip}
              >
                {t(label)}
              </button>
            ))}
          </div>
          <Textarea
            rows={2}
            maxLength={MAX_COMMENT}
            aria-label={t("aiFeedbackCommentPlaceholder")}
            placeholder={t("aiFeedbackCommentPlaceholder")}
            value={comment}
            onChange={({ target }) => setComment(target.value)}
          />
          <Button
            variant="outline"
            size="chat"
            onClick={() => {
              // The draft leaves the component here. The reason buttons pass on the comment in
              // value, not what has been typed since.
              onChange({ ...value, comment: comment.trim() });
              setAsksWhy(false);
              setThanked(true);
            }}
          >
            {t("aiFeedbackSend")}
          </Button>
        </div>
      )}
      {isThanked && value.rating === "down" && <p role="status">{t("aiFeedbackThanks")}</p>}
      {failed && (
        <p role="alert" className="text-destructive">
          {t("aiFeedbackSaveError")}
        </p>
      )}
    </div>
  );
}
