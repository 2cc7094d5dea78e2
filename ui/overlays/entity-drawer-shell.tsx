/*
 * Shows one record in a drawer and swaps the content by `state`, while the drawer and its panel
 * stay in place. The caller loads the record, owns `open` and supplies the content for each state.
 * Once the state is `ready`, header, actions and footer keep their place and only the body between
 * them scrolls.
 */
import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { DRAWER_HEADER_OFFSET_CLASS, DRAWER_PANEL_CLASS, Drawer } from "./drawer";
import { SideDrawerContent } from "./side-drawer-content";

export type EntityDrawerShellProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  state: "loading" | "error" | "ready";
  /**
   * Chooses between two maximum widths set as CSS variables; below those the panel takes the full
   * width.
   */
  width?: "md" | "lg";
  header: ReactNode;
  actions?: ReactNode;
  footer?: ReactNode;
  children: ReactNode;
  /**
   * Replaces header, actions, body and footer alike, as `errorContent` does, so both should bring
   * their own title for the drawer, as `DrawerErrorState` does.
   */
  skeleton: ReactNode;
  errorContent: ReactNode;
  /** Told to assistive technology, normally the name of the record once it is there. */
  liveMessage?: string | undefined;
};

/** The details of one record beside its list: while they load, when they cannot be had, and when they are there. */
export function EntityDrawerShell({
  open,
  onOpenChange,
  state,
  width = "md",
  header,
  actions,
  footer,
  children,
  skeleton,
  errorContent,
  liveMessage = "",
}: EntityDrawerShellProps) {
  // The status region stands outside the switch on `state`, because screen readers announce
  // changes in a live region that is already there; one inserted together with its text may go
  // unread.
  return (
    <Drawer open={open} onOpenChange={onOpenChange}>
      <SideDrawerContent
        className={cn(
          "w-full",
          width === "lg" ? "max-w-(--drawer-order)" : "max-w-(--drawer-detail)",
          DRAWER_PANEL_CLASS,
        )}
        viewportClassName={DRAWER_HEADER_OFFSET_CLASS}
      >
        <div className="flex h-full min-h-0 flex-col" aria-busy={state === "loading"}>
          <div role="status" aria-live="polite" className="sr-only">
            {liveMessage}
          </div>
          {state === "loading" && skeleton}
          {state === "error" && errorContent}
          {state !== "loading" && state !== "error" && (
            <>
              <div className="border-trovela-creme border-b py-5 ps-6 pe-14">{header}</div>
              {actions && <div className="flex flex-wrap gap-2 border-trovela-creme border-b px-6 py-3">{actions}</div>}
              <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto">{children}</div>
              {footer && <div className="flex gap-3 border-trovela-creme border-t px-6 py-4">{footer}</div>}
            </>
          )}
        </div>
      </SideDrawerContent>
    </Drawer>
  );
}
