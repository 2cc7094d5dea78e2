/*
 * Frames the e-mail events of an order and supplies the small status chip for the frame's header.
 * The card takes the chip as a finished node, so a caller chooses its tone separately from the
 * amber border that attention adds.
 */
import { Check } from "lucide-react";
import { type ReactNode, useId } from "react";
import { Badge, cn } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";

type InboxEventCardProps = {
  title: string;
  tourLabel?: string | undefined;
  chip?: ReactNode;
  /** Somebody has to decide. */
  attention: boolean;
  children: ReactNode;
};

/** What has happened to an order by e-mail, at the top of its conversation. */
export function InboxEventCard({ title, tourLabel, chip, attention, children }: InboxEventCardProps) {
  // Gives each card its own heading id, so several cards in one conversation are each named by
  // their own title.
  const titleId = useId();
  return (
    <section
      ref={nextFocusRef}
      aria-labelledby={titleId}
      className={cn(
        "mb-4 flex flex-col gap-3 rounded-xl border bg-white p-4 text-sm",
        attention && "border-amber-border",
      )}
    >
      <header className="flex items-center gap-3">
        <h3 id={titleId} className="font-semibold text-caps text-trovela-grey uppercase">
          {title}
        </h3>
        {chip}
        {tourLabel && <span className="ms-auto truncate tabular-nums">{tourLabel}</span>}
      </header>
      {children}
    </section>
  );
}

export function InboxEventChip({ tone, children }: { tone: "done" | "review"; children: ReactNode }) {
  // The tick is hidden from screen readers, which get the state from the chip's text.
  return (
    <Badge variant={tone === "done" ? "secondary" : "warning"}>
      {tone === "done" && <Check aria-hidden="true" className="size-3" />}
      {children}
    </Badge>
  );
}
