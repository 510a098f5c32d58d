// Evaluates one expression after the other, each in the global scope. The texts "true" and "false" give
// booleans. Nothing is declared here, so that every name is free for the expressions.
addEventListener('message', ({ data: code }) => {
  try {
    const value = globalThis.eval(code);
    const isFlag = typeof value === 'string' && /^(true|false)$/i.test(value);
    postMessage({ data: isFlag ? value.toLowerCase() === 'true' : value });
  } catch (error) {
    postMessage({ error });
  }
});
