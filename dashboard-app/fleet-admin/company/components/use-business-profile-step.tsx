/*
 * Builds the title, body and primary action of the company details form, which a drawer or page
 * then displays. The stored record and the prefill flow into the editor, and the editor's form
 * flows back out through a save that carries the expected case version. Depending on the mode, the
 * body shows either the register search or the fields, and an entry picked in the search is merged
 * into the editor's form. The editor stays undefined until record and prefill are there, so the
 * steps here have to cope with its absence.
 */
import { create } from "@bufbuild/protobuf";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { type ReactNode, useState } from "react";
import { useSession } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { hasFailedToLoad } from "#app/runtime/queries";
import { readAnew } from "#app/runtime/records";
import {
  focusFirstInvalidField,
  type ReadinessForm,
  readinessPaymentsClient,
  useFleetMarketplaceReadiness,
  useInvalidateFleetMarketplaceReadiness,
} from "#app/verification/readiness";
import { type BusinessProfile, BusinessProfileSchema } from "#sdk/gen/payments/v1/identity_verification_pb";
import { useTranslations } from "#ui/environment";
import { useArrival } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { businessProfileQueryOptions, saveBusinessProfile } from "../data/business-profile-client";
import { useCompanyRegisterAvailability } from "../data/company-register";
import { useBusinessProfileEditor } from "../data/use-business-profile-editor";
import { useBusinessProfilePrefill } from "../data/use-business-profile-prefill";
import {
  type BusinessProfileForm,
  deriveBusinessProfile,
  mergeRegisterProfile,
  toBusinessProfile,
} from "../rules/business-profile";
import { BusinessProfileFields } from "./business-profile-fields";
import { CompanyRegisterSearch } from "./company-register-search";
import { RegisterSourceNotice } from "./register-source-notice";

export type BusinessProfileStepOptions = {
  enabled?: boolean;
  askDirectors?: boolean;
  askVehicles?: boolean;
  /** Offers to take the details from the commercial register. */
  registrySearch?: boolean;
  /** The open organization when left out. */
  organizationId?: string;
};

/**
 * Undefined source means that nobody has chosen yet; the starting mode is then worked out below.
 */
type Source = { mode: "search" | "manual" | "picked"; notFound?: boolean };

