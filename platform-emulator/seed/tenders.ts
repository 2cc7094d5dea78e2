/*
 * Four tender invitations are built as plain objects and put into store.tenderInvitations, once
 * for each of two organisations. The small helpers above seedTenders shape stops, vehicles and
 * cost terms, and are spread into the lots, where later keys add to or override what they set.
 * Dates and deadlines are offsets from the world's now, so an open tender stays open whenever the
 * seed runs. Only the loop at the end turns the objects into protobuf messages and writes them.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { RecurrenceFrequency } from "#sdk/gen/orders/v1/recurrence_pb";
import {
  TenderAnswerScope,
  TenderBidStatus,
  TenderBillingCycle,
  TenderBillingMethod,
  TenderCostInclusion,
  TenderCounterOfferStatus,
  TenderDocumentType,
  TenderInvitationSchema,
  TenderInvitationStatus,
  TenderLotKind,
  type TenderLotSchema,
  TenderLotStatus,
  TenderPriceUnit,
  TenderStatus,
  TenderStopRole,
} from "#sdk/gen/orders/v1/tender_pb";
import { calendarDate, dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

/**
 * MessageInitShape is the plain-object form that create accepts. Nested lots, stops and bids can
 * therefore be written as literals, without a create call of their own, and are still checked
 * against the schema.
 */
type Invitation = MessageInitShape<typeof TenderInvitationSchema>;
type Lot = MessageInitShape<typeof TenderLotSchema>;

/**
 * Latitude comes first, then longitude. The const assertion keeps each pair a tuple of two numbers
 * and makes the town names a closed union, so a stop in a town without coordinates does not
 * compile.
 */
const places = {
  Köln: [50.9375, 6.9603],
  Bonn: [50.7374, 7.0982],
  Düsseldorf: [51.2277, 6.7735],
  Essen: [51.4556, 7.0116],
  Aachen: [50.7753, 6.0839],
  Leverkusen: [51.0459, 7.0192],
} as const;
type Town = keyof typeof places;

/**
 * Minutes count from midnight: 330 to 390 is 5:30 to 6:30, and 1260 is 21:00. Left out, both are
 * 0, as for the second pickup of the furniture move, which has no window of its own. The map point
 * belongs to the town and not to the street, so two addresses in one town share the same point.
 */
function stopAt(town: Town, street: string, role: TenderStopRole, fromMinute = 0, toMinute = 0) {
  const [latitude, longitude] = places[town];
  return {
    place: { case: "address" as const, value: { address: `${street}, ${town}` } },
    regionLabel: town,
    role,
    fromMinute,
    toMinute,
    mapPoint: { latitude, longitude },
  };
}

/**
 * An area stands for many drop-offs, so it carries no street, no time window and no map point. The
 * pharmacy lots add a map point by spreading this object, while the bakery lot uses it as it is.
 */
const areaOf = (label: string) => ({
  place: { case: "area" as const, value: { label } },
  regionLabel: label,
  role: TenderStopRole.DELIVERY,
});

/**
 * These keys also occur as ids in the table of vehicle-types.ts. The display names are held here
 * separately, so renaming a type there does not change the lots.
 */
const vehicles = {
  "box-van": "Koffer-Transporter",
  "truck-7-5": "Lkw 7,5 t",
  "small-van": "Kleintransporter",
} as const;

/**
 * Limiting id to the keys above makes a mistyped vehicle a compile error instead of a lot without
 * a name.
 */
const vehicleOf = (id: keyof typeof vehicles) => ({ vehicleTypeId: id, vehicleTypeName: vehicles[id] });
/**
 * Spread into lots whose price covers both costs. The night line sets the two fields itself,
 * because its toll is charged extra.
 */
const included = { toll: TenderCostInclusion.INCLUDED, fuel: TenderCostInclusion.INCLUDED };

