/*
 * Builds the handlers for damage cases, inspections and papers of fleet vehicles. Requests that
 * name a vehicle pass through ownVehicle first, while changes to a stored case or paper compare
 * the organization of that record with the caller's. New records are filed under the vehicle's id,
 * which is how the lists and the compliance summary find them again. File addresses are stored
 * without their signature and get a fresh one when they are listed.
 */
import { randomUUID } from "node:crypto";
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import type { HandlerContext, ServiceImpl } from "@connectrpc/connect";
import {
  type FleetVehicle,
  FleetVehicleDamageAttachmentSchema,
  type FleetVehicleDamageCase,
  FleetVehicleDamageCaseSchema,
  type FleetVehicleDamageService,
  FleetVehicleDocumentSchema,
  type FleetVehicleDocumentService,
  FleetVehicleInspectionFindingSchema,
  FleetVehicleInspectionSchema,
  type FleetVehicleInspectionService,
  VehicleDamageStatus,
  VehicleDocumentStatus,
  VehicleDocumentType,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { prepareUpload } from "../orders/order-files";
import { callerIn } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { invalid, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { openableFile, storedFile, withAttachments } from "./vehicle-files";
import { openMatters } from "./vehicle-readiness";

/** A vehicle of the caller's organization. */
function ownVehicle({ store }: Backend, context: HandlerContext, organizationId: string, id: string): FleetVehicle {
  const vehicle = store.fleetVehicles.get(id);
  // A vehicle that does not exist has no organization and fails the same comparison, so the answer
  // does not tell whether the id is in use elsewhere.
  if (vehicle?.organizationId !== callerIn(context, organizationId).organizationId) throw notFound("vehicle");
  return vehicle;
}

/**
 * Drops fields that were not sent, because Object.assign would otherwise overwrite held values
 * with undefined. Zero, false and empty strings stay, so they can be set on purpose.
 */
const setFields = (fields: object) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined));

export function damageMethods(backend: Backend): Partial<ServiceImpl<typeof FleetVehicleDamageService>> {
  const { store, clock } = backend;
  const now = () => timestampFromDate(clock.now());

  // The one way to change a stored case, used for patches, attachments and closing. It checks
  // ownership, then works on a clone, so the held case stays as it was until put. updatedAt is
  // assigned last and wins over the given fields.
  function changeCase(
    context: HandlerContext,
    organizationId: string,
    id: string,
    fields: Partial<FleetVehicleDamageCase>,
  ) {
    const held = store.damageCases.get(id);
    if (held?.organizationId !== callerIn(context, organizationId).organizationId) throw notFound("damage");
    const damageCase = Object.assign(clone(FleetVehicleDamageCaseSchema, held), fields, { updatedAt: now() });
    return { damageCase: store.damageCases.put(id, damageCase) };
  }

  return {
    listFleetVehicleDamageCases: (request, context) => {
      const vehicle = ownVehicle(backend, context, request.organizationId, request.fleetVehicleId);
      const cases = store.damageCases
        .list(vehicle.id)
        .filter((entry) => !request.statusFilter || entry.status === request.statusFilter);
      // Reverses the copy that filter made, not the store's own list, so that the case listed last
      // comes first. Pages are cut after that, since the order decides what lands on which page.
      const { page, ...rest } = tokenPage(cases.reverse(), request);
      return { damageCases: page.map((entry) => withAttachments(backend, entry)), ...rest };
    },

    reportFleetVehicleDamage: ({ organizationId, fleetVehicleId, damage }, context) => {
      const vehicle = ownVehicle(backend, context, organizationId, fleetVehicleId);
      if (!damage?.title) throw invalid("say what is damaged");
      // What the server decides follows the sent fields and overrides them: a new case starts as
      // REPORTED, by the caller and now, whatever the request says.
      const damageCase = create(FleetVehicleDamageCaseSchema, {
        ...fieldsOf(damage),
        id: randomUUID(),
        organizationId: vehicle.organizationId,
        fleetVehicleId,
        reportedByUserId: callerIn(context).userId,
        status: VehicleDamageStatus.REPORTED,
        reportedAt: now(),
        createdAt: now(),
        updatedAt: now(),
      });
      return { damageCase: store.damageCases.put(damageCase.id, damageCase, fleetVehicleId) };
    },

    updateFleetVehicleDamageCase: ({ id, organizationId, patch }, context) =>
      changeCase(context, organizationId, id, patch ? setFields(fieldsOf(patch)) : {}),

    addFleetVehicleDamageAttachment: ({ organizationId, damageCaseId, attachment: sent }, context) => {
      if (!sent?.fileUrl) throw invalid("the file is missing");
      const attachment = create(FleetVehicleDamageAttachmentSchema, {
        ...fieldsOf(sent),
        fileUrl: storedFile(sent.fileUrl),
        id: randomUUID(),
        organizationId: callerIn(context, organizationId).organizationId,
        damageCaseId,
        createdAt: now(),
      });
      // An unknown case gives an empty list here, but nothing is stored for it: changeCase looks
      // the case up again and refuses an unknown or foreign one before the attachment is returned.
      const attachments = [...(store.damageCases.get(damageCaseId)?.attachments ?? []), attachment];
      changeCase(context, organizationId, damageCaseId, { attachments });
      return { attachment };
    },

    // If no repair cost is sent, setFields leaves the key out and an amount already on the case is
    // kept.
    closeFleetVehicleDamageCase: ({ id, organizationId, resolvedByUserId, actualRepairCostCents }, context) =>
      changeCase(context, organizationId, id, {
        status: VehicleDamageStatus.CLOSED,
        resolvedByUserId,
        resolvedAt: now(),
        ...setFields({ actualRepairCostCents }),
      }),
  };
}

