import { recusarSe } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { Escolta } from '../tipos'
import { abrirEscolta, mudarEscolta } from './abrirEscolta'

/** Volta a travar a saída; depois dela, o que se assinou fica como prova. */
export const revogar = (
  { banco, ator }: Contexto,
  escoltaId: string,
  sem: (escolta: Escolta) => Partial<Pick<Escolta, 'liberacoes' | 'guarnicaoReduzida'>>,
): Promise<void> =>
  banco.transacao(async t => {
    const escolta = await abrirEscolta(t, ator, escoltaId, 'central')
    recusarSe(escolta.status !== 'planejada' && 'A missão já saiu: o que se assinou fica como está.')
    const mudancas = sem(escolta)
    mudarEscolta(t, ator, escolta, mudancas)
  })
