import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { ConfirmDialog, Drawer, DrawerBackdrop, DrawerPanel } from "#ui/overlays";
import { TourEditor, type TourEditorProps } from "./tour-editor";

type TourEditDrawerProps = Omit<TourEditorProps, "onDirtyChange"> & { open: boolean };

/** The editor of a tour. It asks before changes are lost. */
export function TourEditDrawer({ open, onClose, ...props }: TourEditDrawerProps) {
  const t = useTranslations("tourSheet.edit");
  const [isDirty, setDirty] = useState(false);
  const [isAsking, setAsking] = useState(false);
  function close(): void {
    setDirty(false);
    setAsking(false);
    onClose();
  }
  return (
    <Drawer
      open={open}
      onOpenChange={(isOpen) => {
        if (isOpen) return;
        if (isDirty) setAsking(true);
        else close();
      }}
    >
      <DrawerBackdrop />
      <DrawerPanel className="max-w-(--drawer-order)">
        {open && <TourEditor key={props.tour.id} {...props} onClose={close} onDirtyChange={setDirty} />}
      </DrawerPanel>
      <ConfirmDialog
        open={isAsking}
        title={t("discard.title")}
        cancelLabel={t("confirm.keep")}
        confirmLabel={t("discard.confirm")}
        onConfirm={close}
        onClose={() => setAsking(false)}
      />
    </Drawer>
  );
}
