/*
 * Lays out the bar above the kanban board: create an order, search, choose the grouping, switch
 * the view. Search text and grouping are controlled by the parent, which gets each change through
 * a callback and hands the new value back. Whether an order can be created, and whether that is
 * under way, comes from a shared hook instead.
 */
import { Plus } from "lucide-react";
import { useSomeTranslations } from "#ui/environment";
import { ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { Button } from "#ui/foundation";
import { SearchField } from "#ui/tables";
import { useDispatchCreateOrderToggle } from "../data/use-create-order-toggle";
import type { DispatchView } from "../rules/dispatch-views";
import { KANBAN_GROUP_MODES, type KanbanGroupMode } from "../rules/kanban";
import { DispatchViewSwitcher } from "./dispatch-view-switcher";

type DispatchKanbanToolbarProps = {
  defaultView: DispatchView;
  groupMode: KanbanGroupMode;
  /**
   * The toggle group's value is cast to a mode before it gets here. The cast relies on the items
   * being built from KANBAN_GROUP_MODES.
   */
  onGroupModeChange: (mode: KanbanGroupMode) => void;
  query: string;
  onQueryChange: (query: string) => void;
};

export function DispatchKanbanToolbar({
  defaultView,
  groupMode,
  onGroupModeChange,
  query,
  onQueryChange,
}: DispatchKanbanToolbarProps) {
  const t = useSomeTranslations("fleetDispatch", "toolbar", "board");
  // The button stays in place while an order is being created and shows as pressed, so a second
  // click toggles it back.
  const createOrder = useDispatchCreateOrderToggle("kanban");
  return (
    <div className="flex shrink-0 flex-wrap items-center gap-2 px-4 pt-4 pb-3">
      {createOrder.visible && (
        <Button size="chat" className="h-10" aria-pressed={createOrder.active} onClick={createOrder.toggle}>
          <Plus aria-hidden="true" />
          {t("toolbar.createOrder")}
        </Button>
      )}
      <SearchField className="max-w-xs" label={t("board.search")} value={query} onChange={onQueryChange} />
      <ToggleGroup
        aria-label={t("board.groupBy")}
        value={groupMode}
        onValueChange={(mode) => onGroupModeChange(mode as KanbanGroupMode)}
        className="ms-auto"
      >
        {KANBAN_GROUP_MODES.map((mode) => (
          <ToggleGroupItem key={mode} value={mode} className="h-8 py-0">
            {t(`board.group.${mode}`)}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
      <DispatchViewSwitcher defaultView={defaultView} variant="inline" />
    </div>
  );
}
