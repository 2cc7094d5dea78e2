import type { AnyRouter } from "@tanstack/react-router";

/** Fetches the code of the page at a path, whoever may open it. */
export async function fetchPage(router: AnyRouter, pathname: string): Promise<void> {
  const [routes] = router.getMatchedRoutes(pathname);
  await Promise.all(routes.map((route) => router.loadRouteChunk(route)));
}
