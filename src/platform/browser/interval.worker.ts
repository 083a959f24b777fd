// Sends its page a tick at the milliseconds its name gives.
setInterval(() => postMessage(null), Number(self.name));
