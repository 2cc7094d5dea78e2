/*
 * Edits a single cell in an input that keeps its text in a ref and reports the outcome once.
 * Enter, Tab and blur commit, Escape cancels, and being removed hands over the text; a shared flag
 * lets only the first of these count.
 */
import { useEffect, useLayoutEffect, useRef } from "react";
import { AGENT_CELL_MAX_LENGTH } from "#sdk/agent";

/**
 * Steps relative to the current cell, not a position.
 */
export type CellMove = { row: number; column: number };

type AgentSheetCellInputProps = {
  initial: string;
  label: string;
  onCommit: (value: string, move?: CellMove) => void;
  onCancel: () => void;
  /** Takes what was typed when the table draws itself anew around it. */
  onUnmount: (value: string) => void;
};

/** Changes one cell in its place. Enter goes on below, Tab beside it. */
export function AgentSheetCellInput({ initial, label, onCommit, onCancel, onUnmount }: AgentSheetCellInputProps) {
  const field = useRef<HTMLInputElement>(null);
  const value = useRef(initial);
  const isDone = useRef(false);
  const leave = useRef(onUnmount);
  // The cleanup below is created once, so it reaches the newest callback through this ref. The
  // first one would hold an outdated list of edits.
  leave.current = onUnmount;
  useLayoutEffect(() => field.current?.focus(), []);
  useEffect(() => {
    // React's Strict Mode runs cleanup and setup twice on the same refs, so the flag is set anew.
    isDone.current = false;
    return () => {
      if (!isDone.current) leave.current(value.current);
    };
  }, []);

  const finish = (act: () => void) => {
    if (isDone.current) return;
    // Set before act(), because closing the input can cause a blur or an unmount, which would
    // otherwise report a second time.
    isDone.current = true;
    act();
  };
  return (
    <input
      ref={field}
      defaultValue={initial}
      aria-label={label}
      maxLength={AGENT_CELL_MAX_LENGTH}
      onChange={({ target }) => {
        value.current = target.value;
      }}
      onBlur={() => finish(() => onCommit(value.current))}
      onKeyDown={(event) => {
        // During composition Enter picks a character, for example in Japanese input, and must not
        // commit.
        if (event.nativeEvent.isComposing) return;
        if (event.key === "Escape") {
          // Escape should drop this cell's change only, without reaching handlers further up.
          event.stopPropagation();
          finish(onCancel);
        } else if (event.key === "Enter" || event.key === "Tab") {
          event.preventDefault();
          const move = event.key === "Enter" ? { row: 1, column: 0 } : { row: 0, column: event.shiftKey ? -1 : 1 };
          finish(() => onCommit(value.current, move));
        }
      }}
      className="absolute inset-0 z-2 size-full min-w-32 bg-white px-2 outline-2 outline-trovela-navy"
    />
  );
}
