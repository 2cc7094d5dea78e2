/*
 * Dresses a headless switch as a pill with a sliding thumb; the library keeps the state, and the
 * classes follow its data attributes.
 */
import { Switch as HeadlessSwitch } from "@base-ui/react/switch";
import { cn, type HeadlessProps } from "#ui/foundation";

/**
 * The thumb's travel follows from the sizes: a 48px track less 2px padding on each side and a 24px
 * thumb leaves 20px, which is translate-x-5.
 */
export function Switch({ className, ...props }: HeadlessProps<typeof HeadlessSwitch.Root>) {
  return (
    <HeadlessSwitch.Root
      {...props}
      className={cn(
        "peer inline-flex h-7 w-12 shrink-0 cursor-pointer select-none rounded-full p-0.5",
        "bg-trovela-creme transition-colors duration-(--motion-drawer) data-checked:bg-trovela-blue",
        "focus-visible:outline-2 focus-visible:outline-trovela-blue focus-visible:outline-offset-2",
        "data-disabled:cursor-not-allowed data-disabled:opacity-50",
        className,
      )}
    >
      <HeadlessSwitch.Thumb
        className={cn(
          "pointer-events-none h-full w-6 rounded-full bg-white shadow-[0_1px_4px] shadow-trovela-grey/35",
          "transition-transform duration-(--motion-popup) data-checked:translate-x-5 rtl:data-checked:-translate-x-5",
        )}
      />
    </HeadlessSwitch.Root>
  );
}
