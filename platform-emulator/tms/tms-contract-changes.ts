/*
 * Holds the rules by which a contract moves from free start through commitment and cancellation to
 * its end. No timer runs: settleContract catches up with whatever has fallen due when a contract
 * is looked at, so it has to run before a change is judged against the contract's state.
 * changeContract sends a requested change to the function for its kind and returns the date it
 * takes effect. The functions alter the contract they are given, so a caller that only wants to
 * see the outcome must pass a copy.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import {
  TmsCheckoutStatus,
  TmsCommitmentState,
  type TmsContract,
  type TmsContractChange,
  type TmsContractModule,
  TmsContractModuleSchema,
  TmsModuleAction,
  TmsPaymentMethodSchema,
  TmsPaymentMethodType,
  TmsProductScope,
  TmsSubscriptionState,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import { TmsAudience, TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { invalid, refusal } from "../rpc/refusal";
import { modulePrice, PRICES } from "./tms-costs";
import { addDays, monthStart } from "./tms-months";

const { FREE_START, UNCOMMITTED, COMMITTED, CANCELLING, ENDED } = TmsCommitmentState;
const { TRIAL, ACTIVE, ENDING, PAUSED } = TmsSubscriptionState;
const { MONTHLY, ANNUAL } = TmsBillingTerm;

/** How long the bank takes to confirm a new direct debit. */
const DIRECT_DEBIT_MS = 4_000;
/** A direct debit from an account that ends so is refused by the bank. */
const REFUSED_IBAN_END = "0013";

/**
 * A missing time is not past; a time equal to now is.
 */
const isPast = (time: TmsContractModule["until"], now: Date) => time !== undefined && timestampDate(time) <= now;
const atNextMonth = (now: Date) => timestampFromDate(monthStart(now, 1));

/** Lets happen what time has brought since somebody last looked. */
export function settleContract(contract: TmsContract, now: Date): TmsContract {
  const setup = contract.directDebitSetup;
  if (setup?.state === TmsCheckoutStatus.PENDING && setup.acceptedAt) {
    if (now.getTime() - timestampDate(setup.acceptedAt).getTime() >= DIRECT_DEBIT_MS) settleDirectDebit(contract);
  }
  if (contract.state === FREE_START && isPast(contract.trialEndsAt, now)) {
    contract.state = UNCOMMITTED;
    // The end date must go as well: the filter further down would otherwise drop these paused
    // modules as expired instead of keeping them for a later commitment.
    for (const module of contract.modules) Object.assign(module, { state: PAUSED, until: undefined });
  }
  if (contract.state === CANCELLING && isPast(contract.endsAt, now)) {
    contract.state = ENDED;
    contract.modules = [];
  }
  if (contract.nextTerm && isPast(contract.nextTermFrom, now)) {
    // The new term counts from the day it was due, not from now, so a late look gives the same end
    // date. The fallback is not reached, since isPast is false without a date.
    setTerm(contract, contract.nextTerm, timestampDate(contract.nextTermFrom ?? atNextMonth(now)));
  }
  // Drops trials and switched-off modules whose time is up. An active module stays, because its
  // date marks the end of a free period, which the next line clears.
  contract.modules = contract.modules.filter(({ state, until }) => state === ACTIVE || !isPast(until, now));
  for (const module of contract.modules) if (isPast(module.until, now)) module.until = undefined;
  return contract;
}

function settleDirectDebit(contract: TmsContract): void {
  const setup = contract.directDebitSetup;
  if (!setup) return;
  // A refusal leaves the failed setup on the contract and the current payment method as it was.
  if (setup.ibanLast4 === REFUSED_IBAN_END) {
    setup.state = TmsCheckoutStatus.FAILED;
    return;
  }
  contract.directDebitSetup = undefined;
  contract.collectionMethod = TmsPaymentMethodType.SEPA_DEBIT;
  // The reference ends in the acceptance time in seconds modulo 100,000: second 1700048113 and an
  // account ending in 2051 give TRV-2051-48113.
  contract.paymentMethod = create(TmsPaymentMethodSchema, {
    method: TmsPaymentMethodType.SEPA_DEBIT,
    active: true,
    last4: setup.ibanLast4,
    mandateReference: `TRV-${setup.ibanLast4}-${Number(setup.acceptedAt?.seconds ?? 0n) % 100_000}`,
  });
}

function setTerm(contract: TmsContract, term: TmsBillingTerm, from: Date): void {
  // A term without an entry counts as one month. With twelve months, a start on 10 March runs 13
  // month starts on, to 1 April of the next year; a start exactly at the beginning of March ends
  // on 1 March.
  const months = PRICES.contractTerms.find(({ kind }) => kind === term)?.commitmentMonths ?? 1;
  contract.term = term;
  contract.nextTerm = TmsBillingTerm.UNSPECIFIED;
  contract.nextTermFrom = undefined;
  // The days until the first whole month come on top.
  const end = monthStart(from, monthStart(from) < from ? months + 1 : months);
  // A monthly contract has no fixed end, which is why cancel falls back to the next month.
  contract.commitmentEndsAt = term === ANNUAL ? timestampFromDate(end) : undefined;
}

const refuse = (reason: RefusalReason, message: string) => refusal(Code.FailedPrecondition, reason, message);

