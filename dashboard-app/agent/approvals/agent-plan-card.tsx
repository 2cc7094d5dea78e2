/*
 * Draws a batch of changes as one card: a numbered list of steps, then total, left-out lines,
 * quote and decision buttons where they are given. AgentPlanCard picks the steps to show and hands
 * each to AgentPlanStep, which puts a badge for the state beside the subject, route, changes and
 * warnings. Whether `decision` is present drives the card: with it the buttons and footnote show,
 * and when it goes away useFocusAfterDecision moves the keyboard focus to the heading. The card's
 * own state is whether a long list is unfolded; everything else comes in through props.
 */
import { Check, CircleHelp, SkipForward, X } from "lucide-react";
import { type ReactNode, type Ref, useId, useLayoutEffect, useRef, useState } from "react";
import { cn, Spinner } from "#ui/foundation";
import { AgentApprovalQuote, agentCard } from "./agent-approval-card";
import { type AgentDecision, AgentDecisionActions } from "./agent-decision-actions";
import { AgentRoute, type AgentRouteStops } from "./agent-route";

/**
 * A list of up to 7 steps shows whole; from 8 on, the first 6 show until the user unfolds it. As
 * the two numbers differ by one, the button always stands for at least two hidden steps: with 8
 * steps it hides 2.
 */
const SHOWN_WHOLE = 7;
const SHOWN_AT_FIRST = 6;

export type AgentPlanStepState = "pending" | "running" | "done" | "failed" | "unknown" | "not_run";

export type AgentPlanChangeView = { label?: string | undefined; before?: string | undefined; after: string[] };

export type AgentPlanStepProps = {
  /**
   * Serves as the React key in the list and as the text of the pending badge, so it has to be
   * unique within a plan.
   */
  number: number;
  state: AgentPlanStepState;
  subject: string;
  route?: AgentRouteStops | undefined;
  changes: readonly AgentPlanChangeView[];
  extra?: ReactNode;
  warnings?: readonly string[];
};

export type AgentPlanLabels = {
  newValue: string;
  showAll: string;
  showFewer: string;
  /**
   * Read out by screen readers ahead of the subject. A pending step has no entry, because its
   * badge shows the plain number and no state is announced.
   */
  states: Record<Exclude<AgentPlanStepState, "pending">, string>;
};

type AgentPlanCardProps = {
  title: string;
  steps: readonly AgentPlanStepProps[];
  labels: AgentPlanLabels;
  /** Missing once the user has decided. */
  decision?: AgentDecision | undefined;
  headingRef?: Ref<HTMLHeadingElement> | undefined;
  /**
   * Goes into a status paragraph that stays mounted even while empty, so that screen readers
   * announce text that arrives later.
   */
  progress?: string | undefined;
  total?: { label: string; value: string } | undefined;
  /**
   * The lines double as React keys, so two equal lines would clash. With an empty list the label
   * is left away too.
   */
  leftOut?: { label: string; lines: readonly string[] } | undefined;
  quote?: { label: string; text: string } | undefined;
  /**
   * Shows only while there is a decision to make, even if it is still passed in afterwards.
   */
  footnote?: string | undefined;
};

/** Several changes that are approved together, and then carried out one by one. */
export function AgentPlanCard(props: AgentPlanCardProps) {
  const { title, steps, labels, decision, headingRef, progress, total, leftOut, quote, footnote } = props;
  const [isExpanded, setExpanded] = useState(false);
  const listId = useId();
  const card = useRef<HTMLElement>(null);
  useFocusAfterDecision(card, decision !== undefined);
  const isLong = steps.length > SHOWN_WHOLE;
  // Slicing from the start keeps the order, and the badges keep their numbers because those come
  // from the steps and not from the position in the list.
  const shown = isLong && !isExpanded ? steps.slice(0, SHOWN_AT_FIRST) : steps;
  // Undefined or false when there is no decision or it has not expired; `cn` then adds no class.
  const dimmed = decision?.expired && "opacity-60";

  return (
    <section ref={card} aria-label={title} className={agentCard}>
      <h3 ref={headingRef} tabIndex={-1} className={cn("font-semibold text-base outline-none", dimmed)}>
        {title}
      </h3>
      <ol id={listId} className={cn("flex flex-col gap-3", dimmed)}>
        {shown.map((step) => (
          <AgentPlanStep key={step.number} {...step} labels={labels} />
        ))}
      </ol>
      {isLong && (
        <button
          type="button"
          aria-expanded={isExpanded}
          aria-controls={listId}
          onClick={() => setExpanded(!isExpanded)}
          className="self-start rounded-sm font-medium text-sm text-trovela-blue outline-none hover:underline focus-visible:ring-2 focus-visible:ring-trovela-blue"
        >
          {isExpanded ? labels.showFewer : labels.showAll}
        </button>
      )}
      {total && (
        <p
          className={cn("flex justify-between gap-3 border-trovela-creme border-t pt-2 font-semibold text-sm", dimmed)}
        >
          <span>{total.label}</span>
          <span className="tabular-nums">{total.value}</span>
        </p>
      )}
      {leftOut && leftOut.lines.length > 0 && (
        <div className={cn("text-sm text-trovela-grey", dimmed)}>
          <p className="font-medium">{leftOut.label}</p>
          {leftOut.lines.map((line) => (
            <p key={line}>{line}</p>
          ))}
        </div>
      )}
      {quote && <AgentApprovalQuote {...quote} expired={decision?.expired} />}
      {decision && footnote && <p className="text-trovela-grey text-xs">{footnote}</p>}
      {decision && <AgentDecisionActions {...decision} />}
      <p role="status" className="text-sm text-trovela-grey empty:hidden">
        {progress}
      </p>
    </section>
  );
}

