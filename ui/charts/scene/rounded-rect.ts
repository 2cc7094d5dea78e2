import type { Box, CornerRadii } from "./scene";
import { numberText } from "./value-text";

/** The same rectangle with a width and height that are not negative. */
export function normalizedBox({ x, y, width, height }: Box): Box {
  return {
    x: width < 0 ? x + width : x,
    y: height < 0 ? y + height : y,
    width: Math.abs(width),
    height: Math.abs(height),
  };
}

/** Radii that fit: where two of them share a side that is too short, all shrink by the same share. */
export function limitedRadii({ width, height }: Box, radii: CornerRadii): CornerRadii {
  const [tl, tr, br, bl] = radii.map((radius) => Math.max(0, radius || 0)) as unknown as CornerRadii;
  const share = Math.min(
    1,
    ...[
      [width, tl + tr],
      [width, bl + br],
      [height, tl + bl],
      [height, tr + br],
    ].map(([side = 0, needed = 0]) => (needed > 0 ? side / needed : 1)),
  );
  return [tl * share, tr * share, br * share, bl * share];
}

/** The outline of a rectangle with a radius for each corner. */
export function roundedRectPath(x: number, y: number, width: number, height: number, radii: CornerRadii): string {
  const box = normalizedBox({ x, y, width, height });
  const [tl, tr, br, bl] = limitedRadii(box, radii);
  const right = box.x + box.width;
  const bottom = box.y + box.height;
  const arc = (radius: number, toX: number, toY: number) =>
    `A${[radius, radius, 0, 0, 1, toX, toY].map(numberText).join(",")}`;
  return [
    `M${numberText(box.x + tl)},${numberText(box.y)}`,
    `H${numberText(right - tr)}`,
    arc(tr, right, box.y + tr),
    `V${numberText(bottom - br)}`,
    arc(br, right - br, bottom),
    `H${numberText(box.x + bl)}`,
    arc(bl, box.x, bottom - bl),
    `V${numberText(box.y + tl)}`,
    arc(tl, box.x + tl, box.y),
    "Z",
  ].join("");
}
