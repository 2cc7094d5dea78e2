/*
 * Draws the goods of an order as one row per item, then the list entry while it is open, the fit
 * hint and an error. Rows change nothing themselves: their callbacks are bound to their item here
 * and lead to the editor, whose new items come back with the next render.
 */
import { assumedSizeCm, isShipmentItemFilled, SHIPMENT_IMAGES, shipmentItemImage } from "#app/order-creation";
import { cn } from "#ui/foundation";
import { QuickGoodsEntry } from "./quick-goods-entry";
import { type ShipmentFitHint, ShipmentFitHintLine } from "./shipment-fit-hint-line";
import { ShipmentItemRow } from "./shipment-item-row";
import type { GoodsEditor } from "./use-goods-editor";

export type ShipmentRowsProps = {
  fitHint?: ShipmentFitHint | undefined;
  /** The order cannot go without goods. */
  required?: boolean;
  /** The user wants to go on: what is missing is said at once. */
  isChecked?: boolean;
  /**
   * Undefined and an empty text both leave the alert out.
   */
  error?: string | undefined;
  className?: string;
};

/** What is transported, item by item. */
export function ShipmentRows({
  editor,
  fitHint,
  required = false,
  isChecked = false,
  error,
  className,
}: ShipmentRowsProps & { editor: GoodsEditor }) {
  // The kind label is asked for a copy of the item with an empty description, so typed text cannot
  // get into it. An item that is not filled shows errors only where goods are required. The id as
  // key keeps a row's inputs mounted while its values change.
  return (
    <div className={cn("@container", className)}>
      <div className="flex flex-col gap-4 @min-[34rem]:gap-2">
        {editor.items.map((item) => (
          <ShipmentItemRow
            key={item.id}
            item={item}
            kindLabel={editor.labelOf({ ...item, description: "" })}
            image={SHIPMENT_IMAGES[shipmentItemImage(item, editor.categories)]}
            estimate={assumedSizeCm(item, editor.categories)}
            menu={editor.kinds}
            autoFocus={item.id === editor.addedId}
            showBarcode={editor.businessTools}
            showErrors={required || isShipmentItemFilled(item)}
            isChecked={isChecked}
            onChange={(patch) => editor.change(item.id, patch)}
            onKind={(tile) => editor.changeKind(item, tile)}
            onStep={(delta) => editor.step(item, delta)}
            onRemove={() => editor.remove(item)}
          />
        ))}
        {editor.isTypingList && <QuickGoodsEntry onAdd={editor.append} onClose={() => editor.setTypingList(false)} />}
        <ShipmentFitHintLine hint={fitHint} />
        {error && (
          <p role="alert" className="text-destructive text-sm">
            {error}
          </p>
        )}
      </div>
    </div>
  );
}
