/*
 * Picks the approval card for a tool call and fills it. `AgentApproval` goes by the tool's name:
 * plans and invoice tools have their own components, and other known tools share `SingleApproval`.
 * Each component turns the raw input into a view, gets its buttons from `useAgentDecision` and
 * translates keys with `say`. Input that yields no view ends in `InvalidApproval`, but only after
 * the hooks have run.
 */
import { formatTimeWindowInput, timeWindowLabels } from "#app/runtime";
import { AGENT_PLAN_TOOL } from "#sdk/agent";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { useAgentConversation } from "../sessions/agent-conversation";
import { readPlan, readPlanOutput } from "../tools/plan-steps";
import { type AgentToolPart, toolNameOf } from "../turns/agent-message";
import { AgentApprovalCard } from "./agent-approval-card";
import { AgentInvoiceApproval, AgentPaymentApproval, AgentReminderApproval } from "./agent-invoice-approvals";
import { AgentPlanCard, type AgentPlanStepState } from "./agent-plan-card";
import { AgentRoute, type AgentRouteStops } from "./agent-route";
import { type AgentApprovalView, buildApprovalView, hasApprovalView } from "./approval-view";
import { type ApprovalProps, InvalidApproval } from "./invalid-approval";
import { useAgentDecision } from "./use-agent-decision";
import { useAgentPlanLabels } from "./use-agent-plan-labels";

/** A change that waits for the user, in the form that suits it. */
export function AgentApproval({ part }: { part: AgentToolPart }) {
  const tool = toolNameOf(part);
  const approvalId = part.approval?.id;
  // Without an approval id there is nothing to answer, so nothing is drawn.
  if (!approvalId) return null;
  const props = { part, approvalId };
  if (tool === AGENT_PLAN_TOOL) return <AgentPlan {...props} />;
  if (tool === "invoices_create_drafts" || tool === "invoices_issue_and_send")
    return <AgentInvoiceApproval {...props} />;
  if (tool === "invoices_send_reminder") return <AgentReminderApproval {...props} />;
  if (tool === "invoices_record_payment") return <AgentPaymentApproval {...props} />;
  // The check also narrows `tool` to the names that `buildApprovalView` accepts. A tool without a
  // view draws nothing here, unlike a known tool with unreadable input, which shows
  // `InvalidApproval`.
  return hasApprovalView(tool) ? <SingleApproval {...props} tool={tool} /> : null;
}

type SingleProps = ApprovalProps & { tool: Parameters<typeof buildApprovalView>[0] };

function SingleApproval({ part, approvalId, tool }: SingleProps) {
  const { say, index, locale, approvals } = useAgentConversation();
  // May be empty when the input cannot be read. The return for that case waits until after the
  // hooks below, because React needs the same hooks in the same order on each render; hence
  // `view?.destructive`.
  const view = buildApprovalView(tool, part.input, index, locale);
  const title = say({ key: `approval.title.${tool}` });
  // Used twice: as the button's label and, translated, as the action named in the prompt for
  // asking again.
  const approve = { key: `approval.approveAction.${tool}` };
  const decision = useAgentDecision({
    approvalId,
    approve,
    askAgain: { key: "approval.askAgainPrompt", params: { action: say(approve) } },
    destructive: view?.destructive,
  });
  const withWindows = useRouteWindows();
  if (!view) return <InvalidApproval />;
  const { route, facts, quote, rationale } = view;
  // Fact keys carry the position as well, so two facts with the same field, such as `0-note` and
  // `1-note`, stay distinct for React.
  return (
    <AgentApprovalCard
      title={title}
      headingRef={approvals.targetRef(approvalId)}
      route={route && { label: say({ key: "approval.field.route" }), node: <AgentRoute {...withWindows(route)} /> }}
      facts={facts.map(({ fieldKey, value }, at) => ({
        key: `${at}-${fieldKey}`,
        label: say({ key: `approval.field.${fieldKey}` }),
        value: say(value),
      }))}
      quote={quote && { label: say({ key: `approval.field.${quote.fieldKey}` }), text: quote.text }}
      rationale={rationale}
      rationaleLabel={say({ key: "approval.rationaleLabel" })}
      decision={decision}
    />
  );
}

/** Puts the time window of a stop behind its address. */
function useRouteWindows() {
  const { locale } = useAgentConversation();
  const labels = timeWindowLabels(useTranslations("timeWindows"));
  // Returns a plain function, so the caller can apply it after its early return, where a hook
  // would not be allowed.
  return ({ pickup, stops, dropoff, windows }: NonNullable<AgentApprovalView["route"]>): AgentRouteStops => {
    // `at` counts along the whole route, and `windows` is keyed by that position. A place without
    // a window passes only its address on.
    const place = (address: string, at: number) => {
      const window = windows?.get(at);
      const text = window && formatTimeWindowInput(window, locale, { labels });
      return joinFacts([address, text]);
    };
    // Pickup is 0, the stops follow from 1 and the dropoff comes last: with two stops they are 1
    // and 2, and the dropoff is 3. Shifting one of these would put a window behind the wrong
    // address.
    return {
      pickup: place(pickup, 0),
      stops: stops.map((stop, at) => place(stop, at + 1)),
      dropoff: place(dropoff, stops.length + 1),
    };
  };
}

/** A plan: to be approved as a whole, then followed step by step. */
export function AgentPlan({ part, approvalId, running = false }: ApprovalProps & { running?: boolean }) {
  // The decision hook also runs for a running plan, although its result is then unused, since
  // hooks may not depend on `running`.
  const { say, index, locale, approvals } = useAgentConversation();
  const plan = readPlan(part.input, index, locale);
  const count = plan?.steps.length ?? 0;
  // A plan with a `tool` of its own gets that tool's approve text; others get the general one.
  // Both receive the number of steps.
  const decision = useAgentDecision({
    approvalId,
    approve: { key: plan?.tool ? `plan.approveTool.${plan.tool}` : "plan.approve", params: { count } },
    askAgain: { key: "approval.askAgainPromptPlan" },
  });
  const labels = useAgentPlanLabels(count);
  if (!plan) return <InvalidApproval />;
  // Before the run there are no results, and output that cannot be read yet counts as none, so the
  // steps show as pending.
  const results = running ? (readPlanOutput(part)?.steps ?? []) : [];
  // Keyed by step number, not by position, so results may be incomplete or in another order.
  const states = new Map<number, AgentPlanStepState>(results.map(({ step, status }) => [step, status]));
  const done = results.filter(({ status }) => status === "done").length;
  // Buttons and progress exclude each other: a running plan passes no decision and shows, say, 2
  // of 5 done instead. Only steps with status `done` count.
  return (
    <AgentPlanCard
      title={plan.summary}
      headingRef={approvals.targetRef(approvalId)}
      steps={plan.steps.map(({ step, subject, route, changes }) => ({
        number: step,
        state: states.get(step) ?? "pending",
        subject: say(subject),
        route,
        changes: changes.map(({ field, before, after }) => ({
          label: field && say({ key: `approval.field.${field}` }),
          before: before && say(before),
          after: after.map(say),
        })),
      }))}
      labels={labels}
      decision={running ? undefined : decision}
      progress={running ? say({ key: "plan.progress", params: { done, total: count } }) : undefined}
    />
  );
}
