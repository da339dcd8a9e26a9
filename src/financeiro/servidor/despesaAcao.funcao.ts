import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { lancaDespesas } from '../direitos'
import { agirNaLixeira, entradaDaLixeira } from '../lixeira/servidor/despesaNaLixeira'
import {
  entradaDaRetirada,
  entradaDoReenvio,
  reenviarParaAprovacao,
  tirarDaRemessa,
} from '../remessa/servidor/devolucoes'
import { saldoAPagar } from '../saldoDaDespesa'
import { type DespesaNaMesa, porADespesaNaMesa } from './despesaNaMesa'
import { entradaDoEstorno, entradaDoPagamento, estornar, pagar } from './pagamentos'
import { umId } from './umId'

const acao = z.discriminatedUnion('acao', [
  entradaDoPagamento,
  entradaDoEstorno,
  entradaDaLixeira,
  entradaDoReenvio,
  entradaDaRetirada,
])

function agir(mesa: DespesaNaMesa, pedido: z.output<typeof acao>): Promise<void> | void {
  switch (pedido.acao) {
    case 'pagar':
      return pagar(mesa, pedido)
    case 'excluir':
    case 'restaurar':
    case 'apagar-de-vez':
      return agirNaLixeira(mesa, pedido)
    case 'estornar':
      return estornar(mesa, pedido)
    case 'reenviar':
      return reenviarParaAprovacao(mesa)
    case 'tirar-da-remessa':
      return tirarDaRemessa(mesa, pedido)
  }
}

/** O que acontece a uma conta já lançada, numa transação só. Responde com o que falta pagar dela. */
export default funcao({
  entrada: z.object({ despesaId: umId, chave: z.string().max(100).optional() }).and(acao),
  quem: lancaDespesas,
  executar: (pedido, contexto): Promise<{ quitou: boolean; saldoDepois: number }> =>
    contexto.umaVez(pedido.chave, async t => {
      const mesa = await porADespesaNaMesa(t, contexto, pedido.despesaId)
      await agir(mesa, pedido)
      return { quitou: mesa.despesa.status === 'Pago', saldoDepois: saldoAPagar(mesa.despesa) }
    }),
})
