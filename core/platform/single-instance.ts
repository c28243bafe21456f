const instances = new Map<new () => unknown, unknown>();

/** The core's one object of a class, created on first use. */
export function singleInstance<Instance>(type: new () => Instance): Instance {
  if (!instances.has(type)) {
    instances.set(type, new type());
  }
  return instances.get(type) as Instance;
}

/** Lets one process run a second core after the first has stopped, with nothing carried over. */
export function forgetInstances(): void {
  instances.clear();
}
