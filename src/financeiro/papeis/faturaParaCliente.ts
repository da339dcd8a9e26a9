import { type Dia, diasEntre } from '@/data/calendario/dias'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { inteiroPositivo } from '@/data/texto/numeros'
import { creditoDaFatura, saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { comoLista, paraCentavos } from '@/faturamento/fatura/leitura'
import { retencoesDaFatura } from '@/faturamento/fatura/retencoesDaFatura'
import { faturaContestada } from '@/faturamento/fatura/situacaoDaFatura'
import type { Fatura, ItemDeRetencao } from '@/faturamento/tipos'

export interface LinhaDaComposicao {
  rotulo: string
  /** Negativo no que se abate. */
  valorCentavos: number
  tipo: 'base' | 'menos' | 'subtotal' | 'total'
}

export interface SituacaoParaCliente {
  rotulo: string
  tom: 'ok' | 'neutro' | 'atencao' | 'perigo'
}

interface ValoresParaCliente {
  retencoes?: {
    brutoCentavos: number
    liquidoCentavos: number
    itens: readonly (Pick<ItemDeRetencao, 'rotulo' | 'valorCentavos'> & { pct?: number | null })[]
  } | null
  valorCentavos: number
  descontoCentavos?: number
  creditoCentavos?: number
  saldoCentavos: number
}

/** A fatura com as contas já feitas, como a composição e a situação a leem. */
export const comSaldoParaCliente = (fatura: Fatura) => ({
  ...fatura,
  retencoes: retencoesDaFatura(fatura) ?? undefined,
  creditoCentavos: creditoDaFatura(fatura),
  saldoCentavos: saldoDaFatura(fatura),
  contestada: faturaContestada(fatura),
})

const PERCENTUAL_NO_FIM = /\s*(\([\d.,]+\s*%\))$/

export function rotuloDaRetencao(rotulo: string | null | undefined, pct?: number | null): string {
  const nome = rotulo?.trim() || 'Retenção'
  const percentual = pct && Number.isFinite(pct) && pct > 0 ? ` (${String(pct).replace('.', ',')}%)` : ''
  const jaTemPercentual = PERCENTUAL_NO_FIM.test(nome)
  if (/\bretid[oa]\b/i.test(nome)) return jaTemPercentual ? nome : nome + percentual
  return jaTemPercentual ? nome.replace(PERCENTUAL_NO_FIM, ' retido $1') : `${nome} retido${percentual}`
}

const abatimento = (rotulo: string, centavos: number): LinhaDaComposicao[] =>
  centavos > 0 ? [{ rotulo, valorCentavos: -centavos, tipo: 'menos' }] : []

function linhasAteOLiquido({ retencoes, valorCentavos }: ValoresParaCliente): LinhaDaComposicao[] {
  if (!retencoes || paraCentavos(retencoes.brutoCentavos) <= 0)
    return [{ rotulo: 'Valor da fatura', valorCentavos: paraCentavos(valorCentavos), tipo: 'base' }]
  return [
    { rotulo: 'Valor dos serviços', valorCentavos: paraCentavos(retencoes.brutoCentavos), tipo: 'base' },
    ...comoLista(retencoes.itens).flatMap(item =>
      abatimento(`${rotuloDaRetencao(item.rotulo, item.pct)} — recolhido por você`, paraCentavos(item.valorCentavos)),
    ),
    { rotulo: 'Valor líquido da nota', valorCentavos: paraCentavos(retencoes.liquidoCentavos), tipo: 'subtotal' },
  ]
}

export function linhasDaFatura(fatura: ValoresParaCliente): LinhaDaComposicao[] {
  const ateOLiquido = linhasAteOLiquido(fatura)
  const liquido = Math.max(0, ateOLiquido.at(-1)!.valorCentavos)
  const desconto = Math.min(inteiroPositivo(fatura.descontoCentavos), liquido)
  const credito = Math.min(inteiroPositivo(fatura.creditoCentavos), liquido - desconto)
  const saldo = paraCentavos(fatura.saldoCentavos)
  return [
    ...ateOLiquido,
    ...abatimento('Desconto', desconto),
    ...abatimento('Abatimentos (notas de crédito)', credito),
    ...abatimento('Já pago', liquido - desconto - credito - saldo),
    { rotulo: saldo > 0 ? 'Total a pagar' : 'Saldo', valorCentavos: saldo, tipo: 'total' },
  ]
}

export function situacaoDaFaturaParaCliente(
  fatura: { saldoCentavos: number; dataPagamento?: Dia | null; contestada?: boolean; dataVencimento?: Dia | null },
  hoje: Dia,
): SituacaoParaCliente {
  if (paraCentavos(fatura.saldoCentavos) <= 0) {
    const dia = diaBr(fatura.dataPagamento)
    return { rotulo: dia ? `Paga em ${dia}` : 'Quitada', tom: 'ok' }
  }
  if (fatura.contestada) return { rotulo: 'Em análise', tom: 'neutro' }
  const dias = diasEntre(hoje, fatura.dataVencimento?.slice(0, 10))
  if (dias === null) return { rotulo: 'Em aberto', tom: 'neutro' }
  if (dias > 1) return { rotulo: `Vence em ${dias} dias`, tom: dias <= 5 ? 'atencao' : 'neutro' }
  if (dias >= 0) return { rotulo: dias ? 'Vence amanhã' : 'Vence hoje', tom: 'atencao' }
  return { rotulo: `Vencida há ${-dias} ${dias === -1 ? 'dia' : 'dias'}`, tom: 'perigo' }
}

/** O que falta cadastrar para haver o Pix é assunto do escritório. */
export const SEM_PIX_PARA_O_CLIENTE = 'Peça os dados de pagamento ao nosso financeiro.'

export const mesAnoDaCompetencia = (texto: unknown): string => mesBr(String(texto ?? '').slice(0, 7))

export function numeroDaFaturaParaExibir(
  fatura: { agrupamento?: { id?: string; numero?: string } | null },
  numero?: string | null,
): string {
  if (numero?.trim()) return numero.trim()
  return fatura.agrupamento?.id ? fatura.agrupamento.numero?.trim() || 'agrupada' : ''
}
