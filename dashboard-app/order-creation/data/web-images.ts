import type { ShipmentImageKey } from "../rules/item-catalog";
import bulkyItem from "./images/bulky-item.webp";
import custom from "./images/custom.webp";
import documentsKeys from "./images/documents-keys.webp";
import euroPallet from "./images/euro-pallet.webp";
import smallItem from "./images/small-item.webp";
import wardrobe from "./images/wardrobe.webp";
import washingMachine from "./images/washing-machine.webp";

/** Addresses of the pictures that stand for goods. */
export const SHIPMENT_IMAGES: Readonly<Record<ShipmentImageKey, string>> = Object.freeze({
  envelope: documentsKeys,
  parcel: smallItem,
  armchair: bulkyItem,
  appliance: washingMachine,
  wardrobe,
  euro_pallet: euroPallet,
  custom,
});
