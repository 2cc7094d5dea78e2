/*
 * Checks which classes survive merging and what the kit's button and input render. Components are
 * turned into static markup, so no DOM is needed.
 */
import type { ReactElement } from "react";
import { renderToStaticMarkup } from "react-dom/server";
import { describe, expect, it } from "vitest";
import { Button } from "./button";
import { cn } from "./cn";
import { Input } from "./input";

describe("cn", () => {
  // Only classes with the same state prefix compete: `bg-muted` removes `bg-white` but leaves
  // `hover:bg-muted`. The last case depends on `caps` being registered as a text size in `cn`;
  // otherwise `text-white` would push it out.
  it.each([
    { name: "joins", classes: ["a", false, undefined, ["b"], { c: true, d: false }], result: "a b c" },
    { name: "keeps the last padding", classes: ["px-6 py-3", "px-4"], result: "py-3 px-4" },
    { name: "keeps other states", classes: ["bg-white hover:bg-muted", "bg-muted"], result: "hover:bg-muted bg-muted" },
    { name: "tells our sizes from colors", classes: ["text-caps", "text-white"], result: "text-caps text-white" },
  ])("$name", ({ classes, result }) => {
    expect(cn(...classes)).toBe(result);
  });
});

/**
 * Reads the tag and classes of the outermost element from its markup. Without a match the tag is
 * undefined, so a comparison fails instead of the helper throwing.
 */
const look = (element: ReactElement) => {
  const [, tag, classes = ""] = /^<(\w+)[^>]*? class="([^"]*)"/.exec(renderToStaticMarkup(element)) ?? [];
  return { tag, classes: classes.split(" ") };
};

describe("Button", () => {
  it("lets the size win over the variant, and the caller over both", () => {
    expect(look(<Button size="sm" />).classes).toEqual(expect.arrayContaining(["px-3", "text-label"]));
    expect(look(<Button size="sm" />).classes).not.toContain("px-6");
    // Here `h-auto` has to displace the height of the default size, as no size is given.
    expect(look(<Button variant="link" className="h-auto p-0" />).classes).not.toContain("h-13");
  });

  it("gives a link its look without a button around it", () => {
    const link = (
      <Button asChild variant="secondary">
        <a href="/orders" className="w-full">
          Orders
        </a>
      </Button>
    );
    // One class comes from the variant and the other from the link itself, so both must survive.
    expect(look(link)).toMatchObject({ tag: "a", classes: expect.arrayContaining(["bg-trovela-creme", "w-full"]) });
    expect(renderToStaticMarkup(link)).not.toContain("<button");
  });
});

// Looks for `sr-only` alone, since the `&` and `>` of the full class are escaped in the markup.
it("hides the empty label of an input, and shows one with words", () => {
  expect(renderToStaticMarkup(<Input />)).toContain("sr-only");
  expect(renderToStaticMarkup(<Input label="Company" />)).not.toContain("sr-only");
});
