/*
 * Keeps one consignment note mode for each organization in the value store. Reading takes the
 * caller's own organization, while setting asks for the fleetAdministration permission. Until a
 * mode has been set, the answer is UNSPECIFIED.
 */
import type { ServiceImpl } from "@connectrpc/connect";
import { ConsignmentFormat, type ConsignmentService } from "#sdk/gen/documents/v1/consignments_pb";
import type { Backend } from "../backend";
import { callerOf, callerWith } from "../rpc/caller-context";

/** Which consignment notes a company's orders get by themselves. */
export function consignmentPreferenceMethods({
  store: { values },
}: Backend): Pick<ServiceImpl<typeof ConsignmentService>, "getConsignmentPreference" | "setConsignmentPreference"> {
  const keyOf = (organizationId: string) => `consignment-preference/${organizationId}`;
  return {
    getConsignmentPreference: (_, context) => ({
      mode: Number(values.get(keyOf(callerOf(context).organizationId)) ?? ConsignmentFormat.UNSPECIFIED),
    }),

    setConsignmentPreference: ({ mode }, context) => {
      values.set(keyOf(callerWith(context, "fleetAdministration").organizationId), mode);
      return { mode };
    },
  };
}
