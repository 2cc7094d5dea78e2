/*
 * Holds the fixed tree of the administration's navigation and cuts it down to what one member may
 * find. Labels in the tree are translation keys and become text when the navigation is built.
 * Whether an entry stays is left to the section rules, called with the same entitlements and
 * context that the page uses to resolve the open section. What comes out keeps the order of the
 * tree, at both levels.
 */
import {
  BarChart3,
  BookOpen,
  Building2,
  Cable,
  CalendarPlus,
  Car,
  ChartColumn,
  ClipboardCheck,
  Coins,
  Contact,
  Euro,
  FileText,
  Gauge,
  Gift,
  Globe,
  Handshake,
  IdCard,
  Inbox,
  Leaf,
  Mail,
  Megaphone,
  Package,
  PackageCheck,
  Plug,
  Radio,
  Send,
  ShieldBan,
  Target,
  Truck,
  UserPlus,
  Users,
  Zap,
} from "lucide-react";
import type { Entitlements, SideNavigationItem } from "#app/session";
import type { useTranslations } from "#ui/environment";
import {
  type FleetAdminSection,
  type FleetAdminSectionContext,
  isFleetAdminSection,
  isFleetAdminSectionListed,
} from "./fleet-admin-sections";

type Translator = ReturnType<typeof useTranslations<"fleetManagement.sidebar">>;
/**
 * Taken from the translator's own parameter, so a label without a message under
 * fleetManagement.sidebar is meant to fail when types are checked, not when the menu is drawn.
 */
type Label = Parameters<Translator>[0];
type Entry = { id: FleetAdminSection; label: Label; icon: SideNavigationItem["icon"] };
/**
 * The id is widened to a string because most groups are mere headings and no sections. A group
 * without children is an entry of its own, and its id then has to be a section, or it is never
 * listed.
 */
type Group = Omit<Entry, "id"> & { id: string; children?: readonly Entry[] };

/**
 * The ids of the children are checked against the sections by type. The reverse is not: a section
 * without an entry here, as "invoice-settings", can be named in an address but does not appear in
 * the menu. A new section therefore needs its line here too.
 */
const TREE: readonly Group[] = [
  {
    id: "organization",
    label: "organization",
    icon: Building2,
    children: [
      { id: "team", label: "team", icon: Users },
      { id: "drivers", label: "drivers", icon: IdCard },
      { id: "vehicles", label: "vehicles", icon: Truck },
      { id: "crm", label: "crm", icon: Contact },
      { id: "services", label: "services", icon: Euro },
      { id: "cost-profiles", label: "costProfiles", icon: Coins },
      { id: "requests", label: "requests", icon: UserPlus },
      { id: "telematics", label: "telematics", icon: Radio },
    ],
  },
  {
    id: "company-knowledge",
    label: "companyKnowledge",
    icon: BookOpen,
    children: [
      { id: "company-profile", label: "companyProfile", icon: FileText },
      { id: "company-blocks", label: "companyBlocks", icon: ShieldBan },
      { id: "company-customers", label: "companyCustomers", icon: Handshake },
      { id: "connectors", label: "connectors", icon: Plug },
    ],
  },
  {
    id: "customer-intake",
    label: "customerIntake",
    icon: Inbox,
    children: [
      { id: "direct-orders", label: "directOrders", icon: Send },
      { id: "booking-pages", label: "siteSetup", icon: CalendarPlus },
      { id: "email-intake", label: "emailIntake", icon: Mail },
      { id: "booking-embeds", label: "bookingEmbeds", icon: Globe },
    ],
  },
  {
    id: "orders",
    label: "orders",
    icon: Package,
    children: [
      { id: "operations-internal-orders", label: "internalOrders", icon: ClipboardCheck },
      { id: "operations-proof-of-delivery", label: "proofOfDelivery", icon: PackageCheck },
      { id: "pod-destinations", label: "podDestinations", icon: Cable },
    ],
  },
  { id: "analytics", label: "analytics", icon: BarChart3 },
  {
    id: "energy",
    label: "energy",
    icon: Leaf,
    children: [
      { id: "energy-overview", label: "energyOverview", icon: Gauge },
      { id: "energy-readiness", label: "energyReadiness", icon: Car },
      { id: "energy-transformation", label: "energyTransformation", icon: Zap },
      { id: "energy-reports", label: "energyReports", icon: ChartColumn },
    ],
  },
  {
    id: "promotions",
    label: "promotions",
    icon: Gift,
    children: [
      { id: "missions", label: "missions", icon: Target },
      { id: "banner-promotion", label: "bannerPromotion", icon: Megaphone },
      { id: "referral", label: "referral", icon: UserPlus },
    ],
  },
];

/** The sections that a member of this fleet finds, in their groups. Empty groups are left out. */
export function buildFleetAdminNavigation(
  t: Translator,
  entitlements: Entitlements,
  context: FleetAdminSectionContext,
): SideNavigationItem[] {
  // The first test narrows the string to a section, which the second one requires; it also turns
  // away a heading's id.
  const isListed = ({ id }: { id: string }) =>
    isFleetAdminSection(id) && isFleetAdminSectionListed(id, entitlements, context);
  // Picks the three fields one by one, so the unfiltered children of a group do not slip into the
  // result.
  const named = ({ id, label, icon }: Omit<Group, "children">) => ({ id, label: t(label), icon });
  return TREE.flatMap((entry) => {
    // "analytics" takes this way: it stands at the top level and is judged like a child.
    if (!entry.children) return isListed(entry) ? [named(entry)] : [];
    const children = entry.children.filter(isListed).map(named);
    // A group lives by its children, not by a rule of its own. With an empty plan "energy" still
    // shows all four, since they are listed even when locked, while "promotions" goes if neither
    // missions nor the two reward sections are allowed.
    return children.length > 0 ? [{ ...named(entry), children }] : [];
  });
}
