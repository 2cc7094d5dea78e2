/** Cuts a series into stretches without gaps. */
export function segments<Item>(items: readonly (Item | undefined)[]): Item[][] {
  const found: Item[][] = [];
  let open: Item[] | undefined;
  for (const item of items) {
    if (item === undefined) {
      open = undefined;
    } else if (open) {
      open.push(item);
    } else {
      open = [item];
      // Stored as soon as it opens, so later pushes still reach it, and repeated gaps leave no
      // empty stretch.
      found.push(open);
    }
  }
  return found;
}
