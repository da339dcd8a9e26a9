import type { ComLinhas } from '@nuvem/comum/linhas'
import type { Ferias } from '@/afastamentos/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Dia, ehDiaIso, type Mes } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { inteiroPositivo } from '@/data/texto/numeros'
import { reabertoDepoisDe } from '../fechamento/escolhaDaReaberta'
import {
  type ComPartesPagas,
  faltaPagar,
  oQueSePagouAntes,
  partesDoPagamento,
  recebidoPelaLinha,
  recebidoPelasDuas,
} from '../fechamento/partesDoPagamento'
import { deducoesDaFicha } from '../tabelas/deducoesDaFicha'
import type { DeducoesDaPessoa } from '../tabelas/irrf'
import { calcularDecimo, type EntradaDoDecimo } from './calcularDecimo'

export const COLECAO_DECIMOS_FECHADOS = 'decimos_fechados'

export const PESSOAS_POR_APURACAO = 100

export const PARCELAS_DO_DECIMO = ['primeira', 'anual'] as const
export type ParcelaDoDecimo = (typeof PARCELAS_DO_DECIMO)[number]

export const ROTULOS_DAS_PARCELAS_DO_DECIMO: Record<ParcelaDoDecimo, string> = {
  primeira: '1ª parcela (adiantamento)',
  anual: '13º completo (2ª parcela)',
}

export const VALORES_DO_DECIMO = [
  'brutoCentavos',
  'primeiraParcelaCentavos',
  'inssCentavos',
  'irrfCentavos',
  'segundaParcelaCentavos',
  'fgtsCentavos',
  'aDescontarDepoisCentavos',
] as const

/** Na 1ª parcela, `primeiraParcelaCentavos` é o que se paga agora; no 13º completo, tudo o que já se adiantou. */
type ValoresDoDecimo = Record<(typeof VALORES_DO_DECIMO)[number], number>

export interface LinhaDoDecimoFechado extends ValoresDoDecimo, ComPartesPagas {
  funcionarioId: string
  nome: string
  avos: number
  adiantamentoFeriasCentavos: number
  /** O de dezembro, como estava na ficha. Os 13ºs mais antigos não o guardaram. */
  salarioCentavos?: number
  /** O que a pessoa ganha por mês em dezembro, como se sabia ao fechar. */
  remuneracaoCentavos?: number
  /** A parte dela que são gratificações de todo mês. */
  gratificacaoCentavos?: number
  /** Do 13º completo, a parte que volta na guia como salário-maternidade. */
  maternidadeCentavos?: number
  /** Os dependentes e a pensão com que se reteve o imposto do 13º completo. */
  deducoesDoIrrf?: DeducoesDaPessoa
  /** Quando se pagou, já tinha saído: a linha, em zeros, só diz o que recebeu, e o termo abate-o. */
  jaTinhaSaido?: true
}

export const O_QUE_A_PARCELA_PAGA = {
  primeira: 'primeiraParcelaCentavos',
  anual: 'segundaParcelaCentavos',
} as const

export type TotaisDoDecimo = ValoresDoDecimo & { pessoas: number }

/** Uma parcela de um ano e de uma empresa. Só "fechada" vale. */
export interface DecimoFechado {
  id: string
  ano: number
  parcela: ParcelaDoDecimo
  empresaId: string
  situacao: 'fechada' | 'reaberta'
  pagamentoEm: Dia
  /** O primeiro dia do pagamento, da que já se tinha pago quando se reabriu: o novo pode ser outro. */
  pagaDesde?: Dia
  fechadaPor: string
  fechadaEm: string
  linhas: LinhaDoDecimoFechado[]
  totais: TotaisDoDecimo
  reabertaEm?: string
  reabertaPor?: string
  motivoReabertura?: string
}

export type CorpoDoDecimo = Omit<DecimoFechado, 'id'>

export function saldoADescontarDoDecimo(linha: Partial<LinhaDoDecimoFechado>): number {
  const retido =
    inteiroPositivo(linha.primeiraParcelaCentavos) +
    inteiroPositivo(linha.inssCentavos) +
    inteiroPositivo(linha.irrfCentavos)
  const pagoAMais = inteiroPositivo(linha.segundaParcelaCentavos) - (inteiroPositivo(linha.brutoCentavos) - retido)
  return Math.max(inteiroPositivo(linha.aDescontarDepoisCentavos), pagoAMais)
}

