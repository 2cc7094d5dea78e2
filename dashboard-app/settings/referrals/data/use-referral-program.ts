/*
 * Loads a referral programme in a chain of queries and can create the user's code in it. The
 * catalog settles the programme key, the key opens the query for codes, and the newest code opens
 * those for its details and uses. Each later query gets skipToken until its input exists. The
 * results are merged into one object with a summary, a single error and loading flags, while
 * obtainCode finds or creates a code on demand.
 */
import { createConnectQueryKey, skipToken, useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { QUERY_STALE_TIMES, promotionsTransport as transport } from "#app/runtime";
import { callOf, useChange } from "#app/runtime/changes";
import { type ReferralCode, ReferralCodeStatus, ReferralService } from "#sdk/gen/referrals/v1/referrals_pb";
import { latestReferralCode, referralSummary, sortReferralUses } from "../rules/referral-uses";

const { listReferralProgramExperiences, listReferralCodes, getReferralCodeDetails, listReferralUses, createInvite } =
  ReferralService.method;

const sendInvite = callOf(createInvite, transport);

/**
 * Only the first 50 uses are loaded, so the list is no total. With 120 uses and a totalCount of
 * 120, totalUses below is 120 although uses holds 50.
 */
const USES_LIMIT = 50;
/**
 * The same transport goes into the query key that obtainCode invalidates. It is part of the key,
 * so with another one the list of codes would not match.
 */
const options = { transport, staleTime: QUERY_STALE_TIMES.DYNAMIC, meta: { silent: true } };

/** A referral programme, the user's code in it, and who came by it. */
export function useReferralProgram(allowCatalogFallback: boolean, preferredProgramKey: string | undefined) {
  const queryClient = useQueryClient();
  const experiences = useQuery(listReferralProgramExperiences, {}, options);
  const catalog = experiences.data?.experiences ?? [];
  const experience =
    catalog.find(({ programKey }) => programKey === preferredProgramKey) ??
    (allowCatalogFallback ? catalog[0] : undefined);
  // A preferred key that the catalog does not list still counts when there is no programme to fall
  // back on, so codes can be loaded and made without an experience.
  const programKey = experience?.programKey ?? preferredProgramKey;

  // Without a choice of its own, the programme is only known once the catalog is there.
  const isProgramKnown = Boolean(programKey) && !(allowCatalogFallback && experiences.isPending);
  const codesInput = isProgramKnown && programKey ? { programKey } : skipToken;
  const codes = useQuery(listReferralCodes, codesInput, options);
  // The newest code whatever its status; obtainCode checks for itself whether it is active.
  const code = useMemo(() => latestReferralCode(codes.data?.codes ?? []), [codes.data]);
  const details = useQuery(getReferralCodeDetails, code ? { codeId: code.id } : skipToken, options);
  const listed = useQuery(
    listReferralUses,
    code ? { codeId: code.id, offset: 0, limit: USES_LIMIT } : skipToken,
    options,
  );
  const uses = useMemo(() => sortReferralUses(listed.data?.uses ?? []), [listed.data]);

  // The code's own amount goes before the programme's. With || a 0n is passed over as well: a code
  // with 0n in a programme with 5_000n gives 5_000n.
  const rewardCents = code?.rewardAmountCents || experience?.rewardAmountCents || 0n;
  const stats = details.data?.stats;
  const create = useChange({
    send: (program: { programKey: string }) => sendInvite(program),
    // A colleague may have been quicker, too.
    ifUnanswered: async () => {
      const code = latestReferralCode((await codes.refetch()).data?.codes ?? []);
      return code?.status === ReferralCodeStatus.ACTIVE ? { code } : undefined;
    },
  });

  /** The user's code, made the first time it is needed. */
  async function obtainCode(): Promise<ReferralCode | undefined> {
    if (!programKey) return undefined;
    // A list that could not be loaded may well hold a code that works.
    const listed = codes.error ? (await codes.refetch({ throwOnError: true })).data?.codes : codes.data?.codes;
    // Without data the list is empty and a code is created, so callers should wait until isLoading
    // is false, as the section's buttons do.
    const known = latestReferralCode(listed ?? []);
    if (known?.status === ReferralCodeStatus.ACTIVE) return known;
    // A failure is passed on to the caller, which has to report it.
    const created = await create.mutateAsync({ programKey });
    // The new code is in hand; a list that does not load says so itself.
    await queryClient
      .invalidateQueries({
        queryKey: createConnectQueryKey({ schema: listReferralCodes, transport, cardinality: "finite" }),
      })
      .catch(() => {});
    return created.code;
  }

  // The order matters: the first query with an error supplies the one that is returned.
  const queries = [experiences, codes, details, listed];
  return {
    experiences: catalog,
    experience,
    programKey,
    code,
    stats,
    uses,
    totalUses: Math.max(listed.data?.totalCount ?? 0, uses.length),
    summary: referralSummary({ uses, stats, code, rewardCents }),
    rewardCents,
    rewardCurrency: code?.rewardCurrency || experience?.rewardCurrency || "EUR",
    error: queries.find(({ error }) => error)?.error ?? null,
    isLoading: experiences.isLoading || codes.isLoading,
    areUsesLoading: listed.isLoading || details.isLoading,
    obtainCode,
    // Repeats the conditions of the queries, because one whose input is skipToken has nothing to
    // fetch with.
    refetchAll: () =>
      Promise.all([
        experiences.refetch(),
        ...(isProgramKnown ? [codes.refetch()] : []),
        ...(code ? [details.refetch(), listed.refetch()] : []),
      ]),
  };
}
