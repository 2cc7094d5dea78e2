/*
 * Checks that links built by the path functions are read back by the matching parsers, and that
 * the parsers drop bad values instead of failing.
 */
import { expect, it } from "vitest";
import {
  parseTmsCheckoutSearch,
  parseTmsInvoicesSearch,
  parseTmsPlansSearch,
  type TmsCheckoutSearch,
  tmsBillingInvoicesPath,
  tmsCheckoutPath,
  tmsInvoicePayPath,
  tmsPlansPath,
} from "./tms-paths";

/**
 * The base only makes the relative path parseable; the values come out as strings, as in a real
 * address.
 */
const searchOf = (path: string) => Object.fromEntries(new URL(path, "app://dashboard").searchParams);

// An empty module list must survive as "?modules=", because it differs from having no list at all.
it.each<[TmsCheckoutSearch, string]>([
  [{}, ""],
  [{ modules: [] }, "?modules="],
  [
    { volume: 500, term: "annual", modules: ["a", "b_2"], stop: true },
    "?volume=500&term=annual&modules=a%2Cb_2&stop=1",
  ],
])("leads to the checkout with %o and back", (selection, query) => {
  const path = tmsCheckoutPath(selection);
  expect(path).toBe(`/fleet/billing/plans/checkout${query}`);
  expect(parseTmsCheckoutSearch(searchOf(path))).toEqual(selection);
});

it("drops what an address cannot ask for", () => {
  // 2.5 is no whole number, and "Up" and "a-b" break the code pattern, yet "ok" beside them is
  // kept.
  expect(parseTmsCheckoutSearch({ volume: "2.5", term: "weekly", modules: "Up,ok,a-b", stop: "yes" })).toEqual({
    modules: ["ok"],
  });
  expect(parseTmsPlansSearch({ module: "Internal-Orders", commit: "1", payment: "x" })).toEqual({ commit: true });
  expect(parseTmsPlansSearch(searchOf(tmsPlansPath({ module: "internal_orders", payment: true })))).toEqual({
    module: "internal_orders",
    payment: true,
  });
  expect(parseTmsInvoicesSearch(searchOf(tmsBillingInvoicesPath({ intent: "invoice-format" })))).toEqual({
    intent: "invoice-format",
  });
  // The slash is encoded so that the id stays one path segment.
  expect(tmsInvoicePayPath("a/b")).toBe("/fleet/billing/invoices/a%2Fb/pay");
});
