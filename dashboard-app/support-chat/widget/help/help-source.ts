/**
 * Describes what the widget expects of a help or news source, ranks articles against typed words,
 * and builds the client that reads help content over HTTP. The search works on an index that is
 * already loaded and sends no request. The client's functions share one base address, and both of
 * its reads go through the same request helper.
 */
export type HelpIndexEntry = {
  slug: string;
  title: string;
  description?: string;
  /** The collection's part of the address, and how it is called. */
  collection?: string;
  collectionName?: string;
};
export type HelpArticle = { title: string; html: string };

export type HelpSource = {
  fetchSearchIndex(locale: string): Promise<HelpIndexEntry[]>;
  /** Nothing when there is no such article. */
  fetchArticle(locale: string, slug: string): Promise<HelpArticle | null>;
  articleUrl?(entry: HelpIndexEntry, locale: string): string;
};

export type NewsTeaser = { slug: string; title: string; excerpt?: string; date?: string; href: string };
export type NewsSource = { fetchTeasers(locale: string): Promise<NewsTeaser[]> };

const MAX_RESULTS = 8;

/** The articles that hold every word of a search, best first. Without a word, the first of the list. */
export function searchHelp(index: readonly HelpIndexEntry[], query: string): HelpIndexEntry[] {
  // A blank query leaves no terms, so each entry scores 0 and the first eight come back in index
  // order.
  const terms = query.toLowerCase().split(/\s+/).filter(Boolean);
  const scored = index.flatMap((entry) => {
    const scores = terms.map((term) => {
      // A word counts 3 in the title and 2 in the description, so 5 when it is in both.
      const inTitle = entry.title.toLowerCase().includes(term) ? 3 : 0;
      const inDescription = (entry.description ?? "").toLowerCase().includes(term) ? 2 : 0;
      return inTitle + inDescription;
    });
    // A single 0 means that one word was found nowhere, and the entry is dropped however well the
    // others match.
    return scores.includes(0) ? [] : [{ entry, score: scores.reduce((sum, score) => sum + score, 0) }];
  });
  // Sorting works in place, but on the array flatMap has made, so the caller's index keeps its
  // order.
  return scored
    .sort((one, other) => other.score - one.score)
    .slice(0, MAX_RESULTS)
    .map(({ entry }) => entry);
}

async function fetchHelp(base: string, route: string, params: Record<string, string>): Promise<Response> {
  const query = Object.entries(params).map(([name, value]) => `${name}=${encodeURIComponent(value)}`);
  return fetch(`${base}/api/${route}?${query.join("&")}`);
}

/** Reads the help centre of the public web site. */
export function createHelpContentClient(baseAddress = ""): Required<HelpSource> {
  const base = baseAddress.replace(/\/$/, "");
  return {
    async fetchSearchIndex(locale) {
      const response = await fetchHelp(base, "help-search", { locale });
      if (!response.ok) throw new Error(`help search index failed (${response.status})`);
      return response.json();
    },
    async fetchArticle(locale, slug) {
      const response = await fetchHelp(base, "help-article", { locale, slug });
      // Must come before the check of ok, which is false for 404 too and would turn a missing
      // article into an error.
      if (response.status === 404) return null;
      if (!response.ok) throw new Error(`help article failed (${response.status})`);
      return response.json();
    },
    articleUrl: ({ collection, slug }, locale) =>
      collection ? `${base}/${locale}/help/${collection}/${slug}` : `${base}/${locale}/help`,
  };
}
