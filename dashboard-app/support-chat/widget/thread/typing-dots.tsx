/*
 * Draws three dots whose animations start 150 ms apart; they are hidden from screen readers, so
 * the text beside them has to say who is writing.
 */
import { cn } from "#ui/foundation";

/** Somebody is writing. */
export function TypingDots({ className }: { className?: string }) {
  return (
    <span aria-hidden="true" className={cn("inline-flex gap-1", className)}>
      {[0, 150, 300].map((delay) => (
        <span
          key={delay}
          className="scw-typing-dot size-1.5 rounded-full bg-current"
          style={{ animationDelay: `${delay}ms` }}
        />
      ))}
    </span>
  );
}
