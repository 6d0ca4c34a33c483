/**
 * What a colour means, set as `data-tone`: "accent" is the user's place or next step, "running" works by
 * itself, "waiting" is the user's turn, "warning" works but wants a look, "danger" failed or will be lost.
 */
export type Tone = "accent" | "success" | "running" | "waiting" | "warning" | "danger";
