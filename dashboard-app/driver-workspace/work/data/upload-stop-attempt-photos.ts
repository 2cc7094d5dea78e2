/*
 * Uploads photos one after another: each is prepared, gets its own upload target from the order
 * service, and is then sent to that address. The ids come back in the order of the photos, and an
 * empty list gives an empty list. The first failure ends the run with an error and no ids, even if
 * earlier photos have already arrived.
 */
import { createClient } from "@connectrpc/connect";
import { DashboardFileTransferError, orderTransport, uploadToPresignedUrl } from "#app/runtime";
import { prepareProofFile, toCheckpointKind } from "#app/transport-documents/proof";
import { OrderService, ProofOfDeliveryArtifactKind } from "#sdk/gen/orders/v1/order_pb";
import type { WaypointReference } from "../rules/driver-execution";

/**
 * Browsers leave a file's type empty when they do not know it.
 */
const UNKNOWN_TYPE = "application/octet-stream";

const orders = createClient(OrderService, orderTransport);

type AttemptTarget = { orderId: string; waypoint: WaypointReference; isLoadingStop: boolean };

/** Sends the photos of a stop that was not possible, and answers the ids under which they are kept. */
export async function uploadStopAttemptPhotos(
  { orderId, waypoint, isLoadingStop }: AttemptTarget,
  photos: readonly File[],
): Promise<string[]> {
  const uploadIds: string[] = [];
  for (const photo of photos) {
    const file = await prepareProofFile(photo);
    // The same type is announced to the service and sent with the file, so both must come from
    // this one value.
    const contentType = file.type || UNKNOWN_TYPE;
    const { uploadId, uploadUrl, headers } = await orders.prepareProofOfDeliveryUpload({
      orderId,
      checkpoint: toCheckpointKind(isLoadingStop ? "pickup" : "dropoff"),
      waypointIndex: waypoint.index,
      waypointId: waypoint.waypointId,
      artifactKind: ProofOfDeliveryArtifactKind.PHOTO,
      fileName: file.name,
      contentType,
    });
    // Unset protobuf strings arrive as empty ones, hence the check for falsy values.
    if (!uploadId || !uploadUrl) throw new Error("Photo upload target missing");
    const { ok, status } = await uploadToPresignedUrl({
      url: uploadUrl,
      body: file,
      headers: { "content-type": contentType, ...headers },
    });
    // A refused transfer is reported through `ok`, so it has to be turned into an error here.
    if (!ok) throw new DashboardFileTransferError("Photo upload failed", status);
    uploadIds.push(uploadId);
  }
  return uploadIds;
}
