/*
 * Opens a side drawer whenever a series id is given and loads both the drawer and its content on
 * demand. The content is keyed by the id, so moving to another series mounts it afresh and no open
 * dialog or edit state carries over.
 */
import { createLazyClientComponent, useIdlePreload } from "#app/runtime";
import { cn, useLateCode } from "#ui/foundation";
import { DrawerLoading, loadSideDrawer } from "#ui/overlays";
import type { SeriesSheetContentProps } from "./series-sheet-content";

/**
 * Used for the idle preload and for the lazy component alike; a repeated `import()` of the same
 * module reuses the first load.
 */
const loadContent = () => import("./series-sheet-content");
const LazySeriesSheetContent = createLazyClientComponent(loadContent, { fallback: DrawerLoading });

export type SeriesSheetProps = Omit<SeriesSheetContentProps, "seriesId"> & {
  /** Nothing while the drawer is closed. */
  seriesId: string | undefined;
  widthClassName?: string;
};

/** One series in a drawer beside the list. */
export function SeriesSheet({ seriesId, widthClassName = "max-w-(--drawer-order)", ...props }: SeriesSheetProps) {
  useIdlePreload(loadContent);
  const isOpen = Boolean(seriesId);
  // Nothing is drawn until the drawer's code has arrived, even if an id is already set.
  const late = useLateCode(loadSideDrawer, isOpen || undefined);
  if (!late) return null;
  const { DRAWER_HEADER_OFFSET_CLASS, DRAWER_PANEL_CLASS, Drawer, SideDrawerContent } = late;
  return (
    <Drawer open={isOpen} onOpenChange={(isOpening) => !isOpening && props.onClose()}>
      <SideDrawerContent
        viewportClassName={DRAWER_HEADER_OFFSET_CLASS}
        className={cn("w-full", widthClassName, DRAWER_PANEL_CLASS)}
      >
        {seriesId && <LazySeriesSheetContent key={seriesId} {...props} seriesId={seriesId} />}
      </SideDrawerContent>
    </Drawer>
  );
}
