/** The look of what stands on the right of the header. */
export const headerButton = [
  "flex h-9 min-w-9 shrink-0 cursor-pointer items-center justify-center gap-2 rounded-md text-trovela-grey",
  "outline-none transition-colors hover:bg-trovela-creme hover:text-trovela-navy",
  "focus-visible:ring-2 focus-visible:ring-trovela-blue",
  "aria-[current=page]:bg-trovela-creme aria-[current=page]:text-trovela-navy",
  "aria-pressed:bg-trovela-creme aria-pressed:text-trovela-navy",
];
