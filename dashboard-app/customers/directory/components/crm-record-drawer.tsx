/*
 * Holds the drawer in which one directory record, of whichever section, is created or edited. The
 * edit state pairs the record as it was read with the values typed so far; the section's form
 * changes the values, and a save hands both to the save hook. If that returns a further record,
 * the drawer goes on with it, otherwise it closes. After a version conflict, everything is read
 * again and the edit is moved onto the latest record while the drawer stays open.
 */
import { useState } from "react";
import { readCrmAccount, useCrmAccounts, useCrmContactsOf, useFleetCrmDirectory } from "#app/fleet/partners";
import { NotRead, readTogether } from "#app/runtime/reading";
import { isVersionConflict } from "#app/runtime/records";
import type { CrmAddress } from "#sdk/gen/crm/v1/crm_pb";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { Drawer, DrawerClose, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { type CrmSaveMode, useCrmDrawerSave } from "../data/use-crm-drawer-save";
import { type CrmFormValues, crmFormValuesFromRecord } from "../rules/crm-form-utils";
import { beginCrmEdit, canSubmitCrmForm, followCrmRecord } from "../rules/crm-record-values";
import type { CrmSectionRecord } from "../rules/crm-records";
import { CrmAccountForm } from "./crm-account-form";
import { CrmAccountPartnerSection } from "./crm-account-partner-section";
import { CrmAddressFields } from "./crm-address-fields";
import { CrmContactForm } from "./crm-contact-form";
import { CrmOpenInvoicesSection } from "./crm-open-invoices-section";
import { CrmPlaceForm } from "./crm-place-form";

/**
 * Translation keys by section; the header takes edit if the record has an id, and new if it has
 * none.
 */
const TITLES = {
  accounts: { new: "newAccount", edit: "editAccount", description: "accountDrawerDescription" },
  contacts: { new: "newContact", edit: "editContact", description: "contactDrawerDescription" },
  places: { new: "newPlace", edit: "editPlace", description: "placeDrawerDescription" },
  addresses: { new: "newAddress", edit: "editAddress", description: "addressDrawerDescription" },
} as const;

type CrmRecordDrawerProps = { organizationId: string; record: CrmSectionRecord; onClose: () => void };

/** Creates or edits one record of the directory. Mount it only while it is open. */
export function CrmRecordDrawer({ organizationId, record: opened, onClose }: CrmRecordDrawerProps) {
  const t = useTranslations("fleetCrmManager");
  // Evaluated once at mount; a later change of the opened prop does not reach the edit.
  const [edit, setEdit] = useState(() => beginCrmEdit(opened));
  const { record, values } = edit;
  // Sender text that is not part of the values yet. It counts as an unsaved change and has a say
  // in whether the form can be submitted.
  const [senderDraft, setSenderDraft] = useState("");
  // The address last reported by a save, kept here because the loaded list may not contain it yet.
  const [savedAddress, setSavedAddress] = useState<CrmAddress>();
  const [saving, setSaving] = useState<CrmSaveMode>();
  const directory = useFleetCrmDirectory(organizationId);
  const save = useCrmDrawerSave(organizationId);

  const { section } = record;
  const listed = directory.accounts.data?.accounts;
  // Until the list has loaded, the chosen account counts as listed, so that no separate read
  // starts before it is known to be needed.
  const isChosenListed = !listed || listed.some(({ id }) => id === values.accountId);
  // A chosen account that the loaded list lacks is read by its id, so that the select has an
  // option for it. The hook runs on every render, with an empty list when there is nothing to
  // read.
  const accounts = [...(listed ?? []), ...useCrmAccounts(organizationId, isChosenListed ? [] : [values.accountId])];
  const placeOwnerId = section === "places" ? values.accountId : "";
  const ownContacts = useCrmContactsOf(organizationId, placeOwnerId);
  // A person can be in both lists. The markup keeps one entry per id, and the one from ownContacts
  // wins because it comes later.
  const people = [...(directory.contacts.data?.contacts ?? []), ...(ownContacts.data?.contacts ?? [])];
  const addresses = knownAddresses(record, directory.addresses.data?.addresses ?? [], savedAddress);
  const { accounts: accountList, contacts, addresses: addressList } = directory;
  // Reads that the current section has no use for are passed as false. The owner's contacts count
  // only once a place has an account. The notice in the markup depends on this combined result,
  // while the form is shown in either case.
  const choices = readTogether({
    accountList,
    contacts: section === "places" && contacts,
    ownContacts: placeOwnerId !== "" && ownContacts,
    addressList: section === "places" && addressList,
  });
  // Merges into the values as they are when the update runs, so that several changes in a row do
  // not overwrite each other.
  const change = (changed: Partial<CrmFormValues>) =>
    setEdit((current) => ({ ...current, values: { ...current.values, ...changed } }));
  const canSave = organizationId !== "" && !saving && canSubmitCrmForm(section, values, senderDraft);
  const title = TITLES[section];
  // Compares with values derived anew from the record, so typing something and taking it back
  // counts as unchanged. The JSON texts match only if both sides have their keys in the same
  // order, which the merge in change preserves for existing keys.
  const isChanged =
    senderDraft.trim() !== "" || JSON.stringify(values) !== JSON.stringify(crmFormValuesFromRecord(record));

  const follow = (latest: CrmSectionRecord) => setEdit((current) => followCrmRecord(current, latest));

  async function readLatest(): Promise<void> {
    const accountId = section === "accounts" && record.value?.id;
    // A failed read of the account becomes undefined instead of rejecting, so the lists can still
    // be used. The result of the last refetch is not taken, since the accounts reach the form
    // through the directory query.
    const [account, contacts, addresses, places] = await Promise.all([
      accountId ? readCrmAccount(organizationId, accountId).catch(() => undefined) : undefined,
      directory.contacts.refetch(),
      directory.addresses.refetch(),
      directory.places.refetch(),
      directory.accounts.refetch(),
    ]);
    // Has to go once the lists are fresh: knownAddresses ranks the saved address above the listed
    // one, so it would hide a colleague's newer state.
    setSavedAddress(undefined);
    // A record that was never stored has no id and so matches no entry.
    const isOwn = ({ id }: { id: string }) => id === record.value?.id;
    // Each section gets its own candidate, undefined where none was found. What is taken over is
    // left to followCrmRecord, which sees the current edit.
    follow({ section: "accounts", value: account?.account });
    follow({ section: "contacts", value: contacts.data?.contacts.find(isOwn) });
    follow({ section: "addresses", value: addresses.data?.addresses.find(isOwn) });
    follow({ section: "places", value: places.data?.places.find(isOwn) });
  }

  // The form itself submits with "close"; the two extra buttons for accounts pass "contact" or
  // "place".
  async function submit(mode: CrmSaveMode): Promise<void> {
    if (!canSave) return;
    setSaving(mode);
    try {
      const next = await save({
        record,
        values,
        mode,
        addresses,
        // Puts the id and etag of the stored address into the values right away, so that the form
        // keeps them even if a later step of the save fails.
        onAddressSaved: (address) => {
          setSavedAddress(address);
          change({ addressId: address.id, addressEtag: address.etag });
        },
      });
      if (!next) return onClose();
      // Starts afresh on the returned record. If its section differs, the key on DrawerPanelBody
      // remounts the fields.
      setEdit(beginCrmEdit(next));
    } catch (error) {
      // The notice is up, and the form keeps what was typed. The next save stands on what a colleague has saved.
      if (isVersionConflict(error)) await readLatest();
    } finally {
      // Runs after success, after the early return and after a failure, in a conflict only once
      // readLatest is done. The buttons therefore stay disabled while the record is being read
      // again.
      setSaving(undefined);
    }
  }

  return (
    <Drawer open onOpenChange={(next) => next || onClose()} isChanged={isChanged} isSaving={saving !== undefined}>
      <DrawerPanel showBackdrop>
        <form
          className="flex min-h-0 flex-1 flex-col"
          onSubmit={(event) => {
            event.preventDefault();
            submit("close");
          }}
        >
          <DrawerPanelHeader
            title={t(record.value?.id ? title.edit : title.new)}
            description={t(title.description)}
            closeLabel={t("form.close")}
          />
          <DrawerPanelBody key={section} className="flex flex-col gap-5">
            {section === "accounts" && (
              <CrmAccountForm
                values={values}
                onChange={change}
                senderDraft={senderDraft}
                onSenderDraftChange={setSenderDraft}
                accountId={record.value?.id ?? ""}
              />
            )}
            {(section === "contacts" || section === "places") && !choices.data && (
              <NotRead of={choices} inline failed={t("loadFailed")} waiting={null} />
            )}
            {section === "contacts" && <CrmContactForm values={values} onChange={change} accounts={accounts} />}
            {section === "places" && (
              <CrmPlaceForm
                values={values}
                onChange={change}
                place={record.value}
                accounts={accounts}
                contacts={[...new Map(people.map((person) => [person.id, person])).values()]}
                addresses={addresses}
              />
            )}
            {section === "addresses" && <CrmAddressFields values={values} onChange={change} />}
            {record.section === "accounts" && record.value?.id && (
              <>
                <CrmAccountPartnerSection
                  organizationId={organizationId}
                  account={record.value}
                  onChanged={(value) => follow({ section: "accounts", value })}
                />
                <CrmOpenInvoicesSection organizationId={organizationId} accountId={record.value.id} />
              </>
            )}
          </DrawerPanelBody>
          <DrawerPanelFooter className="sm:gap-2">
            <Button type="submit" size="chat" className="h-11" disabled={!canSave}>
              {saving && <Spinner className="size-4" />}
              {t("form.save")}
            </Button>
            {section === "accounts" && (
              <>
                <Button
                  variant="outline"
                  size="chat"
                  className="h-11"
                  disabled={!canSave}
                  onClick={() => submit("contact")}
                >
                  {t("form.saveAddContact")}
                </Button>
                <Button
                  variant="outline"
                  size="chat"
                  className="h-11"
                  disabled={!canSave}
                  onClick={() => submit("place")}
                >
                  {t("form.saveAddPlace")}
                </Button>
              </>
            )}
            <DrawerClose render={<Button variant="secondary" size="chat" className="h-11 sm:ms-auto" />}>
              {t("form.cancel")}
            </DrawerClose>
          </DrawerPanelFooter>
        </form>
      </DrawerPanel>
    </Drawer>
  );
}

/** The addresses to choose from, each in its latest state, with the one that the place stands on. */
function knownAddresses(
  record: CrmSectionRecord,
  listed: readonly CrmAddress[],
  saved: CrmAddress | undefined,
): CrmAddress[] {
  // A place brings its address along, so that address can be chosen even if the list lacks it.
  const own = record.section === "places" ? record.value?.address : undefined;
  // The order decides, as the Map keeps the last entry per id: saved beats listed, and listed
  // beats the copy in the place. With a1 from the place, a1 and a2 listed and a2 saved, the result
  // is the listed a1 and the saved a2.
  const known = [...(own?.id ? [own] : []), ...listed, ...(saved ? [saved] : [])];
  return [...new Map(known.map((address) => [address.id, address])).values()];
}
