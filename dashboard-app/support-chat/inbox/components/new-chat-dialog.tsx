/*
 * Collects the recipients of a new chat and starts it. Colleagues come from the member picker and
 * organizations from a search that opens inside the dialog; both selections live in the dialog and
 * are counted together. Two or more recipients make a group, which needs a subject before anything
 * is sent. After a successful start the dialog closes first and then hands the new conversation id
 * to the parent.
 */
import { useQuery } from "@connectrpc/connect-query";
import { Building2, X } from "lucide-react";
import { useState } from "react";
import { orderTransport, useDebouncedValue } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { NotRead } from "#app/runtime/reading";
import { EditorDialog } from "#app/runtime/records";
import { MemberPicker, type OrganizationMember, useOrganizationMembers, useStartChat } from "#app/support-chat/thread";
import { type TransportCompany, TransportCompanyService, TransportServiceType } from "#sdk/gen/orders/v1/order_pb";
import { useTranslations } from "#ui/environment";
import { Button, Input, Spinner } from "#ui/foundation";
import { DialogClose, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from "#ui/overlays";
import { SearchField } from "#ui/tables";
import type { WorkspaceChatScope } from "../data/use-workspace-chat-scope";

type NewChatDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  scope: WorkspaceChatScope;
  onStarted: (conversationId: string) => void;
};

/** Chooses whom to write to: colleagues, or other organizations on the platform. */
export default function NewChatDialog({ open, onOpenChange, scope, onStarted }: NewChatDialogProps) {
  const t = useTranslations("dashboardInbox.newChat");
  const tTeam = useTranslations("teamPage.toast");
  // The members are tied to `open`, so a closed dialog does not ask for them.
  const members = useOrganizationMembers(scope.organizationId, scope.userId, open);
  const [colleagues, setColleagues] = useState<OrganizationMember[]>([]);
  const [organizations, setOrganizations] = useState<TransportCompany[]>([]);
  const [subject, setSubject] = useState("");
  const [isSearching, setSearching] = useState(false);
  // Remembers that the last attempt had no subject, so the message appears after pressing the
  // button and not while the user is still choosing.
  const [isUnnamed, setUnnamed] = useState(false);
  const recipientCount = colleagues.length + organizations.length;
  // One colleague and one organization already make a group, since both lists count.
  const isGroup = recipientCount > 1;
  // Runs on success alone. After an error the dialog stays open with its selection, and the user
  // can try again.
  const { mutate, isPending, isError } = useStartChat(scope, (conversationId) => {
    onOpenChange(false);
    onStarted(conversationId);
  });
  // The missing subject goes before a failed start. It is worked out at each render, so the
  // message vanishes as soon as something is typed or the recipients fall to one, without the flag
  // being reset.
  const problem = isUnnamed && isGroup && !subject.trim() ? "subjectRequired" : isError ? "createError" : undefined;

  const start = () => {
    const name = subject.trim();
    setUnnamed(!name);
    // A group without a name stops here and nothing is sent; a chat with a single recipient may go
    // on without one.
    if (isGroup && !name) return;
    // Without a subject, a chat with one organization takes that organization's name, and a chat
    // with one colleague sends an empty string. The organizations are reduced to id and name, the
    // two fields passed on.
    mutate({
      colleagues,
      organizations: organizations.map(({ id, name }) => ({ id, name })),
      subject: name || (organizations[0]?.name ?? ""),
    });
  };

  // Chosen recipients or a typed subject count as changes, which the editor dialog is told about
  // along with the running save. A subject of spaces alone does not count.
  return (
    <EditorDialog
      open={open}
      onClose={() => onOpenChange(false)}
      isChanged={recipientCount > 0 || subject.trim() !== ""}
      isSaving={isPending}
      className="max-w-lg"
    >
      <DialogHeader>
        <DialogTitle>{t("title")}</DialogTitle>
        <DialogDescription>{t("description")}</DialogDescription>
      </DialogHeader>
      {hasFailedToLoad(members) ? (
        <NotRead of={members} inline failed={tTeam("errorFetch")} waiting={null} />
      ) : (
        <MemberPicker
          organizationId={scope.organizationId ?? ""}
          members={members.data}
          exclude={[scope.userId]}
          selected={colleagues}
          onChange={setColleagues}
          searchLabel={t("memberSearchPlaceholder")}
          emptyText={t("noMembers")}
        />
      )}
      {organizations.length > 0 && (
        <ul className="flex flex-wrap gap-2">
          {organizations.map((company) => (
            <li key={company.id} className="flex items-center gap-1.5 rounded-md border px-2 py-1 text-sm">
              {company.name}
              <button
                type="button"
                aria-label={`${t("cancel")}: ${company.name}`}
                onClick={() => setOrganizations(organizations.filter(({ id }) => id !== company.id))}
              >
                <X aria-hidden="true" className="size-3.5" />
              </button>
            </li>
          ))}
        </ul>
      )}
      {isSearching ? (
        <OrganizationSearch
          exclude={organizations}
          onPick={(company) => {
            // The search leaves out organizations that are already chosen, so the same one is not
            // added twice.
            setOrganizations([...organizations, company]);
            // Closing the search unmounts it and drops its text, so the next search starts empty.
            setSearching(false);
          }}
          onClose={() => setSearching(false)}
        />
      ) : (
        <Button
          variant="outline"
          size="chat"
          className="h-auto min-h-9 self-start whitespace-normal py-1.5 text-start"
          onClick={() => setSearching(true)}
        >
          <Building2 aria-hidden="true" />
          {t("organizationSearchTrigger")}
        </Button>
      )}
      {isGroup && (
        <Input
          value={subject}
          aria-label={t("subjectPlaceholder")}
          placeholder={t("subjectPlaceholder")}
          aria-invalid={problem === "subjectRequired"}
          onChange={({ target }) => setSubject(target.value)}
        />
      )}
      {problem && (
        <p role="alert" className="text-destructive text-sm">
          {t(problem)}
        </p>
      )}
      <DialogFooter>
        <DialogClose render={<Button variant="secondary" size="sm" disabled={isPending} />}>{t("cancel")}</DialogClose>
        <Button size="sm" disabled={recipientCount === 0 || isPending} onClick={start}>
          {isPending && <Spinner className="size-4" />}
          {t(isPending ? "creating" : "create")}
        </Button>
      </DialogFooter>
    </EditorDialog>
  );
}

