/*
 * Takes a new fleet through its whole admission against a started platform: refused claim, company
 * details, people, papers, bank account, submission, review and at last the same claim accepted.
 * The steps build on each other, since each save moves the version of the case and the review goes
 * on with the platform's clock, which the test advances by hand instead of waiting. A second test
 * makes sure that fleets known for long are eligible without any of this. Both share one platform,
 * so the second finds the clock and the store as the first left them.
 */
import { randomUUID } from "node:crypto";
import { Code, createClient } from "@connectrpc/connect";
import { afterAll, beforeAll, expect, it } from "vitest";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { OnboardingCaseStatus, OnboardingRequirementKind, OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import { VatRegime } from "#sdk/gen/payments/v1/payments_common_pb";
import { PayoutDestinationStatus } from "#sdk/gen/payments/v1/payout_destination_pb";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { startPlatform, transportFor } from "../index";
import type { Platform } from "../platform";

let platform: Platform;
beforeAll(async () => {
  platform = await startPlatform();
});
afterAll(() => platform.stop());

/**
 * Every upload sends these same bytes, so papers differ only in their type and filename.
 */
const file = new TextEncoder().encode("%PDF-1.7 paper");
const described = (filename: string) => ({ filename, contentType: "application/pdf", sizeBytes: BigInt(file.length) });
async function send({ uploadUrl, headers }: { uploadUrl: string; headers: Record<string, string> }) {
  expect((await fetch(uploadUrl, { method: "PUT", headers, body: file })).status).toBe(200);
}

it("admits a new fleet once everything is handed in and reviewed", async () => {
  const transport = await transportFor(platform, "ole.hansen@trovela.example");
  const onboarding = createClient(OnboardingService, transport);
  const payouts = createClient(PayoutService, transport);
  const organizationId = "org-hansen";
  const readiness = async () => (await onboarding.getFleetMarketplaceReadiness({})).readiness;
  // Read anew before each save, because the save before it has raised the number.
  const version = async () => (await onboarding.getFleetVerificationCase({})).verificationCase?.version ?? 0n;

  const orders = createClient(OrderService, transport);
  const [offer] = (await orders.listAvailableOrders({ limit: 100 })).richOrders;
  // The identical claim is sent again at the end, which shows that the order itself was not the
  // obstacle.
  const claim = { id: offer?.order?.id ?? "", etag: offer?.order?.etag ?? "" };
  await expect(orders.claimMarketplaceOrder(claim)).rejects.toThrow("not admitted yet");
  expect(await readiness()).toMatchObject({ allowed: false, submission: { state: OnboardingCaseStatus.COLLECTING } });
  await expect(onboarding.submitFleetPlatformAccess({ acceptTerms: true, termsVersion: "2026-01" })).rejects.toThrow(
    "still open",
  );

  await onboarding.saveBusinessProfile({
    organizationId,
    expectedCaseVersion: await version(),
    profile: {
      legalName: "Hansen Logistik GmbH",
      legalForm: "gmbh",
      registerCourt: "Amtsgericht Kiel",
      registerNumber: "HRB 1",
      registeredAddress: { line1: "Werftstraße 1", postalCode: "24143", city: "Kiel", countryCode: "DE" },
      heavyVehicles: false,
    },
  });
  // The case began at version 1 and the save above has raised it, so 1 is out of date. The version
  // is compared before the profile is looked at, which is why the profile can be left out here.
  await expect(onboarding.saveBusinessProfile({ organizationId, expectedCaseVersion: 1n })).rejects.toMatchObject({
    code: Code.Aborted,
  });
  const person = { id: "p1", firstName: "Ole", lastName: "Hansen", representative: true, director: true };
  await onboarding.saveVerificationPeople({
    organizationId,
    expectedCaseVersion: await version(),
    persons: [person],
    declaredComplete: true,
  });
  // An upload takes three calls in this order: prepare hands out the address and headers, the file
  // goes there by PUT, and complete reports by document id that it has arrived.
  async function handIn(documentType: string, filename = `${documentType}.pdf`) {
    const paper = { documentType, ...described(filename) };
    const prepared = await onboarding.prepareFleetVerificationDocumentUpload(paper);
    await send(prepared);
    await onboarding.completeFleetVerificationDocumentUpload({ documentId: prepared.documentId });
  }
  for (const documentType of ["handelsregisterauszug", "vehicle_registration"]) await handIn(documentType);
  const profile = { vatId: "DE123456789", taxTreatment: VatRegime.STANDARD };
  await onboarding.saveOrganizationTaxProfileDraft({ profile });

  const bank = { organizationId, iban: "DE02 1203 0000 0000 2020 51", idempotencyKey: randomUUID() };
  // The account has to be in the name of the company saved above; the name of its director is not
  // enough.
  await expect(payouts.savePayoutDestination({ ...bank, accountHolderName: "Ole Hansen" })).rejects.toThrow("else's");
  const details = { ...bank, accountHolderName: "Hansen Logistik GmbH" };
  const { destination } = await payouts.savePayoutDestination(details);
  // The same details with the same idempotency key lead to the same destination, not to a second
  // one.
  expect((await payouts.savePayoutDestination(details)).destination?.id).toBe(destination?.id);
  const confirmation = { destinationId: destination?.id ?? "", expectedStateVersion: destination?.stateVersion ?? 0n };
  await payouts.confirmPayoutDestination({ ...confirmation, accountOwnershipConfirmed: true });
  const proofId = randomUUID();
  const destinationId = destination?.id ?? "";
  await send(await payouts.preparePayoutDestinationProofUpload({ destinationId, proofId, ...described("konto.pdf") }));
  await payouts.completePayoutDestinationProofUpload({ proofId });

  // All papers are in, yet the fleet cannot submit at once. Four seconds on the platform's clock
  // bring it to READY_TO_SUBMIT.
  expect((await readiness())?.submission?.canSubmit).toBe(false);
  platform.clock.advance(4_000);
  expect((await readiness())?.submission?.state).toBe(OnboardingCaseStatus.READY_TO_SUBMIT);
  await expect(onboarding.submitFleetPlatformAccess({ acceptTerms: true, termsVersion: "2025" })).rejects.toThrow(
    "terms have changed",
  );
  const submitted = await onboarding.submitFleetPlatformAccess({ acceptTerms: true, termsVersion: "2026-01" });
  expect(submitted.readiness).toMatchObject({ allowed: false, submission: { state: OnboardingCaseStatus.IN_REVIEW } });

  platform.clock.advance(30_000);
  // After the 30 seconds the check of the people is the only thing left that holds up approval.
  expect(await readiness()).toMatchObject({
    allowed: false,
    approvalBlockers: [OnboardingRequirementKind.PEOPLE_VERIFICATION],
  });
  // No call in this test settles a person's identity, so the result is put straight into the
  // store. The key is made of the organization and the id p1 given to the person above.
  platform.store.values.set(`identity-approved/${organizationId}/p1`, true);
  expect(await readiness()).toMatchObject({ allowed: true, eligible: true, caseStatus: "approved" });
  expect(platform.store.notifications.list("user-ole").at(-1)).toMatchObject({ kind: "fleet_verification.approved" });
  expect((await orders.claimMarketplaceOrder(claim)).order?.id).toBe(claim.id);
  const [account] = (await payouts.getPayoutDestinations({ organizationId })).destinations;
  expect(account?.status).toBe(PayoutDestinationStatus.VERIFIED);

  // A newer paper is looked at too.
  await handIn("vehicle_registration");
  // Same type and same bytes as the paper before, only with another filename: this one is to be
  // rejected, the other accepted.
  await handIn("vehicle_registration", "blurred.pdf");
  const newest = async () =>
    (await onboarding.getFleetVerificationCase({})).verificationCase?.documents
      .slice(-2)
      .map(({ reviewStatus }) => reviewStatus);
  // After 4 seconds neither paper has a result; after 24 in all both have. The last two documents
  // are the ones just handed in, in that order.
  platform.clock.advance(4_000);
  expect(await newest()).toEqual(["", ""]);
  platform.clock.advance(20_000);
  expect(await newest()).toEqual(["accepted", "rejected"]);
});

it("leaves fleets at work that it has long known", async () => {
  for (const email of ["tobias.arndt@trovela.example", "holger.lahn@trovela.example"]) {
    const onboarding = createClient(OnboardingService, await transportFor(platform, email));
    expect((await onboarding.getFleetMarketplaceReadiness({})).readiness).toMatchObject({ eligible: true });
  }
});
