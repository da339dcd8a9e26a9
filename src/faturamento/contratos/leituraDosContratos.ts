/*
 * Joins each contract with its invoices, documents, closings and adjustment suggestion into one
 * reading, and gives lists the filters and totals to use on it. lerContratos groups the records by
 * contract id once, then gathers the facts of each contract, has pendenciasDoContrato judge them,
 * and derives due dates and health from the result. FILTROS_DOS_CONTRATOS and resumoDosContratos
 * work on those finished readings, so a list and its counters follow the same rules. Sources that
 * came as null stay null in the facts, so "not read" can be told from "none".
 */
import { type Dia, diasEntre, mesAnterior } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaEmAberto } from '@/data/empresa/faturas'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { Ator } from '@/sessao/permissoes/ator'
import { contratosCobradosAqui } from '../emitir/inicioDoFaturamento'
import { faturaVencida } from '../fatura/vencimento'
import type { ControleDoFaturamento } from '../fechamento/controle'
import { saldoEmAbertoDaFatura } from '../retencoes/retencoesNaBaixa'
import type { Contrato, Fatura } from '../tipos'
import { alcancaOContrato } from './alcancaOContrato'
import { type EncerramentoDeContrato, situacaoDoContrato } from './contratoSituacao'
import type { DocumentoDoContrato } from './documentosDoContrato'
import { contadorDoEfetivo, type QuemTrabalha } from './efetivoDoContrato'
import {
  type FatosDoContrato,
  type PendenciaDoContrato,
  pendenciasDoContrato,
  terminaEmBreve,
} from './pendenciasDoContrato'
import { type IndicesDeReajuste, sugestoesDeReajuste } from './reajusteContrato'

export const SAUDES = {
  critica: { rotulo: 'Exige ação', tom: 'grave' },
  atencao: { rotulo: 'Atenção', tom: 'atencao' },
  'em-dia': { rotulo: 'Em dia', tom: 'ok' },
  encerrado: { rotulo: 'Encerrado', tom: 'neutro' },
} as const

/**
 * The facts plus what was concluded from them. encerramentos and documentos are plain lists here,
 * empty when there are none, or when documents were not read; whether they were read shows in
 * temViaAssinada being null.
 */
export interface LeituraDoContrato extends FatosDoContrato {
  encerramentos: readonly EncerramentoDeContrato[]
  documentos: readonly DocumentoDoContrato[]
  pendencias: PendenciaDoContrato[]
  vencimentos: { texto: string; dia: Dia; dias: number }[]
  saude: keyof typeof SAUDES
}

export interface DadosDosContratos extends QuemTrabalha {
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
  /** Nulos para quem não os lê. */
  faturas: readonly Fatura[] | null
  documentos: readonly DocumentoDoContrato[] | null
  indices: IndicesDeReajuste | null
  /** Diz desde que mês cada empresa fatura por aqui. */
  cfgFat?: ControleDoFaturamento | null
  quem?: Ator | null
  /**
   * Left out, it counts as true: a caller that has not read the team must say so.
   */
  equipeLida?: boolean
}

/**
 * Gathers candidate dates as pairs of text and day, leaving the day empty where it does not apply.
 * The adjustment text is built even without a suggestion, but that pair has no day and drops out
 * below.
 */
function proximosVencimentos({ contrato, leitura, reajuste, faturas, hoje }: FatosDoContrato) {
  const datas: [texto: string, dia: Dia | null | undefined][] = [
    ['Fim da vigência', leitura.situacao === 'encerrado' ? null : contrato.vigenciaFim],
    ['Encerramento', leitura.situacao === 'encerrando' ? leitura.dataEfeito : null],
    [`Reajuste (${reajuste?.indice})`, reajuste?.aniversarioISO],
    ...(faturas ?? [])
      .filter(faturaEmAberto)
      .map((fatura): [string, Dia | undefined] => [
        `Fatura ${fatura.numero ?? ''} · ${formatarCentavos(saldoEmAbertoDaFatura(fatura, hoje))}`,
        fatura.dataVencimento,
      ]),
  ]
  // A day that cannot be counted becomes -1, so one filter drops it along with negative counts.
  // Zero stays, so what falls due today is still listed, and the nearest comes first.
  return datas
    .map(([texto, dia]) => ({ texto, dia: dia ?? '', dias: diasEntre(hoje, dia || null) ?? -1 }))
    .filter(({ dias }) => dias >= 0)
    .sort((a, b) => a.dias - b.dias)
}

/**
 * Looks at the first pendency alone, so pendenciasDoContrato has to put the gravest first. The
 * order of the tests matters: a closed contract with something blocking is still 'critica', while
 * a closed one with a mere 'atencao' reads 'encerrado'.
 */
