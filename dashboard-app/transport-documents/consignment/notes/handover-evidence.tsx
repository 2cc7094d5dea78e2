/*
 * Renders what is recorded about the moment the goods changed hands: how each party signed, the
 * reservations with their photos, the sealed photo set and the inspections. `HandoverEvidence`
 * works from its props alone and loads nothing. `useEvidenceLines` hands it a function that turns
 * one acceptance into translated strings, and `Evidence` frames each titled block. Blocks without
 * content render nothing, so the container can collapse through `empty:hidden`.
 */
import type { ReactNode } from "react";
import { ConsignmentPhotoStrip, type groupConsignmentPhotos } from "#app/transport-documents/proof";
import {
  type ConsignmentAcceptance,
  type ConsignmentInspectionVisit,
  ConsignmentPartyRole,
  type ConsignmentRevision,
} from "#sdk/gen/documents/v1/consignments_pb";
import { joinFacts, joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { ReservationLine } from "../components/signature-list";
import { useConsignmentFormat } from "../components/use-consignment-format";
import { acceptanceOfflineCaptureTime, reservationAcknowledgement } from "../rules/note-facts";
import { describeSignatureLocation } from "../rules/signature-location";
import { consignmentRoleKey } from "../rules/stage";

/**
 * For `inspections`, undefined and an empty list differ: undefined leaves the section out, while
 * an empty list shows it with a sentence that there were none.
 */
type HandoverEvidenceProps = {
  revision: ConsignmentRevision;
  /**
   * Derived from the grouping function, so the prop follows any change to its result. The function
   * is imported as a type only and is not called here.
   */
  photos: ReturnType<typeof groupConsignmentPhotos>;
  /** When the note was shown to inspectors. */
  inspections?: readonly ConsignmentInspectionVisit[] | undefined;
};

/** What is known of the moment at which the goods changed hands. */
export function HandoverEvidence({ revision, photos, inspections }: HandoverEvidenceProps) {
  const t = useTranslations("consignments");
  const { time } = useConsignmentFormat();
  const linesOf = useEvidenceLines();
  const goods = revision.contents?.goods ?? [];
  // Undefined until the sender has signed. It is needed further down, where a carrier's
  // reservation is shown together with the sender's acknowledgement of it.
  const sender = revision.acceptances.find(({ role }) => role === ConsignmentPartyRole.SENDER);
  const { seal } = photos;
  return (
    <div className="flex flex-col gap-3 text-sm empty:hidden">
      {revision.acceptances.map((acceptance) => {
        // `linesOf` is a plain function and not a hook, which is why it may run inside this loop.
        // An acceptance that yields no lines is skipped, as a bare role name would tell the reader
        // nothing.
        const lines = linesOf(acceptance);
        if (lines.length === 0) return null;
        return (
          <p key={acceptance.role} className="text-trovela-grey">
            <b className="font-semibold text-trovela-navy">{t(consignmentRoleKey(acceptance.role))}</b>
            {` ${joinFacts(lines)}`}
          </p>
        );
      })}
      {revision.acceptances
        .filter(({ reservations }) => reservations.length > 0)
        .map(({ role, reservations }) => {
          const isConsignee = role === ConsignmentPartyRole.CONSIGNEE;
          // Acknowledgement is worked out for the carrier's reservations alone; those of other
          // roles pass undefined.
          const isCarrier = role === ConsignmentPartyRole.CARRIER;
          return (
            <Evidence key={role} title={t(isConsignee ? "handover.deliveryReservations" : "handover.reservations")}>
              {reservations.map((reservation) => (
                <div key={`${reservation.lineId}/${reservation.reason}`}>
                  <ReservationLine
                    reservation={reservation}
                    goods={goods}
                    acknowledgement={isCarrier ? reservationAcknowledgement(sender, reservation) : undefined}
                  >
                    <ConsignmentPhotoStrip
                      photos={photos.photosOf(reservation)}
                      label={reservation.reason}
                      formatTimestamp={time}
                    />
                  </ReservationLine>
                </div>
              ))}
            </Evidence>
          );
        })}
      {seal && (
        <Evidence title={t("photos.title")}>
          <ConsignmentPhotoStrip photos={photos.others} label={t("photos.title")} formatTimestamp={time} />
          <p className="text-trovela-grey">
            {seal.isSealed ? t("photos.sealed", { time: time(seal.sealedAt) }) : t("sealPending")}
          </p>
        </Evidence>
      )}
      {inspections && (
        <Evidence title={t("inspections.title")}>
          {inspections.length === 0 && <p className="text-trovela-grey">{t("inspections.none")}</p>}
          {inspections.map(({ viewedAt, revisionNumber }) => (
            <p key={`${viewedAt?.seconds}.${viewedAt?.nanos}`}>
              {t("inspections.viewed", { time: time(viewedAt), number: revisionNumber })}
            </p>
          ))}
        </Evidence>
      )}
    </div>
  );
}

const Evidence = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="flex flex-col gap-1">
    <h5 className="text-trovela-grey text-xs">{title}</h5>
    {children}
  </section>
);

/** Where, when and how a party signed, as far as there is something to say. */
function useEvidenceLines() {
  // Both hooks run once per render here, and the returned closure calls none, so the caller may
  // use it for any number of acceptances.
  const t = useTranslations("consignments");
  const { time } = useConsignmentFormat();
  return (acceptance: ConsignmentAcceptance): string[] => {
    const place = describeSignatureLocation(acceptance.capturedLocation, acceptance.role);
    const lines: string[] = [];
    if (place) {
      const { kind } = place;
      // A stop is described by its rounded distance, so 42.6 m reads as 43; otherwise the
      // coordinates are given.
      const where =
        kind === "stop"
          ? t(`location.${place.stop}`, { distance: Math.round(place.distanceM) })
          : t("location.gps", { latitude: place.latitude, longitude: place.longitude });
      // Stays false for a stop or an unknown accuracy. Comparing with undefined keeps a reported
      // accuracy of 0, which a truthiness test would drop.
      const accuracy =
        kind === "coordinates" &&
        place.accuracyM !== undefined &&
        t("location.accuracy", { accuracy: place.accuracyM });
      lines.push(joinWords([where, accuracy, t("location.reported")]));
    }
    const offline = acceptanceOfflineCaptureTime(acceptance);
    // A signature captured offline has two moments, the acceptance and the capture, and both go to
    // the formatter.
    if (offline) lines.push(t("signedOffline", { time: time(acceptance.acceptedAt, offline) }));
    if (acceptance.copyRecipientMasked) lines.push(t("copyTo", { recipient: acceptance.copyRecipientMasked }));
    return lines;
  };
}
