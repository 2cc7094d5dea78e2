/*
 * Zod schemas for the agent's tool outputs, plans and runs over invoices, reminders and payments.
 * Small shared forms for texts, places and amounts build the records, which in turn build
 * AGENT_OUTPUT_SCHEMAS, where a tool's name leads to the form of its answer. Objects here are not
 * strict: keys they don't name are dropped from the parsed value instead of failing it. A wrong
 * type or a missing required field fails the whole output, however deep it lies.
 */
import { z } from "zod";
import { AGENT_PLAN_STEP_TOOLS } from "./tools";

/**
 * What the agent's tools answer, as far as screens read it. Tools may say more; what breaks these forms is shown as a
 * failed step, never half.
 */
const text = z.string();
/**
 * Null and a missing key both pass, so readers must expect either.
 */
const place = z.string().nullish();
/**
 * Any number passes, negative and fractional ones too; the unit is in the field names.
 */
const cents = z.number();

/** An order as the agent's lists name it. */
export const agentOrderSchema = z.object({
  id: text,
  reference: text.nullish(),
  pickupAddress: place,
  dropoffAddress: place,
  origin: text.nullish(),
  scheduledTime: text.nullish(),
  assignedDriverId: text.nullish(),
  assignedDriverName: text.nullish(),
});

/**
 * id is required, while memberId may be missing, so code that needs the latter has to check for
 * it.
 */
const driver = z.object({ id: text, memberId: text.nullish(), name: text });

/**
 * Named by orderId, not id as in agentOrderSchema, so the two can't stand in for each other.
 * Earnings and fare each have their own currency, and either pair may be absent.
 */
const marketplaceOrder = z.object({
  orderId: text,
  reference: text.nullish(),
  pickupAddress: place,
  dropoffAddress: place,
  scheduledTime: text.nullish(),
  distanceToPickupKm: z.number().nullish(),
  expectedEarningsCents: cents.nullish(),
  expectedEarningsCurrency: text.nullish(),
  fareTotalCents: cents.nullish(),
  fareCurrency: text.nullish(),
  claimStatus: text.nullish(),
});

/**
 * Also named by orderId. A created order without a reference or addresses still passes.
 */
export const agentCreatedOrderSchema = z.object({
  orderId: text,
  reference: text.nullish(),
  pickupAddress: place,
  dropoffAddress: place,
  scheduledTime: text.nullish(),
});

/**
 * The candidates' order is kept as the tool gave it. An empty list passes, as does a candidate
 * without reasons.
 */
export const agentRankingSchema = z.object({
  order: agentOrderSchema,
  candidates: z.array(z.object({ driverId: text, driverName: text, reasons: z.array(text) })),
});

/**
 * Gross, net and tax are each required but not compared with one another. Missing problems become
 * an empty list, so readers can loop over them without a check.
 */
export const agentInvoicePreviewSchema = z.object({
  previewId: text,
  customerName: text,
  orderCount: z.int(),
  grossCents: cents,
  netCents: cents,
  taxCents: cents,
  currency: text,
  servicePeriod: z.object({ from: text, to: text }).nullish(),
  recipient: text.nullish(),
  dueOn: text.nullish(),
  problems: z.array(text).default([]),
});

/**
 * Only invoiceId is certain. A missing openCents means the amount is not known here, which differs
 * from 0.
 */
export const agentInvoiceSchema = z.object({
  invoiceId: text,
  number: text.nullish(),
  customerName: text.nullish(),
  openCents: cents.nullish(),
  currency: text.nullish(),
  dueOn: text.nullish(),
  daysOverdue: z.int().nullish(),
  nextReminderLevel: z.int().nullish(),
  lastReminderOn: text.nullish(),
  recipient: text.nullish(),
});

/**
 * The preview may be missing, so a customer can appear with just problems or unpriced orders.
 * unavailable is false unless the tool says otherwise.
 */
const billableCustomer = z.object({
  customerName: text,
  preview: agentInvoicePreviewSchema.nullish(),
  problems: z.array(text).default([]),
  unpricedOrderRefs: z.array(text).default([]),
  unavailable: z.boolean().default(false),
});

