import { ListPlus, Plus } from "lucide-react";
import { useState } from "react";
import {
  addShipmentTile,
  assumedSizeCm,
  changeShipmentItemKind,
  defaultGoodsProfile,
  type FleetItemCatalog,
  filledShipmentItems,
  type GoodsCategory,
  type GoodsProfile,
  isBlankCustomItem,
  isShipmentItemFilled,
  MAX_SHIPMENT_ITEMS,
  newShipmentItemId,
  SHIPMENT_IMAGES,
  type ShipmentItem,
  type ShipmentTile,
  shipmentItemImage,
  shipmentItemLabel,
  useShipmentLabels,
} from "#app/order-creation";
import { useLocale, useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuGroupLabel,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from "#ui/overlays";
import { toast } from "#ui/toast";
import { QuickGoodsEntry } from "./quick-goods-entry";
import { type ShipmentFitHint, ShipmentFitHintLine } from "./shipment-fit-hint-line";
import { ShipmentItemRow } from "./shipment-item-row";
import { ShipmentKindMenu } from "./shipment-kind-menu";
import { useShipmentKinds } from "./use-shipment-kinds";

const NO_PROFILES: readonly GoodsProfile[] = [];
const addButton = cn(buttonVariants({ variant: "ghost" }), "h-9 gap-1.5 px-2 text-sm");

export type ShipmentSectionProps = {
  /** The kinds of goods that the platform offers. */
  categories: readonly GoodsCategory[];
  fleetCatalog?: FleetItemCatalog | undefined;
  goodsProfile: GoodsProfile;
  onGoodsProfileChange: (profile: GoodsProfile) => void;
  fitHint?: ShipmentFitHint | undefined;
  /** The order cannot go without goods. */
  required?: boolean;
  error?: string | undefined;
  /** Offers to type goods as a list and to take them from earlier orders. */
  businessTools?: boolean;
  recentGoodsProfiles?: readonly GoodsProfile[];
  className?: string;
};

/** What is transported, item by item. */
export function ShipmentSection({
  categories,
  fleetCatalog,
  goodsProfile,
  onGoodsProfileChange,
  fitHint,
  required = false,
  error,
  businessTools = false,
  recentGoodsProfiles = NO_PROFILES,
  className,
}: ShipmentSectionProps) {
  const t = useTranslations("transportChoice.shipment");
  const tOrder = useTranslations("routeOrder");
  const locale = useLocale();
  const labels = useShipmentLabels();
  const menu = useShipmentKinds(categories, fleetCatalog);
  const [addedId, setAddedId] = useState<string>();
  const [isTypingList, setTypingList] = useState(false);
  const { items } = goodsProfile;

  const labelOf = (item: ShipmentItem) => shipmentItemLabel(item, categories, locale, labels, fleetCatalog);
  const change = (id: string, patch: Partial<ShipmentItem>) =>
    onGoodsProfileChange({ items: items.map((item) => (item.id === id ? { ...item, ...patch } : item)) });

  function remove(removed: ShipmentItem): void {
    const others = items.filter((item) => item !== removed);
    onGoodsProfileChange(others.length > 0 ? { items: others } : defaultGoodsProfile());
    if (!isShipmentItemFilled(removed)) return;
    toast(t("itemRemoved", { item: labelOf(removed) }), {
      actionProps: { children: tOrder("undo"), onClick: () => onGoodsProfileChange(goodsProfile) },
    });
  }

  function step(item: ShipmentItem, delta: -1 | 1): void {
    const quantity = (Math.trunc(Number(item.quantity)) || 0) + delta;
    if (quantity >= 1) change(item.id, { quantity: String(quantity) });
    else remove(item);
  }

  function add(tile: ShipmentTile): void {
    // The row that everybody begins with becomes the first item.
    const blank = items.length === 1 ? items.find((item) => isBlankCustomItem(item)) : undefined;
    if (blank && tile.kind !== "custom") {
      onGoodsProfileChange(changeShipmentItemKind(goodsProfile, blank.id, tile.key, fleetCatalog));
      setAddedId(blank.id);
      return;
    }
    const { profile, itemId } = addShipmentTile(goodsProfile, tile.key, fleetCatalog);
    if (!itemId) {
      toast.error(t("errors.limits"));
      return;
    }
    onGoodsProfileChange(profile);
    setAddedId(itemId);
  }

  function append(added: readonly ShipmentItem[]): void {
    const kept = items.filter((item) => !isBlankCustomItem(item));
    const all = [...kept, ...added];
    if (all.length > MAX_SHIPMENT_ITEMS) toast.error(t("errors.limits"));
    onGoodsProfileChange({ items: all.slice(0, MAX_SHIPMENT_ITEMS) });
    setTypingList(false);
  }

  const recentItems = businessTools ? recentGoodsProfiles.flatMap(filledShipmentItems) : [];
  return (
    <div className={cn("@container flex flex-col gap-4 @min-[34rem]:gap-2", className)}>
      {items.map((item) => (
        <ShipmentItemRow
          key={item.id}
          item={item}
          kindLabel={labelOf({ ...item, description: "" })}
          image={SHIPMENT_IMAGES[shipmentItemImage(item, categories)]}
          estimate={assumedSizeCm(item, categories)}
          menu={menu}
          autoFocus={item.id === addedId}
          showBarcode={businessTools}
          showErrors={required || isShipmentItemFilled(item)}
          onChange={(patch) => change(item.id, patch)}
          onKind={(tile) => onGoodsProfileChange(changeShipmentItemKind(goodsProfile, item.id, tile.key, fleetCatalog))}
          onStep={(delta) => step(item, delta)}
          onRemove={() => remove(item)}
        />
      ))}
      {isTypingList && <QuickGoodsEntry onAdd={append} onClose={() => setTypingList(false)} />}
      <div className="-ms-2 flex flex-wrap items-center gap-1">
        <DropdownMenu>
          <DropdownMenuTrigger className={addButton}>
            <Plus aria-hidden="true" />
            {t(filledShipmentItems(goodsProfile).length > 0 ? "addAnotherPiece" : "addPiece")}
          </DropdownMenuTrigger>
          <DropdownMenuContent align="start" className="w-72">
            <ShipmentKindMenu menu={menu} onPick={add} />
          </DropdownMenuContent>
        </DropdownMenu>
        {businessTools && !isTypingList && (
          <button type="button" className={addButton} onClick={() => setTypingList(true)}>
            <ListPlus aria-hidden="true" />
            {t("enterAsList")}
          </button>
        )}
        {recentItems.length > 0 && <RecentItemsMenu items={recentItems} labelOf={labelOf} onAdd={append} />}
      </div>
      <ShipmentFitHintLine hint={fitHint} />
      {error && (
        <p role="alert" className="text-destructive text-sm">
          {error}
        </p>
      )}
    </div>
  );
}

const MAX_RECENT_ITEMS = 8;

type RecentItemsMenuProps = {
  items: readonly ShipmentItem[];
  labelOf: (item: ShipmentItem) => string;
  onAdd: (items: ShipmentItem[]) => void;
};

/** Goods of earlier orders, each once. */
function RecentItemsMenu({ items, labelOf, onAdd }: RecentItemsMenuProps) {
  const t = useTranslations("transportChoice.shipment");
  const tChoice = useTranslations("dashboardPlaceOrder.transportChoice");
  const textOf = (item: ShipmentItem) => `${item.quantity} × ${labelOf(item)}`;
  const choices = [...new Map(items.map((item) => [textOf(item), item]))].slice(0, MAX_RECENT_ITEMS);
  return (
    <DropdownMenu>
      <DropdownMenuTrigger className={addButton}>{t("fromRecentOrders")}</DropdownMenuTrigger>
      <DropdownMenuContent align="start" className="w-72">
        <DropdownMenuGroup>
          <DropdownMenuGroupLabel>{tChoice("recentItemsTitle")}</DropdownMenuGroupLabel>
          {choices.map(([text, item]) => (
            <DropdownMenuItem key={text} onClick={() => onAdd([{ ...item, id: newShipmentItemId() }])}>
              <span className="truncate">{text}</span>
            </DropdownMenuItem>
          ))}
        </DropdownMenuGroup>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
