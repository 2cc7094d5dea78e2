/*
 * Compares a contract with a change that was sent, so that useChangeTmsContract can tell from a
 * newly read contract whether a change with a lost answer went through.
 */
import {
  TmsCommitmentState,
  type TmsContract,
  TmsModuleAction,
  TmsSubscriptionState,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import type { TmsContractChange } from "../data/tms-queries";

const { ACTIVE, TRIAL, ENDING } = TmsSubscriptionState;

/** Whether a contract shows a change that was sent. */
export function isTmsChangeDone(contract: TmsContract, change: TmsContractChange): boolean {
  // A term set for later counts before the current one: annual now with monthly next shows a
  // change to monthly.
  if (change.case === "term") return (contract.nextTerm || contract.term) === change.value;
  if (change.case === "cancel") return contract.state === TmsCommitmentState.CANCELLING;
  if (change.case !== "module") return false;
  const { moduleId, action } = change.value;
  const state = contract.modules.find((module) => module.moduleId === moduleId)?.state;
  // A module missing from the contract counts as switched off, as does one that is ending.
  if (action === TmsModuleAction.SWITCH_OFF) return state === undefined || state === ENDING;
  return state === ACTIVE || (action === TmsModuleAction.SWITCH_ON && state === TRIAL);
}
