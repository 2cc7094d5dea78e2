/*
 * Runs each source through the check twice, once per surface, and compares the exact result.
 */
import { expect, it } from "vitest";
import { resolveSafeImageSource } from "./safe-image-source";

/**
 * The capitals in the type show that it is matched without regard to case.
 */
const png = "data:image/PNG;base64,iVBORw0KGgo=";

it.each([
  { source: " /logo/a.svg ", desktop: "/logo/a.svg", web: "/logo/a.svg" },
  { source: "//cdn.example/a.png", desktop: null, web: null },
  { source: "/a\\b.png", desktop: null, web: null },
  { source: "blob:trovela/1", desktop: "blob:trovela/1", web: "blob:trovela/1" },
  { source: "blob:trovela/1&2", desktop: null, web: null },
  { source: png, desktop: png, web: png },
  { source: "data:image/svg+xml;base64,PHN2Zz4=", desktop: null, web: null },
  { source: "https://cdn.example", desktop: null, web: "https://cdn.example/" },
  { source: "https://cdn.example/a.png#x", desktop: null, web: null },
  { source: "https://anna@cdn.example/a.png", desktop: null, web: null },
  { source: "http://localhost:8080/a.png", desktop: null, web: "http://localhost:8080/a.png" },
  { source: "http://cdn.example/a.png", desktop: null, web: null },
  { source: "javascript:alert(1)", desktop: null, web: null },
])("$source", ({ source, desktop, web }) => {
  expect(resolveSafeImageSource(source, "desktop")).toBe(desktop);
  expect(resolveSafeImageSource(source, "web")).toBe(web);
});
