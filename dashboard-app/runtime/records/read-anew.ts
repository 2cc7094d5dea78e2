import type { UseQueryResult } from "@tanstack/react-query";
import { persistently } from "../queries/persistently";

/** What the platform holds now, whatever the cache says. The cache has it then too. Where the platform stays silent, it fails after a while. */
export async function readAnew<Data>(query: Pick<UseQueryResult<Data>, "refetch">): Promise<Data> {
  const { data, error } = await persistently(() => query.refetch());
  if (error || data === undefined) throw error ?? new Error("The record could not be read");
  return data;
}
