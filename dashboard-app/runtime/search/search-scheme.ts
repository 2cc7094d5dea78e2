import type { QueryKey } from "#sdk/addresses";
import { parseOrganizationIdParam } from "../navigation/account-select-path";
import { isInternalHref } from "../navigation/internal-href";
import { useSearchParams } from "../navigation/navigation-host";

/** Reads one value of an address, or finds that there is no usable one. */
type Reader<Value> = (text: string) => Value | undefined;
type Fields = { [Name in QueryKey]?: Reader<unknown> };

export type SearchValues<Scheme extends SearchScheme<Fields>> = ReturnType<Scheme>;

export type SearchScheme<Read extends Fields> = (search: URLSearchParams) => {
  [Name in keyof Read]?: Read[Name] extends Reader<infer Value> ? Value : never;
};

/** Says which values a page takes from its address. What it does not know or cannot use stays there, for others. */
export function searchScheme<Read extends Fields>(
  fields: Read & Record<Exclude<keyof Read, QueryKey>, never>,
): SearchScheme<Read> {
  return (search) => {
    const entries = Object.entries(fields).flatMap(([name, read]) => {
      const text = search.get(name);
      const value = text === null ? undefined : read(text);
      return value === undefined ? [] : [[name, value]];
    });
    return Object.fromEntries(entries);
  };
}

/** The checked values of the page's address. */
export function useSearchValues<Read extends Fields>(scheme: SearchScheme<Read>) {
  return scheme(useSearchParams());
}

export const text =
  (maxLength = 2048): Reader<string> =>
  (value) => {
    const trimmed = value.trim();
    return trimmed && trimmed.length <= maxLength ? trimmed : undefined;
  };

/** The id of an order, a mission or another record. */
export const recordId = text(128);

export const choice =
  <const Choice extends string>(...choices: readonly Choice[]): Reader<Choice> =>
  (value) =>
    choices.find((known) => known === value.trim());

export const numberChoice =
  <const Choice extends number>(...choices: readonly Choice[]): Reader<Choice> =>
  (value) =>
    choices.find((known) => String(known) === value.trim());

export const organizationId: Reader<string> = (value) => parseOrganizationIdParam(value) ?? undefined;

/** A number to count with, such as that of a page. */
export const positiveNumber: Reader<number> = (value) => {
  const number = /^\d{1,9}$/.test(value) ? Number(value) : 0;
  return number > 0 ? number : undefined;
};

export const flag: Reader<1> = (value) => (value === "1" ? 1 : undefined);

export const returnPath: Reader<string> = (value) => {
  const path = text()(value);
  return (path && isInternalHref(path)) || undefined;
};

/** A day that exists, as 2024-02-29. */
export const calendarDate: Reader<string> = (value) => {
  const day = value.trim();
  if (!/^\d{4}-\d{2}-\d{2}$/.test(day)) return undefined;
  const instant = new Date(`${day}T00:00:00Z`);
  // Some engines read 30 February as 1 March.
  return !Number.isNaN(instant.getTime()) && instant.toISOString().startsWith(day) ? day : undefined;
};
