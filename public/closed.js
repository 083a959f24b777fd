// The app leaves its last line here, in the user's language.
const left = new URLSearchParams(location.hash.slice(1));
if (left.has("line")) {
  document.documentElement.lang = left.get("lang");
  document.querySelector("span").textContent = left.get("line");
}

// The installed app's window stays open on this page, and its icon only brings that to the front.
window.launchQueue?.setConsumer(() => location.replace("/"));
