/*
 * Puts the tax profile form into a side drawer. The outer component counts openings and uses the
 * count as a key, so each opening mounts a new form. The inner one takes title, body, main action
 * and the typed and saving flags from the model hook and lays them out. A fleet variant fixes the
 * mode and wording and passes the rest through.
 */
import { useState } from "react";
import { DiscardChangesDialog } from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { type TaxProfileDrawerOptions, useTaxProfileDrawerModel } from "./use-tax-profile-drawer-model";

export type OrganizationTaxProfileDrawerProps = Omit<TaxProfileDrawerOptions, "enabled" | "onSuccess"> & {
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
  onSuccess?: () => void;
};

/** Changes a company's tax details beside the page. Each opening is a form of its own: what was discarded is gone. */
export function OrganizationTaxProfileDrawer(props: OrganizationTaxProfileDrawerProps) {
  const [{ wasOpen, opening }, setOpening] = useState({ wasOpen: props.open, opening: 0 });
  // State is set during rendering, so React renders again before the children see an old key.
  // Storing the new open value ends the loop. Starting closed, the count goes 0, 1 on opening,
  // stays 1 on closing and becomes 2 on the next opening; closing therefore keeps the mounted
  // form.
  if (wasOpen !== props.open) setOpening({ wasOpen: props.open, opening: opening + (props.open ? 1 : 0) });
  return <TaxProfileDrawer key={opening} {...props} />;
}

/**
 * Passes on requests to close and ignores those to open, because the parent owns the open state.
 */
function TaxProfileDrawer({ open, onOpenChange, onSuccess, ...options }: OrganizationTaxProfileDrawerProps) {
  const t = useTranslations("common");
  const { title, description, body, primaryAction, typed, saving } = useTaxProfileDrawerModel({
    ...options,
    enabled: open,
    // The caller's handler runs before the drawer is told to close.
    onSuccess: () => {
      onSuccess?.();
      onOpenChange(false);
    },
  });
  return (
    <Drawer
      open={open}
      onOpenChange={(isOpen) => isOpen || onOpenChange(false)}
      isChanged={typed}
      isSaving={saving}
      Question={DiscardChangesDialog}
    >
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={title} closeLabel={t("close")} closeDisabled={saving} />
        <DrawerPanelBody>
          {description && <p className="mb-6 text-sm text-trovela-grey">{description}</p>}
          {body}
        </DrawerPanelBody>
        <DrawerPanelFooter>
          <DrawerClose render={<Button variant="outline" size="sm" className="px-4" disabled={saving} />}>
            {t("close")}
          </DrawerClose>
          {primaryAction && (
            <Button size="sm" className="px-4" disabled={primaryAction.disabled} onClick={primaryAction.onClick}>
              {primaryAction.label}
            </Button>
          )}
        </DrawerPanelFooter>
      </DrawerPanel>
    </Drawer>
  );
}

type FleetTaxProfileDrawerProps = Pick<OrganizationTaxProfileDrawerProps, "focus" | "open" | "onOpenChange"> & {
  organizationId?: string;
};

/** The same where a fleet completes what the marketplace asks for. */
export function FleetTaxProfileDrawer(props: FleetTaxProfileDrawerProps) {
  const t = useTranslations("fleetMarketplaceReadiness");
  // The fixed props follow the spread, so a caller's values cannot replace them.
  return (
    <OrganizationTaxProfileDrawer
      {...props}
      mode="save"
      title={t("items.TAX_PROFILE.title")}
      primaryActionLabel={t("form.continue")}
    />
  );
}
