/*
 * Gathers what finished tool calls said about orders, drivers, drafts, vehicle types and invoices,
 * so that it can be looked up by ID. `buildAgentEntityIndex` passes the calls in message order to
 * `learn`, which checks an output against a schema and writes to the one shared index; an output
 * that fails the check adds nothing. The order matters: later facts about an order are merged over
 * earlier ones, while most other entries are replaced. Draft edits come last, because they need
 * the drafts that the calls brought.
 */
import {
  AGENT_OUTPUT_SCHEMAS,
  type AgentInvoice,
  type AgentInvoicePreview,
  agentCreatedOrderSchema,
  agentPlanOutputSchema,
  type IntakeDraft,
  type IntakeDraftEdit,
  intakeDraftsResultSchema,
} from "#sdk/agent";
import { applyIntakeDraftEdits } from "../intake-drafts/rules/apply-intake-draft-edits";
import { type AgentMessage, type AgentToolPart, isAgentToolPart, toolNameOf } from "../turns/agent-message";

/** What the chat has learnt about an order. */
export type KnownOrder = {
  id: string;
  reference?: string;
  pickupAddress?: string;
  dropoffAddress?: string;
  origin?: string;
  scheduledTime?: string;
  stops?: readonly { number: number; address: string }[];
  subcontracted?: boolean;
  /** Null for an order that has no driver; missing where nobody knows. */
  driver?: { id: string; name: string } | null;
  distanceToPickupKm?: number;
  expectedEarningsCents?: number;
  expectedEarningsCurrency?: string;
  fareTotalCents?: number;
  fareCurrency?: string;
  claimStatus?: string;
};

export type BillableCustomer = {
  customerName: string;
  previewId: string | null;
  problems: readonly string[];
  unpricedOrderRefs: readonly string[];
  unavailable: boolean;
};

/** What the agent's finished calls say about the things that it talks about. */
export type AgentEntityIndex = {
  orders: Map<string, KnownOrder>;
  /**
   * Names by driver ID and, where one is known, by member ID too, so one driver can have two
   * entries.
   */
  drivers: Map<string, string>;
  drafts: Map<string, IntakeDraft>;
  vehicleTypes: Map<string, string>;
  invoices: Map<string, AgentInvoice>;
  invoicePreviews: Map<string, AgentInvoicePreview>;
  billableCustomers: readonly BillableCustomer[];
};

const UNASSIGNED = "INTERNAL_ORDER_OPS_STATE_UNASSIGNED";

type Outputs = typeof AGENT_OUTPUT_SCHEMAS;

/** `draftEdits`: what the agent knows to be put right in drafts, which is how orders are made of them. */
export function buildAgentEntityIndex(
  messages: readonly AgentMessage[],
  draftEdits: Readonly<Record<string, IntakeDraftEdit>> = {},
): AgentEntityIndex {
  const index: AgentEntityIndex = {
    orders: new Map(),
    drivers: new Map(),
    drafts: new Map(),
    vehicleTypes: new Map(),
    invoices: new Map(),
    invoicePreviews: new Map(),
    billableCustomers: [],
  };
  for (const part of messages.flatMap(({ parts }) => parts)) {
    if (isAgentToolPart(part) && part.state === "output-available") learn(index, part);
  }
  // The draft is found by the edit's own `draftId`, not by the key of the record. An edit for a
  // draft that no call has brought is passed over.
  for (const edit of Object.values(draftEdits)) {
    const read = index.drafts.get(edit.draftId);
    if (!read) continue;
    const { draft } = applyIntakeDraftEdits(read, edit, "");
    // An edit without windows says nothing about arrival times, so those that were read are put
    // back.
    index.drafts.set(read.id, edit.windows.length > 0 ? draft : { ...draft, arrivals: read.arrivals });
  }
  return index;
}

