import type { UseQueryResult } from "@tanstack/react-query";

/** What the platform holds now, whatever the cache says. The cache has it then too. */
export async function readAnew<Data>(query: Pick<UseQueryResult<Data>, "refetch">): Promise<Data> {
  const { data, error } = await query.refetch();
  if (error || data === undefined) throw error ?? new Error("The record could not be read");
  return data;
}
