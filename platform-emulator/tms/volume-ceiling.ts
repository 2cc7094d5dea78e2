import { Code } from "@connectrpc/connect";
import { TmsOverageChoice } from "#sdk/gen/payments/v1/tms_contract_pb";
import type { Backend } from "../backend";
import { notify } from "../notifications/notify";
import { ownersOf } from "../orders/orderers";
import { refusal } from "../rpc/refusal";
import { monthStart } from "./tms-months";
import { ordersIn } from "./tms-use";

/** How many orders a fleet has planned for in a month, and how many it has placed in this one. */
function volumeOf({ store, clock }: Backend, fleetId: string) {
  const contract = store.tmsContracts.get(fleetId);
  const ceiling = contract?.volumeCeilingUnits ?? 0n;
  const [month, next] = [monthStart(clock.now()), monthStart(clock.now(), 1)];
  return ceiling > 0n ? { ceiling, contract, month, orders: ordersIn(store, fleetId, [month, next]) } : undefined;
}

/** A fleet may rather stop at its limit than pay for more orders. */
export function assertBelowCeiling(backend: Backend, fleetId: string): void {
  const volume = volumeOf(backend, fleetId);
  if (volume?.contract?.volumeCeilingOverage !== TmsOverageChoice.STOP || volume.orders < volume.ceiling) return;
  throw refusal(Code.FailedPrecondition, "TMS_VOLUME_CEILING_REACHED", "the month's orders are used up");
}

/** Tells a fleet's owners when its orders come near the limit of its plan, and when they reach it: once a month each. */
export function tellOfVolume(backend: Backend, fleetId: string): void {
  const volume = volumeOf(backend, fleetId);
  if (!volume) return;
  const { ceiling, month, orders } = volume;
  const isReached = orders >= ceiling;
  if (!isReached && orders * 5n < ceiling * 4n) return;
  const stepKey = isReached ? "reached" : "near";
  const key = `tms/told-of-volume/${fleetId}/${month.toISOString()}/${ceiling}/${stepKey}`;
  if (backend.store.values.has(key)) return;
  backend.store.values.set(key, true);
  for (const userId of ownersOf(backend, fleetId)) {
    notify(backend, userId, {
      kind: "lifecycle.reminder",
      text: {
        de: [
          isReached ? "Ihr Auftragsvolumen ist erreicht" : "Ihr Auftragsvolumen ist bald erreicht",
          `${orders} von ${ceiling} Aufträgen in diesem Monat`,
        ],
        en: [
          isReached ? "You have reached your order volume" : "You will soon reach your order volume",
          `${orders} of ${ceiling} orders this month`,
        ],
      },
      data: { programKey: "fleet.volume", stepKey, actionKey: "fleet.review_volume" },
    });
  }
}