/** What shippers around Cologne ask carriers for: regular tours, single transports, and work that has been given away. */
export function seedTenders({ store, now }: SeedWorld): void {
  // Negative days lie in the past: at(-2, 9) is nine o'clock two days ago, at(5, 12) noon in five
  // days.
  const at = (days: number, hour: number) => timestampFromDate(dayAt(now, days, hour));
  // Start and end are 364 days apart, which is 52 full weeks: tours(30) runs from day 30 to day
  // 394. Weekdays 1 to 5 are Monday to Friday. A negative start, as in the bakery's tours(-10),
  // gives a series that is already running.
  const tours = (startsIn: number) => ({
    startsOn: calendarDate(now, startsIn),
    endsOn: calendarDate(now, startsIn + 364),
    shape: {
      case: "fixed" as const,
      value: { frequency: RecurrenceFrequency.WEEKLY, interval: 1, weekdays: [1, 2, 3, 4, 5], holidayRegion: "DE-NW" },
    },
    vehiclesPerOccurrence: 1,
    hoursPerOccurrence: 8,
  });

  // One lot for each town, with everything that differs taken from the town or its index. The
  // distance estimate grows by 20 km a step: Köln gets 90 to 140 km, Bonn 110 to 160, Leverkusen
  // 130 to 180. All three load at the same ramp in Köln, whichever area they serve.
  const pharmacyLots: Lot[] = (["Köln", "Bonn", "Leverkusen"] as const).map((town, index) => ({
    id: `tour-${index + 1}`,
    position: index + 1,
    title: `Apothekentour ${town}`,
    kind: TenderLotKind.RECURRING,
    status: TenderLotStatus.OPEN,
    schedule: {
      ...tours(30),
      occurrenceEstimate: { kmMin: 90 + index * 20, kmMax: 140 + index * 20, stopsMin: 14, stopsMax: 22 },
    },
    stops: [
      stopAt("Köln", "Widdersdorfer Straße 190", TenderStopRole.PICKUP, 330, 390),
      { ...areaOf(`${town} und Umland`), mapPoint: { latitude: places[town][0], longitude: places[town][1] } },
    ],
    ...vehicleOf("small-van"),
    requirements: "Fahrer mit GDP-Schulung",
    priceUnit: TenderPriceUnit.PER_TOUR,
    ...included,
  }));

  // Records refer to each other by plain text ids that nothing here checks: lotId and
  // awardedLotIds must name a lot of the same tender, and bidId one of its bids. A counter-offer
  // also repeats the revision and amount of the bid it answers, so 128_000n cents (1,280 euros)
  // stands in both places and has to be changed in both. Its answer is due at noon, six hours
  // before the tender itself closes.
  const invitations: Invitation[] = [
    {
      tenderId: "tender-pharmacy",
      number: "A-2041",
      publicTitle: "Tägliche Apothekentouren ab Köln",
      publicDescription: "Drei feste Touren am Morgen. Die Ware ist kommissioniert und steht ab 5:30 Uhr an der Rampe.",
      ownerDisplayName: "Rhenania Pharmahandel GmbH",
      invitedAt: at(-2, 9),
      responsesDueAt: at(5, 12),
      status: TenderStatus.OPEN,
      ownStatus: TenderInvitationStatus.INVITED,
      lots: pharmacyLots,
      notes: [{ id: "n1", body: "Die Tour Leverkusen startet erst um 6 Uhr.", createdAt: at(-1, 15) }],
      attachments: [
        {
          id: "tender-pharmacy-spec",
          fileName: "Leistungsbeschreibung.pdf",
          documentType: TenderDocumentType.SPECIFICATION,
          sizeBytes: 284_100n,
        },
        {
          id: "tender-pharmacy-volume",
          fileName: "Sendungsdaten.pdf",
          documentType: TenderDocumentType.VOLUME_DATA,
          sizeBytes: 1_840_000n,
        },
      ],
      ownQuestions: [
        {
          id: "q1",
          body: "Gibt es Rückläufer?",
          askedAt: at(-1, 10),
          answer: "Ja, leere Transportboxen, etwa zehn am Tag.",
          answerScope: TenderAnswerScope.ALL,
        },
      ],
      contact: { name: "Birgit Sommer", email: "einkauf@rhenania.example", phone: "+49 221 55509 30" },
      paymentTerms: {
        billingMethod: TenderBillingMethod.INVOICE,
        billingCycle: TenderBillingCycle.MONTHLY,
        dueDays: 30,
      },
      ownFleetOnly: true,
    },
    {
      tenderId: "tender-furniture",
      number: "A-2038",
      publicTitle: "Möbellager umziehen: Düsseldorf nach Essen",
      publicDescription: "Einmaliger Umzug an einem Samstag.",
      ownerDisplayName: "Wohnwerk Ruhr GmbH",
      invitedAt: at(-6, 11),
      responsesDueAt: at(1, 18),
      status: TenderStatus.OPEN,
      ownStatus: TenderInvitationStatus.RESPONDED,
      lots: [
        {
          id: "move",
          position: 1,
          title: "Umzug Lager Nord",
          kind: TenderLotKind.ONE_OFF,
          serviceDate: calendarDate(now, 16),
          status: TenderLotStatus.OPEN,
          stops: [
            stopAt("Düsseldorf", "Hafenstraße 12", TenderStopRole.PICKUP, 420, 540),
            stopAt("Leverkusen", "Am Werk 3", TenderStopRole.PICKUP),
            stopAt("Essen", "Ruhrallee 80", TenderStopRole.DELIVERY, 780, 960),
          ],
          ...vehicleOf("truck-7-5"),
          goods: { description: "Möbel, verpackt", weightKg: 2400, pallets: 14 },
          priceUnit: TenderPriceUnit.TOTAL,
          ...included,
          distanceKm: 74.3,
        },
      ],
      ownBids: [
        {
          id: "tender-furniture-bid",
          lotId: "move",
          status: TenderBidStatus.SUBMITTED,
          revision: 1,
          amountCents: 128_000n,
          vehiclesOffered: 1,
          validUntil: calendarDate(now, 31),
        },
      ],
      ownCounterOffers: [
        {
          id: "tender-furniture-counter",
          bidId: "tender-furniture-bid",
          lotId: "move",
          status: TenderCounterOfferStatus.OPEN,
          bidRevision: 1,
          amountCents: 115_000n,
          bidAmountCents: 128_000n,
          respondBy: at(1, 12),
          message: "Bei diesem Preis sagen wir heute noch zu.",
          createdAt: at(-1, 16),
        },
      ],
      paymentTerms: {
        billingMethod: TenderBillingMethod.SELF_BILLING,
        billingCycle: TenderBillingCycle.PER_ORDER,
        dueDays: 14,
      },
    },
    {
      tenderId: "tender-confidential",
      number: "A-2044",
      publicTitle: "Ersatzteile über Nacht, Raum Aachen",
      publicDescription: "Einzelheiten nach der Bestätigung.",
      ownerDisplayName: "Vulkan Antriebe AG",
      invitedAt: at(-1, 8),
      responsesDueAt: at(9, 17),
      status: TenderStatus.OPEN,
      ownStatus: TenderInvitationStatus.INVITED,
      sealedPrices: true,
      lots: [
        {
          id: "night",
          position: 1,
          title: "Nachtlinie Aachen",
          kind: TenderLotKind.RECURRING,
          status: TenderLotStatus.OPEN,
          schedule: tours(45),
          stops: [
            stopAt("Aachen", "Industriestraße 4", TenderStopRole.PICKUP, 1260, 1320),
            { ...stopAt("Köln", "Güterbahnhof 1", TenderStopRole.DELIVERY, 60, 120), dayOffset: 1 },
          ],
          ...vehicleOf("box-van"),
          priceUnit: TenderPriceUnit.PER_KM,
          toll: TenderCostInclusion.EXTRA,
          fuel: TenderCostInclusion.INCLUDED,
          distanceKm: 71,
        },
      ],
      contact: { name: "Jörg Thelen", email: "logistik@vulkan.example" },
      confidentialityTerms: {
        text: "Alle Angaben zu dieser Ausschreibung bleiben unter uns.\nSie dürfen nur mit Mitarbeitern geteilt werden, die am Angebot arbeiten.",
        documents: [
          {
            id: "tender-confidential-nda",
            fileName: "Vertraulichkeit.pdf",
            documentType: TenderDocumentType.NDA,
            sizeBytes: 96_000n,
          },
        ],
      },
    },
    {
      tenderId: "tender-bakery",
      number: "A-1987",
      publicTitle: "Filialbelieferung Bäckerei, Bonn",
      ownerDisplayName: "Bäckerei Kranz KG",
      invitedAt: at(-40, 9),
      responsesDueAt: at(-25, 12),
      status: TenderStatus.DECIDED,
      ownStatus: TenderInvitationStatus.RESPONDED,
      awardedLotIds: ["bakery"],
      lots: [
        {
          id: "bakery",
          position: 1,
          title: "Frühtour Bonn",
          kind: TenderLotKind.RECURRING,
          status: TenderLotStatus.AWARDED,
          schedule: tours(-10),
          stops: [stopAt("Bonn", "Kranzgasse 2", TenderStopRole.PICKUP, 210, 240), areaOf("Bonn")],
          ...vehicleOf("small-van"),
          priceUnit: TenderPriceUnit.PER_MONTH,
          ...included,
        },
      ],
      ownBids: [
        {
          id: "tender-bakery-bid",
          lotId: "bakery",
          status: TenderBidStatus.AWARDED,
          revision: 1,
          amountCents: 489_000n,
          vehiclesOffered: 1,
        },
      ],
    },
  ];

  // Both organisations get the same four invitations, including the bids and questions marked as
  // their own. Ids inside an invitation therefore occur once per organisation.
  for (const organizationId of ["org-rheinland", "org-yildiz"]) {
    for (const fields of invitations) {
      // Creating the message inside the inner loop gives each organisation its own invitation
      // object rather than one shared by both.
      const invitation = create(TenderInvitationSchema, fields);
      // The tender id repeats across organisations, so the key needs the prefix, as in
      // org-yildiz/tender-bakery. Without it both would claim the same key.
      store.tenderInvitations.put(`${organizationId}/${invitation.tenderId}`, invitation, organizationId);
    }
  }
}
