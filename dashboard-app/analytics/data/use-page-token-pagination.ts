import { useState } from "react";

const FIRST_PAGE = [""];

/** Leads through a list whose pages name the next one. Another list, or another filter, begins at its first page. */
export function usePageTokenPagination(listKey: unknown) {
  const [shownKey, setShownKey] = useState(listKey);
  const [tokens, setTokens] = useState(FIRST_PAGE);
  const isOtherList = !Object.is(shownKey, listKey);
  if (isOtherList) {
    setShownKey(listKey);
    setTokens(FIRST_PAGE);
  }
  const current = isOtherList ? FIRST_PAGE : tokens;
  return {
    pageToken: current.at(-1) ?? "",
    canGoBack: current.length > 1,
    goBack: () => setTokens((all) => (all.length > 1 ? all.slice(0, -1) : all)),
    goForward: (token: string) => setTokens((all) => [...all, token]),
  };
}
