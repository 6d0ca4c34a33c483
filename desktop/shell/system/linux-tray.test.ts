/*
 * Plays the part of a desktop tray against a bus daemon of its own. The icon is created first, and
 * only afterwards does a second connection take the watcher's name, which makes the icon register.
 * From then on the test does what a tray would: it reads a property, activates the icon, fetches
 * the menu and clicks an entry. Both connections find the daemon through the environment, so its
 * address has to be set before either is opened.
 */
import assert from "node:assert/strict";
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { test } from "node:test";
import { Message, type MessageBus, type ProxyInterface, type Variant } from "@jellybrick/dbus-next";
import { connectBus } from "./linux-bus.ts";
import { createLinuxTray } from "./linux-tray.ts";

const WATCHER = "org.kde.StatusNotifierWatcher";

type MenuLayout = [id: number, properties: object, children: Variant<MenuLayout>[]];

/** What the other end offers is known only once it has told. */
type Remote = ProxyInterface & Record<string, (...values: unknown[]) => Promise<unknown>>;

/** Answers the bus name of the next icon that asks for its place. */
function waitForIcon(bus: MessageBus): Promise<string> {
  return new Promise((resolve) => {
    // A handler that returns true has taken the message over, which is why the reply is sent by
    // hand.
    bus.addMethodHandler((message: Message) => {
      if (message.member !== "RegisterStatusNotifierItem") return false;
      bus.send(Message.newMethodReturn(message));
      resolve(String(message.body[0]));
      return true;
    });
  });
}

test(
  "a tray that starts later gets the icon and its menu, and tells what was pressed",
  { skip: spawnSync("dbus-daemon", ["--version"]).status !== 0 },
  async (t) => {
    const daemon = spawn("dbus-daemon", ["--session", "--nofork", "--print-address"]);
    t.after(() => daemon.kill());
    const [address] = await once(daemon.stdout, "data");
    process.env["DBUS_SESSION_BUS_ADDRESS"] = String(address).trim();

    const pressed: string[] = [];
    const tray = createLinuxTray({
      icon: "/icons/orvanta.png",
      isTemplate: false,
      tooltip: "Orvanta",
      menu: [{ label: "Show", onClick: () => pressed.push("Show") }, "separator"],
      onClick: () => pressed.push("icon"),
    });
    t.after(() => tray.destroy());

    const desktop = await connectBus("session");
    t.after(() => desktop.disconnect());
    // Listening starts before the name is taken, since the registration follows the new owner and
    // could otherwise arrive unheard.
    const registered = waitForIcon(desktop);
    await desktop.requestName(WATCHER, 0);
    const name = await registered;

    const item = await desktop.getProxyObject(name, "/StatusNotifierItem");
    const properties = item.getInterface<Remote>("org.freedesktop.DBus.Properties");
    const iconName = await properties["Get"]!("org.kde.StatusNotifierItem", "IconName");
    assert.equal((iconName as Variant).value, "orvanta");
    await item.getInterface<Remote>("org.kde.StatusNotifierItem")["Activate"]!(0, 0);

    const menuObject = await desktop.getProxyObject(name, "/StatusNotifierItem/Menu");
    const menu = menuObject.getInterface<Remote>("com.canonical.dbusmenu");
    // The reply carries two values, and the first, the layout's revision, is skipped.
    const [, layout] = (await menu["GetLayout"]!(0, -1, [])) as [number, MenuLayout];
    // A child is a variant around its number, properties and children, so `value[0]` is the
    // number: 1 for "Show".
    const [first] = layout[2].map(({ value }) => value[0]);
    assert.equal(layout[2].length, 2);
    // The signature demands some variant as the event's data; the icon's name merely fills that
    // place.
    await menu["EventGroup"]!([[first, "clicked", iconName, 0]]);
    assert.deepEqual(pressed, ["icon", "Show"]);
  },
);