/** Fechada de novo por menos, a linha diz o que se devia, e o dinheiro continua com a pessoa. */
export const recebidoPelaParcela = (parcela: ParcelaDoDecimo, linha: LinhaDoDecimoFechado): number =>
  recebidoPelaLinha(inteiroPositivo(linha[O_QUE_A_PARCELA_PAGA[parcela]]), linha)

/** O que a folha seguinte desconta pelo 13º completo: o saldo dele, e o que a pessoa recebeu além da 2ª parcela. */
export const aDescontarNaFolha = (linha: LinhaDoDecimoFechado): number =>
  linha.jaTinhaSaido
    ? 0
    : saldoADescontarDoDecimo(linha) +
      recebidoPelaParcela('anual', linha) -
      inteiroPositivo(linha.segundaParcelaCentavos)

/** Quem afinal não tem 13º fica na lista enquanto houver o que lhe descontar. */
export const contaNaParcela = (parcela: ParcelaDoDecimo, linha: LinhaDoDecimoFechado): boolean =>
  inteiroPositivo(linha.brutoCentavos) > 0 ||
  saldoADescontarDoDecimo(linha) > 0 ||
  recebidoPelaParcela(parcela, linha) > 0

export const DECIMO_COM_LINHAS: ComLinhas<CorpoDoDecimo, 'linhas'> = {
  colecao: COLECAO_DECIMOS_FECHADOS,
  linhas: 'decimos_fechados_linhas',
  campo: 'linhas',
  procura: (linha, { ano, empresaId, parcela }) => ({
    funcionarioId: linha.funcionarioId,
    ano,
    empresaId,
    deixouSaldo: parcela === 'anual' && aDescontarNaFolha(linha) > 0,
  }),
}

export const idDoDecimoFechado = (ano: number, parcela: ParcelaDoDecimo, empresaId: string): string =>
  `${ano}_${parcela}_${empresaId.replace(/[^A-Za-z0-9-]/g, '')}`

export const parcelasFechadas = (fechamentos: readonly DecimoFechado[], ano: number, parcela: ParcelaDoDecimo) =>
  fechamentos.filter(f => f.ano === ano && f.parcela === parcela && f.situacao === 'fechada')

type DiasDoPagamento = Pick<DecimoFechado, 'pagamentoEm' | 'pagaDesde'>

export const primeiroDiaDoDecimo = ({ pagaDesde, pagamentoEm }: DiasDoPagamento): Dia => pagaDesde ?? pagamentoEm

export const pagamentosDoDecimo = (
  { parcela, pagamentoEm }: Pick<DecimoFechado, 'parcela' | 'pagamentoEm'>,
  linha: LinhaDoDecimoFechado,
) => partesDoPagamento(linha[O_QUE_A_PARCELA_PAGA[parcela]], pagamentoEm, linha)

/** As linhas que se fecham de novo, com o que delas já se tinha pago noutro dia, ou a mais; sem o dia novo, com tudo o que se pagou. */
export function comOQueSePagouAntes(
  linhas: readonly LinhaDoDecimoFechado[],
  anterior: DecimoFechado,
  novoDia: Dia | null = null,
): LinhaDoDecimoFechado[] {
  const { pagamentoEm: dia, reabertaEm, parcela } = anterior
  const campo = O_QUE_A_PARCELA_PAGA[parcela]
  const pagas = agruparPor(anterior.linhas, ({ funcionarioId }) => funcionarioId)
  const comoEstavam = new Set(anterior.linhas)
  const comOPago = linhas.map((atual): LinhaDoDecimoFechado => {
    const { pagoAntes: _, ...linha } = atual
    // De quem tinha duas fichas e já saiu, ficam as duas linhas, e cada uma só diz o que por ela se pagou.
    const suas = comoEstavam.has(atual) ? [atual] : (pagas.get(linha.funcionarioId) ?? [])
    const delas = suas.map(({ pagoAntes, ...paga }) => ({ dia, reabertaEm, pagoAntes, centavos: paga[campo] }))
    const [paga] = delas
    const recebida = paga && delas.length > 1 ? { ...paga, pagoAntes: recebidoPelasDuas(delas) } : paga
    return { ...linha, ...(recebida && oQueSePagouAntes(novoDia, recebida, linha[campo])) }
  })
  return comOPago.filter(linha => contaNaParcela(parcela, linha))
}

export const temDiferencaAPagar = (
  linhas: readonly LinhaDoDecimoFechado[],
  { parcela }: Pick<DecimoFechado, 'parcela'>,
): boolean => faltaPagar(linhas.map(linha => ({ ...linha, centavos: linha[O_QUE_A_PARCELA_PAGA[parcela]] })))

