/**
 * The server's permissions and built-in roles. No program here asks for these texts by name: a
 * descriptor in an answer of the server does.
 */
export const messages = {
  // Permission groups
  group_configuration: "Configuration",
  group_identity: "Users & roles",
  group_operations: "Operations & audit",
  group_projects: "Projects",
  group_runs: "Runs",
  group_system: "System",

  // Permissions, each with its label and description
  permission_api_keys_manage_all_description: "View and manage all users' API keys.",
  permission_api_keys_manage_all_label: "Manage all API keys",
  permission_api_keys_manage_self_description: "Create and revoke your own API keys.",
  permission_api_keys_manage_self_label: "Manage own API keys",
  permission_audit_export_description: "Export audit events, reserved for a later phase.",
  permission_audit_export_label: "Export audit logs",
  permission_audit_read_description: "Read audit events.",
  permission_audit_read_label: "View audit logs",
  permission_embed_manage_description: "View and modify Embed configuration.",
  permission_embed_manage_label: "Manage Embed",
  permission_env_manage_description: "Read and save project environment variables.",
  permission_env_manage_label: "Manage environment variables",
  permission_knowledge_manage_description:
    "Manage project knowledge documents and PersistentValue writes.",
  permission_knowledge_manage_label: "Manage knowledge base",
  permission_kv_read_description: "View global or project KV data.",
  permission_kv_read_label: "Read KV",
  permission_projects_create_description: "Initialize new workflow projects.",
  permission_projects_create_label: "Create projects",
  permission_projects_delete_description: "Delete workflow projects.",
  permission_projects_delete_label: "Delete projects",
  permission_projects_download_source_description:
    "Download published project versions with original source.",
  permission_projects_download_source_label: "Download project source",
  permission_projects_manage_all_description: "Edit project info, drafts and configuration.",
  permission_projects_manage_all_label: "Manage all projects",
  permission_projects_manage_own_description:
    "Reserved for phase-three project member permissions.",
  permission_projects_manage_own_label: "Manage own projects",
  permission_projects_publish_description: "Publish and switch project versions.",
  permission_projects_publish_label: "Publish projects",
  permission_projects_read_all_description: "View project lists, details, versions and structure.",
  permission_projects_read_all_label: "Read all projects",
  permission_projects_read_public_description: "Read public projects or public information.",
  permission_projects_read_public_label: "Read public projects",
  permission_projects_upload_description: "Upload or overwrite workflow packages.",
  permission_projects_upload_label: "Upload projects",
  permission_roles_manage_description: "Create, edit and delete custom roles.",
  permission_roles_manage_label: "Manage roles",
  permission_roles_read_description: "Read role and permission configuration.",
  permission_roles_read_label: "View roles",
  permission_run_queue_manage_description: "Manage the receive switch, concurrency and stop queue.",
  permission_run_queue_manage_label: "Manage run queue",
  permission_runs_cancel_description: "Cancel or stop running tasks.",
  permission_runs_cancel_label: "Cancel runs",
  permission_runs_create_description: "Create runs, debug nodes and streaming execution.",
  permission_runs_create_label: "Start runs",
  permission_runs_read_own_description: "Read the current user's own run records.",
  permission_runs_read_own_label: "Read own runs",
  permission_runs_read_project_description: "View project run records, replays and logs.",
  permission_runs_read_project_label: "Read project runs",
  permission_schedule_manage_description:
    "Create, edit, enable, disable, and immediately trigger Workflow schedules.",
  permission_schedule_manage_label: "Manage schedules",
  permission_system_admin_description:
    "Has all system permissions and serves as the recovery fallback.",
  permission_system_admin_label: "System administrator",
  permission_terminal_use_description: "Open the remote terminal.",
  permission_terminal_use_label: "Use terminal",
  permission_users_manage_description: "Invite, enable, disable users and assign roles.",
  permission_users_manage_label: "Manage users",
  permission_users_read_description: "Read the user list and user status.",
  permission_users_read_label: "View users",
  permission_webhook_manage_description: "View and modify Webhook configuration.",
  permission_webhook_manage_label: "Manage Webhook",

  // Built-in roles
  role_builtin_admin_description: "System administrator with all permissions.",
  role_builtin_developer_description:
    "Global role for developers: create, upload, publish and debug projects.",
  role_builtin_operator_description: "Role for run operators: run, view logs and manage the queue.",
  role_builtin_viewer_description:
    "Basic login role: read public projects and view own run records.",
};
