/*
 * Builds a driver's marker from DOM elements and later changes it in place.
 * createAvatarMarkerElement puts the fixed parts together under names and leaves what depends on
 * the content to updateAvatarMarkerElement, which finds the parts by those names. The root element
 * is therefore all that a caller has to keep for updates. The photo is created only when there is
 * one to show, and removed when its address becomes empty.
 */
import type { AvatarMarkerContent } from "./marker-content";
import { box, partOf, px } from "./marker-elements";

const DEFAULT_SIZE = 36;
const SELECTED_SCALE = 1.15;

/** A driver: the photo or initials in a ring, the direction of travel, and a badge. */
export function createAvatarMarkerElement(content: AvatarMarkerContent): HTMLElement {
  const root = box({
    position: "relative",
    cursor: "pointer",
    transformOrigin: "bottom center",
    transition: "transform 150ms",
  });
  // Spans the whole marker, so rotating it swings the tip around the marker's center. It takes no
  // pointer events, so it doesn't catch clicks.
  const chevron = box(
    { position: "absolute", inset: "0", pointerEvents: "none", transition: "transform 300ms" },
    "chevron",
  );
  chevron.append(
    box({ position: "absolute", left: "50%", clipPath: "polygon(50% 0%, 100% 100%, 0% 100%)" }, "chevron-tip"),
  );
  const circle = box(
    {
      position: "relative",
      display: "flex",
      alignItems: "center",
      justifyContent: "center",
      boxSizing: "border-box",
      width: "100%",
      height: "100%",
      overflow: "hidden",
      borderRadius: "50%",
      borderWidth: "2.5px",
      borderStyle: "solid",
      backgroundColor: "#EDE9E3",
    },
    "circle",
  );
  circle.append(box({ color: "#1D2A44", fontWeight: "700", lineHeight: "1", userSelect: "none" }, "initials"));
  const badge = box(
    {
      position: "absolute",
      right: "-3px",
      bottom: "-3px",
      display: "none",
      alignItems: "center",
      justifyContent: "center",
      boxSizing: "border-box",
      width: "16px",
      height: "16px",
      borderRadius: "50%",
      border: "1px solid #EDE9E3",
      backgroundColor: "#ffffff",
      boxShadow: "0 1px 2px rgb(0 0 0 / 0.2)",
    },
    "badge",
  );
  const badgeImage = createImage("badge-img");
  Object.assign(badgeImage.style, { width: "11px", height: "11px" });
  badge.append(badgeImage);
  // The order sets the layers: the circle covers the end of the tip that reaches inside the ring,
  // and the badge lies on top. The badge sits beside the circle and not in it, because overflow:
  // hidden would cut off its corner.
  root.append(chevron, circle, badge);
  updateAvatarMarkerElement(root, content);
  return root;
}

/** Shows other content in the same marker, so that nothing flickers. */
export function updateAvatarMarkerElement(
  root: HTMLElement,
  {
    imageUrl = "",
    initials,
    ringColor,
    size = DEFAULT_SIZE,
    selected = false,
    headingDegrees = Number.NaN,
    badgeIconUrl = "",
  }: AvatarMarkerContent,
): void {
  // NaN stands for no heading, so 0 is a real direction, with the tip pointing straight up.
  const hasHeading = Number.isFinite(headingDegrees);
  const style = (name: string) => partOf(root, name)?.style ?? root.style;
  Object.assign(root.style, {
    width: px(size),
    height: px(size),
    transform: selected ? `scale(${SELECTED_SCALE})` : "",
  });
  Object.assign(style("chevron"), {
    display: hasHeading ? "block" : "none",
    transform: hasHeading ? `rotate(${headingDegrees}deg)` : "",
  });
  // The tip grows with the marker: at size 36 it is 14px wide and high, starts 12px above the top
  // edge and is shifted 7px left, half its width, to sit in the middle.
  Object.assign(style("chevron-tip"), {
    backgroundColor: ringColor,
    width: px(Math.round(size * 0.4)),
    height: px(Math.round(size * 0.4)),
    top: px(-Math.round(size * 0.32)),
    marginLeft: px(-Math.round(size * 0.2)),
  });
  style("circle").borderColor = ringColor;
  style("initials").fontSize = px(Math.round(size * 0.36));
  const text = partOf(root, "initials");
  if (text) text.textContent = initials;

  style("badge").display = badgeIconUrl ? "flex" : "none";
  const badgeImage = partOf<HTMLImageElement>(root, "badge-img");
  // Without an icon the old image keeps its address, hidden together with the badge.
  if (badgeImage && badgeIconUrl) badgeImage.src = badgeIconUrl;
  showPhoto(root, imageUrl);
}

function showPhoto(root: HTMLElement, imageUrl: string): void {
  const existing = partOf<HTMLImageElement>(root, "img");
  if (!imageUrl) {
    existing?.remove();
    return;
  }
  const photo = existing ?? createPhoto();
  if (!existing) partOf(root, "circle")?.append(photo);
  // The same photo stays visible instead of fading in again. The attribute holds the address as it
  // was set, while photo.src would give the resolved one, which differs for a relative address.
  if (photo.getAttribute("src") === imageUrl) return;
  // Hidden until load fires, so the initials beneath show meanwhile, and stay visible if the photo
  // fails to load.
  photo.style.opacity = "0";
  photo.src = imageUrl;
}

function createPhoto(): HTMLImageElement {
  const photo = createImage("img");
  Object.assign(photo.style, {
    position: "absolute",
    inset: "0",
    width: "100%",
    height: "100%",
    objectFit: "cover",
    opacity: "0",
    transition: "opacity 150ms",
  });
  photo.addEventListener("load", () => {
    photo.style.opacity = "1";
  });
  photo.addEventListener("error", () => {
    photo.style.opacity = "0";
  });
  return photo;
}

/**
 * The part name is what updates use to find the image again. The empty alt marks it as decoration,
 * and draggable is off so that the browser doesn't start dragging the picture.
 */
function createImage(part: string): HTMLImageElement {
  const image = document.createElement("img");
  image.dataset.part = part;
  image.alt = "";
  image.draggable = false;
  image.decoding = "async";
  image.referrerPolicy = "no-referrer";
  return image;
}
