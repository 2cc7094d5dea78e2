/*
 * Builds a round marker element that holds either its label or a white arrow turned to the
 * heading.
 */
import type { CircleMarkerContent } from "./marker-content";
import { box, px } from "./marker-elements";

const ARROW = "polygon(50% 6%, 88% 84%, 50% 62%, 12% 84%)";

/** A numbered circle, or an arrow in a circle for something that moves. */
export function createCircleMarkerElement({
  label,
  bgColor,
  size = 24,
  borderColor = "#ffffff",
  fontSize = "12px",
  headingDegrees = Number.NaN,
}: CircleMarkerContent): HTMLElement {
  // The border counts towards the size: 24 leaves 20px inside, of which the arrow takes 70%, or
  // 14px.
  const circle = box({
    display: "flex",
    alignItems: "center",
    justifyContent: "center",
    boxSizing: "border-box",
    width: px(size),
    height: px(size),
    borderRadius: "50%",
    border: `2px solid ${borderColor}`,
    backgroundColor: bgColor,
    color: "#ffffff",
    fontSize,
    fontWeight: "bold",
    lineHeight: "1",
    cursor: "pointer",
  });
  // A label wins over a heading, so the arrow needs an empty label and a finite heading. With
  // neither, the circle stays empty; heading 0 points the arrow up.
  if (label === "" && Number.isFinite(headingDegrees)) {
    circle.append(
      box({
        width: "70%",
        height: "70%",
        backgroundColor: "#ffffff",
        clipPath: ARROW,
        transform: `rotate(${headingDegrees}deg)`,
      }),
    );
  } else {
    circle.textContent = label;
  }
  return circle;
}
