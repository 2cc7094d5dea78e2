/*
 * Fills the place of a chart with a labelled box of the same height, holding the given message or
 * a translated default.
 */
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

type ChartEmptyProps = { ariaLabel: string; className?: string; height: number; message?: string };

/** Stands where a chart would, when there is nothing to draw. */
export function ChartEmpty({ ariaLabel, className, height, message }: ChartEmptyProps) {
  return (
    <section
      aria-label={ariaLabel}
      className={cn(
        "flex min-h-48 w-full items-center justify-center text-center text-muted-foreground text-sm",
        className,
      )}
      style={{ height }}
    >
      {message ?? <NothingYet />}
    </section>
  );
}

/**
 * A component of its own, so the translation hook runs only when no message was given.
 */
function NothingYet() {
  return useTranslations("charts")("empty");
}
