// Shows nothing and stores nothing itself: it only tells the page which notification was pressed.
self.addEventListener("notificationclick", (event) => {
  event.notification.close();
  event.waitUntil(
    (async () => {
      const [page] = await self.clients.matchAll({ type: "window", includeUncontrolled: true });
      if (!page) return self.clients.openWindow("/");
      await page.focus();
      page.postMessage({ pressed: event.notification.tag });
    })(),
  );
});
