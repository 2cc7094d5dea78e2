/*
 * Lays its children in a sideways scrolling row and brings the chosen card into view when the
 * content changes. The scroll hook watches the row and tells which arrows to draw and which mask
 * fades the edges. The arrows and the effect both move the row through the same ref.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { type CSSProperties, type ReactNode, useEffect, useRef } from "react";
import { cn, useScrollEdges } from "#ui/foundation";

type VehicleStripProps = {
  /** Changes when other cards stand in the strip. */
  content: unknown;
  tone: "default" | "onDark";
  gutter: "card" | "flush";
  children: ReactNode;
};

/** A row of cards that scrolls sideways, with buttons and fading edges where more follows. */
export function VehicleStrip({ content, tone, gutter, children }: VehicleStripProps) {
  const row = useRef<HTMLDivElement>(null);
  const { canScrollLeft, canScrollRight, mask } = useScrollEdges(row, content);
  // biome-ignore lint/correctness/useExhaustiveDependencies: other cards may bring the chosen one.
  useEffect(() => {
    // The chosen card is found by aria-pressed, so cards have to set it, as VehicleTypeCard does.
    // A click on a card does not by itself run this effect, so the row stays still under the
    // pointer.
    const strip = row.current;
    const chosen = strip?.querySelector("[aria-pressed=true]");
    if (!strip || !chosen) return;
    const [around, card] = [strip, chosen].map((element) => element.getBoundingClientRect()) as [DOMRect, DOMRect];
    // A card that is fully visible stays where it is.
    if (card.left >= around.left && card.right <= around.right) return;
    // Moves the centre of the card to the centre of the row. With a row from 0 to 400 and a card
    // 180 wide at 500, that is 500 + 90 - 0 - 200 = 390, before snapping.
    strip.scrollBy({ left: card.left + card.width / 2 - around.left - around.width / 2, behavior: "instant" });
  }, [content]);
  const flush = gutter === "flush";

  const scroll = (direction: -1 | 1) => {
    // Less than a full width, so some cards stay in sight: a row of 400 moves by 240.
    row.current?.scrollBy({ left: direction * row.current.clientWidth * 0.6, behavior: "smooth" });
  };
  // Left out of the tab order and hidden from screen readers, because the arrows only scroll and
  // offer no choice of their own.
  const button = (side: "left" | "right") => (
    <button
      type="button"
      tabIndex={-1}
      aria-hidden="true"
      // The sides of a scrolled row are those of the screen.
      dir="ltr"
      onClick={() => scroll(side === "left" ? -1 : 1)}
      className={cn(
        "absolute top-1/2 z-2 flex size-8 -translate-y-1/2 items-center justify-center rounded-full shadow-panel",
        side === "left" ? "left-3" : "right-3",
        tone === "onDark"
          ? "bg-white text-trovela-navy hover:bg-white/90"
          : "bg-trovela-navy text-white hover:bg-trovela-blue",
        flush && "max-sm:hidden",
      )}
    >
      {side === "left" ? <ChevronLeft className="size-4" /> : <ChevronRight className="size-4" />}
    </button>
  );

  // A flush row passes the mask as a custom property that its classes read from the sm width up,
  // so narrow screens get no fade. An inline maskImage would apply at every width.
  return (
    <div className="relative">
      {canScrollLeft && button("left")}
      {canScrollRight && button("right")}
      <div
        ref={row}
        style={(flush ? { "--vehicle-scroll-mask": mask } : { maskImage: mask }) as CSSProperties}
        className={cn(
          // The row would cut off the focus ring of its cards.
          "flex snap-x snap-mandatory gap-3 overflow-x-auto py-1",
          tone === "onDark"
            ? "pb-3 [scrollbar-color:rgb(255_255_255/0.45)_transparent] [scrollbar-width:thin]"
            : "[scrollbar-width:none]",
          flush
            ? "max-sm:-mx-4 max-sm:scroll-px-4 max-sm:gap-2.5 max-sm:px-4 sm:-mx-1 sm:scroll-px-14 sm:px-1 sm:[mask-image:var(--vehicle-scroll-mask)]"
            : "scroll-px-4 px-4 sm:scroll-px-6 sm:px-6",
        )}
      >
        {children}
      </div>
    </div>
  );
}
