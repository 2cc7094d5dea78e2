import { CloudAlert, RotateCw } from "lucide-react";
import { type ReactNode, useState } from "react";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";

type LoadFailureProps = {
  /** What is missing, such as "The orders could not be loaded". */
  message: ReactNode;
  /** Why, or what helps. Where a whole list or page is missing, it is to look after the connection. */
  hint?: ReactNode;
  /** Reads anew. The button turns until the promise that comes back is settled. */
  onRetry: () => unknown;
  /** For one piece of a page: a sentence with its button, instead of a block that fills the place of a list. */
  inline?: boolean;
  /** The same in a white panel, where the piece is one. */
  panel?: boolean;
  /** Further ways out, beside the button that tries again. */
  children?: ReactNode;
  className?: string | undefined;
};

/** Stands where something could not be loaded, and tries again; the rest of the page goes on. */
export function LoadFailure({ message, hint, onRetry, panel, inline = panel, children, className }: LoadFailureProps) {
  const t = useTranslations("common");
  // A query forgets why it failed when it tries again; here that stays to be read.
  const [tried, setTried] = useState<Pick<LoadFailureProps, "message" | "hint"> | null>(null);
  const shown = tried ?? { message, hint };

  async function retry() {
    setTried(shown);
    try {
      await onRetry();
    } finally {
      setTried(null);
    }
  }

  const button = (
    <Button
      variant={inline ? "outline" : "default"}
      size={inline ? "chat" : "sm"}
      // The keyboard stays where it is, also when it fails once more.
      focusableWhenDisabled
      disabled={tried !== null}
      onClick={retry}
      className={inline ? undefined : "px-4"}
    >
      {tried ? <Spinner /> : <RotateCw aria-hidden="true" />}
      {t("retry")}
    </Button>
  );

  if (inline) {
    return (
      <div
        role="alert"
        className={cn(
          "flex flex-wrap items-center gap-x-3 gap-y-2 text-sm",
          panel && "rounded-2xl bg-white p-5",
          className,
        )}
      >
        <p>
          {shown.message}
          {shown.hint && <span className="block text-trovela-grey">{shown.hint}</span>}
        </p>
        {button}
        {children}
      </div>
    );
  }
  return (
    <div
      role="alert"
      className={cn("flex flex-col items-center rounded-xl bg-white px-6 py-12 text-center", className)}
    >
      <span className="flex size-14 items-center justify-center rounded-xl bg-red-bg text-red-text">
        <CloudAlert aria-hidden="true" className="size-7" />
      </span>
      <p className="mt-4 font-semibold text-lg">{shown.message}</p>
      <p className="mt-1 max-w-sm text-sm text-trovela-grey">{shown.hint ?? t("retryHint")}</p>
      <div className="mt-6 flex flex-wrap justify-center gap-2">
        {button}
        {children}
      </div>
    </div>
  );
}
