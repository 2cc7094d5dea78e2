/*
 * Makes up tool results from the input alone. `approvedOutput` answers a single approved call,
 * `stepOutput` adds the answers that belong to an order within a plan and hands other tools on to
 * it, and `planRun` strings such answers together into progress reports and a final result. No
 * state is kept between calls, so a repeated call finds the fixture orders as they were.
 */
import type { AgentPlanInput, AgentPlanOutput } from "#sdk/agent";
import { fixtureOrders, orderId } from "./fixture-orders";

type Input = Record<string, unknown>;

/**
 * Input is untyped, so anything that is not an array becomes an empty list. The entries themselves
 * are cast and not checked.
 */
const list = <Entry>(value: unknown) => (Array.isArray(value) ? (value as Entry[]) : []);
const NEW_ORDER = {
  orderId: orderId("RT-2050"),
  reference: "RT-2050",
  pickupAddress: "Lindenallee 12, 50968 Köln",
  dropoffAddress: "Hafenweg 3, 53117 Bonn",
};

/** What a tool answers once the user has approved its call: always the same, and nothing is changed by it. */
export function approvedOutput(tool: string, input: Input): object {
  // `message` and `success` come last so that they win over fields of the same name, which matters
  // in the default case, where the whole input is passed back.
  const done = (message: string, fields: object = {}) => ({ ...fields, message, success: true });
  switch (tool) {
    case "orders_create_from_draft":
      return done("Order created successfully.", { draftId: input.draftId, ...NEW_ORDER, scheduledTime: null });
    case "orders_cancel": {
      // Only the id and reference are read here, so the dates may stay blank. An unknown order id
      // leaves the reference undefined.
      const order = fixtureOrders({ day: () => "" }).find(({ id }) => id === input.orderId);
      return done("Order cancelled.", { orderId: input.orderId, reference: order?.reference, reason: input.reason });
    }
    case "messages_send_to_driver": {
      // With an order id the message belongs to that order's chat, without one to the driver's
      // direct chat.
      const channel = input.orderId ? "order_chat" : "direct_chat";
      return done("Message sent to the driver.", { channel, messageId: crypto.randomUUID() });
    }
    case "messages_send_to_customer":
      return done("Message sent to the customer.", {
        channel: "email",
        recipient: "v••••••@sonnfeld.example",
        trackingLinkIncluded: input.includeTrackingLink === true,
      });
    case "invoices_create_drafts":
    case "invoices_issue_and_send": {
      const isDraft = tool === "invoices_create_drafts";
      // A missing `send` counts as sending; only an explicit `false` stops at `issued`.
      const outcome = isDraft ? "created" : input.send === false ? "issued" : "sending";
      // The invoice id follows from the preview id, so `preview-talhof` becomes `invoice-talhof`.
      const invoices = list<{ previewId: string }>(input.invoices).map(({ previewId }) => ({
        outcome,
        previewId,
        invoiceId: previewId.replace("preview", "invoice"),
      }));
      return done(isDraft ? "Invoice drafts created." : "Invoices issued.", { invoices });
    }
    case "invoices_send":
      return done("Invoice email queued.", { invoiceId: input.invoiceId });
    case "invoices_send_reminder": {
      const reminders = list<string>(input.invoiceIds).map((invoiceId) => ({ outcome: "sent", invoiceId }));
      return done("Payment reminders queued.", { reminders });
    }
    case "invoices_record_payment": {
      // Rounding is needed because 19.99 * 100 gives 1998.9999999999998 in floating point, which
      // has to become 1999. Without an amount the field is left out altogether.
      const payments = list<{ invoiceId: string; amountEur?: number }>(input.payments).map(
        ({ invoiceId, amountEur }) => ({
          outcome: "recorded",
          invoiceId,
          ...(amountEur !== undefined && { amountCents: Math.round(amountEur * 100) }),
        }),
      );
      return done("Payments recorded.", { payments });
    }
    case "invoices_pause_reminders":
      // Resuming takes an explicit `false`; a missing `paused` reads as a pause.
      return done(input.paused === false ? "Reminders resumed." : "Reminders paused.", { invoiceId: input.invoiceId });
    default:
      return done("Done.", input);
  }
}

function stepOutput(tool: string, input: Input): object {
  // Renamed to `id` because `orderId` is already the imported function.
  const { orderId: id, driverId, scheduledTime, estimatedDurationMin } = input;
  const done = (message: string, fields: object) => ({ orderId: id, ...fields, message, success: true });
  switch (tool) {
    case "orders_assign_driver":
      return done("Assignment completed successfully.", { driverId, mode: "manual" });
    case "orders_move_schedule":
      return done("Schedule move completed successfully.", { driverId, scheduledTime });
    case "orders_update_schedule":
      return done("Schedule updated successfully.", { estimatedDurationMin, scheduledTime });
    case "marketplace_claim_order":
    case "marketplace_release_claim":
      return done("Done.", {});
    default:
      return approvedOutput(tool, input);
  }
}

/** Where a plan ends before its last step. */
export type PlanStop = { step: number; error: string; nextStep: string; status?: "failed" | "unknown" };

type PlanSteps = AgentPlanInput["steps"];
type PlanRun = { progress: AgentPlanOutput[]; result: AgentPlanOutput };

/** What a plan reports while it is carried out, once for each step that begins, and in the end. */
export function planRun(steps: PlanSteps, stop?: PlanStop): PlanRun {
  /** The plan with `reached` as the step that it stands at. */
  const report = (reached: number, current: object, later: "pending" | "not_run") =>
    steps.map(({ tool, input }, index) => {
      // Steps count from 1, as `PlanStop.step` does.
      const step = index + 1;
      if (step < reached) return { step, tool, status: "done" as const, output: stepOutput(tool, input) };
      // `current` is spread after the status, so a stop can turn `running` into `failed` or
      // `unknown` and add its error. While the plan runs `current` is empty and `running` stands.
      return step > reached ? { step, tool, status: later } : { step, tool, status: "running" as const, ...current };
    });
  // Without a stop, `last` is the number of steps and `end` is empty. With a stop at step 3 of 4,
  // `last` is 3 and `end` holds the error, the next step and perhaps a status.
  const { step: last = steps.length, ...end } = stop ?? {};
  // Each report stands at the step that has just begun. A completed plan is reported as standing
  // one past the end, at 5 for four steps, so that each step lies before it and reads `done`.
  return {
    progress: steps.slice(0, last).map((_, index) => ({
      status: "running",
      steps: report(index + 1, {}, "pending"),
    })),
    result: stop
      ? { status: "stopped", steps: report(last, { status: "failed", ...end }, "not_run") }
      : { status: "completed", steps: report(last + 1, {}, "not_run") },
  };
}
