import('./app/start-up').catch((failure: unknown) => {
  console.error('The player could not be loaded.', failure);
});
