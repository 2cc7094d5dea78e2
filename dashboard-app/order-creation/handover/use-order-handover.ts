import { useRef, useState } from "react";
import { useDashboardRouter, useIsShown } from "#app/runtime";
import {
  assertScopeIsOpen,
  hasBegunOrder,
  holdsOrderOf,
  loadBegunOrders,
  type OrderScope,
  type PreparedOrder,
  replaceBegunOrder,
} from "./begun-order";

type Handover = {
  scope: OrderScope;
  /** Makes the order; whatever it rejects with keeps the form as it is. */
  prepare: () => Promise<PreparedOrder> | PreparedOrder;
  /** How the ids of its stops begin. An order that is in the form already opens as it was left there. */
  stopIdSeed?: string;
  /** The page with the form. */
  href: string;
  /** Back leads here again from the form. */
  keepsPage?: boolean;
  /** Runs once the order is in the form, before its page opens. */
  onPlaced?: (() => void) | undefined;
};

/** Puts an order from elsewhere into the form and opens it. What was begun there is only replaced when the user says so. */
export function useOrderHandover({ scope, prepare, stopIdSeed, href, keepsPage = false, onPlaced }: Handover) {
  const router = useDashboardRouter();
  const [state, setState] = useState<"idle" | "opening" | "failed" | "confirm">("idle");
  const isRunning = useRef(false);
  const isShown = useIsShown();

  async function run(force: boolean): Promise<"confirm" | undefined> {
    await loadBegunOrders();
    if (!isShown()) return;
    if (!stopIdSeed || !holdsOrderOf(scope, stopIdSeed)) {
      if (!force && hasBegunOrder(scope)) return "confirm";
      const [order] = await Promise.all([prepare(), assertScopeIsOpen(scope)]);
      if (!isShown()) return;
      replaceBegunOrder(scope, order);
    }
    onPlaced?.();
    await (keepsPage ? router.push(href) : router.replace(href));
  }

  async function open({ force = false } = {}): Promise<void> {
    if (isRunning.current) return;
    isRunning.current = true;
    setState("opening");
    const next = await run(force).catch(() => "failed" as const);
    isRunning.current = false;
    if (isShown()) setState(next ?? "idle");
  }

  return { state, open, keep: () => setState("idle") };
}
