async function start(): Promise<void> {
  // The youngest things that the player asks of its engine. Neither came last in all of them.
  if (!('withResolvers' in Promise && 'transferToFixedLength' in ArrayBuffer.prototype)) {
    await import('./app/older-engines/older-engines');
  }
  await import('./app/start-up');
}

start().catch((failure: unknown) => {
  console.error('The player could not be loaded.', failure);
});
