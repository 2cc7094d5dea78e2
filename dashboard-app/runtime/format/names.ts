const upperFirst = (text: string) => {
  const [first = "", ...rest] = text;
  return first.toUpperCase() + rest.join("");
};

/** "in_transit" as "In Transit". */
export function titleCase(text: string | null | undefined): string {
  return (text ?? "")
    .split(/[_\s]+/)
    .filter(Boolean)
    .map(upperFirst)
    .join(" ");
}

/** What stands in for a missing picture: the initials of a name, or the platform's own. */
export function initials(name: string | null | undefined): string {
  const words = (name ?? "").split(/\s+/).filter(Boolean).slice(0, 2);
  return words.map((word) => [...word][0]?.toUpperCase()).join("") || "TR";
}
