import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { diaNoFuso } from '@/data/calendario/fuso'
import { type ComPassado, desdeQuandoMudou, tudoOQueValeu } from '@/data/passado/passado'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { gravarComData } from '@/data/servidor/mesa'
import { anotarDaRotina } from '@/data/servidor/trilha'
import type { Posto } from '@/escalas/tipos'
import { podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import { lerTravas } from '../../servidor/faturaNaMesa'
import type { Contrato, Fatura } from '../../tipos'
import { cobrancaComOPosto } from '../cobrancaDoPosto'

/** O que se cobra a mais por um posto, e ainda não saiu, vai com ele ao outro cliente. */
export default gatilho<Posto & ComPassado>({
  colecao: 'postos',
  quando: ({ antes, depois }) => !!antes && !!depois && !!desdeQuandoMudou(antes, depois, 'clienteId'),
  async executar({ ambiente, id, antes, depois, em }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const base = await baseDoAmbiente(banco, ambiente)
    await banco.transacao(async t => {
      const travas = await lerTravas(t, raiz)
      const faturas = await t.buscar<Fatura>(`${raiz}/faturas`, {
        filtros: [
          ['clienteId', 'in', tudoOQueValeu(antes!, 'clienteId')],
          ['postoId', '==', id],
        ],
      })
      for (const fatura of faturas) {
        const contratos: Contrato[] = []
        for (const contratoId of new Set([fatura.contratoId, ...tudoOQueValeu(depois!, 'contratoId')])) {
          const contrato = contratoId ? await t.ler<Contrato>(`${raiz}/contratos/${contratoId}`) : null
          if (contrato) contratos.push(contrato)
        }
        const campos = cobrancaComOPosto(fatura, { era: antes!, posto: depois!, contratos, em: diaNoFuso(em) }, base)
        if (!campos || !podeMexerNoFaturamento({ ...travas, acao: 'editar', fatura }).ok) continue
        const nova = { ...fatura, ...campos }
        gravarComData({ t, raiz }, 'faturas', fatura, nova)
        anotarDaRotina(t, ambiente, 'alteracao', 'faturas', fatura.id, fatura, nova)
      }
    })
  },
})
