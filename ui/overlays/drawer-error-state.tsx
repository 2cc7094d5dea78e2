/*
 * Fills a drawer with an icon, a message and buttons in place of a record. `variant` steers icon,
 * colors, texts and whether a retry can be offered, while retrying and closing themselves are left
 * to the callbacks. It must be rendered inside a drawer, because `DrawerTitle` relies on the
 * context of the Base UI root.
 */
import { CircleAlert, RotateCw, SearchX } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { DrawerTitle } from "./drawer";

type DrawerErrorStateProps = {
  variant: "error" | "notFound";
  /**
   * Takes effect only with the variant `error`: for `notFound` the close button stands alone even
   * when this is passed.
   */
  onRetry?: (() => void) | undefined;
  onClose: () => void;
};

/** Says in a detail drawer that a profile could not be loaded or is gone. */
export function DrawerErrorState({ variant, onRetry, onClose }: DrawerErrorStateProps) {
  const t = useTranslations("personDetail");
  // Each choice below hangs on this one flag, so icon, colors and texts cannot contradict each
  // other.
  const failed = variant === "error";
  const Icon = failed ? CircleAlert : SearchX;
  return (
    <div className="flex h-full flex-col items-center justify-center gap-4 px-6 text-center">
      <div
        className={cn(
          "flex size-14 items-center justify-center rounded-2xl",
          failed ? "bg-red-surface text-red-text" : "bg-trovela-creme text-trovela-grey",
        )}
      >
        <Icon aria-hidden="true" className="size-7" />
      </div>
      <div className="flex flex-col items-center gap-1">
        <DrawerTitle className="text-sm text-trovela-navy">
          {failed ? t("error.title") : t("notFound.title")}
        </DrawerTitle>
        <p className="max-w-65 text-trovela-grey text-xs leading-relaxed">
          {failed ? t("error.description") : t("notFound.description")}
        </p>
      </div>
      <div className="flex gap-2">
        {failed && onRetry && (
          <Button size="sm" onClick={onRetry}>
            <RotateCw aria-hidden="true" />
            {t("error.retry")}
          </Button>
        )}
        <Button variant="secondary" size="sm" onClick={onClose}>
          {t("actions.close")}
        </Button>
      </div>
    </div>
  );
}
