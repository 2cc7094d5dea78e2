import { createContext, type RefCallback, useContext } from "react";
import type { AgentSurfaceContext } from "#sdk/agent";
import type { AgentOpenFile } from "../files/agent-files";
import type { AgentEntityIndex } from "../tools/entity-index";
import type { Say } from "../tools/use-agent-text";
import type { AgentSurface } from "./use-agent-surface";

/** What the pieces of a chat share. */
export type AgentConversation = {
  surface: AgentSurface;
  uiContext: AgentSurfaceContext;
  index: AgentEntityIndex;
  say: Say;
  locale: string;
  approvals: {
    clock: number;
    expiresAtMs: ReadonlyMap<string, number>;
    decidingId: string | null;
    /** Those of the latest message: only they can still be given. */
    currentIds: readonly string[];
    decide(approvalId: string, approved: boolean): void;
    askAgain(prompt: string): void;
    /** Elements that take the focus: the card that waits, and later what came of it. */
    targetRef(approvalId: string): (element: HTMLElement | null) => void;
  };
  files: {
    /** Missing where files cannot be opened. */
    open?: ((file: AgentOpenFile) => void) | undefined;
    download?: ((file: AgentOpenFile) => void) | undefined;
    openFileId: string | undefined;
    unsavedFileIds: readonly string[];
  };
  onFocusDriver(driverId: string): void;
  onOpenOrder(orderId: string): void;
  onOrderEditorOpened?: (() => void) | undefined;
  /** Nothing is being answered or opened. */
  canSend: boolean;
  /** Keeps the end in view while an element above it grows. */
  followGrowth: RefCallback<HTMLElement>;
  /** Asks once more for the answer to the last message; missing where that cannot be. */
  onAskAgain?: (() => void) | undefined;
};

export const AgentConversationContext = createContext<AgentConversation | null>(null);

export function useAgentConversation(): AgentConversation {
  const conversation = useContext(AgentConversationContext);
  if (!conversation) throw new Error("This belongs into a chat with the agent");
  return conversation;
}
