import type { ReactNode } from "react";
import { usePathname } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { DRAWER_HEADER_OFFSET_CLASS, Drawer, DrawerBackdrop, DrawerPanel } from "#ui/overlays";

const LIST = "/fleet/invoices";

type FleetInvoicesLayoutProps = {
  list: ReactNode;
  /** The page that opens over the list: an invoice, a new one, an import. */
  children: ReactNode;
  /** Asked to close the page over the list. */
  onClose: () => void;
};

export function FleetInvoicesLayout({ list, children, onClose }: FleetInvoicesLayoutProps) {
  const t = useTranslations("fleetHeader.tabs");
  const isSubPageOpen = usePathname() !== LIST;
  return (
    <div className="thin-scrollbar h-full overflow-y-auto bg-white">
      {list}
      <Drawer open={isSubPageOpen} onOpenChange={(isOpen) => !isOpen && onClose()}>
        <DrawerBackdrop className={DRAWER_HEADER_OFFSET_CLASS} />
        <DrawerPanel aria-label={t("invoices")} className="max-w-(--drawer-document)">
          {isSubPageOpen && children}
        </DrawerPanel>
      </Drawer>
    </div>
  );
}
