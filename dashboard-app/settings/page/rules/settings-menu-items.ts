/*
 * Turns a workspace's switches and translated labels into the ordered list of menu entries. Small
 * helpers yield an array of one entry or none, and these are spread into the result, so a hidden
 * section leaves no gap. Entries of an organization pass two tests, the organization's switch and
 * their own. The identifiers are shared with the access rules and with the page, which finds its
 * screens by them.
 */
import {
  BellRing,
  Boxes,
  Building2,
  CalendarClock,
  Gift,
  KeyRound,
  Languages,
  Layers,
  type LucideIcon,
  PackageOpen,
  ReceiptText,
  Scale,
  ShieldCheck,
  ShoppingBag,
  UserRound,
  Users,
} from "lucide-react";
import type { useTranslations } from "#ui/environment";

/**
 * The page writes these values into the `section` parameter of the address, so renaming one breaks
 * existing links. `organization`, `organization-billing` and `orders` have no entry in the menu
 * built below.
 */
export type SettingsSection =
  | "profile"
  | "account-type"
  | "location"
  | "organization"
  | "organization-overview"
  | "organization-members"
  | "organization-billing"
  | "organization-compliance"
  | "platform"
  | "invoices"
  | "referrals"
  | "orders"
  | "notifications"
  | "commerce-operations"
  | "shopify"
  | "shopware"
  | "woocommerce"
  | "connectors"
  | "api-keys"
  | "terms";

export type SettingsMenuItem = {
  id: SettingsSection;
  label: string;
  icon: LucideIcon;
  /** The heading it stands under. */
  section: string;
  children?: readonly { id: SettingsSection; label: string }[];
};

/** Which sections there are besides everybody's own. Those of an organization need `showOrganizationSection`. */
export type SettingsMenuSwitches = {
  /**
   * Counts as true when left out, whereas the other switches count as false.
   */
  showOrganizationSection?: boolean;
  showMembersSection?: boolean;
  showReferralsSection?: boolean;
  showComplianceSection?: boolean;
  showInvoiceSection?: boolean;
  showCommerceOperationsSection?: boolean;
  showShopifySection?: boolean;
  showShopwareSection?: boolean;
  showWooCommerceSection?: boolean;
  showApiKeysSection?: boolean;
  showConnectorsSection?: boolean;
};

type SettingsMenuOptions = SettingsMenuSwitches & {
  t: ReturnType<typeof useTranslations<"settingsPage">>;
  userSectionHeading: string;
  organizationSectionHeading: string;
  aboutSectionHeading: string;
  /**
   * Label and switch in one: empty or left out, the platform entry is not shown.
   */
  platformLabel?: string;
};

/** The sections in the order of the menu. */
export function buildSettingsMenuItems({
  t,
  userSectionHeading: user,
  organizationSectionHeading: organization,
  aboutSectionHeading: about,
  platformLabel = "",
  showOrganizationSection: isOrganization = true,
  ...shows
}: SettingsMenuOptions): SettingsMenuItem[] {
  // Gives an array so that the caller can spread it. An `undefined` for `isShown` takes the
  // default and shows the entry, which is why optional switches are passed with `?? false`.
  const item = (
    id: SettingsSection,
    label: string,
    icon: LucideIcon,
    section: string,
    isShown: boolean | undefined = true,
  ) => (isShown ? [{ id, label, icon, section }] : []);
  // Without an organization this yields nothing, whatever the entry's own switch says:
  // `showOrganizationSection: false` with `showMembersSection: true` still gives no members entry.
  const ofOrganization = (id: SettingsSection, label: string, icon: LucideIcon, isShown: boolean | undefined = true) =>
    item(id, label, icon, organization, isOrganization && isShown);
  // The order here is the order on screen. Connectors stand under the user's heading and so do not
  // depend on the organization switch. Notifications are shown either way and only change their
  // heading.
  return [
    ...item("profile", t("menu.profile"), UserRound, user),
    ...item("account-type", t("menu.accountType"), Layers, user),
    ...item("location", t("menu.location"), Languages, user),
    ...item("connectors", t("menu.connectors"), CalendarClock, user, shows.showConnectorsSection ?? false),
    ...ofOrganization("organization-overview", t("menu.organization"), Building2),
    ...ofOrganization("platform", platformLabel, Boxes, platformLabel !== ""),
    ...ofOrganization("organization-members", t("menu.organizationMembers"), Users, shows.showMembersSection ?? false),
    ...ofOrganization("referrals", t("menu.referrals"), Gift, shows.showReferralsSection ?? false),
    ...ofOrganization(
      "organization-compliance",
      t("menu.organizationCompliance"),
      ShieldCheck,
      shows.showComplianceSection ?? false,
    ),
    ...ofOrganization("invoices", t("menu.invoices"), ReceiptText, shows.showInvoiceSection ?? false),
    ...item("notifications", t("menu.notifications"), BellRing, isOrganization ? organization : user),
    ...ofOrganization(
      "commerce-operations",
      t("menu.commerceOperations"),
      PackageOpen,
      shows.showCommerceOperationsSection ?? false,
    ),
    ...ofOrganization("shopify", t("menu.shopify"), ShoppingBag, shows.showShopifySection ?? false),
    ...ofOrganization("woocommerce", t("menu.woocommerce"), ShoppingBag, shows.showWooCommerceSection ?? false),
    ...ofOrganization("shopware", t("menu.shopware"), ShoppingBag, shows.showShopwareSection ?? false),
    ...ofOrganization("api-keys", t("menu.apiKeys"), KeyRound, shows.showApiKeysSection ?? false),
    ...item("terms", t("menu.terms"), Scale, about),
  ];
}
