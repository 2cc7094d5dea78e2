/*
 * Shows an alert with a title and a message, and below it the ways that are left: trying again, if
 * the caller offers it, and a mail to support. The texts come from the caller, the mail address
 * from the shared constants. By default the card is centred in the free space of a column; compact
 * leaves that out, so that it can stand above other content.
 */
import { CircleAlert, Mail, RotateCw } from "lucide-react";
import { SUPPORT_EMAIL } from "#sdk/addresses";
import { Button, buttonVariants, cn } from "#ui/foundation";

type SupportErrorCardProps = {
  title: string;
  message: string;
  retryLabel: string;
  emailLabel: string;
  /**
   * Leave it out where another try cannot help; the button is then missing and the mail link
   * remains.
   */
  onRetry?: () => void;
  /** At the top of a conversation instead of in the middle of the free space. */
  compact?: boolean;
};

/** Says that support cannot be reached in the chat, and how else. */
export function SupportErrorCard(props: SupportErrorCardProps) {
  const { title, message, retryLabel, emailLabel, onRetry, compact = false } = props;
  return (
    <div className={cn("p-4", !compact && "flex min-h-0 flex-1 flex-col items-center justify-center")}>
      <div role="alert" className="flex w-full flex-col gap-3 rounded-xl border bg-white p-4 text-sm">
        <p className="flex items-start gap-2">
          <CircleAlert aria-hidden="true" className="size-5 shrink-0 text-red-text" />
          <span>
            <span className="block font-semibold">{title}</span>
            <span className="text-trovela-grey">{message}</span>
          </span>
        </p>
        {onRetry && (
          <Button size="chat" className="h-10 w-full" onClick={onRetry}>
            <RotateCw aria-hidden="true" />
            {retryLabel}
          </Button>
        )}
        <a
          href={`mailto:${SUPPORT_EMAIL}`}
          className={cn(buttonVariants({ variant: "outline", size: "chat" }), "h-10 w-full")}
        >
          <Mail aria-hidden="true" />
          {emailLabel}
        </a>
      </div>
    </div>
  );
}
