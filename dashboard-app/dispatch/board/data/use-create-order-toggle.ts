/*
 * Derives whether the panel for a new order is open from the address alone, so no state of its own
 * can drift from the link. Opening and closing are navigations that keep the scroll position.
 */
import { useDashboardLocation, useDashboardRouter, useOnboardingStatus } from "#app/runtime";
import {
  buildCreateOrderPanelHref,
  canCreateOrderForPath,
  isCreateOrderPanelOpen,
  stripCreateOrderPanelParams,
} from "#app/session";
import type { DispatchView } from "../rules/dispatch-views";

/** The panel for a new order, which the address opens. */
export function useDispatchCreateOrderToggle(view: DispatchView) {
  const { localizedPathname: path, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  const active = isCreateOrderPanelOpen(searchParams);
  const close = () => router.replace(stripCreateOrderPanelParams(path, searchParams), { scroll: false });
  // Opening adds a history entry, so "back" leaves the panel; closing replaces the current entry
  // instead.
  const open = () => router.push(buildCreateOrderPanelHref(path, searchParams), { scroll: false });
  // On the scheduler view `visible` is false whatever the entitlements say, while `active` still
  // follows the address.
  return {
    active,
    visible: view !== "scheduler" && canCreateOrderForPath(path, entitlements),
    close,
    toggle: () => (active ? close() : open()),
  };
}