/** The outputs that tell something about orders, drivers and invoices of the chat. */
export const AGENT_OUTPUT_SCHEMAS = {
  drivers_rank_for_order: agentRankingSchema,
  dispatch_get_snapshot: z.object({ orders: z.array(agentOrderSchema), drivers: z.array(driver) }),
  orders_list_urgent: z.object({ orders: z.array(agentOrderSchema) }),
  orders_search: z.object({ results: z.array(agentOrderSchema) }),
  orders_get_ops_snapshot: z.object({
    details: z.object({ stops: z.array(z.object({ number: z.int(), address: text })) }).nullish(),
    scheduledTime: text.nullish(),
    transportOrder: z.object({}).nullish(),
    assignedDriver: z.object({ id: text, name: text.nullish() }).nullish(),
    state: text.nullish(),
  }),
  drivers_search: z.object({ results: z.array(driver) }),
  marketplace_list_claimable: z.object({ offers: z.array(marketplaceOrder) }),
  marketplace_list_captured: z.object({ orders: z.array(marketplaceOrder) }),
  orders_create_from_draft: agentCreatedOrderSchema,
  invoices_list_billable: z.object({ customers: z.array(billableCustomer) }),
  invoices_preview: z.object({ invoices: z.array(agentInvoicePreviewSchema) }),
  invoices_list: z.object({ invoices: z.array(agentInvoiceSchema) }),
  invoices_get: z.object({ invoice: agentInvoiceSchema, customer: z.object({ email: text.nullish() }).nullish() }),
} as const;

/**
 * A plan needs at least one step, and a tool outside the list fails the whole plan. A step's input
 * is any object; its values are not checked here.
 */
export const agentPlanInputSchema = z.object({
  summary: text,
  steps: z
    .array(z.object({ tool: z.enum(AGENT_PLAN_STEP_TOOLS), input: z.record(text, z.unknown().optional()) }))
    .min(1),
});

/**
 * Steps are numbered from 1, so step 1 is at index 0 if they come in order. The plan's status is
 * separate from the steps' own, and neither is checked against the other.
 */
export const agentPlanOutputSchema = z.object({
  status: z.enum(["running", "completed", "stopped"]),
  steps: z.array(
    z.object({
      step: z.int().min(1),
      tool: z.enum(AGENT_PLAN_STEP_TOOLS),
      status: z.enum(["done", "failed", "unknown", "not_run", "running", "pending"]),
      output: z.unknown().optional(),
      error: text.nullish(),
    }),
  ),
});

/**
 * Covers creating, issuing and sending alike, so one form serves all these runs. "unknown" is a
 * result of its own, distinct from "failed".
 */
const runOutcome = z.enum(["created", "issued", "sent", "sending", "failed", "unknown"]);

/**
 * Each invoice has its own outcome, so a run can succeed in part. Both ids are optional, since an
 * entry may have only a preview or only an invoice.
 */
export const agentInvoiceRunSchema = z.object({
  invoices: z.array(
    z.object({
      outcome: runOutcome,
      invoiceId: text.nullish(),
      previewId: text.nullish(),
      number: text.nullish(),
      customerName: text.nullish(),
      grossCents: cents.nullish(),
      error: text.nullish(),
    }),
  ),
});

/**
 * Unlike in the invoice run, invoiceId is required here, and no reminder can be "sending".
 */
export const agentReminderRunSchema = z.object({
  reminders: z.array(
    z.object({
      outcome: z.enum(["sent", "failed", "unknown"]),
      invoiceId: text,
      number: text.nullish(),
      level: z.int().nullish(),
      error: text.nullish(),
    }),
  ),
});

/**
 * Built like the reminder run, with "recorded" as its success and the amount in place of the
 * level.
 */
export const agentPaymentRunSchema = z.object({
  payments: z.array(
    z.object({
      outcome: z.enum(["recorded", "failed", "unknown"]),
      invoiceId: text,
      number: text.nullish(),
      amountCents: cents.nullish(),
      error: text.nullish(),
    }),
  ),
});

/** Files that a tool has made. */
export const agentOutputFilesSchema = z.object({
  files: z.array(z.object({ fileId: text, name: text, mediaType: text, sizeBytes: z.number().nullish() })).min(1),
});

/**
 * Parsed forms: problems is always an array here, though a tool may leave it out.
 */
export type AgentInvoicePreview = z.output<typeof agentInvoicePreviewSchema>;
export type AgentInvoice = z.output<typeof agentInvoiceSchema>;
export type AgentPlanInput = z.output<typeof agentPlanInputSchema>;
export type AgentPlanOutput = z.output<typeof agentPlanOutputSchema>;
