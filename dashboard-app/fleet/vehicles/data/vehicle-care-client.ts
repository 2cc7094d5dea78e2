/*
 * Sends requests about one vehicle to four Connect services: its dispatch state, damages,
 * inspections and papers. Form values pass through toMessage on the way out, and most answers pass
 * through mappers from the rules folder on the way back, so callers seldom handle raw messages.
 * Lists share pageRequest and totalOf, and reading a single damage or paper is a list call that is
 * then searched by id. No state is kept between calls.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { type CallOptions, createClient } from "@connectrpc/connect";
import { platformDate, sha256Hex, vehiclesTransport as transport, uploadPresignedDocument } from "#app/runtime";
import {
  type FleetVehicleDamagePatch,
  type FleetVehicleDamageReport,
  FleetVehicleDamageService,
  type FleetVehicleDocumentInput,
  type FleetVehicleDocumentPatch,
  FleetVehicleDocumentService,
  type FleetVehicleInspectionFindingInput,
  type FleetVehicleInspectionInput,
  FleetVehicleInspectionService,
  FleetVehicleService,
  OdometerUnit,
  VehicleDamageSource,
  type VehicleDamageStatus,
  type VehicleDocumentStatus,
  type VehicleInspectionResult,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { PlainRecord } from "../rules/record-reader";
import {
  toDamageAttachment,
  toDamageCase,
  toEligibility,
  toInspection,
  toInspectionFinding,
  toVehicleDocument,
} from "../rules/vehicle-care";
import { required, requireOrganization } from "./fleet-vehicle-client";

const vehicles = createClient(FleetVehicleService, transport);
const fleetVehicleDamage = createClient(FleetVehicleDamageService, transport);
const fleetVehicleInspections = createClient(FleetVehicleInspectionService, transport);
const fleetVehicleDocuments = createClient(FleetVehicleDocumentService, transport);

/**
 * Holds when a caller names no page size; the two read functions pass LOOKUP_SIZE instead.
 */
const PAGE_SIZE = 20;
/** More than any vehicle has of damages, papers or inspections. */
export const LOOKUP_SIZE = 200;

type OfVehicle = { organizationId: string; fleetVehicleId: string };
/**
 * Changing a record takes its own id and the organization; the vehicle is not part of such a
 * request.
 */
type OfRecord = { organizationId: string; id: string };
/**
 * The filter is a status or a result, depending on the list. Each list function puts it under the
 * field name of its own request.
 */
type ListRequest<Filter> = OfVehicle & { filter?: Filter; pageSize?: number; pageToken?: string };

/** What a form hands over for a message. Null and undefined say that there is nothing to send. */
type FormValues<Message> = { [Name in keyof PlainRecord<Message>]?: PlainRecord<Message>[Name] | null };

/** Texts lose their outer blanks and days become timestamps. */
function toMessage(values: object): object {
  return Object.fromEntries(
    Object.entries(values).flatMap(([name, value]) => {
      // The empty list makes flatMap drop the field, so null in a patch sends nothing. A blank
      // text is not dropped: "  " still goes out as "". This check comes first because BigInt
      // below throws on null.
      if (value === null || value === undefined) return [];
      if (value instanceof Date) return [[name, timestampFromDate(value)]];
      // The ending of the name decides: 12550 becomes 12550n. Amounts must be whole, as BigInt
      // throws a RangeError on 125.5.
      if (name.endsWith("Cents")) return [[name, BigInt(value)]];
      // Trimming reaches the top level only; lists and nested objects pass as they are, which is
      // why createInspection maps its findings one by one.
      return [[name, typeof value === "string" ? value.trim() : value]];
    }),
  );
}

/**
 * Leaves the filter out even when the caller's request carries one, because the lists send it
 * under different names.
 */
const pageRequest = ({
  organizationId,
  fleetVehicleId,
  pageSize = PAGE_SIZE,
  pageToken = "",
}: OfVehicle & {
  pageSize?: number;
  pageToken?: string;
}) => ({ organizationId: requireOrganization(organizationId), fleetVehicleId, pageSize, pageToken });

/** Some answers don't say how many records there are in all. */
const totalOf = (totalCount: bigint, listed: readonly unknown[]) => Number(totalCount) || listed.length;

/**
 * The request calls the vehicle's id plain id, hence the renaming. An answer without eligibility
 * gives null, not an error.
 */
export async function getDispatchEligibility({ organizationId, fleetVehicleId: id }: OfVehicle, options: CallOptions) {
  const { eligibility } = await vehicles.getFleetVehicleDispatchEligibility({ id, organizationId }, options);
  return eligibility ? toEligibility(eligibility) : null;
}

