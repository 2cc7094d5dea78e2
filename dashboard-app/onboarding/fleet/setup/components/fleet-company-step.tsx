/*
 * Shows the company form of the setup: name, address, VAT number and logo. The values, the address
 * mode and the problems live in the form object passed in; each input reports its change there,
 * and submitting just calls onContinue. The address appears in one of three ways, as a search, as
 * separate fields or as a summary, depending on the mode. Problem codes are turned into translated
 * texts by a hook at the end before they reach the inputs.
 */
import { MapPin } from "lucide-react";
import { useState } from "react";
import { CompanyLogoInput } from "#app/onboarding/company-logo";
import { AddressFields } from "#app/onboarding/customers";
import { SetupMessage, SetupSection } from "#app/onboarding/fleet/parts";
import { AddressAutocomplete, getCountryName, useDashboardLocation } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Button, StandardInput } from "#ui/foundation";
import type { CompanyForm } from "../data/use-company-form";
import { COMPANY_FIELD_IDS as ids } from "../rules/fleet-company";

/**
 * isRevisited changes nothing but the wording of the submit button; with it set, the label also
 * tells when saving is under way.
 */
type FleetCompanyStepProps = { form: CompanyForm; isRevisited: boolean; isBusy: boolean; onContinue: () => void };

/** Asks what the fleet is called and where it is based. */
export function FleetCompanyStep({ form, isRevisited, isBusy, onContinue }: FleetCompanyStepProps) {
  const t = useTranslations("onboarding.dashboard.fleet.setup");
  const tButtons = useTranslations("onboarding.dashboard.common.buttons");
  const tFields = useTranslations("customerOnboarding");
  const tOwn = useTranslations("fleetSetup.company");
  const { locale } = useDashboardLocation();
  // Here the mode is only ever set to "fields", from the search as well as from the summary; a
  // move to the other two has to come from the form object. Edits in the separate fields also
  // reset placeId, unless the change brings one, so the id of an earlier pick does not stay beside
  // an address typed over it.
  const { values, mode, setMode, change, pick } = form;
  const errors = useCompanyErrors(form);
  // While the logo is being processed the submit button is disabled, but the inputs stay usable. A
  // disabled submit button also keeps Enter in a text input from submitting the form, so
  // onContinue cannot run before the logo is ready.
  const [isLogoBusy, setLogoBusy] = useState(false);

  return (
    <form
      noValidate
      className="flex flex-col gap-6"
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew. Its own
        // checks are switched off by noValidate, so problems show up through the error texts
        // instead.
        event.preventDefault();
        onContinue();
      }}
    >
      <SetupMessage>{t("messages.company")}</SetupMessage>
      <SetupSection title={t("steps.company")}>
        <div className="flex flex-col gap-4">
          <StandardInput
            id={ids.name}
            size="sm"
            label={tFields("business.name")}
            autoComplete="organization"
            value={values.name}
            errorText={errors.name}
            disabled={isBusy}
            onChange={({ target }) => change({ name: target.value })}
          />
          {mode === "search" && (
            <div className="flex flex-col items-start gap-1">
              <div className="w-full">
                <AddressAutocomplete
                  id={ids.street}
                  size="sm"
                  label={tOwn("address")}
                  placeholder={tOwn("addressPlaceholder")}
                  language={locale}
                  country={values.country}
                  searchScope="worldwide"
                  value={values.street}
                  errorText={errors.street}
                  disabled={isBusy}
                  onChange={(street) => change({ street })}
                  onPick={pick}
                />
              </div>
              <Button variant="link" size="sm" className="px-0" disabled={isBusy} onClick={() => setMode("fields")}>
                {tOwn("enterByHand")}
              </Button>
            </div>
          )}
          {mode === "fields" && (
            <AddressFields
              ids={ids}
              value={values}
              errors={errors}
              disabled={isBusy}
              onChange={(changed) => change({ placeId: "", ...changed })}
            />
          )}
          {mode === "summary" && (
            <div className="flex items-center gap-3 rounded-lg border border-trovela-creme bg-trovela-surface px-4 py-3 text-sm">
              <MapPin aria-hidden="true" className="size-5 shrink-0 text-trovela-grey" />
              <address className="min-w-0 flex-1 not-italic">
                <span className="block font-medium">{values.street}</span>
                <span className="block text-trovela-grey">
                  {`${values.postalCode} ${values.city}, ${getCountryName(values.country, locale)}`}
                </span>
              </address>
              <Button variant="outline" size="chat" disabled={isBusy} onClick={() => setMode("fields")}>
                {tOwn("changeAddress")}
              </Button>
            </div>
          )}
          <StandardInput
            id={ids.vat}
            size="sm"
            label={tFields("business.vat")}
            labelHint={tFields("optional")}
            autoComplete="off"
            placeholder="DE123456789"
            value={values.vat}
            errorText={errors.vat}
            disabled={isBusy}
            onChange={({ target }) => change({ vat: target.value })}
          />
          <CompanyLogoInput
            variant="row"
            logo={values.logo}
            name={values.name}
            processing={isLogoBusy}
            disabled={isBusy}
            onLogoChange={(logo) => change({ logo })}
            onProcessingChange={setLogoBusy}
          />
        </div>
      </SetupSection>
      <div>
        <Button type="submit" disabled={isBusy || isLogoBusy} aria-busy={isBusy} className="px-6">
          {isRevisited ? (isBusy ? tButtons("saveInProgress") : t("save")) : tButtons("continue")}
        </Button>
      </div>
    </form>
  );
}

/**
 * Builds a map from field to error text, in which a field without a problem has no entry and its
 * input gets undefined.
 */
function useCompanyErrors({ problems }: CompanyForm) {
  const t = useTranslations("onboarding.dashboard.organization");
  const entries = Object.entries(problems).flatMap(([field, problem]) => {
    // An empty list makes flatMap drop the field altogether.
    if (!problem) return [];
    // These two codes have their texts in another group of translations: missingHouseNumber on
    // street becomes addressValidation.missingHouseNumber, whereas other codes are looked up under
    // errors.
    const isAddressCheck = problem === "missingHouseNumber" || problem === "unableToVerify";
    return [[field, isAddressCheck ? t(`addressValidation.${problem}`) : t(`errors.${problem}`)]];
  });
  // Object.fromEntries forgets which keys went in, so the cast restores them. The compiler does
  // not check it: the keys of problems have to match those of the field ids, or a text finds no
  // input.
  return Object.fromEntries(entries) as Partial<Record<keyof typeof ids, string>>;
}
