/*
 * Wraps the business pages in the workspace frame and tells it which of them scroll by themselves.
 */
import type { ReactNode } from "react";
import { usePathname } from "#app/runtime";
import { BUSINESS_ADMINISTRATION_PATHS } from "../header/dashboard-tabs";
import { WorkspaceFrame } from "./workspace-frame";

/**
 * Looked for anywhere in the path, so `/settings` also covers `/business/settings/team`.
 */
const PAGES_THAT_SCROLL_THEMSELVES = [
  "/settings",
  "/business/inbox",
  "/business/billing",
  ...BUSINESS_ADMINISTRATION_PATHS,
];

export function BusinessWorkspaceLayout({ children }: { children: ReactNode }) {
  const pathname = usePathname();
  // Compared as a whole, since the other business addresses begin with the same text.
  const isHome = pathname === "/business";
  return (
    <WorkspaceFrame
      activeRole="business"
      scrollsItself={isHome || PAGES_THAT_SCROLL_THEMSELVES.some((path) => pathname.includes(path))}
      className={isHome ? "overscroll-contain" : undefined}
    >
      {children}
    </WorkspaceFrame>
  );
}
