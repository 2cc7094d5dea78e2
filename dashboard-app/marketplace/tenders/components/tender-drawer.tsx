import { useEffect } from "react";
import { createLazyClientComponent } from "#app/runtime";
import { Drawer, DrawerPanel } from "#ui/overlays";
import type { TenderInvitationDrawerContentProps } from "./tender-drawer-content";

const loadContent = () => import("./tender-drawer-content").then((content) => content.TenderInvitationDrawerContent);
const TenderInvitationDrawerContent = createLazyClientComponent<TenderInvitationDrawerContentProps>(loadContent);

type TenderInvitationDrawerProps = {
  organizationId: string | null | undefined;
  tenderId: string | null | undefined;
  onOpenChange: (open: boolean) => void;
};

/** One tender beside the board that lists it. */
export function TenderInvitationDrawer({ organizationId, tenderId, onOpenChange }: TenderInvitationDrawerProps) {
  useEffect(() => {
    // Whoever sees tenders is likely to open one; a failed load is tried again then.
    if (organizationId) loadContent().catch(() => {});
  }, [organizationId]);
  return (
    <Drawer open={Boolean(organizationId && tenderId)} onOpenChange={onOpenChange} modal={false}>
      <DrawerPanel className="max-w-[54rem]">
        {organizationId && tenderId && (
          <TenderInvitationDrawerContent
            key={tenderId}
            organizationId={organizationId}
            tenderId={tenderId}
            onClose={() => onOpenChange(false)}
          />
        )}
      </DrawerPanel>
    </Drawer>
  );
}
