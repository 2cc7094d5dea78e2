/*
 * Draws a small round info button with a popover, in two forms that share the button's look and
 * open 100 ms after the pointer arrives. `InfoPopover` takes any content and leaves its open state
 * to the popover. `InfoHint` takes plain text and holds that state itself, because keyboard focus
 * has to open it too.
 */
import { Info } from "lucide-react";
import { type ReactNode, useState } from "react";
import { cn } from "#ui/foundation";
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from "./popover";

/** The look of a link in an info popover's `action`. */
export const INFO_POPOVER_ACTION_CLASS =
  "inline-flex items-center gap-1 font-semibold text-sm text-trovela-navy hover:underline";

const BUTTON_CLASS = cn(
  "inline-flex size-7 shrink-0 items-center justify-center rounded-full text-trovela-grey transition-colors",
  "hover:bg-trovela-creme hover:text-trovela-navy",
  "focus-visible:outline-2 focus-visible:outline-trovela-navy focus-visible:outline-offset-2",
);

type InfoPopoverProps = { label: string; title: ReactNode; children: ReactNode; action?: ReactNode };

/** Explains something behind a small round button. */
export function InfoPopover({ label, title, children, action }: InfoPopoverProps) {
  // The title is drawn as a paragraph in place of the library's own title element. Without
  // `action` its wrapper is left out as well, so no empty margin remains.
  return (
    <Popover>
      <PopoverTrigger type="button" openOnHover delay={100} aria-label={label} className={BUTTON_CLASS}>
        <Info aria-hidden="true" className="size-3.5" />
      </PopoverTrigger>
      <PopoverContent side="bottom" align="start" className="w-80 max-w-[calc(100vw-2rem)]">
        <PopoverTitle render={<p />} className="font-semibold text-sm text-trovela-navy">
          {title}
        </PopoverTitle>
        <div className="mt-1 text-sm text-trovela-grey leading-relaxed [&_p:last-child]:mb-0 [&_p]:mb-2">
          {children}
        </div>
        {action && <div className="mt-3">{action}</div>}
      </PopoverContent>
    </Popover>
  );
}

type InfoHintProps = { label: string; description: string };

/** A short explanation that shows as soon as somebody points at its button or comes to it by keyboard. */
export function InfoHint({ label, description }: InfoHintProps) {
  // Pointer, press and dismissal arrive through `onOpenChange`, while focus and blur set the state
  // directly.
  const [isOpen, setOpen] = useState(false);
  // The focus has to stay on the button: if opening moved it into the popup, `onBlur` would close
  // the hint again. `finalFocus={false}` likewise keeps closing from pulling the focus back from
  // where somebody has gone.
  return (
    <Popover open={isOpen} onOpenChange={setOpen}>
      <PopoverTrigger
        type="button"
        openOnHover
        delay={100}
        aria-label={label}
        className={BUTTON_CLASS}
        // A press focuses too, and then opens or closes by itself.
        onFocus={({ currentTarget }) => currentTarget.matches(":focus-visible") && setOpen(true)}
        onBlur={() => setOpen(false)}
      >
        <Info aria-hidden="true" className="size-3.5" />
      </PopoverTrigger>
      <PopoverContent
        side="top"
        align="center"
        initialFocus={false}
        finalFocus={false}
        className="w-80 max-w-[calc(100vw-2rem)]"
      >
        <PopoverTitle render={<p />} className="font-semibold text-sm text-trovela-navy">
          {label}
        </PopoverTitle>
        <p className="mt-1 text-sm text-trovela-grey leading-relaxed">{description}</p>
      </PopoverContent>
    </Popover>
  );
}
