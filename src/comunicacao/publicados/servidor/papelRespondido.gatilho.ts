/*
 * Reacts to a write that clears the answer on a payslip or published document by keeping the
 * earlier version, answer included, among the answered papers. The copy is made inside a
 * transaction, and only once that returns an id does passarAFichaQueFicou run on it.
 */
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { passarAFichaQueFicou } from '@/cadastro/servidor/passarAFichaQueFicou'
import { COLECAO_PAPEIS_RESPONDIDOS, type PapelRespondido } from '@/data/papel/papeisRespondidos'
import { guardarPapelRespondido } from './guardarPapelRespondido'

interface PapelPublicado {
  empresaId: string
  funcionarioId: string
  hash: string
  ciencia: { em: unknown } | null
}

/** O papel que a pessoa respondeu deu lugar a outro: fica guardado com a resposta. O apagado não, que quem se apaga voltaria. */
export default gatilho<PapelPublicado>({
  colecao: ['contracheques', 'documentos_publicados'],
  quando: ({ antes, depois }) => !!antes?.ciencia && !!depois && !depois.ciencia,
  async executar({ ambiente, colecao, antes }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const { funcionarioId } = antes!
    const guardado = await banco.transacao(async t => {
      // With no employee under this id, nor one that lists it in juntouFichas, nothing is stored
      // and the follow-up call is skipped.
      const existe =
        (await t.ler(`${raiz}/funcionarios/${funcionarioId}`)) ??
        (await t.buscar(`${raiz}/funcionarios`, { filtros: [['juntouFichas', 'array-contains', funcionarioId]] }))[0]
      return existe && guardarPapelRespondido(t, raiz, colecao as PapelRespondido['colecao'], antes!)
    })
    if (guardado) await passarAFichaQueFicou(banco, ambiente, COLECAO_PAPEIS_RESPONDIDOS, guardado, funcionarioId)
  },
})