function saudeDe({ leitura }: FatosDoContrato, [pior]: PendenciaDoContrato[]): LeituraDoContrato['saude'] {
  if (pior?.gravidade === 'impede') return 'critica'
  if (leitura.situacao === 'encerrado') return 'encerrado'
  return pior?.gravidade === 'atencao' ? 'atencao' : 'em-dia'
}

export function lerContratos(dados: DadosDosContratos): LeituraDoContrato[] {
  const { contratos, hoje, indices, cfgFat, quem, equipeLida = true } = dados
  // Null is grouped as an empty list, which loses the difference between unread and none; the
  // facts below restore it from dados.
  const porContrato = <T extends { contratoId?: string }>(registros: readonly T[] | null) =>
    agruparPor(registros ?? [], ({ contratoId }) => contratoId)
  const faturasDe = porContrato(dados.faturas)
  const documentosDe = porContrato(dados.documentos)
  const encerramentosDe = porContrato(dados.encerramentos)
  const sugestaoDe = porContrato(sugestoesDeReajuste({ contratos, hoje, indices }))
  const contar = contadorDoEfetivo(dados)
  // Who bills the contract is judged by last month: with today at 2027-03-05, the month asked
  // about is 2027-02.
  const mesPassado = mesAnterior(hoje.slice(0, 7))
  // The set compares by reference, so contratosCobradosAqui must return the same contract objects
  // it was given; copies would make every contract look billed by others.
  const cobradosAqui = new Set(contratosCobradosAqui(contratos, mesPassado, cfgFat))
  return contratos.map(contrato => {
    const faturas = faturasDe.get(contrato.id) ?? []
    const documentos = documentosDe.get(contrato.id) ?? []
    const encerramentos = encerramentosDe.get(contrato.id) ?? []
    const leitura = situacaoDoContrato(contrato, encerramentos, hoje)
    // cobradoPorOutros is true when last month was not billed here, or when there is a quem who
    // does not reach the contract in that month. With invoices unread, faturas is null but
    // vencidoCentavos is 0, so read the two together.
    const fatos: FatosDoContrato = {
      contrato,
      leitura,
      hoje,
      equipeLida,
      cobradoPorOutros: !cobradosAqui.has(contrato) || (!!quem && !alcancaOContrato(quem, contrato, mesPassado)),
      reajuste: leitura.situacao === 'encerrado' ? undefined : sugestaoDe.get(contrato.id)?.[0],
      efetivo: contar(contrato),
      faturas: dados.faturas && faturas,
      temViaAssinada: dados.documentos && documentos.some(({ tipo, arquivado }) => tipo === 'contrato' && !arquivado),
      vencidoCentavos: faturas.reduce(
        (soma, uma) => soma + (faturaVencida(uma, hoje) ? saldoEmAbertoDaFatura(uma, hoje) : 0),
        0,
      ),
    }
    const pendencias = pendenciasDoContrato(fatos)
    return {
      ...fatos,
      encerramentos,
      documentos,
      pendencias,
      vencimentos: proximosVencimentos(fatos),
      saude: saudeDe(fatos, pendencias),
    }
  })
}

/**
 * The groups overlap: one contract can be critical, about to end and overdue at once, so their
 * counts do not add up to the total. satisfies keeps the exact keys, from which FiltroDosContratos
 * is made.
 */
export const FILTROS_DOS_CONTRATOS = {
  vivos: ({ leitura }) => leitura.situacao !== 'encerrado',
  critica: ({ saude }) => saude === 'critica',
  vencem: lido => lido.leitura.situacao === 'vencido' || terminaEmBreve(lido, lido.hoje),
  reajuste: ({ reajuste }) => !!reajuste,
  vencidas: ({ vencidoCentavos }) => vencidoCentavos > 0,
} satisfies Record<string, (lido: LeituraDoContrato) => boolean>

export type FiltroDosContratos = keyof typeof FILTROS_DOS_CONTRATOS

export function resumoDosContratos(lidos: readonly LeituraDoContrato[]) {
  const os = (filtro: FiltroDosContratos) => lidos.filter(FILTROS_DOS_CONTRATOS[filtro])
  // Suspended contracts count among the living but bring in no monthly value. The overdue total
  // further down sums every reading instead, closed ones included, because their debt remains.
  const cobrados = os('vivos').filter(({ leitura }) => leitura.situacao !== 'suspenso')
  return {
    vivos: os('vivos').length,
    critica: os('critica').length,
    vencem: os('vencem').length,
    reajuste: os('reajuste').length,
    vencidas: os('vencidas').length,
    mensalCentavos: cobrados.reduce((soma, { contrato }) => soma + inteiroPositivo(contrato.valorMensalCentavos), 0),
    vencidoCentavos: lidos.reduce((soma, { vencidoCentavos }) => soma + vencidoCentavos, 0),
  }
}
