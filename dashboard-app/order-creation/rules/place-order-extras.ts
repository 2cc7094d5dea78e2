import { ExtraType } from "#sdk/gen/vehicles/v1/vehicles_pb";

/** One chosen extra; name and type come from the catalogue and may still be missing. */
export type SelectedPlaceOrderExtra = {
  extraId: string;
  slug: string;
  name: string;
  type: ExtraType;
  optionIds: string[];
  optionNames: string[];
  quantity?: number;
};

export type PlaceOrderExtras = {
  selected: Record<string, SelectedPlaceOrderExtra>;
  tipAmount: number;
  notes: string;
};

export function emptyPlaceOrderExtras(): PlaceOrderExtras {
  return { selected: {}, tipAmount: 0, notes: "" };
}

/** Extras that another screen or an earlier order names by their ids. */
export function extrasSelectionFromList(
  extras: readonly { extraId: string; optionIds: readonly string[]; quantity?: number }[],
): PlaceOrderExtras {
  const selected = extras.map(
    ({ extraId, optionIds, quantity }): SelectedPlaceOrderExtra => ({
      extraId,
      slug: "",
      name: "",
      type: ExtraType.UNSPECIFIED,
      optionIds: [...optionIds],
      optionNames: [],
      ...(quantity && { quantity }),
    }),
  );
  return { ...emptyPlaceOrderExtras(), selected: Object.fromEntries(selected.map((extra) => [extra.extraId, extra])) };
}

/** A copy that shares nothing with the original. Stored extras may lack their lists. */
export function clonePlaceOrderExtras({ selected, tipAmount, notes }: PlaceOrderExtras): PlaceOrderExtras {
  const copies = Object.entries(selected ?? {}).map(([id, extra]) => [
    id,
    { ...extra, optionIds: [...(extra.optionIds ?? [])], optionNames: [...(extra.optionNames ?? [])] },
  ]);
  return { selected: Object.fromEntries(copies), tipAmount, notes };
}
