/*
 * Single entry point for acting on a bill that already exists: pay, reverse, bin, restore, delete,
 * resend for approval or take out of a remittance. The `acao` field selects both the input schema
 * and the handler. Everything runs in one transaction over the bill loaded on the mesa, so a
 * handler that throws refuses the whole request.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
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

const acao = z.discriminatedUnion('acao', [
  entradaDoPagamento,
  entradaDoEstorno,
  entradaDaLixeira,
  entradaDoReenvio,
  entradaDaRetirada,
])

/**
 * Only a payment has warnings to give; the other actions answer with an empty list.
 */
async function agir(mesa: DespesaNaMesa, pedido: z.output<typeof acao>): Promise<string[]> {
  switch (pedido.acao) {
    case 'pagar':
      return pagar(mesa, pedido)
    case 'excluir':
    case 'restaurar':
    case 'apagar-de-vez':
      await agirNaLixeira(mesa, pedido)
      break
    case 'estornar':
      await estornar(mesa, pedido)
      break
    case 'reenviar':
      reenviarParaAprovacao(mesa)
      break
    case 'tirar-da-remessa':
      tirarDaRemessa(mesa, pedido)
  }
  return []
}

/** O que acontece a uma conta já lançada, numa transação só. Responde com o que falta pagar dela, e o que se tem de saber. */
export default funcao({
  entrada: z.object({ despesaId: umId, chave: z.string().max(100).optional() }).and(acao),
  quem: lancaDespesas,
  executar: (pedido, contexto): Promise<{ quitou: boolean; saldoDepois: number; avisos: string[] }> =>
    contexto.umaVez(pedido.chave, async t => {
      const mesa = await porADespesaNaMesa(t, contexto, pedido.despesaId)
      const avisos = await agir(mesa, pedido)
      // Read after the action, from the same mesa, so the handlers must leave `mesa.despesa` up to
      // date.
      return { quitou: mesa.despesa.status === 'Pago', saldoDepois: saldoAPagar(mesa.despesa), avisos }
    }),
})
