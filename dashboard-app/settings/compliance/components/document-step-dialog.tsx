/*
 * Puts the document form of one paper into a drawer. `useFleetDocumentStep` supplies the title,
 * hint, body and button actions, and this component adds the frame and the ways out. While an
 * upload runs, the close and back buttons are disabled. The callbacks `onDone` and `onUploaded` go
 * to the hook, whereas closing is handled here.
 */
import { ArrowLeft } from "lucide-react";
import type { DocumentPageId } from "#app/fleet-admin/company";
import { useFleetDocumentStep } from "#app/fleet-admin/verification";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";

type DocumentStepDialogProps = {
  step: DocumentPageId;
  isForNewVersion?: boolean;
  onClose: () => void;
  onDone?: () => void;
  /**
   * Kept apart from `onDone` so that a caller can move to another paper after an upload, as the
   * carrier dialog does.
   */
  onUploaded: () => void;
  /** Names what a button leads back to. */
  backLabel?: string;
};

/** One paper beside the page: what it must show, and the way to hand it in. */
export function DocumentStepDialog({
  step,
  isForNewVersion,
  onClose,
  onDone = onClose,
  onUploaded,
  backLabel,
}: DocumentStepDialogProps) {
  const t = useTranslations("common");
  // The same `form` object drives header, body and footer, so the shown paper changes with `step`.
  const form = useFleetDocumentStep({ step, isForNewVersion, onDone, onUploaded });
  const { primaryAction, secondaryAction, uploading } = form;
  // The back button is a `DrawerClose`, so it leaves through the same `onOpenChange` as the close
  // button and ends in `onClose`. What lies behind it is up to the caller. The second footer
  // button appears only when the form offers a second action.
  return (
    <Drawer open onOpenChange={(isOpen) => isOpen || onClose()} isChanged={form.isChanged} isSaving={uploading}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader
          title={form.title}
          description={form.hint}
          closeLabel={t("close")}
          closeDisabled={uploading}
        />
        <DrawerPanelBody>
          {backLabel && (
            <DrawerClose render={<Button variant="ghost" size="chat" className="-ms-3 mb-3" disabled={uploading} />}>
              <ArrowLeft aria-hidden="true" className="size-4" />
              {backLabel}
            </DrawerClose>
          )}
          {form.body}
        </DrawerPanelBody>
        <DrawerPanelFooter>
          <Button size="sm" className="px-4" disabled={primaryAction.disabled} onClick={() => primaryAction.onClick()}>
            {primaryAction.label}
          </Button>
          {secondaryAction && (
            <Button
              variant="outline"
              size="sm"
              className="px-4"
              disabled={secondaryAction.disabled}
              onClick={() => secondaryAction.onClick()}
            >
              {secondaryAction.label}
            </Button>
          )}
        </DrawerPanelFooter>
      </DrawerPanel>
    </Drawer>
  );
}
