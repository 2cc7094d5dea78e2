import type { LucideIcon } from "lucide-react";
import { type ReactNode, useState } from "react";
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger, cn } from "#ui/foundation";

type OrderFormCardProps = {
  id: string;
  icon: LucideIcon;
  title: string;
  /** Shown while the card is open. */
  info?: ReactNode;
  summary?: ReactNode;
  /** The summary for assistive technology. */
  summaryLabel?: string;
  contentClassName?: string;
  children: ReactNode;
  open?: boolean;
  onOpenChange?: (open: boolean) => void;
  defaultOpen?: boolean;
};

/** One part of the order form. The page can lead the user to it by its id. */
export function OrderFormCard({
  id,
  icon: Icon,
  title,
  info,
  summary,
  summaryLabel,
  contentClassName,
  children,
  open,
  onOpenChange,
  defaultOpen = false,
}: OrderFormCardProps) {
  const [isOpenHere, setOpenHere] = useState(defaultOpen);
  const isOpen = open ?? isOpenHere;
  return (
    <section
      id={id}
      tabIndex={-1}
      className="rounded-2xl border border-trovela-creme-dark/70 bg-white outline-none focus-visible:ring-2 focus-visible:ring-trovela-blue"
    >
      <Accordion
        value={isOpen ? [id] : []}
        onValueChange={(values) => {
          setOpenHere(values.includes(id));
          onOpenChange?.(values.includes(id));
        }}
      >
        <AccordionItem value={id} className="border-b-0">
          <AccordionTrigger
            isMainHeading
            className={cn("min-h-14 min-w-0 py-3 ps-5", info ? "pe-2" : "pe-5")}
            headerClassName={info ? "mb-0 pe-5" : undefined}
            // The same row, open or closed: the keyboard stays where it is.
            {...(info && { action: <>{isOpen && info}</> })}
          >
            <span className="flex min-w-0 items-center gap-2.5">
              <Icon aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
              {/* The summary gives way first. */}
              <span className={cn("font-semibold text-lg", summary && "shrink-0")}>{title}</span>
              {summaryLabel && <span className="sr-only">: {summaryLabel}</span>}
              {summary && (
                <span
                  aria-hidden={summaryLabel ? true : undefined}
                  className={cn(
                    "truncate font-normal text-sm text-trovela-grey",
                    // On phones the button beside the title needs its room.
                    isOpen && info && "max-sm:hidden",
                  )}
                >
                  {summary}
                </span>
              )}
            </span>
          </AccordionTrigger>
          <AccordionContent className={cn("px-5 pb-5", contentClassName)}>{children}</AccordionContent>
        </AccordionItem>
      </Accordion>
    </section>
  );
}

/** A little longer than a card takes to open. */
const OPENING_MS = 250;

/** Opens a card that the user has closed, and leads to a field once that stands in its place. */
export function leadIntoCard(id: string, lead: () => void): void {
  const head = document.getElementById(id)?.querySelector<HTMLElement>("h2 [aria-expanded]");
  if (head?.ariaExpanded !== "false") {
    lead();
    return;
  }
  head.click();
  setTimeout(lead, OPENING_MS);
}
