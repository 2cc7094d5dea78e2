/*
 * Shows a drawer in which a user accepts or declines invitations, or looks up a reference and then
 * accepts the invitation or asks for access to the workspace behind it. Open invitations and filed
 * requests come from one query that is repeated at an interval, and the actions refresh it when
 * they have changed something. Accepting ends with the caller opening the joined workspace. Each
 * action also says how to find out what became of it if no answer arrives.
 */
import { useQuery } from "@tanstack/react-query";
import { LogIn } from "lucide-react";
import { type FormEvent, type ReactNode, useState } from "react";
import { accountTypeAlias, fetchOnboardingStatus, useDashboardLocation } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { NotRead } from "#app/runtime/reading";
import {
  acceptMembershipInvitation,
  declineMembershipInvitation,
  listMembershipWorkspaces,
  type MembershipInvitation,
  type MembershipReference,
  requestWorkspaceAccess,
  resolveMembershipReference,
} from "#app/session";
import type { OrganizationType } from "#auth-config";
import { useTranslations } from "#ui/environment";
import { Badge, Button, Input } from "#ui/foundation";
import { Drawer, DrawerBackdrop, DrawerPanel, DrawerPanelBody, DrawerPanelHeader, DrawerTrigger } from "#ui/overlays";
import { toast } from "#ui/toast";

type MembershipWorkspace = Extract<MembershipReference, { kind: "workspace" }>["workspace"];
/**
 * The type here is the one that `accountTypeAlias` returns, not the raw value of the answer.
 */
type JoinedWorkspace = { id: string; type: OrganizationType };

type JoinWorkspaceDrawerProps = {
  /** Opens a workspace that the user has just joined. */
  onJoined: (workspace: JoinedWorkspace) => Promise<void>;
};

/** Others invite somebody or let him in while he looks on. */
export const CHECK_EVERY_MS = 10_000;

/**
 * Joins source and id, so that equal ids from two sources stay apart: source "a" with id "7" gives
 * "a/7". It serves as React key and for comparing invitations.
 */
const keyOf = ({ source, id }: Pick<MembershipInvitation, "source" | "id">) => `${source}/${id}`;

