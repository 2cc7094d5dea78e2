/*
 * Draws a tile with an icon, a title and a description, as a link or as a button depending on
 * whether it has an address. Both forms share the same content and look.
 */
import type { LucideIcon } from "lucide-react";
import { DashboardLink } from "#app/runtime";
import { cn } from "#ui/foundation";

/**
 * Exported so that other triggers, such as the hotline button, can look like a tile.
 */
export const helpTile =
  "flex w-full items-center gap-3 rounded-xl border bg-white p-4 text-start text-sm outline-none hover:bg-trovela-surface focus-visible:ring-2 focus-visible:ring-trovela-blue";

type HelpActionTileProps = {
  icon: LucideIcon;
  title: string;
  description: string;
  /** Without an address the tile is a button. */
  href?: string;
  onClick?: () => void;
};

/** One way to get help. */
export function HelpActionTile({ icon: Icon, title, description, href, onClick }: HelpActionTileProps) {
  const content = (
    <>
      <Icon aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
      <span className="flex min-w-0 flex-col">
        <span className="font-medium">{title}</span>
        <span className="text-trovela-grey text-xs">{description}</span>
      </span>
    </>
  );
  // An empty address counts as none. onClick is used only in this form; a link ignores it.
  if (!href) {
    return (
      <button type="button" onClick={onClick} className={cn(helpTile)}>
        {content}
      </button>
    );
  }
  const newTab = href.startsWith("http") && { target: "_blank", rel: "noopener noreferrer" };
  return (
    <DashboardLink href={href} {...newTab} className={cn(helpTile)}>
      {content}
    </DashboardLink>
  );
}
