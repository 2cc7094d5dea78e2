import { useEffect } from "react";

type GrowingList = {
  hasNextPage: boolean;
  isFetching: boolean;
  isError: boolean;
  fetchNextPage: (options: { cancelRefetch: boolean }) => unknown;
};

/** Reads a list on by itself, page after page, for as long as something in it is missed. */
export function useFurtherPages({ hasNextPage, isFetching, isError, fetchNextPage }: GrowingList, isWanted = true) {
  // After each render: a hidden window hears late of its answers, and may never see that a page was being read.
  useEffect(() => {
    // Several places of a screen may show the same list. Each would begin its next page anew.
    if (isWanted && hasNextPage && !isFetching && !isError) void fetchNextPage({ cancelRefetch: false });
  });
}
