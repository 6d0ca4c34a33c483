import type { Endpoint } from "./endpoint.ts";
import {
  loginWithPassword,
  readMe,
  revokeKey,
  showImage,
  updateMe,
  uploadAvatar,
} from "./endpoints/account.ts";
import {
  carryOutBoardCall,
  createBoardConfiguration,
  deleteBoardConfiguration,
  followBoardData,
  readBoard,
  selectBoardConfiguration,
  showBoardPage,
  updateBoardConfiguration,
} from "./endpoints/boards.ts";
import { readProjectDependencies } from "./endpoints/dependencies.ts";
import { planDeployment, publishDeployment, uploadDeployment } from "./endpoints/deployments.ts";
import {
  decideDeviceSignIn,
  issueDeviceToken,
  showDevicePage,
  startDeviceSignIn,
} from "./endpoints/device-sign-in.ts";
import { downloadProjectGroup, readStructure, readWorkflowFiles } from "./endpoints/downloads.ts";
import {
  acceptInvitation,
  createInvitation,
  readInvitation,
  revokeInvitation,
} from "./endpoints/invitations.ts";
import { listLLMCredentials } from "./endpoints/llm-credentials.ts";
import { listProviders, orderProviders } from "./endpoints/providers.ts";
import { relayModelRequest } from "./endpoints/model-relay.ts";
import { publishWorkflow, readPreparation, uploadPackage } from "./endpoints/packages.ts";
import { resolveParams } from "./endpoints/param-resolving.ts";
import { changePersistentValue } from "./endpoints/persistent-values.ts";
import {
  createKnowledge,
  deleteKnowledge,
  editKnowledge,
  listKeyValues,
  listKnowledge,
  readKeyValue,
  readKnowledge,
  readKnowledgeLines,
  searchKnowledge,
} from "./endpoints/project-data.ts";
import {
  createWorkflow,
  listVersions,
  listWorkflows,
  setDataSourceGrant,
  updateProjectCard,
  updateProjectInfo,
  uploadProjectCardImage,
} from "./endpoints/projects.ts";
import {
  cancelRun,
  debugNode,
  listRuns,
  readRun,
  runWorkflow,
  streamUserInput,
  streamWorkflowRun,
} from "./endpoints/runs.ts";
import {
  createSchedule,
  deleteSchedule,
  listScheduleFires,
  listSchedules,
  runScheduleNow,
  updateSchedule,
} from "./endpoints/schedules.ts";
import { createWorkflowFile, readWorkflowFile } from "./endpoints/workflow-files.ts";
import { changeFaults } from "./faults.ts";
import { anthropicMessages } from "./models/anthropic-messages.ts";
import { chatCompletions } from "./models/chat-completions.ts";
import { responses } from "./models/responses.ts";

