/*
 * Fills the address books of the organizations and records who works with whom. For a business
 * partner it writes an account, a contact, an address and a place that ties them together; for an
 * organization's own sites just an address and a place. On top come the link between fleet and
 * business customer, the favorite companies and the subcontractors. Records go into the world's
 * store under the organization that owns them, with ids derived from names or positions, so that
 * other code can work out the same id instead of searching.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  AccountPartnerLinkSchema,
  AddressValidationStatus,
  CrmAccountSchema,
  CrmAccountType,
  type CrmAddress,
  CrmAddressSchema,
  CrmContactSchema,
  CrmPlaceKind,
  CrmPlaceSchema,
  CrmRecordSource,
  CrmRecordStatus,
  CrmRelationshipType,
  CrmStopType,
  PartnerLinkStatus,
} from "#sdk/gen/crm/v1/crm_pb";
import {
  FavoriteTransportCompanySchema,
  FleetCustomerLinkSchema,
  FleetCustomerLinkSource,
  FleetCustomerLinkState,
  TransportServiceType,
} from "#sdk/gen/orders/v1/order_pb";
import { inPlainLetters } from "./accounts";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";
import {
  addressOf,
  BERGMANN_SITES,
  CUSTOMER_SITES,
  crmAccountId,
  DEPOT,
  DISTANT_SITES,
  HOME_SITES,
  idOfName,
  LAHN_SITES,
  ownPlaceId,
  type Site,
} from "./sites";

/** Business partners with a contact and a site each, and who books whom directly. */
export function seedCustomers(world: SeedWorld, furtherSites: readonly Site[]): void {
  // One account per site. The sites passed in come last, so the random draws for the fixed sites
  // do not depend on how many further ones there are.
  for (const site of [...CUSTOMER_SITES, ...DISTANT_SITES, ...furtherSites]) seedAccount(world, "org-rheinland", site);
  for (const site of LAHN_SITES) seedAccount(world, "org-lahn", site);
  // The facilities of this business point to these places by calling `ownPlaceId` with the same
  // organization and site, so both must go on using the same list.
  for (const site of BERGMANN_SITES) seedOwnPlace(world, "org-bergmann", site, CrmPlaceKind.WAREHOUSE);
  seedOwnPlace(world, "org-rheinland", DEPOT, CrmPlaceKind.WAREHOUSE);
  // The home is looked up by name but the workplace by position, so inserting a site before
  // position 20 of `CUSTOMER_SITES` changes the workplace. If either is missing, its place is left
  // out.
  const [home, work] = [HOME_SITES.find(({ name }) => name === "Jana Hoffmann"), CUSTOMER_SITES[20]];
  // The spread copies the site, so the new name affects this place and its address id but not the
  // shared list.
  if (home) seedOwnPlace(world, "org-hoffmann", { ...home, name: "Zuhause" }, CrmPlaceKind.HOME);
  if (work) seedOwnPlace(world, "org-hoffmann", { ...work, name: "Arbeit" }, CrmPlaceKind.WORK);
  seedSubcontractors(world);

  const { store, now } = world;
  // One moment serves the link, the account that mirrors it and the favorites, so that they agree
  // on when the relationship began.
  const createdAt = timestampFromDate(dayAt(now, -150, 11));
  const link = create(FleetCustomerLinkSchema, {
    id: "link-bergmann-rheinland",
    fleetOrganizationId: "org-rheinland",
    fleetName: "Rheinland Transporte GmbH",
    customerOrganizationId: "org-bergmann",
    customerName: "Bergmann Küchen GmbH",
    state: FleetCustomerLinkState.ACTIVE,
    source: FleetCustomerLinkSource.INVITE,
    activatedAt: createdAt,
    createdAt,
  });
  store.fleetCustomerLinks.put(link.id, link, "org-rheinland");
  // The same customer as seen in the fleet's address book. `externalRefs` leads back to the link
  // and to the customer's organization, and the id is derived from the link's id, so one link
  // yields one account.
  const account = create(CrmAccountSchema, {
    id: idOfName("customer-link", link.id),
    organizationId: "org-rheinland",
    displayName: link.customerName,
    type: CrmAccountType.COMPANY,
    roles: [CrmRelationshipType.BUSINESS_CUSTOMER],
    billingMetadata: {
      legal_name: link.customerName,
      address_line1: "Emdener Straße 9",
      postal_code: "50735",
      city: "Köln",
      country_code: "DE",
      vat_id: "DE299999995",
      billing_email: "karsten.bergmann@trovela.example",
    },
    externalRefs: { fleet_customer_link_id: link.id, customer_organization_id: link.customerOrganizationId },
    status: CrmRecordStatus.ACTIVE,
    source: CrmRecordSource.FLEET_CUSTOMER_LINK,
    etag: "1",
    createdAt,
  });
  store.crmAccounts.put(account.id, account, "org-rheinland");

  const { FLEET, INDEPENDENT_DRIVER } = TransportServiceType;
  const companies = [
    { id: "org-lahn", name: "Lahn Kurier GmbH", slug: "@lahn-kurier", type: FLEET },
    { id: "org-yildiz", name: "Emre Yildiz Transporte", slug: "@emre-yildiz", type: INDEPENDENT_DRIVER },
  ];
  // The favorite's key joins the customer and the company, which leaves room for other
  // organizations to favor the same company. Direct requests are on for the fleet, org-lahn, and
  // off for the independent driver, org-yildiz.
  for (const company of companies) {
    const directRequestsEnabled = company.type === TransportServiceType.FLEET;
    const favorite = create(FavoriteTransportCompanySchema, { company, createdAt, directRequestsEnabled });
    store.favorites.put(`org-bergmann/${company.id}`, favorite, "org-bergmann");
  }
}

