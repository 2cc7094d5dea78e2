/*
 * Sums up an order's goods: key figures, description, single lines and handling instructions. Each
 * part appears only if it has content, and the whole section disappears when nothing is described.
 * Words come from the caller as labels, while numbers are formatted here or by
 * goodsLinePresentation for the given locale.
 */
import { type GoodsHandling, goodsLinePresentation, type SizePresetKey } from "#app/order-creation";
import type { ShipmentDetails } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts, plainNumber } from "#sdk/locale";
import { cn } from "#ui/foundation";

/**
 * The caller supplies finished words, so nothing here looks up translations. The preset and item
 * labels are functions because their wording depends on the line.
 */
export type ShipmentSummaryLabels = {
  heading: string;
  reference: string;
  packages: string;
  weight: string;
  volume: string;
  preset: (preset: SizePresetKey) => string;
  item: (number: number) => string;
  weightEach: string;
  fragile: string;
  upright: string;
  noStacking: string;
};

/** The words for how goods want to be handled, by the caller's labels. */
export const SHIPMENT_HANDLING_LABEL_KEYS = {
  fragile: "fragile",
  keepUpright: "upright",
  noStacking: "noStacking",
} as const satisfies Record<GoodsHandling, keyof ShipmentSummaryLabels>;

type ShipmentSummaryProps = {
  shipment: ShipmentDetails | undefined;
  labels: ShipmentSummaryLabels;
  locale: string;
  className?: string;
};

/** Whether there is anything to say about the goods. */
export const isShipmentDescribed = (shipment: ShipmentDetails | undefined): shipment is ShipmentDetails =>
  shipment !== undefined &&
  (shipment.packageCount > 0 ||
    shipment.lines.length > 0 ||
    [
      shipment.referenceNumber,
      shipment.grossWeightKg,
      shipment.volumeM3,
      shipment.cargoDescription,
      shipment.handlingInstructions,
    ].some((text) => text.trim()));

/** A measure that is kept as text, as short as people write it. */
function measure(kept: string, locale: string): string {
  const number = plainNumber(kept, false);
  // Text that can't be read as a number is shown as it was written, apart from outer spaces, so no
  // information is lost.
  if (number === undefined) return kept.trim();
  // Rounds to at most two decimals and adds no zeros: in English, "12.3456" becomes 12.35 and
  // "12.50" becomes 12.5.
  return new Intl.NumberFormat(locale, { maximumFractionDigits: 2 }).format(Number(number));
}

/** What is being shipped. */
export function ShipmentSummary({ shipment, labels, locale, className }: ShipmentSummaryProps) {
  // Also narrows the type, so the code below can use the shipment without checks. Fields that hold
  // only spaces don't count as a description.
  if (!isShipmentDescribed(shipment)) return null;
  // Missing values become empty strings, which the filter removes together with their labels. A
  // package count of 0 means that none was given, so it is not shown as "0".
  const facts = [
    [labels.reference, shipment.referenceNumber.trim()],
    [labels.packages, shipment.packageCount > 0 ? String(shipment.packageCount) : ""],
    [labels.weight, measure(shipment.grossWeightKg, locale)],
    [labels.volume, measure(shipment.volumeM3, locale)],
  ].filter(([, value]) => value);
  const { lines } = shipment;
  // Trimmed before the comparison below, which needs an exact match: for the lines "Chair" and
  // "Table", the description "Chair, Table" is dropped, but "Table, Chair" is kept.
  const described = shipment.cargoDescription.trim();
  // Some descriptions only list the lines once more.
  const cargo = described === lines.map(({ description }) => description).join(", ") ? "" : described;
  const instructions = shipment.handlingInstructions.trim();
  return (
    <section aria-label={labels.heading} className={cn("flex flex-col gap-3 border-t pt-4", className)}>
      <h4 className="font-semibold text-sm">{labels.heading}</h4>
      {facts.length > 0 && (
        <dl className="grid grid-cols-2 gap-x-4 gap-y-2">
          {facts.map(([label, value]) => (
            <div key={label} className="min-w-0">
              <dt className="text-trovela-grey text-xs">{label}</dt>
              <dd className="break-words text-sm">{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {cargo && <p className="text-sm">{cargo}</p>}
      {lines.length > 0 && (
        <ul className="flex flex-col gap-2">
          {lines.map((line, index) => {
            // Gets the index and the number of lines besides the line itself, because a line's
            // presentation can depend on its place among the others.
            const goods = goodsLinePresentation(line, {
              index,
              lineCount: lines.length,
              locale,
              presetLabel: labels.preset,
              // The number can be undefined, and the label then counts the item as 1.
              itemLabel: (number) => labels.item(number ?? 1),
            });
            // The order here is the order on screen. Absent facts are filtered out before joining,
            // and each handling flag finds its word through SHIPMENT_HANDLING_LABEL_KEYS.
            const details = [
              goods.category,
              goods.preset,
              goods.dimensions,
              goods.unitWeightKg && `${labels.weightEach}: ${goods.unitWeightKg} kg`,
              ...goods.handling.map((flag) => labels[SHIPMENT_HANDLING_LABEL_KEYS[flag]]),
            ].filter(Boolean);
            // A line without an id uses its index as the key. Its quantity stands before the
            // title, as in "3 × Chair", and without one the title stands alone.
            return (
              <li key={line.lineId || index} className="text-sm">
                <span className="font-medium">
                  {[goods.quantity && `${goods.quantity} ×`, goods.title].filter(Boolean).join(" ")}
                </span>
                {details.length > 0 && <span className="block text-trovela-grey">{joinFacts(details)}</span>}
              </li>
            );
          })}
        </ul>
      )}
      {instructions && <p className="whitespace-pre-line text-sm">{instructions}</p>}
    </section>
  );
}