type OrganizationSearchProps = {
  exclude: readonly TransportCompany[];
  onPick: (company: TransportCompany) => void;
  onClose: () => void;
};

/**
 * Finds organizations by name while the user types and hands the chosen one to the dialog. It
 * keeps nothing but the text; what is already chosen comes in through `exclude`.
 */
function OrganizationSearch({ exclude, onPick, onClose }: OrganizationSearchProps) {
  const t = useTranslations("dashboardInbox.newChat");
  const tAssign = useTranslations("dispatchBoard.assignDrawer");
  const [text, setText] = useState("");
  // Waits until the text has rested for 250 milliseconds, so quick typing does not send a request
  // per letter. Trimming comes first, so a space at the end does not start a new search.
  const query = useDebouncedValue(text.trim(), 250);
  // Needs at least two characters: `a` sends nothing, `ab` does. Failures are shown in place by
  // NotRead below.
  const search = useQuery(
    TransportCompanyService.method.searchTransportCompanies,
    { query, limit: 8 },
    { transport: orderTransport, enabled: query.length > 1, meta: { silent: true } },
  );
  // Filtering happens after the limit, so eight hits of which three are chosen leave five. The
  // value stays undefined until there is an answer, and this tells waiting or failure apart from
  // an empty result, which has its own text.
  const companies = search.data?.companies.filter(({ id }) => !exclude.some((chosen) => chosen.id === id));
  return (
    <section aria-label={t("organizationSearchTitle")} className="flex flex-col gap-2 rounded-lg border p-3">
      <div className="flex items-center gap-2">
        <SearchField
          label={t("organizationSearchDescription")}
          placeholder={t("organizationSearchPlaceholder")}
          value={text}
          onChange={setText}
        />
        <Button variant="ghost" size="chat" aria-label={t("organizationSearchClose")} onClick={onClose}>
          <X aria-hidden="true" />
        </Button>
      </div>
      {query.length > 1 && !companies && (
        <NotRead of={search} inline failed={tAssign("partnerFailed")} waiting={<Spinner className="size-4" />} />
      )}
      {companies?.length === 0 && (
        <p role="status" className="text-sm text-trovela-grey">
          {t("organizationNoResults")}
        </p>
      )}
      <ul>
        {companies?.map((company) => (
          <li key={company.id}>
            <button
              type="button"
              className="flex w-full items-baseline gap-2 rounded-md px-2 py-1.5 text-start text-sm hover:bg-trovela-surface"
              onClick={() => onPick(company)}
            >
              <span className="font-medium">{company.name}</span>
              <span className="text-trovela-grey text-xs">
                {t(company.type === TransportServiceType.FLEET ? "organizationTypeFleet" : "organizationTypeDriver")}
              </span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}
