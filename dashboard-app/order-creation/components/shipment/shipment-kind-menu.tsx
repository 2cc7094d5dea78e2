/*
 * Renders the entries of a dropdown in which one kind of goods is picked, in up to two groups with
 * a line between them. The wording comes from the functions in the menu object, so the component
 * needs neither language nor catalog. A click hands the whole tile to onPick, and the caller
 * decides what that changes.
 */
import { Check } from "lucide-react";
import { SHIPMENT_IMAGES, type ShipmentTile, shipmentTileImage } from "#app/order-creation";
import { DropdownMenuItem, DropdownMenuSeparator } from "#ui/overlays";

export type ShipmentKindChoices = {
  tiles: readonly ShipmentTile[];
  label: (tile: ShipmentTile) => string;
  hint: (tile: ShipmentTile) => string | undefined;
};

type ShipmentKindMenuProps = {
  menu: ShipmentKindChoices;
  /** Key of the tile that the item is of. */
  current?: string;
  onPick: (tile: ShipmentTile) => void;
};

/**
 * Any kind not named here falls into the first group, so a further kind of the fleet's own has to
 * be added to this test.
 */
const isOwn = ({ kind }: ShipmentTile) => kind === "fleet_item" || kind === "custom";

/** The kinds of goods to choose from: what everybody transports, then what the fleet has named itself. */
export function ShipmentKindMenu({ menu, current, onPick }: ShipmentKindMenuProps) {
  // Empty groups go before anything is drawn. With only own tiles, their group gets index 0 and
  // therefore no line above it, and tiles[0] exists for the key.
  const groups = [menu.tiles.filter((tile) => !isOwn(tile)), menu.tiles.filter(isOwn)].filter(
    ({ length }) => length > 0,
  );
  return groups.map((tiles, index) => (
    <div key={tiles[0]?.key} className="contents">
      {index > 0 && <DropdownMenuSeparator />}
      {tiles.map((tile) => {
        const hint = menu.hint(tile);
        return (
          <DropdownMenuItem key={tile.key} onClick={() => onPick(tile)} className="h-auto gap-3 py-1.5">
            <img src={SHIPMENT_IMAGES[shipmentTileImage(tile)]} alt="" className="size-9 shrink-0 object-contain" />
            <span className="min-w-0 flex-1">
              <span className="block truncate">{menu.label(tile)}</span>
              {hint && <span className="block truncate font-normal text-trovela-grey text-xs">{hint}</span>}
            </span>
            {tile.key === current && <Check aria-hidden="true" className="size-4 shrink-0" />}
          </DropdownMenuItem>
        );
      })}
    </div>
  ));
}
