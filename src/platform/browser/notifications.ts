import type { Notifications } from "../platform";
import { createPatience, ifGranted } from "./asking";
import { listen } from "./window";

/** Notifications go through a service worker: on phones a page cannot show them itself. */
export function createNotifications(): Notifications {
  const patiently = createPatience();

  async function shown(filter?: { tag: string }): Promise<Notification[]> {
    const worker = await ifGranted(() => navigator.serviceWorker.getRegistration());
    return worker ? worker.getNotifications(filter) : [];
  }

  return {
    async requestPermission() {
      await ifGranted(() => Notification.requestPermission());
    },
    async show({ id, title, body }) {
      if (Notification.permission !== "granted") throw new Error("The user has not allowed notifications");
      await navigator.serviceWorker.register("/notifications.js");
      // It is never ready when the worker's script fails.
      const worker = await patiently(() => navigator.serviceWorker.ready);
      const options = { tag: id, renotify: true, body, icon: "/icon.svg" };
      await worker.showNotification(title, options);
    },
    async cancel(id) {
      for (const notification of await shown({ tag: id })) notification.close();
    },
    async cancelAll() {
      for (const notification of await shown()) notification.close();
    },
    onPress(handler) {
      // Private windows of older browsers have no service workers, nor has a page that came over plain http.
      const workers: ServiceWorkerContainer | undefined = navigator.serviceWorker;
      if (!workers) return () => {};
      return listen(workers, "message", (event) => {
        const { data, ports } = event as MessageEvent;
        if (typeof data?.pressed !== "string") return;
        // The page that answers is brought to the front.
        ports[0]?.postMessage("");
        handler(data.pressed);
      });
    },
  };
}
