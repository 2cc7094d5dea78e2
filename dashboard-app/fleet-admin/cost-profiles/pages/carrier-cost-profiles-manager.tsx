/*
 * Shows the cost profiles of the active organization as a table, with an editor, a confirmation
 * for archiving and a one-click change of the default. The outer component decides between the
 * upsell card and the list, and the inner one holds the state of both dialogs. The dialogs
 * remember what they were opened for and look it up in the current list on each render or
 * confirmation, so they follow a refetch. Saves and archivings carry the profile's version, and a
 * conflict gets a message of its own.
 */
import { Archive, Calculator, Pencil, Plus, Star } from "lucide-react";
import { useMemo } from "react";
import { ModuleUpsellCard } from "#app/plans-payments/upsell";
import { formatMoney, refusalText, useOnboardingStatus, useSession } from "#app/runtime";
import { NotRead } from "#app/runtime/reading";
import { FleetTabHeader, isVersionConflict, useOpened } from "#app/runtime/records";
import { canManageFleetSettingsFromRoles, fleetModuleUpsell, useActiveMemberRoles } from "#app/session";
import type { CarrierCostProfile } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, Button, Skeleton } from "#ui/foundation";
import { ConfirmDialog } from "#ui/overlays";
import {
  ADMINISTRATION_SURFACE_CLASS,
  AdministrationRowAction,
  DataTable,
  type DataTableColumn,
  EmptyState,
} from "#ui/tables";
import { toast } from "#ui/toast";
import { CostProfileEditor } from "../components/cost-profile-editor";
import { useCostProfiles } from "../data/use-cost-profiles";
import { withDefaultFlag } from "../rules/cost-profile-form";

const MODULE = "fleet_operations";
/**
 * One shared array, so that the table's data keeps the same reference across renders while nothing
 * is loaded. A literal `[]` in the component would be new each time.
 */
const NO_PROFILES: CarrierCostProfile[] = [];

/** What orders cost the fleet itself. */
export function CarrierCostProfilesManager() {
  const organizationId = useSession().data?.session.activeOrganizationId;
  const { data: status } = useOnboardingStatus();
  // Returning before CostProfiles is mounted means that its query does not run for an organization
  // that is shown the upsell card.
  if (fleetModuleUpsell(status?.organizationEntitlements, MODULE)) return <ModuleUpsellCard module={MODULE} />;
  // The key remounts everything on a switch of organization, so an open editor or archive question
  // cannot carry over to another fleet's profiles.
  return <CostProfiles key={organizationId} organizationId={organizationId} />;
}

