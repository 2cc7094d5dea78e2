/*
 * Turns a goods profile that the caller owns into the actions of an editable list. Each change
 * builds new items and passes them to onGoodsProfileChange; the hook itself keeps only the row to
 * focus and whether the list entry is open. Apart from undo, actions start from the items of their
 * render, so one event should make one change.
 */
import { useEffect, useRef, useState } from "react";
import {
  addShipmentTile,
  changeShipmentItemKind,
  defaultGoodsProfile,
  type FleetItemCatalog,
  filledShipmentItems,
  type GoodsCategory,
  type GoodsProfile,
  isBlankCustomItem,
  isShipmentItemFilled,
  MAX_SHIPMENT_ITEMS,
  type ShipmentItem,
  type ShipmentTile,
  shipmentItemLabel,
  useShipmentLabels,
} from "#app/order-creation";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { useShipmentKinds } from "./use-shipment-kinds";

const NO_PROFILES: readonly GoodsProfile[] = [];

export type GoodsEditorInput = {
  /** The kinds of goods that the platform offers. */
  categories: readonly GoodsCategory[];
  fleetCatalog?: FleetItemCatalog | undefined;
  goodsProfile: GoodsProfile;
  onGoodsProfileChange: (profile: GoodsProfile) => void;
  /** Offers to type goods as a list and to take them from earlier orders. */
  businessTools?: boolean;
  recentGoodsProfiles?: readonly GoodsProfile[];
};

/** What can be done with the goods of an order that is being entered. */
export function useGoodsEditor({
  categories,
  fleetCatalog,
  goodsProfile,
  onGoodsProfileChange,
  businessTools = false,
  recentGoodsProfiles = NO_PROFILES,
}: GoodsEditorInput) {
  const t = useTranslations("transportChoice.shipment");
  const tOrder = useTranslations("routeOrder");
  const locale = useLocale();
  const labels = useShipmentLabels();
  const kinds = useShipmentKinds(categories, fleetCatalog);
  const [addedId, setAddedId] = useState<string>();
  const [isTypingList, setTypingList] = useState(false);
  const { items } = goodsProfile;
  // Undo can be pressed long after the removal. The ref, renewed after every render, gives it the
  // items of that moment instead of those from when the toast appeared.
  const latest = useRef(items);
  useEffect(() => {
    latest.current = items;
  });

  const labelOf = (item: ShipmentItem) => shipmentItemLabel(item, categories, locale, labels, fleetCatalog);
  const change = (id: string, patch: Partial<ShipmentItem>) =>
    onGoodsProfileChange({ items: items.map((item) => (item.id === id ? { ...item, ...patch } : item)) });

  // The item is found by identity, so it must be the object from items. A copy would give index
  // -1, and toSpliced(-1, 1) takes out the last item. A list that runs empty is replaced by the
  // default profile.
  function remove(removed: ShipmentItem): void {
    const index = items.indexOf(removed);
    const others = items.toSpliced(index, 1);
    const left = others.length > 0 ? { items: others } : defaultGoodsProfile();
    onGoodsProfileChange(left);
    // The pressed button goes away with its row: on to the next one, also where that had been added last.
    setAddedId(undefined);
    // Clearing first and setting a frame later makes the id change even if the same row is meant
    // again. Removing B from A, B, C focuses C, now at index 1; removing C finds nothing at index
    // 2 and falls back to B.
    requestAnimationFrame(() => setAddedId((left.items[index] ?? left.items.at(-1))?.id));
    if (!isShipmentItemFilled(removed)) return;
    const restore = () => {
      // Blank custom rows make way for the restored item. If the list has become shorter than
      // index, toSpliced puts the item at the end.
      const kept = latest.current.filter((item) => !isBlankCustomItem(item));
      onGoodsProfileChange({ items: kept.toSpliced(index, 0, removed) });
    };
    toast(t("itemRemoved", { item: labelOf(removed) }), {
      actionProps: { children: tOrder("undo"), onClick: restore },
    });
  }

  function step(item: ShipmentItem, delta: -1 | 1): void {
    // Fractions are cut and unreadable text counts as 0: "2.7" plus one gives 3, and an empty
    // quantity plus one gives 1. From 1, minus one gives 0, which removes the item.
    const quantity = (Math.trunc(Number(item.quantity)) || 0) + delta;
    if (quantity >= 1) change(item.id, { quantity: String(quantity) });
    else remove(item);
  }

  function add(tile: ShipmentTile): void {
    // The row that everybody begins with becomes the first item.
    const blank = items.length === 1 ? items.find(isBlankCustomItem) : undefined;
    // A custom tile would turn the blank row into what it already is, so it adds a row instead.
    if (blank && tile.kind !== "custom") {
      onGoodsProfileChange(changeShipmentItemKind(goodsProfile, blank.id, tile.key, fleetCatalog));
      setAddedId(blank.id);
      return;
    }
    const { profile, itemId } = addShipmentTile(goodsProfile, tile.key, fleetCatalog);
    // No id means that nothing was added; the returned profile is then left unused.
    if (!itemId) {
      toast.error(t("errors.limits"));
      return;
    }
    onGoodsProfileChange(profile);
    setAddedId(itemId);
  }

  function append(added: readonly ShipmentItem[]): void {
    // Items already there come first, so when the limit is passed it is the end of the added list
    // that is cut. What fits is still taken over, beside the error.
    const all = [...items.filter((item) => !isBlankCustomItem(item)), ...added];
    if (all.length > MAX_SHIPMENT_ITEMS) toast.error(t("errors.limits"));
    onGoodsProfileChange({ items: all.slice(0, MAX_SHIPMENT_ITEMS) });
    setTypingList(false);
  }

  return {
    items,
    categories,
    kinds,
    businessTools,
    recentItems: businessTools ? recentGoodsProfiles.flatMap(filledShipmentItems) : [],
    addedId,
    isTypingList,
    setTypingList,
    labelOf,
    change,
    changeKind: (item: ShipmentItem, tile: ShipmentTile) =>
      onGoodsProfileChange(changeShipmentItemKind(goodsProfile, item.id, tile.key, fleetCatalog)),
    remove,
    step,
    add,
    append,
  };
}

export type GoodsEditor = ReturnType<typeof useGoodsEditor>;
