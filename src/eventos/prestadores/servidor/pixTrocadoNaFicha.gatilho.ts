import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { Prestador } from '@/cadastro/prestador'
import { normalizarChaveDaRemessa } from '@/financeiro/remessa/pagamentos'

const chaveDe = (ficha: Prestador | null): string => normalizarChaveDaRemessa(ficha?.pixChave, ficha?.pixTipo)

/** Quem paga pergunta antes se a troca é mesmo da pessoa. A que ela pediu pelo link já se guarda ao aprovar. */
export default gatilho<Prestador>({
  colecao: 'prestadores',
  quando: ({ antes, depois }) =>
    !!chaveDe(antes) &&
    chaveDe(antes) !== chaveDe(depois) &&
    antes?.pixAlteradoPeloLink?.em === depois?.pixAlteradoPeloLink?.em,
  executar: ({ ambiente, id, autor, em }, { banco }) =>
    banco.transacao(async t => {
      const caminho = `orgs/${ambiente}/prestadores/${id}` as const
      if (!(await t.ler(caminho))) return
      t.atualizar(caminho, { pixTrocadoNaFicha: { em: em.toISOString(), por: autor?.nome ?? 'sistema' } })
    }),
})
