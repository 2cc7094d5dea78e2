import { SlidersHorizontal } from "lucide-react";
import { type ReactNode, useCallback, useLayoutEffect, useMemo, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useTranslations } from "#ui/environment";
import { Button, cn, useLateCode } from "#ui/foundation";
import { loadBottomSheet, nextFocusRef } from "#ui/overlays";
import { ToolbarContext, type ToolbarRoom } from "./toolbar-place";

type ToolbarProps = {
  /** The page's name. Toolbars below a heading have none. */
  title?: ReactNode;
  /** A line below the title. */
  description?: ReactNode;
  /** For the sections of a page: a heading of their own size, and the search always below it. */
  isSection?: boolean;
  /** What a section has to tell before its tools. */
  notices?: ReactNode;
  /** The search, or what else is used most: it stays in sight on phones. */
  first?: ReactNode;
  filters?: ReactNode;
  /** What else one can do with the list, each a `ToolbarButton`. */
  actions?: ReactNode;
  /** The page's main button, a `ToolbarButton` as well. */
  main?: ReactNode;
};

/**
 * What a list is, how it is narrowed and what one can do with it, in one row. With less room buttons shrink to their signs; on
 * phones all but the search and the main button moves into a sheet.
 */
export function Toolbar({
  title,
  description,
  isSection = false,
  notices,
  first,
  filters,
  actions,
  main,
}: ToolbarProps) {
  const { root, tools: toolsRow, room } = useRoom();
  const [sheet, setSheet] = useState<HTMLElement | null>(null);
  const [isSheetOpen, setSheetOpen] = useState(false);
  const closeSheet = useCallback(() => setSheetOpen(false), []);
  const place = useMemo(() => ({ room, sheet, closeSheet }), [room, sheet, closeSheet]);
  const isPhone = room === "phone";
  const hasButtons = Boolean(actions || main);
  const hasTwoRows =
    Boolean(title) &&
    ((Boolean(first) && isPhone) ||
      (hasButtons && (first ? isSection || room === "tight" : Boolean(filters) && room === "tight")));
  const Heading = isSection ? "h2" : "h1";

  const head = title && (
    <div key="title" className={cn("min-w-0", hasTwoRows ? "me-auto" : "me-2")}>
      <Heading className={cn("truncate font-semibold", isSection ? "text-2xl leading-8" : "text-xl")}>{title}</Heading>
      {description && <p className="mt-1 text-sm text-trovela-grey">{description}</p>}
    </div>
  );
  const tools = (
    <div
      key="tools"
      ref={toolsRow}
      className={cn(
        "flex min-w-0 flex-wrap items-center gap-2 empty:hidden",
        hasTwoRows ? "basis-full" : "flex-1",
        title && !first && !hasTwoRows && "justify-end",
        isPhone && "[&>label]:max-w-none",
      )}
    >
      {first}
      {!isPhone
        ? filters
        : (filters || actions) && (
            <ToolSheet isOpen={isSheetOpen} onOpenChange={setSheetOpen}>
              <ToolbarContext value={{ ...place, room: "sheet" }}>{filters}</ToolbarContext>
              <div ref={setSheet} className="flex flex-col gap-2 empty:hidden" />
            </ToolSheet>
          )}
    </div>
  );
  const buttons = hasButtons && (
    <div key="buttons" ref={nextFocusRef} className="ms-auto flex min-w-0 items-center gap-2">
      {actions}
      {main}
    </div>
  );
  return (
    <ToolbarContext value={place}>
      <div ref={root} className="flex flex-wrap items-center gap-x-2 gap-y-3">
        {hasTwoRows ? [head, buttons, notices, tools] : [head, tools, buttons, notices]}
      </div>
    </ToolbarContext>
  );
}

type ToolSheetProps = { isOpen: boolean; onOpenChange: (isOpen: boolean) => void; children: ReactNode };

function ToolSheet({ isOpen, onOpenChange, children }: ToolSheetProps) {
  const t = useTranslations("toolbar");
  const late = useLateCode(loadBottomSheet, isOpen || undefined);
  return (
    <>
      <Button
        variant="outline"
        size="chat"
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => onOpenChange(true)}
        className="h-(--control-tool) border-white"
      >
        <SlidersHorizontal aria-hidden="true" />
        {t("filter")}
      </Button>
      {late && (
        <late.BottomSheet open={isOpen} onOpenChange={onOpenChange} title={t("filter")}>
          <div className="flex flex-col gap-2 [&_[role=tablist]]:grid [&_[role=tablist]]:h-auto [&_[role=tablist]]:grid-cols-2">
            {children}
          </div>
        </late.BottomSheet>
      )}
    </>
  );
}

/** From these widths on. The page's margins are not counted. */
const ROOMS = [
  { room: "wide", width: 1050 },
  { room: "narrow", width: 860 },
  { room: "tight", width: 600 },
  { room: "phone", width: 0 },
] as const satisfies { room: ToolbarRoom; width: number }[];

/** More than one row of tools is higher than this. */
const ONE_ROW_HEIGHT = 60;

/** Pages are narrower than the window beside a panel or a sidebar, so the toolbar measures itself. */
function useRoom() {
  const root = useRef<HTMLDivElement>(null);
  const tools = useRef<HTMLDivElement>(null);
  const [room, setRoom] = useState<ToolbarRoom>("wide");
  useLayoutEffect(() => {
    const toolbar = root.current;
    if (!toolbar) return;
    const measure = () => {
      for (const { room, width } of ROOMS) {
        if (toolbar.clientWidth < width) continue;
        // It is told before the first picture, which shall already be right.
        flushSync(() => setRoom(room));
        // In some languages the same tools need more room.
        if (room === "tight" || (tools.current?.offsetHeight ?? 0) < ONE_ROW_HEIGHT) break;
      }
    };
    const observer = new ResizeObserver(measure);
    observer.observe(toolbar);
    // Until its own font is there, the page shows a wider one.
    document.fonts.addEventListener("loadingdone", measure);
    return () => {
      observer.disconnect();
      document.fonts.removeEventListener("loadingdone", measure);
    };
  }, []);
  return { root, tools, room };
}
