/*
 * Dresses the headless tabs of Base UI in this design and leaves their state and behaviour to the
 * library. The root passes through as it is; the wrappers of the other parts spread the caller's
 * props first and set `className` last, so that the caller's classes are merged with the defaults
 * instead of replacing them.
 */
import { Tabs as HeadlessTabs } from "@base-ui/react/tabs";
import { cva, type VariantProps } from "class-variance-authority";
import { cn } from "./cn";
import type { HeadlessProps } from "./headless";

export const Tabs = HeadlessTabs.Root;

export function TabsList({ className, ...props }: HeadlessProps<typeof HeadlessTabs.List>) {
  // `isolate` gives the list a stacking context of its own: the indicator's `-z-1` puts it behind
  // the tabs' words, but still in front of the list's background.
  return (
    <HeadlessTabs.List
      {...props}
      className={cn(
        "relative isolate inline-flex max-w-full flex-wrap items-center gap-1 rounded-md bg-muted p-1 text-muted-foreground",
        className,
      )}
    />
  );
}

/** The white plate below the active tab; it slides when another one is chosen. */
export function TabsIndicator({ className, ...props }: HeadlessProps<typeof HeadlessTabs.Indicator>) {
  // The library supplies the `--active-tab-*` measures. Only left and width are animated, so in a
  // wrapped list the change to another row is a jump.
  return (
    <HeadlessTabs.Indicator
      {...props}
      className={cn(
        "absolute top-(--active-tab-top) left-(--active-tab-left) -z-1 h-(--active-tab-height) w-(--active-tab-width)",
        "rounded-md bg-white shadow-sm transition-[left,width] duration-(--motion-drawer) ease-out",
        className,
      )}
    />
  );
}

const triggerVariants = cva(
  [
    "inline-flex items-center justify-center whitespace-nowrap rounded-sm px-3 font-medium",
    "outline-none transition-all focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2",
    "data-disabled:pointer-events-none data-disabled:opacity-50 data-active:font-semibold data-active:text-primary",
  ],
  {
    variants: {
      size: {
        default: "py-2 text-base",
        /** For the row of tools above a list. */
        tool: "h-8 gap-1.5 text-sm",
      },
    },
    defaultVariants: { size: "default" },
  },
);

type TabsTriggerProps = HeadlessProps<typeof HeadlessTabs.Tab> & VariantProps<typeof triggerVariants>;

export function TabsTrigger({ size, className, ...props }: TabsTriggerProps) {
  // `size` is taken out of the props and only chooses classes; when it is undefined, `default`
  // applies.
  return <HeadlessTabs.Tab {...props} className={cn(triggerVariants({ size }), className)} />;
}

export function TabsContent({ className, ...props }: HeadlessProps<typeof HeadlessTabs.Panel>) {
  return (
    <HeadlessTabs.Panel
      {...props}
      className={cn(
        "mt-2 outline-none focus-visible:ring-2 focus-visible:ring-ring focus-visible:ring-offset-2",
        className,
      )}
    />
  );
}
