/*
 * Checks that bookingManagementUrl sets the anchor, keeps a local port, and throws for plain http
 * on other hosts and for a script address.
 */
import { expect, it } from "vitest";
import { bookingManagementUrl } from "./use-guest-booking-management-link";

it("leads to protected booking pages only", () => {
  expect(bookingManagementUrl("https://www.trovela.example/b/1", "receipts").href).toMatch(/\/b\/1#receipts$/);
  expect(bookingManagementUrl("http://127.0.0.1:4310/b/1").port).toBe("4310");
  for (const url of ["http://www.trovela.example/b/1", "javascript:alert(1)"]) {
    expect(() => bookingManagementUrl(url)).toThrow("Invalid booking management URL");
  }
});