/**
 * Unlike its neighbours, this hands the service's message over unmapped, or null when there is
 * none.
 */
export async function getVehicleCompliance(vehicle: OfVehicle, options: CallOptions) {
  return (await fleetVehicleDocuments.getFleetVehicleCompliance(vehicle, options)).compliance ?? null;
}

export async function listDamageCases(request: ListRequest<VehicleDamageStatus>, options?: CallOptions) {
  const page = { ...pageRequest(request), statusFilter: request.filter };
  const answer = await fleetVehicleDamage.listFleetVehicleDamageCases(page, options);
  const damageCases = answer.damageCases.map(toDamageCase);
  // With a total of 0n, the length of this page stands in: 3 listed cases give 3.
  return { damageCases, nextPageToken: answer.nextPageToken, totalCount: totalOf(answer.totalCount, damageCases) };
}

/**
 * Makes one request and does not follow nextPageToken, so it relies on LOOKUP_SIZE covering the
 * whole vehicle. No filter is passed, so a case is found whatever its status.
 */
export async function readDamageCase({ id, ...vehicle }: OfVehicle & OfRecord) {
  const { damageCases } = await listDamageCases({ ...vehicle, pageSize: LOOKUP_SIZE, pageToken: "" });
  return required(
    damageCases.find((damageCase) => damageCase.id === id),
    "The damage is no longer there.",
  );
}

export async function reportDamage({
  organizationId,
  fleetVehicleId,
  ...damage
}: OfVehicle & FormValues<FleetVehicleDamageReport>) {
  // The default source stands before the spread, so a source from the form replaces it. A null
  // source is dropped by toMessage and leaves the default in place.
  const { damageCase } = await fleetVehicleDamage.reportFleetVehicleDamage({
    organizationId: requireOrganization(organizationId),
    fleetVehicleId,
    damage: { source: VehicleDamageSource.FLEET_OPERATOR, ...toMessage(damage) },
  });
  return toDamageCase(required(damageCase, "Damage report returned no damage case."));
}

export async function updateDamageCase({
  organizationId,
  id,
  ...patch
}: OfRecord & FormValues<FleetVehicleDamagePatch>) {
  const { damageCase } = await fleetVehicleDamage.updateFleetVehicleDamageCase({
    id,
    organizationId: requireOrganization(organizationId),
    patch: toMessage(patch),
  });
  return toDamageCase(required(damageCase, "Damage update returned no damage case."));
}

type NewDamageAttachment = {
  organizationId: string;
  damageCaseId: string;
  fileUrl: string;
  contentType?: string;
  caption?: string;
};

/**
 * Takes the URL of a file that is already stored, not the file, and gives back the attachment
 * alone, without its damage case.
 */
export async function addDamageAttachment({ organizationId, damageCaseId, ...attachment }: NewDamageAttachment) {
  const answer = await fleetVehicleDamage.addFleetVehicleDamageAttachment({
    organizationId: requireOrganization(organizationId),
    damageCaseId,
    attachment: toMessage(attachment),
  });
  return toDamageAttachment(required(answer.attachment, "Damage attachment returned no attachment."));
}

/**
 * The cost is a plain number here and becomes a bigint in toMessage because its name ends in
 * Cents; the name must keep that ending.
 */
type ClosedDamage = OfRecord & { resolvedByUserId?: string | null; actualRepairCostCents?: number | null };

export async function closeDamageCase({ organizationId, ...closed }: ClosedDamage) {
  // The closing values, the id among them, lie directly in the request and not in a patch.
  const { damageCase } = await fleetVehicleDamage.closeFleetVehicleDamageCase({
    organizationId: requireOrganization(organizationId),
    ...toMessage(closed),
  });
  return toDamageCase(required(damageCase, "Damage close returned no damage case."));
}

export async function listInspections(request: ListRequest<VehicleInspectionResult>, options?: CallOptions) {
  const page = { ...pageRequest(request), resultFilter: request.filter };
  const answer = await fleetVehicleInspections.listFleetVehicleInspections(page, options);
  const inspections = answer.inspections.map(toInspection);
  return { inspections, nextPageToken: answer.nextPageToken, totalCount: totalOf(answer.totalCount, inspections) };
}

/**
 * Findings are typed anew so that their own fields may be null too, like those of the form around
 * them.
 */
type NewInspection = Omit<FormValues<FleetVehicleInspectionInput>, "findings"> & {
  performedByUserId?: string | null;
  findings?: FormValues<FleetVehicleInspectionFindingInput>[];
};

