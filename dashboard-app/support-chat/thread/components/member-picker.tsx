import { useId, useState } from "react";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { SearchField } from "#ui/tables";
import type { OrganizationMember } from "../data/use-organization-members";
import { InboxAvatar } from "./inbox-avatar";

type MemberPickerProps = {
  members: readonly OrganizationMember[];
  selected: readonly OrganizationMember[];
  onChange: (selected: OrganizationMember[]) => void;
  searchLabel: string;
  emptyText: string;
};

/** Colleagues to choose from, by name. */
export function MemberPicker({ members, selected, onChange, searchLabel, emptyText }: MemberPickerProps) {
  const t = useTranslations("inboxScreen");
  const [search, setSearch] = useState("");
  const idPrefix = useId();
  const wanted = search.trim().toLowerCase();
  const shown = members.filter(({ name, email }) => `${name} ${email}`.toLowerCase().includes(wanted));
  const isSelected = (member: OrganizationMember) => selected.some(({ id }) => id === member.id);
  const toggle = (member: OrganizationMember) =>
    onChange(isSelected(member) ? selected.filter(({ id }) => id !== member.id) : [...selected, member]);
  return (
    <div className="flex flex-col gap-2">
      <SearchField label={searchLabel} value={search} onChange={setSearch} />
      <ul aria-label={t("members")} className="thin-scrollbar flex max-h-56 flex-col overflow-y-auto">
        {shown.length === 0 && <li className="py-3 text-center text-sm text-trovela-grey">{emptyText}</li>}
        {shown.map((member) => (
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
