import { box, partOf, px } from "./marker-elements";

export type VehicleMarkerSpec = {
  /** As the catalogue of vehicle types names it; unknown classes look like a van. */
  vehicleClass: string;
  size?: number;
  headingDegrees?: number;
  /** False while nobody knows whether the position still holds. */
  live?: boolean;
};

const DEFAULT_SIZE = 40;
const STALE_OPACITY = "0.55";

const BODY = "#192338";
const GLASS = "#d9e6f2";
const CARGO = "#ffffff";

type Shape = [x: number, y: number, width: number, height: number, radius: number, color: string];

/** Seen from above, driving up, on a grid of 48 by 48. */
const GLYPHS: Record<string, Shape[]> = {
  pkw: [
    [16, 10, 16, 28, 6, BODY],
    [19, 17, 10, 5, 2, GLASS],
    [19, 31, 10, 3, 1.5, GLASS],
  ],
  transporter: [
    [15, 7, 18, 34, 4, BODY],
    [18, 11, 12, 5, 2, GLASS],
    [18, 19, 12, 19, 2, CARGO],
  ],
  lkw: [
    [15, 3, 18, 10, 3, BODY],
    [18, 5, 12, 4, 1.5, GLASS],
    [13, 14, 22, 31, 2, BODY],
    [15, 16, 18, 27, 1, CARGO],
  ],
  special: [
    [15, 4, 18, 10, 3, BODY],
    [18, 6, 12, 4, 1.5, GLASS],
    [13, 15, 22, 29, 1, BODY],
  ],
};

/** A vehicle that points to where it drives. For maps that show what drives, not who. @public */
export function createVehicleMarkerElement(spec: VehicleMarkerSpec): HTMLElement {
  const { vehicleClass, size = DEFAULT_SIZE } = spec;
  const root = box({ width: px(size), height: px(size), transform: "translateY(50%)" }, "vehicle-root");
  const rotor = box({ width: "100%", height: "100%" }, "vehicle-rotor");
  if (!window.matchMedia("(prefers-reduced-motion: reduce)").matches) {
    rotor.style.transition = "transform 300ms, opacity 200ms";
  }
  rotor.append(drawGlyph(GLYPHS[vehicleClass] ?? GLYPHS.transporter ?? []));
  root.append(rotor);
  updateVehicleMarkerElement(root, spec);
  return root;
}

export function updateVehicleMarkerElement(
  root: HTMLElement,
  { headingDegrees = Number.NaN, live = true }: VehicleMarkerSpec,
): void {
  const rotor = partOf(root, "vehicle-rotor");
  if (!rotor) return;
  rotor.style.opacity = live ? "1" : STALE_OPACITY;
  if (!Number.isFinite(headingDegrees)) return;
  const angle = turnTo(headingDegrees, Number(rotor.dataset.cumulativeAngle ?? headingDegrees));
  rotor.dataset.cumulativeAngle = String(angle);
  rotor.style.transform = `rotate(${angle}deg)`;
}

/** The angle of a heading that is reached by the shorter turn: from 350° on to 370°, not back to 10°. */
export function turnTo(headingDegrees: number, angle: number): number {
  const turn = (((headingDegrees - angle) % 360) + 540) % 360;
  return angle + turn - 180;
}

function drawGlyph(shapes: readonly Shape[]): SVGElement {
  const create = (name: string, attributes: Record<string, string | number>) => {
    const element = document.createElementNS("http://www.w3.org/2000/svg", name);
    for (const [attribute, value] of Object.entries(attributes)) element.setAttribute(attribute, String(value));
    return element;
  };
  const group = create("g", { transform: "translate(24 24) scale(1.12) translate(-24 -24)" });
  group.append(...shapes.map(([x, y, width, height, rx, fill]) => create("rect", { x, y, width, height, rx, fill })));
  const drawing = create("svg", { viewBox: "0 0 48 48", width: "100%", height: "100%" });
  drawing.append(group);
  return drawing;
}
