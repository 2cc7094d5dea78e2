/*
 * Sorts the photos of a note version into those that a reservation refers to and the rest, and
 * tells how many there are and whether they are sealed. Reservations know a photo by its client
 * reference, while addresses are looked up by artifact id.
 */
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import {
  type ConsignmentPhoto,
  type ConsignmentReservation,
  type ConsignmentRevision,
  ConsignmentSignatureDecision,
} from "#sdk/gen/documents/v1/consignments_pb";

/** A photo of a consignment note; without an address while it is still on its way. */
export type ConsignmentPhotoEntry = { key: string; url?: string | undefined; capturedAt?: Timestamp | undefined };

/** The photos of one version of a note, with the reservation that each belongs to. */
export function groupConsignmentPhotos(revision: ConsignmentRevision, urls: ReadonlyMap<string, string>) {
  // Addenda without photos are dropped first, so they have no say in the seal below.
  const addenda = revision.addenda.filter(({ photos }) => photos.length > 0);
  const photos = addenda.flatMap((addendum) => addendum.photos);
  // Reservations of a refused acceptance do not claim photos; theirs end up in `others`.
  const reservations = revision.acceptances
    .filter(({ decision }) => decision !== ConsignmentSignatureDecision.REFUSE)
    .flatMap((acceptance) => acceptance.reservations);
  // As a set, a reference shared by two reservations counts once.
  const named = new Set(reservations.flatMap(({ photoRefs }) => photoRefs));
  const entryOf = ({ artifactId: key, capturedAt }: ConsignmentPhoto): ConsignmentPhotoEntry => ({
    key,
    url: urls.get(key),
    capturedAt,
  });
  const photosOf = ({ photoRefs }: ConsignmentReservation): ConsignmentPhotoEntry[] =>
    photoRefs.map((reference) => {
      // A reference whose photo is not in the revision yet still gets an entry, with the reference
      // as its key.
      const photo = photos.find(({ clientRef }) => clientRef === reference);
      return photo ? entryOf(photo) : { key: reference };
    });
  const others = photos.filter(({ clientRef }) => !named.has(clientRef)).map(entryOf);
  const sealedAt = addenda
    .flatMap(({ createdAt }) => createdAt ?? [])
    .reduce<Timestamp | undefined>(
      (latest, time) => (latest && timestampMs(latest) > timestampMs(time) ? latest : time),
      undefined,
    );
  const seal =
    addenda.length === 0
      ? undefined
      : addenda.every(({ sealed }) => sealed)
        ? { isSealed: true as const, sealedAt }
        : { isSealed: false as const };
  // References without a photo count too: "a" and "late" named plus one other photo make 3.
  return { photosOf, others, count: named.size + others.length, seal };
}
