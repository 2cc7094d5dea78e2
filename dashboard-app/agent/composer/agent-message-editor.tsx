/*
 * Edits a message's text in a local copy, which onSubmit hands back and onCancel leaves behind.
 * Enter and the send button both pass the text untrimmed; trimming only serves to judge whether it
 * is empty. While busy, the field and both buttons are disabled.
 */
import { useLayoutEffect, useRef, useState } from "react";
import { AGENT_MESSAGE_MAX_LENGTH } from "#sdk/agent";
import { Button } from "#ui/foundation";

type AgentMessageEditorProps = {
  initialText: string;
  busy: boolean;
  /** The message has files, so it may do without words. */
  canSendEmpty: boolean;
  labels: { label: string; cancel: string; send: string };
  onSubmit: (text: string) => void;
  onCancel: () => void;
};

/** Rewrites a message in its place. Enter sends, Escape leaves it as it was. */
export function AgentMessageEditor({
  initialText,
  busy,
  canSendEmpty,
  labels,
  onSubmit,
  onCancel,
}: AgentMessageEditorProps) {
  // initialText counts only at mount, so a later change of the prop does not overwrite what is
  // being typed.
  const [text, setText] = useState(initialText);
  const field = useRef<HTMLTextAreaElement>(null);
  // Runs before the browser paints, so the field appears with the caret already at the end. The
  // empty dependency list keeps the caret from jumping there while typing.
  useLayoutEffect(() => {
    const { current } = field;
    current?.focus();
    current?.setSelectionRange(current.value.length, current.value.length);
  }, []);
  const canSend = !busy && (canSendEmpty || text.trim() !== "");

  // The field's height follows the number of line breaks, held between 2 and 8 rows: one line
  // gives 2, five give 5, twelve give 8.
  return (
    <div className="flex w-full flex-col gap-2 rounded-xl border-2 border-trovela-creme bg-white p-2 focus-within:border-trovela-navy">
      <textarea
        ref={field}
        value={text}
        aria-label={labels.label}
        rows={Math.min(Math.max(text.split("\n").length, 2), 8)}
        maxLength={AGENT_MESSAGE_MAX_LENGTH}
        disabled={busy}
        onChange={({ target }) => setText(target.value)}
        onKeyDown={(event) => {
          // During composition both keys belong to the input method, where Escape drops a
          // suggestion and Enter accepts it.
          if (event.nativeEvent.isComposing) return;
          if (event.key === "Escape") {
            // The panel around it stays open.
            event.stopPropagation();
            onCancel();
          } else if (event.key === "Enter" && !event.shiftKey) {
            event.preventDefault();
            if (canSend) onSubmit(text);
          }
        }}
        className="thin-scrollbar resize-none bg-transparent px-1 text-sm leading-5 outline-none"
      />
      <div className="flex justify-end gap-2">
        <Button size="chat" variant="outline" disabled={busy} onClick={onCancel}>
          {labels.cancel}
        </Button>
        <Button size="chat" disabled={!canSend} onClick={() => onSubmit(text)}>
          {labels.send}
        </Button>
      </div>
    </div>
  );
}
