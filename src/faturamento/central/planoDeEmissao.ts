/*
 * Works out what issuing would do with each line to bill, without issuing anything. planejador
 * indexes the context once and returns a function that handles one line. That function looks first
 * for an impediment, then audits the line or compares it with the previous month, then picks the
 * action, and finally holds the line back if it needs a release it does not have. planoDeEmissao
 * applies it to the lines and adds up those that go out and those that stay.
 */
import { competenciaFechada } from '@/data/calendario/competenciaFechada'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { quantidadeEmTexto } from '@/data/texto/quantidade'
import type { EncerramentoDeContrato } from '../contratos/contratoSituacao'
import { criarAuditor } from '../emitir/auditoriaDoFaturamento'
import { naoSaiPorque } from '../emitir/conferirASaida'
import { SEM_O_TERMO } from '../emitir/linhaAFaturar'
import type { ItemAFaturar } from '../emitir/tipos'
import { somaDoCampo } from '../emitir/totais'
import { brutoDaFatura } from '../fatura/dinheiroDaFatura'
import type { ConfigDaAuditoria } from '../fechamento/controle'
import { faturasVivasDoContratoNoMes } from '../fechamento/travaFaturamento'
import type { Medicao } from '../medir/tipos'
import { regraDoContrato } from '../retencoes/regra'
import type { AchadoDaAuditoria, Contrato, Fatura } from '../tipos'

export interface LinhaDoPlano {
  item: ItemAFaturar
  acao: 'so-nos-eventos' | 'bloqueado' | 'faturar-medicao' | 'emitir-prevista' | 'criar-e-emitir'
  /**
   * Decides which side of the totals the line falls on: the amounts to issue or those that stay.
   */
  emitivel: boolean
  alertas: string[]
  oQueFaz: string
  /**
   * Stays true after a release; liberada is what tells the two states apart.
   */
  emTriagem: boolean
  /**
   * Filled only while the line is in triage. Otherwise the texts of the findings go to alertas.
   */
  achados: AchadoDaAuditoria[]
  liberada: boolean
}

export interface ContextoDoPlano {
  contratos: readonly Contrato[]
  encerramentos: readonly EncerramentoDeContrato[]
  medicoes: readonly Medicao[]
  faturas: readonly Fatura[]
  /**
   * Without it there is no triage, and the plain comparison with the previous month takes its
   * place.
   */
  auditoria?: ConfigDaAuditoria | null
  fechadoAte?: Mes | null
  /**
   * Needs only has, so a Set of line keys will do.
   */
  liberadas?: { has: (chave: string) => boolean }
}

type Passo = Pick<LinhaDoPlano, 'acao' | 'emitivel' | 'oQueFaz'>

const VARIACAO_QUE_AVISA_PCT = 10
const SEM_RETENCAO =
  'o contrato não tem retenção configurada: a nota sai sem reter impostos — confira se o cliente retém'
/**
 * Also works as a marker: planoDeEmissao counts the lines in triage by comparing oQueFaz with this
 * text and the next, so no other step may produce the same wording.
 */
const EM_TRIAGEM =
  'EM TRIAGEM: a auditoria achou diferença em relação à última fatura — confira e libere com a justificativa.'
const PRIMEIRA_EM_TRIAGEM = 'EM TRIAGEM: é a primeira fatura do contrato — confira e libere com a justificativa.'

const sai = (acao: Passo['acao'], oQueFaz: string): Passo => ({ acao, emitivel: true, oQueFaz })
const fica = (acao: Passo['acao'], oQueFaz: string): Passo => ({ acao, emitivel: false, oQueFaz })

/**
 * The order decides the reason shown. Events come first, so an event that is also blocked is still
 * counted among the events. Null means the line may proceed.
 */
function impedimento(item: ItemAFaturar, fechadoAte: Mes): Passo | null {
  if (item.origem === 'evento')
    return fica(
      'so-nos-eventos',
      'Evento: fatura-se no Financeiro dos Eventos (carteira e numeração próprias das casas).',
    )
  if (item.situacao === 'bloqueado') return fica('bloqueado', naoSaiPorque(item.motivos))
  if (!competenciaFechada(item.competencia, fechadoAte)) return null
  return fica(
    'bloqueado',
    `Não sai: a competência ${mesBr(item.competencia)} está FECHADA. Se é para cobrar, reabra o mês (Admin) ou fature como ajuste numa competência aberta.`,
  )
}

/**
 * Chooses by origin. A line that does not come from a measurement issues its forecast invoice if
 * there is one, and otherwise creates the invoice.
 */
function emissaoDe(item: ItemAFaturar, medicao: Medicao | undefined): Passo {
  if (item.origem !== 'medicao')
    return item.faturaPrevistaId
      ? sai('emitir-prevista', 'Emite a fatura prevista que já existe (ganha número na emissão).')
      : sai(
          'criar-e-emitir',
          'Cria a fatura do mês (mesma régua da rotina do dia 1º) e emite (ganha número na emissão).',
        )
  // Covers both a measurement without its frozen invoice and one not found in the context.
  if (!medicao?.faturaPronta)
    return fica(
      'bloqueado',
      'A medição foi fechada antes da fatura congelada existir — abra a medição e use "Gerar a fatura".',
    )
  const substitui = item.faturaPrevistaId ? ' e cancela a prevista do valor cheio' : ''
  return sai(
    'faturar-medicao',
    `Gera a fatura da medição, já EMITIDA (${formatarCentavos(item.brutoCentavos)})${substitui}.`,
  )
}

