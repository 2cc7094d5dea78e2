/*
 * Connects the form for a fleet's operating areas to the API and the query cache. The loaded
 * record is translated into a draft, the setters change single fields of it, and saving writes the
 * settled draft back under the record's revision. The same query key serves reading and writing,
 * so other users of the query see a save at once.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useRecordForm } from "#app/runtime/records";
import { type OperatingAreas, type OperatingAreasApi, operatingAreasQueryKeys } from "../data/operating-areas-api";
import {
  type OfferTiming,
  type OperatingArea,
  type OperatingAreasDraft,
  operatingAreasFromDeclaration,
  settledAreas,
} from "../rules/operating-areas";

type OperatingAreasDraftOptions = { api: OperatingAreasApi; organizationId: string; areas: OperatingAreas };

/** What is being changed of a fleet's areas. */
export function useOperatingAreasDraft({ api, organizationId, areas }: OperatingAreasDraftOptions) {
  const queryClient = useQueryClient();
  const queryKey = operatingAreasQueryKeys.areas(organizationId);
  const form = useRecordForm<OperatingAreas, OperatingAreasDraft>({
    record: areas,
    valuesOf: ({ declaration }) => operatingAreasFromDeclaration(declaration),
    // A staleTime of zero makes fetchQuery ask the server even when the cache holds an answer.
    read: () => queryClient.fetchQuery({ queryKey, queryFn: () => api.getAreas(organizationId), staleTime: 0 }),
    async save({ record, values }) {
      const { declaration, revision, canEdit } = await api.saveAreas(
        organizationId,
        settledAreas(values),
        record.revision,
      );
      // The new revision must replace the old one, because the next save sends it as the expected
      // revision.
      const saved = { ...record, declaration, revision, canEdit };
      queryClient.setQueryData(queryKey, saved);
      return saved;
    },
  });
  return {
    ...form,
    draft: settledAreas(form.values),
    setArea: (side: "pickup" | "delivery", area: OperatingArea) => form.change({ [side]: area }),
    setNote: (note: string) => form.change({ note }),
    setOfferTiming: (offerTiming: OfferTiming) => form.change({ offerTiming }),
  };
}
