/*
 * Runs a table of addresses through one check built by `createExternalUrlCheck`, covering web
 * pages, storage links, mail and telephone links. A row names either the normalized address or the
 * message of the refusal.
 */
import { describe, expect, it } from "vitest";
import { createExternalUrlCheck } from "./external-url";

const normalizeExternalUrl = createExternalUrlCheck({
  storageOrigins: new Set(["https://storage.trovela.example"]),
  // It stands in for the real signature check and only looks for the parameter's name, enough to
  // show that storage addresses are handed to it.
  checkPresignedUrl: (text) => {
    if (!text.includes("X-Amz-Signature=")) throw new Error("File transfer URL must be presigned");
    return new URL(text);
  },
  developmentOrigins: new Set(["http://127.0.0.1:4310"]),
});

/**
 * Another port on a known host fails with this too, and so does a Google address outside the maps
 * path.
 */
const unknownHost = "External HTTPS host is not allowlisted";

describe("address that leaves the application", () => {
  it.each([
    { url: "https://www.trovela.example/de/help", result: "https://www.trovela.example/de/help" },
    { url: "https://nord-kurier.trovela.example/book", result: "https://nord-kurier.trovela.example/book" },
    {
      url: "https://storage.trovela.example/a?X-Amz-Signature=1",
      result: "https://storage.trovela.example/a?X-Amz-Signature=1",
    },
    { url: "https://storage.trovela.example/a", fails: "File transfer URL must be presigned" },
    { url: "https://wa.me\\@evil.example/", result: "https://wa.me/@evil.example/" },
    { url: "https://user@evil.example/", fails: "External URL credentials are forbidden" },
    { url: "https://www.trovela.example:8443/", fails: unknownHost },
    { url: "https://api.trovela.example/", fails: unknownHost },
    { url: "https://evil.example/", fails: unknownHost },
    { url: "https://www.google.com/maps/search/?api=1", result: "https://www.google.com/maps/search/?api=1" },
    { url: "https://www.google.com/url?q=https://evil.example/", fails: unknownHost },
    { url: "http://127.0.0.1:4310/checkout/1", result: "http://127.0.0.1:4310/checkout/1" },
    { url: "http://www.trovela.example/", fails: "External URL protocol is not allowlisted" },
    { url: "file:///etc/passwd", fails: "External URL protocol is not allowlisted" },
    { url: "mailto:jana.hoffmann@trovela.example", result: "mailto:jana.hoffmann@trovela.example" },
    { url: "mailto:jana@trovela.example?bcc=x@evil.example", fails: "Invalid desktop email link" },
    { url: "mailto:?subject=Hello&body=A%20link", result: "mailto:?subject=Hello&body=A%20link" },
    { url: "mailto:?subject=Hello&body=A&bcc=x@evil.example", fails: "Invalid desktop email link" },
    { url: "mailto:a@b.example?subject=Hello&body=A", fails: "Invalid desktop email link" },
    { url: "mailto:a@b.example,c@d.example", fails: "Invalid desktop email link" },
    { url: "tel:+49%20(221)%20555-0100", result: "tel:+492215550100" },
    { url: "tel:call-me", fails: "Invalid desktop telephone link" },
    { url: `https://www.trovela.example/${"a".repeat(9000)}`, fails: "Invalid desktop external URL" },
    { url: 7, fails: "Invalid desktop external URL" },
  ])("$url", ({ url, result, fails }) => {
    // `toThrow` with a string accepts any message that contains it.
    if (fails) expect(() => normalizeExternalUrl(url)).toThrow(fails);
    else expect(normalizeExternalUrl(url)).toBe(result);
  });
});
