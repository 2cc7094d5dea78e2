/*
 * Derives the opening contents of a consignment note from an order and one of its carriages. The
 * two positions of the carriage pick the places, the parties and the waypoint ids, and the
 * delivery stop decides which goods are listed. Names and addresses of the carrier come from its
 * business profile. Nothing is stored here: the result depends on the order, the store, the
 * accounts and the clock as they are at the call, so running it on an earlier and a later order
 * shows what has changed between them.
 */
import { create } from "@bufbuild/protobuf";
import { consignmentRouteKind } from "#sdk/consignments";
import {
  type ConsignmentContents,
  ConsignmentContentsSchema,
  type ConsignmentGoodsLine,
  ConsignmentGoodsLineSchema,
} from "#sdk/gen/documents/v1/consignments_pb";
import type { Order, ShipmentLine } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { orderPlaces } from "../orders/order-route";

/** A carriage of an order, by the positions of its stops. */
export type Carriage = { from: number; to: number };

/**
 * Matched without regard to case and just at the end of the address, so that a street named after
 * a country does not count.
 */
const ENDINGS: [RegExp, string][] = [
  [/(germany|deutschland)$/i, "DE"],
  [/(netherlands|niederlande)$/i, "NL"],
  [/(austria|österreich)$/i, "AT"],
  [/(belgium|belgien)$/i, "BE"],
  [/(france|frankreich)$/i, "FR"],
  [/(poland|polen)$/i, "PL"],
  [/(switzerland|schweiz)$/i, "CH"],
  [/(luxembourg|luxemburg)$/i, "LU"],
];

/** A note has the country by itself. Addresses end with it, or are German. */
function splitCountry(text: string) {
  const written = text.trim();
  // "Rotterdam, Niederlande" gives "Rotterdam" and NL: the country is cut off first, then the
  // comma and spaces left before it. Without a match nothing is cut and DE applies.
  const [ending, countryCode] = ENDINGS.find(([ending]) => ending.test(written)) ?? ["", "DE"];
  return { address: written.replace(ending, "").replace(/[\s,]+$/, ""), countryCode };
}

const PACKING: Record<string, string> = { XPX: "Paletten", XPK: "Packstücke", XCT: "Kartons", XCR: "Kisten" };

/**
 * Without partMilli the line counts in full; with it, quantity and weight are scaled to that part.
 */
function goodsLine(line: ShipmentLine, partMilli?: bigint) {
  // The exact quantity wins; otherwise the written one is converted, "2.5" to 2500n. The "|| 0"
  // has to stay inside, because BigInt throws on NaN.
  const wholeMilli = line.quantityMilli || BigInt(Math.round(Number(line.quantity) * 1000) || 0);
  const quantityMilli = partMilli ?? wholeMilli;
  // A part of 10_000n out of 24_000n takes the same share of the weight, so 120 kg become 50_000
  // grams.
  const share = partMilli === undefined ? 1 : Number(partMilli) / Number(wholeMilli);
  const weight = Math.round(Number(line.grossWeightKg) * 1000 * share) || 0;
  // Packages are rounded up, 2500n to 3. If no usable total weight is given, it is worked out from
  // the weight of a unit, where the BigInt division drops fractions of a gram.
  return create(ConsignmentGoodsLineSchema, {
    lineId: line.lineId,
    description: line.description,
    quantityMilli,
    unitCode: line.unitCode || "C62",
    packingMethod: PACKING[line.unitCode] ?? "Packstücke",
    packageCount: Math.ceil(Number(quantityMilli) / 1000),
    grossWeightGrams: weight > 0 ? BigInt(weight) : (line.unitWeightGrams * quantityMilli) / 1000n,
    marks: line.marksOrBarcode,
  });
}

