import { Drawer, DrawerBackdrop, DrawerPanel } from "#ui/overlays";
import { TourEditor, type TourEditorProps } from "./tour-editor";

/** The editor of a tour. */
export function TourEditDrawer({ open, ...props }: TourEditorProps & { open: boolean }) {
  return (
    <Drawer open={open} onOpenChange={(isOpen) => isOpen || props.onClose()}>
      <DrawerBackdrop />
      <DrawerPanel className="max-w-(--drawer-order)">
        {open && <TourEditor key={props.tour.id} {...props} />}
      </DrawerPanel>
    </Drawer>
  );
}
