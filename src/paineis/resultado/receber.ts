import { type Dia, type Periodo, somarDias, somarMeses, ultimoDiaDoMes } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { faturaEmAberto, faturaEmitidaOuPaga, faturaPaga } from '@/data/empresa/faturas'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import { recebimentosNoPeriodo } from '@/faturamento/fatura/faturaNoTempo'
import { diasDeAtraso, faturaVencida } from '@/faturamento/fatura/vencimento'
import { saldoEmAbertoDaFatura } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import { valorRecebidoDaFaturaPaga } from '@/financeiro/papeis/valorRecebido'
import { faturaDeEventoComoFatura } from '@/noites/faturas/faturaDeEventoComoFatura'
import type { FaturaDeEvento } from '@/noites/tipos'

export type OrigemDaLinha = 'contrato' | 'evento'

/** O que um cliente pagou ou deve, venha de um contrato ou de uma noite de eventos. */
export interface LinhaAReceber {
  id: string
  origem: OrigemDaLinha
  numero?: string | undefined
  clienteId?: string | undefined
  descricao: string
  valorCentavos: number
  saldoCentavos: number
  pagoCentavos: number
  dataVencimento?: Dia | undefined
  dataPagamento?: Dia | undefined
  situacao: 'paga' | 'vencida' | 'aberta'
  diasAtraso: number
}

function linhaDe(fatura: Fatura, hoje: Dia, origem: OrigemDaLinha, descricao: string): LinhaAReceber {
  const paga = faturaPaga(fatura)
  return {
    id: fatura.id,
    origem,
    numero: fatura.numero || undefined,
    clienteId: fatura.clienteId || undefined,
    descricao,
    valorCentavos: inteiroPositivo(fatura.valorCentavos),
    saldoCentavos: saldoEmAbertoDaFatura(fatura),
    pagoCentavos: inteiroPositivo(paga ? valorRecebidoDaFaturaPaga(fatura) : fatura.valorPagoCentavos),
    dataVencimento: fatura.dataVencimento || undefined,
    dataPagamento: fatura.dataPagamento || undefined,
    situacao: paga ? 'paga' : faturaVencida(fatura, hoje) ? 'vencida' : 'aberta',
    diasAtraso: paga ? 0 : diasDeAtraso(fatura, hoje),
  }
}

export const linhasAReceber = (
  faturas: readonly Fatura[],
  faturasDeEvento: readonly FaturaDeEvento[],
  hoje: Dia,
): LinhaAReceber[] => [
  ...faturas.filter(faturaEmitidaOuPaga).map(fatura => linhaDe(fatura, hoje, 'contrato', fatura.descricao ?? '')),
  ...faturasDeEvento.flatMap(daCasa => {
    const fatura = faturaDeEventoComoFatura(daCasa)
    if (!faturaEmitidaOuPaga(fatura)) return []
    const descricao = ['Eventos', daCasa.clienteNome].filter(Boolean).join(' · ')
    // A antiga, paga sem o valor anotado, não diz zero: diz que não sabe.
    return linhaDe({ ...fatura, valorPagoCentavos: daCasa.valorPagoCentavos }, hoje, 'evento', descricao)
  }),
]

export type ModoDoDinheiro = 'recebido' | 'areceber' | 'vencido'

const SEM_VENCIMENTO = '9999'
const diaDoRecebimento = ({ dataPagamento, dataVencimento }: LinhaAReceber) => dataPagamento || dataVencimento || ''
const comparar = (a: string, b: string) => (a < b ? -1 : Number(a > b))

export function linhasDoModo(
  linhas: readonly LinhaAReceber[],
  modo: ModoDoDinheiro,
  { de, ate }: Periodo,
): LinhaAReceber[] {
  if (modo === 'recebido')
    return linhas
      .filter(linha => {
        const dia = diaDoRecebimento(linha)
        return linha.situacao === 'paga' && dia >= de && dia <= ate
      })
      .sort((a, b) => comparar(diaDoRecebimento(b), diaDoRecebimento(a)))
  if (modo === 'vencido')
    return linhas.filter(({ situacao }) => situacao === 'vencida').sort((a, b) => b.diasAtraso - a.diasAtraso)
  return linhas
    .filter(({ situacao }) => situacao !== 'paga')
    .sort((a, b) => comparar(a.dataVencimento ?? SEM_VENCIMENTO, b.dataVencimento ?? SEM_VENCIMENTO))
}

/** O que cada linha soma no modo em que aparece: é deste número que sai o total dele. */
export const valorNoModo = ({ pagoCentavos, saldoCentavos }: LinhaAReceber, modo: ModoDoDinheiro): number =>
  modo === 'recebido' ? pagoCentavos : saldoCentavos

export const totalDoModo = (linhas: readonly LinhaAReceber[], modo: ModoDoDinheiro, periodo: Periodo): number =>
  somaDe(linhasDoModo(linhas, modo, periodo), linha => valorNoModo(linha, modo))

/** O que entrou no período de faturas ainda em aberto: "Recebido" só traz as quitadas. */
export const recebidoEmParte = (
  faturas: readonly Fatura[],
  faturasDeEvento: readonly FaturaDeEvento[],
  { de, ate }: Periodo,
): number =>
  somaDe(
    [...faturas, ...faturasDeEvento.map(faturaDeEventoComoFatura)]
      .filter(faturaEmAberto)
      .flatMap(fatura => recebimentosNoPeriodo(fatura, de, ate)),
    ({ totalCentavos }) => totalCentavos,
  )

export const periodoDoRecebido = (rotulo: string, emParte = 0): string =>
  emParte ? `${rotulo}, e ${formatarCentavos(emParte)} em parte` : rotulo

export const PERIODOS_DO_BI = [
  { valor: 'mes', rotulo: 'Este mês' },
  { valor: 'anterior', rotulo: 'Mês passado' },
  { valor: 'semana', rotulo: '7 dias' },
  { valor: 'hoje', rotulo: 'Hoje' },
] as const

export interface PeriodoDoBi extends Periodo {
  /** Completa "O que entrou …". */
  rotulo: string
}

const emMes = (dia: Dia) => `em ${competenciaPorExtenso(dia.slice(0, 7)).split(' ')[0]}`

export function periodoDoBi(tipo: string, hoje: Dia): PeriodoDoBi {
  if (tipo === 'hoje') return { de: hoje, ate: hoje, rotulo: 'hoje' }
  if (tipo === 'semana') return { de: somarDias(hoje, -6), ate: hoje, rotulo: 'nos últimos 7 dias' }
  const primeiro = `${hoje.slice(0, 7)}-01`
  if (tipo !== 'anterior') return { de: primeiro, ate: hoje, rotulo: emMes(primeiro) }
  const de = somarMeses(primeiro, -1)
  return { de, ate: ultimoDiaDoMes(de.slice(0, 7)), rotulo: emMes(de) }
}

const MESES_DO_HISTORICO = 6

export const primeiroMesDoHistorico = (hoje: Dia): string =>
  somarMeses(`${hoje.slice(0, 7)}-01`, 1 - MESES_DO_HISTORICO).slice(0, 7)

/** O que entrou em cada um dos últimos meses, do mais antigo a este. */
export function historicoDoRecebido(linhas: readonly LinhaAReceber[], hoje: Dia) {
  const primeiro = `${primeiroMesDoHistorico(hoje)}-01`
  return Array.from({ length: MESES_DO_HISTORICO }, (_, i) => {
    const mes = somarMeses(primeiro, i).slice(0, 7)
    return { mes, centavos: totalDoModo(linhas, 'recebido', { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) }) }
  })
}
