/*
 * Edits a title in an uncontrolled field and reports exactly one outcome, a normalized title or a
 * cancel, whichever of Enter, Escape and blur comes first.
 */
import { useLayoutEffect, useRef } from "react";
import { normalizeAgentThreadTitle } from "#sdk/agent";

type AgentThreadRenameInputProps = {
  title: string;
  label: string;
  onSubmit: (title: string) => void;
  onCancel: () => void;
};

/** Renames a chat in its place. What is no title leaves the old one. */
export function AgentThreadRenameInput({ title, label, onSubmit, onCancel }: AgentThreadRenameInputProps) {
  const field = useRef<HTMLInputElement>(null);
  // A blur can follow Enter or Escape as the field goes away; without this a title could be
  // submitted twice, or after a cancel.
  const isDone = useRef(false);
  useLayoutEffect(() => {
    field.current?.focus();
    field.current?.select();
  }, []);
  const finish = (text: string | null) => {
    if (isDone.current) return;
    isDone.current = true;
    const chosen = text === null ? null : normalizeAgentThreadTitle(text);
    if (chosen === null) onCancel();
    else onSubmit(chosen);
  };
  return (
    <input
      ref={field}
      defaultValue={title}
      aria-label={label}
      maxLength={80}
      onBlur={({ target }) => finish(target.value)}
      onKeyDown={(event) => {
        // While an input method composes, Enter and Escape belong to it and must not end the
        // renaming.
        if (event.nativeEvent.isComposing) return;
        if (event.key === "Enter") finish(event.currentTarget.value);
        if (event.key !== "Escape") return;
        event.stopPropagation();
        finish(null);
      }}
      className="h-9 w-full rounded-md border-2 border-trovela-navy bg-white px-2 text-sm outline-none"
    />
  );
}
