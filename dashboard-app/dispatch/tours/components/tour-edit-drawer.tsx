import { useState } from "react";
import { useLeaveGuard } from "#app/runtime/records";
import { Drawer, DrawerBackdrop, DrawerPanel } from "#ui/overlays";
import { TourEditor, type TourEditorProps } from "./tour-editor";

type TourEditDrawerProps = Omit<TourEditorProps, "onDirtyChange"> & { open: boolean };

/** The editor of a tour. It asks before changes are lost. */
export function TourEditDrawer({ open, onClose, ...props }: TourEditDrawerProps) {
  const [isDirty, setDirty] = useState(false);
  function close(): void {
    setDirty(false);
    onClose();
  }
  const guard = useLeaveGuard(open && isDirty, close);
  return (
    <Drawer open={open} onOpenChange={(isOpen) => isOpen || guard.requestClose()}>
      <DrawerBackdrop />
      <DrawerPanel className="max-w-(--drawer-order)">
        {open && <TourEditor key={props.tour.id} {...props} onClose={close} onDirtyChange={setDirty} />}
        {guard.question}
      </DrawerPanel>
    </Drawer>
  );
}
