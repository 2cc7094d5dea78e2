/*
 * Heads the review with a back button and a title whose element fits the place where the review is
 * shown.
 */
import { ArrowLeft } from "lucide-react";
import { Button } from "#ui/foundation";
import { DialogTitle, DrawerTitle } from "#ui/overlays";

export type ReviewPresentation = "inline" | "dialog" | "drawer";

type ReviewHeaderProps = {
  title: string;
  backLabel: string;
  presentation: ReviewPresentation;
  onBack: () => void;
  disabled?: boolean;
};

/**
 * `disabled` blocks only the way back. The arrow is hidden from screen readers, so the button
 * takes its name from `backLabel`. One title is drawn per presentation; a new presentation needs
 * its own line here.
 */
export function ReviewHeader({ title, backLabel, presentation, onBack, disabled = false }: ReviewHeaderProps) {
  const look = "font-semibold text-2xl tracking-tight";
  return (
    <header className="flex items-center gap-2 py-4">
      <Button
        variant="ghost"
        className="size-10 p-0"
        aria-label={backLabel}
        title={backLabel}
        disabled={disabled}
        onClick={onBack}
      >
        <ArrowLeft aria-hidden="true" />
      </Button>
      {presentation === "dialog" && <DialogTitle className={look}>{title}</DialogTitle>}
      {presentation === "drawer" && <DrawerTitle className={look}>{title}</DrawerTitle>}
      {presentation === "inline" && <h1 className={look}>{title}</h1>}
    </header>
  );
}