export const decimoReabertoDepoisDePago = (
  decimo: DiasDoPagamento & Pick<DecimoFechado, 'situacao' | 'reabertaEm'>,
): boolean => decimo.situacao === 'reaberta' && reabertoDepoisDe(primeiroDiaDoDecimo(decimo), decimo.reabertaEm)

/** O mês do contracheque. */
export const competenciaDoDecimo = ({ ano, parcela, ...dias }: Omit<CorpoDoDecimo, 'linhas'>): Mes =>
  parcela === 'primeira' ? primeiroDiaDoDecimo(dias).slice(0, 7) : `${ano}-12`

export interface AdiantadoDoDecimo {
  totalCentavos: number
  deFeriasCentavos: number
}

/**
 * A 1ª parcela vale em qualquer empresa que a tenha pago: quem foi transferido não a recebe de novo. De quem foi
 * readmitido, o que se adiantou no contrato anterior já se abateu no acerto dele.
 */
export function adiantadoDoDecimoPorPessoa(
  ano: number,
  fechamentos: readonly DecimoFechado[],
  ferias: readonly Pick<Ferias, 'funcionarioId' | 'status' | 'inicio' | 'valores'>[],
  fimDoAnterior: ReadonlyMap<string, Dia> = new Map(),
): Map<string, AdiantadoDoDecimo> {
  const porPessoa = new Map<string, AdiantadoDoDecimo>()
  function somar(id: string, pagoEm: Dia, centavos: number, deFerias: number) {
    if (pagoEm <= (fimDoAnterior.get(id) ?? '')) return
    const { totalCentavos = 0, deFeriasCentavos = 0 } = porPessoa.get(id) ?? {}
    porPessoa.set(id, { totalCentavos: totalCentavos + centavos, deFeriasCentavos: deFeriasCentavos + deFerias })
  }
  for (const fechamento of parcelasFechadas(fechamentos, ano, 'primeira'))
    for (const linha of fechamento.linhas)
      somar(linha.funcionarioId, primeiroDiaDoDecimo(fechamento), recebidoPelaParcela('primeira', linha), 0)
  for (const { funcionarioId, status, inicio, valores } of ferias) {
    const centavos = inteiroPositivo(valores?.adiantamento13Centavos)
    if (centavos && status === 'Paga' && String(inicio).startsWith(`${ano}-`))
      somar(funcionarioId, inicio, centavos, centavos)
  }
  return porPessoa
}

interface PedidoDaLinha {
  parcela: ParcelaDoDecimo
  funcionarioId: string
  nome?: string
  entrada: EntradaDoDecimo
  adiantado?: AdiantadoDoDecimo
}

export function linhaDoDecimoFechado(pedido: PedidoDaLinha, baseLegal: BaseParaCalculo): LinhaDoDecimoFechado {
  const { parcela, funcionarioId, nome = '', entrada, adiantado } = pedido
  const anual = parcela === 'anual'
  const r = calcularDecimo(
    {
      ...entrada,
      primeiraParcelaCentavos: anual ? (adiantado?.totalCentavos ?? 0) : undefined,
      adiantadoNasFeriasCentavos: adiantado?.deFeriasCentavos,
    },
    baseLegal,
  )
  return {
    funcionarioId,
    nome,
    avos: r.avos,
    brutoCentavos: r.brutoCentavos,
    primeiraParcelaCentavos: anual ? r.primeiraParcelaCentavos : r.primeiraParcelaAPagarCentavos,
    adiantamentoFeriasCentavos: r.adiantadoNasFeriasCentavos,
    inssCentavos: anual ? r.inssCentavos : 0,
    irrfCentavos: anual ? r.irrfCentavos : 0,
    segundaParcelaCentavos: anual ? r.segundaParcelaAPagarCentavos : 0,
    aDescontarDepoisCentavos: anual ? r.aDescontarDepoisCentavos : 0,
    fgtsCentavos: r.fgtsCentavos,
    ...(anual && r.maternidadeCentavos && { maternidadeCentavos: r.maternidadeCentavos }),
    ...(anual && { deducoesDoIrrf: deducoesDaFicha(entrada) }),
  }
}

const valoresDe = (valor: (campo: keyof ValoresDoDecimo) => number) =>
  Object.fromEntries(VALORES_DO_DECIMO.map(campo => [campo, valor(campo)])) as ValoresDoDecimo

