/** Who is signed in to the server. */
export { LoginDialog } from "./login-dialog.tsx";
