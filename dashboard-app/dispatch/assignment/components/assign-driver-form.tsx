/*
 * Collects an assignment in one of three modes and submits it. Candidates, drivers and vehicles
 * come from `useAssignChoices`; what the user picks or types lies in local state, and driver,
 * vehicle and price are derived from both on each render. On submit, `choice` turns the current
 * mode into one request or into undefined, and `assign` checks it before handing it to `submit`.
 * `onDone` is called only when that succeeds, so after a failure the form stays as it was filled
 * in.
 */
import { useId, useState } from "react";
import { arePlatesValid } from "#app/dispatch/subcontractors";
import { NoFleetDrivers } from "#app/fleet/drivers";
import { wrongContact } from "#app/order-creation/booking";
import { hasOrderAssignee, useFleetPriceRules } from "#app/orders";
import {
  assigneeKindOfDraft,
  type CarrierRef,
  isBuyPriceFieldVisible,
  isCarrierOfferAvailable,
  isClaimedBy,
} from "#app/orders/carriers";
import type { Reading } from "#app/runtime/reading";
import { useIsChanged, useUnsavedChanges } from "#app/runtime/records";
import { TourChoicesNotRead } from "#app/tours";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { ToggleGroup, ToggleGroupItem } from "#ui/fields";
import { Button } from "#ui/foundation";
import { DrawerPanelBody, DrawerPanelFooter } from "#ui/overlays";
import { SearchField } from "#ui/tables";
import { useAssignChoices } from "../data/use-assign-choices";
import { type AssignChoice, useSubmitAssignment } from "../data/use-submit-assignment";
import { assignmentCall, isExternalDriverComplete, NO_EXTERNAL_DRIVER } from "../rules/assignment-requests";
import { AssignDriverCandidateList, isCandidateSelectable } from "./assign-driver-candidate-list";
import { AssignPriceField } from "./assign-price-field";
import { AssignVehicleSection } from "./assign-vehicle-section";
import { ExternalDriverFields } from "./external-driver-fields";
import { PartnerPicker } from "./partner-picker";
import { SubcontractorSuggestions } from "./subcontractor-suggestions";

/**
 * Each name is at once the value of a toggle, the key of its label and a member of `AssignMode`,
 * so a new mode also needs a translation and a branch in `choice`.
 */
const ASSIGN_MODES = ["member", "external", "partner"] as const;
type AssignMode = (typeof ASSIGN_MODES)[number];

type AssignDriverFormProps = {
  order: Order;
  organizationId: string;
  jobCounts: Reading<ReadonlyMap<string, number>>;
  initialDriverId: string | undefined;
  onDone: () => void;
};

/**
 * The search field appears with the 13th driver, not the 12th.
 */
const MIN_SEARCHED_DRIVERS = 12;