export const comoQuemJaTinhaSaido = (paga: LinhaDoDecimoFechado): LinhaDoDecimoFechado => {
  const { maternidadeCentavos: _, deducoesDoIrrf: __, ...linha } = paga
  return { ...linha, ...valoresDe(() => 0), avos: 0, adiantamentoFeriasCentavos: 0, jaTinhaSaido: true }
}

export const totaisDoDecimo = (linhas: readonly LinhaDoDecimoFechado[]): TotaisDoDecimo => ({
  pessoas: linhas.filter(({ jaTinhaSaido }) => !jaTinhaSaido).length,
  ...valoresDe(campo => linhas.reduce((soma, linha) => soma + linha[campo], 0)),
})

interface PedidoDoFechamento extends Pick<DecimoFechado, 'ano' | 'parcela' | 'empresaId' | 'pagamentoEm'> {
  quem?: string
  agoraIso: string
  linhas: readonly LinhaDoDecimoFechado[]
}

function recusaDoFechamento({ ano, parcela, empresaId, pagamentoEm }: PedidoDoFechamento): string | null {
  if (!Number.isInteger(ano) || ano < 2000 || ano > 2100) return 'Ano inválido.'
  if (!empresaId) return 'Escolha a empresa: o 13º se fecha por empresa (é ela que declara ao eSocial).'
  if (!ehDiaIso(pagamentoEm)) return 'Informe o dia do pagamento (dia/mês/ano).'
  const anosDepois = Number(pagamentoEm.slice(0, 4)) - ano
  const serve = anosDepois === 0 || (anosDepois === 1 && parcela === 'anual')
  return serve ? null : `O dia do pagamento (${diaBr(pagamentoEm)}) não é do 13º de ${ano}.`
}

export function montarDecimoFechado(
  pedido: PedidoDoFechamento,
): { ok: true; doc: CorpoDoDecimo } | { ok: false; motivo: string } {
  const motivo = recusaDoFechamento(pedido)
  if (motivo) return { ok: false, motivo }
  const linhas = pedido.linhas
    .filter(linha => linha.funcionarioId && contaNaParcela(pedido.parcela, linha))
    .map(linha => ({
      funcionarioId: String(linha.funcionarioId),
      nome: String(linha.nome ?? ''),
      avos: inteiroPositivo(linha.avos),
      adiantamentoFeriasCentavos: inteiroPositivo(linha.adiantamentoFeriasCentavos),
      ...(linha.salarioCentavos && { salarioCentavos: linha.salarioCentavos }),
      ...(linha.remuneracaoCentavos && { remuneracaoCentavos: linha.remuneracaoCentavos }),
      ...(linha.gratificacaoCentavos && { gratificacaoCentavos: linha.gratificacaoCentavos }),
      ...(linha.maternidadeCentavos && { maternidadeCentavos: linha.maternidadeCentavos }),
      ...(linha.deducoesDoIrrf && { deducoesDoIrrf: linha.deducoesDoIrrf }),
      ...(linha.pagoAntes && { pagoAntes: linha.pagoAntes }),
      ...(linha.jaTinhaSaido && { jaTinhaSaido: true as const }),
      ...valoresDe(campo => inteiroPositivo(linha[campo])),
    }))
  if (!linhas.length) return { ok: false, motivo: 'Não há ninguém com 13º a fechar nesta empresa e neste ano.' }
  const { ano, parcela, empresaId, pagamentoEm, quem, agoraIso } = pedido
  const fecho = { situacao: 'fechada', fechadaPor: quem || 'DP', fechadaEm: agoraIso } as const
  return { ok: true, doc: { ano, parcela, empresaId, pagamentoEm, ...fecho, linhas, totais: totaisDoDecimo(linhas) } }
}

/** O completo abate a 1ª parcela que estiver fechada: fora de ordem, quem já a recebeu receberia duas vezes. */
export function impedimentoDeFechar(
  fechamentos: readonly DecimoFechado[],
  { ano, parcela, empresaId }: Pick<DecimoFechado, 'ano' | 'parcela' | 'empresaId'>,
  hoje: Dia,
): string | null {
  const outra = fechamentos.find(f => f.ano === ano && f.empresaId === empresaId && f.parcela !== parcela)
  if (parcela === 'primeira')
    return outra?.situacao === 'fechada'
      ? 'O 13º completo já está fechado e não abateria esta parcela: reabra-o antes de fechá-la.'
      : null
  return outra?.situacao === 'reaberta' && primeiroDiaDoDecimo(outra) <= hoje
    ? 'A 1ª parcela está reaberta, e o 13º completo pagaria de novo o que ela pagou: feche-a antes.'
    : null
}
