import type { Filtro } from '@nuvem/comum/consulta'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import { lerContextoDoFaturamento } from '../../emitir/servidor/contextoDoFaturamento'
import type { Fatura } from '../../tipos'
import { acertarPrevistas } from './acertarPrevistas'
import { lerContratoNaMesa } from './contratoNaMesa'

const POR_EMITIR: Filtro[] = [['status', '==', 'Prevista']]

/**
 * O que uma nota retém não o diz só o contrato: também a central do contador, o cadastro do cliente e o da empresa, a cidade dos postos
 * e a lei do dia. Sem isto, a prevista somava no caixa outro valor do que o "A faturar" mostra dela.
 */
export default rotinaPorAmbiente({
  quando: '35 5 * * *',
  ondeHaTrabalho: () => [{ colecao: 'faturas', filtros: POR_EMITIR }],
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const contexto = await lerContextoDoFaturamento(banco, ambiente)
    const previstas = await banco.buscar<Fatura>(`${raiz}/faturas`, { filtros: POR_EMITIR })
    for (const contratoId of new Set(previstas.map(prevista => prevista.contratoId)))
      if (contratoId)
        await banco.transacao(async t => {
          const mesa = await lerContratoNaMesa(t, raiz, contratoId, [])
          if (mesa) await acertarPrevistas(t, { ambiente, mesa, contexto, era: mesa.contrato, em: hoje() })
        })
  },
})
