import { fillsView, names, replaceGetter } from "./place";

type Target = string | WindowPostMessageOptions | undefined;

const post = window.postMessage;
const standIns = new WeakMap<object, Window>();

function relayedTarget(target: Target): Target {
  if (typeof target === "string") return names.toRelayed(target)?.origin ?? target;
  return target?.targetOrigin
    ? { ...target, targetOrigin: relayedTarget(target.targetOrigin) as string }
    : target;
}

const postTo =
  (to: Window) =>
  (message: unknown, target?: Target, ...rest: unknown[]) =>
    Reflect.apply(post, to, [message, relayedTarget(target), ...rest]);

/** Another window's `postMessage` cannot be replaced, so the page gets a stand-in, always the same one. */
function standIn(other: Window): Window {
  if (other === window) return other;
  const made =
    standIns.get(other) ??
    new Proxy({} as Window, {
      get(_, key) {
        if (key === "postMessage") return postTo(other);
        const value = Reflect.get(other, key);
        return typeof value === "function" && !value.prototype ? value.bind(other) : value;
      },
      set: (_, key, value) => Reflect.set(other, key, value),
      has: (_, key) => key in other,
    });
  standIns.set(other, made);
  return made;
}

/** Pages and their frames address each other by their real origins. */
export function showRealOrigins(): void {
  window.postMessage = postTo(window);
  Object.assign(window, { parent: fillsView ? window : standIn(window.parent) });
  replaceGetter(HTMLIFrameElement.prototype, "contentWindow", (inner, frame) =>
    inner && frame.src.startsWith("http") ? standIn(inner) : inner,
  );
  replaceGetter(MessageEvent.prototype, "origin", (origin) => names.toReal(origin)?.origin ?? origin);
  replaceGetter(MessageEvent.prototype, "source", (source) => {
    const isWindow = source && (source as Window).window === source;
    return isWindow ? (standIns.get(source) ?? (isOwnBlank(source) ? source : standIn(source))) : source;
  });
}

/** A frame that the page has filled itself is handed out as it is. */
function isOwnBlank(other: Window): boolean {
  try {
    return other.location.protocol !== "http:";
  } catch {
    return false;
  }
}
