/*
 * Lets the user tick members of an organization and narrow them by name or email. The selection
 * belongs to the caller, and only the search text is kept here. The search hook gets the listed
 * members, a test for who fits and a way to read everyone, and its result either holds the members
 * to show or is handed to NotRead. Each tick hands the caller a new array.
 */
import { useId, useState } from "react";
import { NotRead, useListSearch } from "#app/runtime/reading";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { SearchField } from "#ui/tables";
import { everyOrganizationMember, MAX_MEMBERS, type OrganizationMember } from "../data/use-organization-members";
import { InboxAvatar } from "./inbox-avatar";

type MemberPickerProps = {
  organizationId: string;
  /** Those who joined last; nothing while they are read. Whoever else is looked for is found all the same. */
  members: readonly OrganizationMember[] | undefined;
  /** User ids of those who cannot be chosen. */
  exclude: readonly string[];
  /**
   * Holds whole members, not just ids. Someone chosen therefore stays chosen and counted after a
   * new search no longer lists them.
   */
  selected: readonly OrganizationMember[];
  onChange: (selected: OrganizationMember[]) => void;
  searchLabel: string;
  emptyText: string;
};

/** Colleagues to choose from, by name. */
export function MemberPicker(props: MemberPickerProps) {
  const { organizationId, members, exclude, selected, onChange, searchLabel, emptyText } = props;
  const t = useTranslations("inboxScreen");
  const tNew = useTranslations("dashboardInbox.newChat");
  const tTeam = useTranslations("teamPage.toast");
  const [search, setSearch] = useState("");
  // Keeps the checkbox ids apart when two pickers with the same members are on one page.
  const idPrefix = useId();
  // Trimmed and lower-cased once for the test below. Without a search text it is contained in
  // every name, so all who are not excluded fit.
  const wanted = search.trim().toLowerCase();
  // A list that has reached MAX_MEMBERS may have been cut off, so it counts as having more, even
  // if it happens to be complete. While members is undefined, hasMore is false.
  const found = useListSearch({
    listed: members,
    hasMore: members !== undefined && members.length >= MAX_MEMBERS,
    text: search,
    // Exclusion goes by userId and comes first, so no search brings an excluded person back. A
    // search of " ANN " becomes "ann" and finds "Joanna".
    fits: ({ userId, name, email }) => !exclude.includes(userId) && `${name} ${email}`.toLowerCase().includes(wanted),
    // Passed as a function, so rendering alone does not start the larger read.
    further: () => everyOrganizationMember(organizationId),
  });
  // Compared by id and not by object, as the same member may come from the short list or from the
  // full read.
  const isSelected = (member: OrganizationMember) => selected.some(({ id }) => id === member.id);
  // Keeps the order of choosing. With A and B chosen, toggling A leaves B, and toggling A again
  // gives B, A. The caller's array is not changed in place.
  const toggle = (member: OrganizationMember) =>
    onChange(isSelected(member) ? selected.filter(({ id }) => id !== member.id) : [...selected, member]);
  return (
    <div className="flex flex-col gap-2">
      <SearchField label={searchLabel} value={search} onChange={setSearch} />
      <ul aria-label={t("members")} className="thin-scrollbar flex max-h-56 flex-col overflow-y-auto">
        {!found.data && (
          <li role="status" className="flex justify-center py-3 text-sm text-trovela-grey">
            <NotRead of={found} inline failed={tTeam("errorFetch")} waiting={tNew("loadingMembers")} />
          </li>
        )}
        {found.data?.length === 0 && <li className="py-3 text-center text-sm text-trovela-grey">{emptyText}</li>}
        {found.data?.map((member) => (
          <li key={member.id}>
            <label
              htmlFor={`${idPrefix}-${member.id}`}
              className="flex cursor-pointer items-center gap-3 rounded-md px-2 py-1.5 text-sm hover:bg-trovela-surface"
            >
              <Checkbox
                id={`${idPrefix}-${member.id}`}
                checked={isSelected(member)}
                onCheckedChange={() => toggle(member)}
              />
              <InboxAvatar src={member.image ?? undefined} className="size-8 text-xs">
                {[...(member.name || member.email)][0]?.toUpperCase()}
              </InboxAvatar>
              <span className="min-w-0 flex-1 truncate font-medium">{member.name || member.email}</span>
            </label>
          </li>
        ))}
      </ul>
      {selected.length > 0 && (
        <p role="status" className="text-trovela-grey text-xs">
          {t("selected", { count: selected.length })}
        </p>
      )}
    </div>
  );
}
