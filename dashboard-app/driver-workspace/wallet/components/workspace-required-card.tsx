/*
 * Shows a notice with a link for switching the workspace; the caller supplies the address, so the
 * card holds no rule about where it leads.
 */
import { DashboardLink } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { buttonVariants, cn } from "#ui/foundation";

/** For somebody whose open workspace is not that of a driver. */
export function WorkspaceRequiredCard({ href }: { href: string }) {
  const t = useTranslations("driverWalletPage.workspaceRequired");
  const tCommon = useTranslations("common");
  // It navigates, so it is a link that only borrows the look of a button.
  return (
    <section className="flex flex-col items-start gap-3 rounded-2xl bg-white p-5">
      <h2 className="font-semibold text-base">{t("title")}</h2>
      <p className="text-sm text-trovela-grey">{t("body")}</p>
      <DashboardLink href={href} className={cn(buttonVariants({ size: "chat" }), "h-10")}>
        {tCommon("switchWorkspace")}
      </DashboardLink>
    </section>
  );
}
