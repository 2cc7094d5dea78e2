import { useState } from "react";

/**
 * What somebody types into a field that shows `value`. It stays as it is until he leaves the field, and what cannot be read stays
 * to be mended until another value comes.
 */
export function useTypedText<Value>(value: Value) {
  const [typed, setTyped] = useState<{ text: string; left?: { at: Value } } | null>(null);
  const isOver = typed?.left && typed.left.at !== value;
  return {
    text: isOver ? undefined : typed?.text,
    isLeft: typed?.left !== undefined,
    type: (text: string) => setTyped({ text }),
    leave: (isUnread: boolean) => setTyped(typed && isUnread ? { text: typed.text, left: { at: value } } : null),
  };
}
