/*
 * Renders two linked comboboxes, make and model, whose chosen values belong to the parent and
 * travel back to it through one callback that carries both. The search texts are kept here,
 * debounced, and handed to the catalogue hooks, whose results become the choices. The model box
 * stays disabled until there is a make, and switching to another make drops the model. A model
 * that the search does not offer can be proposed, and the one the server answers with is then
 * selected like a picked one.
 */
import { useState } from "react";
import { proposeModel } from "#app/fleet/vehicles";
import { useDebouncedValue } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { useVehicleBrands, useVehicleModels } from "../data/use-vehicle-catalog";
import type { VehicleBrandChoice, VehicleFormErrors, VehicleModelChoice } from "../rules/vehicle-form";
import { CatalogCombobox } from "./catalog-combobox";
import { VehicleBrandBadge } from "./vehicle-brand-badge";
import { VehicleFormField } from "./vehicle-form-field";

const SETTLED_MS = 250;

type VehicleIdentityFieldsProps = {
  brand: VehicleBrandChoice | null;
  model: VehicleModelChoice | null;
  /**
   * Both halves are handed over in one call, because a model belongs to one make; a caller that
   * stores them separately could pair a model with the wrong make.
   */
  onChange: (identity: { brand: VehicleBrandChoice | null; model: VehicleModelChoice | null }) => void;
  /** The category of the vehicle type, for a model that the catalogue lacks. */
  category: string;
  /**
   * When false, neither list is queried and both boxes are disabled.
   */
  catalogEnabled: boolean;
  /**
   * Null, undefined or empty means that no proposal is offered; choosing from the catalogue still
   * works.
   */
  proposalOrganizationId: string | null | undefined;
  errors: VehicleFormErrors;
  disabled: boolean;
};

/** Who made the vehicle, and which model it is. A model that is missing can be added and used at once. */
export function VehicleIdentityFields({
  brand,
  model,
  onChange,
  category,
  catalogEnabled,
  proposalOrganizationId,
  errors,
  disabled,
}: VehicleIdentityFieldsProps) {
  const t = useTranslations("fleetManagement.vehicles.form");
  const [brandSearch, setBrandSearch] = useState("");
  const [modelSearch, setModelSearch] = useState("");
  const brands = useVehicleBrands(useDebouncedValue(brandSearch, SETTLED_MS), catalogEnabled);
  const settledModelSearch = useDebouncedValue(modelSearch, SETTLED_MS);
  const models = useVehicleModels(brand?.id ?? "", settledModelSearch, catalogEnabled);
  // Gates the proposal, so that nobody adds a model the list is about to show. After "L3" becomes
  // "L3H", the settled text is still "L3" and this is false; once it settles, it stays false while
  // the query is pending or still shows the rows of the search before.
  const isModelSearched = settledModelSearch === modelSearch && !models.isPending && !models.isPlaceholderData;
  const propose = useChange({
    send: proposeModel,
    // The platform answers with the model that it has by then.
    ifUnanswered: "again",
    onSuccess({ id, brandId, name, yearFrom, yearTo }) {
      // Another make may have been chosen meanwhile.
      if (brandId !== brand?.id) return;
      // A year of 0 means none is given and becomes null, as it does for models read from the
      // catalogue.
      onChange({ brand, model: { id, brandId, name, yearFrom: yearFrom || null, yearTo: yearTo || null } });
    },
    onError: () => toast.error(t("errors.saveFailed")),
  });
  // Fetching is tested before failure, so a retry after an error reads as loading and not as
  // failed.
  const emptyLabel = ({ isError, isFetching }: { isError: boolean; isFetching: boolean }) =>
    t(isFetching ? "catalogLoading" : isError ? "catalogFailed" : "catalogNone");
  // The id is returned even when there is no error. The `describedBy` values below spell out the
  // same ids, so both places have to change together.
  const errorOf = (field: "brandId" | "modelId") => {
    const key = errors[field];
    return { error: key && t(`errors.${key}`), errorId: `vehicle-${field}-error` };
  };
  const organizationId = proposalOrganizationId;

  // Picking the current make again keeps the model, since the ids match; another make, or clearing
  // the chosen one, sends null for the model.
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <VehicleFormField field="brandId" htmlFor="vehicle-brand" label={t("brand")} {...errorOf("brandId")}>
        <CatalogCombobox
          id="vehicle-brand"
          label={t("brand")}
          placeholder={t("brandPlaceholder")}
          value={brand}
          choices={brands.data ?? []}
          onSearch={setBrandSearch}
          onChange={(next) => onChange({ brand: next, model: next?.id === brand?.id ? model : null })}
          emptyLabel={emptyLabel(brands)}
          renderIcon={(choice) => <VehicleBrandBadge brand={choice} />}
          invalid={Boolean(errors.brandId)}
          describedBy={errors.brandId && "vehicle-brandId-error"}
          disabled={disabled || !catalogEnabled}
        />
      </VehicleFormField>
      <VehicleFormField field="modelId" htmlFor="vehicle-model" label={t("model")} {...errorOf("modelId")}>
        <CatalogCombobox
          // Another make has other models; what was typed for the first one goes with it.
          key={brand?.id ?? "none"}
          id="vehicle-model"
          label={t("model")}
          placeholder={t(brand ? "modelPlaceholder" : "modelNeedsBrand")}
          value={model}
          // The models of the last make stay until those of this one are there.
          choices={(models.data ?? []).filter(({ brandId }) => brandId === brand?.id)}
          onSearch={setModelSearch}
          onChange={(next) => onChange({ brand, model: next })}
          proposal={
            organizationId && brand && isModelSearched
              ? {
                  label: (name) => t("proposeModel", { name }),
                  // While this is pending the model box is disabled, which keeps a second proposal
                  // or another pick from crossing the first.
                  onPropose: (name) => propose.mutate({ organizationId, brandId: brand.id, name, category }),
                }
              : undefined
          }
          emptyLabel={emptyLabel(models)}
          invalid={Boolean(errors.modelId)}
          describedBy={errors.modelId && "vehicle-modelId-error"}
          disabled={disabled || !catalogEnabled || !brand || propose.isPending}
        />
      </VehicleFormField>
    </div>
  );
}
