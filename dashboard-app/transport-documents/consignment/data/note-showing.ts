import type { Consignment } from "#sdk/gen/documents/v1/consignments_pb";
import type { ConsignmentClient } from "./consignment-clients";

/** Reads a note whose change was not answered. It is the answer if it shows what was sent. */
export const noteShowing =
  <Sent extends { consignmentId: string }>(
    client: Pick<ConsignmentClient, "getConsignment">,
    isDone: (note: Consignment, sent: Sent) => boolean,
  ) =>
  async (sent: Sent): Promise<Consignment | undefined> => {
    const { consignment } = await client.getConsignment({ consignmentId: sent.consignmentId });
    return consignment && isDone(consignment, sent) ? consignment : undefined;
  };
