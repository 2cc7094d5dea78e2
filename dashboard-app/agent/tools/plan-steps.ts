/*
 * Puts the writing calls of a plan into words and amounts that a user can read before approving.
 * `readPlan` checks the input, describes each call with `describePlanStep` and gives nothing at
 * all if one of them cannot be described. Creating an order from a draft has its own path, since
 * its subject and route come from the draft; the other tools need an order id and go through
 * `changesOf`. Names, addresses and prices come from the entity index, so the text depends on what
 * the index knows of an order.
 */
import { z } from "zod";
import { formatOrderReference } from "#app/orders";
import { formatMoney } from "#app/runtime";
import {
  type AgentPlanInput,
  type AgentPlanOutput,
  agentPlanInputSchema,
  agentPlanOutputSchema,
  type IntakeDraft,
} from "#sdk/agent";
import { intakePoints, routePlaces } from "../intake-drafts/rules/intake-route";
import type { AgentToolPart } from "../turns/agent-message";
import { type AgentPhrase, formatAgentDateTime, formatAgentInstant } from "./agent-phrase";
import type { AgentEntityIndex, KnownOrder } from "./entity-index";

export type PlanRoute = { pickup: string; stops: string[]; dropoff: string };
export type PlanChange = { field?: string; before?: AgentPhrase; after: AgentPhrase[] };

/** What one writing call does, as a user reads it before he approves. */
export type PlanStepView = {
  tool: string;
  step: number;
  subject: AgentPhrase;
  route?: PlanRoute;
  changes: PlanChange[];
};

type Call = { tool: string; input: unknown };

/**
 * One loose shape serves all tools. Unknown keys are dropped, but a listed field of the wrong type
 * fails the whole parse, and then the step has no description.
 */
const inputs = z.object({
  orderId: z.string().optional(),
  draftId: z.string().optional(),
  driverId: z.string().nullish(),
  scheduledTime: z.string().nullish(),
  estimatedDurationMin: z.number().nullish(),
  reference: z.string().nullish(),
  priceEur: z.number().nullish(),
  clearPrice: z.boolean().nullish(),
  notes: z.string().nullish(),
  stops: z
    .array(z.object({ stop: z.int(), window: z.object({ from: z.string(), to: z.string() }).nullish() }))
    .nullish(),
  vehicleTypeId: z.string().nullish(),
  pricing: z.object({ kind: z.string(), agreedPriceCents: z.number().optional() }).nullish(),
});

export const orderLabel = (orderId: string, order: KnownOrder | undefined): string =>
  order?.reference || formatOrderReference(orderId);

export function orderRoute(order: KnownOrder | undefined): PlanRoute | undefined {
  const { pickupAddress: pickup, dropoffAddress: dropoff, stops = [] } = order ?? {};
  if (!pickup || !dropoff) return undefined;
  // The stop list is taken to begin with the pickup and end with the dropoff, so of four stops
  // only the second and third remain. A missing list gives no stops.
  return { pickup, dropoff, stops: stops.slice(1, -1).map(({ address }) => address) };
}

/** What a call changes; nothing for a call that cannot be told, so that nobody approves it blind. */
export function describePlanStep(
  { tool, input }: Call,
  step: number,
  index: AgentEntityIndex,
  locale: string,
): PlanStepView | undefined {
  const checked = inputs.safeParse(input);
  if (!checked.success) return undefined;
  const values = checked.data;
  if (tool === "orders_create_from_draft") return describeCreation(values, step, index, locale);
  const { orderId } = values;
  if (!orderId) return undefined;
  const order = index.orders.get(orderId);
  const changes = changesOf(tool, values, order, index, locale);
  // An empty list is truthy, so a step that alters nothing, such as assigning the driver the order
  // already has, is still shown. Only `undefined` withholds it.
  return changes && { tool, step, subject: orderLabel(orderId, order), route: orderRoute(order), changes };
}

/** The way of an order that is made of a draft: over the places that are certain, else as it was read. */
export function draftRoute(draft: IntakeDraft): PlanRoute {
  const places = routePlaces(draft);
  // Places are matched to points by position, and a place replaces the address as read only if its
  // match is exact. Points A, B and C give pickup A, stops [B] and dropoff C.
  const [pickup = "", ...others] = intakePoints(draft).map(({ address }, at) => {
    const place = places?.[at];
    return place?.match === "exact" ? place.address : address;
  });
  return { pickup, stops: others.slice(0, -1), dropoff: others.at(-1) ?? "" };
}

type Values = z.output<typeof inputs>;