/**
 * Writes account, contact, address and place in that order, because the place holds the ids and
 * the data of the contact and the address, which must exist by then. The random draws happen in a
 * fixed sequence per site: age, contact name, phone, use count, last use. A further draw in
 * between changes the values of the sites that follow.
 */
function seedAccount(world: SeedWorld, organizationId: string, site: Site): void {
  const { store, now, random } = world;
  const id = crmAccountId(organizationId, site);
  // At least 90 days back, while the place below was last used at most 30 days ago, so no place is
  // used before it was created.
  const createdAt = timestampFromDate(dayAt(now, -random.int(90, 700), 10));
  const shared = {
    organizationId,
    status: CrmRecordStatus.ACTIVE,
    source: CrmRecordSource.MANUAL,
    etag: "1",
    createdAt,
  };
  // Each run of characters other than a to z becomes one hyphen, so "lahn kurier gmbh" gives
  // "lahn-kurier-gmbh.example". The billing and the contact email share this domain.
  const domain = `${inPlainLetters(site.name).replace(/[^a-z]+/g, "-")}.example`;
  const account = create(CrmAccountSchema, {
    ...shared,
    id,
    displayName: site.name,
    type: CrmAccountType.COMPANY,
    roles: [CrmRelationshipType.BUSINESS_CUSTOMER],
    billingMetadata: {
      legal_name: site.name,
      address_line1: site.street,
      postal_code: site.postalCode,
      city: site.city,
      country_code: "DE",
      billing_email: `rechnung@${domain}`,
    },
  });
  store.crmAccounts.put(id, account, organizationId);

  // The id builds on the account's id, so there is one contact per account. The phone number ends
  // in five drawn digits, and the lower bound of 30,000 keeps its length constant.
  const contact = create(CrmContactSchema, {
    ...shared,
    id: idOfName(id, "contact"),
    accountId: id,
    name: random.pick([
      "Ute Brenner",
      "Malte Sörensen",
      "Filiz Arslan",
      "Gernot Pohl",
      "Swantje Ohl",
      "Rafael Lindner",
    ]),
    phone: `+49221555${random.int(30_000, 89_999)}`,
    email: `versand@${domain}`,
    role: "Versand",
    isPrimary: true,
  });
  store.crmContacts.put(contact.id, contact, organizationId);

  const address = seedAddress(world, organizationId, site);

  const place = create(CrmPlaceSchema, {
    ...shared,
    id: idOfName(id, "place"),
    accountId: id,
    addressId: address.id,
    address,
    contactId: contact.id,
    contact: { name: contact.name, phone: contact.phone, email: contact.email },
    label: site.name,
    kind: CrmPlaceKind.WAREHOUSE,
    defaultStopType: CrmStopType.ANY,
    useCount: random.int(1, 40),
    lastUsedAt: timestampFromDate(dayAt(now, -random.int(1, 30), 12)),
  });
  store.crmPlaces.put(place.id, place, organizationId);
}

