/*
 * Checks what the quick entry parser makes of typed goods: how the text is split, which count,
 * size and weight are read, and which kind the words suggest. A helper flattens the parsed items
 * into short lines, so that a whole reading fits in one table row. Separate tests cover the
 * language and the limit on entries.
 */
import { expect, it } from "vitest";
import { parseQuickGoodsEntry } from "./quick-goods-entry";

/**
 * Unset sides join to a bare "××" and a missing kind or weight leaves a blank, so the rows also
 * pin what must stay unread.
 */
const read = (text: string) =>
  parseQuickGoodsEntry(text).map((item) => {
    const size = [item.lengthCm, item.widthCm, item.heightCm].join("×");
    const kind = item.categoryKey ?? item.sizePreset;
    return [`${item.quantity} ${item.description ?? ""}`, kind, size, item.unitWeightKg].join(" | ");
  });

it.each([
  [
    "2 office chairs, 1 desk 180x80x75 cm 40 kg, 1 pallet",
    "2 office chairs | furniture | ×× | ",
    "1 desk | furniture | 180×80×75 | 40",
    "1 pallet | euro_pallet | 120×80× | ",
  ],
  ["3 Kartons 12,5 kg", "3 Kartons | boxes | ×× | 12,5"],
  ["Sofa und Sessel", "1 Sofa | furniture | ×× | ", "1 Sessel | furniture | ×× | "],
  ["Sandkasten", "1 Sandkasten |  | ×× | "],
  ["Stühle 4 Stk", "4 Stühle | furniture | ×× | "],
  ["100000 Schrauben", "1 100000 Schrauben |  | ×× | "],
  ["10 kg Mehl", "1 Mehl |  | ×× | 10"],
  ["Europalette 120x80x150 cm", "1 Europalette | euro_pallet | 120×80×150 | "],
  ["Palette 100x100", "1 Palette |  | 100×100× | "],
  ["Rohr 3 m\n500 g Tee", "1 Rohr |  | 300×× | ", "1 Tee |  | ×× | 0.5"],
  ["Gefrierschrank; Kleiderschrank", "1 Gefrierschrank | appliances | ×× | ", "1 Kleiderschrank | furniture | ×× | "],
  ["2 x Tisch 1,2 x 0,8 m", "2 Tisch | furniture | 120×80× | "],
  ["Maschine 1\u00a0200 kg", "1 Maschine |  | ×× | 1200"],
  [" , ; "],
])("reads %j", (text, ...items) => {
  expect(read(text)).toEqual(items);
});

it("reads thousands as the language writes them", () => {
  const weights = ["en", "de"].map((locale) => parseQuickGoodsEntry("Maschine 1.200 kg", locale)[0]?.unitWeightKg);
  expect(weights).toEqual(["1.2", "1200"]);
});

// The set counts distinct ids, so a repeated id fails this just as a wrong limit does.
it("takes a hundred entries", () => {
  const items = parseQuickGoodsEntry(Array(150).fill("Sofa").join("\n"));
  expect(new Set(items.map(({ id }) => id)).size).toBe(100);
});
