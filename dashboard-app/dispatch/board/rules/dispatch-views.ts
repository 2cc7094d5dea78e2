export type DispatchView = "workspace" | "kanban" | "scheduler";

/** The module that an organization needs for each view. */
export const DISPATCH_VIEW_MODULES: Readonly<Record<DispatchView, string>> = Object.freeze({
  workspace: "marketplace_dispatch",
  kanban: "marketplace_dispatch",
  scheduler: "internal_orders",
});

/** The view that an address asks for, as far as it is switched on. */
export function resolveDispatchView(
  requested: string | null | undefined,
  defaultView: DispatchView,
  isKanbanOn: boolean,
  isSchedulerOn: boolean,
): DispatchView {
  const isOn = { workspace: true, kanban: isKanbanOn, scheduler: isSchedulerOn };
  if (requested === "workspace" || requested === "kanban" || requested === "scheduler") {
    if (isOn[requested]) return requested;
  }
  return isOn[defaultView] ? defaultView : "workspace";
}

const CALENDAR_END = /\/(?:calendar|scheduler)$/;

/** The schedule has an address of its own. */
export const dispatchPathForView = (path: string, view: DispatchView): string =>
  view === "scheduler" ? path.replace(/\/dispatch$/, "/calendar") : path.replace(CALENDAR_END, "/dispatch");

export const naturalViewOfPath = (path: string): DispatchView => (CALENDAR_END.test(path) ? "scheduler" : "workspace");

/** The address of the same page in another view. */
export function dispatchViewHref(path: string, search: URLSearchParams, view: DispatchView): string {
  const query = new URLSearchParams(search);
  const target = dispatchPathForView(path, view);
  if (view === naturalViewOfPath(target)) query.delete("view");
  else query.set("view", view);
  if (view !== "kanban") query.delete("group");
  return query.size > 0 ? `${target}?${query}` : target;
}
