import { useQueries } from "@tanstack/react-query";
import {
  arrivalNoticeRuleFor,
  type NoticeContact,
  type StopArrivalNoticeState,
  type StopKind,
  type StopNoticeMode,
  stopArrivalNoticeState,
} from "./arrival-rule";
import { notificationProfileQuery } from "./notification-queries";

/** A stop as the rule sees it. */
export type StopNoticeEntry = {
  /** Position in the route. */
  index: number;
  /** The fleet's customer at this stop. */
  accountId?: string | undefined;
  mode: StopNoticeMode;
  contact: NoticeContact;
  stopKind: StopKind;
};

export type StopArrivalNotices = ReadonlyMap<number, StopArrivalNoticeState>;

const NONE: StopArrivalNotices = new Map();

/** What the people at stops will hear, by the stop's position. A stop whose rule is still unknown is left out. */
export function useStopArrivalNotices(
  entries: readonly StopNoticeEntry[],
  { orgType, organizationId }: { orgType: "business" | "fleet" | undefined; organizationId: string },
  {
    orderAccountId = "",
    booker = {},
  }: { orderAccountId?: string | undefined; booker?: NoticeContact | undefined } = {},
): StopArrivalNotices {
  // Only fleets know customers of their own.
  const accountOf = ({ accountId = "" }: StopNoticeEntry) =>
    orgType === "fleet" ? accountId.trim() || orderAccountId.trim() : "";
  const accounts = [...new Set(entries.map(accountOf))];
  const profiles = useQueries({
    queries: accounts.map((id) => ({
      ...notificationProfileQuery(organizationId, id),
      enabled: orgType !== undefined && organizationId !== "",
      retry: false,
    })),
    combine: (answers) => answers.map(({ data }) => data),
  });
  if (!orgType) return NONE;
  return new Map(
    entries.flatMap((entry): [number, StopArrivalNoticeState][] => {
      const crmAccountId = accountOf(entry);
      const profile = profiles[accounts.indexOf(crmAccountId)];
      if (!profile) return [];
      const rule = arrivalNoticeRuleFor(profile, { crmAccountId }, orgType);
      return [[entry.index, stopArrivalNoticeState(rule, entry.mode, entry.contact, booker, entry.stopKind)]];
    }),
  );
}
