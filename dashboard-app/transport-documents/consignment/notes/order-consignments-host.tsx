/*
 * Loads the consignment notes of one order and hands them to the panel that draws them. One client
 * is made per mount and shared by the list query and the panel, whose refresh is this query's
 * refetch. A second query, for the proof of delivery, waits until a note has photos, and its
 * artifacts become a map from artifact id to download URL.
 */
import { useQuery as useConnectQuery } from "@connectrpc/connect-query";
import { useQuery } from "@tanstack/react-query";
import { useMemo, useState } from "react";
import { hasFailedToLoad, orderTransport } from "#app/runtime";
import type { Order, ProofOfDeliveryRecord } from "#sdk/gen/orders/v1/order_pb";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { LoadFailure } from "#ui/tables";
import { createConsignmentClient } from "../data/consignment-clients";
import { consignmentQueries } from "../data/consignment-queries";
import { awaitsSignature, SIGNATURE_CHECK_MS } from "../rules/note-actions";
import type { NoteMember } from "./note-view";
import { ConsignmentPanel } from "./order-consignments";

type OrderConsignmentsProps = NoteMember & { order: Order };

/** The consignment notes of an order in its drawer. */
export function OrderConsignments({ order, ...member }: OrderConsignmentsProps) {
  const t = useTranslations("consignments");
  const [client] = useState(() => createConsignmentClient());
  const { organizationId, userId } = member;
  const list = useQuery({
    ...consignmentQueries(client, organizationId, userId).list(order.id),
    // Polls only while some note awaits a signature. Before the first data, or once no note waits,
    // the value is falsy and no timer runs.
    refetchInterval: ({ state }) => state.data?.consignments.some(awaitsSignature) && SIGNATURE_CHECK_MS,
  });
  const { data, refetch } = list;
  const hasPhotos =
    data?.consignments.some(({ currentRevision }) =>
      currentRevision?.addenda.some(({ photos }) => photos.length > 0),
    ) ?? false;
  const proof = useConnectQuery(
    OrderService.method.getOrderProofOfDelivery,
    { orderId: order.id },
    { transport: orderTransport, meta: { silent: true }, enabled: hasPhotos },
  );
  const record = proof.data?.proofOfDelivery;
  const artifactUrls = useMemo(() => artifactUrlsOf(record), [record]);

  if (hasFailedToLoad(list)) {
    return <LoadFailure inline className="border-t px-6 py-4" message={t("errors.unavailable")} onRetry={refetch} />;
  }
  if (!data) return null;
  return (
    <ConsignmentPanel
      key={`${organizationId}/${userId}/${order.id}`}
      {...member}
      order={order}
      client={client}
      listing={data}
      refresh={refetch}
      artifactUrls={artifactUrls}
    />
  );
}

function artifactUrlsOf(record: ProofOfDeliveryRecord | undefined): ReadonlyMap<string, string> {
  const checkpoints = record ? [record.pickup, record.dropoff, ...record.checkpoints] : [];
  const artifacts = checkpoints.flatMap((checkpoint) => checkpoint?.artifacts ?? []);
  // An artifact without a URL is left out, so looking it up yields undefined. If an id occurs at
  // several checkpoints, the last URL wins.
  return new Map(artifacts.flatMap(({ artifactId, downloadUrl }) => (downloadUrl ? [[artifactId, downloadUrl]] : [])));
}
