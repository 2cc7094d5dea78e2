import { useSortable } from "@dnd-kit/sortable";
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import type { StopDragHandle } from "./stop-row-parts";

type SortableStopRowProps = {
  id: string;
  disabled?: boolean;
  rowRef?: (row: HTMLDivElement | null) => void;
  /** Is given what the handle needs, or null for a row that stays where it is. */
  children: (handleProps: StopDragHandle["props"] | null) => ReactNode;
};

/** A row of a list of stops that can be dragged to another place. */
export function SortableStopRow({ id, disabled = false, rowRef, children }: SortableStopRowProps) {
  const { attributes, listeners, setNodeRef, setActivatorNodeRef, transform, transition, isDragging } = useSortable({
    id,
    disabled,
  });
  return (
    <div
      ref={(row) => {
        setNodeRef(row);
        rowRef?.(row);
      }}
      data-stop-row=""
      data-dragging={isDragging ? "true" : undefined}
      style={{ transform: transform ? `translate3d(${transform.x}px, ${transform.y}px, 0)` : undefined, transition }}
      className={cn("group/stop relative flex items-center gap-3", isDragging && "z-10")}
    >
      {children(
        disabled
          ? null
          : {
              ...attributes,
              ...listeners,
              onKeyDown(press) {
                listeners?.onKeyDown?.(press);
                // Drawers and dialogs keep arrow keys to themselves, but a drag hears them only at the document.
                if (press.key.startsWith("Arrow")) press.isPropagationStopped = () => true;
              },
              ref: setActivatorNodeRef,
            },
      )}
    </div>
  );
}
