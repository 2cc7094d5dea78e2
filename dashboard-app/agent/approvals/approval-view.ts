/*
 * Turns the raw input of a tool call into what the user reads before he approves it: facts, and
 * where they apply a quote, a route and a rationale. buildApprovalView checks the input against
 * the tool's schema, then detailsOf looks up orders, drivers and invoices in the index and builds
 * the facts for that tool; creationDetails does the same for an order made from a draft. Undefined
 * from any of these steps means that the change cannot be told, and it passes up to the caller
 * unchanged. A new tool needs a schema in `inputs` and, unless the default case fits it, a case in
 * detailsOf.
 */
import { z } from "zod";
import { formatMoney } from "#app/runtime";
import type { IntakeWindow } from "#sdk/agent";
import { type AgentPhrase, formatAgentDateTime, formatAgentInstant } from "../tools/agent-phrase";
import type { AgentEntityIndex } from "../tools/entity-index";
import { draftRoute, orderLabel, orderRoute, type PlanRoute } from "../tools/plan-steps";

/** What the user reads before he approves one change. */
export type AgentApprovalView = {
  destructive: boolean;
  facts: { fieldKey: string; value: AgentPhrase }[];
  quote?: { fieldKey: string; text: string };
  rationale?: string;
  /**
   * `windows` is keyed by the position in the draft's arrivals, counted from 0.
   */
  route?: PlanRoute & { windows?: ReadonlyMap<number, IntakeWindow> };
};

/**
 * Trims before it measures, so a required field that holds nothing but spaces fails the check.
 */
const text = z.string().trim().min(1);
/**
 * Missing, null and blank all pass. Blank text becomes an empty string, which `fact` later drops.
 */
const maybe = z.string().trim().nullish();

/**
 * One schema for each tool that can be shown this way. Keys that a schema does not name are
 * stripped, so detailsOf reads them as undefined.
 */
const inputs = {
  calendar_create_event: z.object({
    title: text,
    date: maybe,
    time: maybe,
    start: maybe,
    location: maybe,
    attendees: z.array(z.string()).nullish(),
  }),
  invoices_pause_reminders: z.object({ invoiceId: text, until: maybe, reason: maybe }),
  invoices_send: z.object({ invoiceId: text, recipient: maybe }),
  mail_create_draft: z.object({ to: z.array(z.string()).or(text), subject: maybe, body: text }),
  mail_send_draft: z.object({ to: z.array(z.string()).or(text), subject: maybe, body: text }),
  marketplace_claim_order: z.object({ orderId: text }),
  marketplace_release_claim: z.object({ orderId: text, reason: maybe }),
  messages_send_to_customer: z.object({ customerName: maybe, recipient: maybe, orderId: maybe, message: text }),
  messages_send_to_driver: z.object({ driverId: text, orderId: maybe, message: text }),
  orders_assign_driver: z.object({ orderId: text, driverId: text }),
  orders_assign_subcontractor: z.object({
    orderId: text,
    subcontractorName: text,
    priceEur: z.number().nullish(),
    recipient: maybe,
  }),
  orders_cancel: z.object({ orderId: text, reason: maybe }),
  orders_create_from_draft: z.object({
    draftId: text,
    vehicleTypeId: maybe,
    pricing: z.object({ kind: z.string(), agreedPriceCents: z.number().optional() }).nullish(),
  }),
  orders_move_schedule: z.object({
    orderId: text,
    driverId: maybe,
    scheduledTime: maybe,
    estimatedDurationMin: z.number().nullish(),
  }),
  orders_resend_transport_order: z.object({ orderId: text, recipient: maybe }),
  orders_update: z.object({
    orderId: text,
    reference: maybe,
    priceEur: z.number().nullish(),
    clearPrice: z.boolean().nullish(),
    notes: maybe,
    stops: z
      .array(z.object({ stop: z.int(), window: z.object({ from: z.string(), to: z.string() }).nullish() }))
      .nullish(),
  }),
  orders_update_schedule: z.object({
    orderId: text,
    scheduledTime: maybe,
    estimatedDurationMin: z.number().nullish(),
  }),
} as const;

type Inputs = { [Tool in keyof typeof inputs]: z.output<(typeof inputs)[Tool]> };

/**
 * Narrows a plain tool name to the keys that buildApprovalView accepts.
 */
