import { X } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { Button, cn, Skeleton, useLateCode } from "#ui/foundation";
import { loadSideDrawer } from "./late-overlays";

type DrawerLoadingProps = {
  /** Told to assistive technology. */
  title?: string;
  onClose: () => void;
};

/** What a detail drawer shows until its code and its record are there. That may last while the platform is away. */
export function DrawerLoading({ title, onClose }: DrawerLoadingProps) {
  const t = useTranslations("common");
  const late = useLateCode(loadSideDrawer, true);
  return (
    <Placeholders onClose={onClose}>
      {late && <late.DrawerTitle className="sr-only">{title ?? t("loading")}</late.DrawerTitle>}
    </Placeholders>
  );
}

/** Stands in place of a drawer whose own code is missing. Mostly that comes before anybody could see this. */
export function DrawerComing({ onClose, className }: Pick<DrawerLoadingProps, "onClose"> & { className?: string }) {
  const t = useTranslations("common");
  return (
    <section
      aria-label={t("loading")}
      className={cn(
        "fixed inset-y-0 end-0 z-(--layer-dialog) w-full bg-white shadow-panel lg:top-(--dashboard-header-height,64px)",
        "transition-[opacity,visibility] delay-400 starting:invisible starting:opacity-0",
        className,
      )}
    >
      <Placeholders onClose={onClose} />
    </section>
  );
}

function Placeholders({ onClose, children }: Pick<DrawerLoadingProps, "onClose"> & { children?: ReactNode }) {
  const t = useTranslations("common");
  return (
    <div aria-busy="true" className="flex flex-col gap-6 px-6 pb-6">
      {children}
      <div className="-me-3 -mb-4 flex min-h-14 items-center justify-between">
        <Skeleton className="h-6 w-40" />
        <Button variant="ghost" size="icon" aria-label={t("close")} onClick={onClose} className="size-9">
          <X aria-hidden="true" className="size-5" />
        </Button>
      </div>
      <Skeleton className="h-7 w-2/3" />
      <Skeleton className="h-1.5 w-full" />
      <Skeleton className="h-36 w-full" />
      <Skeleton className="h-20 w-full" />
    </div>
  );
}
