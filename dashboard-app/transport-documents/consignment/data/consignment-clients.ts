import { type Client, createClient, type Transport } from "@connectrpc/connect";
import { createServiceTransport, documentTransport } from "#app/runtime";
import { ConsignmentLinkService, ConsignmentService } from "#sdk/gen/documents/v1/consignments_pb";

export type ConsignmentClient = Client<typeof ConsignmentService>;
export type ConsignmentLinkClient = Client<typeof ConsignmentLinkService>;

/** For members of the companies involved. */
export const createConsignmentClient = (transport: Transport = documentTransport): ConsignmentClient =>
  createClient(ConsignmentService, transport);

/** For people who hold a link; nothing of a session goes along. */
export const createConsignmentLinkClient = (
  transport: Transport = createServiceTransport("document"),
): ConsignmentLinkClient => createClient(ConsignmentLinkService, transport);
