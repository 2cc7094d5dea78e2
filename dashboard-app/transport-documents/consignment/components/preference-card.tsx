/*
 * Shows the fleet's stored choice as a group of radio cards and saves a new one as soon as it is
 * picked. The outer component creates the client and works out from the member's roles whether
 * editing is allowed; the inner one gets both as props, then queries and mutates. The selection
 * comes from the cache or the running change, never from local state, so there is no draft to keep
 * in step.
 */
import { useQuery } from "@tanstack/react-query";
import { Check } from "lucide-react";
import { useState } from "react";
import { canManageFleetSettingsFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import { RadioGroup, RadioOptionCard } from "#ui/fields";
import { type ConsignmentClient, createConsignmentClient } from "../data/consignment-clients";
import { consignmentQueries } from "../data/consignment-queries";
import { useSetConsignmentPreference } from "../data/use-set-consignment-preference";
import { CONSIGNMENT_PREFERENCES } from "../preference";
import { ConsignmentFailure } from "./consignment-dialog";

/**
 * Sets the order of the cards; each word is also used as a key for the enum value and for the
 * texts.
 */
const OPTIONS = ["off", "paper", "electronic"] as const;

type PreferenceCardProps = { client: ConsignmentClient; organizationId: string; userId: string; canEdit: boolean };

/** Which consignment notes a fleet's new orders get by themselves. Each choice is saved at once. */
export function ConsignmentPreferenceCard({ client, organizationId, userId, canEdit }: PreferenceCardProps) {
  const t = useTranslations("consignments");
  const tMode = useTranslations("fleetSetup.guide.consignments");
  const { data, error } = useQuery(consignmentQueries(client, organizationId, userId).preference());
  const change = useSetConsignmentPreference(client, organizationId, userId);
  // While a change runs, the value being sent is shown. With "off" stored and "paper" picked, the
  // card shows paper at once and falls back to the stored mode if saving fails.
  const mode = change.isPending ? change.variables : data?.mode;
  // Stays undefined until a mode is read, and then no card is selected, which differs from "off".
  const chosen = OPTIONS.find((option) => CONSIGNMENT_PREFERENCES[option] === mode);
  return (
    <section className="flex flex-col gap-4 rounded-xl bg-white p-6">
      <h3 className="flex items-center gap-3 font-semibold">
        {t("preferenceTitle")}
        {change.isSuccess && (
          <span role="status" className="flex items-center gap-1 font-normal text-green-text text-sm">
            <Check aria-hidden="true" className="size-4" />
            {t("saved")}
          </span>
        )}
      </h3>
      <RadioGroup
        aria-label={t("preferenceTitle")}
        disabled={!data || !canEdit || change.isPending}
        value={chosen ?? ""}
        onValueChange={(key) => {
          // The lookup narrows the group's value to a known option. Picking the one already chosen
          // sends nothing.
          const option = OPTIONS.find((known) => known === key);
          if (option && option !== chosen) change.mutate(CONSIGNMENT_PREFERENCES[option]);
        }}
      >
        {OPTIONS.map((key) => (
          <RadioOptionCard
            key={key}
            value={key}
            label={tMode(key)}
            description={t(`preferenceOptions.${key}`)}
            selected={chosen === key}
          />
        ))}
      </RadioGroup>
      <ConsignmentFailure error={change.error ?? error} />
    </section>
  );
}

/** The card for whoever is signed in. */
export function ConsignmentPreference({ organizationId, userId }: { organizationId: string; userId: string }) {
  // Kept in state so that rerenders do not create another client.
  const [client] = useState(() => createConsignmentClient());
  const { roles, isLoading } = useActiveMemberRoles();
  // Editing stays locked until the roles are known, so the cards never open up for a moment and
  // lock again.
  const canEdit = !isLoading && canManageFleetSettingsFromRoles(roles);
  return (
    <ConsignmentPreferenceCard client={client} organizationId={organizationId} userId={userId} canEdit={canEdit} />
  );
}
