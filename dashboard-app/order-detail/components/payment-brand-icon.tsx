/*
 * Draws the given image or, without one, a glyph picked by brand. Both share the same classes and
 * are hidden from screen readers when decorative.
 */
import { CreditCard, FileText, Wallet } from "lucide-react";
import { cn } from "#ui/foundation";

type PaymentBrandIconProps = {
  brand: string;
  iconSrc?: string | undefined;
  displayName: string;
  size?: "sm" | "md" | "lg";
  className?: string;
  /** The name stands beside it. */
  decorative?: boolean;
};

const sizes = { sm: "size-4", md: "size-5", lg: "size-8" };
const glyphs = new Map([
  ["wallet", Wallet],
  ["invoice", FileText],
]);

/** The sign of a way to pay. */
export function PaymentBrandIcon({
  brand,
  iconSrc,
  displayName,
  size = "md",
  className,
  decorative = false,
}: PaymentBrandIconProps) {
  const look = cn("shrink-0 object-contain", sizes[size], className);
  // An empty source counts as none and leads to the glyph.
  if (iconSrc) {
    return (
      <img src={iconSrc} alt={decorative ? "" : displayName} aria-hidden={decorative || undefined} className={look} />
    );
  }
  // A brand that isn't in the map gets the card, so there is always something to draw.
  const Glyph = glyphs.get(brand) ?? CreditCard;
  return (
    <Glyph className={look} {...(decorative ? { "aria-hidden": true } : { role: "img", "aria-label": displayName })} />
  );
}
