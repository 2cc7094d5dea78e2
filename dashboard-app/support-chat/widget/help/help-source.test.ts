/*
 * Checks the word search on a small index, and how the client builds addresses and treats a
 * missing article and server failures. A stubbed fetch records each address and answers with the
 * status set at that moment.
 */
import { afterEach, expect, it, vi } from "vitest";
import { createHelpContentClient, searchHelp } from "./help-source";

afterEach(() => vi.unstubAllGlobals());

const entry = (slug: string, title: string, description = "") => ({ slug, title, description });
/**
 * The twelve tours exceed the limit of eight and score alike, so they also show that ties keep the
 * order of the index.
 */
const index = [
  entry("one", "Invoice", "as PDF"),
  entry("two", "Invoice as PDF"),
  entry("three", "Invoice"),
  ...Array.from({ length: 12 }, (_, number) => entry(`tour-${number}`, "Tour")),
];

// For "invoice pdf", "two" scores 3 + 3 = 6 and "one" 3 + 2 = 5, while "three" lacks "pdf" and
// drops out.
it.each([
  ["invoice pdf", ["two", "one"]],
  ["  ", ["one", "two", "three", "tour-0", "tour-1", "tour-2", "tour-3", "tour-4"]],
  ["tour", ["tour-0", "tour-1", "tour-2", "tour-3", "tour-4", "tour-5", "tour-6", "tour-7"]],
  ["ship", []],
])("finds for %j the best articles first", (query, found) => {
  expect(searchHelp(index, query).map(({ slug }) => slug)).toEqual(found);
});

it("asks the web site for articles, and knows one that is missing from a failure", async () => {
  const asked: string[] = [];
  let status = 404;
  vi.stubGlobal("fetch", async (url: string) => {
    asked.push(url);
    return new Response(null, { status });
  });
  // The trailing slash must not appear twice in the addresses expected below.
  const help = createHelpContentClient("https://www.trovela.example/");
  expect(await help.fetchArticle("de", "a b")).toBeNull();
  status = 500;
  await expect(help.fetchArticle("de", "a")).rejects.toThrow("help article failed (500)");
  await expect(help.fetchSearchIndex("de")).rejects.toThrow("help search index failed (500)");
  expect(asked[0]).toBe("https://www.trovela.example/api/help-article?locale=de&slug=a%20b");
  expect(help.articleUrl(entry("a", "A"), "de")).toBe("https://www.trovela.example/de/help");
});
