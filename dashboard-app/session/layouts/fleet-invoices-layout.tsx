import type { ReactNode } from "react";
import { useDashboardRouter, usePathname } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Drawer, DrawerPanel } from "#ui/overlays";

const LIST = "/fleet/invoices";

type FleetInvoicesLayoutProps = {
  list: ReactNode;
  /** The page that opens over the list: an invoice, a new one, an import. */
  children: ReactNode;
};

export function FleetInvoicesLayout({ list, children }: FleetInvoicesLayoutProps) {
  const t = useTranslations("fleetHeader.tabs");
  const router = useDashboardRouter();
  const isSubPageOpen = usePathname() !== LIST;
  return (
    <div className="thin-scrollbar h-full overflow-y-auto bg-white">
      {list}
      <Drawer open={isSubPageOpen} onOpenChange={(isOpen) => !isOpen && router.push(LIST)}>
        <DrawerPanel aria-label={t("invoices")} className="max-w-(--drawer-document)">
          {isSubPageOpen && children}
        </DrawerPanel>
      </Drawer>
    </div>
  );
}
