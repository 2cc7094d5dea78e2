/*
 * Runs the app's own order-building functions against a started platform, without a page. A quote
 * is fetched first and turned into pricing, then goods and stops join it in one create request,
 * and the goods are read back from the order that comes out. A customer's quote is also split into
 * price rows and compared with the premium calculated from the typed value. The tests share one
 * platform, but each has a transport for its own person.
 */
import { createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import {
  addShipmentTile,
  buildInternalOrderCreateRequest,
  buildInternalPricing,
  cargoInsurancePremiumCents,
  cargoInsuranceState,
  declaredInsuranceValueCents,
  fetchInternalOrderQuote,
  type GoodsProfile,
  goodsProfileFromShipmentDetails,
  isQuoteUsable,
  quotedAmountCents,
  shipmentDetailsFromGoods,
  stopDependenciesFor,
  toStopDependencyIndexes,
  voucherRejection,
} from "#app/order-creation";
import { priceBreakdownRows } from "#app/orders";
import { type Platform, startPlatform, transportFor } from "#platform";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
// Wrapped in a function because the platform is assigned only in beforeAll, after this line has
// run.
afterAll(() => platform.stop());

const place = (address: string, latitude: number, longitude: number) => ({ address, latitude, longitude });
const koeln = place("Dillenburger Straße 71, 51105 Köln", 50.935, 7.01);
const leverkusen = place("Hauptstraße 100, 51373 Leverkusen", 51.031, 6.985);
const bonn = place("Bornheimer Straße 180, 53119 Bonn", 50.738, 7.083);

it("sends a fleet's order as it was typed, at the price of the fleet's tariff", async () => {
  const transport = await transportFor(platform, "tobias.arndt@trovela.example");
  const extras = [{ extraId: "neutral_delivery", quantity: 1 }];
  const input = { vehicleTypeId: "long-van", pickup: koeln, stops: [leverkusen], dropoff: bonn, extras };
  const quote = await fetchInternalOrderQuote(transport, "org-rheinland", input);
  // The quote's own fingerprint goes back in as the current one, so pricing and quote speak of the
  // same input. Vehicle and extras are reused below for the same reason.
  const pricing = buildInternalPricing({ mode: "fleet_tariff", quote, inputFingerprint: quote.inputFingerprint });

  // The second tile of the same kind raises the quantity of the first instead of adding a line, so
  // the one item taken below stands for two pallets.
  const pallets = addShipmentTile(addShipmentTile({ items: [] }, "euro_pallet").profile, "euro_pallet").profile;
  const [pallet] = pallets.items;
  if (!pallet) throw new Error("There is no pallet");
  const goods: GoodsProfile = { items: [{ ...pallet, heightCm: "110,5", unitWeightKg: "310", barcode: "4711" }] };
  const stops = [
    { id: "a", type: "pickup" as const, ...koeln },
    { id: "b", type: "stop" as const, activity: "load" as const, ...leverkusen },
    { id: "c", type: "dropoff" as const, ...bonn },
  ];
  // The dependencies name stops by id, while the request wants positions. The ids handed over
  // below must therefore stand in the order of the stops.
  const dependencies = stopDependenciesFor(stops, undefined, { activities: true });
  const { order } = await createClient(OrderService, transport).createInternalOrder(
    buildInternalOrderCreateRequest({
      routeStops: stops,
      vehicleTypeId: input.vehicleTypeId,
      extras,
      pricing,
      shipmentDetails: shipmentDetailsFromGoods(goods),
      stopDependencies: toStopDependencyIndexes(dependencies, ["a", "b", "c"]),
    }),
  );

  expect(Number(order?.fareTotal?.amountCents)).toBe(quote.amountCents);
  // Two pallets of 310 kg make 620 kg, and 2 × 1.2 m × 0.8 m × 1.105 m makes 2.1216 m³.
  expect(order?.shipmentDetails).toMatchObject({ packageCount: 2, grossWeightKg: "620", volumeM3: "2.1216" });
  const [read] = goodsProfileFromShipmentDetails(order?.shipmentDetails)?.items ?? [];
  expect(read).toMatchObject({ sizePreset: "euro_pallet", quantity: "2", heightCm: "110.5", barcode: "4711" });
});

it("explains a customer's price to the cent, with the premium that the form named", async () => {
  const orders = createClient(OrderService, await transportFor(platform, "jana.hoffmann@trovela.example"));
  const insurance = cargoInsuranceState("1.581");
  const request = {
    pickup: koeln,
    dropoff: leverkusen,
    vehicleTypeId: "long-van",
    extras: [{ extraId: "neutral_delivery", quantity: 1 }],
    cargoInsuranceValueCents: BigInt(declaredInsuranceValueCents(insurance)),
  };
  const quote = await orders.estimateOrderPrice(request);
  expect(isQuoteUsable(quote)).toBe(true);
  const breakdown = priceBreakdownRows(
    {
      amountCents: quotedAmountCents(quote),
      customerFeeCents: quote.customerFeeCents,
      cargoInsuranceCents: quote.cargoInsurance?.premiumCents,
      extrasTotalCents: quote.extrasTotalCents,
      extraLines: quote.extraLines,
      discountCents: quote.discountTotalCents,
    },
    { label: (key) => key, locale: "en" },
  );
  const amountOf = (kind: string) => breakdown?.rows.find((row) => row.kind === kind)?.amountCents;
  // The premium of the quote has to match what the form calculates itself. A kind without a row
  // gives undefined, which is what is expected of the discount.
  expect([amountOf("transport"), amountOf("cargoInsurance"), amountOf("discount")]).toEqual([
    Number(quote.routeFareCents),
    cargoInsurancePremiumCents(insurance),
    undefined,
  ]);
  // The catch turns the refusal into a value that can be examined.
  const refusal = await orders.estimateOrderPrice({ ...request, promoCode: "NOBODY-KNOWS" }).catch((error) => error);
  expect(voucherRejection(refusal)).toEqual({ kind: "unavailable" });
});
