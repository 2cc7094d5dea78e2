import { useEffect, useState } from "react";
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
  // The tender stays in view while its drawer closes.
  const [shownId, setShownId] = useState(tenderId);
  if (tenderId && tenderId !== shownId) setShownId(tenderId);
  return (
    <Drawer open={Boolean(organizationId && tenderId)} onOpenChange={onOpenChange} modal={false}>
      <DrawerPanel className="max-w-[54rem]">
        {organizationId && shownId && (
          <TenderInvitationDrawerContent
            key={shownId}
            organizationId={organizationId}
            tenderId={shownId}
            onClose={() => onOpenChange(false)}
          />
        )}
      </DrawerPanel>
    </Drawer>
  );
}
