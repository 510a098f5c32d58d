async function start(): Promise<void> {
  // The youngest thing that the player asks of its engine.
  if (!('withResolvers' in Promise)) {
    await import('./app/older-engines/older-engines');
  }
  await import('./app/start-up');
}

start().catch((failure: unknown) => {
  console.error('The player could not be loaded.', failure);
});
