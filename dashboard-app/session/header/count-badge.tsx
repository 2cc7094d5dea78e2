import { cn } from "#ui/foundation";

/** How many things wait behind a tab or a button. The link beside it says it in words. */
export function CountBadge({ count, className }: { count: number; className?: string }) {
  if (count <= 0) return null;
  return (
    <span
      aria-hidden="true"
      className={cn(
        "inline-flex h-4.5 min-w-4.5 items-center justify-center rounded-full bg-trovela-navy px-1.25",
        "font-semibold text-[11px] text-white tabular-nums leading-none",
        className,
      )}
    >
      {count > 99 ? "99+" : count}
    </span>
  );
}
