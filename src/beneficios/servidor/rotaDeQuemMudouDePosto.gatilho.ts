import { CAMPO_ID } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'

const ondeEsta = (lotacao: Lotacao | null): string => (lotacao && lotacaoEmVigor(lotacao) ? lotacao.postoId : '')

/**
 * Quem passou a outro posto precisa de outra rota: a guardada ainda leva ao de antes. Conta também a lotação que só depois se
 * encerra, quando a do posto novo já existia.
 */
export default gatilho<Lotacao>({
  colecao: 'escalas',
  quando: ({ antes, depois }) => ondeEsta(antes) !== ondeEsta(depois),
  executar: ({ ambiente, antes, depois }, { banco }) =>
    banco.transacao(async t => {
      const raiz = `orgs/${ambiente}`
      const { funcionarioId } = (depois ?? antes)!
      if (!funcionarioId) return
      const caminho = `${raiz}/funcionarios/${funcionarioId}` as const
      const vale = (await t.ler(caminho))?.valeTransporte
      if (!vale?.rotaResumo || !vale.rotaDestino || vale.rotaDesatualizada) return
      const lotacoes = await t.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] })
      const ids = lotacoes.map(ondeEsta).filter(Boolean)
      // Sem posto nenhum, não há para onde traçar outra.
      if (!ids.length) return
      const postos = await t.buscar(`${raiz}/postos`, { filtros: [[CAMPO_ID, 'in', ids]] })
      if (!postos.some(({ nome }) => nome === vale.rotaDestino))
        t.atualizar(caminho, { 'valeTransporte.rotaDesatualizada': true })
    }),
})
