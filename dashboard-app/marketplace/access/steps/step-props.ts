import type { ReactNode } from "react";
import type { PlatformAccessPage, PlatformAccessView } from "../rules/access-pages";

/** What every page of the application gets. */
export type PlatformAccessStepProps = {
  page: PlatformAccessPage;
  pages: readonly PlatformAccessPage[];
  /** Goes on to the next open step. */
  onAdvance: () => void;
  onBack: (() => void) | undefined;
  onOpen: (view: PlatformAccessView) => void;
  /** What the reviewers want corrected, for the page that is meant. */
  notice: ReactNode;
};
