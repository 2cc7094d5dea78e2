/*
 * Leads the bare root on to the resolved locale, such as /de.
 */
import { createFileRoute } from "@tanstack/react-router";
import { leadTo } from "../guards";
import { resolveShellLocale } from "../screens/shell-locale";

export const Route = createFileRoute("/")({ beforeLoad: () => leadTo(`/${resolveShellLocale()}`) });
