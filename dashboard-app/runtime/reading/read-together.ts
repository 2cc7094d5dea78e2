import type { UseQueryResult } from "@tanstack/react-query";
import { hasFailedToLoad } from "../queries/has-failed-to-load";

/** What is read for one purpose, all of it or nothing. */
export type Reading<Data = unknown> = { data: Data | undefined; hasFailed: boolean; refetch: () => Promise<unknown> };

export type Query = Pick<UseQueryResult, "data" | "error"> &
  Parameters<typeof hasFailedToLoad>[0] & { refetch: () => Promise<unknown> };
/** A query, or what has been made of some. */
export type Readable = Reading | Query;
export type DataOf<Part> = Part extends { data: infer Data } ? Exclude<Data, undefined> : undefined;

export const hasFailed = (part: Readable): boolean => ("hasFailed" in part ? part.hasFailed : hasFailedToLoad(part));

/**
 * What several queries have read, once all have. Trying again reads what has failed. What isn't needed is left out with
 * `false`: `{ drivers, vehicles: isPlanned && vehicles }`.
 */
export function readTogether<Parts extends Record<string, Readable | false>>(
  parts: Parts,
): Reading<{ [Name in keyof Parts]: DataOf<Parts[Name]> }> {
  const needed = Object.values(parts).filter((part) => part !== false);
  const failed = needed.filter(hasFailed);
  const isRead = failed.length === 0 && needed.every(({ data }) => data !== undefined);
  const data = () =>
    Object.fromEntries(Object.entries(parts).map(([name, part]) => [name, part ? part.data : undefined]));
  return {
    data: isRead ? (data() as { [Name in keyof Parts]: DataOf<Parts[Name]> }) : undefined,
    hasFailed: failed.length > 0,
    refetch: () => Promise.all(failed.map((part) => part.refetch())),
  };
}
