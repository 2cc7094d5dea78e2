import { X } from "lucide-react";
import type { ReactNode } from "react";
import { useFormatter, useTranslations } from "#ui/environment";
import { ToggleGroup } from "#ui/fields";
import { cn, Skeleton } from "#ui/foundation";

type ListFrameProps<Group extends string> = {
  title: string;
  /** Unknown while the list loads. */
  count: number | undefined;
  group: Group;
  onGroupChange: (group: Group) => void;
  /** The chips that narrow the list. */
  chips: ReactNode;
  search: ReactNode;
  onClose?: (() => void) | undefined;
  children: ReactNode;
};

/** A list beside the map: what it is, how it is narrowed, and its rows. */
export function ListFrame<Group extends string>({
  title,
  count,
  group,
  onGroupChange,
  chips,
  search,
  onClose,
  children,
}: ListFrameProps<Group>) {
  const t = useTranslations("dispatchBoard");
  const format = useFormatter();
  return (
    <section aria-label={title} className="flex h-full min-h-0 min-w-0 flex-col bg-white text-trovela-navy">
      {/* Where little room is left beside the name, the search wraps into a row of its own. */}
      <header
        className={cn(
          "relative flex min-h-14 shrink-0 flex-wrap items-center gap-2 border-trovela-creme border-b py-2 ps-4",
          onClose ? "pe-12" : "pe-2",
        )}
      >
        <h2 className="font-semibold text-base">{title}</h2>
        {count !== undefined && (
          <span className="rounded-full bg-trovela-creme px-2 font-medium text-xs leading-5 tabular-nums">
            {format.number(count)}
          </span>
        )}
        <div className="min-w-0 grow basis-44 empty:hidden">{search}</div>
        {onClose && (
          <button
            type="button"
            aria-label={t("closeList")}
            onClick={onClose}
            className="absolute end-2 top-2.5 flex size-9 items-center justify-center rounded-md text-trovela-grey outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue"
          >
            <X aria-hidden="true" className="size-4" />
          </button>
        )}
      </header>
      <ToggleGroup
        aria-label={title}
        value={group}
        onValueChange={(next) => onGroupChange(next as Group)}
        className="shrink-0 flex-wrap gap-0 rounded-none border-trovela-creme border-b bg-white px-2 py-1.5"
      >
        {chips}
      </ToggleGroup>
      {children}
    </section>
  );
}

export function ListNotice({ children }: { children: ReactNode }) {
  return (
    <div role="status" className="flex flex-col items-center gap-3 px-6 py-12 text-center text-sm text-trovela-grey">
      {children}
    </div>
  );
}

/** Stands where rows will be, in their size. */
export function ListPlaceholder({ rowClassName }: { rowClassName: string }) {
  return (
    <div aria-hidden="true" className="flex min-h-0 flex-1 flex-col gap-2 overflow-hidden p-2">
      {Array.from({ length: 8 }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: nothing tells them apart.
        <Skeleton key={row} className={rowClassName} />
      ))}
    </div>
  );
}
