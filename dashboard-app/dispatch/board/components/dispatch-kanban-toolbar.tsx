import { Plus } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { SearchField } from "#ui/tables";
import { useDispatchCreateOrderToggle } from "../data/use-create-order-toggle";
import type { DispatchView } from "../rules/dispatch-views";
import { KANBAN_GROUP_MODES, type KanbanGroupMode } from "../rules/kanban";
import { barButton, DispatchViewSwitcher } from "./dispatch-view-switcher";

type DispatchKanbanToolbarProps = {
  defaultView: DispatchView;
  groupMode: KanbanGroupMode;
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
  const t = useTranslations("fleetDispatch");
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
      <fieldset
        aria-label={t("board.groupBy")}
        className="ms-auto flex gap-1 rounded-lg border border-trovela-creme bg-white p-1"
      >
        {KANBAN_GROUP_MODES.map((mode) => (
          <button
            key={mode}
            type="button"
            aria-pressed={mode === groupMode}
            onClick={() => onGroupModeChange(mode)}
            className={barButton}
          >
            {t(`board.group.${mode}`)}
          </button>
        ))}
      </fieldset>
      <DispatchViewSwitcher defaultView={defaultView} variant="inline" />
    </div>
  );
}
