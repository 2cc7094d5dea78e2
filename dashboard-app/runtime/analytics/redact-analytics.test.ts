/*
 * Checks redaction with one object that holds a case for each rule: sensitive keys, mail
 * addresses, ids, long texts, long lists, nested objects and missing values.
 */
import { expect, it } from "vitest";
import { redactAnalyticsProperties } from "./redact-analytics";

it("sends events without what tells who somebody is", () => {
  // With 200 characters it exceeds the limit of 160, so 157 remain and three dots follow.
  const note = "x".repeat(200);
  const names = Array.from({ length: 15 }, (_, index) => `a${index}`);
  expect(
    redactAnalyticsProperties({
      customerName: 7,
      tokenCount: 3,
      text: " ask jana@trovela.example ",
      order: "7b0c6f0e-8a61-4c39-9d53-0a9b1c2d3e4f",
      short: "1234-5678",
      note,
      list: names,
      nested: { phone: "1", count: 2, none: undefined },
      missing: undefined,
      nothing: null,
    }),
  ).toEqual({
    customerName: "[redacted]",
    tokenCount: "[redacted]",
    text: "[redacted]",
    order: "[id]",
    short: "1234-5678",
    note: `${note.slice(0, 157)}...`,
    list: names.slice(0, 10),
    nested: { phone: "[redacted]", count: 2 },
    nothing: null,
  });
});
