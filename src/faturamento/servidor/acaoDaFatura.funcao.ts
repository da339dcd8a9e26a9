import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { atorPode } from '@/sessao/permissoes/ator'
import { precisaDeAprovacao, recusaDoMotivo } from '../aprovar/alcadaDoFaturamento'
import type { AcaoComAlcada } from '../aprovar/tipos'
import { cuidaDoFaturamento } from '../direitos'
import { cancelarFatura } from './cancelarFatura'
import { agirNoLancamento, ehDeLancamento, entradasDoLancamento } from './criarECorrigir'
import { executarPedido } from './executarPedido'
import { type FaturaNaMesa, porNaMesa } from './faturaNaMesa'
import { cancelarNota, dadosDaNota, lancarNota } from './notasDeCredito'
import { agirNoRecebimento, ehDeRecebimento, entradasDoRecebimento } from './recebimentos'
import { recusa, recusarSe } from './recusa'

const id = z.string().regex(/^[\w-]{1,300}$/)
const motivo = z.string().trim().max(2_000)
const daFatura = z.object({ faturaId: id })

const entradasDoControle = [
  daFatura.extend({ acao: z.literal('cancelar'), motivo }),
  daFatura.extend({ acao: z.literal('excluir'), motivo }),
  daFatura.extend({ acao: z.literal('lancar-nota-de-credito'), nota: dadosDaNota, chave: id }),
  daFatura.extend({ acao: z.literal('cancelar-nota-de-credito'), notaId: id, motivo }),
  daFatura.extend({ acao: z.literal('executar-pedido'), pedidoId: id, valorVistoCentavos: z.number() }),
] as const

const entrada = z.discriminatedUnion('acao', [...entradasDoControle, ...entradasDoLancamento, ...entradasDoRecebimento])

function conferirAlcada({ travas }: FaturaNaMesa, acao: AcaoComAlcada, valorCentavos: number): void {
  if (precisaDeAprovacao(acao, { valorCentavos }, travas.cfgFat?.alcada).precisa)
    throw recusa('Isto passa da alçada do faturamento — peça a aprovação de outra pessoa.')
}

async function agir(mesa: FaturaNaMesa, pedido: z.output<(typeof entradasDoControle)[number]>): Promise<string> {
  switch (pedido.acao) {
    case 'cancelar':
    case 'excluir': {
      recusarSe(recusaDoMotivo(pedido.motivo))
      conferirAlcada(mesa, 'cancelar-fatura', mesa.fatura.valorCentavos)
      const exclusao = pedido.acao === 'excluir'
      const medicao = await cancelarFatura(mesa, exclusao, pedido.motivo, mesa.ator)
      return exclusao
        ? `Fatura excluída e fora de todas as contas. Está em Financeiro → Lançamentos excluídos.${medicao}`
        : `Fatura cancelada.${medicao}`
    }
    case 'lancar-nota-de-credito':
      conferirAlcada(mesa, 'nota-de-credito', pedido.nota.valorCentavos)
      return lancarNota(mesa, pedido.nota, mesa.ator.nome)
    case 'cancelar-nota-de-credito':
      return cancelarNota(mesa, pedido.notaId, pedido.motivo)
    case 'executar-pedido':
      return executarPedido(mesa, pedido.pedidoId, pedido.valorVistoCentavos)
  }
}

export default funcao({
  entrada,
  quem: ator => cuidaDoFaturamento(ator) && atorPode(ator, 'editar'),
  executar(pedido, contexto) {
    async function corpo(t: FaturaNaMesa['t']): Promise<{ texto: string; faturaId?: string }> {
      if (ehDeRecebimento(pedido)) return { texto: await agirNoRecebimento(t, contexto.ator, pedido) }
      if (ehDeLancamento(pedido)) return agirNoLancamento(t, contexto, pedido)
      return { texto: await agir(await porNaMesa(t, contexto.ator, pedido.faturaId), pedido) }
    }
    return 'chave' in pedido ? contexto.umaVez(pedido.chave, corpo) : contexto.banco.transacao(corpo)
  },
})
