/*
 * Builds the list of further steps for a fleet from how it works, what it already has and what was
 * stored about each step. stepIds picks the ids and their order from the usage, and
 * NEXT_STEP_DEFINITIONS supplies the fixed part of each. buildNextStepItems then settles the
 * state, which in turn decides the link and whether a card may open. The input is only read, so a
 * step changes when the stored answers, signals or entitlements do.
 */
import type { FleetProfile } from "#app/fleet/settings";
import { fleetModuleEnabled } from "#app/session";
import { PLANS_PATH } from "./getting-started-items";

export const NEXT_STEP_GROUPS = ["win_orders", "dispatch", "proofs_billing", "team_fleet", "platform"] as const;

type Definition = {
  group: (typeof NEXT_STEP_GROUPS)[number];
  href: string;
  /** Whoever has looked at it is done with it. */
  doneOnOpen?: boolean;
  /** Is answered inside the guide. */
  card?: boolean;
  /**
   * A step without a module is never locked.
   */
  module?: "fleet_tariffs" | "customer_portal";
};

/**
 * The keys of this table become NextStepId, so a new step starts here. It shows up only once
 * stepIds returns it, and only a stored answer finishes it unless isDoneBySignal gets an entry
 * too.
 */
export const NEXT_STEP_DEFINITIONS = {
  customer_places: { group: "dispatch", href: "/fleet/fleet?tab=crm&new=place" },
  subcontractors: { group: "dispatch", href: "/fleet/fleet?tab=operations-internal-orders" },
  invite_subcontractors: { group: "dispatch", href: "/fleet/fleet?tab=crm" },
  working_style: {
    group: "dispatch",
    href: "/fleet/fleet?tab=operations-internal-orders",
    doneOnOpen: true,
    card: true,
  },
  proof_defaults: {
    group: "proofs_billing",
    href: "/fleet/fleet?tab=operations-proof-of-delivery",
    doneOnOpen: true,
    card: true,
  },
  email_orders: { group: "win_orders", href: "/fleet/fleet?tab=email-intake" },
  telematics: { group: "team_fleet", href: "/fleet/fleet?tab=telematics" },
  pricing: { group: "proofs_billing", href: "/fleet/fleet?tab=services", module: "fleet_tariffs" },
  booking_page: { group: "win_orders", href: "/fleet/fleet?tab=booking-pages", module: "customer_portal" },
  operating_areas: { group: "platform", href: "/fleet/settings?section=platform", doneOnOpen: true },
  more_drivers: { group: "team_fleet", href: "/fleet/fleet?tab=drivers" },
  missions: { group: "platform", href: "/fleet/fleet?tab=missions", doneOnOpen: true },
  try_disposition: { group: "win_orders", href: PLANS_PATH },
} as const satisfies Record<string, Definition>;

export type NextStepId = keyof typeof NEXT_STEP_DEFINITIONS;

export type NextStepItem = {
  id: NextStepId;
  group: Definition["group"];
  state: "dismissed" | "done" | "locked" | "todo";
  href: string;
  doneOnOpen: boolean;
  card: boolean;
};

/** What the fleet has by now; nothing while it is not known. */
export type NextStepSignals = {
  customerPlaces?: boolean | undefined;
  subcontractors?: boolean | undefined;
  /**
   * Undefined takes invite_subcontractors off the list, false keeps it open and true makes it
   * done.
   */
  subcontractorsLinked?: boolean | undefined;
  /** The first saved subcontractor who is not connected here. */
  unlinkedAccountId?: string | undefined;
  podDestinations?: boolean | undefined;
  emailSenders?: boolean | undefined;
  tariffs?: boolean | undefined;
  bookingPage?: boolean | undefined;
  driverMemberCount?: number | undefined;
};

type NextStepInput = {
  usage: { disposition: boolean; proofOnly: boolean; platform: boolean };
  signals: NextStepSignals;
  stored: FleetProfile["nextSteps"];
  entitlements: Parameters<typeof fleetModuleEnabled>[0];
};

/**
 * The order here is the order of the list. more_drivers is absent, so a fleet with its own orders
 * gets it only when it also uses the platform.
 */
const OWN_ORDERS: readonly NextStepId[] = [
  "customer_places",
  "subcontractors",
  "invite_subcontractors",
  "working_style",
  "proof_defaults",
  "email_orders",
  "telematics",
  "pricing",
  "booking_page",
];

/**
 * disposition wins over proofOnly if both are set. Own steps come before those of the platform,
 * and the Set drops later repeats.
 */
function stepIds({ disposition, proofOnly, platform }: NextStepInput["usage"]): NextStepId[] {
  const own: readonly NextStepId[] = disposition
    ? OWN_ORDERS
    : proofOnly
      ? ["proof_defaults", "more_drivers", "customer_places"]
      : [];
  const forPlatform: NextStepId[] = platform ? ["operating_areas", "more_drivers", "missions"] : [];
  // Only a fleet with no other use is offered try_disposition; with platform and proofOnly both
  // true it is left out.
  const isPlatformOnly = platform && !disposition && !proofOnly;
  return [...new Set([...own, ...forPlatform, ...(isPlatformOnly ? (["try_disposition"] as const) : [])])];
}

/**
 * Steps missing from this table, such as telematics or missions, give undefined and so are not
 * done by signal. more_drivers needs two drivers: a count of 1 leaves it open, 2 finishes it, and
 * an unknown count is taken as 0.
 */
function isDoneBySignal(id: NextStepId, signals: NextStepSignals): boolean {
  const done: Partial<Record<NextStepId, boolean | undefined>> = {
    customer_places: signals.customerPlaces,
    subcontractors: signals.subcontractors,
    invite_subcontractors: signals.subcontractorsLinked,
    proof_defaults: signals.podDestinations,
    email_orders: signals.emailSenders,
    pricing: signals.tariffs,
    booking_page: signals.bookingPage,
    more_drivers: (signals.driverMemberCount ?? 0) >= 2,
  };
  return done[id] === true;
}

/** What a fleet can do once the first steps are done, as it uses the platform. */
export function buildNextStepItems({ usage, signals, stored, entitlements }: NextStepInput): NextStepItem[] {
  return stepIds(usage)
    .filter((id) => id !== "invite_subcontractors" || signals.subcontractorsLinked !== undefined)
    .map((id) => {
      // The annotation widens the literal entry to Definition, as many entries lack the optional
      // fields read here.
      const { group, href, doneOnOpen = false, card = false, module }: Definition = NEXT_STEP_DEFINITIONS[id];
      const isLocked = module !== undefined && !fleetModuleEnabled(entitlements, module);
      const isDone = stored?.[id] === "done" || isDoneBySignal(id, signals);
      // The order of the tests is the rule: dismissed beats done, and done beats locked. A fleet
      // that has tariffs but not the fleet_tariffs module therefore sees pricing as done, with its
      // own link and not the one to the plans.
      const state = stored?.[id] === "dismissed" ? "dismissed" : isDone ? "done" : isLocked ? "locked" : "todo";
      // False for all other steps, and empty when no unlinked account is known; both leave the
      // plain link. The id is joined with an ampersand because this step's href already has a
      // query.
      const account = id === "invite_subcontractors" && signals.unlinkedAccountId;
      return {
        id,
        group,
        state,
        href: state === "locked" ? PLANS_PATH : account ? `${href}&accountId=${encodeURIComponent(account)}` : href,
        doneOnOpen,
        card: card && state !== "locked",
      };
    });
}
