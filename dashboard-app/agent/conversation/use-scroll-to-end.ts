import { type RefObject, useCallback, useLayoutEffect, useState } from "react";
import type { AgentSession } from "../sessions/agent-session";

/** So near the end counts as being there. */
const NEAR_PX = 48;

/** Follows an answer as it grows, unless the user has scrolled up to read. Each chat remembers where he was. */
export function useScrollToEnd(list: RefObject<HTMLElement | null>, session: AgentSession, content: unknown) {
  const [isAtEnd, setAtEnd] = useState(true);

  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    element.scrollTop = session.scroll ?? element.scrollHeight;
    let before = element.scrollTop;
    const note = () => {
      const isEnd = element.scrollHeight - element.scrollTop - element.clientHeight < NEAR_PX;
      // Content that grows below leaves the end too, but it takes the user along.
      const hasLeft = session.scroll !== undefined || element.scrollTop < before;
      before = element.scrollTop;
      if (!isEnd && !hasLeft) return;
      session.scroll = isEnd ? undefined : element.scrollTop;
      setAtEnd(isEnd);
    };
    note();
    element.addEventListener("scroll", note, { passive: true });
    return () => element.removeEventListener("scroll", note);
  }, [list, session]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: runs for each piece of the answer.
  useLayoutEffect(() => {
    if (session.scroll === undefined && list.current) list.current.scrollTop = list.current.scrollHeight;
  }, [list, session, content]);

  return {
    isAtEnd,
    /** For what grows after its message has come. */
    followGrowth: useCallback(
      (element: HTMLElement) => {
        const observer = new ResizeObserver(() => {
          if (session.scroll === undefined && list.current) list.current.scrollTop = list.current.scrollHeight;
        });
        observer.observe(element);
        return () => observer.disconnect();
      },
      [list, session],
    ),
    scrollToEnd() {
      session.scroll = undefined;
      list.current?.scrollTo({ top: list.current.scrollHeight, behavior: "smooth" });
    },
  };
}
