/*
 * Settles how a member is named, and draws that name beside an avatar.
 */
import { DriverAvatar } from "#app/fleet/drivers";
import type { BannerMember } from "../data/use-banner-member-directory";

type BannerMemberNameProps = { member: BannerMember | undefined; unknownLabel: string; hasEmail?: boolean };

/**
 * A name of blanks counts as none and gives way to the email. An unknown member yields "", which
 * lets callers put their own label after ||.
 */
export const memberName = (member: BannerMember | undefined): string => member?.name.trim() || member?.email || "";

/** Who has sent a photo. */
export function BannerMemberName({ member, unknownLabel, hasEmail = false }: BannerMemberNameProps) {
  const name = memberName(member);
  return (
    <span className="flex min-w-0 items-center gap-2">
      <DriverAvatar name={name} photoUrl={member?.image} alt="" size="sm" />
      <span className="min-w-0">
        <span className="block truncate">{name || unknownLabel}</span>
        {hasEmail && member?.email && member.email !== name && (
          <span className="block truncate text-trovela-grey text-xs">{member.email}</span>
        )}
      </span>
    </span>
  );
}
