/** Points from a popup to what it belongs to. */
export function PopoverArrowGlyph() {
  return (
    <svg
      aria-hidden="true"
      width="20"
      height="10"
      viewBox="0 0 20 10"
      className="fill-white [filter:drop-shadow(0_-1px_0_rgb(11_23_42/0.1))]"
    >
      <path d="M0 8h1.9c1 0 2-.4 2.7-1l4.7-4.4a1 1 0 0 1 1.4 0L15.4 7c.7.6 1.7 1 2.7 1H20v2H0z" />
    </svg>
  );
}

/** Puts the arrow on the popup's edge that faces the anchor. */
export const popoverArrowPlacement = [
  "flex data-[side=bottom]:-top-2 data-[side=top]:-bottom-2 data-[side=top]:rotate-180",
  "data-[side=left]:-right-[13px] data-[side=left]:rotate-90",
  "data-[side=right]:-left-[13px] data-[side=right]:-rotate-90",
  "data-[side=inline-start]:-end-[13px] data-[side=inline-start]:rotate-90 rtl:data-[side=inline-start]:-rotate-90",
  "data-[side=inline-end]:-start-[13px] data-[side=inline-end]:-rotate-90 rtl:data-[side=inline-end]:rotate-90",
].join(" ");
