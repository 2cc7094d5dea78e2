const ADMITTED = [
  "cache-control",
  "content-disposition",
  "content-language",
  "content-type",
  "date",
  "etag",
  "last-modified",
  "retry-after",
  "x-correlation-id",
];

/** What a page learns of an answer's headers: nothing that could hold a credential. */
export function filterResponseHeaders(headers: Headers): Record<string, string> {
  const filtered = Object.fromEntries([...headers].filter(([name]) => ADMITTED.includes(name)));
  const length = headers.get("content-length");
  // The length of a compressed body says nothing about the one that arrives.
  if (length !== null && !headers.has("content-encoding")) filtered["content-length"] = length;
  return filtered;
}
