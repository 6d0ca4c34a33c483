/** Taking a version from the server in place of the local files. */
export { PullCode } from "./pull-code.tsx";
