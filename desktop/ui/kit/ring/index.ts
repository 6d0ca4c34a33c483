/** The sign that something is at work, which buttons show as well as `states`. */
export { Ring } from "./ring.tsx";
