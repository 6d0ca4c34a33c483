/** The first page: what the user can open. */
export { HomePage } from "./home-page.tsx";
