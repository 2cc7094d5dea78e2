/*
 * Carries out an approved tool proposal by calling the platform's own order and invoice methods
 * through callAs, under the caller's identity. carryOut picks a branch by tool name, looks records
 * up in the shared store, builds the protobuf request and answers a plain output object. A plan
 * goes to runPlan, which comes back into carryOut for one step after another and reports progress
 * on the way. Expected failures travel as ToolFailure, whose message is a code; failureCode turns
 * whatever was thrown into such a code.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { ConnectError } from "@connectrpc/connect";
import type { AgentPlanInput } from "#sdk/agent";
import { AssignInternalOrderRequestSchema, CancelOrderRequestSchema } from "#sdk/gen/orders/v1/order_pb";
import {
  CreateFleetInvoiceFromOrdersRequestSchema,
  SendFleetInvoiceReminderRequestSchema,
} from "#sdk/gen/payments/v1/fleet_invoice_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { rankDrivers } from "../dispatch/rank-drivers";
import { fleetInvoiceMethods } from "../invoicing/fleet-invoice-service";
import { orderMethods } from "../orders/order-service";
import { agentKnowledge, referenceOf } from "./agent-knowledge";
import { callAs } from "./call-service";

/**
 * Waited before a plan step is carried out, so a plan of five steps takes at least 3.5 seconds.
 */
const STEP_MS = 700;

/** Why a tool could not do what it should. Screens map the code to a text. */
class ToolFailure extends Error {}

export type Proposal = { tool: string; input: object; proposedAt: Date };
type Report = (output: object) => void;

/** Does what the user has approved, with his rights. Answers the tool's output, or throws the code of its failure. */
export async function carryOut(
  backend: Backend,
  caller: Caller,
  { tool, input: given, proposedAt }: Proposal,
  report: Report = () => {},
): Promise<object> {
  const { store } = backend;
  const input = given as Record<string, unknown>;
  const orders = orderMethods(backend);
  const invoicing = fleetInvoiceMethods(backend);
  // The input is only cast, not checked: a missing or null value becomes "", a number its digits.
  const text = (name: string) => String(input[name] ?? "");
  const orderNamed = (id: string) => {
    const order = store.orders.get(id);
    if (!order) throw new ToolFailure("order_not_found");
    return order;
  };

  switch (tool) {
    case "orders_assign_driver": {
      const order = orderNamed(text("orderId"));
      // A colleague has chosen somebody meanwhile.
      const { assignedAt } = order.assignment ?? {};
      // The request below sets forceReassign, so a newer choice has to be caught here. Proposed at
      // 10:00 and assigned at 10:05 fails; an assignment from 9:50, or from the very same moment,
      // is replaced.
      if (assignedAt && timestampDate(assignedAt) > proposedAt) throw new ToolFailure("order_changed");
      const driverUserId = text("driverId");
      const ranked = rankDrivers(backend, caller.organizationId, order);
      // The vehicle comes from a fresh ranking, not from the proposal. A driver who is not ranked,
      // or has no vehicle there, is still sent on, with fleetVehicleId undefined.
      const fleetVehicleId = ranked.find(({ driver }) => driver.driverId === driverUserId)?.vehicle?.id;
      const assignment = { driverUserId, fleetVehicleId, organizationId: caller.organizationId };
      const request = create(AssignInternalOrderRequestSchema, { id: order.id, assignment, forceReassign: true });
      await callAs(caller, orders.assignInternalOrder, request).catch(fail);
      return { success: true, mode: "manual", orderId: order.id, driverId: driverUserId };
    }
    case "orders_cancel": {
      const order = orderNamed(text("orderId"));
      const request = create(CancelOrderRequestSchema, { id: order.id, cancellationNote: text("reason") });
      await callAs(caller, orders.cancelOrder, request).catch(fail);
      return { success: true, orderId: order.id, reference: referenceOf(order), reason: text("reason") };
    }
    case "invoices_create_drafts": {
      // Read anew when the proposal is carried out, as orders may have been billed since. A
      // previewId no longer found is noted as failed and the loop goes on with the next.
      const previews = agentKnowledge(backend, caller)
        .billable()
        .map(({ preview }) => preview);
      const invoices = [];
      for (const { previewId } of input.invoices as { previewId: string }[]) {
        const preview = previews.find((entry) => entry.previewId === previewId);
        if (!preview) {
          invoices.push({ previewId, outcome: "failed", error: "already_created" });
          continue;
        }
        const request = create(CreateFleetInvoiceFromOrdersRequestSchema, { orderIds: preview.orderIds });
        const { invoice } = await callAs(caller, invoicing.createFleetInvoiceFromOrders, request);
        const { customerName, grossCents } = preview;
        invoices.push({ previewId, outcome: "created", invoiceId: invoice?.id, customerName, grossCents });
      }
      return { success: true, invoices, ...counts(invoices, "created") };
    }
    case "invoices_send_reminder": {
      const reminders = [];
      for (const invoiceId of input.invoiceIds as string[]) {
        const request = create(SendFleetInvoiceReminderRequestSchema, { invoiceId, note: text("note") });
        const invoice = store.fleetInvoices.get(invoiceId);
        // Worked out before the call, from the stored level: 1 gives 2, and an invoice without a
        // level, or not found, gives 1.
        const about = { invoiceId, number: invoice?.documentNumber, level: (invoice?.reminderLevel ?? 0) + 1 };
        try {
          await callAs(caller, invoicing.sendFleetInvoiceReminder, request);
          reminders.push({ ...about, outcome: "sent" });
        } catch {
          reminders.push({ ...about, outcome: "failed", error: "reminder_too_soon" });
        }
      }
      return { success: true, reminders, ...counts(reminders, "sent") };
    }
    case "dispatch_run_plan":
      return runPlan(backend, caller, input as unknown as AgentPlanInput, proposedAt, report);
    default:
      throw new ToolFailure("unavailable");
  }
}

