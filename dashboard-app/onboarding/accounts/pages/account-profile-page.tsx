import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { ACCOUNT_SELECT_MANUAL_MODE, buildAccountSelectPath, DashboardLink, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";
import { AccountFrame } from "../components/account-frame";

/** The user's own profile, for somebody who has no workspace open. The settings' profile section comes in as `children`. */
export function AccountProfilePage({ children }: { children: ReactNode }) {
  const t = useTranslations("AccountProfile");
  const { locale } = useDashboardLocation();
  return (
    // The page's own title stands right above that of the section.
    <AccountFrame className="max-w-198 [&>section>h2]:sr-only">
      <div className="flex flex-col items-start gap-2">
        <DashboardLink
          href={buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE })}
          className={cn(buttonVariants({ variant: "ghost", size: "sm" }), "-ms-3")}
        >
          <ArrowLeft aria-hidden="true" className="size-4" />
          {t("backToWorkspaces")}
        </DashboardLink>
        <h1 className="font-semibold text-2xl">{t("title")}</h1>
      </div>
      {children}
    </AccountFrame>
  );
}
