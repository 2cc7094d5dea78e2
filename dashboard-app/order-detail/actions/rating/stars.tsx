/*
 * Draws one star, filled or grey; screen readers skip it, so callers label it.
 */
import { Star } from "lucide-react";
import { cn } from "#ui/foundation";

export const StarIcon = ({ isFilled }: { isFilled: boolean }) => (
  <Star
    aria-hidden="true"
    className={cn("size-6 text-trovela-grey-muted", isFilled && "fill-amber-progress text-amber-progress")}
  />
);
