import type { ReactNode } from "react";
import { Logo } from "#ui/media";
import { OnboardingProfileMenu } from "./onboarding-profile-menu";
import { OnboardingSwitchWorkspaceButton } from "./onboarding-switch-workspace-button";

type OnboardingFrameProps = {
  title: string;
  /** While something is being created, nobody should walk away from it. */
  isBusy?: boolean;
  children: ReactNode;
};

/** Around a registration: the logo, what is being set up, help and the way out. */
export function OnboardingFrame({ title, isBusy, children }: OnboardingFrameProps) {
  return (
    <div className="flex min-h-dvh flex-col bg-trovela-creme">
      <header className="flex h-(--dashboard-header-height) shrink-0 items-center gap-2 border-trovela-creme-dark border-b bg-white px-5">
        <div className="me-auto flex items-center gap-4">
          <Logo />
          <p className="hidden border-trovela-creme-dark border-s ps-4 font-semibold text-sm md:block">{title}</p>
        </div>
        <OnboardingSwitchWorkspaceButton />
        <OnboardingProfileMenu disabled={isBusy} />
      </header>
      <main className="mx-auto flex w-full max-w-160 flex-1 flex-col gap-6 px-4 pt-10 pb-[max(2.5rem,var(--launcher-room,0px))]">
        {children}
      </main>
    </div>
  );
}
