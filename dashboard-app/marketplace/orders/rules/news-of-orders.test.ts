/*
 * Runs the page reader together with `wholeList` over a fake marketplace of two orders a page, and
 * checks both the resulting list and how many pages it took.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { wholeList } from "#app/runtime";
import { RichOrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { newsOfOrders } from "./news-of-orders";

/** Orders by their names; a "!" stands for a new price. */
const orders = (names: string) =>
  names.split(" ").map((name) => create(RichOrderSchema, { order: { id: name.replace("!", ""), etag: name } }));

// With "c" repriced, page one gives 2 read plus 3 held (d, e, f), short of 6; page two gives 4
// plus 2 and stops. With "e" gone unheard, the sum stays at 6 against a total of 5, so the pages
// are read to their end.
it.each([
  { news: "nothing that concerns it", now: "a b c d e f", held: "a b c d e f", changed: ["x"], pages: 1 },
  { news: "a new order", now: "n a b c d e f", held: "a b c d e f", changed: ["n"], pages: 1 },
  { news: "one that is taken", now: "a b c d f", held: "a b c d e f", changed: ["e"], pages: 1 },
  { news: "a price further down", now: "a b c! d e f", held: "a b c d e f", changed: ["c"], pages: 2 },
  { news: "one that was taken unheard", now: "a b c d f", held: "a b c d e f", changed: [], pages: 3 },
])("reads $pages pages of the marketplace for $news", async ({ now, held, changed, pages }) => {
  const current = orders(now);
  let asked = 0;
  const read = async (offset: number) => {
    asked += 1;
    return { richOrders: current.slice(offset, offset + 2), total: current.length };
  };
  // Being lazy, it reads a page only when the consumer asks for one, which makes `asked` a true
  // count.
  async function* byPage() {
    for (let offset = 0; offset < current.length; offset += 2) yield await read(offset);
  }
  const { richOrders } = await wholeList("richOrders", newsOfOrders(byPage(), orders(held), changed));
  expect(richOrders.map(({ order }) => order?.etag).sort()).toEqual(now.split(" ").sort());
  expect(asked).toBe(pages);
});
