/*
 * Holds the choices of volume, modules, term and overage at the checkout and derives the quote and
 * the address from them. Starting values come from the address, then from signup or the contract,
 * then from defaults. Each setter handed out marks the selection as touched, and from then on an
 * effect writes changes back into the address. A contract that is proof only overrides the
 * choices: no volume, no modules, monthly term.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import {
  findTmsContractTerm,
  findTmsModule,
  isTmsProofOnly,
  parseTmsCheckoutSearch,
  quoteTmsPlan,
  TMS_PATH_DISPOSITION,
  TMS_PATH_PROOF_ONLY,
  type TmsContractTerm,
  type TmsOverage,
  type TmsPriceList,
  tmsCheckoutPath,
  tmsTermName,
  tmsVolumeOptionFor,
  tmsVolumeOptions,
  volumePlanSearch,
} from "#app/plans-payments/contract";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { useDashboardRouter } from "#app/runtime";
import { useSearchValues } from "#app/runtime/search";
import type { TmsContract } from "#sdk/gen/payments/v1/tms_contract_pb";

/** What the fleet chooses at the checkout. It begins with what the address asks for, else with what the fleet uses. */
export function useCheckoutSelection(contract: TmsContract, priceList: TmsPriceList, recentUnits: number | undefined) {
  const asked = useSearchValues(volumePlanSearch);
  // Parsed once at mount, because the hook later rewrites the address itself and must not take its
  // own output for a new request.
  const [search] = useState(() => parseTmsCheckoutSearch(asked));
  const { signupModuleIds } = useResolvedFleetBillingOrganization();
  const isProofOnly = isTmsProofOnly(contract);

  const options = tmsVolumeOptions(priceList);
  const recommended = recentUnits === undefined ? undefined : tmsVolumeOptionFor(options, recentUnits);
  const [chosenUnits, setUnits] = useState(search.volume);
  // Until a volume is chosen this follows the recommendation, so recent usage that arrives late
  // still moves the preselection. Without a recommendation the first option stands in.
  const volume = chosenUnits === undefined ? (recommended ?? options[0]) : tmsVolumeOptionFor(options, chosenUnits);

  // Modules for another audience are offered only if the contract already contains them.
  const modules = priceList.modules.filter(
    ({ id, audience }) => audience === "fleet" || contract.modules.some(({ moduleId }) => moduleId === id),
  );
  const [kept, setKept] = useState<ReadonlySet<string>>(() => {
    const used = contract.modules.map(({ moduleId }) => moduleId);
    // An empty list in the address would count as a choice of no modules, since only a missing
    // list falls through to signup and then to the contract.
    const wanted = search.modules ?? (signupModuleIds.length > 0 ? signupModuleIds : used);
    return new Set(wanted.filter((id) => findTmsModule(priceList, id)));
  });
  // Filtering the offered modules, not the kept set, drops ids that are not on offer and keeps the
  // order of the price list, so the address does not depend on the order of clicks.
  const keptIds = isProofOnly ? [] : modules.filter(({ id }) => kept.has(id)).map(({ id }) => id);

  const annual = findTmsContractTerm(priceList, "annual");
  const [chosenTerm, setTerm] = useState<TmsContractTerm>(search.term ?? tmsTermName(contract.term) ?? "annual");
  // Without an annual term in the price list the chosen term is ignored, even if the address asked
  // for it.
  const term = isProofOnly || !annual ? "monthly" : chosenTerm;
  const [overage, setOverage] = useState<TmsOverage>(search.stop ? "stop" : "continue");

  // A reload finds the choice where it was.
  const router = useDashboardRouter();
  // A ref, because setting it needs no render of its own. While it is false the address stays as
  // the visitor opened it.
  const isTouched = useRef(false);
  const address = tmsCheckoutPath({
    ...(volume && { volume: volume.units }),
    term,
    modules: keptIds,
    stop: overage === "stop",
  });
  // The router is another one after each change of the address: an effect that follows it would never end.
  const keepInAddress = useEffectEvent((path: string) => {
    if (isTouched.current && !isProofOnly) void router.replace(path, { scroll: false });
  });
  // Depends on the address string alone, so renders that leave the choice unchanged do not
  // navigate.
  useEffect(() => keepInAddress(address), [address]);
  // Wraps a setter so that the flag is set before the state changes; the effect after the next
  // render then finds it true.
  const touching =
    <Values extends unknown[]>(choose: (...values: Values) => void) =>
    (...values: Values) => {
      isTouched.current = true;
      choose(...values);
    };

  // Takes the term as a parameter so that both terms can be priced side by side, whichever is
  // chosen.
  const quoteFor = (forTerm: TmsContractTerm) =>
    isProofOnly
      ? quoteTmsPlan(priceList, { path: TMS_PATH_PROOF_ONLY, units: 0 })
      : quoteTmsPlan(priceList, {
          path: TMS_PATH_DISPOSITION,
          units: volume?.units ?? 0,
          term: forTerm,
          modules: keptIds.map((id) => ({ id })),
        });

  return {
    isProofOnly,
    options,
    recommended,
    volume: isProofOnly ? undefined : volume,
    setUnits: touching(setUnits),
    modules,
    kept,
    keptIds,
    toggleModule: touching((id: string, isKept: boolean) =>
      setKept((before) => new Set(isKept ? [...before, id] : [...before].filter((one) => one !== id))),
    ),
    annual,
    term,
    setTerm: touching(setTerm),
    overage,
    setOverage: touching(setOverage),
    /** There is a limit beyond which orders could be refused. */
    overageApplies: !isProofOnly && volume !== undefined && !volume.individual,
    quoteFor,
  };
}