export function inspectionMethods(backend: Backend): Partial<ServiceImpl<typeof FleetVehicleInspectionService>> {
  const { store, clock } = backend;
  return {
    listFleetVehicleInspections: (request, context) => {
      const vehicle = ownVehicle(backend, context, request.organizationId, request.fleetVehicleId);
      const inspections = store.inspections
        .list(vehicle.id)
        .filter((entry) => !request.resultFilter || entry.result === request.resultFilter);
      const { page, ...rest } = tokenPage(inspections.reverse(), request);
      return { inspections: page, ...rest };
    },

    createFleetVehicleInspection: ({ organizationId, fleetVehicleId, inspection: input }, context) => {
      const vehicle = ownVehicle(backend, context, organizationId, fleetVehicleId);
      if (!input) throw invalid("the inspection is missing");
      // Findings are taken out of the input because they become messages of their own; the
      // inspection carries only their counts.
      const { findings: found, ...fields } = fieldsOf(input);
      const shared = {
        organizationId: vehicle.organizationId,
        fleetVehicleId,
        createdAt: timestampFromDate(clock.now()),
      };
      // Three findings of which one affects safety give the counts 3 and 1. Both are counted here
      // and not taken from the request.
      const inspection = create(FleetVehicleInspectionSchema, {
        ...fields,
        ...shared,
        id: randomUUID(),
        performedByUserId: callerIn(context).userId,
        findingCount: found.length,
        safetyAffectingFindingCount: found.filter(({ safetyAffecting }) => safetyAffecting).length,
      });
      store.inspections.put(inspection.id, inspection, fleetVehicleId);
      // Runs after the inspection has its id, which each finding refers to. The shared fields give
      // them the same organization, vehicle and creation time as the inspection.
      const findings = found.map((finding) => {
        const status = VehicleDamageStatus.REPORTED;
        const record = { ...fieldsOf(finding), ...shared, id: randomUUID(), inspectionId: inspection.id, status };
        return create(FleetVehicleInspectionFindingSchema, record);
      });
      return { inspection, findings };
    },
  };
}

const PICTURE_TYPES = ["image/jpeg", "image/png"];

/**
 * The papers a vehicle is expected to have. The compliance summary counts types from this list, so
 * adding one raises the missing count of vehicles without such a paper.
 */
const REQUIRED_PAPERS = [
  VehicleDocumentType.REGISTRATION,
  VehicleDocumentType.INSURANCE,
  VehicleDocumentType.INSPECTION,
];

