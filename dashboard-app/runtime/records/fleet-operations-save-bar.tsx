import type { ReactNode } from "react";
import { Button, cn, keepClear, Spinner } from "#ui/foundation";

type FleetOperationsSaveBarProps = {
  hasChanges: boolean;
  isUpdating: boolean;
  resetLabel: string;
  saveLabel: string;
  savingLabel: string;
  /** How much is waiting, or why it could not be saved. */
  note?: ReactNode;
  onReset: () => void;
  onSave: () => void;
};

/** Keeps or drops what has been changed on the page above it. It stays in sight only while something has been. */
export function FleetOperationsSaveBar(props: FleetOperationsSaveBarProps) {
  const { hasChanges, isUpdating, resetLabel, saveLabel, savingLabel, note, onReset, onSave } = props;
  const isIdle = !hasChanges || isUpdating;
  return (
    <div
      ref={keepClear}
      data-page-foot=""
      className={cn(
        "flex flex-col gap-3 rounded-xl bg-white p-3 ps-6 sm:flex-row sm:items-center sm:justify-end",
        hasChanges || isUpdating ? "sticky bottom-0 z-10 shadow-float" : "shadow-xs",
      )}
    >
      <div role="status" className="min-w-0 flex-1 text-sm text-trovela-grey">
        {note}
      </div>
      <Button variant="outline" size="sm" disabled={isIdle} onClick={onReset} className="px-4">
        {resetLabel}
      </Button>
      <Button size="sm" disabled={isIdle} onClick={onSave} className="px-4">
        {isUpdating && <Spinner className="size-4" />}
        {isUpdating ? savingLabel : saveLabel}
      </Button>
    </div>
  );
}
