/** Served by the display itself. */
const addresses = ['$B2BAPIS/b2bapis/b2bapis.js', '$WEBAPIS/webapis/webapis.js'];

/** They may load late: the services of the display wait for what they need of them. */
export function addInterfaceScripts(): void {
  for (const address of addresses) {
    const script = document.createElement('script');
    script.src = address;
    document.head.append(script);
  }
}
