/*
 * Covers invitations at three levels: parsing links, deriving the state from dates, and the whole
 * way through the dialog in a browser against a started server. The first two need neither page
 * nor server; the last creates its project and invitations through the API.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { inBrowser } from "@orvanta/testing/browser";
import { PageTestHome } from "@orvanta/testing/page";
import { startServer } from "@orvanta/testing/server";
import { parseProjectInvitationLink } from "./invitation-link.ts";
import { getProjectInvitationAvailability } from "./invitation-texts.ts";

initI18n({ preference: "en" });

test("a link leads to its token, or says what is wrong with it", () => {
  // Covers outer spaces, an encoded space, a doubled and a trailing slash, and a query with a
  // hash, none of which may end up in the token.
  const good = {
    " https://any.example/invite/a%20b ": "a b",
    "http://any.example//invite/a/?from=mail#top": "a",
  };
  for (const [link, token] of Object.entries(good)) {
    assert.deepEqual(parseProjectInvitationLink(link), { ok: true, token });
  }
  // Each pattern names the check expected to refuse the link. "Invite" with a capital shows that
  // the path is case-sensitive, and a lone "%" can't be decoded.
  const bad = {
    " ": /^Paste/,
    "any.example/invite/a": /format is invalid/,
    "ftp://any.example/invite/a": /http or https/,
    "https://any.example/invite": /not a Orvanta/,
    "https://any.example/Invite/a": /not a Orvanta/,
    "https://any.example/invite/a/b": /not a Orvanta/,
    "https://any.example/invite/a%2Fb": /token/,
    "https://any.example/invite/%": /token/,
    "https://any.example/invite/%20": /token/,
  };
  for (const [link, message] of Object.entries(bad)) {
    const parsed = parseProjectInvitationLink(link);
    // A link that is wrongly accepted yields an empty string, which none of the patterns match, so
    // the test fails and names the link.
    assert.match(parsed.ok ? "" : parsed.message, message, link);
  }
});

test("an invitation is good until it is used, revoked or over", () => {
  const invitation = {
    workflowId: "w",
    role: "viewer",
    expiresAt: "2026-05-01T00:00:00Z",
  } as const;
  const end = Date.parse(invitation.expiresAt);
  const at = "2026-04-01T00:00:00Z";
  // The first two cases stand one millisecond apart, on either side of the boundary. The last two
  // check precedence: revoked wins over expired, accepted over revoked.
  const cases = [
    [{}, end - 1, "ready"],
    [{}, end, "expired"],
    [{ expiresAt: "soon" }, 0, "expired"],
    [{ revokedAt: at }, end, "revoked"],
    [{ revokedAt: at, acceptedAt: at }, 0, "accepted"],
  ] as const;
  for (const [change, now, expected] of cases) {
    assert.equal(getProjectInvitationAvailability({ ...invitation, ...change }, now), expected);
  }
});

test("whoever is invited signs in, joins and opens the project", inBrowser, async (t) => {
  const server = await startServer();
  t.after(() => server.close());
  // Posts with the server's API key, independently of whoever is signed in on the page. Only the
  // answers to invitations are read for their url.
  const ask = async (path: string, body: object) => {
    const headers = { authorization: `Bearer ${server.apiKey}` };
    const options = { method: "POST", headers, body: JSON.stringify(body) };
    return ((await (await fetch(server.url + path, options)).json()) as { data: { url: string } })
      .data;
  };
  const workflowId = crypto.randomUUID();
  await ask("/api/workflows", { workflowId, name: "Pilots", projectType: "workflow" });
  const invite = async () => (await ask(`/api/workflows/${workflowId}/invitations`, {})).url;
  const home = await PageTestHome.create();
  t.after(() => home.close());
  const page = await home.open({ env: { ORVANTA_DESKTOP_DEFAULT_SERVER_URL: server.url } });
  const check = async (link: string) => {
    await page.write("Invitation link", link);
    await page.click("Check invitation");
  };

  await page.click("Cloud");
  await page.click("Join project");
  // No invitation has this token, so the lookup itself must fail.
  await check(`${server.url}/invite/nobody`);
  await page.shows("invalid or has been cleaned up");
  const link = await invite();
  await check(link);
  // The link isn't checked again after signing in: the invitation found before must still be there
  // to accept.
  await page.click("Sign in to accept");
  await page.write("Email", "ada@harbour.example");
  await page.write("Password", "stand-in");
  await page.use("dialog button:enabled", "Sign in", "element.click()");
  await page.click("Accept invitation and join");
  await page.click("Open cloud project");
  await page.until(`location.hash === "#/workspace/server/${workflowId}"`);

  await page.evaluate(`location.hash = "#/home"`);
  await page.click("Join project");
  // A fresh invitation is needed, since the first one is used up.
  const second = await invite();
  await check(second);
  await page.shows("Accept invitation and join");
  // Accepts it behind the page's back, by turning "/invite/TOKEN" into
  // "/api/invitations/TOKEN/accept". The page still offers the button from its earlier lookup, so
  // the next click must find out that it is too late.
  await ask(`${new URL(second).pathname.replace("invite", "api/invitations")}/accept`, {});
  await page.click("Accept invitation and join");
  await page.shows("already been used");
});
