import { X } from "lucide-react";
import { useTranslations } from "#ui/environment";
import { Button, Skeleton, useLateCode } from "#ui/foundation";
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
    <div aria-busy="true" className="flex flex-col gap-6 px-6 pb-6">
      {late && <late.DrawerTitle className="sr-only">{title ?? t("loading")}</late.DrawerTitle>}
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
