export type CircleMarkerContent = {
  type: "circle";
  label: string;
  bgColor: string;
  /** In pixels, like all sizes here. */
  size?: number;
  borderColor?: string;
  fontSize?: string;
  /** Turns the arrow of a circle without a label. */
  headingDegrees?: number;
};

export type AvatarMarkerContent = {
  type: "avatar";
  imageUrl?: string;
  initials: string;
  ringColor: string;
  size?: number;
  selected?: boolean;
  headingDegrees?: number;
  badgeIconUrl?: string;
};

export type MarkerContent = CircleMarkerContent | AvatarMarkerContent;

/** The same for contents that look the same. */
export function markerContentKey(content: MarkerContent): string {
  if (content.type === "circle") {
    const { type, label, bgColor, size, borderColor, fontSize, headingDegrees } = content;
    return [type, label, bgColor, size, borderColor, fontSize, headingDegrees].map((part) => part ?? "").join("|");
  }
  const { type, imageUrl, initials, ringColor, size, selected = false, headingDegrees, badgeIconUrl } = content;
  return JSON.stringify([
    type,
    imageUrl ?? "",
    initials,
    ringColor,
    size ?? "",
    selected,
    headingDegrees ?? "",
    badgeIconUrl ?? "",
  ]);
}
