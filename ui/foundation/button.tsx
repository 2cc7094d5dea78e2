/*
 * Keeps the look of buttons in one set of variants and puts it either on a Base UI button or on an
 * element the caller brings. `Button` chooses between the two by `asChild` and hands the second
 * case to `SlottedButton`. In both, `cn` settles conflicts between variant, size and the caller's
 * classes by their order.
 */
import { Button as HeadlessButton } from "@base-ui/react/button";
import { useRender } from "@base-ui/react/use-render";
import { cva, type VariantProps } from "class-variance-authority";
import {
  Children,
  type ComponentPropsWithoutRef,
  type ComponentPropsWithRef,
  isValidElement,
  type ReactElement,
  type Ref,
} from "react";
import { cn } from "./cn";

/**
 * Shared by two variant names, so `secondary` and `button2` look the same.
 */
const secondary = "bg-trovela-creme px-6 py-3 text-base text-trovela-navy hover:bg-trovela-creme/75";

/** The look of a button, for links and popup triggers that are no `Button`. Combine with own classes through `cn`. */
export const buttonVariants = cva(
  [
    "inline-flex shrink-0 select-none items-center justify-center gap-2 whitespace-nowrap rounded-md font-semibold",
    "outline-none transition-all duration-(--motion-panel) active:translate-y-px",
    "disabled:pointer-events-none disabled:opacity-50 data-disabled:pointer-events-none data-disabled:opacity-50",
    "[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*='size-'])]:size-4",
    "focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-offset-2",
    "aria-invalid:border-2 aria-invalid:border-destructive",
    "aria-invalid:focus-visible:ring-destructive/20 dark:aria-invalid:focus-visible:ring-destructive/40",
  ],
  {
    variants: {
      variant: {
        default: "bg-trovela-navy px-6 py-3 text-base text-white shadow-md hover:bg-trovela-blue",
        destructive: [
          "bg-destructive text-white shadow-xs hover:bg-destructive/90",
          "focus-visible:ring-destructive/20 dark:focus-visible:ring-destructive/40",
        ],
        outline: [
          "border-2 border-trovela-creme bg-white text-trovela-navy shadow-xs",
          "hover:border-trovela-navy hover:bg-trovela-creme/25",
          "focus-visible:border-trovela-navy focus-visible:ring-0 focus-visible:ring-offset-0",
          "aria-pressed:border-trovela-navy aria-pressed:bg-trovela-blue/5 data-popup-open:border-trovela-navy",
        ],
        secondary,
        button2: secondary,
        ghost: "hover:bg-trovela-creme/25 hover:text-trovela-navy",
        link: "text-primary underline-offset-4 hover:underline",
      },
      size: {
        default: "h-13 px-4 py-2.5 has-[>svg]:px-3",
        sm: "h-11 gap-1.5 px-3 text-label has-[>svg]:px-2.5",
        md: "h-13 px-6 py-3 has-[>svg]:px-4",
        auto: "h-auto w-auto p-0",
        lg: "h-14 px-6 text-lg has-[>svg]:px-4",
        icon: "size-13",
        chat: "h-9 gap-1.5 px-3 text-sm",
      },
    },
    defaultVariants: { variant: "default", size: "default" },
  },
);

/**
 * The variant's classes come before those of the size, so the size wins once `cn` has merged them.
 * Variant `default` with size `sm` loses `px-6` to `px-3` and `text-base` to `text-label`, but
 * keeps `py-3`, as `sm` sets no vertical padding.
 */
type ButtonLook = VariantProps<typeof buttonVariants>;

/**
 * The headless button also takes a function as `className`; here it must be text, since it is
 * merged with the look.
 */
export type ButtonProps = Omit<ComponentPropsWithRef<typeof HeadlessButton>, "className"> &
  ButtonLook & {
    className?: string | undefined;
    /** Renders the single child, a link for example, with the look of a button. */
    asChild?: boolean;
  };

/**
 * On the headless button `focusableWhenDisabled` stands before the spread, so a caller can still
 * pass false.
 */
export function Button({ variant, size, className, asChild, ...props }: ButtonProps) {
  if (asChild) {
    // These properties mean something only to the headless button and must not reach the child's
    // element. A `style` may be a function of the button's state, which a plain element cannot
    // take, so only an object is passed on.
    const { render, nativeButton, focusableWhenDisabled, style, ...rest } = props;
    return (
      <SlottedButton
        {...rest}
        {...(typeof style === "object" && { style })}
        variant={variant}
        size={size}
        className={className}
      />
    );
  }
  // Switched off under the keyboard's focus, as while something is being saved, it keeps the focus.
  return (
    <HeadlessButton focusableWhenDisabled {...props} className={cn(buttonVariants({ variant, size }), className)} />
  );
}

/**
 * The ref is typed for any HTML element, because the child may be a link.
 */
export type SlottedButtonProps = ComponentPropsWithoutRef<"button"> &
  ButtonLook & { ref?: Ref<HTMLElement> | undefined };

/** Gives its single child the look and the properties of a button, without an element of its own. */
export function SlottedButton({ variant, size, className, children, ref, ...props }: SlottedButtonProps) {
  // Throws by itself for no child, several children or bare text; the check that follows also
  // narrows the type for reading the child's properties.
  const child = Children.only(children);
  if (!isValidElement(child)) throw new Error("SlottedButton needs one element as its child");
  // The child's own classes go last into the merge and so win over `className`, which in turn wins
  // over the look: `px-2` on the child drops the `px-4` of the default size.
  const { className: childClassName } = child.props as { className?: string };
  return useRender({
    render: child as ReactElement,
    ref,
    props: { ...props, className: cn(buttonVariants({ variant, size }), className, childClassName) },
  });
}
