import { recusarSe } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import type { Escolta } from '../tipos'
import { abrirEscolta, caminhoDaEscolta } from './abrirEscolta'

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
    t.atualizar(caminhoDaEscolta(ator.orgId, escoltaId), mudancas)
    anotarNaTrilha(t, ator, {
      acao: 'alteracao',
      colecao: 'escoltas',
      docId: escoltaId,
      antes: { ...escolta },
      depois: mudancas,
    })
  })