/** What an order unloads at a stop: all of it, unless it says what is for which. Goods in plain words are one line. */
function goodsFor(
  { shipmentDetails, goodsAllocations }: Order,
  waypointId: string | undefined,
): ConsignmentGoodsLine[] {
  const { lines = [], cargoDescription = "", packageCount = 0, grossWeightKg = "" } = shipmentDetails ?? {};
  // One allocation is enough for this branch to govern the whole order: a line without a part for
  // this stop is then left out.
  if (goodsAllocations.length > 0) {
    const unloaded = goodsAllocations.filter(({ waypoint }) => waypoint?.waypointId === waypointId);
    return lines.flatMap((line) => {
      const parts = unloaded.filter(({ lineId }) => lineId === line.lineId);
      // Several allocations of one line to the same stop add up.
      const partMilli = parts.reduce((sum, { quantityMilli }) => sum + quantityMilli, 0n);
      return partMilli > 0n ? goodsLine(line, partMilli) : [];
    });
  }
  if (lines.length > 0 || !cargoDescription.trim()) return lines.map((line) => goodsLine(line));
  return [
    create(ConsignmentGoodsLineSchema, {
      description: cargoDescription.trim(),
      quantityMilli: BigInt(packageCount) * 1000n,
      unitCode: "C62",
      packingMethod: "Packstücke",
      packageCount,
      grossWeightGrams: BigInt(Math.round(Number(grossWeightKg) * 1000) || 0),
    }),
  ];
}

/** What the order says about a carriage, as its note begins. */
export function noteContents(
  { store, accounts, clock }: Backend,
  order: Order,
  organizationId: string,
  { from, to }: Carriage,
): ConsignmentContents {
  const places = orderPlaces(order);
  const profile = store.businessProfiles.get(organizationId)?.profile;
  const registered = profile?.registeredAddress;
  const company = accounts.organization.find(({ id }) => id === organizationId);
  const customer = accounts.organization.find(({ id }) => id === order.organizationId);
  // An empty place name falls through to the contact. If both are missing, the sender is later
  // named after the customer, while the consignee stays without a name.
  const partyAt = (index: number) => {
    const details = order.waypointDetails.find(({ waypointIndex }) => waypointIndex === index);
    return { legalName: details?.placeName || details?.contact?.name, ...splitCountry(places[index]?.address ?? "") };
  };
  const [sender, consignee] = [partyAt(from), partyAt(to)];
  // The Swedish locale writes dates as YYYY-MM-DD. The time zone matters around midnight: at 00:30
  // in Berlin, UTC is still on the day before.
  const today = clock.now().toLocaleDateString("sv", { timeZone: "Europe/Berlin" });
  const vehicle = store.fleetVehicles.get(order.assignment?.fleetVehicleId ?? "");
  return create(ConsignmentContentsSchema, {
    profile: consignmentRouteKind(sender.countryCode, consignee.countryCode),
    locale: "de",
    issuePlace: registered?.city,
    issueDate: today,
    takeoverDate: order.scheduledTime
      ? new Date(order.scheduledTime).toLocaleDateString("sv", { timeZone: "Europe/Berlin" })
      : today,
    sender: { ...sender, legalName: sender.legalName || String(customer?.name ?? "") },
    carrier: {
      legalName: profile?.legalName || String(company?.name ?? ""),
      address: registered && `${registered.line1}, ${registered.postalCode} ${registered.city}`,
      countryCode: registered?.countryCode || "DE",
    },
    consignee,
    takeover: { address: sender.address, countryCode: sender.countryCode },
    delivery: { address: consignee.address, countryCode: consignee.countryCode },
    pickupWaypointId: order.routeWaypoints[from]?.waypointId,
    deliveryWaypointId: order.routeWaypoints[to]?.waypointId,
    goods: goodsFor(order, order.routeWaypoints[to]?.waypointId),
    transportCharges: "Nach Vereinbarung",
    instructions: order.shipmentDetails?.handlingInstructions,
    vehicleRegistration: vehicle?.licensePlate,
  });
}