export const hasApprovalView = (tool: string): tool is keyof Inputs => tool in inputs;

const DESTRUCTIVE = ["orders_cancel", "marketplace_release_claim"];

/** Nothing for an input that does not say what it changes: such a change cannot be approved. */
export function buildApprovalView(
  tool: keyof Inputs,
  input: unknown,
  index: AgentEntityIndex,
  locale: string,
): AgentApprovalView | undefined {
  const checked = inputs[tool].safeParse(input);
  if (!checked.success) return undefined;
  const values = checked.data as Partial<Inputs[keyof Inputs]> & Record<string, unknown>;
  const details = detailsOf(tool, values, index, locale);
  // Read from the raw input, since no schema names it and parsing has stripped it from `values`.
  const { rationale } = (input ?? {}) as { rationale?: unknown };
  // Undefined details make the whole result undefined, so no view comes out with a rationale but
  // no facts.
  return (
    details && {
      destructive: DESTRUCTIVE.includes(tool),
      ...(typeof rationale === "string" && rationale.trim() && { rationale }),
      ...details,
    }
  );
}

type Details = Pick<AgentApprovalView, "facts" | "quote" | "route">;

function detailsOf(
  tool: keyof Inputs,
  input: Record<string, unknown>,
  index: AgentEntityIndex,
  locale: string,
): Details | undefined {
  // The compiler cannot tie `tool` to the shape of its input, so the cast lets all cases read from
  // one wide type. Each case has to keep to the fields that its own schema names.
  const values = input as unknown as Inputs["orders_update"] &
    Inputs["orders_move_schedule"] &
    Record<string, string | null | undefined>;
  const { orderId } = values;
  const order = orderId ? index.orders.get(orderId) : undefined;
  const facts: AgentApprovalView["facts"] = [];
  // Skips null, undefined and empty text, so the cases can pass optional values without asking
  // first.
  const fact = (fieldKey: string, value: AgentPhrase | null | undefined) => {
    if (value) facts.push({ fieldKey, value });
  };
  // Rounds because a product of decimals can land just beside a whole cent: 19.99 * 100 gives
  // 1998.9999999999998, which becomes 1999. A price of 0 is still a number and gets formatted.
  const euros = (amount: unknown) =>
    typeof amount === "number" ? formatMoney(Math.round(amount * 100), "EUR", locale) : undefined;
  const route = orderRoute(order);
  // Comes before the switch, so the order is the first fact wherever an orderId is given. The
  // check in `orders_update` counts on this one fact.
  if (orderId) fact("order", orderLabel(orderId, order));

  switch (tool) {
    case "calendar_create_event":
      fact("title", values.title);
      // A full start instant goes first; the separate date and time are used when it gives
      // nothing.
      fact("date", formatAgentInstant(values.start, locale) ?? formatAgentDateTime(values.date, values.time, locale));
      fact("location", values.location);
      fact("attendees", (input.attendees as string[] | null | undefined)?.join(", "));
      return { facts };
    case "invoices_pause_reminders":
    case "invoices_send": {
      const invoice = index.invoices.get(values.invoiceId ?? "");
      fact("invoice", invoice?.number);
      fact("customer", invoice?.customerName);
      // A recipient named in the input goes before the one stored with the invoice.
      if (tool === "invoices_send") fact("recipient", values.recipient ?? invoice?.recipient);
      fact("until", formatAgentDateTime(values.until, undefined, locale));
      fact("reason", values.reason);
      // An invoice that nobody can name, nobody can judge.
      return invoice ? { facts } : undefined;
    }
    case "mail_create_draft":
    case "mail_send_draft":
      // `to` is one address or a list, and `flat` brings both to a list: "a" stays "a", and ["a",
      // "b"] becomes "a, b".
      fact("recipient", [input.to].flat().join(", "));
      fact("subject", values.subject);
      return { facts, quote: { fieldKey: "message", text: values.body ?? "" } };
    case "messages_send_to_customer":
      fact("customer", values.customerName);
      fact("recipient", values.recipient);
      return { facts, quote: { fieldKey: "message", text: values.message ?? "" } };
    case "messages_send_to_driver":
      // A driver whom the index does not know appears under his id, so the fact does not vanish.
      fact("driver", index.drivers.get(values.driverId ?? "") ?? values.driverId);
      return { facts, quote: { fieldKey: "message", text: values.message ?? "" } };
    case "marketplace_claim_order": {
      const { expectedEarningsCents, fareTotalCents } = order ?? {};
      const cents = expectedEarningsCents ?? fareTotalCents;
      // Picks the currency to match the amount above: without expected earnings both come from the
      // fare.
      const currency = expectedEarningsCents === undefined ? order?.fareCurrency : order?.expectedEarningsCurrency;
      fact("earnings", cents === undefined ? undefined : formatMoney(cents, currency, locale));
      fact("schedule", formatAgentInstant(order?.scheduledTime, locale));
      return { facts, route };
    }
    case "orders_assign_subcontractor":
      fact("subcontractor", values.subcontractorName);
      fact("price", euros(values.priceEur));
      fact("recipient", values.recipient);
      return { facts, route };
    case "orders_create_from_draft":
      return creationDetails(input as Inputs["orders_create_from_draft"], index, locale);
    case "orders_update":
      fact("reference", values.reference);
      // Clearing the price wins over a price given in the same input.
      fact("price", values.clearPrice ? { key: "approval.value.noPrice" } : euros(values.priceEur));
      for (const { stop, window } of values.stops ?? []) {
        // A stop that the order does not list is named by its number, such as "#2".
        const address = order?.stops?.find(({ number }) => number === stop)?.address ?? `#${stop}`;
        fact("time", window ? `${address}: ${window.from}–${window.to}` : address);
      }
      // The order's own label is the one fact that is there without any change. Notes are shown as
      // a quote and not as a fact, so they are asked for separately.
      if (facts.length === 1 && !values.notes) return undefined;
      return { facts, ...(values.notes && { quote: { fieldKey: "notes", text: values.notes } }) };
    // Takes assigning a driver, cancelling, releasing a claim, resending a transport order and
    // both schedule tools. Fields that a tool's schema lacks are undefined here and add no fact.
    default: {
      const { driverId, scheduledTime, estimatedDurationMin: count } = values;
      const isSchedule = tool === "orders_move_schedule" || tool === "orders_update_schedule";
      // A schedule change must name a driver, a time or a duration; a duration of 0 counts as
      // none.
      if (isSchedule && !driverId && !scheduledTime && !count) return undefined;
      // Without this, a time that cannot be read would drop out of the facts and the user would
      // approve a move without seeing it.
      if (isSchedule && scheduledTime && !formatAgentInstant(scheduledTime, locale)) return undefined;
      fact("driver", driverId && (index.drivers.get(driverId) ?? driverId));
      // With no new time in the input, the order's present time is shown.
      fact("schedule", formatAgentInstant(scheduledTime ?? order?.scheduledTime, locale));
      fact("duration", count ? { key: "approval.value.minutes", params: { count } } : undefined);
      fact("recipient", values.recipient);
      fact("reason", values.reason);
      return { facts, route };
    }
  }
}