/**
 * The id comes from the organization and the site's name, so two sites of one organization need
 * different names to keep separate addresses. Callers embed the returned record in their place.
 */
function seedAddress({ store, now }: SeedWorld, organizationId: string, site: Site): CrmAddress {
  const address = create(CrmAddressSchema, {
    id: idOfName(organizationId, site.name, "address"),
    organizationId,
    formattedAddress: addressOf(site),
    streetLine1: site.street,
    postalCode: site.postalCode,
    city: site.city,
    country: "DE",
    latitude: site.latitude,
    longitude: site.longitude,
    validationStatus: AddressValidationStatus.VALIDATED,
    status: CrmRecordStatus.ACTIVE,
    source: CrmRecordSource.MANUAL,
    etag: "1",
    createdAt: timestampFromDate(dayAt(now, -300, 10)),
  });
  return store.crmAddresses.put(address.id, address, organizationId);
}

/** A place of the organization itself, ready to be picked as a stop. */
function seedOwnPlace(world: SeedWorld, organizationId: string, site: Site, kind: CrmPlaceKind): void {
  const address = seedAddress(world, organizationId, site);
  // The default pickup is a home or the first Bergmann site. The latter is compared by identity,
  // so a spread copy of that site would not count.
  const place = create(CrmPlaceSchema, {
    id: ownPlaceId(organizationId, site),
    organizationId,
    addressId: address.id,
    address,
    label: site.name,
    kind,
    defaultStopType: CrmStopType.ANY,
    isDefaultPickup: kind === CrmPlaceKind.HOME || site === BERGMANN_SITES[0],
    status: CrmRecordStatus.ACTIVE,
    source: CrmRecordSource.MANUAL,
    etag: "1",
    createdAt: address.createdAt,
  });
  world.store.crmPlaces.put(place.id, place, organizationId);
}

/** Whom the fleet passes orders on to. One of them is on the platform itself and gets them there as offers. */
function seedSubcontractors({ store, now }: SeedWorld): void {
  const createdAt = timestampFromDate(dayAt(now, -220, 9));
  const lahn = create(AccountPartnerLinkSchema, {
    state: PartnerLinkStatus.CONNECTED,
    partnerOrganizationId: "org-lahn",
    partnerName: "Lahn Kurier GmbH",
    partnerSlug: "lahn-kurier",
    partnerType: "fleet",
  });
  // The first two have no `link`, which makes them plain subcontractors below. The third carries
  // one and becomes a carrier partner.
  const companies = [
    { name: "Horvat Transporte" },
    { name: "Strehlau Güternah" },
    { name: lahn.partnerName, link: lahn },
  ];
  for (const [index, { name, link }] of companies.entries()) {
    // The id comes from the position in the list, so new companies belong at the end, or existing
    // ones change their ids.
    const account = create(CrmAccountSchema, {
      id: idOfName("subcontractor", String(index)),
      organizationId: "org-rheinland",
      displayName: name,
      type: CrmAccountType.COMPANY,
      roles: [link ? CrmRelationshipType.CARRIER_PARTNER : CrmRelationshipType.SUBCONTRACTOR],
      partnerLink: link,
      status: CrmRecordStatus.ACTIVE,
      source: CrmRecordSource.SUBCONTRACTOR_ASSIGNMENT,
      etag: "1",
      createdAt,
    });
    store.crmAccounts.put(account.id, account, "org-rheinland");
  }
}
