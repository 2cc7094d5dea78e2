/*
 * Describes each kind of paper in tables keyed by category: its icon, its texts and the slots its
 * files go into. The slots table drives both the upload sheet and the check for completeness, so a
 * slot added there is at once asked for and required.
 */
import { Car, FileText, IdCard, UserRound } from "lucide-react";
import { type ComplianceSlotType, documentInSlot, type IdentityDocumentType } from "../rules/driver-documents";
import type { DriverCompliance } from "../rules/driver-onboarding-draft";

/** The papers that a driver hands in, in the order in which they are asked for. */
export const COMPLIANCE_CATEGORIES = ["profile_photo", "driver_license", "identity", "trade_license"] as const;

export type ComplianceCategory = (typeof COMPLIANCE_CATEGORIES)[number];

export const CATEGORY_ICONS = {
  profile_photo: UserRound,
  driver_license: Car,
  identity: IdCard,
  trade_license: FileText,
} as const;

/** Where the texts of a category stand. */
export const CATEGORY_SHEETS = {
  profile_photo: "profilePhoto",
  driver_license: "driverLicense",
  identity: "identity",
  trade_license: "tradeLicense",
} as const;

/**
 * A slot is a type together with a page. The trade license uses one type for two pages, so the
 * type alone does not identify a slot.
 */
export const CATEGORY_SLOTS: Readonly<Record<ComplianceCategory, readonly [ComplianceSlotType, pageIndex: number][]>> =
  {
    profile_photo: [],
    driver_license: [
      ["driver_license_front", 0],
      ["driver_license_back", 0],
    ],
    identity: [
      ["identity_front", 0],
      ["identity_back", 0],
    ],
    trade_license: [
      ["trade_license", 0],
      ["trade_license", 1],
    ],
  };

/**
 * The photo needs its own branch: its list of slots is empty, and `every` on an empty list is
 * true, which would call it complete without a photo. A trade license needs both pages.
 */
export const isCategoryComplete = (
  category: ComplianceCategory,
  compliance: DriverCompliance | undefined,
  hasProfilePhoto: boolean,
): boolean =>
  category === "profile_photo"
    ? hasProfilePhoto
    : CATEGORY_SLOTS[category].every(([slot, pageIndex]) => documentInSlot(compliance, slot, pageIndex));

const EXAMPLES: Partial<Record<ComplianceSlotType, string>> = {
  driver_license_front: "driving-licence-front",
  driver_license_back: "driving-licence-back",
  trade_license: "trade-registration",
};

/**
 * Both sides of a passport show the same picture.
 */
const IDENTITY_EXAMPLES = {
  id_card: { identity_front: "id-card-front", identity_back: "id-card-back" },
  passport: { identity_front: "passport", identity_back: "passport" },
  residence_permit: { identity_front: "residence-permit-front", identity_back: "residence-permit-back" },
} as const;

/** The picture that shows what is asked for. */
export function complianceExample(slot: ComplianceSlotType, identityType: IdentityDocumentType): string | undefined {
  // Identity slots depend on the chosen document too: "identity_back" with "passport" gives
  // "/onboarding/examples/passport.svg".
  const isIdentity = slot === "identity_front" || slot === "identity_back";
  const name = isIdentity ? IDENTITY_EXAMPLES[identityType][slot] : EXAMPLES[slot];
  return name && `/onboarding/examples/${name}.svg`;
}
