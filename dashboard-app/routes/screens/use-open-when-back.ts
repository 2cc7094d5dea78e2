/*
 * Tries to preload the failed address through a query and, once that succeeds, invalidates the
 * router so that the open page loads again.
 */
import { useQuery } from "@tanstack/react-query";
import { useRouter } from "@tanstack/react-router";
import { useEffect } from "react";
import { isUnanswered } from "#app/runtime";

/** Opens a page that failed since the platform was away, as soon as it is back. */
export function useOpenWhenBack(error: unknown): void {
  const router = useRouter();
  const { publicHref: href } = router.latestLocation;
  const { isSuccess } = useQuery(
    {
      queryKey: ["page-that-failed", href],
      // A preload can finish with failed matches, so their status is checked too; throwing the
      // first error again keeps the query unsuccessful.
      async queryFn() {
        const matches = await router.preloadRoute({ to: ".", href });
        if (!matches || matches.some(({ status }) => status === "error")) throw error;
        return true;
      },
      enabled: isUnanswered(error),
      retry: false,
      gcTime: 0,
      meta: { silent: true },
    },
    router.options.context.queryClient,
  );
  useEffect(() => {
    if (isSuccess) router.invalidate();
  }, [isSuccess, router]);
}
