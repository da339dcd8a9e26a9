/** O erro como vai para o registro do servidor. */
export const rastroDoErro = (erro: unknown): string => (erro instanceof Error && erro.stack) || String(erro)
