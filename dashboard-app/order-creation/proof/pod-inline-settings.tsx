/*
 * Puts the proof policy editor into a side drawer behind a button, and wraps that button in a form
 * block with optional heading and requirement chips. The policy is controlled from outside: value
 * comes in, and each edit leaves through onChange while the drawer is still open. The block takes
 * off its own display switches and passes the remaining props through the sheet to the editor
 * unchanged.
 */
import { Settings2, X } from "lucide-react";
import { useState } from "react";
import {
  ProofOfDeliveryPolicyEditor,
  type ProofOfDeliveryPolicyEditorProps,
} from "#app/transport-documents/proof-policy";
import { useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { Drawer, DrawerTitle, SideDrawerContent } from "#ui/overlays";
import { PodRequirementChips } from "./pod-requirement-chips";

/**
 * Picked from the editor's own props because the sheet spreads them straight into it. A name added
 * to this list reaches the editor without further wiring.
 */
type PodSettingsSheetProps = Pick<
  ProofOfDeliveryPolicyEditorProps,
  "value" | "onChange" | "signedDeliveryNoteLocked" | "paidRequirementsUpsell" | "arrivalLocationCheck"
>;

/** Changes the proof of this one order. Each change counts at once. */
export function PodSettingsSheet(props: PodSettingsSheetProps) {
  const t = useTranslations("dashboardPlaceOrder.podInline");
  // Visibility is all that is kept here. The cross, the wide button at the bottom and the drawer
  // itself reset the same flag, and none of them commits or reverts an edit.
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button variant="outline" size="chat" onClick={() => setOpen(true)}>
        <Settings2 aria-hidden="true" />
        {t("buttonLabel")}
      </Button>
      <Drawer open={isOpen} onOpenChange={setOpen} swipeDirection="left">
        <SideDrawerContent side="left" showBackdrop className="max-w-160">
          <DrawerTitle className="sr-only">{t("title")}</DrawerTitle>
          <div className="flex justify-end px-3 pt-3">
            <Button
              variant="ghost"
              className="size-10"
              aria-label={t("closeButton")}
              title={t("closeButton")}
              onClick={() => setOpen(false)}
            >
              <X aria-hidden="true" />
            </Button>
          </div>
          <div className="thin-scrollbar min-h-0 flex-1 overflow-y-auto px-6 pb-6">
            <ProofOfDeliveryPolicyEditor {...props} />
          </div>
          <div className="border-trovela-creme border-t px-6 py-4">
            <Button className="w-full" onClick={() => setOpen(false)}>
              {t("saveButton")}
            </Button>
          </div>
        </SideDrawerContent>
      </Drawer>
    </>
  );
}

/**
 * The three switches default to true. The description sits inside the heading block, so
 * showHeading={false} hides it too, whatever showDescription says. InternalProofSection turns off
 * heading and chips because it shows its own.
 */
type PodInlineSettingsProps = PodSettingsSheetProps & {
  showHeading?: boolean;
  showDescription?: boolean;
  showChips?: boolean;
};

/** The proof of an order in a form: what is asked for, and the way to change it. */
export function PodInlineSettings({
  showHeading = true,
  showDescription = true,
  showChips = true,
  ...settings
}: PodInlineSettingsProps) {
  const t = useTranslations("dashboardPlaceOrder.podInline");
  return (
    <div className="flex flex-wrap items-center gap-3">
      {showHeading && (
        <div className="w-full text-sm">
          <h3 className="font-medium">{t("title")}</h3>
          {showDescription && <p className="text-trovela-grey">{t("description")}</p>}
        </div>
      )}
      {showChips && <PodRequirementChips value={settings.value} />}
      <PodSettingsSheet {...settings} />
    </div>
  );
}