function CostProfiles({ organizationId }: { organizationId: string | null | undefined }) {
  const t = useTranslations("fleetManagement.costProfiles");
  const locale = useLocale();
  const { roles } = useActiveMemberRoles();
  // Without this right the table is still readable, but the add button, the actions column and
  // opening a row are all left out.
  const mayEdit = canManageFleetSettingsFromRoles(roles);
  const { query, save, archive } = useCostProfiles(organizationId);
  const profiles = query.data ?? NO_PROFILES;
  // The content is the id of the profile to edit, or null for a new one. The id is kept rather
  // than the profile, so the editor is given the version from the latest list.
  const editor = useOpened<string | null>();
  const question = useOpened<CarrierCostProfile>();
  // The functions are taken out of their objects so that the columns' memo can depend on them
  // alone, not on objects that also carry changing state.
  const { open: edit } = editor;
  const { open: ask } = question;
  const { mutate: saveProfile } = save;

  const columns = useMemo<DataTableColumn<CarrierCostProfile>[]>(() => {
    // Amounts are stored as bigint cents and turned into a number for formatting. A profile with
    // an empty currency code is shown in euros.
    const money = (cents: bigint, currency: string) => formatMoney(Number(cents), currency || "EUR", locale);
    const figure = { headerClassName: "text-end", className: "text-end tabular-nums" };
    // Sends the whole profile with the flag set, not just the flag, along with the version that
    // the row was showing. If somebody saved in between, the conflict message appears instead of
    // the general one.
    const makeDefault = (profile: CarrierCostProfile) =>
      saveProfile(
        { profile: withDefaultFlag(profile, true), expectedVersion: profile.version },
        {
          onSuccess: () => toast.success(t("madeDefault", { name: profile.name })),
          onError: (error) =>
            toast.error(isVersionConflict(error) ? t("changedMeanwhile") : (refusalText(error) ?? t("saveFailed"))),
        },
      );
    return [
      {
        id: "name",
        header: t("name"),
        cell: ({ row: { original } }) => (
          <span className="flex items-center gap-2 font-medium">
            {original.name}
            {original.isDefault && <Badge variant="secondary">{t("default")}</Badge>}
          </span>
        ),
      },
      {
        id: "km",
        header: t("columns.perKm"),
        cell: ({ row: { original } }) => money(original.vehicleCostPerKmCents, original.currencyCode),
        meta: figure,
      },
      {
        id: "hour",
        header: t("columns.perHour"),
        cell: ({ row: { original } }) => money(original.driverCostPerHourCents, original.currencyCode),
        meta: figure,
      },
      {
        id: "order",
        header: t("columns.perOrder"),
        cell: ({ row: { original } }) => money(original.fixedCostPerOrderCents, original.currencyCode),
        meta: { headerClassName: "text-end @max-2xl:hidden", className: "text-end tabular-nums @max-2xl:hidden" },
      },
      {
        id: "margin",
        header: t("columns.margin"),
        // Basis points are hundredths of a percent, and the percent style multiplies by 100
        // itself. So 1250 is divided to 0.125 and reads as 12.5 %.
        cell: ({ row: { original } }) =>
          (original.targetMarginBasisPoints / 10_000).toLocaleString(locale, {
            style: "percent",
            maximumFractionDigits: 2,
          }),
        meta: figure,
      },
      ...(mayEdit
        ? [
            {
              id: "actions",
              // The column holds icons only, so its heading is given to screen readers and not
              // shown.
              header: () => <span className="sr-only">{t("columns.actions")}</span>,
              // The default profile gets neither the star nor the archive button. To archive it
              // here, another profile has to be made the default first.
              cell: ({ row: { original } }) => (
                <div className="flex justify-end gap-1">
                  {!original.isDefault && (
                    <>
                      <AdministrationRowAction
                        label={t("makeDefault", { name: original.name })}
                        onClick={() => makeDefault(original)}
                      >
                        <Star aria-hidden="true" className="size-4" />
                      </AdministrationRowAction>
                      <AdministrationRowAction
                        label={t("archive.action", { name: original.name })}
                        onClick={() => ask(original)}
                      >
                        <Archive aria-hidden="true" className="size-4" />
                      </AdministrationRowAction>
                    </>
                  )}
                  <AdministrationRowAction label={t("edit", { name: original.name })} onClick={() => edit(original.id)}>
                    <Pencil aria-hidden="true" className="size-4" />
                  </AdministrationRowAction>
                </div>
              ),
              meta: { headerClassName: "w-32" },
            } satisfies DataTableColumn<CarrierCostProfile>,
          ]
        : []),
    ];
  }, [t, locale, mayEdit, edit, ask, saveProfile]);

  const add = (
    // The first one becomes the default: whether it is, only the list says.
    <Button size="chat" className="h-10" disabled={!query.data} onClick={() => edit(null)}>
      <Plus aria-hidden="true" />
      {t("add")}
    </Button>
  );
  // Success is required because `profiles` is also empty while loading or after a failed load, and
  // neither means that the fleet has none. It also moves the add button from the header into the
  // empty state, so that it appears once.
  const isEmpty = query.isSuccess && profiles.length === 0;

  // The placeholder for loading and failure gives way as soon as there is data, so a later refetch
  // that fails leaves the table standing. The editor is keyed by its opening and therefore starts
  // with fresh fields each time. An id that is no longer listed gives it null, the same as a new
  // profile, and `forceDefault` is true as long as no listed profile is the default.
  return (
    <div className={ADMINISTRATION_SURFACE_CLASS}>
      <FleetTabHeader title={t("title")} description={t("description")} actions={mayEdit && !isEmpty && add} />
      {!query.data && (
        <NotRead of={query} failed={t("loadFailed")} waiting={<Skeleton className="h-40 w-full rounded-xl" />} />
      )}
      {isEmpty && (
        <div className="rounded-2xl bg-white">
          <EmptyState
            icon={Calculator}
            title={t("empty.title")}
            description={t("empty.description")}
            action={mayEdit && add}
          />
        </div>
      )}
      {profiles.length > 0 && (
        <DataTable<CarrierCostProfile>
          columns={columns}
          data={profiles}
          getRowId={({ id }) => id}
          appearance="administration"
          ariaLabel={t("title")}
          {...(mayEdit && { onRowActivate: ({ original }) => edit(original.id) })}
        />
      )}
      <CostProfileEditor
        key={editor.opening}
        open={editor.isOpen}
        onOpenChange={editor.close}
        organizationId={organizationId}
        profile={profiles.find(({ id }) => id === editor.content) ?? null}
        forceDefault={!profiles.some(({ isDefault }) => isDefault)}
      />
      <ConfirmDialog
        open={question.isOpen}
        title={t("archive.title", { name: question.content?.name ?? "" })}
        description={t("archive.description")}
        error={archive.isError && t(isVersionConflict(archive.error) ? "changedMeanwhile" : "archive.failed")}
        cancelLabel={t("cancel")}
        confirmLabel={t("archive.confirm")}
        isDestructive
        isPending={archive.isPending}
        onConfirm={() => {
          // The list may have been read again since the question was opened, so the profile is
          // looked up by id to send its latest known version. After a conflict the dialog stays
          // open, and once the list is refreshed a second confirmation sends the new version. A
          // profile that has gone from the list needs no archiving, so the dialog just closes.
          const current = profiles.find(({ id }) => id === question.content?.id);
          if (current) archive.mutate(current, { onSuccess: question.close });
          else question.close();
        }}
        onClose={() => {
          // Clears the error of a failed attempt, which would otherwise still be showing when the
          // dialog opens for another profile.
          archive.reset();
          question.close();
        }}
      />
    </div>
  );
}
