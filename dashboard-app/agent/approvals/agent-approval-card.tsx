/*
 * Draws the card for a single change: heading, optional route, facts, quote and rationale, with
 * the decision buttons last. It holds no state; texts arrive translated, and the `decision` object
 * brings both the handlers and the flags. Its `expired` flag also fades the content above the
 * buttons.
 */
import type { ReactNode, Ref } from "react";
import { cn } from "#ui/foundation";
import { type AgentDecision, AgentDecisionActions } from "./agent-decision-actions";

export const agentCard = "flex flex-col gap-3 rounded-xl border border-trovela-creme-dark bg-white p-4 shadow-xs";

export type AgentFact = { key: string; label: string; value: ReactNode };

/** What a change is about, line by line. */
export function AgentApprovalFacts({ facts }: { facts: readonly AgentFact[] }) {
  // The rows bring no list of their own: they must sit in a `dl` with three grid columns, whose
  // tracks the subgrid takes over so that labels and values line up.
  return facts.map(({ key, label, value }) => (
    <div key={key} className="col-span-3 grid grid-cols-subgrid">
      <dt className="text-trovela-grey">{label}</dt>
      <dd className="wrap-anywhere col-span-2 font-medium">{value}</dd>
    </div>
  ));
}

type AgentApprovalQuoteProps = { label: string; text: string; expired?: boolean };

/**
 * Line breaks in the text are kept, and long words may wrap, so a quoted message reads as it was
 * written.
 */
export function AgentApprovalQuote({ label, text, expired = false }: AgentApprovalQuoteProps) {
  return (
    <figure className={cn("flex flex-col gap-1 text-sm", expired && "opacity-60")}>
      <figcaption className="text-trovela-grey">{label}</figcaption>
      <blockquote className="wrap-anywhere whitespace-pre-line rounded-lg bg-trovela-surface p-3">{text}</blockquote>
    </figure>
  );
}

type AgentApprovalCardProps = {
  title: string;
  /**
   * Gives the caller the heading element, for instance to move the focus to it.
   */
  headingRef?: Ref<HTMLHeadingElement> | undefined;
  route?: { label: string; node: ReactNode } | undefined;
  facts: readonly AgentFact[];
  quote?: { label: string; text: string } | undefined;
  rationale?: string | undefined;
  rationaleLabel: string;
  decision: AgentDecision;
};

/** One change that waits for the user's approval. */
export function AgentApprovalCard(props: AgentApprovalCardProps) {
  const { title, headingRef, route, facts, quote, rationale, rationaleLabel, decision } = props;
  const { expired } = decision;
  // Applied to each part but not to the actions, so that asking again stays clearly readable on an
  // expired card.
  const dimmed = expired && "opacity-60";
  // The heading's `tabIndex` of -1 lets code focus it without adding a stop to the tab order. The
  // `dl` is left out when there is neither a route nor a fact, as it would be empty.
  return (
    <section aria-label={title} className={agentCard}>
      <h3 ref={headingRef} tabIndex={-1} className={cn("font-semibold text-base outline-none", dimmed)}>
        {title}
      </h3>
      {(route || facts.length > 0) && (
        <dl className={cn("grid grid-cols-3 gap-x-3 gap-y-1.5 text-sm", dimmed)}>
          {route && (
            <div className="col-span-3">
              <dt className="sr-only">{route.label}</dt>
              <dd>{route.node}</dd>
            </div>
          )}
          <AgentApprovalFacts facts={facts} />
        </dl>
      )}
      {quote && <AgentApprovalQuote {...quote} expired={expired} />}
      {rationale && (
        <p className={cn("text-sm text-trovela-grey", dimmed)}>
          <span className="sr-only">{rationaleLabel}: </span>
          {rationale}
        </p>
      )}
      <AgentDecisionActions {...decision} />
    </section>
  );
}
