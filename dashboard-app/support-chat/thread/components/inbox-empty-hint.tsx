/*
 * Fills its parent with a centred chat icon and, below it, the hint the caller gives.
 */
import { MessageCircle } from "lucide-react";

export function InboxEmptyHint({ hint }: { hint: string }) {
  return (
    <div className="flex h-full flex-col items-center justify-center gap-3 text-center text-sm text-trovela-grey">
      <MessageCircle aria-hidden="true" className="size-6" />
      <p className="max-w-65">{hint}</p>
    </div>
  );
}
