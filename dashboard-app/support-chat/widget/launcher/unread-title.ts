import { useEffect } from "react";

/** A page's title with what is unread in front of it. */
export const titleWithUnread = (title: string, unread: number): string => {
  const base = title.replace(/^\(\d+\) /, "");
  return unread > 0 ? `(${unread}) ${base}` : base;
};

/** Says in the tab of the browser how many answers of support wait, whatever the page calls itself meanwhile. */
export function useUnreadDocumentTitle(unread: number): void {
  useEffect(() => {
    if (unread <= 0) return;
    const write = (count: number) => {
      const title = titleWithUnread(document.title, count);
      if (title !== document.title) document.title = title;
    };
    write(unread);
    const observer = new MutationObserver(() => write(unread));
    const element = document.querySelector("title");
    if (element) observer.observe(element, { childList: true, characterData: true, subtree: true });
    return () => {
      observer.disconnect();
      write(0);
    };
  }, [unread]);
}
