/*
 * Shows the approvals for invoice tools: drafting or issuing, reminders and recorded payments. All
 * three follow one path: a builder turns the tool's input into rows, `useAgentDecision` supplies
 * the buttons, and `AgentPlanCard` lists each row as a step. The steps stay `pending`, because
 * these cards only ask and do not follow the work. Only the reminder card has state of its own,
 * for the preview that is open.
 */
import { type ReactNode, useState } from "react";
import { createLazyClientComponent } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { Button } from "#ui/foundation";
import { PriceBreakdownPopover } from "#ui/overlays";
import { useAgentConversation } from "../sessions/agent-conversation";
import { toolNameOf } from "../turns/agent-message";
import { AgentPlanCard } from "./agent-plan-card";
import { type ApprovalProps, InvalidApproval } from "./invalid-approval";
import { buildInvoiceApprovalView, buildPaymentApprovalView, buildReminderApprovalView } from "./invoice-approvals";
import { useAgentDecision } from "./use-agent-decision";
import { useAgentPlanLabels } from "./use-agent-plan-labels";

/**
 * Loaded on demand, so the billing code is fetched only when a preview is needed. The type
 * argument repeats the props, as they must be known before the module is there.
 */
const NextReminderPreview = createLazyClientComponent<{ organizationId: string; invoiceId: string; note: string }>(() =>
  import("#app/billing/invoices/reminders").then((reminders) => reminders.NextReminderPreview),
);
const ReminderPreviewDialog = createLazyClientComponent<{
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
  title: string;
  children: ReactNode;
}>(() => import("#app/billing/invoices/reminders").then((reminders) => reminders.ReminderPreviewDialog));

/**
 * Takes the facts one by one, so that a caller can write `condition && text` in place.
 */
const joined = (...texts: (string | false | undefined)[]) => joinFacts(texts);

/** Invoices to be drafted, issued or issued and sent. */
export function AgentInvoiceApproval({ part, approvalId }: ApprovalProps) {
  const { say, index, locale, approvals } = useAgentConversation();
  const tool = toolNameOf(part);
  const view = buildInvoiceApprovalView(tool, part.input, index, locale);
  // Zero stands in for an unreadable view, since the hooks below need a number before the early
  // return.
  const count = view?.rows.length ?? 0;
  // The mode decides here, not the tool's name: invoices that are issued without being sent need
  // their own title and button text.
  const isIssueOnly = view?.mode === "issue";
  const params = { count };
  const decision = useAgentDecision({
    approvalId,
    approve: { key: isIssueOnly ? "invoice.approveIssueOnly" : `approval.approveAction.${tool}`, params },
    askAgain: { key: "invoice.askAgainPrompt" },
  });
  const labels = useAgentPlanLabels(count);
  if (!view) return <InvalidApproval />;
  const { mode, rows, total, leftOut } = view;
  // The total appears only from two rows on; with a single invoice it would repeat the gross
  // amount of that row. Drafts get no footnote, as the notice is about issuing. The recipient is
  // named only when the invoices are also sent, and only if the row has one.
  return (
    <AgentPlanCard
      title={say({ key: isIssueOnly ? "invoice.titleIssueOnly" : `approval.title.${tool}`, params })}
      headingRef={approvals.targetRef(approvalId)}
      labels={labels}
      decision={decision}
      footnote={mode === "draft" ? undefined : say({ key: "invoice.issueNotice" })}
      total={rows.length > 1 && total ? { label: say({ key: "invoice.total" }), value: total } : undefined}
      leftOut={{
        label: say({ key: "invoice.leftOut" }),
        lines: leftOut.map((entry) => {
          // An unpriced entry is known by its order; the other kinds are named by customer and
          // problem.
          if (entry.kind === "unpriced") {
            return say({ key: "invoice.unpricedOrder", params: { order: entry.orderRef } });
          }
          // This one problem has its text outside the `invoice.problem` group, so its key cannot
          // be built from the name like the rest.
          const isUnavailable = entry.problem === "unavailable";
          const problem = isUnavailable ? "invoice.customerUnavailable" : `invoice.problem.${entry.problem}`;
          return joined(entry.customerName, say({ key: problem }));
        }),
      }}
      steps={rows.map((row) => ({
        number: row.number,
        state: "pending",
        subject: row.customerName,
        changes: [
          {
            after: [
              say({ key: "invoice.orders", params: { count: row.orderCount } }),
              ...(row.servicePeriod ? [row.servicePeriod] : []),
            ],
          },
        ],
        extra: (
          <>
            <p className="flex items-center gap-1">
              <strong className="font-semibold tabular-nums">{row.gross}</strong>
              <PriceBreakdownPopover
                size="sm"
                label={say({ key: "invoice.breakdown" })}
                rows={[
                  { key: "net", label: say({ key: "invoice.net" }), value: row.net },
                  { key: "tax", label: say({ key: "invoice.tax" }), value: row.tax },
                ]}
                total={{ label: say({ key: "invoice.gross" }), value: row.gross }}
              />
            </p>
            <p className="text-trovela-grey empty:hidden">
              {joined(
                mode === "issue_and_send" &&
                  row.recipient !== undefined &&
                  say({ key: "invoice.toRecipient", params: { recipient: row.recipient } }),
                row.dueOn && say({ key: "invoice.dueOn", params: { date: row.dueOn } }),
              )}
            </p>
          </>
        ),
        warnings: row.problems.map((problem) => say({ key: `invoice.problem.${problem}` })),
      }))}
    />
  );
}

/**
 * Reminders for open invoices, one row each, with a link that previews the reminder before the
 * user decides.
 */
