import type { QueryClient } from "@tanstack/react-query";

/** Several screens show the same data of an organization at a time; one of them is enough to hear how it changes for all. */
export function followedOnce<Following extends { stop(): void }>(
  begin: (queryClient: QueryClient, organizationId: string) => Following,
) {
  const followed = new WeakMap<QueryClient, Map<string, { following: Following; followers: number }>>();
  return {
    /** Returns the function that ends it. */
    follow(queryClient: QueryClient, organizationId: string): () => void {
      if (!organizationId) return () => {};
      const organizations = followed.get(queryClient) ?? new Map<string, { following: Following; followers: number }>();
      followed.set(queryClient, organizations);
      const held = organizations.get(organizationId) ?? { following: begin(queryClient, organizationId), followers: 0 };
      organizations.set(organizationId, held);
      held.followers += 1;
      return () => {
        held.followers -= 1;
        if (held.followers > 0) return;
        organizations.delete(organizationId);
        held.following.stop();
      };
    },
    /** What somebody has begun to follow. */
    find: (queryClient: QueryClient, organizationId: string): Following | undefined =>
      followed.get(queryClient)?.get(organizationId)?.following,
  };
}
