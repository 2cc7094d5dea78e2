/*
 * Offers documents kept with the fleet's vehicles for use in its verification. The full document
 * list is loaded and narrowed to candidates for the page; without candidates nothing is rendered.
 * A button opens a radio list, choosing an entry may ask for an expiry date, and confirming sends
 * the copy. Once that succeeds, readiness is refreshed and then onDone is called.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQuery } from "@tanstack/react-query";
import { useState } from "react";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { reusableVehicleDocuments } from "#app/fleet-admin/company";
import { ValidUntilField } from "#app/fleet-admin/verification";
import { pagesByToken, vehiclesTransport as transport, useDateFormats, wholeList } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  copyVehicleDocumentToVerification,
  fetchFleetVerificationCase,
  ReadinessFieldError,
  useActiveFleetOrganizationId,
  useInvalidateFleetMarketplaceReadiness,
} from "#app/verification/readiness";
import { FleetVehicleDocumentService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { joinFacts } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard } from "#ui/fields";
import { Button, Spinner, useArrival } from "#ui/foundation";

const documents = createClient(FleetVehicleDocumentService, transport);
/**
 * Documents asked for in one request; 450 documents need at least three pages of this size.
 */
const PAGE_SIZE = 200;

type ReusablePage = "vehicle_registration" | "liability_insurance";

/** Takes over a paper that the fleet keeps with one of its vehicles already. */
export function VehicleDocumentReuse({ page, onDone }: { page: ReusablePage; onDone: () => void }) {
  const t = useTranslations("fleetPlatformAccess.reuse");
  const dates = useDateFormats();
  const organizationId = useActiveFleetOrganizationId() ?? "";
  const refresh = useInvalidateFleetMarketplaceReadiness();
  // The key names the organization but no page size or token, because the cached value is the
  // joined list and not a single page.
  const { data } = useQuery({
    queryKey: createConnectQueryKey({
      schema: FleetVehicleDocumentService.method.listFleetVehicleDocuments,
      transport,
      input: { organizationId },
      cardinality: "finite",
    }),
    // Each page is read with the query's abort signal, so a cancelled query also cancels the
    // request under way.
    queryFn({ signal }) {
      const read = (pageToken: string) =>
        documents.listFleetVehicleDocuments({ organizationId, pageSize: PAGE_SIZE, pageToken }, { signal });
      return wholeList("documents", pagesByToken(read));
    },
    enabled: organizationId !== "",
    retry: false,
    meta: { silent: true },
  });
  const { vehicles } = useAllFleetVehicles(organizationId);
  const [isOpen, setOpen] = useState(false);
  const place = useArrival<HTMLElement>(String(isOpen));
  const [chosenId, setChosenId] = useState("");
  const [validUntil, setValidUntil] = useState("");
  const candidates = reusableVehicleDocuments(data?.documents ?? [], page);
  // Looked up on each render instead of stored, so a document that drops out of a refetched list
  // also stops being chosen and the confirm button is disabled.
  const chosen = candidates.find(({ id }) => id === chosenId);
  // Only an insurance without an expiry of its own needs a date from the user. With expiresAt set,
  // or for a registration, no field appears and the copy is sent with until as null; otherwise
  // confirming waits for a date.
  const asksDate = page === "liability_insurance" && chosen !== undefined && !chosen.expiresAt;
  const copy = useChange({
    send: ({ id, until }: { id: string; until: string | null }) =>
      copyVehicleDocumentToVerification(organizationId, id, until),
    ifUnanswered: {
      // Handed to useChange for a copy that got no answer: the case is fetched afresh and its
      // documents are compared by type, which has the same spelling as the page id.
      newIn: async () => (await fetchFleetVerificationCase()).documents,
      isIt: ({ documentType }) => documentType === page,
    },
    // The refresh is awaited first, so that onDone does not run while the readiness from before
    // the copy is still being replaced.
    onSuccess: async () => {
      await refresh();
      onDone();
    },
  });

  // Loading, a failed read and a list without matches all end here, so the offer just stays away.
  // Hooks have to stay above this line.
  if (candidates.length === 0) return null;

  // Clears the date as well, so that one entered for the previous document is not sent with the
  // new choice.
  function choose(id: string) {
    setChosenId(id);
    setValidUntil("");
  }
  const note = page === "liability_insurance" && <p className="text-trovela-grey text-xs">{t("insuranceNote")}</p>;
  // Missing parts are dropped before joining, so a brand without a model leaves no stray space. A
  // vehicle not found in the list, for instance while it loads, gets the general word instead.
  const labelOf = (vehicleId: string) => {
    const vehicle = vehicles.find(({ id }) => id === vehicleId);
    const model = [vehicle?.brandName, vehicle?.modelName].filter(Boolean).join(" ");
    return joinFacts([vehicle?.licensePlate, model]) || t("vehicle");
  };

  // Nothing sets isOpen back to false, so once opened the form stays until the component unmounts.
  if (!isOpen) {
    return (
      <div className="flex flex-col items-start gap-2">
        <Button variant="outline" size="sm" className="px-4" onClick={() => setOpen(true)}>
          {t(`action.${page}`)}
        </Button>
        {note}
      </div>
    );
  }
  return (
    <section
      ref={place}
      tabIndex={-1}
      aria-label={t(`action.${page}`)}
      className="flex scroll-mt-24 flex-col items-start gap-4 rounded-xl border border-trovela-creme-dark bg-white p-4 outline-none"
    >
      <div>
        <h2 className="font-semibold text-base">{t(`action.${page}`)}</h2>
        {note}
      </div>
      <RadioGroup
        aria-label={t("label")}
        value={chosenId}
        onValueChange={choose}
        className="thin-scrollbar max-h-84 w-full overflow-y-auto"
      >
        {candidates.map(({ id, fleetVehicleId, expiresAt }) => (
          <RadioOptionCard
            key={id}
            value={id}
            selected={id === chosenId}
            label={labelOf(fleetVehicleId)}
            description={
              expiresAt &&
              t("validUntil", {
                date: dates.date(new Date(Number(expiresAt.seconds) * 1000)),
              })
            }
          />
        ))}
      </RadioGroup>
      {asksDate && <ValidUntilField documentType={page} value={validUntil} onChange={setValidUntil} />}
      {copy.isError && <ReadinessFieldError>{t("failed")}</ReadinessFieldError>}
      <Button
        size="chat"
        className="h-10"
        disabled={!chosen || (asksDate && !validUntil) || copy.isPending}
        onClick={() => copy.mutate({ id: chosenId, until: asksDate ? validUntil : null })}
      >
        {copy.isPending && <Spinner className="size-4" />}
        {t("confirm")}
      </Button>
    </section>
  );
}
