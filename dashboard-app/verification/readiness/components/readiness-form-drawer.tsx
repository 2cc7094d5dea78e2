import type { ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { DiscardChangesDialog } from "./discard-changes-dialog";

export type ReadinessFormAction = {
  label: string;
  disabled?: boolean | undefined;
  /** May answer whether something was saved. */
  // biome-ignore lint/suspicious/noConfusingVoidType: most actions answer nothing
  onClick: () => Promise<boolean> | void;
};

/** A form of the fleet's application, to be shown in a drawer or as a page. */
export type ReadinessForm = {
  title: string;
  description?: string | undefined;
  body: ReactNode;
  /** Something was typed that is not saved. */
  dirty: boolean;
  primaryAction?: ReadinessFormAction | undefined;
  secondaryAction?: ReadinessFormAction | undefined;
};

type ReadinessFormDrawerProps = {
  form: ReadinessForm;
  open?: boolean;
  onClose: () => void;
  onSaved?: () => void;
  /** For example while the form is being saved. */
  closeBlocked?: boolean;
};

/** Shows a form beside the page and asks before it throws changes away. */
export function ReadinessFormDrawer({
  form,
  open = true,
  onClose,
  onSaved,
  closeBlocked = false,
}: ReadinessFormDrawerProps) {
  const t = useTranslations("common");

  async function run({ onClick }: ReadinessFormAction) {
    if (await onClick()) onSaved?.();
  }
  const { primaryAction, secondaryAction } = form;

  return (
    <Drawer
      open={open}
      onOpenChange={(isOpen) => isOpen || onClose()}
      isChanged={form.dirty}
      isSaving={closeBlocked}
      Question={DiscardChangesDialog}
    >
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={form.title} description={form.description} closeLabel={t("close")} />
        <DrawerPanelBody>{form.body}</DrawerPanelBody>
        <DrawerPanelFooter>
          <DrawerClose render={<Button variant="outline" size="sm" className="px-4" />}>{t("close")}</DrawerClose>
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
          {primaryAction && (
            <Button size="sm" className="px-4" disabled={primaryAction.disabled} onClick={() => run(primaryAction)}>
              {primaryAction.label}
            </Button>
          )}
        </DrawerPanelFooter>
      </DrawerPanel>
    </Drawer>
  );
}
