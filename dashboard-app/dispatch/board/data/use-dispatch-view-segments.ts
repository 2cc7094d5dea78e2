/*
 * Decides which views of the board are offered, which one is shown and how to switch between them.
 * Runtime flags settle which views exist, the entitlements settle which of those are locked, and
 * the address carries the choice.
 */
import { CalendarDays, Columns3, type LucideIcon, Map as MapIcon } from "lucide-react";
import {
  getDashboardRuntimeConfig,
  isFleetCalendarEnabled,
  useDashboardLocation,
  useDashboardRouter,
  useOnboardingStatus,
} from "#app/runtime";
import { fleetModuleEnabled } from "#app/session";
import { useTranslations } from "#ui/environment";
import {
  DISPATCH_VIEW_MODULES,
  type DispatchView,
  dispatchViewHref,
  resolveDispatchView,
} from "../rules/dispatch-views";

/**
 * Reads the configuration at each call, not on import, so it need not be ready when this module
 * loads.
 */
export const isDispatchKanbanEnabled = (): boolean => getDashboardRuntimeConfig().dispatchKanbanViewEnabled;

export type DispatchViewSegment = { id: DispatchView; label: string; icon: LucideIcon; locked: boolean };

/**
 * The record type demands an icon for each view, so a new view does not compile without one.
 */
const icons: Record<DispatchView, LucideIcon> = { workspace: MapIcon, kanban: Columns3, scheduler: CalendarDays };

export function useDispatchView(defaultView: DispatchView): DispatchView {
  // The raw parameter may be missing or name a view that is switched off, so it is resolved
  // together with both flags.
  const requested = useDashboardLocation().searchParams.get("view");
  return resolveDispatchView(requested, defaultView, isDispatchKanbanEnabled(), isFleetCalendarEnabled());
}

/** The views of the dispatch board that this organization can open, or could buy. */
export function useDispatchViewSegments(defaultView: DispatchView) {
  const t = useTranslations("fleetDispatch.toolbar");
  const { localizedPathname: path, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  const offered: DispatchView[] = [
    "workspace",
    ...(isDispatchKanbanEnabled() ? (["kanban"] as const) : []),
    ...(isFleetCalendarEnabled() ? (["scheduler"] as const) : []),
  ];
  const segments = offered.map((id): DispatchViewSegment => {
    // Until the entitlements are known nothing counts as locked, so the kanban view may show at
    // first and leave once its module proves to be missing.
    const locked = Boolean(entitlements) && !fleetModuleEnabled(entitlements, DISPATCH_VIEW_MODULES[id]);
    return { id, label: t(locked && id === "scheduler" ? "schedulerLocked" : id), icon: icons[id], locked };
  });
  // A locked kanban view disappears, but a locked scheduler stays, under a label of its own.
  return {
    view: useDispatchView(defaultView),
    visibleSegments: segments.filter(({ id, locked }) => !locked || id === "scheduler"),
    selectSegment: ({ id }: DispatchViewSegment) =>
      router.push(dispatchViewHref(path, searchParams, id), { scroll: false }),
  };
}
