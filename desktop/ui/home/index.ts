/** The first page: what the user can open. */
export { HomePage, type HomePageProps } from "./home-page.tsx";
