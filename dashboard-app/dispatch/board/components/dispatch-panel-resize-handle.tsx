import { Separator } from "react-resizable-panels";
import { useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";

type DispatchPanelResizeHandleProps = { className?: string; disabled?: boolean };

/** The line between a list and the map, by which the list gets wider. */
export function DispatchPanelResizeHandle({ className, disabled = false }: DispatchPanelResizeHandleProps) {
  const t = useTranslations("dispatchBoard");
  return (
    <Separator
      aria-label={t("resizeList")}
      disabled={disabled}
      className={cn(
        "relative w-px bg-trovela-creme outline-none transition-colors hover:bg-trovela-navy/40",
        "before:absolute before:inset-y-0 before:-inset-x-1.5 focus-visible:bg-trovela-blue focus-visible:ring-2 focus-visible:ring-trovela-blue",
        className,
      )}
    />
  );
}
