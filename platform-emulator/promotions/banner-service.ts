/*
 * Runs the programme in which carriers apply with their vehicles and then hand in a photo for each
 * month. No background job reviews anything: applicationsOf and proofsOf settle whatever is due at
 * the moment they are read, so handlers have to go through them instead of listing the store
 * directly. A photo takes two calls, prepareProofUpload and then submitProof, and both run
 * assertProofWanted because things may change in between.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type BannerApplication,
  BannerApplicationSchema,
  type BannerProof,
  BannerProofSchema,
  FleetProofUploadPolicy,
  PromotionApplicationStatus,
  PromotionProofStatus,
  type PromotionService,
  PromotionVehicleKind,
} from "#sdk/gen/promotions/v1/promotions_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerOf, hasPermission } from "../rpc/caller-context";
import { forbidden, invalid, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { openableFile, storedFile } from "../vehicles/vehicle-files";

const PROGRAM = "banner-default";
const REWARD_CENTS = 4500n;
const MAX_BATCH = 100;
const MAX_PHOTO_BYTES = 5_242_880;
const PHOTO_TYPES = ["image/jpeg", "image/png", "image/webp", "image/gif"];
/** The platform's people look at applications and photos after so long. */
const REVIEW_MS = 30_000;

const { PENDING, APPROVED, REJECTED } = PromotionApplicationStatus;

type ProofOf = { programKey: string; applicationId: string; fleetVehicleId: string; monthYear: string };

const refused = (message: string) => new ConnectError(message, Code.FailedPrecondition);

