/*
 * Reads a user's linked accounts and passkeys through one shared query. The key holds the kind and
 * the user's id, so the lists of two users stay apart in the cache, and no read starts by itself
 * before the session has an id.
 */
import { useQuery } from "@tanstack/react-query";
import { authClient, QUERY_STALE_TIMES, useSession } from "#app/runtime";

export type LinkedAccount = { id: string; providerId: string };
export type Passkey = { id: string; name?: string | null | undefined; deviceType?: string | null | undefined };

type Answer<Item> = { data: Item[] | null; error: unknown };

function useMethods<Item>(kind: string, read: () => Promise<Answer<Item>>) {
  const userId = useSession().data?.user.id;
  return useQuery({
    queryKey: ["sign-in-methods", kind, userId],
    queryFn: async () => {
      const { data, error } = await read();
      // Thrown so that the query reports a failure; otherwise the null data would pass for an
      // empty list.
      if (error) throw error;
      return data ?? [];
    },
    enabled: Boolean(userId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    meta: { silent: true },
  });
}

export const useLinkedAccounts = () => useMethods<LinkedAccount>("accounts", () => authClient.listAccounts());
export const usePasskeys = () => useMethods<Passkey>("passkeys", () => authClient.passkey.listUserPasskeys());