/** Who drives, with which vehicle, and for how much. */
export function AssignDriverForm({ order, organizationId, jobCounts, initialDriverId, onDone }: AssignDriverFormProps) {
  const t = useTranslations("dispatchBoard.assignDrawer");
  const tBoard = useTranslations("dispatchBoard");
  const tSubcontract = useTranslations("subcontract");
  const priceId = useId();
  const { submit, isPending } = useSubmitAssignment(organizationId);
  const { reading, drivers, candidates, vehicles, vehiclesFor } = useAssignChoices({
    order,
    organizationId,
    jobCounts,
  });
  const { data: priceRules } = useFleetPriceRules(organizationId, true);
  const [mode, setMode] = useState<AssignMode>("member");
  const [search, setSearch] = useState("");
  /** Null once the user wants nobody; undefined as long as he has not chosen. */
  const [pickedDriverId, setPickedDriverId] = useState(initialDriverId);
  // Undefined as long as nobody has picked one, which lets the driver's only vehicle step in
  // below.
  const [pickedVehicleId, setPickedVehicleId] = useState<string>();
  const [external, setExternal] = useState(NO_EXTERNAL_DRIVER);
  // Set by an attempt to submit with a wrong contact field, and not taken back while the form is
  // mounted.
  const [isExternalChecked, setExternalChecked] = useState(false);
  const [sendsLink, setSendsLink] = useState(true);
  const [carrier, setCarrier] = useState<CarrierRef | null>(null);
  // Undefined means untouched, "" means emptied by hand.
  const [typedPrice, setPrice] = useState<number | "">();
  // `??` keeps the empty string, so a price that the user has cleared doesn't jump back to the
  // agreed one.
  const price = typedPrice ?? agreedPriceOf(order);
  const [problem, setProblem] = useState<string>();
  // Compares what is typed or chosen for outsiders and the price. A picked driver or vehicle alone
  // doesn't count as a change.
  useUnsavedChanges(useIsChanged({ external, carrier, price }), isPending);

  // Goods on board are handed over to a driver, not offered around.
  const modes = ASSIGN_MODES.filter((name) => name !== "partner" || order.status !== OrderStatus.IN_TRANSIT);
  // Also decides whether the modes can be switched and whether a price is asked for at all.
  const isInternal = assignmentCall(order, organizationId) === "internal";
  /**
   * For a partner's order, and one that is only taken with its driver, the fleet itself has to name somebody.
   * Whoever has picked a driver, or read a proposal, does not want another one when that one leaves.
   */
  const canChooseBest =
    (isInternal || isClaimedBy(order, organizationId)) &&
    drivers.length > 0 &&
    !hasOrderAssignee(order) &&
    pickedDriverId === undefined &&
    !candidates[0]?.recommended;
  // Whoever changes the driver wants another one than the one who has the order.
  const mayPropose = !hasOrderAssignee(order);
  // Looks in all candidates, not in the searched ones, so a driver stays chosen when a search
  // hides his row. Without a pick it is the first candidate, and only if he is recommended and the
  // order has nobody yet.
  const chosen = candidates.find(({ driver }) =>
    pickedDriverId === undefined
      ? mayPropose && driver.id === candidates[0]?.driver.id && candidates[0].recommended
      : driver.id === pickedDriverId,
  );
  // His vehicle goes along, so nobody is assigned before both lists are there.
  const driver = reading.data && chosen && isCandidateSelectable(chosen) ? chosen.driver : undefined;
  // The values of all modes go in, since those of the modes left behind stay in state; `mode`
  // tells which one counts. A partner is called "carrier" there.
  const assignee = assigneeKindOfDraft({
    mode: mode === "partner" ? "carrier" : mode,
    carrierOrganizationId: carrier?.organizationId,
    crmAccountId: external.crmAccountId,
    driverId: driver?.id,
  });
  // One switch for the field and for the request: a price that the user can't see isn't sent
  // either.
  const showsPrice = isInternal && isBuyPriceFieldVisible(priceRules?.buyPriceVisible, assignee);
  const choices = vehiclesFor(driver);
  // With exactly one vehicle there is nothing to choose. With two or more none is preselected, and
  // `vehicleId` stays empty until the user picks.
  const onlyVehicle = choices.driverVehicles.length === 1 ? choices.driverVehicles[0] : undefined;
  const vehicleId = pickedVehicleId ?? onlyVehicle?.id ?? "";
  const wanted = search.trim().toLowerCase();
  // Narrows only what is listed. " Ute " is trimmed and lowered to "ute" and matches anywhere in
  // the name; blanks alone show everybody.
  const shown = wanted ? candidates.filter((entry) => entry.driver.name.toLowerCase().includes(wanted)) : candidates;

  // What would be sent right now, or undefined if something is missing. While the price is hidden
  // its key is absent altogether; a visible but empty field sends "".
  const choice = (): AssignChoice | undefined => {
    const paid = showsPrice ? { price } : {};
    if (mode === "member" && driver) {
      // The list stands still while somebody chooses; whether the driver is there shows only now.
      const now = drivers.find(({ id }) => id === driver.id) ?? driver;
      return { kind: "member", driver: now, vehicleId, ...paid };
    }
    // Reached only without a usable driver: the choice is then left to the system where
    // `canChooseBest` allows it.
    if (mode === "member") return canChooseBest ? { kind: "best" } : undefined;
    if (mode === "partner") return carrier ? { kind: "partner", carrier, ...paid } : undefined;
    if (!isExternalDriverComplete(external)) return undefined;
    return { kind: "external", driver: external, ...paid, sendsLink };
  };

  // Checks run from the most specific message to the most general, and each one ends the attempt.
  // Plates come first because `choice` would otherwise answer with a request or the general hint
  // before their format is looked at.
  const assign = async (form: HTMLFormElement) => {
    // Empty plates pass here; whether they may be missing is up to `isExternalDriverComplete`.
    if (mode === "external" && external.plates && !arePlatesValid(external.plates)) {
      return setProblem(tSubcontract("plateInvalid"));
    }
    const made = choice();
    if (!made) return setProblem(t(mode === "external" ? "externalIncomplete" : "chooseFirst"));
    // Yields the name of the field at fault, which is used below to find its input in the form.
    const wrong = made.kind === "external" && wrongContact(made.driver);
    if (wrong) {
      // The focus moves to the wrong field instead, so an older message in the footer must not
      // stay beside it.
      setProblem(undefined);
      setExternalChecked(true);
      return form.querySelector<HTMLElement>(`[name=${wrong}]`)?.focus();
    }
    if (!isCarrierOfferAvailable(order)) return setProblem(t("unavailable"));
    // Clears the message of an earlier attempt before the new one starts.
    setProblem(undefined);
    if (await submit(order, made)) onDone();
  };

  // Follows the same branches as `choice`, so the button names what a click would do. Where
  // nothing can be named yet, it shows the general title.
  const submitLabel = () => {
    if (isPending) return tBoard("assigning");
    if (mode === "partner") return carrier ? t("submitOffer", { name: carrier.name }) : t("title");
    if (mode === "external") return external.name.trim() ? t("submit", { name: external.name.trim() }) : t("title");
    return driver ? t("submit", { name: driver.name }) : canChooseBest ? tBoard("assignBest") : t("title");
  };

  return (
    <form
      noValidate
      className="flex min-h-0 flex-1 flex-col"
      onSubmit={(event) => {
        // Keeps the browser from sending the form itself and loading the page anew.
        event.preventDefault();
        // The form is taken from the event right away, because `currentTarget` is reset once the
        // event has been handled. The check for `isPending` also stops a second submit that
        // doesn't come from the button.
        if (!isPending) assign(event.currentTarget);
      }}
    >
      <DrawerPanelBody className="flex flex-col gap-6">
        {isInternal && (
          <ToggleGroup
            aria-label={t("mode")}
            value={mode}
            onValueChange={(next) => {
              // Only the message is dropped, since it belongs to the mode just left. Entries of
              // the other modes are kept for a return.
              setMode(next as AssignMode);
              setProblem(undefined);
            }}
            className="self-start"
          >
            {modes.map((name) => (
              <ToggleGroupItem key={name} value={name}>
                {t(name)}
              </ToggleGroupItem>
            ))}
          </ToggleGroup>
        )}
        {mode === "member" && !reading.data && <TourChoicesNotRead choices={reading} />}
        {mode === "member" && reading.data && (
          <>
            <section className="flex flex-col gap-2">
              {drivers.length > MIN_SEARCHED_DRIVERS && (
                <SearchField label={tBoard("searchDrivers")} value={search} onChange={setSearch} />
              )}
              {drivers.length === 0 && (
                <div className="flex flex-col items-start gap-2 text-sm text-trovela-grey">
                  {isInternal ? t("noDrivers") : <NoFleetDrivers />}
                </div>
              )}
              {shown.length === 0 && wanted !== "" && <p className="text-sm text-trovela-grey">{t("noDriverFound")}</p>}
              <div className="thin-scrollbar -mx-1 max-h-[max(18rem,calc(100dvh-28rem))] overflow-y-auto px-1 py-0.5">
                <AssignDriverCandidateList
                  candidates={shown}
                  selectedDriverId={driver?.id ?? null}
                  label={t("drivers")}
                  onSelect={(driverId) => {
                    setPickedDriverId(driverId);
                    // A vehicle picked for one driver must not go along with the next. His own
                    // only vehicle, if he has just one, takes its place.
                    setPickedVehicleId(undefined);
                  }}
                />
              </div>
            </section>
            {driver && (
              <AssignVehicleSection
                {...choices}
                fleetVehicleCount={vehicles.length}
                driverName={(id) =>
                  drivers.find((entry) => [entry.userId, entry.memberId, entry.id].includes(id))?.name
                }
                chosenDriverName={driver.name}
                selectedVehicleId={vehicleId}
                allowNone
                onSelect={setPickedVehicleId}
              />
            )}
          </>
        )}
        {mode === "external" && (
          <>
            <SubcontractorSuggestions
              order={order}
              organizationId={organizationId}
              // Plates that were typed stay with whoever is chosen.
              onChange={(found) => setExternal((typed) => ({ ...typed, ...found }))}
              onPrice={setPrice}
              onCarrier={
                modes.includes("partner")
                  ? (found) => {
                      // A suggested company is no outside driver: it becomes the carrier, and the
                      // form changes to the partner mode with it already filled in. The callback
                      // is left out when that mode isn't on offer, as for an order in transit.
                      setCarrier(found);
                      setMode("partner");
                    }
                  : undefined
              }
            />
            <ExternalDriverFields
              value={external}
              onChange={setExternal}
              isChecked={isExternalChecked}
              sendsLink={sendsLink}
              onSendsLinkChange={setSendsLink}
            />
          </>
        )}
        {mode === "partner" && <PartnerPicker value={carrier} onChange={setCarrier} />}
        {showsPrice && (mode !== "member" || driver) && (
          <AssignPriceField
            id={priceId}
            label={t(mode === "partner" ? "pricePartner" : "price")}
            info={t("priceInfo")}
            infoLabel={t("priceInfoLabel")}
            infoTitle={t("priceInfoLabel")}
            value={price}
            onChange={setPrice}
          />
        )}
      </DrawerPanelBody>
      <DrawerPanelFooter className="items-center">
        <Button type="submit" size="sm" disabled={isPending} className="min-w-0 max-w-full">
          <span className="truncate">{submitLabel()}</span>
        </Button>
        {problem && (
          <p role="alert" className="text-destructive text-sm">
            {problem}
          </p>
        )}
      </DrawerPanelFooter>
    </form>
  );
}

/**
 * The price already agreed, as the field shows it: 8950 cents become 89.5.
 */
function agreedPriceOf({ assignment }: Order): number | "" {
  // The amount is a bigint, which can't be divided by a plain number, so it is converted first.
  const cents = Number(assignment?.agreedPrice?.amountCents ?? 0n);
  // A missing price and one of zero both leave the field empty instead of showing 0.
  return cents > 0 ? cents / 100 : "";
}