function changesOf(
  tool: string,
  values: Values,
  order: KnownOrder | undefined,
  index: AgentEntityIndex,
  locale: string,
): PlanChange[] | undefined {
  const driver = (): PlanChange[] => {
    const { driverId } = values;
    if (!driverId || driverId === order?.driver?.id) return [];
    // `null` means the order is known to have no driver, which is worth saying. An order that is
    // not in the index leaves `before` out instead of claiming that nobody was assigned.
    const before = order?.driver === null ? { key: "approval.value.noDriver" } : order?.driver?.name;
    return [{ field: "driver", ...(before && { before }), after: [index.drivers.get(driverId) ?? driverId] }];
  };
  // A missing time is fine, but one that is given and cannot be read makes both schedule tools
  // return `undefined`. Otherwise `schedule` would drop it silently and the user would approve a
  // move without seeing it.
  const hasUnreadableTime = Boolean(values.scheduledTime) && !formatAgentInstant(values.scheduledTime, locale);
  const schedule = (): PlanChange[] => {
    const after = formatAgentInstant(values.scheduledTime, locale);
    const before = formatAgentInstant(order?.scheduledTime, locale);
    // The formatted texts are compared, not the instants, so two times that read alike give no
    // entry.
    if (!after || after === before) return [];
    return [{ field: "schedule", ...(before && { before }), after: [after] }];
  };
  const duration = (): PlanChange[] =>
    values.estimatedDurationMin
      ? [
          {
            field: "duration",
            after: [{ key: "approval.value.minutes", params: { count: values.estimatedDurationMin } }],
          },
        ]
      : [];
  const money = (cents: number | undefined, currency = "EUR") =>
    cents === undefined ? [] : [formatMoney(cents, currency, locale)];

  switch (tool) {
    case "orders_assign_driver":
      return values.driverId ? driver() : undefined;
    case "orders_move_schedule":
      if (hasUnreadableTime) return undefined;
      return [...driver(), ...schedule(), ...duration()];
    case "orders_update_schedule":
      if (hasUnreadableTime) return undefined;
      return [...schedule(), ...duration()];
    case "orders_update": {
      // New values are listed without a field name or a former value. `clearPrice` wins over
      // `priceEur`, and euros are rounded to whole cents because 19.99 * 100 falls just short of
      // 1999 in floating point.
      const after: AgentPhrase[] = [
        ...(values.reference ? [values.reference] : []),
        ...(values.clearPrice
          ? [{ key: "approval.value.noPrice" }]
          : money(values.priceEur == null ? undefined : Math.round(values.priceEur * 100))),
        ...(values.notes ? [values.notes] : []),
        ...(values.stops ?? []).map(({ stop, window }) => {
          // Stops are matched by their `number`, not by their place in the list. If the order or
          // the stop is unknown, stop 2 reads as `#2`.
          const address = order?.stops?.find(({ number }) => number === stop)?.address ?? `#${stop}`;
          return window ? `${address}: ${window.from}–${window.to}` : address;
        }),
      ];
      // An update with nothing to show cannot be described, unlike a schedule change, whose list
      // may be empty.
      return after.length > 0 ? [{ after }] : undefined;
    }
    case "marketplace_claim_order": {
      // Expected earnings go before the fare, which is shown only when no earnings are known. With
      // neither, the fleet stands alone.
      const earnings = money(order?.expectedEarningsCents, order?.expectedEarningsCurrency);
      const fare = money(order?.fareTotalCents, order?.fareCurrency);
      const after = [{ key: "plan.value.yourFleet" }, ...(earnings.length > 0 ? earnings : fare)];
      return [{ before: { key: "plan.value.marketplace" }, after }];
    }
    case "marketplace_release_claim":
      return [{ before: { key: "plan.value.yourFleet" }, after: [{ key: "plan.value.marketplace" }] }];
    default:
      return undefined;
  }
}

function describeCreation(
  { draftId = "", vehicleTypeId, pricing }: Values,
  step: number,
  { drafts, vehicleTypes }: AgentEntityIndex,
  locale: string,
): PlanStepView | undefined {
  const draft = drafts.get(draftId);
  if (!draft) return undefined;
  const { reference, pickupDate, pickupTime } = draft.fields;
  // A vehicle type named in the call overrides the one in the draft. Below, its id is shown if the
  // index has no name for it.
  const typeId = vehicleTypeId ?? draft.vehicleTypeId;
  const price =
    pricing?.kind === "agreed_price" && pricing.agreedPriceCents !== undefined
      ? formatMoney(pricing.agreedPriceCents, "EUR", locale)
      : { key: "approval.value.noPrice" };
  const after = [
    reference,
    typeId && (vehicleTypes.get(typeId) ?? typeId),
    price,
    formatAgentDateTime(pickupDate, pickupTime, locale),
  ].filter((value): value is AgentPhrase => Boolean(value));
  return {
    tool: "orders_create_from_draft",
    step,
    subject: { key: "plan.newOrder" },
    route: draftRoute(draft),
    changes: [{ after }],
  };
}

export type PlanView = { summary: string; steps: PlanStepView[]; tool?: string };

/** A plan as its user approves it: with every step, or not at all. */
export function readPlan(input: unknown, index: AgentEntityIndex, locale: string): PlanView | undefined {
  const plan: AgentPlanInput | undefined = agentPlanInputSchema.safeParse(input).data;
  const steps = plan?.steps.map((call, at) => describePlanStep(call, at + 1, index, locale));
  // One step that cannot be described withholds the plan: five calls with an unreadable third give
  // `undefined`, not four steps. Past this line the `flatMap` below drops nothing and only narrows
  // the type.
  if (!plan || !steps || steps.includes(undefined)) return undefined;
  const tools = new Set(plan.steps.map(({ tool }) => tool));
  // The tool is named for the plan as a whole only if all its steps use the same one.
  const [tool] = tools;
  return {
    summary: plan.summary,
    steps: steps.flatMap((view) => view ?? []),
    ...(tools.size === 1 && tool && { tool }),
  };
}

/**
 * Does not look at the part's state; the callers check that first. An output that does not fit the
 * schema gives `undefined`, which `planResultActivity` reports as an invalid result and
 * `planStepResultLines` turns into no lines.
 */
export const readPlanOutput = ({ output }: Pick<AgentToolPart, "output">): AgentPlanOutput | undefined =>
  agentPlanOutputSchema.safeParse(output).data;
