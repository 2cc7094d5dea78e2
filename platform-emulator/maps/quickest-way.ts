export type Step = { to: number; cost: number };

type Net = {
  stepsFrom: (corner: number) => readonly Step[];
  /** What the rest of the way costs at least, so that the search goes straight there. */
  restFrom: (corner: number) => number;
};

/** The corners of the cheapest way from one to another. Nothing when none leads there. */
export function quickestWay(start: number, end: number, { stepsFrom, restFrom }: Net): number[] | undefined {
  const costs = new Map([[start, 0]]);
  const cameFrom = new Map<number, number>();
  const done = new Set<number>();
  const open = createQueue();
  open.add(start, restFrom(start));
  for (let corner = open.takeFirst(); corner !== undefined; corner = open.takeFirst()) {
    if (corner === end) {
      const way = [end];
      for (let last = cameFrom.get(end); last !== undefined; last = cameFrom.get(last)) way.push(last);
      return way.reverse();
    }
    if (done.has(corner)) continue;
    done.add(corner);
    const soFar = costs.get(corner) ?? 0;
    for (const { to, cost } of stepsFrom(corner)) {
      const total = soFar + cost;
      if (total >= (costs.get(to) ?? Number.POSITIVE_INFINITY)) continue;
      costs.set(to, total);
      cameFrom.set(to, corner);
      open.add(to, total + restFrom(to));
    }
  }
  return undefined;
}

/** Numbers in the order of their weights: each stands before the two at twice its place. */
function createQueue() {
  const heap: [weight: number, item: number][] = [];
  const weightAt = (place: number) => heap[place]?.[0] ?? Number.POSITIVE_INFINITY;
  const swap = (one: number, other: number) => {
    const [first, second] = [heap[one], heap[other]];
    if (first && second) [heap[one], heap[other]] = [second, first];
  };
  return {
    add(item: number, weight: number): void {
      let place = heap.push([weight, item]) - 1;
      for (let above = (place - 1) >> 1; place > 0 && weightAt(above) > weight; above = (place - 1) >> 1) {
        swap(place, above);
        place = above;
      }
    },
    takeFirst(): number | undefined {
      const first = heap[0];
      const last = heap.pop();
      if (!first || !last || heap.length === 0) return first?.[1];
      heap[0] = last;
      for (let place = 0; ; ) {
        const left = 2 * place + 1;
        const below = weightAt(left + 1) < weightAt(left) ? left + 1 : left;
        if (weightAt(below) >= weightAt(place)) return first[1];
        swap(place, below);
        place = below;
      }
    },
  };
}
