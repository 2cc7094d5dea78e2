/*
 * Draws the controls over the map and settles which of them may be active together. The view
 * decides whether the buttons for the lists appear at all. Creating an order and showing a list
 * exclude each other: as long as an order is being created, neither list button counts as pressed,
 * and picking a list ends the creation first.
 */
import { Package, Plus, Users } from "lucide-react";
import { useDispatchPanelStore } from "#app/session";
import { useSomeTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { useDispatchCreateOrderToggle } from "../data/use-create-order-toggle";
import { useDispatchView } from "../data/use-dispatch-view-segments";
import type { DispatchView } from "../rules/dispatch-views";
import { barButton, DispatchViewSwitcher, floatingBar } from "./dispatch-view-switcher";

/**
 * Each id is at once the store's panel name, the translation key and the React key.
 */
const panels = [
  { id: "orders", icon: Package },
  { id: "drivers", icon: Users },
] as const;

/** What floats over the dispatch map: a new order, the lists beside the map, and the other views. */
export function DispatchMapControls({ defaultView = "workspace" }: { defaultView?: DispatchView }) {
  const t = useSomeTranslations("fleetDispatch", "toolbar", "drivers", "orders");
  const view = useDispatchView(defaultView);
  const createOrder = useDispatchCreateOrderToggle(view);
  const { leftPanel, openLeftPanel, toggleLeftPanel } = useDispatchPanelStore();

  // Toggling would be wrong while an order is being created. With leftPanel still at "orders" from
  // before, a click on orders would close the very list the user asks for. So creation is closed
  // first and the panel then opened outright; in other cases a second click on the same button
  // hides its list.
  const show = (id: "orders" | "drivers") => {
    if (!createOrder.active) return toggleLeftPanel(id);
    createOrder.close();
    openLeftPanel(id);
  };

  // This box spans the map's width with pointer events off, so that clicks between the controls
  // still reach the map. Whatever is clickable in it has to turn them on again, as the create
  // button does.
  return (
    <div className="@container pointer-events-none absolute inset-x-4 top-4">
      <div className="flex flex-wrap items-start justify-between gap-2">
        <div className="flex flex-wrap gap-2">
          {createOrder.visible && !createOrder.active && (
            <Button data-create-order="" size="chat" className="pointer-events-auto h-10" onClick={createOrder.toggle}>
              <Plus aria-hidden="true" />
              {t("toolbar.createOrder")}
            </Button>
          )}
          {view === "workspace" && (
            <div className={floatingBar}>
              {panels.map(({ id, icon: Icon }) => (
                <button
                  key={id}
                  type="button"
                  aria-label={t(id)}
                  aria-pressed={!createOrder.active && leftPanel === id}
                  onClick={() => show(id)}
                  className={barButton}
                >
                  <Icon aria-hidden="true" />
                  <span className="max-sm:hidden">{t(id)}</span>
                </button>
              ))}
            </div>
          )}
        </div>
        <div data-dispatch-view-tabs="">
          <DispatchViewSwitcher defaultView={defaultView} />
        </div>
      </div>
    </div>
  );
}
