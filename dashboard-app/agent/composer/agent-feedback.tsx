/*
 * Lets the user rate an answer and explain a bad rating. The rating belongs to the parent and
 * comes back through value; only the open state of the form and what is typed in it are local. A
 * thumbs down is reported at once with empty details and reported again when the form is sent, so
 * closing the form without sending keeps the bare rating.
 */
import { ThumbsDown, ThumbsUp, X } from "lucide-react";
import { type ReactNode, useId, useRef, useState } from "react";
import { AGENT_FEEDBACK_REASONS, type AgentMessageFeedback } from "#sdk/agent";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { agentIconButton } from "../surfaces/agent-header";

/**
 * Limits the text as typed; it is trimmed only on sending, so what is passed on can be shorter.
 */
const MAX_COMMENT_LENGTH = 500;

type Reason = (typeof AGENT_FEEDBACK_REASONS)[number];

type AgentFeedbackProps = {
  value: AgentMessageFeedback | undefined;
  /**
   * Each call replaces the rating as a whole, and null takes it back.
   */
  onChange: (value: AgentMessageFeedback | null) => void;
  failed: boolean;
  /** What else can be done with the answer. */
  actions: ReactNode;
  /** Older answers show the row when somebody points at them. */
  rowClassName?: string | undefined;
};

/** Rates an answer; a bad one can be explained. */
export function AgentFeedback({ value, onChange, failed, actions, rowClassName }: AgentFeedbackProps) {
  const t = useTranslations("fleetDispatch.aiAgent.feedback");
  const [isOpen, setOpen] = useState(false);
  const downButton = useRef<HTMLButtonElement>(null);
  const rating = value?.rating;

  // Pressing the current rating again withdraws it: with "down" set, another press on down closes
  // the form and reports null. Going from up to down opens the form and reports null for reason
  // and comment, and going from down to up closes it.
  const rate = (chosen: "up" | "down") => {
    if (chosen === rating) {
      setOpen(false);
      return onChange(null);
    }
    // The form opens from the click and not from value, so an answer that arrives already rated
    // down does not show it.
    setOpen(chosen === "down");
    onChange(chosen === "up" ? { rating: "up" } : { rating: "down", reason: null, comment: null });
  };
  // The focused element disappears with the form, so focus moves to the thumbs down button and
  // keyboard users keep their place.
  const close = () => {
    setOpen(false);
    downButton.current?.focus();
  };

  // rowClassName applies only while there is no rating, which keeps the row of a rated answer from
  // being hidden with the others.
  return (
    <div className="flex flex-col gap-2">
      <div className={cn("flex items-center gap-0.5", !rating && rowClassName)}>
        {actions}
        {(["up", "down"] as const).map((name) => {
          const Icon = name === "up" ? ThumbsUp : ThumbsDown;
          return (
            <button
              key={name}
              ref={name === "down" ? downButton : undefined}
              type="button"
              aria-label={t(name)}
              title={t(name)}
              aria-pressed={rating === name}
              onClick={() => rate(name)}
              className={cn(agentIconButton, "size-7")}
            >
              <Icon aria-hidden="true" className={cn("size-3.5", rating === name && "fill-current")} />
            </button>
          );
        })}
      </div>
      <p role="status" className="text-destructive text-xs empty:hidden">
        {failed && t("failed")}
      </p>
      {isOpen && (
        <ReasonForm
          onClose={close}
          onSend={(reason, comment) => {
            // Goes to onChange directly, because rate("down") would take a repeated down as a
            // withdrawal.
            onChange({ rating: "down", reason, comment });
            close();
          }}
        />
      )}
    </div>
  );
}

/**
 * Either argument of onSend may be null, but not both: the send button stays disabled until there
 * is a reason or a comment with more than whitespace.
 */
type ReasonFormProps = { onClose: () => void; onSend: (reason: Reason | null, comment: string | null) => void };

/** The last answer ends right above the composer, which would hide what opens below it. */
const showWhole = (form: HTMLElement | null) => form?.scrollIntoView({ block: "nearest" });

/**
 * Mounted anew each time the form opens, so reason and comment start empty and an unsent draft is
 * lost on closing.
 */
function ReasonForm({ onClose, onSend }: ReasonFormProps) {
  const t = useTranslations("fleetDispatch.aiAgent.feedback");
  const [reason, setReason] = useState<Reason | null>(null);
  const [comment, setComment] = useState("");
  // Radio buttons with the same name exclude one another across the page, so each form needs its
  // own name when several are open.
  const group = useId();
  // showWhole keeps the same identity between renders, so React calls it on mount and, with null,
  // on unmount. An inline function as ref would scroll again with every keystroke.
  return (
    <div
      ref={showWhole}
      className="relative flex scroll-mb-4 flex-col gap-3 rounded-lg border border-trovela-creme p-3 text-sm"
    >
      <button
        type="button"
        aria-label={t("close")}
        onClick={onClose}
        className={cn(agentIconButton, "absolute end-1.5 top-1.5 size-7")}
      >
        <X aria-hidden="true" className="size-3.5" />
      </button>
      <fieldset className="flex flex-wrap gap-1.5">
        <legend className="mb-2 font-medium">{t("reasons")}</legend>
        {AGENT_FEEDBACK_REASONS.map((name) => (
          <label
            key={name}
            className={cn(
              "cursor-pointer rounded-full border border-trovela-creme-dark px-3 py-1 text-xs",
              "has-checked:border-trovela-navy has-checked:bg-trovela-navy has-checked:text-white",
              "has-focus-visible:ring-2 has-focus-visible:ring-trovela-blue has-focus-visible:ring-offset-1",
            )}
          >
            <input
              type="radio"
              name={group}
              className="sr-only"
              checked={reason === name}
              onChange={() => setReason(name)}
            />
            {t(`reason.${name}`)}
          </label>
        ))}
      </fieldset>
      <textarea
        value={comment}
        rows={2}
        maxLength={MAX_COMMENT_LENGTH}
        aria-label={t("comment")}
        placeholder={t("comment")}
        onChange={({ target }) => setComment(target.value)}
        className={cn(
          "resize-none rounded-md border border-trovela-creme-dark px-2.5 py-1.5 outline-none",
          "placeholder:text-trovela-grey focus:border-trovela-navy",
        )}
      />
      <Button
        size="chat"
        className="self-start"
        disabled={!reason && !comment.trim()}
        onClick={() => onSend(reason, comment.trim() || null)}
      >
        {t("send")}
      </Button>
    </div>
  );
}
