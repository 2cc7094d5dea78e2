import { type ReactNode, useEffect } from "react";
import type { PlatformAccessPage, PlatformAccessView } from "../rules/access-pages";

/** What every page of the application gets. */
export type PlatformAccessStepProps = {
  page: PlatformAccessPage;
  pages: readonly PlatformAccessPage[];
  /** Goes on to the next open step. */
  onAdvance: () => void;
  onBack: (() => void) | undefined;
  onOpen: (view: PlatformAccessView) => void;
  onDirtyChange: (isDirty: boolean) => void;
  /** What the reviewers want corrected, for the page that is meant. */
  notice: ReactNode;
};

/** Tells the application whether something on the page is not saved. */
export function useReportDirty(isDirty: boolean, onDirtyChange: (isDirty: boolean) => void): void {
  useEffect(() => {
    onDirtyChange(isDirty);
    return () => onDirtyChange(false);
  }, [isDirty, onDirtyChange]);
}