function variacaoDoMesAnterior(item: ItemAFaturar, doContrato: readonly Fatura[]): string[] {
  const mes = mesAnterior(item.competencia)
  const anterior = faturasVivasDoContratoNoMes(doContrato, item.contratoId ?? '', mes).find(faturaEmitidaOuPaga)
  const antes = anterior ? brutoDaFatura(anterior) : 0
  // Rounds to one decimal place: from 100,000 to 120,000 gives 200 / 10 = 20%. With no earlier
  // amount the result is 0, so no warning appears.
  const pct = antes > 0 ? Math.round(((item.brutoCentavos - antes) * 1000) / antes) / 10 : 0
  // Exactly 10% does not warn; it has to be exceeded, up or down.
  if (item.origem !== 'contrato' || Math.abs(pct) <= VARIACAO_QUE_AVISA_PCT) return []
  return [
    `valor ${pct > 0 ? 'maior' : 'menor'} que o de ${mesBr(mes)} em ${quantidadeEmTexto(Math.abs(pct))}% (${formatarCentavos(antes)} → ${formatarCentavos(item.brutoCentavos)})`,
  ]
}

/**
 * The maps are built here, outside the returned function, so they are not rebuilt for each line.
 */
function planejador({ auditoria, fechadoAte, liberadas, ...lido }: ContextoDoPlano) {
  const { contratos, medicoes, faturas } = lido
  const contratoPorId = mapaPorId(contratos)
  const medicaoPorId = mapaPorId(medicoes)
  const faturasDe = agruparPor(faturas, ({ contratoId }) => contratoId)
  const auditor = auditoria && criarAuditor({ ...lido, config: auditoria })
  return (item: ItemAFaturar): LinhaDoPlano => {
    // Neutral triage fields, used for a line with an impediment and also when there is no auditor.
    const semTriagem = { item, alertas: item.alertas, emTriagem: false, achados: [], liberada: false }
    const impedida = impedimento(item, fechadoAte ?? '')
    // Returns before the audit, so a line with an impediment never shows as being in triage.
    if (impedida) return { ...semTriagem, ...impedida }
    const { emTriagem, achados, informes } = auditor?.daLinha(item) ?? {
      ...semTriagem,
      informes: variacaoDoMesAnterior(item, faturasDe.get(item.contratoId) ?? []),
    }
    const contrato = contratoPorId.get(item.contratoId ?? '')
    // A release counts only for a line in triage; on another line the key has no effect.
    const liberada = emTriagem && !!liberadas?.has(item.chave)
    const emissao = emissaoDe(item, medicaoPorId.get(item.medicaoId ?? ''))
    // Triage holds back only what could otherwise go out. A measurement that is blocked keeps its
    // own reason even when the audit also flags it.
    return {
      item,
      ...(emissao.emitivel && emTriagem && !liberada
        ? fica(emissao.acao, achados.some(({ tipo }) => tipo === 'primeira-fatura') ? PRIMEIRA_EM_TRIAGEM : EM_TRIAGEM)
        : emissao),
      emTriagem,
      liberada,
      achados: emTriagem ? achados : [],
      alertas: [
        ...item.alertas,
        ...(emTriagem ? [] : achados.map(({ texto }) => texto)),
        ...(informes ?? []),
        ...(item.origem === 'contrato' && contrato && !regraDoContrato(contrato) ? [SEM_RETENCAO] : []),
      ],
    }
  }
}

/** Não emite nada: diz o que a emissão faria com cada linha. */
export function planoDeEmissao(itens: readonly ItemAFaturar[], contexto: ContextoDoPlano) {
  const linhas = itens.map(planejador(contexto))
  // Filters by the plan but returns the original items, which are what carry the amounts to sum.
  const onde = (vale: (linha: LinhaDoPlano) => boolean) => linhas.filter(vale).map(({ item }) => item)
  const saem = onde(linha => linha.emitivel)
  const ficam = onde(linha => !linha.emitivel)
  // Counts only the lines that triage is holding back. emTriagem below is wider, since it includes
  // released lines and those blocked for another reason.
  const triagem = onde(({ oQueFaz }) => [EM_TRIAGEM, PRIMEIRA_EM_TRIAGEM].includes(oQueFaz)).length
  const noites = onde(({ acao }) => acao === 'so-nos-eventos')
  // What is neither triage nor event counts as blocked: in the test, 5 − 0 − 2 = 3.
  const eventos = noites.length
  return {
    linhas,
    emitiveis: saem.length,
    brutoCentavos: somaDoCampo(saem, 'brutoCentavos'),
    retidoCentavos: somaDoCampo(saem, 'retidoCentavos'),
    liquidoCentavos: somaDoCampo(saem, 'liquidoCentavos'),
    comAlerta: onde(({ alertas }) => alertas.length > 0).length,
    emTriagem: onde(({ emTriagem }) => emTriagem).length,
    ficam: {
      total: ficam.length,
      brutoCentavos: somaDoCampo(ficam, 'brutoCentavos'),
      triagem,
      eventos,
      eventosSemTermo: noites.filter(({ motivos }) => motivos.includes(SEM_O_TERMO)).length,
      bloqueadas: ficam.length - triagem - eventos,
    },
  }
}

export type PlanoDeEmissao = ReturnType<typeof planoDeEmissao>