/** Vehicles that carry the platform's banner, and the photos that prove it every month. */
export function bannerMethods(backend: Backend): Partial<ServiceImpl<typeof PromotionService>> {
  const { store, clock, storage } = backend;
  const now = () => timestampFromDate(clock.now());
  // An entry without a time is never due. One handed in at 10:00:00 is due from 10:00:30 on.
  const isDue = (since: ReturnType<typeof now> | undefined) =>
    since !== undefined && clock.now().getTime() - timestampDate(since).getTime() >= REVIEW_MS;

  // Only members of a fleet need the permission; drivers who work for themselves manage their own
  // vehicles.
  const manages = (caller: Caller) =>
    caller.organizationType !== "fleet" || hasPermission(caller, "fleetAdministration");

  // Every handler begins here, directly or through assertProofWanted, so the carrier and programme
  // checks live in one place.
  function participant(context: HandlerContext, programKey: string): Caller {
    const caller = callerOf(context);
    if (caller.organizationType !== "fleet" && caller.organizationType !== "driver") {
      throw forbidden("only carriers take part");
    }
    if (programKey !== PROGRAM) throw notFound("programme");
    return caller;
  }

  function applicationsOf({ organizationId }: Caller): BannerApplication[] {
    const applications = store.bannerApplications.list(organizationId);
    for (const application of applications) {
      if (application.status !== PENDING || !isDue(application.createdAt)) continue;
      // The review time is that of the read that settled the application, which can be much later
      // than the moment it became due.
      Object.assign(application, { status: APPROVED, reviewedAt: now() });
    }
    return applications;
  }

  function proofsOf(application: BannerApplication): BannerProof[] {
    const proofs = store.bannerProofs.list(application.id);
    for (const proof of proofs) {
      if (proof.status !== PromotionProofStatus.PENDING || !isDue(proof.submittedAt)) continue;
      // The last part of the URL is the key under which storage knows the file. A photo that
      // storage cannot describe has no name to object to and is approved.
      const { fileName = "" } = storage.describe(proof.proofUrl.split("/").at(-1) ?? "") ?? {};
      // The outcome hangs on the file name alone: "front-BLURRED.jpg" is rejected, and other names
      // pass. This gives clients a way to bring about a rejection.
      const isReadable = !/blurred|unscharf/i.test(fileName);
      proof.status = isReadable ? PromotionProofStatus.APPROVED : PromotionProofStatus.REJECTED;
    }
    return proofs;
  }

  /** The application that a photo belongs to, once it is certain that the caller may hand one in for this month. */
  function assertProofWanted(context: HandlerContext, { programKey, ...proof }: ProofOf): BannerApplication {
    const caller = participant(context, programKey);
    // The search covers only the caller's own organisation, so another carrier's application is
    // simply not found. Reading the list also approves a due application, which may let this very
    // call go on.
    const application = applicationsOf(caller).find(({ id }) => id === proof.applicationId);
    if (!application) throw notFound("application");
    const { status, vehicle, fleetProofUploadPolicy: policy } = application;
    if (status !== APPROVED || !vehicle) throw refused("the vehicle does not take part");
    const isFleetVehicle = vehicle.kind === PromotionVehicleKind.FLEET;
    // A fleet has to name the vehicle of the application, whereas a driver has to leave the field
    // empty.
    if (proof.fleetVehicleId !== (isFleetVehicle ? vehicle.vehicleId : "")) throw invalid("that is another vehicle");
    const isDriver = store.fleetVehicles.get(vehicle.vehicleId)?.assignedDriverId === caller.userId;
    const driversMay = policy === FleetProofUploadPolicy.ADMINS_AND_DRIVERS;
    // Managers may hand in photos for each vehicle of the fleet. Other members must be the driver
    // assigned to this vehicle, and the policy must admit drivers.
    if (!manages(caller) && !(isDriver && driversMay)) throw forbidden();
    const isMonth = /^\d{4}-(0[1-9]|1[0-2])$/.test(proof.monthYear);
    // Comparing as text works because the pattern guarantees four digits for the year and two for
    // the month. The current month is taken in UTC; past months are accepted, future ones are not.
    if (!isMonth || proof.monthYear > clock.now().toISOString().slice(0, 7))
      throw invalid("that month cannot be proved");
    // A pending or approved photo closes the month, while a rejected one leaves room for another.
    // proofsOf settles due photos first, so the answer rests on their current status.
    const isProved = proofsOf(application).some(
      (held) => held.monthYear === proof.monthYear && held.status !== PromotionProofStatus.REJECTED,
    );
    if (isProved) throw new ConnectError("this month has a photo already", Code.AlreadyExists);
    return application;
  }

  // The link for opening the photo goes into a new message. The stored proof keeps its plain URL,
  // whose last part proofsOf needs to find the file.
  const withPhoto = (proof: BannerProof) =>
    create(BannerProofSchema, {
      ...fieldsOf(proof),
      proofUrl: proof.proofUrl && openableFile(backend, proof.proofUrl),
    });

  return {
    getBannerProgramTerms: ({ programKey }, context) => {
      participant(context, programKey);
      return { terms: { rewardAmountCents: REWARD_CENTS, rewardCurrency: "EUR" } };
    },

    applyForBanner: ({ programKey, vehicles }, context) => {
      const caller = participant(context, programKey);
      if (!manages(caller)) throw forbidden();
      if (vehicles.length === 0 || vehicles.length > MAX_BATCH) throw invalid("name 1 to 100 vehicles");
      const held = applicationsOf(caller);
      const isFleet = caller.organizationType === "fleet";
      // All vehicles are checked before the first application is saved, so one unsuitable vehicle
      // turns down the whole batch and leaves nothing half done.
      const chosen = vehicles.map(({ kind, vehicleId }) => {
        const vehicle = store.fleetVehicles.get(vehicleId);
        const isOwnKind = kind === (isFleet ? PromotionVehicleKind.FLEET : PromotionVehicleKind.DRIVER);
        // A vehicle of another organisation is reported as not found, just like an unknown id.
        if (!isOwnKind || vehicle?.organizationId !== caller.organizationId) throw notFound("vehicle");
        if (!vehicle.photoUrl || !vehicle.secondaryPhotoUrl)
          throw refused("the vehicle needs a front and a rear photo");
        // A rejected application does not stand in the way of a new one for the same vehicle.
        const isTaken = held.some((entry) => entry.vehicle?.vehicleId === vehicleId && entry.status !== REJECTED);
        if (isTaken) throw new ConnectError("the vehicle takes part already", Code.AlreadyExists);
        return vehicle;
      });
      // New applications take over the upload policy of the first one already held, so a fleet's
      // choice also covers vehicles added later; without one, drivers may upload. The plate is
      // copied as it stands at the time of applying.
      const applications = chosen.map((vehicle) => {
        const application = create(BannerApplicationSchema, {
          id: randomUUID(),
          status: PENDING,
          vehicle: vehicles.find(({ vehicleId }) => vehicleId === vehicle.id),
          plateSnapshot: vehicle.licensePlate,
          fleetProofUploadPolicy: held[0]?.fleetProofUploadPolicy ?? FleetProofUploadPolicy.ADMINS_AND_DRIVERS,
          organizationId: caller.organizationId,
          createdAt: now(),
        });
        return store.bannerApplications.put(application.id, application, caller.organizationId);
      });
      return { applications };
    },

    getMyApplication: ({ programKey, includeVehicleApplications }, context) => {
      const applications = applicationsOf(participant(context, programKey));
      // Without the flag the client gets the first application at most, still as a list.
      return { applications: includeVehicleApplications ? applications : applications.slice(0, 1) };
    },

    updateFleetProofUploadPolicy: ({ programKey, fleetProofUploadPolicy }, context) => {
      const caller = participant(context, programKey);
      if (caller.organizationType !== "fleet" || !manages(caller)) throw forbidden();
      // Protobuf reads an enum that was not set as 0, so this catches a request without a policy.
      if (!fleetProofUploadPolicy) throw invalid("name a policy");
      // The policy is stored on each application and not on the fleet, so they all have to change
      // together.
      for (const application of applicationsOf(caller)) application.fleetProofUploadPolicy = fleetProofUploadPolicy;
      return { fleetProofUploadPolicy };
    },

    prepareProofUpload: ({ fileName, fileSize, fileType, ...proof }, context) => {
      // Called for its checks alone: no upload address is handed out for a photo that submitProof
      // would turn down anyway.
      assertProofWanted(context, proof);
      if (!PHOTO_TYPES.includes(fileType)) throw invalid("that is no photo");
      // The size is a bigint and the limit a number; JavaScript compares the two by value. Empty
      // files are refused with the same message.
      if (fileSize <= 0n || fileSize > MAX_PHOTO_BYTES) throw invalid("the photo is too large");
      const { uploadUrl, headers } = storage.prepareUpload({ fileName, contentType: fileType, sizeBytes: fileSize });
      return { uploadUrl, uploadHeaders: headers };
    },

    submitProof: ({ uploadUrl, ...proof }, context) => {
      const application = assertProofWanted(context, proof);
      const proofUrl = storedFile(uploadUrl);
      // A prepared upload may never have been carried out, so the proof is accepted only once
      // storage can deliver the file.
      if (!storage.download(proofUrl.split("/").at(-1) ?? "")) throw refused("the photo has not arrived");
      const saved = create(BannerProofSchema, {
        id: randomUUID(),
        applicationId: application.id,
        fleetVehicleId: proof.fleetVehicleId,
        monthYear: proof.monthYear,
        status: PromotionProofStatus.PENDING,
        proofUrl,
        submittedByUserId: callerOf(context).userId,
        submittedAt: now(),
      });
      // The proof is filed under its application, which is the owner that proofsOf lists by.
      return { proof: withPhoto(store.bannerProofs.put(saved.id, saved, application.id)) };
    },

    listMyProofs: (request, context) => {
      const caller = participant(context, request.programKey);
      // Asking for everyone's photos is not enough: without the right to manage, callers still see
      // only their own.
      const seesAll = request.includeAllSubmitters && manages(caller);
      // Due photos are settled before the filters run, so a status filter sees the new status.
      // Filters left empty do not restrict. The newest month comes first and, within a month, the
      // latest submission.
      const proofs = applicationsOf(caller)
        .filter(({ id }) => !request.applicationId || id === request.applicationId)
        .flatMap(proofsOf)
        .filter(
          (proof) =>
            (seesAll || proof.submittedByUserId === caller.userId) &&
            (!request.submittedByUserId || proof.submittedByUserId === request.submittedByUserId) &&
            (!request.status || proof.status === request.status) &&
            (!request.monthYear || proof.monthYear === request.monthYear) &&
            (!request.fleetVehicleId || proof.fleetVehicleId === request.fleetVehicleId),
        )
        .sort(
          (a, b) =>
            b.monthYear.localeCompare(a.monthYear) || Number(b.submittedAt?.seconds) - Number(a.submittedAt?.seconds),
        );
      // The cursor is the position of the next row, written as text; one that is missing or
      // unreadable starts at the beginning. Cursor "50" without a limit returns rows 50 to 99, and
      // "100" follows as the next cursor if more rows exist.
      const start = Number.parseInt(request.cursor, 10) || 0;
      const end = start + Math.min(request.limit || 50, 100);
      // Links for opening photos are made only for the rows of this page.
      return { proofs: proofs.slice(start, end).map(withPhoto), nextCursor: end < proofs.length ? String(end) : "" };
    },
  };
}
