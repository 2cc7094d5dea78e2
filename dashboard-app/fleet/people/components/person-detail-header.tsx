/*
 * Draws the top of a person's drawer: the close button, the avatar with its status dot, the name
 * as the drawer's title, and a line of ways to judge and reach him. That line is gathered first as
 * a list of facts, in the order rating, e-mail, phone, and a fact without a value is not added.
 * Because the list holds just what is shown, the dots between facts can be placed by index, with
 * none after the last.
 */
import { Star } from "lucide-react";
import type { ReactNode } from "react";
import type { RosterStatus } from "#app/fleet/drivers";
import { resolveAvatarImageUrl } from "#app/runtime";
import { formatPhoneNumber } from "#app/runtime/phones";
import { useFormatter, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { Avatar, AvatarFallback, AvatarImage, initials } from "#ui/media";
import { DrawerCloseButton, DrawerTitle } from "#ui/overlays";

/**
 * Matches the size-14 class of the avatar below: 14 steps of 4 pixels in Tailwind's default scale
 * make 56. Change both together.
 */
const AVATAR_PIXELS = 56;

/**
 * The Record type makes the compiler ask for a colour as soon as a roster status is added.
 */
const dots: Record<RosterStatus, string> = {
  online: "bg-green-progress",
  busy: "bg-amber-progress",
  pending: "bg-amber-progress/50",
  offline: "bg-trovela-grey-muted",
};

type PersonDetailHeaderProps = {
  name: string;
  photoUrl: string | null | undefined;
  email: string;
  phone: string;
  /** Only drivers are present or absent. */
  status?: RosterStatus | undefined;
  /**
   * The count is a bigint, hence the comparison with 0n below.
   */
  rating?: { average: number; count: bigint } | undefined;
};

/** Who somebody is, and how to reach him. */
export function PersonDetailHeader({ name, photoUrl, email, phone, status, rating }: PersonDetailHeaderProps) {
  const t = useTranslations("personDetail");
  const format = useFormatter();
  const facts: { id: string; content: ReactNode }[] = [];
  // With a count of zero the average says nothing, so the rating is left out rather than shown as
  // 0.0.
  if (rating && rating.count > 0n) {
    // One decimal in all cases: 4 is written as 4.0 and 4.26 as 4.3, with the decimal sign of the
    // formatter's locale.
    const average = format.number(rating.average, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
    const content = (
      <span className="inline-flex items-center gap-1 tabular-nums">
        <Star aria-hidden="true" className="size-3.5 fill-amber-progress text-amber-progress" />
        {average}
      </span>
    );
    facts.push({ id: "rating", content });
  }
  const linkClass = "truncate hover:text-trovela-navy hover:underline";
  if (email) {
    const content = (
      <a href={`mailto:${email}`} className={linkClass}>
        {email}
      </a>
    );
    facts.push({ id: "email", content });
  }
  if (phone) {
    // The link keeps the plus sign and the digits, so "+49 (151) 234-56" dials +4915123456, while
    // the visible text stays formatted for reading.
    const content = (
      <a href={`tel:${phone.replace(/[^+\d]/g, "")}`} className={cn(linkClass, "tabular-nums")}>
        {formatPhoneNumber(phone)}
      </a>
    );
    facts.push({ id: "phone", content });
  }

  return (
    <div className="flex items-center gap-4">
      <DrawerCloseButton />
      <span className="relative shrink-0">
        <Avatar className="size-14 text-lg">
          <AvatarImage src={resolveAvatarImageUrl(photoUrl, AVATAR_PIXELS) ?? undefined} />
          <AvatarFallback>{initials(name)}</AvatarFallback>
        </Avatar>
        {status && (
          <>
            <span
              aria-hidden="true"
              className={cn("absolute end-0 bottom-0 size-3.5 rounded-full border-2 border-white", dots[status])}
            />
            <span className="sr-only">{t(`status.${status}`)}</span>
          </>
        )}
      </span>
      <div className="min-w-0">
        <DrawerTitle className="truncate text-trovela-navy text-xl">{name}</DrawerTitle>
        <p className="flex flex-wrap items-center gap-x-1.5 text-sm text-trovela-grey">
          {facts.map(({ id, content }, index) => (
            <span key={id} className="inline-flex min-w-0 items-center gap-1.5">
              {content}
              {index < facts.length - 1 && <span aria-hidden="true">·</span>}
            </span>
          ))}
        </p>
      </div>
    </div>
  );
}