/** Without a signer of its own, an inspection is signed by whoever did it. */
export async function createInspection({
  organizationId,
  fleetVehicleId,
  performedByUserId,
  findings = [],
  ...inspection
}: OfVehicle & NewInspection) {
  // One moment serves as start and end when the form gives neither. Times from the form replace
  // it, as they are spread later.
  const now = timestampFromDate(platformDate());
  // The signer and the findings stand after the spread, so they win over the form's raw values. A
  // blank signer counts as none: "  " with a performer "u7" is signed by "u7", and without either
  // the field is "".
  const answer = await fleetVehicleInspections.createFleetVehicleInspection({
    organizationId: requireOrganization(organizationId),
    fleetVehicleId,
    inspection: {
      odometerUnit: OdometerUnit.KILOMETER,
      startedAt: now,
      submittedAt: now,
      ...toMessage(inspection),
      signedByUserId: inspection.signedByUserId?.trim() || performedByUserId?.trim() || "",
      findings: findings.map(toMessage),
    },
  });
  // The answer carries the stored findings beside the inspection, not inside it, so they are
  // mapped separately.
  return {
    inspection: toInspection(required(answer.inspection, "Inspection creation returned no inspection.")),
    findings: answer.findings.map(toInspectionFinding),
  };
}

export async function listVehicleDocuments(request: ListRequest<VehicleDocumentStatus>, options?: CallOptions) {
  const page = { ...pageRequest(request), statusFilter: request.filter };
  const answer = await fleetVehicleDocuments.listFleetVehicleDocuments(page, options);
  const documents = answer.documents.map(toVehicleDocument);
  return { documents, nextPageToken: answer.nextPageToken, totalCount: totalOf(answer.totalCount, documents) };
}

/**
 * Searches a single page of LOOKUP_SIZE papers, as readDamageCase does with damages.
 */
export async function readVehicleDocument({ id, ...vehicle }: OfVehicle & OfRecord) {
  const { documents } = await listVehicleDocuments({ ...vehicle, pageSize: LOOKUP_SIZE, pageToken: "" });
  return required(
    documents.find((document) => document.id === id),
    "The document is no longer there.",
  );
}

/** Countries are sent as codes in capitals. */
function toPaper({ jurisdictionCountry, ...values }: { jurisdictionCountry?: string | null | undefined }) {
  // " de " becomes " DE " here and "DE" in toMessage. A missing country stays undefined and is
  // dropped, so a patch without one does not touch it.
  return toMessage({ ...values, jurisdictionCountry: jurisdictionCountry?.toUpperCase() });
}

type NewDocument = OfVehicle & FormValues<FleetVehicleDocumentInput> & { createdByUserId?: string | null };

export async function createVehicleDocument({
  organizationId,
  fleetVehicleId,
  createdByUserId,
  ...paper
}: NewDocument) {
  // The creator lies outside the paper and so misses toMessage; null has to become "" here.
  const { document } = await fleetVehicleDocuments.createFleetVehicleDocument({
    organizationId: requireOrganization(organizationId),
    fleetVehicleId,
    createdByUserId: createdByUserId ?? "",
    document: toPaper(paper),
  });
  return toVehicleDocument(required(document, "Document creation returned no document."));
}

export async function updateVehicleDocument({
  organizationId,
  id,
  ...patch
}: OfRecord & FormValues<FleetVehicleDocumentPatch>) {
  const { document } = await fleetVehicleDocuments.updateFleetVehicleDocument({
    id,
    organizationId: requireOrganization(organizationId),
    patch: toPaper(patch),
  });
  return toVehicleDocument(required(document, "Document update returned no document."));
}

/** Stores a picture of a vehicle, of a damage or of a paper. The token proves the upload when the vehicle is saved. */
export async function uploadVehiclePhoto({
  organizationId,
  vehicleId,
  file,
}: {
  organizationId: string;
  vehicleId: string;
  file: File;
}) {
  // The checksum is worked out first, since the request announces type, size and hash before any
  // byte of the file is sent. A file whose type the browser does not know is announced as a JPEG.
  const { uploadUrl, headers, uploadToken, photoUrl } = await fleetVehicleDocuments.prepareFleetVehicleFileUpload({
    organizationId: requireOrganization(organizationId),
    vehicleId,
    contentType: file.type || "image/jpeg",
    contentLength: BigInt(file.size),
    checksumSha256: await sha256Hex(file),
  });
  const problem = "Failed to upload vehicle photo";
  // Text fields of a message are "" when unset, so this catches a missing URL or token before the
  // upload starts.
  if (!uploadUrl || !uploadToken) throw new Error(problem);
  // Waiting here means that the token is handed out only after the upload has succeeded. Failures
  // get the same message as above and keep their cause.
  await uploadPresignedDocument({ uploadUrl, headers }, file).catch((cause: unknown) => {
    throw new Error(problem, { cause });
  });
  return { photoUrl, uploadToken };
}
