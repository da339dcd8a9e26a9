/**
 * Rates the server by the age of its last answer, in whole minutes: 0 or 1 is ok with no text, 2
 * to 9 warns, 10 or more is an outage.
 */
const ATENCAO_MIN = 2
const SEM_CONEXAO_MIN = 10

/** O que dizer na porta de há quanto tempo o servidor não responde. */
export function situacaoDoServidor(
  respondeuEm: number | null,
  agora: number,
): { estado: 'ok' | 'atencao' | 'sem-conexao'; texto: string } {
  if (respondeuEm === null) return { estado: 'atencao', texto: 'Conectando ao servidor…' }
  // Rounds down, so 119 seconds is 1 minute and still ok, while 120 seconds is 2 and warns.
  const minutos = Math.floor((agora - respondeuEm) / 60_000)
  if (minutos < ATENCAO_MIN) return { estado: 'ok', texto: '' }
  if (minutos < SEM_CONEXAO_MIN)
    return {
      estado: 'atencao',
      texto: `Sem resposta do servidor há ${minutos} min — o que está na tela pode estar desatualizado.`,
    }
  return {
    estado: 'sem-conexao',
    texto: `SEM CONEXÃO há ${minutos} min. A tela está mostrando o retrato de antes; quem bater agora pode não ser registrado. Toque em ATUALIZAR ou confira a internet do local.`,
  }
}
