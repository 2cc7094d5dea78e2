/*
 * Draws the plus button beside the message field in one of two forms. Where connectors are offered
 * and the user's roles allow them, it opens a menu with file upload and a connector submenu;
 * otherwise a click goes straight to adding files. The connector hook is enabled once the menu has
 * first been opened, and its result drives the rows, their status texts and what a click on them
 * does.
 */
import { Check, Paperclip, Plug, Plus } from "lucide-react";
import { useState } from "react";
import {
  type AssistantConnector,
  AssistantConnectorLogo,
  assistantConnectorHost,
  inProviderOrder,
  useConnectAssistantConnector,
} from "#app/agent/connectors";
import { hasFailedToLoad } from "#app/runtime/queries";
import { canUseAssistantConnectorsFromRoles, useActiveMemberRoles } from "#app/session";
import { useTranslations } from "#ui/environment";
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuShortcut,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from "#ui/overlays";
import { agentIconButton } from "../surfaces/agent-header";
import { AGENT_SHORTCUTS, agentShortcutLabel, isApplePlatform } from "../surfaces/agent-shortcuts";

type AgentAddMenuProps = { organizationId: string; onAddFiles: () => void };

/** What can go along with a message: files, and the user's mail and calendar where he may connect them. */
export function AgentAddMenu({ organizationId, onAddFiles }: AgentAddMenuProps) {
  const { roles } = useActiveMemberRoles();
  // The connector hook lives inside AddMenu, so a user who may not connect anything never mounts
  // it and gets the plain button instead.
  const mayConnect = assistantConnectorHost() !== undefined && canUseAssistantConnectorsFromRoles(roles);
  return mayConnect ? (
    <AddMenu organizationId={organizationId} onAddFiles={onAddFiles} />
  ) : (
    <AddFilesButton onClick={onAddFiles} />
  );
}

function AddFilesButton({ onClick }: { onClick: () => void }) {
  // The button shows only an icon, so this text serves as its accessible name as well as the
  // tooltip.
  const label = useTranslations("fleetDispatch.aiAgent.attachments")("add");
  return (
    <Tooltip>
      <TooltipTrigger
        type="button"
        aria-label={label}
        aria-keyshortcuts={AGENT_SHORTCUTS.attachFiles}
        onClick={onClick}
        className={agentIconButton}
      >
        <Plus aria-hidden="true" className="size-4.5" />
      </TooltipTrigger>
      <TooltipContent side="top">
        {label}
        <span className="ms-2 text-trovela-grey">{agentShortcutLabel("attachFiles", isApplePlatform())}</span>
      </TooltipContent>
    </Tooltip>
  );
}

function AddMenu({ organizationId, onAddFiles }: AgentAddMenuProps) {
  const t = useTranslations("fleetDispatch.aiAgent.addMenu");
  const shared = useTranslations("settingsPage.connectors");
  // Set at the first opening and never set back, so closing the menu does not disable the
  // connector hook again.
  const [wasOpen, setWasOpen] = useState(false);
  const connectors = useConnectAssistantConnector(organizationId, { enabled: wasOpen });
  // The whole result stays in connectors as well, because hasFailedToLoad judges the query and not
  // just its data.
  const { data, refetch, connect, connecting, manage } = connectors;

  // The order of the checks decides. An unavailable provider reads "coming soon" whatever its
  // connection, and a connect in progress hides the older state. For an active connection, ||
  // skips empty strings as well as null: an empty accountEmail with accountName "Work" shows
  // "Work", and with both empty the plain connected text appears. A connection in another state
  // reads "reconnect", and none at all reads "connect".
  const statusOf = ({ provider, available, connection }: AssistantConnector): string => {
    if (!available) return shared("comingSoon");
    if (connecting === provider) return shared("connecting");
    if (connection?.status === "active") return connection.accountEmail || connection.accountName || t("connected");
    return shared(connection ? "reconnect" : "connect");
  };
  return (
    <DropdownMenu onOpenChange={(isOpen) => isOpen && setWasOpen(true)}>
      <DropdownMenuTrigger type="button" aria-label={t("trigger")} className={agentIconButton}>
        <Plus aria-hidden="true" className="size-4.5" />
      </DropdownMenuTrigger>
      <DropdownMenuContent side="top" align="start">
        <DropdownMenuItem aria-keyshortcuts={AGENT_SHORTCUTS.attachFiles} onClick={onAddFiles}>
          <Paperclip aria-hidden="true" />
          {t("files")}
          <DropdownMenuShortcut>{agentShortcutLabel("attachFiles", isApplePlatform())}</DropdownMenuShortcut>
        </DropdownMenuItem>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>
            <Plug aria-hidden="true" />
            {t("connectors")}
          </DropdownMenuSubTrigger>
          <DropdownMenuSubContent className="w-72">
            {hasFailedToLoad(connectors) ? (
              <DropdownMenuItem closeOnClick={false} onClick={() => void refetch()}>
                {shared("loadError")} {shared("retry")}
              </DropdownMenuItem>
            ) : (
              !data && <DropdownMenuItem disabled>{t("loading")}</DropdownMenuItem>
            )}
            {inProviderOrder(data ?? []).map((connector) => {
              const { provider, available, connection } = connector;
              // Decides the click: an active connector leads to manage(), the others to
              // connect(provider), which also covers a connection that has to be renewed. Only the
              // row being connected is disabled during a connect; the other available rows can
              // still be clicked.
              const isActive = connection?.status === "active";
              return (
                <DropdownMenuItem
                  key={provider}
                  disabled={!available || connecting === provider}
                  onClick={() => void (isActive ? manage() : connect(provider))}
                >
                  <AssistantConnectorLogo provider={provider} />
                  <span className="flex min-w-0 flex-1 flex-col">
                    {shared(`providers.${provider}.name`)}
                    <span className="truncate font-normal text-sm text-trovela-grey">{statusOf(connector)}</span>
                  </span>
                  {isActive && <Check aria-hidden="true" />}
                </DropdownMenuItem>
              );
            })}
            <DropdownMenuSeparator />
            <DropdownMenuItem onClick={() => void manage()}>{t("manageConnectors")}</DropdownMenuItem>
          </DropdownMenuSubContent>
        </DropdownMenuSub>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