export function vehicleDocumentMethods(backend: Backend): Partial<ServiceImpl<typeof FleetVehicleDocumentService>> {
  const { store, clock } = backend;
  return {
    listFleetVehicleDocuments: (request, context) => {
      const { organizationId, fleetVehicleId } = request;
      // Without a vehicle, the papers of all.
      const vehicles = fleetVehicleId
        ? [ownVehicle(backend, context, organizationId, fleetVehicleId)]
        : store.fleetVehicles.list(callerIn(context, organizationId).organizationId);
      const documents = vehicles
        .flatMap(({ id }) => store.vehicleDocuments.list(id))
        .filter((entry) => !request.statusFilter || entry.status === request.statusFilter);
      const { page, ...rest } = tokenPage(documents, request);
      // Only the entries of the page get openable addresses, because openableFile may have to draw
      // and store a picture first.
      const openable = page.map((document) => ({ ...document, fileUrl: openableFile(backend, document.fileUrl) }));
      return { documents: openable, ...rest };
    },

    createFleetVehicleDocument: ({ organizationId, fleetVehicleId, document: input }, context) => {
      const vehicle = ownVehicle(backend, context, organizationId, fleetVehicleId);
      if (!input) throw invalid("the document is missing");
      const now = timestampFromDate(clock.now());
      // A status that is not sent is zero and becomes PENDING. The signature is cut from the
      // address, since it would run out while the paper stays.
      const document = create(FleetVehicleDocumentSchema, {
        ...fieldsOf(input),
        fileUrl: storedFile(input.fileUrl),
        id: randomUUID(),
        organizationId: vehicle.organizationId,
        fleetVehicleId,
        status: input.status || VehicleDocumentStatus.PENDING,
        createdByUserId: callerIn(context).userId,
        createdAt: now,
        updatedAt: now,
      });
      return { document: store.vehicleDocuments.put(document.id, document, fleetVehicleId) };
    },

    updateFleetVehicleDocument: ({ id, organizationId, patch }, context) => {
      const held = store.vehicleDocuments.get(id);
      if (held?.organizationId !== callerIn(context, organizationId).organizationId) throw notFound("document");
      const updatedAt = timestampFromDate(clock.now());
      const changes = patch ? setFields(fieldsOf(patch)) : {};
      // Changes go onto a clone, and updatedAt comes last so that a patch cannot set it.
      const document = Object.assign(clone(FleetVehicleDocumentSchema, held), changes, { updatedAt });
      return { document: store.vehicleDocuments.put(id, document) };
    },

    getFleetVehicleCompliance: ({ organizationId, fleetVehicleId }, context) => {
      const vehicle = ownVehicle(backend, context, organizationId, fleetVehicleId);
      const { damages, critical, expired, rejected, documents } = openMatters(backend, vehicle.id);
      // Papers without an expiry date drop out, the others are sorted by the earliest end. The
      // first end after now is then the next one: with ends yesterday, in 10 days and in 40 days,
      // it is the one in 10 days.
      const ends = documents
        .flatMap(({ expiresAt }) => expiresAt ?? [])
        .sort((one, other) => timestampMs(one) - timestampMs(other));
      // Takes the inspection listed last. For a vehicle that was never inspected, both fields
      // about it stay unset.
      const lastInspection = store.inspections.list(vehicle.id).at(-1);
      return {
        compliance: {
          organizationId: vehicle.organizationId,
          fleetVehicleId,
          openDamageCount: damages.length,
          criticalOpenDamageCount: critical.length,
          expiredDocumentCount: expired.length,
          rejectedDocumentCount: rejected.length,
          missingDocumentCount: REQUIRED_PAPERS.filter(
            (type) => !documents.some((entry) => entry.documentType === type),
          ).length,
          nextDocumentExpiresAt: ends.find((end) => timestampMs(end) > clock.now().getTime()),
          lastInspectedAt: lastInspection?.submittedAt,
          lastInspectionResult: lastInspection?.result,
        },
      };
    },

    prepareFleetVehicleFileUpload: ({ organizationId, contentType }, context) => {
      callerIn(context, organizationId);
      // Refused before prepareUpload runs, so no upload is set up for a type that is not allowed.
      if (!PICTURE_TYPES.includes(contentType)) throw invalid("only JPEG and PNG images can be stored");
      const { uploadId, uploadUrl, headers } = prepareUpload(backend, "vehicle", contentType);
      // uploadUrl keeps its query for the upload itself; photoUrl is the same address without it,
      // the form in which vehicles store their pictures.
      return { uploadUrl, headers, uploadToken: uploadId, photoUrl: storedFile(uploadUrl) };
    },
  };
}
