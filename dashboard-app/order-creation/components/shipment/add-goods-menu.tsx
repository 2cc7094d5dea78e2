/*
 * Offers the ways to add goods in one dropdown and passes each choice to the goods editor, which
 * holds the items. A kind goes to `add`, a typed list only switches the editor to text entry, and
 * a recent item goes to `append` as a copy. That copy gets a new id, so it does not share one with
 * the item it was taken from.
 */
import { ListPlus, Plus } from "lucide-react";
import { isShipmentItemFilled, newShipmentItemId, type ShipmentItem } from "#app/order-creation";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuGroupLabel,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from "#ui/overlays";
import { ShipmentKindMenu } from "./shipment-kind-menu";
import type { GoodsEditor } from "./use-goods-editor";

/**
 * Counted after equal entries have been merged.
 */
const MAX_RECENT_ITEMS = 5;

/** All ways to add goods: by their kind, as a typed list, or like last time. */
export function AddGoodsMenu({ editor }: { editor: GoodsEditor }) {
  const t = useTranslations("transportChoice.shipment");
  const tChoice = useTranslations("dashboardPlaceOrder.transportChoice");
  // This text is the label, the React key and the test for sameness at once: items that differ
  // only in something it leaves out appear as one entry.
  const textOf = (item: ShipmentItem) => `${item.quantity} × ${editor.labelOf(item)}`;
  // A `Map` keeps the place of the first equal key but the value of the last. Texts A, B, A become
  // A, B, and picking A adds the third item.
  const recent = [...new Map(editor.recentItems.map((item) => [textOf(item), item]))].slice(0, MAX_RECENT_ITEMS);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        className={cn(
          buttonVariants({ variant: "ghost" }),
          "h-auto min-h-9 whitespace-normal py-0 gap-1.5 px-1.5 text-start text-sm",
        )}
      >
        <Plus aria-hidden="true" />
        {t(editor.items.some(isShipmentItemFilled) ? "addAnotherPiece" : "addPiece")}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="w-72">
        <ShipmentKindMenu menu={editor.kinds} onPick={editor.add} />
        {editor.businessTools && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem onClick={() => editor.setTypingList(true)}>
              <ListPlus aria-hidden="true" />
              {t("enterAsList")}
            </DropdownMenuItem>
          </>
        )}
        {recent.length > 0 && (
          <DropdownMenuGroup>
            <DropdownMenuSeparator />
            <DropdownMenuGroupLabel>{tChoice("recentItemsTitle")}</DropdownMenuGroupLabel>
            {recent.map(([text, item]) => (
              <DropdownMenuItem key={text} onClick={() => editor.append([{ ...item, id: newShipmentItemId() }])}>
                <span className="truncate">{text}</span>
              </DropdownMenuItem>
            ))}
          </DropdownMenuGroup>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
