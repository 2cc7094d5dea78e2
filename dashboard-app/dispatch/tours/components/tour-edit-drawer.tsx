/*
 * Holds the tour editor in a drawer and bridges the time in which its choices are not there yet.
 * With choices the editor is mounted; without them the drawer shows its own header and the state
 * of the reading instead.
 */
import type { Reading } from "#app/runtime/reading";
import { type TourChoices, TourChoicesNotRead } from "#app/tours";
import { useTranslations } from "#ui/environment";
import { Drawer, DrawerBackdrop, DrawerPanel, DrawerPanelBody, DrawerPanelHeader } from "#ui/overlays";
import { TourEditor, type TourEditorProps } from "./tour-editor";

/**
 * The editor needs choices that have been read, while the drawer takes the reading itself, so the
 * type is swapped here.
 */
type TourEditDrawerProps = Omit<TourEditorProps, "choices"> & { open: boolean; choices: Reading<TourChoices> };

/** The editor of a tour. */
export function TourEditDrawer({ open, choices, ...props }: TourEditDrawerProps) {
  const t = useTranslations("tourSheet");
  // The editor is mounted only while the drawer is open, so closing drops its component state. The
  // key does the same for another tour's id: edits to one tour cannot carry over to the next. A
  // newer version of the same tour keeps the editor mounted.
  return (
    <Drawer open={open} onOpenChange={(isOpen) => isOpen || props.onClose()}>
      <DrawerBackdrop />
      <DrawerPanel className="max-w-(--drawer-order)">
        {open && choices.data && <TourEditor key={props.tour.id} {...props} choices={choices.data} />}
        {open && !choices.data && (
          <>
            <DrawerPanelHeader title={t("actions.edit")} closeLabel={t("edit.close")} />
            <DrawerPanelBody>
              <TourChoicesNotRead choices={choices} />
            </DrawerPanelBody>
          </>
        )}
      </DrawerPanel>
    </Drawer>
  );
}