/** Lets a user into the organizations of others: by an invitation, or by asking for access. */
export function JoinWorkspaceDrawer({ onJoined }: JoinWorkspaceDrawerProps) {
  const t = useTranslations("AccountSelect.join");
  const tDrivers = useTranslations("fleetDrivers.errors");
  // Links of fleets and invitations lead here.
  const sent = useDashboardLocation().searchParams.get("join") ?? "";
  // A reference in the address opens the drawer at once and fills the field. Both are starting
  // values only: the lookup waits for the form to be sent, and a later change of the address does
  // not alter them.
  const [isOpen, setOpen] = useState(sent !== "");
  const [reference, setReference] = useState(sent);
  const [found, setFound] = useState<MembershipReference | null>(null);
  // A failed read is not retried by itself, since the next round follows after the interval
  // anyway.
  const memberships = useQuery({
    queryKey: ["own-memberships"],
    queryFn: ({ signal }) => listMembershipWorkspaces(signal),
    refetchInterval: CHECK_EVERY_MS,
    meta: { silent: true },
    retry: false,
  });
  // Empty lists until the first answer, so that the code below needs no checks for missing data.
  const { invitations = [], requests = [] } = memberships.data ?? {};

  const acceptance = useChange({
    send: (invitation: MembershipInvitation) => acceptMembershipInvitation(invitation),
    ifUnanswered: {
      // Reads the user's organizations afresh. They are given `organizationId` and
      // `organizationType` because `onSuccess` takes these two from its result, whether that is
      // the answer itself or an organization found here.
      newIn: async () => {
        const { organizations } = await fetchOnboardingStatus();
        return organizations.map(({ id, name, type }) => ({ id, name, organizationId: id, organizationType: type }));
      },
      isIt: ({ name }, { organizationName }) => name === organizationName,
    },
    async onSuccess({ organizationId, organizationType }, invitation) {
      // The type in the answer comes first, the one in the invitation fills in if it is missing.
      // Without a known alias the workspace cannot be opened, and the error below leads into the
      // same `catch` as a failed opening.
      const type = accountTypeAlias(organizationType ?? invitation.organizationType);
      try {
        if (!type) throw new Error("The joined workspace has no known type");
        await onJoined({ id: organizationId, type });
      } catch {
        // The invitation has been accepted by now and only the opening failed, hence another
        // message than in `onError`. Reading again brings the list up to date.
        toast.error(t("errors.open"));
        memberships.refetch();
      }
      // Closes the drawer in both cases, whether the workspace could be opened or not.
      setOpen(false);
    },
    onError: () => toast.error(t("errors.accept")),
  });
  const refusal = useChange({
    send: (invitation: MembershipInvitation) => declineMembershipInvitation(invitation),
    async ifUnanswered(invitation) {
      const { invitations: open } = await listMembershipWorkspaces();
      // An invitation that is still listed gives undefined, as it has not been declined; one that
      // is gone gives null.
      return open.some((other) => keyOf(other) === keyOf(invitation)) ? undefined : null;
    },
    movesList: keyOf,
    onSuccess: () => memberships.refetch(),
    onError: () => toast.error(t("errors.decline")),
  });
  const search = useChange({
    send: resolveMembershipReference,
    ifUnanswered: "again",
    onSuccess: setFound,
    onError: () => toast.error(t("errors.notFound")),
  });
  const application = useChange({
    send: ({ id }: MembershipWorkspace) => requestWorkspaceAccess(id),
    ifUnanswered: {
      // Filed requests are known here by the name of their organization, so the name stands in as
      // id and is compared with that of the workspace.
      newIn: async () => {
        const { requests: filed } = await listMembershipWorkspaces();
        return filed.map(({ organizationName }) => ({ id: organizationName ?? "" }));
      },
      isIt: ({ id }, { name }) => id === name,
    },
    async onSuccess() {
      toast.success(t("requestSent"));
      // Takes the result and the text away, so the same request is not offered again. The refresh
      // then shows it among the pending ones without waiting for the next round.
      setFound(null);
      setReference("");
      await memberships.refetch();
    },
    onError: () => toast.error(t("errors.request")),
  });
  // One thing at a time.
  const isPending = [acceptance, refusal, search, application].some((change) => change.isPending);

  function resolve(event: FormEvent) {
    // Keeps the browser from sending the form itself, which would reload the page.
    event.preventDefault();
    if (reference.trim()) search.mutate(reference);
  }

  // Only these two types have a text. For others the row leaves out its second line.
  const typeLabel = (type: string | null | undefined) =>
    type === "business" || type === "fleet" ? t(`types.${type}`) : null;
  const label = (isBusy: boolean, text: string) => (isBusy ? t("working") : text);
  // Tells which row shows that it is working, while the buttons of the others are merely disabled.
  // `isBusy` has to be tested first: before the first call there are no variables to build a key
  // from, and after a call the old ones remain.
  const isAbout = (
    { isPending: isBusy, variables }: typeof acceptance | typeof refusal,
    invitation: MembershipInvitation,
  ) => isBusy && keyOf(variables) === keyOf(invitation);
  // Shared by the list of invitations and the result of a lookup, so both run through the same
  // `acceptance`.
  const acceptButton = (invitation: MembershipInvitation) => (
    <Button size="chat" disabled={isPending} onClick={() => acceptance.mutate(invitation)}>
      {label(isAbout(acceptance, invitation), t("accept"))}
    </Button>
  );

  // While an invitation is being accepted the drawer counts as saving and its close button is
  // disabled; the other actions do not hold it.
  return (
    <Drawer open={isOpen} onOpenChange={setOpen} isSaving={acceptance.isPending}>
      <DrawerTrigger render={<Button variant="ghost" size="sm" />}>
        <LogIn aria-hidden="true" />
        {t("action")}
        {invitations.length > 0 && <Badge>{invitations.length}</Badge>}
      </DrawerTrigger>
      <DrawerBackdrop />
      <DrawerPanel viewportClassName="lg:top-0" className="lg:top-0 lg:h-dvh">
        <DrawerPanelHeader title={t("title")} closeLabel={t("close")} closeDisabled={acceptance.isPending} />
        <DrawerPanelBody className="flex flex-col gap-6">
          {!memberships.data && (
            <NotRead
              of={memberships}
              inline
              failed={tDrivers("invitesLoadFailed")}
              waiting={<p className="text-trovela-grey">{t("loading")}</p>}
            />
          )}
          {invitations.map((invitation) => (
            <WorkspaceRow
              key={keyOf(invitation)}
              name={invitation.organizationName}
              kind={typeLabel(invitation.organizationType)}
            >
              <Button variant="outline" size="chat" disabled={isPending} onClick={() => refusal.mutate(invitation)}>
                {label(isAbout(refusal, invitation), t("decline"))}
              </Button>
              {acceptButton(invitation)}
            </WorkspaceRow>
          ))}
          <form onSubmit={resolve} className="flex items-end gap-2">
            <Input
              size="sm"
              label={t("inputLabel")}
              autoComplete="off"
              value={reference}
              onChange={(event) => {
                setReference(event.target.value);
                // A result belongs to the text that was looked up, so it goes as soon as that text
                // changes.
                setFound(null);
              }}
              containerClassName="min-w-0 flex-1"
            />
            <Button type="submit" size="sm" disabled={isPending || !reference.trim()}>
              {label(search.isPending, t("continue"))}
            </Button>
          </form>
          {found?.kind === "invitation" && (
            <WorkspaceRow name={found.invitation.organizationName} kind={typeLabel(found.invitation.organizationType)}>
              {acceptButton(found.invitation)}
            </WorkspaceRow>
          )}
          {found?.kind === "workspace" && (
            <WorkspaceRow name={found.workspace.name} kind={typeLabel(found.workspace.type)}>
              <Button size="chat" disabled={isPending} onClick={() => application.mutate(found.workspace)}>
                {label(application.isPending, t("requestAccess"))}
              </Button>
            </WorkspaceRow>
          )}
          {requests.length > 0 && (
            <p className="text-sm text-trovela-grey">
              {t("pending", { names: requests.flatMap(({ organizationName }) => organizationName ?? []).join(", ") })}
            </p>
          )}
        </DrawerPanelBody>
      </DrawerPanel>
    </Drawer>
  );
}

type WorkspaceRowProps = { name: string | null | undefined; kind: string | null; children: ReactNode };

/**
 * The children are the buttons of the row. They wrap below the name when the space gets narrow.
 */
function WorkspaceRow({ name, kind, children }: WorkspaceRowProps) {
  return (
    <div className="flex flex-wrap items-center gap-2 rounded-lg border border-trovela-creme-dark p-4">
      <span className="flex min-w-32 flex-1 flex-col">
        <span className="font-medium">{name}</span>
        {kind && <span className="text-sm text-trovela-grey">{kind}</span>}
      </span>
      {children}
    </div>
  );
}
