/*
 * Pins the small dialect from both ends: the first table of cases covers splitting text into
 * blocks, the second splitting a string into spans.
 */
import { expect, it } from "vitest";
import { parseAgentInline, parseAgentMarkdown } from "./parse-markdown";

// The expected blocks may name just some fields, but the number of blocks has to agree, so `- a`,
// a blank line and `- b` must give two lists and not one.
it.each([
  ["- a\n\n- b", [{ items: ["a"] }, { items: ["b"] }]],
  ["3. a\n4. b", [{ kind: "list", ordered: true, start: 3, items: ["a", "b"] }]],
  ["Orders:\r\n- a\r- b", [{ kind: "paragraph", lines: ["Orders:"] }, { items: ["a", "b"] }]],
  ["```\n# a\n- b", [{ kind: "code", text: "# a\n- b" }]],
  [
    "## Title ##\n---\n> a\n>b",
    [{ kind: "heading", level: 2, text: "Title" }, { kind: "rule" }, { lines: ["a", "b"] }],
  ],
  [
    "| a | b |\n|:--|--:|\n| 1 | 2 | 3 |\n| 4 |\n\nEnd",
    [
      { kind: "table", head: ["a", "b"], align: ["left", "right"], rows: [["1", "2", "3"], ["4"]] },
      { kind: "paragraph", lines: ["End"] },
    ],
  ],
  [`# a${" ".repeat(50_000)}b ##`, [{ kind: "heading", level: 1 }]],
  ["a | b", [{ kind: "paragraph", lines: ["a | b"] }]],
])("reads %j", (text, blocks) => {
  expect(parseAgentMarkdown(text)).toMatchObject(blocks);
});

// Here the spans are compared whole, so a refused link has to come back as its exact source text.
it.each([
  ["**a *b* c**", [{ kind: "strong", spans: ["a ", { kind: "emphasis", spans: ["b"] }, " c"] }]],
  ["`**a**` 2 * 3 * 4", [{ kind: "code", text: "**a**" }, " 2 * 3 * 4"]],
  ["[a](https://trovela.example/a)", [{ kind: "link", text: "a", href: "https://trovela.example/a" }]],
  ["[a](javascript:alert) [b](/c)", ["[a](javascript:alert)", " ", "[b](/c)"]],
  ["<b>a</b> snake_case_name", ["<b>a</b> snake_case_name"]],
])("formats %s", (text, spans) => {
  expect(parseAgentInline(text)).toEqual(spans);
});
