/*
 * Gives the Base UI accordion the kit's look: rows with a title and a chevron, above panels that
 * slide open. The open state stays in the headless parts, and the styles here read it from their
 * data attributes. A row comes in two layouts, depending on whether it holds a control of its own
 * beside the title.
 */
import { Accordion as HeadlessAccordion } from "@base-ui/react/accordion";
import { ChevronDown } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { cn } from "./cn";
import type { HeadlessProps } from "./headless";

export const Accordion = HeadlessAccordion.Root;

export function AccordionItem({ className, ...props }: HeadlessProps<typeof HeadlessAccordion.Item>) {
  return <HeadlessAccordion.Item {...props} className={cn("border-b", className)} />;
}

export type AccordionTriggerProps = HeadlessProps<typeof HeadlessAccordion.Trigger> & {
  /** A control in the row that stays clickable on its own, such as an edit button. */
  action?: ReactNode;
  /** What the row says at its end, such as a sum. */
  aside?: ReactNode;
  headerClassName?: string;
  /** For rows that are the main parts of a page. */
  isMainHeading?: boolean;
};

const focusRing = "rounded-sm outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue";
/**
 * Leaves out the rotation, because the two layouts find the open state in different places: on the
 * trigger itself, or on a trigger somewhere inside the row.
 */
const chevron = "size-4 shrink-0 transition-transform duration-(--motion-drawer)";

export function AccordionTrigger({
  className,
  children,
  action,
  aside,
  headerClassName,
  isMainHeading = false,
  ...props
}: AccordionTriggerProps) {
  // The headless header is an h3 by default. The empty object keeps that, while `render` swaps in
  // an h2.
  const heading = isMainHeading ? { render: (props: ComponentProps<"h2">) => <h2 {...props} /> } : {};
  // With no separate control the trigger can be the whole row, so `aside` and chevron lie inside
  // the button and are part of what is clicked.
  if (!action) {
    return (
      <HeadlessAccordion.Header {...heading} className={cn("flex", headerClassName)}>
        <HeadlessAccordion.Trigger
          {...props}
          className={cn(
            "group flex flex-1 items-center justify-between py-4 text-start font-medium transition-all",
            focusRing,
            className,
          )}
        >
          {children}
          {aside && <span className="ms-auto flex min-w-0 items-center ps-3">{aside}</span>}
          <ChevronDown
            aria-hidden="true"
            className={cn(chevron, "group-data-panel-open:rotate-180", aside && "ms-2")}
          />
        </HeadlessAccordion.Trigger>
      </HeadlessAccordion.Header>
    );
  }

  // A button must not contain another control, so `action` stands beside the trigger here. The
  // trigger's `after` area stretches to this `relative` element, which makes the whole row
  // clickable; giving the header or trigger a position of its own would shrink that area. The
  // action is raised above it by `z-1`, while `aside` and chevron let clicks through.
  // `headerClassName` styles this outer element, not the header.
  return (
    <div className={cn("group relative mb-3 flex items-center gap-1", headerClassName)}>
      <HeadlessAccordion.Header {...heading} className={cn("mb-0 flex min-w-0", aside && "shrink-0")}>
        <HeadlessAccordion.Trigger
          {...props}
          className={cn(
            "flex items-center py-4 text-start font-medium",
            // The whole row opens the panel; what must stay clickable lies above this area.
            "after:absolute after:inset-0 after:content-['']",
            focusRing,
            className,
          )}
        >
          {children}
        </HeadlessAccordion.Trigger>
      </HeadlessAccordion.Header>
      {/* Wraps its text before the title gives way. */}
      <div className="relative z-1 shrink-999">{action}</div>
      {aside && <div className="pointer-events-none ms-auto flex min-w-0 items-center ps-3">{aside}</div>}
      <ChevronDown
        aria-hidden="true"
        className={cn(chevron, "pointer-events-none group-has-data-panel-open:rotate-180", aside ? "ms-2" : "ms-auto")}
      />
    </div>
  );
}

/**
 * The caller's classes go to the inner element, since padding on the panel itself would keep it
 * from closing to a height of 0. Base UI supplies the measured height as a variable, and the
 * starting and ending styles give the transition its other end.
 */
export function AccordionContent({ className, children, ...props }: HeadlessProps<typeof HeadlessAccordion.Panel>) {
  return (
    <HeadlessAccordion.Panel
      {...props}
      className={cn(
        "h-(--accordion-panel-height) overflow-hidden text-base transition-[height] duration-(--motion-drawer) ease-out",
        "data-ending-style:h-0 data-starting-style:h-0",
      )}
    >
      <div className={cn("pt-0 pb-4", className)}>{children}</div>
    </HeadlessAccordion.Panel>
  );
}