export function AgentReminderApproval({ part, approvalId }: ApprovalProps) {
  const { say, index, locale, approvals, surface } = useAgentConversation();
  // Undefined means that no preview is open. One value serves all the rows, so opening another
  // invoice replaces it.
  const [preview, setPreview] = useState<{ invoiceId: string; title: string }>();
  const tool = toolNameOf(part);
  const view = buildReminderApprovalView(part.input, index, locale);
  const params = { count: view?.rows.length ?? 0 };
  // `params` carries the number of reminders into the button text, and the title below uses the
  // same count.
  const decision = useAgentDecision({
    approvalId,
    approve: { key: `approval.approveAction.${tool}`, params },
    askAgain: { key: "invoice.reminderAskAgainPrompt" },
  });
  const labels = useAgentPlanLabels(params.count);
  if (!view) return <InvalidApproval />;
  const { rows, total, note } = view;
  // The dialog is a sibling of the card and is mounted only while `preview` is set; that is why
  // `open` is constant and closing simply clears the state. The note goes along, so the preview is
  // built with the same text that the card quotes, or with an empty one if there is none.
  return (
    <>
      <AgentPlanCard
        title={say({ key: `approval.title.${tool}`, params })}
        headingRef={approvals.targetRef(approvalId)}
        labels={labels}
        decision={decision}
        footnote={say({ key: "invoice.reminderNotice" })}
        quote={note ? { label: say({ key: "invoice.reminderNote" }), text: note } : undefined}
        total={rows.length > 1 && total ? { label: say({ key: "invoice.openTotal" }), value: total } : undefined}
        steps={rows.map((row) => {
          // Translated once, for the row's text as well as the title of its preview.
          const level = say({ key: `invoice.reminderLevel.${row.level}` });
          // Only a fallback: an invoice three days late shows the days overdue, while one with
          // `daysOverdue` at 0 shows its due date, if it has one.
          const due = row.dueOn && say({ key: "invoice.dueOn", params: { date: row.dueOn } });
          // The invoice number steps in as the subject when the customer's name is missing or
          // empty; `??` would let an empty name through.
          return {
            number: row.number,
            state: "pending",
            subject: row.customerName || row.invoiceNumber,
            changes: [{ after: [level, row.invoiceNumber] }],
            extra: (
              <>
                <p>
                  <strong className="font-semibold tabular-nums">{row.open}</strong>{" "}
                  {say({ key: "invoice.openSuffix" })}
                </p>
                <p className="text-trovela-grey empty:hidden">
                  {joined(
                    row.daysOverdue > 0 ? say({ key: "invoice.daysOverdue", params: { count: row.daysOverdue } }) : due,
                    row.lastOn && say({ key: "invoice.lastReminder", params: { date: row.lastOn } }),
                  )}
                </p>
                <Button
                  size="auto"
                  variant="link"
                  className="self-start text-sm"
                  onClick={() => setPreview({ invoiceId: row.invoiceId, title: joined(level, row.invoiceNumber) })}
                >
                  {say({ key: "invoice.reminderPreview" })}
                </Button>
              </>
            ),
          };
        })}
      />
      {preview && (
        <ReminderPreviewDialog open onOpenChange={(isOpen) => !isOpen && setPreview(undefined)} title={preview.title}>
          <NextReminderPreview
            organizationId={surface.organizationId}
            invoiceId={preview.invoiceId}
            note={note ?? ""}
          />
        </ReminderPreviewDialog>
      )}
    </>
  );
}

/**
 * Payments to be recorded, one row for each, with the amount set against what is open on the
 * invoice.
 */
export function AgentPaymentApproval({ part, approvalId }: ApprovalProps) {
  const { say, index, locale, approvals } = useAgentConversation();
  const tool = toolNameOf(part);
  // Needs only the input, as this component serves a single tool; `tool` is used just for the text
  // keys.
  const view = buildPaymentApprovalView(part.input, index, locale);
  const params = { count: view?.rows.length ?? 0 };
  const decision = useAgentDecision({
    approvalId,
    approve: { key: `approval.approveAction.${tool}`, params },
    askAgain: { key: "invoice.paymentAskAgainPrompt" },
  });
  const labels = useAgentPlanLabels(params.count);
  if (!view) return <InvalidApproval />;
  const { rows, total } = view;
  // A full payment says so and leaves the open amount out. A part payment adds it, so the user can
  // compare the two: 40 paid, for example, beside 100 open. Without a payment date the row says
  // that the money was received today, so the user sees which day is assumed. The reference is
  // added only if there is one.
  return (
    <AgentPlanCard
      title={say({ key: `approval.title.${tool}`, params })}
      headingRef={approvals.targetRef(approvalId)}
      labels={labels}
      decision={decision}
      footnote={say({ key: "invoice.paymentNotice" })}
      total={rows.length > 1 && total ? { label: say({ key: "invoice.total" }), value: total } : undefined}
      steps={rows.map((row) => ({
        number: row.number,
        state: "pending",
        subject: row.customerName || row.invoiceNumber,
        changes: [
          {
            after: [
              row.invoiceNumber,
              ...(row.full
                ? [say({ key: "invoice.paidInFull" })]
                : [say({ key: "invoice.partOfOpen" }), `${row.open} ${say({ key: "invoice.openSuffix" })}`]),
            ],
          },
        ],
        extra: (
          <p className="text-trovela-grey">
            <strong className="font-semibold text-trovela-navy tabular-nums">{row.amount}</strong>
            {" · "}
            {joined(
              say(
                row.paymentDate
                  ? { key: "invoice.receivedOn", params: { date: row.paymentDate } }
                  : { key: "invoice.receivedToday" },
              ),
              row.reference && say({ key: "invoice.reference", params: { reference: row.reference } }),
            )}
          </p>
        ),
      }))}
    />
  );
}
