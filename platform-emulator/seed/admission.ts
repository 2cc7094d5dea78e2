import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  BusinessProfileRecordSchema,
  FleetVerificationCaseSchema,
  VerificationDocumentSchema,
} from "#sdk/gen/payments/v1/onboarding_pb";
import { BillingProfileStatus, TaxProfileCaseSchema, VatRegime } from "#sdk/gen/payments/v1/payments_common_pb";
import {
  PayoutDestinationSchema,
  PayoutDestinationStatus,
  ProofUploadStatus,
} from "#sdk/gen/payments/v1/payout_destination_pb";
import { TaxEvidenceDocumentSchema, TaxEvidenceStatus, TaxIdentifierType } from "#sdk/gen/payments/v1/tax_evidence_pb";
import { VerificationPeopleSchema } from "#sdk/gen/payments/v1/verification_people_pb";
import { acceptedTermsKey, PLATFORM_TERMS_VERSION } from "../admission/readiness";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

type Admitted = {
  organizationId: string;
  legalName: string;
  legalForm: string;
  register: [court: string, number: string];
  address: Record<"line1" | "postalCode" | "city" | "countryCode", string>;
  owner: [userId: string, firstName: string, lastName: string, email: string];
  vatId: string;
  ibanLast4: string;
};

const ADMITTED: Admitted[] = [
  {
    organizationId: "org-rheinland",
    legalName: "Rheinland Transporte GmbH",
    legalForm: "gmbh",
    register: ["Amtsgericht Köln", "HRB 104418"],
    address: { line1: "Robert-Perthel-Straße 24", postalCode: "50739", city: "Köln", countryCode: "DE" },
    owner: ["user-sabine", "Sabine", "Kessler", "sabine.kessler@trovela.example"],
    vatId: "DE811223345",
    ibanLast4: "4821",
  },
  {
    organizationId: "org-lahn",
    legalName: "Lahn Kurier GmbH",
    legalForm: "gmbh",
    register: ["Amtsgericht Marburg", "HRB 7731"],
    address: { line1: "Neue Kasseler Straße 62", postalCode: "35039", city: "Marburg", countryCode: "DE" },
    owner: ["user-holger", "Holger", "Lahn", "holger.lahn@trovela.example"],
    vatId: "DE299871234",
    ibanLast4: "4417",
  },
  {
    organizationId: "org-yildiz",
    legalName: "Emre Yildiz Transporte",
    legalForm: "einzelunternehmen",
    register: ["", ""],
    address: { line1: "Venloer Straße 310", postalCode: "50823", city: "Köln", countryCode: "DE" },
    owner: ["user-emre", "Emre", "Yildiz", "emre.yildiz@trovela.example"],
    vatId: "DE318845510",
    ibanLast4: "9068",
  },
];

/** Companies that the platform has long known may take its orders; others have to apply first. */
export function seedAdmission({ store, now }: SeedWorld): void {
  for (const company of ADMITTED) {
    const { organizationId, legalName, legalForm, vatId } = company;
    const [registerCourt, registerNumber] = company.register;
    const [userId, firstName, lastName, email] = company.owner;
    const since = timestampFromDate(dayAt(now, -380, 10));
    const isRegistered = registerNumber !== "";
    const id = (name: string) => `${organizationId}-${name}`;
    const papers = [
      [isRegistered ? "handelsregisterauszug" : "gewerbeanmeldung", ""],
      ["liability_insurance", dayAt(now, 210, 12).toISOString().slice(0, 10)],
      ["vehicle_registration", ""],
      ["transport_licence", dayAt(now, 1_500, 12).toISOString().slice(0, 10)],
    ] as const;

    const verificationCase = create(FleetVerificationCaseSchema, {
      organizationId,
      organizationName: legalName,
      platformAccessStarted: true,
      status: "approved",
      version: 5n,
      normalizedVatId: vatId,
      vatValidationResult: { status: "valid" },
      submittedAt: since,
      reviewedAt: since,
      updatedAt: since,
      documents: papers.map(([documentType, validUntil]) =>
        create(VerificationDocumentSchema, {
          id: id(documentType),
          documentType,
          filename: `${documentType}.pdf`,
          contentType: "application/pdf",
          sizeBytes: 184_220n,
          scanStatus: "clean",
          reviewStatus: "accepted",
          completedAt: since,
          createdAt: since,
          validUntil,
        }),
      ),
    });
    store.verificationCases.put(organizationId, verificationCase, organizationId);

    const profile = {
      legalName,
      legalForm,
      registerCourt,
      registerNumber,
      registeredAddress: company.address,
      managingDirectors: isRegistered ? [`${firstName} ${lastName}`] : [],
      contactEmail: email,
      heavyVehicles: true,
    };
    store.businessProfiles.put(
      organizationId,
      create(BusinessProfileRecordSchema, { profile, saved: true }),
      organizationId,
    );
    const person = {
      id: userId,
      firstName,
      lastName,
      representative: true,
      director: isRegistered,
      owner: true,
      ownershipBasisPoints: 10_000,
      title: isRegistered ? "Geschäftsführung" : "",
      dateOfBirth: "1979-04-12",
      nationality: "DE",
      email,
      phone: "+4922155501004",
      addressLine1: company.address.line1,
      postalCode: company.address.postalCode,
      city: company.address.city,
      country: "DE",
      filledFromIdentityCheck: ["date_of_birth", "nationality", "address"],
    };
    store.verificationPeople.put(
      organizationId,
      create(VerificationPeopleSchema, { persons: [person] }),
      organizationId,
    );
    store.values.set(`identity-approved/${organizationId}/${userId}`, true);

    const taxProfile = {
      vatId,
      taxTreatment: VatRegime.STANDARD,
      version: 1n,
      thirdPartyInvoiceMandateAcceptedAt: since,
    };
    const taxCase = { status: BillingProfileStatus.VERIFIED, caseVersion: 2n, profile: taxProfile };
    store.taxProfileCases.put(organizationId, create(TaxProfileCaseSchema, taxCase), organizationId);
    const evidence = create(TaxEvidenceDocumentSchema, {
      id: id("vies"),
      organizationId,
      purpose: TaxIdentifierType.VAT_ID,
      status: TaxEvidenceStatus.APPROVED,
      matchesCurrentProfile: true,
      confirmedByVies: true,
      manualException: true,
      createdAt: since,
      completedAt: since,
    });
    store.taxEvidence.put(evidence.id, evidence, organizationId);
    const account = create(PayoutDestinationSchema, {
      id: id("account"),
      organizationId,
      revision: 1,
      accountHolderName: legalName,
      bankCountry: "DE",
      ibanLast4: company.ibanLast4,
      status: PayoutDestinationStatus.VERIFIED,
      usableAfter: since,
      stateVersion: 2n,
      proof: {
        id: id("bank-proof"),
        organizationId,
        filename: "kontoauszug.pdf",
        contentType: "application/pdf",
        status: ProofUploadStatus.READY,
      },
    });
    store.payoutDestinations.put(account.id, account, organizationId);
    store.values.set(acceptedTermsKey(organizationId), PLATFORM_TERMS_VERSION);
  }
}
