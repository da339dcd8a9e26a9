/**
 * Gives an Error's own message, or 'erro desconhecido' when it is empty or something else was
 * thrown.
 */
export const mensagemDoErro = (erro: unknown): string => (erro instanceof Error && erro.message) || 'erro desconhecido'
