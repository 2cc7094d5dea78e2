/*
 * Pins down the exact addresses for opening, stripping and widening the order panel, with the
 * order of their parameters, and the module a path needs before an order can begin there.
 */
import { expect, it } from "vitest";
import {
  buildCreateOrderPanelHref,
  canCreateOrderForPath,
  stripCreateOrderPanelParams,
  withCreateOrderLayout,
} from "./create-order-address";

const page = "/fleet/dispatch";

// The addresses are built along with the table, so a builder that throws stops the file from
// loading instead of failing one row.
it.each([
  [buildCreateOrderPanelHref(page, "orderId=o1&view=map"), `${page}?view=map&panel=create-order`],
  [buildCreateOrderPanelHref(page, "", { review: true }), `${page}?panel=create-order&step=review`],
  [stripCreateOrderPanelParams(page, "panel=create-order&step=review&layout=full"), page],
  [stripCreateOrderPanelParams(page, "panel=create-order&source=email-intake&review=c1&view=map"), `${page}?view=map`],
  [stripCreateOrderPanelParams(page, "panel=create-order&source=link"), `${page}?source=link`],
  [withCreateOrderLayout(page, "panel=create-order", true), `${page}?panel=create-order&layout=full`],
])("gives %s", (href, wanted) => {
  expect(href).toBe(wanted);
});

// `/fleet/platformx` shows that `platform` must be a whole path segment.
it.each([
  ["/fleet/platform", "platform_orders"],
  ["/fleet/platform/orders", "platform_orders"],
  ["/fleet/platformx", "internal_orders"],
])("orders begun on %s need %s", (path, module) => {
  expect(canCreateOrderForPath(path, [{ module, enabled: true }])).toBe(true);
  expect(canCreateOrderForPath(path, [])).toBe(false);
});
