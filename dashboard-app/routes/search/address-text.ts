type SearchRecord = Record<string, string | string[]>;

let lastRead = { text: "", canonical: "" };

/** The router's view of an address: plain texts. "1" stays "1", since an id may look like a number. */
export function parseSearch(search: string): SearchRecord {
  const query = new URLSearchParams(search);
  const record: SearchRecord = {};
  for (const name of new Set(query.keys())) {
    const [first = "", ...others] = query.getAll(name);
    record[name] = others.length > 0 ? [first, ...others] : first;
  }
  lastRead = { text: search === "" || search.startsWith("?") ? search : `?${search}`, canonical: write(record) };
  return record;
}

/** Writes an address as it was read, so that opening a page never changes its address. */
export function stringifySearch(record: Record<string, unknown>): string {
  const canonical = write(record);
  return canonical === lastRead.canonical ? lastRead.text : canonical;
}

function write(record: Record<string, unknown>): string {
  const query = new URLSearchParams();
  for (const [name, value] of Object.entries(record)) {
    for (const entry of [value].flat()) if (entry !== undefined && entry !== null) query.append(name, String(entry));
  }
  return query.size > 0 ? `?${query}` : "";
}