function learn(index: AgentEntityIndex, part: AgentToolPart): void {
  const tool = toolNameOf(part);

  /** The output of this call, where it is one of this tool and holds what it should. */
  const outputOf = <Tool extends keyof Outputs>(name: Tool): ReturnType<Outputs[Tool]["parse"]> | undefined => {
    // The name is compared first, so asking for another tool's output costs no parsing and gives
    // undefined. That is why the code below can ask for one tool after the other.
    const checked = tool === name ? AGENT_OUTPUT_SCHEMAS[name].safeParse(part.output) : undefined;
    return checked?.success ? (checked.data as ReturnType<Outputs[Tool]["parse"]>) : undefined;
  };
  // Merges instead of replacing: stops from one call survive a later call that knows only the
  // fare. `id` stands last, so it matches the map's key whatever the facts hold.
  const addOrder = (id: string, facts: Partial<KnownOrder>) =>
    index.orders.set(id, { ...index.orders.get(id), ...facts, id });
  const addListed = (order: ReturnType<Outputs["orders_search"]["parse"]>["results"][number]) => {
    const { assignedDriverId: id, assignedDriverName: name, ...facts } = order;
    // Three cases: an ID gives a driver, with an empty name if none came along; null says that the
    // order has no driver; a missing or empty ID gives undefined and leaves an earlier driver in
    // place.
    const driver = id ? { id, name: name ?? "" } : id === null ? null : undefined;
    // The driver bypasses `known`, which would drop the null that has to clear an earlier driver.
    addOrder(order.id, { ...known(facts), ...(driver !== undefined && { driver }) });
  };
  const addDrivers = (drivers: readonly { id: string; memberId?: string | null; name: string }[]) => {
    for (const { id, memberId, name } of drivers) {
      index.drivers.set(id, name);
      if (memberId) index.drivers.set(memberId, name);
    }
  };
  const addCreated = (output: unknown) => {
    const created = agentCreatedOrderSchema.safeParse(output);
    if (created.success) addOrder(created.data.orderId, known(created.data));
  };

  const ranking = outputOf("drivers_rank_for_order");
  if (ranking) {
    addListed(ranking.order);
    for (const { driverId, driverName } of ranking.candidates) index.drivers.set(driverId, driverName);
  }
  const snapshot = outputOf("dispatch_get_snapshot");
  for (const order of snapshot?.orders ?? []) addListed(order);
  addDrivers(snapshot?.drivers ?? []);
  for (const order of outputOf("orders_list_urgent")?.orders ?? []) addListed(order);
  for (const order of outputOf("orders_search")?.results ?? []) addListed(order);
  addDrivers(outputOf("drivers_search")?.results ?? []);

  const ops = outputOf("orders_get_ops_snapshot");
  // The order's ID is taken from the call's input, so without a string there the snapshot is left
  // out.
  const { orderId } = (part.input ?? {}) as { orderId?: unknown };
  if (ops && typeof orderId === "string") {
    // A blank ID counts as no driver. Even then the driver becomes null only in the unassigned
    // state; in any other state nothing is added and an earlier driver stays. In the same way, a
    // missing `transportOrder` leaves `subcontracted` as it was, while null makes it false.
    const driverId = ops.assignedDriver?.id.trim();
    addOrder(orderId, {
      ...known({ stops: ops.details?.stops, scheduledTime: ops.scheduledTime }),
      ...(ops.transportOrder !== undefined && { subcontracted: ops.transportOrder !== null }),
      ...(driverId
        ? { driver: { id: driverId, name: ops.assignedDriver?.name?.trim() ?? "" } }
        : ops.state === UNASSIGNED && { driver: null }),
    });
  }

  // A call belongs to one tool, so at most one of the two sides holds offers.
  const offers = outputOf("marketplace_list_claimable")?.offers ?? outputOf("marketplace_list_captured")?.orders ?? [];
  for (const { orderId: id, ...facts } of offers) addOrder(id, { ...known(facts), origin: "marketplace" });

  if (tool === "intake_prepare_drafts") {
    const result = intakeDraftsResultSchema.safeParse(part.output);
    for (const draft of result.data?.drafts ?? []) index.drafts.set(draft.id, draft);
    for (const { id, name } of result.data?.vehicleTypes ?? []) index.vehicleTypes.set(id, name);
  }
  if (tool === "orders_create_from_draft") addCreated(part.output);
  if (tool === "dispatch_run_plan") {
    for (const step of agentPlanOutputSchema.safeParse(part.output).data?.steps ?? []) {
      // Only steps that are done count, and their output is checked just like that of a direct
      // call.
      if (step.status === "done" && step.tool === "orders_create_from_draft") addCreated(step.output);
    }
  }

  const billable = outputOf("invoices_list_billable");
  if (billable) {
    // The latest valid answer replaces the whole list. A customer keeps only the preview's ID; the
    // preview itself goes into `invoicePreviews` below.
    index.billableCustomers = billable.customers.map(({ preview, ...customer }) => ({
      ...customer,
      previewId: preview?.previewId ?? null,
    }));
  }
  // Customers without a preview add an empty array, which `flatMap` drops.
  const previews = [
    ...(billable?.customers.flatMap(({ preview }) => preview ?? []) ?? []),
    ...(outputOf("invoices_preview")?.invoices ?? []),
  ];
  for (const preview of previews) index.invoicePreviews.set(preview.previewId, preview);

  for (const invoice of outputOf("invoices_list")?.invoices ?? []) {
    // An entry without a recipient keeps the one learnt earlier, since the invoice is replaced as
    // a whole on the next line.
    const recipient = invoice.recipient ?? index.invoices.get(invoice.invoiceId)?.recipient;
    index.invoices.set(invoice.invoiceId, { ...invoice, recipient });
  }
  const single = outputOf("invoices_get");
  if (single) {
    // The customer's email goes before the recipient on the invoice.
    const recipient = single.customer?.email ?? single.invoice.recipient;
    index.invoices.set(single.invoice.invoiceId, { ...single.invoice, recipient });
  }
}

/** Only what a tool did say: a gap does not cover what was known before. */
const known = <Facts extends object>(facts: Facts) =>
  Object.fromEntries(Object.entries(facts).filter(([, value]) => value !== undefined && value !== null)) as {
    [Name in keyof Facts]: NonNullable<Facts[Name]>;
  };
