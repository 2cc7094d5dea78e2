import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { buildPublicSiteUrl, DISPLAY_TIME_ZONE, dateFormats } from "#app/runtime";
import {
  type Consignment,
  type ConsignmentAcceptance,
  type ConsignmentContents,
  ConsignmentDocumentKind,
  type ConsignmentPartyRole,
  type ConsignmentReservation,
  type ConsignmentRevision,
  ConsignmentSignatureDecision,
} from "#sdk/gen/documents/v1/consignments_pb";

/** The number printed on the paper. Notes of the first days have none and go by their id. */
export const consignmentDocumentNumber = ({ documentNumber, id }: Pick<Consignment, "documentNumber" | "id">): string =>
  documentNumber || id.slice(0, 8).toUpperCase();

export const consignmentTitleKey = (contents: Pick<ConsignmentContents, "profile"> | undefined) =>
  contents?.profile === ConsignmentDocumentKind.GERMAN_FREIGHT_NOTE ? "domestic" : "international";

/** Where the rules of signing are published, which the version names: "trovela-cmr-1". */
export const consignmentProcedureUrl = (procedureVersion: string, locale: string): string | undefined =>
  /^[a-z\d]+(?:-[a-z\d]+)*$/.test(procedureVersion)
    ? buildPublicSiteUrl(locale, `/legal/consignment-signing/${procedureVersion}`)
    : undefined;

/** When somebody signed on a device without a connection. */
export const acceptanceOfflineCaptureTime = ({ offlineCapturedAt }: ConsignmentAcceptance): Timestamp | undefined =>
  offlineCapturedAt;

/** Whether the sender has signed for what the carrier noted at takeover: a reservation that the sender's signature repeats. */
export function reservationAcknowledgement(
  sender: { decision?: ConsignmentSignatureDecision; reservations: readonly ConsignmentReservation[] } | undefined,
  { lineId, reason }: ConsignmentReservation,
): "acknowledged" | "unacknowledged" {
  const isRepeated = sender?.reservations.some((other) => other.lineId === lineId && other.reason === reason);
  const hasAccepted = sender?.decision !== ConsignmentSignatureDecision.REFUSE;
  return isRepeated && hasAccepted ? "acknowledged" : "unacknowledged";
}

export const revisionHasParty = ({ acceptances }: ConsignmentRevision, role: ConsignmentPartyRole): boolean =>
  acceptances.some((acceptance) => acceptance.role === role);

/** Whether the evidence of every signature has been sealed. */
export const isRevisionEvidenceSealed = ({ acceptances }: ConsignmentRevision): boolean =>
  acceptances.length > 0 && acceptances.every(({ evidenceSealed }) => evidenceSealed);

/** A day such as "2026-10-10" as people write it. */
export function formatConsignmentDate(date: string, locale: string): string {
  const day = new Date(`${date}T12:00:00Z`);
  return Number.isNaN(day.getTime()) ? date : dateFormats(locale, "UTC").date(day);
}

/** A moment with its day, which is left out when it is that of another moment. */
export function formatConsignmentTime(
  time: Timestamp | undefined,
  locale: string,
  { sameDayAs }: { sameDayAs?: Timestamp | undefined } = {},
): string {
  if (!time) return "";
  const day = (moment: Timestamp) => timestampDate(moment).toLocaleDateString("en", { timeZone: DISPLAY_TIME_ZONE });
  const isSameDay = sameDayAs !== undefined && day(sameDayAs) === day(time);
  return dateFormats(locale)[isSameDay ? "time" : "moment"](timestampDate(time));
}
