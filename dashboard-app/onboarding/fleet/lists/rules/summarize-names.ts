const SHOWN_NAMES = 3;

type Rest = { more: (count: number) => string; moreMany: () => string };

/** The first names of a list, and how many there are besides. */
export function summarizeNames(names: readonly string[], hasMorePages: boolean, { more, moreMany }: Rest): string {
  const rest = names.length - SHOWN_NAMES;
  const shown = names.slice(0, SHOWN_NAMES).join(", ");
  if (hasMorePages) return `${shown} ${moreMany()}`;
  return rest > 0 ? `${shown} ${more(rest)}` : shown;
}
