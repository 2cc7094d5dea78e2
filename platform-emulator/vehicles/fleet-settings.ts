import { create } from "@bufbuild/protobuf";
import type { Backend } from "../backend";

/** A fleet's settings. In a new one, drivers accept orders themselves. */
export const fleetSettingsOf = ({ store }: Pick<Backend, "store">, organizationId: string) =>
  store.fleetSettings.get(organizationId) ?? create(store.fleetSettings.schema, { allowDriverSelf: true });
