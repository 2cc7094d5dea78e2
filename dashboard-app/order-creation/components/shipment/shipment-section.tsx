/*
 * Joins the goods editor with its two views. The display props are taken out by name and the rest
 * feeds useGoodsEditor. Rows and add menu must share this one editor, because a second call would
 * keep its own focused row and list state.
 */
import { cn } from "#ui/foundation";
import { AddGoodsMenu } from "./add-goods-menu";
import { ShipmentRows, type ShipmentRowsProps } from "./shipment-rows";
import { type GoodsEditorInput, useGoodsEditor } from "./use-goods-editor";

export type ShipmentSectionProps = GoodsEditorInput & ShipmentRowsProps;

/** The goods of an order, with the button that adds more below them. */
export function ShipmentSection({ fitHint, required, isChecked, error, className, ...goods }: ShipmentSectionProps) {
  const editor = useGoodsEditor(goods);
  return (
    <div className={cn("flex flex-col items-start gap-2", className)}>
      <ShipmentRows
        editor={editor}
        fitHint={fitHint}
        required={required ?? false}
        isChecked={isChecked ?? false}
        error={error}
        className="w-full"
      />
      <AddGoodsMenu editor={editor} />
    </div>
  );
}
