import { type Dia, diasEntre, ehDiaIso, type Mes, somarMeses } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import type { CabecalhoDaFolha } from '../folhaFechada'

/** Os dias em que se paga a folha, que o servidor mantém iguais aos do fechamento dela. */
type DiasDaFolha = Partial<Pick<CabecalhoDaFolha, 'pagaDesde' | 'pagamentoEm' | 'pagaAte'>>

/** Coleção `folha_pedidos`, com o id do fechamento: o lote que o DP prepara e o Financeiro lança. */
export interface PedidoDaFolha extends DiasDaFolha {
  competencia: Mes
  estado: 'preparado' | 'lancado' | 'cancelado'
  quantos: number
  totalCentavos: number
  preparadoPor: string
  preparadoEm: string
  lancadoPor: string | null
  lancadoEm: string | null
  lancados: number | null
  canceladoPor: string | null
  canceladoEm: string | null
}

type Preparo = Pick<PedidoDaFolha, 'competencia' | 'quantos' | 'totalCentavos'> & { por: string; em: string }

export const novoPedidoDaFolha = ({ competencia, quantos, totalCentavos, por, em }: Preparo): PedidoDaFolha => ({
  competencia: competencia.slice(0, 7),
  estado: 'preparado',
  quantos: Math.max(0, Math.round(quantos)),
  totalCentavos: Math.round(totalCentavos),
  preparadoPor: por,
  preparadoEm: em,
  lancadoPor: null,
  lancadoEm: null,
  lancados: null,
  canceladoPor: null,
  canceladoEm: null,
})

const tamanho = (quantos: number, centavos: number) => `${quantos} lançamento(s), ${formatarCentavos(centavos)}`

/** O dia em que vencem os salários de uma folha fechada sem dizer quando se paga. */
export const vencimentoSemDia = (competencia: Mes): Dia => somarMeses(`${competencia}-05`, 1)

/** O dia em que se paga o que este lote traz: o de uma folha já paga, que se fechou de novo, é o do que ainda falta. */
export function vencimentoDoLote(lote: PedidoDaFolha): Dia {
  const { competencia, preparadoEm, pagaDesde, pagamentoEm, pagaAte } = lote
  const dias = [pagaDesde, pagamentoEm, pagaAte].filter(ehDiaIso).sort()
  return dias.find(dia => dia >= diaNoFuso(preparadoEm)) ?? dias.at(-1) ?? vencimentoSemDia(competencia)
}

/** A folha fechou-se outra vez depois de lançada, com outros valores: nos livros está a conta de antes. */
export const mudouDepoisDeLancada = (
  lote: Pick<PedidoDaFolha, 'estado' | 'lancadoEm'> | null | undefined,
  { fechadaEm, custaDesde = fechadaEm }: Pick<CabecalhoDaFolha, 'custaDesde' | 'fechadaEm'>,
): boolean => lote?.estado === 'lancado' && (lote.lancadoEm ?? '') < custaDesde

export interface ConferenciaDoPedido {
  podeLancar: boolean
  divergiu: boolean
  diferenca?: { quantos: number; totalCentavos: number }
  texto: string
}

export function conferirPedidoDaFolha(
  pedido: PedidoDaFolha | null | undefined,
  atual: { despesas: readonly unknown[]; totalCentavos: number } | null | undefined,
): ConferenciaDoPedido {
  const igual = (podeLancar: boolean, texto: string) => ({ podeLancar, divergiu: false, texto })
  if (!atual?.despesas.length) return igual(false, 'Não há o que lançar nesta competência.')
  if (!pedido || pedido.estado === 'cancelado') return igual(true, '')
  const { lancadoEm, lancadoPor, preparadoPor, preparadoEm } = pedido
  if (pedido.estado === 'lancado')
    return igual(false, `Já foi para o Contas a Pagar em ${diaBr(lancadoEm)}${lancadoPor ? ` por ${lancadoPor}` : ''}.`)

  const base = `${preparadoPor} preparou em ${diaBr(preparadoEm)}: ${tamanho(pedido.quantos, pedido.totalCentavos)}.`
  const quantos = atual.despesas.length - pedido.quantos
  const totalCentavos = atual.totalCentavos - pedido.totalCentavos
  if (!quantos && !totalCentavos) return igual(true, base)
  const mudancas = [
    quantos && `${quantos > 0 ? '+' : ''}${quantos} lançamento(s)`,
    totalCentavos && comSinal(totalCentavos),
  ]
  return {
    podeLancar: true,
    divergiu: true,
    diferenca: { quantos, totalCentavos },
    texto: `${base} A folha MUDOU desde então (${mudancas.filter(Boolean).join(' e ')}) — hoje são ${tamanho(atual.despesas.length, atual.totalCentavos)}. Confira antes de lançar.`,
  }
}

export function textoDoPedidoDaFolha(pedido: PedidoDaFolha | null | undefined): string {
  if (!pedido) return ''
  const { estado, lancadoEm, lancadoPor, preparadoEm, quantos, totalCentavos } = pedido
  if (estado === 'lancado')
    return `O Financeiro lançou em ${diaBr(lancadoEm)}${lancadoPor ? ` (${lancadoPor})` : ''}. Nada mais a fazer aqui.`
  if (estado === 'cancelado') return 'O pedido foi cancelado. Prepare de novo se ainda for o caso.'
  return `Preparado em ${diaBr(preparadoEm)} — ${tamanho(quantos, totalCentavos)}. O Financeiro vê isto na mesma tela e confirma.`
}

export const pedidoDaFolhaParado = (pedido: PedidoDaFolha | null | undefined, hoje: Dia, dias = 2): boolean =>
  pedido?.estado === 'preparado' && (diasEntre(diaNoFuso(pedido.preparadoEm), hoje) ?? -1) >= dias
