/** Fixed, since the shop's descriptor is a file that names it. */
export const orderServicePort = 4400;

export const orderServiceAddress = `http://localhost:${orderServicePort}/`;
