import { create, type MessageInitShape, toJsonString } from "@bufbuild/protobuf";
import { useQuery } from "@tanstack/react-query";
import { useId } from "react";
import { QUERY_STALE_TIMES } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type TmsContractChange as ContractChangeMessage,
  TmsContractChangeSchema,
  type TmsModuleAction,
} from "#sdk/gen/payments/v1/tms_contract_pb";
import type { TmsBillingTerm } from "#sdk/gen/payments/v1/tms_price_list_pb";
import { useLocale } from "#ui/environment";
import { fleetBilling } from "./fleet-billing-client";

const meta = { silent: true };

/** One change to a contract, to be looked at before it is made. */
export type TmsContractChange = Exclude<ContractChangeMessage["change"], { case: undefined }>;

const changeOf = (change: NonNullable<MessageInitShape<typeof TmsContractChangeSchema>["change"]>) =>
  create(TmsContractChangeSchema, { change }).change as TmsContractChange;

export const tmsModuleChange = (moduleId: string, action: TmsModuleAction): TmsContractChange =>
  changeOf({ case: "module", value: { moduleId, action } });
export const tmsTermChange = (term: TmsBillingTerm): TmsContractChange => changeOf({ case: "term", value: term });
export const tmsCancelChange = (): TmsContractChange => changeOf({ case: "cancel", value: {} });
/** For previews of a longer contract. @public */
export const tmsCommitChange = (term: TmsBillingTerm): TmsContractChange =>
  changeOf({ case: "commit", value: { term } });

export const tmsUsageQueryKey = (organizationId: string) => ["tms-usage", organizationId] as const;
export const TMS_CHANGE_PREVIEW_QUERY_KEY = ["tms-change-preview"] as const;

/** What the running month has used and cost so far. */
export const useTmsUsage = (organizationId: string, enabled = true) =>
  useQuery({
    queryKey: tmsUsageQueryKey(organizationId),
    queryFn: ({ signal }) => fleetBilling.getTmsUsage({ organizationId }, { signal }),
    enabled,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    refetchOnWindowFocus: true,
    meta,
  });

/** What a change would cost and from when it would apply. */
export function useTmsChangePreview(organizationId: string, change: TmsContractChange | null) {
  const message = change && create(TmsContractChangeSchema, { change });
  return useQuery({
    queryKey: [
      ...TMS_CHANGE_PREVIEW_QUERY_KEY,
      organizationId,
      message && toJsonString(TmsContractChangeSchema, message),
    ],
    queryFn: ({ signal }) =>
      fleetBilling.previewTmsContractChange({ organizationId, ...(message && { change: message }) }, { signal }),
    enabled: message !== null,
    staleTime: 30_000,
    meta,
  });
}

/** What a fleet agrees to when it lets its invoices be collected. */
export function useTmsMandateText() {
  const locale = useLocale().startsWith("de") ? "de" : "en";
  return useQuery({
    queryKey: ["tms-mandate-text", locale],
    queryFn: ({ signal }) => fleetBilling.getTmsMandateText({ locale }, { signal }),
    staleTime: QUERY_STALE_TIMES.STATIC,
    meta,
  });
}

/** Begins to save a card, once for each form: another look at the form begins nothing new. */
export function useTmsSetupIntent(organizationId: string) {
  const { mutateAsync: begin } = useChange({
    send: (payerId: string, requestId) =>
      fleetBilling.createTmsSetupIntent({ organizationId: payerId }, { headers: { "Idempotency-Key": requestId } }),
    ifUnanswered: "again",
  });
  return useQuery({
    queryKey: ["tms-setup-intent", organizationId, useId()],
    queryFn: () => begin(organizationId),
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
    // Another card form would be empty.
    refetchOnReconnect: false,
    meta,
  });
}

/** What an invoice still needs to know about the fleet, and who would receive it. */
export const useTmsBillingReadiness = (organizationId: string) =>
  useQuery({
    queryKey: ["tms-billing-readiness", organizationId],
    queryFn: ({ signal }) => fleetBilling.getTmsBillingReadiness({ organizationId }, { signal }),
    staleTime: 0,
    meta,
  });
