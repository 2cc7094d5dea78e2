import { normalizeRoleList } from "#auth-config";
import { canViewCustomerFare, hasDispatchRole } from "./customer-fare";

export type OrderDetailViewerKind =
  "personal-customer" | "business-customer" | "fleet-dispatcher" | "fleet-driver" | "independent-driver";

/** The part of the dashboard from which an order is opened. */
export type OrderDetailContext = "business" | "fleet-driver" | "fleet" | "driver" | "personal" | "general";

export type OrderDetailViewer = {
  context?: OrderDetailContext;
  /** `dispatch` where only dispatchers work. */
  variant?: "default" | "dispatch";
  organizationType?: string;
  /** A list, or one text with commas. */
  roles?: unknown;
  /** The fleet lets its drivers see what the customer pays. */
  driverCustomerFareVisible?: boolean;
  isInternalOrder?: boolean;
  isSpecialTransport?: boolean;
  /** The fleet drives this order for a partner. */
  carriesPartnerOrder?: boolean;
  isPlacedByCurrentAccount?: boolean;
  isLinkedGuestBooking?: boolean;
  /** The viewer's business has booked a fleet directly, which keeps the order as its own. */
  isBookedWithFleet?: boolean;
  customerTrackingEnabled?: boolean;
};

/** What the drawer of an order shows and offers to its viewer. The platform checks every action itself. */
export type OrderDetailViewerPolicy = ReturnType<typeof resolveOrderDetailViewerPolicy>;

export function resolveOrderDetailViewerPolicy(viewer: OrderDetailViewer) {
  const {
    isInternalOrder = false,
    isSpecialTransport = false,
    carriesPartnerOrder = false,
    isPlacedByCurrentAccount = false,
    isLinkedGuestBooking = false,
    isBookedWithFleet = false,
    customerTrackingEnabled = false,
  } = viewer;
  const kind = viewerKind(viewer);
  const isCustomer = kind === "personal-customer" || kind === "business-customer";
  const isDispatcher = kind === "fleet-dispatcher";
  const isDriver = !isCustomer && !isDispatcher;

  const isGuestLinked = kind === "personal-customer" && isLinkedGuestBooking;
  const isCustomersOwn = isCustomer && (isPlacedByCurrentAccount || isGuestLinked);
  const isCustomersBooking = isCustomersOwn || (isCustomer && isBookedWithFleet);
  const isFleetsOwn = isDispatcher && isInternalOrder && !carriesPartnerOrder;
  const isTrackable = !isInternalOrder || isSpecialTransport || customerTrackingEnabled;
  const fareViewer = {
    organizationType: kind === "fleet-driver" ? "fleet" : viewer.organizationType,
    roles: viewer.roles,
  };

  return {
    kind,
    canAccessCustomerDocuments: isCustomer && isPlacedByCurrentAccount,
    canAddPriorityFee: !isDriver && isPlacedByCurrentAccount && !isInternalOrder,
    canCancelOrder:
      !isSpecialTransport && (isCustomersBooking || isFleetsOwn || (isDispatcher && isPlacedByCurrentAccount)),
    canEditRoute: !isSpecialTransport && (isFleetsOwn || (isCustomer && isPlacedByCurrentAccount && !isInternalOrder)),
    canEditDetails: isFleetsOwn && !isSpecialTransport,
    canManageAttachments: isFleetsOwn,
    canExportEarnings: isDispatcher || kind === "independent-driver",
    canOpenDispatch: isDispatcher && isInternalOrder,
    canWaiveProofOfDelivery: isFleetsOwn,
    canOrderAgain: isCustomersOwn,
    canShareTracking: isDispatcher && !carriesPartnerOrder && isTrackable,
    // What a partner charges its customer is the partner's business.
    canViewCustomerFare: !carriesPartnerOrder && canViewCustomerFare(fareViewer, viewer),
    canViewCustomerPayment: !isDriver && !carriesPartnerOrder,
    canViewInternalBilling: isFleetsOwn && !isSpecialTransport,
    canViewOrderIssues: isDispatcher || isCustomersBooking,
    canReportOrderIssue: isDispatcher || isCustomersBooking,
    canOpenGuestBookingPage: isGuestLinked,
    showCustomerUtilityActions: isCustomer,
  };
}

function viewerKind({ variant, context, organizationType, roles }: OrderDetailViewer): OrderDetailViewerKind {
  const organization = organizationType?.trim().toLowerCase();
  if (variant === "dispatch") return "fleet-dispatcher";
  if (context === "personal") return "personal-customer";
  if (context === "business" || organization === "business") return "business-customer";
  if (context === "driver" || organization === "driver") return "independent-driver";
  if (context === "fleet-driver") return "fleet-driver";
  if (context === "fleet" || organization === "fleet") {
    return hasDispatchRole(roles) ? "fleet-dispatcher" : "fleet-driver";
  }
  return "personal-customer";
}

const contextsByPath: readonly (readonly [string, OrderDetailContext])[] = [
  ["/business/", "business"],
  ["/fleet/driver/", "fleet-driver"],
  ["/fleet/", "fleet"],
  ["/driver/", "driver"],
  ["/orders?", "personal"],
];

/** The context of a path without its language. */
export function orderDetailContextFromPath(path: string): OrderDetailContext {
  if (path === "/orders") return "personal";
  return contextsByPath.find(([start]) => path.startsWith(start))?.[1] ?? "general";
}

type Membership = { role?: unknown; roles?: unknown; members?: unknown; userId?: unknown; user?: { id?: unknown } };

const isMembership = (value: unknown): value is Membership => typeof value === "object" && value !== null;

const rolesOf = ({ role, roles }: Membership) => normalizeRoleList(role || roles);

/**
 * A user's roles from a membership, or from an organization that lists its members. For pages that read the membership
 * by themselves.
 * @public
 */
export function rolesOfMembership(membership: unknown, userId: string | undefined): string[] {
  if (!isMembership(membership)) return [];
  const own = rolesOf(membership);
  if (own.length > 0 || !userId || !Array.isArray(membership.members)) return own;
  const entry = membership.members
    .filter(isMembership)
    .find((member) => member.userId === userId || member.user?.id === userId);
  return entry ? rolesOf(entry) : [];
}
