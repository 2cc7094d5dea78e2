/*
 * Draws the cells that the directory's tables share: a name with its initial, badges for status,
 * roles and source, and the row buttons. The cells keep no state and fetch nothing; they turn the
 * values they are given into translated text through the helpers in `crm-utils`. Whether a record
 * counts as archived decides both the tone of its status badge and, through the `archived` flag,
 * whether it can still be archived from its row.
 */
import { Archive, Contact, PanelRightOpen } from "lucide-react";
import { type CrmRecordSource, type CrmRecordStatus, CrmRelationshipType } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";
import { AdministrationRowAction } from "#ui/tables";
import { crmRecordStatusLabel, crmRoleLabel, crmSourceLabel, isCrmRecordArchived } from "../rules/crm-utils";

/** The name of a record with its initial in front. */
export function CrmNameCell({ title, subtitle }: { title: string; subtitle?: string | undefined }) {
  const t = useTranslations("fleetCrmManager");
  // A title of nothing but spaces becomes empty here, so the icon stands in for the initial and
  // the translated "untitled" for the name. Spreading the string takes a whole code point, so an
  // initial outside the basic plane is not cut in half.
  const name = title.trim();
  return (
    <span className="flex min-w-0 items-center gap-3">
      <span
        aria-hidden="true"
        className="flex size-8 shrink-0 items-center justify-center rounded-md bg-trovela-creme/60 font-semibold text-sm"
      >
        {[...name][0]?.toUpperCase() ?? <Contact className="size-4" />}
      </span>
      <span className="flex min-w-0 flex-col">
        <span className="truncate font-medium">{name || t("untitled")}</span>
        {subtitle && <span className="truncate text-trovela-grey text-xs">{subtitle}</span>}
      </span>
    </span>
  );
}

export function CrmStatusBadge({ status }: { status: CrmRecordStatus }) {
  const t = useTranslations("fleetCrmManager");
  return (
    <Badge variant={isCrmRecordArchived(status) ? "secondary" : "success"}>{crmRecordStatusLabel(status, t)}</Badge>
  );
}

/**
 * A role without an entry gets no extra class and keeps the plain look of the secondary badge.
 */
const ROLE_TONES: Partial<Record<CrmRelationshipType, string>> = {
  [CrmRelationshipType.PERSONAL_CUSTOMER]: "border-sky-border bg-sky-bg text-sky-text",
  [CrmRelationshipType.BUSINESS_CUSTOMER]: "border-green-border bg-green-bg text-green-text",
  [CrmRelationshipType.SUBCONTRACTOR]: "border-amber-border bg-amber-bg text-amber-text",
  [CrmRelationshipType.CARRIER_PARTNER]: "border-violet-border bg-violet-bg text-violet-text",
};

export function CrmRolesCell({ roles }: { roles: readonly CrmRelationshipType[] }) {
  const t = useTranslations("fleetCrmManager");
  // The role is also the React key, so duplicates have to go first. A list holding just
  // UNSPECIFIED ends up empty and shows the "none" text.
  const known = [...new Set(roles)].filter((role) => role !== CrmRelationshipType.UNSPECIFIED);
  if (known.length === 0) return <span className="text-trovela-grey">{t("roles.none")}</span>;
  return (
    <span className="flex max-w-56 flex-wrap gap-1">
      {known.map((role) => (
        <Badge key={role} variant="secondary" className={cn(ROLE_TONES[role])}>
          {crmRoleLabel(role, t)}
        </Badge>
      ))}
    </span>
  );
}

export function CrmSourceBadge({ source }: { source: CrmRecordSource }) {
  const t = useTranslations("fleetCrmManager");
  return <Badge variant="secondary">{crmSourceLabel(source, t)}</Badge>;
}

type CrmRowActionsProps = { archived: boolean; onOpen: () => void; onArchive: () => void };

/**
 * An archived record keeps its open button and loses the archive button.
 */
export function CrmRowActions({ archived, onOpen, onArchive }: CrmRowActionsProps) {
  const t = useTranslations("fleetCrmManager.rowActions");
  return (
    <>
      <AdministrationRowAction label={t("open")} onClick={onOpen}>
        <PanelRightOpen aria-hidden="true" className="size-4" />
      </AdministrationRowAction>
      {!archived && (
        <AdministrationRowAction label={t("archive")} onClick={onArchive}>
          <Archive aria-hidden="true" className="size-4" />
        </AdministrationRowAction>
      )}
    </>
  );
}