/** The button that was pressed is gone: whoever uses the keyboard goes on at the card's heading. */
function useFocusAfterDecision(card: { current: HTMLElement | null }, hasDecision: boolean): void {
  // Holds the value from the effect's last run. It starts out equal to the first value, so a card
  // that mounts already decided does not pull the focus to itself.
  const had = useRef(hasDecision);
  useLayoutEffect(() => {
    // True just for the change from a decision to none; a decision that newly appears leaves the
    // focus alone.
    const wasDecided = had.current && !hasDecision;
    had.current = hasDecision;
    const { activeElement, body } = document;
    // Removing a focused button leaves the focus on the body, so that counts as having been in the
    // card. If the user is typing somewhere else on the page, the focus stays there.
    if (!wasDecided || (activeElement !== body && !card.current?.contains(activeElement))) return;
    // An h3 takes focus from a script only because the card gives it a tabIndex of -1, which also
    // keeps it out of the tab order.
    card.current?.querySelector("h3")?.focus();
  }, [card, hasDecision]);
}

function AgentPlanStep({
  number,
  state,
  subject,
  route,
  changes,
  extra,
  warnings = [],
  labels,
}: AgentPlanStepProps & { labels: AgentPlanLabels }) {
  return (
    <li className={cn("flex gap-2.5 text-sm", state === "not_run" && "opacity-60")}>
      <AgentPlanStepBadge number={number} state={state} />
      <div className="wrap-anywhere flex min-w-0 flex-1 flex-col gap-0.5">
        <p className="font-medium">
          {state !== "pending" && <span className="sr-only">{labels.states[state]}: </span>}
          {subject}
        </p>
        {route && <AgentRoute {...route} />}
        {changes.map((change) => (
          <AgentPlanChange key={`${change.label}${change.after}`} {...change} newValueLabel={labels.newValue} />
        ))}
        {extra}
        {warnings.map((warning) => (
          <p key={warning} className="text-amber-strong">
            {warning}
          </p>
        ))}
      </div>
    </li>
  );
}

const BADGES: Record<AgentPlanStepState, string> = {
  pending: "bg-trovela-creme text-trovela-navy",
  running: "bg-trovela-creme text-trovela-navy",
  done: "bg-green-bg text-green-text",
  failed: "bg-red-bg text-red-text",
  unknown: "bg-amber-bg text-amber-strong",
  not_run: "bg-trovela-creme text-trovela-grey",
};

export function AgentPlanStepBadge({ number, state }: { number: number; state: AgentPlanStepState }) {
  // The elements for all states are created, but only the chosen one is returned and mounted, so
  // the spinner runs for a running step alone.
  const icon = {
    pending: number,
    running: <Spinner className="size-3.5" />,
    done: <Check aria-hidden="true" className="size-3.5" />,
    failed: <X aria-hidden="true" className="size-3.5" />,
    unknown: <CircleHelp aria-hidden="true" className="size-3.5" />,
    not_run: <SkipForward aria-hidden="true" className="size-3.5" />,
  }[state];
  return (
    <span
      className={cn(
        "mt-px flex size-5 shrink-0 items-center justify-center rounded-full font-semibold text-xs tabular-nums",
        BADGES[state],
      )}
    >
      {icon}
    </span>
  );
}

/**
 * Puts the first new value in bold and the others behind it: before "A" and after ["B", "C"] read
 * as "A → B · C". Screen readers skip the arrow and hear `newValueLabel` in its place. Without
 * `before`, both are left out.
 */
export function AgentPlanChange({
  label,
  before,
  after: [first, ...others],
  newValueLabel,
}: AgentPlanChangeView & { newValueLabel: string }) {
  return (
    <p className="text-trovela-grey">
      {label && `${label}: `}
      {before && (
        <>
          {before}
          <span aria-hidden="true"> → </span>
          <span className="sr-only">, {newValueLabel} </span>
        </>
      )}
      <strong className="font-semibold text-trovela-navy">{first}</strong>
      {others.map((value) => ` · ${value}`).join("")}
    </p>
  );
}