/** The form for a company's details, for a drawer or a page. */
export function useBusinessProfileStep({
  enabled = true,
  askDirectors = false,
  askVehicles = false,
  registrySearch = false,
  organizationId: given,
}: BusinessProfileStepOptions = {}): ReadinessForm & { saving: boolean } {
  const t = useTranslations("documentIssuer");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const queryClient = useQueryClient();
  const { data: session } = useSession();
  const organizationId = given ?? session?.session.activeOrganizationId ?? "";
  // Without an organization the id is an empty string, and the queries for the company, the
  // prefill and the register stay off instead of asking for nobody.
  const isOn = enabled && organizationId !== "";

  const options = businessProfileQueryOptions(readinessPaymentsClient(), organizationId);
  const company = useQuery({ ...options, enabled: isOn });
  const prefill = useBusinessProfilePrefill({ organizationId, enabled: isOn, askVehicles });
  const register = useCompanyRegisterAvailability(isOn && registrySearch);
  const { data: readiness } = useFleetMarketplaceReadiness({ enabled: isOn });
  const invalidateReadiness = useInvalidateFleetMarketplaceReadiness();
  const [source, setSource] = useState<Source>();
  const place = useArrival(source?.mode);
  /** What was shown when a press found something missing: only that much is marked. */
  const [refused, setRefused] = useState<BusinessProfileForm>();

  const { mutateAsync: save } = useChange({
    send: saveBusinessProfile,
    // A save without an answer may still have gone through. The company is read once more, and if
    // it is saved and shows what the form would have sent, that record serves as the answer;
    // otherwise undefined leaves the save unconfirmed.
    async ifUnanswered({ form }) {
      const now = await readAnew(company);
      return now.saved && shows(now.profile, toBusinessProfile(form)) ? now : undefined;
    },
  });
  const editor = useBusinessProfileEditor({
    organizationId,
    record: company.data,
    prefill,
    askDirectors,
    askVehicles,
    save: (form, expectedCaseVersion) => save({ organizationId, expectedCaseVersion, form }),
    onSaved(record) {
      // Writing the record under the same query key lets other readers of this company see it
      // without another request. Readiness and the fleet's invoices are marked stale so that they
      // are read again after the save.
      queryClient.setQueryData(options.queryKey, record);
      invalidateReadiness();
      queryClient.invalidateQueries({ queryKey: ["fleet-invoices"] });
    },
  });

  const isSoleOwner = (form: BusinessProfileForm) => form.legalForm === "einzelunternehmen";
  // Follows the form as it is being edited: choosing "einzelunternehmen" takes the scope away,
  // which also ends an open search, since isSearching needs a scope.
  const scope = editor?.editable && !isSoleOwner(editor.form) ? register.scope : null;
  // Looks at the baseline and not at the edited form. Somebody who began as a sole owner and
  // switches to another legal form gains a scope, yet is not thrown from the fields into the
  // search; the notice above the fields offers it instead.
  const startsWithSearch = scope && company.data?.saved === false && editor && !isSoleOwner(editor.baseline);
  // A choice made by hand outranks the starting mode, so a later change of the record does not
  // reopen the search.
  const { mode, notFound = false } = source ?? { mode: startsWithSearch ? "search" : "manual" };
  const isSearching = mode === "search" && scope !== null;

  function take(picked: BusinessProfile): void {
    if (!editor) return;
    // The typed details make a round trip: form to profile, the register's entry laid over it, and
    // back to a form. Where the entry lacks something, such as a court, what was typed survives.
    const typed = create(BusinessProfileSchema, toBusinessProfile(editor.form));
    // Passing true treats the merged profile as saved, so a legal form that the parser cannot
    // settle is kept as free text under "other" or "foreign", and none is guessed from the name.
    const { legalName, legalForm, otherLegalForm, registerCourt, registerNumber, ...merged } = deriveBusinessProfile(
      mergeRegisterProfile(typed, picked),
      true,
    );
    const { line1, line2, postalCode, city, region, countryCode } = merged;
    // Just the name, register and address fields are written back. Directors, contact details and
    // the answer on vehicles stay exactly as typed, without the trimming of the round trip.
    editor.update({ legalName, legalForm, otherLegalForm, registerCourt, registerNumber });
    editor.update({ line1, line2, postalCode, city, region, countryCode });
    setSource({ mode: "picked" });
  }

  async function reload(): Promise<void> {
    // If the refetch yields no data, the editor and what was typed in it are left untouched.
    const { data } = await company.refetch();
    if (data) editor?.reset(data);
  }

  async function submit(): Promise<boolean> {
    if (!editor) return false;
    if (editor.missing.length === 0) return editor.submit();
    // Remembers the baseline object itself. Typing keeps that object, so the marks stay while gaps
    // are being filled; a save or a reload creates a new baseline, and the comparison in body no
    // longer matches.
    setRefused(editor.baseline);
    focusFirstInvalidField(new Set<string>(editor.missing));
    return false;
  }

  function body(): ReactNode {
    // The failure has to be checked before the missing editor: a company that could not be loaded
    // has no editor either, and would otherwise show the loading text with no way to retry.
    if (hasFailedToLoad(company)) {
      return <LoadFailure inline message={t("companyLoadFailed")} onRetry={company.refetch} />;
    }
    // Waiting for the register as well prevents the fields from appearing first and then giving
    // way to the search.
    if (!editor || register.pending) {
      return (
        <p role="status" className="text-sm text-trovela-grey">
          {t("companyLoading")}
        </p>
      );
    }
    if (isSearching) {
      return (
        <CompanyRegisterSearch
          scope={scope}
          initialQuery={editor.form.legalName}
          onPicked={take}
          onManual={(reason) => setSource({ mode: "manual", notFound: reason === "notFound" })}
        />
      );
    }
    return (
      <div className="flex flex-col gap-6">
        <RegisterSourceNotice
          mode={mode}
          notFound={notFound}
          onSearch={scope ? () => setSource({ mode: "search" }) : undefined}
        />
        <BusinessProfileFields
          editor={editor}
          isApproved={readiness?.caseStatus === "approved"}
          showsMissing={refused === editor.baseline}
          onReload={reload}
        />
      </div>
    );
  }

  const saving = editor?.saving ?? false;
  // The primary action is left out during the search and for a record that cannot be edited, since
  // there is nothing to submit then.
  return {
    title: t("companyTitle"),
    body: (
      <div ref={place} tabIndex={-1} className="scroll-mt-24 outline-none">
        {body()}
      </div>
    ),
    dirty: editor?.dirty ?? false,
    saving,
    ...(editor?.editable &&
      !isSearching && {
        primaryAction: { label: saving ? t("saving") : tForm("continue"), disabled: saving, onClick: submit },
      }),
  };
}
