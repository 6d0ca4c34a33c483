import assert from "node:assert/strict";
import { test } from "node:test";
import { startServer } from "@orvanta/testing/server";
import { publishProject } from "@orvanta/testing/server/publish-project";
import { apiClient } from "../../server/index.ts";
import { openServerShell, parseRemoteTerminalMessage } from "./server-shell.ts";
