/*
 * Remembers whether the reader is near the bottom and scrolls down on growth only while that
 * holds. The container's scroll events must reach onScroll, or the remembered position goes stale
 * for stickToBottom and the resize observer.
 */
import { useCallback, useEffect, useRef, useState } from "react";

const NEAR_BOTTOM_PX = 80;

type ChatScrollOptions = { content?: HTMLElement | null; threshold?: number };

/** Keeps a conversation at its newest message, unless somebody reads further up. */
export function useChatScroll({ content, threshold = NEAR_BOTTOM_PX }: ChatScrollOptions = {}) {
  const scrollRef = useRef<HTMLDivElement>(null);
  // Held twice: callbacks read the ref at once without being rebuilt, while the state makes the
  // component render again.
  const isAtBottom = useRef(true);
  const frame = useRef(0);
  const [atBottom, setAtBottom] = useState(true);

  const remember = useCallback((isThere: boolean) => {
    isAtBottom.current = isThere;
    setAtBottom(isThere);
  }, []);

  const onScroll = useCallback(() => {
    const element = scrollRef.current;
    // With a height of 2000, a scroll position of 1330 and 600 visible, 70 pixels remain below;
    // that is within 80 and counts as the bottom.
    if (element) remember(element.scrollHeight - element.scrollTop - element.clientHeight <= threshold);
  }, [remember, threshold]);

  const stickToBottom = useCallback(
    ({ force = false }: { force?: boolean } = {}) => {
      const element = scrollRef.current;
      if (!element || (!force && !isAtBottom.current)) return;
      element.scrollTop = element.scrollHeight;
      remember(true);
    },
    [remember],
  );

  /** Runs what adds older messages on top; those in view stay where they are. */
  const preserveOnPrepend = useCallback(async (load: () => unknown) => {
    // Must be measured before loading. If the height grows from 2000 to 2600, the position moves
    // down by 600 in the next frame, once the new messages have been laid out.
    const heightBefore = scrollRef.current?.scrollHeight ?? 0;
    await load();
    cancelAnimationFrame(frame.current);
    frame.current = requestAnimationFrame(() => {
      const element = scrollRef.current;
      if (element) element.scrollTop += element.scrollHeight - heightBefore;
    });
  }, []);

  useEffect(() => () => cancelAnimationFrame(frame.current), []);

  useEffect(() => {
    if (!content) return;
    // Not forced, so somebody reading further up is not pulled down.
    const observer = new ResizeObserver(() => stickToBottom());
    observer.observe(content);
    // A long answer takes its room from the messages.
    if (scrollRef.current) observer.observe(scrollRef.current);
    return () => observer.disconnect();
  }, [content, stickToBottom]);

  return { atBottom, onScroll, preserveOnPrepend, scrollRef, stickToBottom };
}
