// Shows nothing and stores nothing itself: it only tells the page which notification was pressed.
self.addEventListener("notificationclick", (event) => {
  event.notification.close();
  event.waitUntil(
    (async () => {
      const pages = await self.clients.matchAll({ type: "window", includeUncontrolled: true });
      if (pages.length === 0) return self.clients.openWindow("/");
      const page = await tell(pages, { pressed: event.notification.tag });
      await page.focus();
    })(),
  );
});

/** Of several pages one runs the terminal, and only that one answers. */
const tell = (pages, message) =>
  new Promise((resolve) => {
    for (const page of pages) {
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(page);
      page.postMessage(message, [port2]);
    }
    setTimeout(() => resolve(pages[0]), 1000);
  });
