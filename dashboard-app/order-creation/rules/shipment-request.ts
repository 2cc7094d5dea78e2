/*
 * Builds the protobuf message that tells an order about its goods. Loose input from forms is
 * normalised field by field, lines that say nothing are dropped, and the result is undefined when
 * no text, package count or line remains. Edited orders take the same path, with totals worked out
 * from the items first, but they get an empty message instead of undefined.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import {
  type ShipmentDetails as ShipmentDetailsMessage,
  ShipmentDetailsSchema,
  type ShipmentLineSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { copyShipmentLines, type GoodsLine, type ShipmentDetails, shipmentTotals } from "./goods-lines";
import { requestCount, requestText } from "./request-texts";
import type { ShipmentItem } from "./shipment-items";

/** Goods details as forms and intake drafts have them; any part may be missing. */
export type ShipmentDetailsInput = Partial<Omit<ShipmentDetails, "packageCount" | "lines">> & {
  packageCount?: number | string;
  lines?: readonly Partial<GoodsLine>[];
};

/** What an order says about its goods, or nothing when nobody said anything. */
export function toShipmentGoodsLines(
  input: ShipmentDetailsInput | null | undefined,
): ShipmentDetailsMessage | undefined {
  if (!input) return undefined;
  const texts = {
    referenceNumber: requestText(input.referenceNumber),
    cargoDescription: requestText(input.cargoDescription),
    grossWeightKg: requestText(input.grossWeightKg),
    volumeM3: requestText(input.volumeM3),
    handlingInstructions: requestText(input.handlingInstructions),
  };
  const { packageCount: packages } = input;
  // Number.parseInt reads leading digits, so "12 boxes" counts as 12. Text without any gives NaN,
  // and a missing count stays undefined; requestCount receives both as they are.
  const packageCount = requestCount(typeof packages === "string" ? Number.parseInt(packages, 10) : packages);
  // Lines are normalised before they are filtered, so saysAnything judges the values that would be
  // sent.
  const lines = (input.lines ?? []).map(toRequestLine).filter(saysAnything);
  if (!Object.values(texts).some(Boolean) && packageCount === 0 && lines.length === 0) return undefined;
  return create(ShipmentDetailsSchema, { ...texts, packageCount, lines });
}

type RequestLine = MessageInitShape<typeof ShipmentLineSchema>;

/**
 * Fills the gaps of a partial line. The zero defaults matter because BigInt(undefined) throws;
 * BigInt also throws on a fraction, so milli quantities and gram weights given as numbers must be
 * whole. A category without a key is left out together with its names.
 */
function toRequestLine(line: Partial<GoodsLine>): RequestLine {
  const { category, dimensions } = line;
  const categoryKey = requestText(category?.key);
  return {
    lineId: requestText(line.lineId),
    description: requestText(line.description),
    quantity: requestText(line.quantity),
    unit: requestText(line.unit),
    marksOrBarcode: requestText(line.marksOrBarcode),
    grossWeightKg: requestText(line.grossWeightKg),
    quantityMilli: BigInt(line.quantityMilli ?? 0),
    unitCode: requestText(line.unitCode),
    sizePreset: line.sizePreset,
    unitWeightGrams: BigInt(line.unitWeightGrams ?? 0),
    dimensions: dimensions && {
      lengthMm: dimensions.lengthMm ?? 0,
      widthMm: dimensions.widthMm ?? 0,
      heightMm: dimensions.heightMm ?? 0,
    },
    sourceLineId: requestText(line.sourceLineId),
    sku: requestText(line.sku),
    identifiers: line.identifiers?.map(({ kind, value }) => ({ kind, value })),
    stackingPolicy: line.stackingPolicy,
    orientationPolicy: line.orientationPolicy,
    fragile: line.fragile,
    category: categoryKey
      ? { key: categoryKey, nameDe: requestText(category?.nameDe), nameEn: requestText(category?.nameEn) }
      : undefined,
  };
}

/** A line with nothing but an id or a handling mark is none. */
function saysAnything(line: RequestLine): boolean {
  const { description, quantity, unit, marksOrBarcode, grossWeightKg, sourceLineId, sku } = line;
  // A text counts as soon as it is not empty, even "0", whereas the two amounts must be above
  // zero. Dimensions count by being present, even if all three are 0. Unit code, size preset and
  // stacking or orientation policy do not keep a line by themselves.
  return Boolean(
    [description, quantity, unit, marksOrBarcode, grossWeightKg, sourceLineId, sku].some(Boolean) ||
      (line.quantityMilli ?? 0n) > 0n ||
      (line.unitWeightGrams ?? 0n) > 0n ||
      line.dimensions ||
      line.identifiers?.length ||
      line.category,
  );
}

/** The details of an order whose goods were edited. The server finds its lines again by their ids. */
export function shipmentDetailsMessage(
  details: Pick<ShipmentDetails, "referenceNumber" | "cargoDescription" | "handlingInstructions">,
  lines: readonly GoodsLine[],
  items: readonly ShipmentItem[],
): ShipmentDetailsMessage {
  const { referenceNumber, cargoDescription, handlingInstructions } = details;
  // The items are spread into a new array because a GoodsProfile holds a mutable one and this list
  // is readonly.
  const goods = shipmentTotals({ items: [...items] }, copyShipmentLines(lines));
  // The totals are spread last, so they win over a text of the same name from the details.
  const message = toShipmentGoodsLines({ referenceNumber, cargoDescription, handlingInstructions, ...goods });
  // When all goods and texts are gone, callers still get a message, just an empty one.
  return message ?? create(ShipmentDetailsSchema);
}