const counts = (entries: readonly { outcome: string }[], success: string) => ({
  [success]: entries.filter(({ outcome }) => outcome === success).length,
  failed: entries.filter(({ outcome }) => outcome === "failed").length,
});

/** Step by step; what fails ends it, so that nothing is built on what did not happen. */
async function runPlan(backend: Backend, caller: Caller, { steps }: AgentPlanInput, proposedAt: Date, report: Report) {
  const results = steps.map(({ tool }, index) => ({
    step: index + 1,
    tool,
    status: "pending",
    output: undefined as object | undefined,
    error: undefined as string | undefined,
  }));
  for (const [index, { tool, input }] of steps.entries()) {
    const result = results[index];
    if (!result) break;
    result.status = "running";
    // The entries of results are changed in place later, so the receiver gets a copy that keeps
    // the state of this moment.
    report({ status: "running", steps: structuredClone(results) });
    await new Promise((resolve) => setTimeout(resolve, STEP_MS));
    try {
      result.output = await carryOut(backend, caller, { tool, input, proposedAt });
      result.status = "done";
    } catch (error) {
      result.status = "failed";
      result.error = failureCode(error);
      for (const later of results.slice(index + 1)) later.status = "not_run";
      // A failed step does not throw: the caller gets a normal answer with status "stopped", and
      // the later steps stand in it as "not_run".
      return { status: "stopped", steps: results };
    }
  }
  return { status: "completed", steps: results };
}

export const failureCode = (error: unknown): string => (error instanceof ToolFailure ? error.message : "unavailable");

/**
 * Maps refusals of the order methods to codes by their wording: a message containing "block" in
 * upper or lower case gives driver_blocked, other ConnectErrors give order_changed. Anything else
 * is rethrown as it is and ends as "unavailable" in failureCode.
 */
function fail(error: unknown): never {
  if (!(error instanceof ConnectError)) throw error;
  const isBlocked = /block/i.test(error.rawMessage);
  throw new ToolFailure(isBlocked ? "driver_blocked" : "order_changed");
}
