import { noServidor } from '@nuvem/cliente/funcoes'

/** Conferir uma área leva ao sistema centenas de cadastros. */
const PRAZO_MS = 10 * 60_000

export const implantacaoAcao = noServidor<typeof import('./servidor/implantacaoAcao.funcao')>('implantacaoAcao', {
  prazoMs: PRAZO_MS,
})