function creationDetails(
  { draftId, vehicleTypeId, pricing }: Inputs["orders_create_from_draft"],
  { drafts, vehicleTypes }: AgentEntityIndex,
  locale: string,
): Details | undefined {
  const draft = drafts.get(draftId);
  if (!draft) return undefined;
  const { fields, arrivals } = draft;
  const typeId = vehicleTypeId ?? draft.vehicleTypeId;
  // Any other kind of pricing, or none, leaves this undefined, and the facts then say that there
  // is no price.
  const cents = pricing?.kind === "agreed_price" ? pricing.agreedPriceCents : undefined;
  const facts: [string, AgentPhrase | null | undefined][] = [
    ["reference", fields.reference],
    ["customer", fields.customerName],
    ["vehicle", typeId && (vehicleTypes.get(typeId) ?? typeId)],
    ["price", cents === undefined ? { key: "approval.value.noPrice" } : formatMoney(cents, "EUR", locale)],
    ["schedule", formatAgentDateTime(fields.pickupDate, fields.pickupTime, locale)],
  ];
  // Arrivals without a window are skipped but keep their position: [none, w] gives a map with w at
  // 1.
  return {
    facts: facts.flatMap(([fieldKey, value]) => (value ? [{ fieldKey, value }] : [])),
    route: {
      ...draftRoute(draft),
      windows: new Map(arrivals.flatMap((window, at) => (window ? [[at, window] as const] : []))),
    },
  };
}
