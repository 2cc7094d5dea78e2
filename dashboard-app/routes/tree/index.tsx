import { createFileRoute } from "@tanstack/react-router";
import { resolveShellLocale } from "../application/shell-locale";
import { leadTo } from "../guards";

export const Route = createFileRoute("/")({ beforeLoad: () => leadTo(`/${resolveShellLocale()}`) });
