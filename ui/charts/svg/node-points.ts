/*
 * Tells which focus points a scene node stands for, and which points of a focus layer a focus
 * selects. A list of points is indexed once by key and by mark, and nodes are then looked up in
 * that index from the most exact evidence to the vaguest. Records are matched by samePoint rather
 * than by identity, so a focus kept from an earlier layout can still find its points.
 */
import { interactionPoints } from "../scene/points";
import type { ChartFocus, FocusLayer, FocusPoint, SceneNode } from "../scene/scene";
import { sameValue } from "../scene/value-text";

/** The points of a list by what nodes can know of them. */
export type PointIndex = {
  points: readonly FocusPoint[];
  keys: ReadonlyMap<string, readonly FocusPoint[]>;
  marks: ReadonlyMap<string, readonly FocusPoint[]>;
};

export function indexPoints(points: readonly FocusPoint[]): PointIndex {
  const keys = new Map<string, FocusPoint[]>();
  const marks = new Map<string, FocusPoint[]>();
  for (const point of points) {
    for (const [map, name] of [[keys, point.key] as const, [marks, point.markId] as const]) {
      const known = map.get(name);
      if (known) known.push(point);
      else map.set(name, [point]);
    }
  }
  return { points, keys, marks };
}

/** Whether two records tell of the same datum, also when one was moved or laid out again. */
export function samePoint(one: FocusPoint, other: FocusPoint): boolean {
  return one === other || (one.key === other.key && one.markId === other.markId && one.datumIndex === other.datumIndex);
}

/** The points that a node stands for: told by the node, else read from its key. */
export function nodePoints(
  node: SceneNode,
  points: readonly FocusPoint[],
  index: PointIndex,
  fallback: readonly FocusPoint[],
): readonly FocusPoint[] {
  // The candidate index counts within the list passed in, not within the indexed one. An index
  // past its end falls through to the other ways.
  if (node.kind === "group" && node.focusCandidateIndex !== undefined && node.focusCandidateIndex >= 0) {
    const point = points[node.focusCandidateIndex];
    if (point) return [point];
  }
  // Each owner yields at most one point, and it is the indexed record, not the owner's own.
  const matching = (owners: readonly FocusPoint[]) =>
    owners.flatMap((owner) => (index.keys.get(owner.key) ?? []).filter((point) => samePoint(point, owner)).slice(0, 1));
  // The index may cover more than the points allowed here. The filter compares by object identity,
  // so both lists must share their records.
  const within = (found: readonly FocusPoint[]) =>
    points === index.points ? found : found.filter((point) => points.includes(point));

  const interaction = "interaction" in node ? interactionPoints(node.interaction) : [];
  // The first source that yields anything wins; the sources are not merged.
  for (const owners of [node.pointOwner ? [node.pointOwner] : [], node.pointOwners ?? [], interaction]) {
    const found = within(matching(owners));
    if (found.length > 0) return found;
  }
  // Shortens the key from the right: "bar:a:2", then "bar:a", then "bar". Without a colon left the
  // key becomes empty and the loop ends.
  for (let key = node.key; key; key = key.slice(0, Math.max(0, key.lastIndexOf(":")))) {
    const found = within(index.keys.get(key) ?? []);
    if (found.length > 0) return found;
  }
  const ofMark = within(index.marks.get(node.key) ?? []);
  return ofMark.length > 0 ? ofMark : fallback;
}

/** The points of a focus layer that the focus selects. */
export function activePoints({ match, points }: FocusLayer, focus: ChartFocus | null): FocusPoint[] {
  if (!focus) return [];
  const { primary, group } = focus;
  // The x, y and series matches compare values, so they can select points of other marks or data
  // than the primary one.
  const matches: Record<FocusLayer["match"], (point: FocusPoint) => boolean> = {
    primary: (point) => samePoint(point, primary),
    group: (point) => group.some((focused) => samePoint(point, focused)),
    x: (point) => sameValue(point.xValue, primary.xValue),
    y: (point) => sameValue(point.yValue, primary.yValue),
    series: (point) => sameValue(point.group, primary.group),
    all: () => true,
  };
  return points.filter(matches[match]);
}
