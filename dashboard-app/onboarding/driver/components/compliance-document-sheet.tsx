/*
 * Shows the drawer in which a driver hands in the papers of one category. The category decides
 * everything: null closes the drawer, the profile photo gets the phone capture, and the others get
 * one upload slot for each entry in the slots table. Nothing about the papers is stored here;
 * picked files and the chosen identity type go out through `actions`, and what is already uploaded
 * comes in through `compliance`.
 */
import { ProfilePhotoPhoneCapture } from "#app/session/phone-photo";
import { IDENTITY_DOCUMENT_TYPES } from "#sdk/forms";
import { useTranslations } from "#ui/environment";
import { SelectField } from "#ui/fields";
import { Button } from "#ui/foundation";
import {
  Drawer,
  DrawerBackdrop,
  DrawerPanel,
  DrawerPanelBody,
  DrawerPanelFooter,
  DrawerPanelHeader,
} from "#ui/overlays";
import type { ComplianceActions } from "../data/use-compliance-actions";
import { type ComplianceSlotType, documentInSlot, identityDocumentTypeOf } from "../rules/driver-documents";
import type { DriverCompliance } from "../rules/driver-onboarding-draft";
import { CATEGORY_SHEETS, CATEGORY_SLOTS, type ComplianceCategory } from "./compliance-categories";
import { ComplianceDocumentSlot } from "./compliance-document-slot";
import { TradeLicenseHelp } from "./trade-license-help";

type ComplianceDocumentSheetProps = {
  /** Null while no sheet is open. */
  category: ComplianceCategory | null;
  compliance: DriverCompliance | undefined;
  /**
   * Carries the upload functions as well as the slot that is uploading now, which locks the
   * others.
   */
  actions: ComplianceActions;
  userName: string;
  photoUrl: string;
  isBusy: boolean;
  onPhotoUpdated: () => void;
  onClose: () => void;
};

/** Where one kind of paper is uploaded. */
export function ComplianceDocumentSheet({ category, onClose, ...content }: ComplianceDocumentSheetProps) {
  const t = useTranslations("driverOnboarding.compliance");
  const tApplication = useTranslations("driverApplication");
  // The drawer does not close itself. It only reports the wish through `onClose`, and the parent
  // has to set the category to null.
  return (
    <Drawer open={category !== null} onOpenChange={(isOpen) => !isOpen && onClose()}>
      <DrawerBackdrop />
      <DrawerPanel>
        {category && (
          <>
            <DrawerPanelHeader
              title={t(`sheets.${CATEGORY_SHEETS[category]}.title`)}
              description={t(`sheets.${CATEGORY_SHEETS[category]}.description`)}
              closeLabel={tApplication("close")}
            />
            <DrawerPanelBody className="flex flex-col gap-8">
              {category === "profile_photo" ? (
                <PhotoContent {...content} />
              ) : (
                <DocumentContent category={category} {...content} />
              )}
            </DrawerPanelBody>
            <DrawerPanelFooter>
              <Button size="sm" onClick={onClose}>
                {t("cta")}
              </Button>
            </DrawerPanelFooter>
          </>
        )}
      </DrawerPanel>
    </Drawer>
  );
}

/**
 * The sheet keeps the category and the closing to itself and passes the rest on unchanged; each
 * kind of content picks what it needs.
 */
type ContentProps = Omit<ComplianceDocumentSheetProps, "category" | "onClose">;

function PhotoContent({ userName, photoUrl, onPhotoUpdated }: ContentProps) {
  const t = useTranslations("driverOnboarding.compliance.sheets.profilePhoto");
  const [firstName = "", ...rest] = userName.trim().split(/\s+/);
  return (
    <>
      <p className="text-sm text-trovela-grey">{t("example")}</p>
      <ProfilePhotoPhoneCapture
        initiallyOpen
        avatarUrl={photoUrl.trim()}
        firstName={firstName || "Trovela"}
        lastName={firstName ? rest.join(" ") : "Driver"}
        onAvatarUpdated={onPhotoUpdated}
      />
    </>
  );
}

function DocumentContent({
  category,
  compliance,
  actions,
  isBusy,
}: ContentProps & { category: Exclude<ComplianceCategory, "profile_photo"> }) {
  const t = useTranslations("driverOnboarding.compliance");
  // There is one such slot for the whole sheet. While it is set, every slot and the choice of
  // identity document are disabled, but only the slot that matches in type and page shows
  // progress. Without the page, both pages of a trade license would seem to upload.
  const { uploadingSlot } = actions;
  // Read from the compliance data and not kept in a state here, so a new choice shows once that
  // data carries it.
  const identityType = identityDocumentTypeOf(compliance);
  // While this holds, the second page shows a note in place of its upload, and the help for
  // drivers without the paper stands below.
  const lacksFirstPage = !documentInSlot(compliance, "trade_license");

  /** What the example shows. */
  function caption(slot: ComplianceSlotType): string {
    // A trade license has no sides and falls into "exampleBack" here, which does no harm because
    // its caption below ignores `side`.
    const side = slot.endsWith("_front") ? "exampleFront" : "exampleBack";
    if (category === "driver_license") return t(`sheets.driverLicense.${side}`);
    if (category === "identity") return t(`sheets.identity.${side}`, { docType: t(`identityTypes.${identityType}`) });
    return t("sheets.tradeLicense.example");
  }

  return (
    <>
      {category === "identity" && (
        <SelectField
          id="driver-identity-document-type"
          size="sm"
          label={t("identityType")}
          value={identityType}
          options={IDENTITY_DOCUMENT_TYPES.map((value) => ({ value, label: t(`identityTypes.${value}`) }))}
          disabled={isBusy || uploadingSlot !== null}
          onValueChange={actions.confirmIdentityDocumentType}
        />
      )}
      {CATEGORY_SLOTS[category].map(([slot, pageIndex]) => (
        <ComplianceDocumentSlot
          key={`${slot}-${pageIndex}`}
          slot={slot}
          pageIndex={pageIndex}
          compliance={compliance}
          isUploading={uploadingSlot?.type === slot && uploadingSlot.pageIndex === pageIndex}
          disabled={isBusy || uploadingSlot !== null}
          caption={caption(slot)}
          {...(category === "trade_license" && {
            label: t(pageIndex === 0 ? "tradeFirstPage" : "tradeSecondPage"),
            disabledNote: pageIndex === 1 && lacksFirstPage ? t("tradeSecondPageRequiresPrimary") : undefined,
          })}
          onPick={(file) => actions.uploadComplianceDocument(slot, file, pageIndex)}
        />
      ))}
      {category === "driver_license" && <p className="text-sm text-trovela-grey">{t("licenceCheckNotice")}</p>}
      {category === "trade_license" && lacksFirstPage && <TradeLicenseHelp />}
    </>
  );
}
