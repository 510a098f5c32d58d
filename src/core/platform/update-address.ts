/**
 * Whether the player may install what lies at the address. Without encryption anybody on the way would
 * choose the code, so only the deployment's own server, that of the default address, may do without it.
 */
export function isTrustedUpdateAddress(address: string, defaultAddress: string): boolean {
  try {
    const { protocol, origin } = new URL(address);
    // Addresses without a server all have the origin "null".
    return (
      protocol === 'https:' || (origin !== 'null' && origin === new URL(defaultAddress).origin)
    );
  } catch {
    return false;
  }
}
