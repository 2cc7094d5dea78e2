import { useMutation, useQuery } from "@tanstack/react-query";
import { LogIn } from "lucide-react";
import { type FormEvent, type ReactNode, useState } from "react";
import { accountTypeAlias, useDashboardLocation } from "#app/runtime";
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

type JoinedWorkspace = { id: string; type: OrganizationType };

type JoinWorkspaceDrawerProps = {
  /** Opens a workspace that the user has just joined. */
  onJoined: (workspace: JoinedWorkspace) => Promise<void>;
};

/** Others invite somebody or let him in while he looks on. */
export const CHECK_EVERY_MS = 10_000;

const keyOf = ({ source, id }: MembershipInvitation) => `${source}/${id}`;

/** Lets a user into the organizations of others: by an invitation, or by asking for access. */
export function JoinWorkspaceDrawer({ onJoined }: JoinWorkspaceDrawerProps) {
  const t = useTranslations("AccountSelect.join");
  // Links of fleets and invitations lead here.
  const sent = useDashboardLocation().searchParams.get("join") ?? "";
  const [isOpen, setOpen] = useState(sent !== "");
  const [reference, setReference] = useState(sent);
  const [found, setFound] = useState<MembershipReference | null>(null);
  const memberships = useQuery({
    queryKey: ["own-memberships"],
    queryFn: ({ signal }) => listMembershipWorkspaces(signal),
    refetchInterval: CHECK_EVERY_MS,
    meta: { silent: true },
    retry: false,
  });
  const { invitations = [], requests = [] } = memberships.data ?? {};

  // One thing at a time; its name tells which button is busy.
  const { mutate, isPending, variables } = useMutation({
    mutationFn: ({ work }: { name: string; work: () => Promise<unknown>; failure: string }) => work(),
    onError: (_, { failure }) => toast.error(failure),
    meta: { silent: true },
  });
  const busy = isPending ? variables.name : null;
  const run = (name: string, failure: string, work: () => Promise<unknown>) => {
    if (!isPending) mutate({ name, failure, work });
  };

  const accept = (invitation: MembershipInvitation) =>
    run(`accept ${keyOf(invitation)}`, t("errors.accept"), async () => {
      const { organizationId, organizationType } = await acceptMembershipInvitation(invitation);
      const type = accountTypeAlias(organizationType ?? invitation.organizationType);
      try {
        if (!type) throw new Error("The joined workspace has no known type");
        await onJoined({ id: organizationId, type });
      } catch {
        toast.error(t("errors.open"));
        memberships.refetch();
      }
      setOpen(false);
    });
  const decline = (invitation: MembershipInvitation) =>
    run(`decline ${keyOf(invitation)}`, t("errors.decline"), async () => {
      await declineMembershipInvitation(invitation);
      await memberships.refetch();
    });
  function resolve(event: FormEvent) {
    event.preventDefault();
    if (!reference.trim()) return;
    run("resolve", t("errors.notFound"), async () => setFound(await resolveMembershipReference(reference)));
  }
  const requestAccess = (workspaceId: string) =>
    run("request", t("errors.request"), async () => {
      await requestWorkspaceAccess(workspaceId);
      toast.success(t("requestSent"));
      setFound(null);
      setReference("");
      await memberships.refetch();
    });

  const typeLabel = (type: string | null | undefined) =>
    type === "business" || type === "fleet" ? t(`types.${type}`) : null;
  const label = (name: string, text: string) => (busy === name ? t("working") : text);
  const acceptButton = (invitation: MembershipInvitation) => (
    <Button size="chat" disabled={isPending} onClick={() => accept(invitation)}>
      {label(`accept ${keyOf(invitation)}`, t("accept"))}
    </Button>
  );

  return (
    <Drawer open={isOpen} onOpenChange={setOpen}>
      <DrawerTrigger render={<Button variant="ghost" size="sm" />}>
        <LogIn aria-hidden="true" />
        {t("action")}
        {invitations.length > 0 && <Badge>{invitations.length}</Badge>}
      </DrawerTrigger>
      <DrawerBackdrop />
      <DrawerPanel viewportClassName="lg:top-0" className="lg:top-0 lg:h-dvh">
        <DrawerPanelHeader title={t("title")} closeLabel={t("close")} />
        <DrawerPanelBody className="flex flex-col gap-6">
          {memberships.isPending && <p className="text-trovela-grey">{t("loading")}</p>}
          {invitations.map((invitation) => (
            <WorkspaceRow
              key={keyOf(invitation)}
              name={invitation.organizationName}
              kind={typeLabel(invitation.organizationType)}
            >
              <Button variant="outline" size="chat" disabled={isPending} onClick={() => decline(invitation)}>
                {label(`decline ${keyOf(invitation)}`, t("decline"))}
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
                setFound(null);
              }}
              containerClassName="min-w-0 flex-1"
            />
            <Button type="submit" size="sm" disabled={isPending || !reference.trim()}>
              {label("resolve", t("continue"))}
            </Button>
          </form>
          {found?.kind === "invitation" && (
            <WorkspaceRow name={found.invitation.organizationName} kind={typeLabel(found.invitation.organizationType)}>
              {acceptButton(found.invitation)}
            </WorkspaceRow>
          )}
          {found?.kind === "workspace" && (
            <WorkspaceRow name={found.workspace.name} kind={typeLabel(found.workspace.type)}>
              <Button size="chat" disabled={isPending} onClick={() => requestAccess(found.workspace.id)}>
                {label("request", t("requestAccess"))}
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