/** What only the account may ask for, with its key. */
export const ACCOUNT_ROUTES: Record<string, Endpoint> = {
  "GET /api/auth/me": readMe,
  "PATCH /api/auth/me": updateMe,
  "POST /api/auth/me/avatar": uploadAvatar,
  "DELETE /api/auth/api-keys/:keyId": revokeKey,
  "GET /api/auth/sub2api/llm-credentials": listLLMCredentials,
  "GET /api/auth/sub2api/catalog": listProviders,
  "PUT /api/auth/sub2api/provider-preference": orderProviders,
  "POST /api/workflows/:workflowName/files": createWorkflowFile,
  "GET /api/workflows/files/:fileId": readWorkflowFile,
  "POST /api/persistent-values": changePersistentValue,
  "GET /api/workflows": listWorkflows,
  "POST /api/workflows": createWorkflow,
  "POST /api/workflows/:workflowId/package": uploadPackage,
  "GET /api/workflows/:workflowId/preparations/:jobId": readPreparation,
  "POST /api/workflows/:workflowId/publish": publishWorkflow,
  "PUT /api/workflows/:workflowId/project-info": updateProjectInfo,
  "PUT /api/workflows/:workflowId/project-card": updateProjectCard,
  "POST /api/workflows/:workflowId/project-card-image": uploadProjectCardImage,
  "GET /api/workflows/:workflowId/versions": listVersions,
  "GET /api/workflows/:workflowId/dependencies": readProjectDependencies,
  "GET /api/workflows/:workflowId/files": readWorkflowFiles,
  "GET /api/workflows/:workflowId/structure": readStructure,
  "GET /api/workflows/:workflowId/project-group-download": downloadProjectGroup,
  "PUT /api/workflows/:workflowId/data-source-grants/:consumerId": setDataSourceGrant,
  "POST /api/workflows/:workflowId/run": runWorkflow,
  "POST /api/workflows/:workflowId/run/stream": streamWorkflowRun,
  "POST /api/workflows/:workflowId/debug/nodes/:nodeName": debugNode,
  "GET /api/workflows/:workflowId/runs": listRuns,
  "GET /api/workflows/:workflowId/runs/:runId": readRun,
  "POST /api/workflows/:workflowId/runs/:runId/user-input/stream": streamUserInput,
  "POST /api/workflows/:workflowId/runs/:runId/cancel": cancelRun,
  "POST /api/workflows/:workflowId/params/resolve": resolveParams,
  "GET /api/workflows/:workflowId/kv": listKeyValues,
  "GET /api/workflows/:workflowId/kv/entry": readKeyValue,
  "GET /api/workflows/:workflowId/knowledge-documents": listKnowledge,
  "POST /api/workflows/:workflowId/knowledge-documents": createKnowledge,
  "GET /api/workflows/:workflowId/knowledge-documents/search": searchKnowledge,
  "GET /api/workflows/:workflowId/knowledge-documents/:documentId": readKnowledge,
  "PUT /api/workflows/:workflowId/knowledge-documents/:documentId": editKnowledge,
  "DELETE /api/workflows/:workflowId/knowledge-documents/:documentId": deleteKnowledge,
  "GET /api/workflows/:workflowId/knowledge-documents/:documentId/lines": readKnowledgeLines,
  "GET /api/workflows/:workflowId/kanban": readBoard,
  "POST /api/workflows/:workflowId/kanban/bridge": carryOutBoardCall,
  "GET /api/workflows/:workflowId/kanban/data-source-revisions": followBoardData,
  "POST /api/workflows/:workflowId/kanban/configurations": createBoardConfiguration,
  "PATCH /api/workflows/:workflowId/kanban/configurations/:configurationId":
    updateBoardConfiguration,
  "DELETE /api/workflows/:workflowId/kanban/configurations/:configurationId":
    deleteBoardConfiguration,
  "PUT /api/workflows/:workflowId/kanban/active-configuration": selectBoardConfiguration,
  "GET /api/workflows/:workflowId/schedules": listSchedules,
  "POST /api/workflows/:workflowId/schedules": createSchedule,
  "PUT /api/workflows/:workflowId/schedules/:scheduleId": updateSchedule,
  "DELETE /api/workflows/:workflowId/schedules/:scheduleId": deleteSchedule,
  "POST /api/workflows/:workflowId/schedules/:scheduleId/run": runScheduleNow,
  "GET /api/workflows/:workflowId/schedules/:scheduleId/fires": listScheduleFires,
  "POST /api/workflows/:workflowId/invitations": createInvitation,
  "DELETE /api/invitations/:token": revokeInvitation,
  "POST /api/invitations/:token/accept": acceptInvitation,
  "POST /api/deployments": planDeployment,
  "POST /api/deployments/:deploymentId/package": uploadDeployment,
  "POST /api/deployments/:deploymentId/publish": publishDeployment,
};

/** What anybody may ask for, or what has a key of its own. */
export const OPEN_ROUTES: Record<string, Endpoint> = {
  "GET /health": () => ({ status: "ok" }),
  "POST /api/auth/login": loginWithPassword,
  "POST /api/auth/logout": () => ({}),
  "POST /api/auth/device/start": startDeviceSignIn,
  "POST /api/auth/device/token": issueDeviceToken,
  "GET /api/invitations/:token": readInvitation,
  "GET /device": showDevicePage,
  "POST /device": decideDeviceSignIn,
  "POST /faults": changeFaults,
  "GET /images/:name": showImage,
  "GET /board-pages/:file+": showBoardPage,
  "POST /relay/:credentialId/:endpoint": relayModelRequest,
  // The server also plays the vendors of models.
  "POST /openai/v1/chat/completions": chatCompletions,
  "POST /openai/v1/responses": responses,
  "POST /anthropic/v1/messages": anthropicMessages,
};