/** Makes a change to a contract. Answers when it takes effect. */
export function changeContract(contract: TmsContract, { change }: TmsContractChange, now: Date): Date {
  if (contract.state === ENDED) throw refuse("CONTRACT_ENDED", "the contract has ended");
  switch (change.case) {
    case "module":
      return changeModule(contract, change.value.moduleId, change.value.action, now);
    case "term":
      return changeTerm(contract, change.value, now);
    case "cancel":
      return cancel(contract, now);
    case "commit":
      commit(contract, change.value.term, now);
      return now;
    default:
      throw invalid("say what is to change");
  }
}

function changeModule(contract: TmsContract, moduleId: string, action: TmsModuleAction, now: Date): Date {
  const price = modulePrice(moduleId);
  if (!price) throw invalid("there is no such module");
  const module = contract.modules.find((one) => one.moduleId === moduleId);
  const isFleetModule = price.audience === TmsAudience.FLEET;

  if (action === TmsModuleAction.KEEP) {
    if (module?.state !== TRIAL) throw refuse("MODULE_NOT_ON_TRIAL", "the module is not on trial");
    // The date stays, so the module is kept now but remains free until its trial would have ended.
    module.state = ACTIVE;
    return module.until ? timestampDate(module.until) : now;
  }
  if (!isFleetModule) throw refuse("MODULE_NOT_FOR_FLEETS", "the module is not offered to fleets");
  if (action === TmsModuleAction.SWITCH_OFF) {
    if (!module) throw refuse("MODULE_NOT_ON_CONTRACT", "the module is not on the contract");
    const until = atNextMonth(now);
    // Remembers the free date so that switching on again can restore it. If a module free until 20
    // May is switched off on 5 May, until becomes 1 June; a second switch-off must not take that 1
    // June for the free date.
    const freeUntil = module.state === ENDING ? module.freeUntil : module.until;
    Object.assign(module, { state: ENDING, until, freeUntil });
    return timestampDate(until);
  }
  if (contract.state === UNCOMMITTED) throw refuse("NOT_COMMITTED", "conclude the contract first");
  if (module) {
    Object.assign(module, { state: ACTIVE, until: module.freeUntil, freeUntil: undefined });
    return now;
  }
  const trialDays = PRICES.moduleTrialDays;
  // Without trial days the module starts active at once, with no date.
  const until = trialDays > 0 ? timestampFromDate(addDays(now, trialDays)) : undefined;
  contract.modules.push(create(TmsContractModuleSchema, { moduleId, state: until ? TRIAL : ACTIVE, until }));
  return now;
}

function changeTerm(contract: TmsContract, term: TmsBillingTerm, now: Date): Date {
  if (contract.state !== COMMITTED) throw refuse("NOT_COMMITTED", "conclude the contract first");
  if (!PRICES.contractTerms.some(({ kind }) => kind === term)) throw invalid("there is no such term");
  // Choosing the current term again withdraws a switch that was still waiting.
  if (term === contract.term) {
    contract.nextTerm = TmsBillingTerm.UNSPECIFIED;
    contract.nextTermFrom = undefined;
    return now;
  }
  // A year binds to its end; a month can become a year with the next one.
  contract.nextTerm = term;
  contract.nextTermFrom = term === MONTHLY && contract.commitmentEndsAt ? contract.commitmentEndsAt : atNextMonth(now);
  return timestampDate(contract.nextTermFrom);
}

function cancel(contract: TmsContract, now: Date): Date {
  if (contract.state === COMMITTED) {
    contract.state = CANCELLING;
    contract.endsAt = contract.commitmentEndsAt ?? atNextMonth(now);
  }
  // Cancelling twice is harmless and returns the same end; a free start or uncommitted contract is
  // refused here.
  if (contract.state !== CANCELLING || !contract.endsAt) throw refuse("NOT_COMMITTED", "there is nothing to cancel");
  return timestampDate(contract.endsAt);
}

export function undoCancellation(contract: TmsContract): void {
  if (contract.state !== CANCELLING) return;
  // Cancelling left the term and commitmentEndsAt alone, so dropping endsAt is enough to restore
  // the commitment.
  contract.state = COMMITTED;
  contract.endsAt = undefined;
}

export function commit(contract: TmsContract, term: TmsBillingTerm, now: Date, keptModuleIds?: string[]): void {
  if (contract.state !== FREE_START && contract.state !== UNCOMMITTED) {
    throw refuse("ALREADY_COMMITTED", "the contract is concluded already");
  }
  // Has to be read before the state changes on the next line. Whoever commits during the free
  // start keeps the remaining free days, on the contract and on its modules.
  const freeUntil = contract.state === FREE_START ? contract.trialEndsAt : undefined;
  contract.state = COMMITTED;
  contract.trialEndsAt = freeUntil;
  contract.committedAt = timestampFromDate(now);
  setTerm(contract, contract.path === TmsProductScope.PROOF_ONLY ? MONTHLY : term, now);
  // Without a list the modules all stay; an empty list removes them all. Paused modules become
  // active again here.
  contract.modules = contract.modules
    .filter(({ moduleId }) => !keptModuleIds || keptModuleIds.includes(moduleId))
    .map((module) => Object.assign(module, { state: ACTIVE, until: freeUntil }));
  for (const moduleId of keptModuleIds ?? []) {
    // Checked against the growing list, so an id named twice is added once.
    const isThere = contract.modules.some((module) => module.moduleId === moduleId);
    if (isThere) continue;
    if (modulePrice(moduleId)?.audience !== TmsAudience.FLEET) throw invalid("there is no such module");
    contract.modules.push(create(TmsContractModuleSchema, { moduleId, state: ACTIVE, until: freeUntil }));
  }
}
