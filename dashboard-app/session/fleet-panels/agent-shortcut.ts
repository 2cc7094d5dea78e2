export type AgentShortcut = "togglePanel" | "newChat";

type KeyPress = Pick<KeyboardEvent, "altKey" | "ctrlKey" | "isComposing" | "key" | "metaKey" | "shiftKey">;

/** Command or Control with J shows the agent, with Shift and O begins a new chat. */
export function agentShortcutForKeyEvent(press: KeyPress): AgentShortcut | null {
  if (press.altKey || press.isComposing || !(press.metaKey || press.ctrlKey)) return null;
  const key = press.key.toLowerCase();
  if (key === "j" && !press.shiftKey) return "togglePanel";
  return key === "o" && press.shiftKey ? "newChat" : null;
}
