/*
 * Plans the automatic invoices of one month without writing anything.
 * `planejarFaturamentoRecorrente` indexes the month's records, takes each contract as it stands in
 * that month, and either finds a reason to skip it or builds its invoice. An invoice meant to go
 * out directly then passes through the audit, which may hold it back as 'Prevista'. A skip reason
 * travels as a plain string and an invoice as an object, and that difference is what steers the
 * main loop.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia, Mes } from '@/data/calendario/dias'
import type { CalendarioDeDiasUteis } from '@/data/calendario/diasUteis'
import { mesBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada } from '@/data/empresa/faturas'
import { soDigitos } from '@/data/texto/basico'
import { auditarFatura, marcaDaAuditoria } from '../emitir/auditoriaDoFaturamento'
import { canceladaDoMes, digitadoParaOMes } from '../fatura/digitadoParaOMes'
import type { ConfigDaAuditoria } from '../fechamento/controle'
import type { Medicao } from '../medir/tipos'
import { mudancaDaRetencao } from '../retencoes/mudancaDaRetencao'
import { regraDoContrato } from '../retencoes/regra'
import type { Contrato, Fatura } from '../tipos'
import { diasDaCompetencia } from './calendarioDeFaturamento'
import { contratoNoMes } from './contratoNoMes'
import { type ComoSePreve, retencoesDaPrevista } from './retencoesDaPrevista'
import { diaDeCalendarioOuVazio, valorDoMesDoContrato } from './valorDoMes'
import { vencimentoDoContrato } from './vencimentoDoContrato'

/**
 * The keys define `MotivoDePulo`, so a new reason needs its text here before any function can
 * return it.
 */
const MOTIVOS_DE_PULO = {
  'fora-da-vigencia': 'fora da vigência neste mês',
  'vigencia-ilegivel': 'a data de início da vigência está vazia ou ilegível — o motor não sabe desde quando cobrar',
  'contrato-inativo': 'contrato suspenso ou encerrado',
  'ja-existe': 'já tem fatura nesta competência',
  'cancelada-antes':
    'a fatura automática deste mês foi cancelada por alguém — a rotina não a recria; se for para faturar, emita pelo "A faturar"',
  'sem-cliente': 'o contrato não diz quem é o cliente',
  'e-por-medicao': 'este mês é faturado pela MEDIÇÃO (turnos cobertos), não pelo valor cheio',
  'sem-valor': 'sem valor mensal no cadastro',
  desligado: 'faturamento automático desligado neste contrato',
  'retencao-sem-data':
    'a retenção depende da data do pagamento e o vencimento deste mês saiu ilegível — fature pelo "A faturar" e confira a data',
} as const

export type MotivoDePulo = keyof typeof MOTIVOS_DE_PULO

type DoContratoNoMes = { contratoId?: string; competencia?: Mes }
type ClienteComCalendario = { id: string; calendarioFaturamento?: unknown }

export interface EntradaDoFaturamentoRecorrente {
  /** Cada um já passado por `contratoAteOEncerramento`. */
  contratos: readonly Contrato[]
  /**
   * Cancelled invoices must be in this list too: their ids are how the plan knows not to recreate
   * an automatic invoice that someone cancelled.
   */
  faturas: readonly (DoContratoNoMes & Pick<Fatura, 'id' | 'status' | 'adicional'>)[]
  medicoes: readonly DoContratoNoMes[]
  competencia: Mes
  /** Faz as vezes do dia da emissão, que decide a lei do INSS. */
  hoje: Dia
  clientes?: readonly ClienteComCalendario[]
  reter?: ComoSePreve['reter']
  calendarioUtil?: CalendarioDeDiasUteis | null
  /** Sem ela, o contrato que emite direto não passa pela triagem. */
  auditoria?: ConfigDaAuditoria
  /** Também as canceladas: o que nelas se digitou para o mês fica na que sai no lugar delas. */
  historico?: readonly Fatura[]
  medicoesDoHistorico?: readonly Medicao[]
}

export interface PlanoDoFaturamentoRecorrente {
  criar: Fatura[]
  pulados: { contratoId: string; motivo: MotivoDePulo; texto: string }[]
  totalCentavos: number
}

const MAIOR_SUFIXO = 999
const PRIMEIRA_PELA_REGRA_NOVA = 'primeira fatura pela regra de retenção de 13/10/2026 — confira antes de emitir'

/**
 * Depends on nothing but the contract and the month, so a second run arrives at the same id:
 * contract `c1` in '2025-03' gives 'ct_c1_202503'.
 */
export const idDaFaturaAutomatica = (contratoId: string, competencia: Mes): string =>
  `ct_${contratoId}_${soDigitos(competencia)}`

/**
 * Tries the plain id, then suffixes from 2 to 999: if 'ct_c1_202503' is taken, the next candidate
 * is 'ct_c1_202503_2'. Beyond that the suffix is the number of existing ids plus one.
 */
export function idLivreDaFaturaAutomatica(contratoId: string, competencia: Mes, existentes: Iterable<string>): string {
  const id = idDaFaturaAutomatica(contratoId, competencia)
  const usados = new Set(existentes)
  if (!usados.has(id)) return id
  for (let n = 2; n <= MAIOR_SUFIXO; n++) if (!usados.has(`${id}_${n}`)) return `${id}_${n}`
  return `${id}_${usados.size + 1}`
}

function lerOMes(entrada: EntradaDoFaturamentoRecorrente) {
  // Compares the first seven characters, so a record dated '2025-03-01' belongs to '2025-03'. A
  // record with no month matches none.
  const contratosDe = (registros: readonly DoContratoNoMes[]) =>
    new Set(registros.filter(um => String(um.competencia).slice(0, 7) === entrada.competencia).map(um => um.contratoId))
  // `faturados` leaves out cancelled and additional invoices, so neither counts as the month's
  // regular one, while `ids` keeps every id. `motivoParaPular` relies on that difference.
  return {
    ...entrada,
    medidos: contratosDe(entrada.medicoes),
    faturados: contratosDe(entrada.faturas.filter(fatura => !faturaCancelada(fatura) && !fatura.adicional)),
    ids: new Set(entrada.faturas.map(fatura => fatura.id)),
    historicoDe: agruparPor(entrada.historico ?? [], ({ contratoId }) => contratoId),
    clientePorId: new Map(entrada.clientes?.map(cliente => [cliente.id, cliente])),
  }
}

type MesLido = ReturnType<typeof lerOMes>

/**
 * The first matching reason wins, so a suspended contract that is also out of its term is reported
 * as 'contrato-inativo'. Returns `null` when the contract should be billed.
 */
function motivoParaPular(contrato: Contrato, { competencia, medidos, faturados, ids }: MesLido): MotivoDePulo | null {
  const dias = diasDaCompetencia(competencia)
  const inicio = diaDeCalendarioOuVazio(contrato.vigenciaInicio)
  const fim = diaDeCalendarioOuVazio(contrato.vigenciaFim)
  if (contrato.status !== 'Ativo') return 'contrato-inativo'
  if (contrato.faturamento?.automatico === false) return 'desligado'
  if (dias <= 0) return 'fora-da-vigencia'
  if (!inicio) return 'vigencia-ilegivel'
  // Dates are compared as text, which works because year, month and day have fixed widths. For
  // '2025-03', a start on the 31st still gets in and an end on 2025-02-28 doesn't. An empty end
  // means no limit.
  if (inicio > `${competencia}-${dias}` || (fim && fim < `${competencia}-01`)) return 'fora-da-vigencia'
  if (medidos.has(contrato.id)) return 'e-por-medicao'
  if (faturados.has(contrato.id)) return 'ja-existe'
  // Must come after the `faturados` test: a live automatic invoice has this same id and would
  // otherwise be reported as cancelled.
  if (ids.has(idDaFaturaAutomatica(contrato.id, competencia))) return 'cancelada-antes'
  return contrato.clienteId?.trim() ? null : 'sem-cliente'
}

function comAAuditoria(fatura: Fatura, contrato: Contrato, mes: MesLido, baseLegal?: BaseParaCalculo): Fatura {
  const { auditoria: config, competencia, medicoesDoHistorico: medicoes = [] } = mes
  // An invoice that will wait as 'Prevista' needs no audit, since a person still has to issue it.
  if (fatura.status !== 'Emitida') return fatura
  const { valorCentavos: brutoCentavos, retencoes = null, dataVencimento: vencimento } = fatura
  const nova = {
    contratoId: contrato.id,
    competencia,
    brutoCentavos,
    retencoes,
    dias: fatura.proRata?.dias,
    ...(vencimento && { dataVencimento: vencimento }),
  }
  const faturas = mes.historicoDe.get(contrato.id) ?? []
  // Without a configuration there are no findings, so the invoice comes out of this function
  // unchanged.
  const resultado = config
    ? auditarFatura(nova, { contratos: [contrato], faturas, medicoes, config })
    : { emTriagem: false, achados: [] }
  const regra = regraDoContrato(contrato)
  // True when the contract has a retention rule, the audit noticed a change in retention, and
  // `mudancaDaRetencao` attributes a change to the rule for this amount and these dates.
  const estreiaARegra =
    regra &&
    resultado.achados.some(({ tipo }) => tipo === 'retencao-mudou') &&
    mudancaDaRetencao(brutoCentavos, regra, { emissao: mes.hoje, vencimento }, baseLegal)
  const achados = resultado.achados.map(({ texto }) => texto)
  // This case goes to triage whatever the configuration would decide, and the extra finding tells
  // whoever checks it why.
  const auditoria = estreiaARegra
    ? { emTriagem: true, alertaAutomatico: false, achados: [...achados, PRIMEIRA_PELA_REGRA_NOVA] }
    : config
      ? marcaDaAuditoria(resultado, config)
      : null
  // Triage turns the invoice back into 'Prevista'; otherwise it stays 'Emitida' and carries the
  // audit mark.
  return auditoria ? { ...fatura, auditoria, status: auditoria.emTriagem ? 'Prevista' : 'Emitida' } : fatura
}

/**
 * Expects a contract that `motivoParaPular` has let through. It can still return a reason, because
 * a missing value or a blocked retention shows up just when the amounts are worked out.
 */
function faturaDoMes(contrato: Contrato, mes: MesLido, baseLegal?: BaseParaCalculo): Fatura | MotivoDePulo {
  const { competencia, hoje } = mes
  const { valorCentavos, proRata, reajusteAplicado } = valorDoMesDoContrato(contrato, competencia)
  if (valorCentavos <= 0) return 'sem-valor'
  const contexto = { cliente: mes.clientePorId.get(contrato.clienteId), calendarioUtil: mes.calendarioUtil }
  // The due date is worked out before the retentions because they may depend on the payment date.
  const { dataVencimento, vencimentoPor } = vencimentoDoContrato(contrato, competencia, contexto)
  // Recovers what someone had typed into a cancelled invoice of the same month, so that it isn't
  // lost in the replacement.
  const digitado = digitadoParaOMes(canceladaDoMes(mes.historicoDe.get(contrato.id) ?? [], contrato.id, competencia))
  const { gravadas, bloqueio } = retencoesDaPrevista(
    { ...digitado, valorCentavos, competencia, dataVencimento },
    { contrato, em: hoje, reter: mes.reter },
    baseLegal,
  )
  if (bloqueio) return 'retencao-sem-data'
  // The typed data is spread first so that the computed id, amount, due date and status prevail
  // over it. Optional parts are left out when empty instead of being written as undefined.
  return {
    ...digitado,
    id: idDaFaturaAutomatica(contrato.id, competencia),
    contratoId: contrato.id,
    clienteId: contrato.clienteId,
    ...(contrato.empresaId && { empresaId: contrato.empresaId }),
    competencia,
    dataVencimento,
    valorCentavos,
    descricao: `Prestação de serviços — ${mesBr(competencia)}`,
    status: contrato.faturamento?.emitirDireto === true ? 'Emitida' : 'Prevista',
    ...(proRata && { proRata }),
    ...(gravadas && { retencoes: gravadas }),
    ...(reajusteAplicado && { reajusteAplicado }),
    ...(vencimentoPor && { vencimentoPor }),
    origem: 'recorrencia',
  }
}

/** Uma fatura para cada contrato que deve ter a sua no mês, e o motivo de cada um que fica de fora. */
export function planejarFaturamentoRecorrente(
  entrada: EntradaDoFaturamentoRecorrente,
  baseLegal?: BaseParaCalculo,
): PlanoDoFaturamentoRecorrente {
  const mes = lerOMes(entrada)
  const plano: PlanoDoFaturamentoRecorrente = { criar: [], pulados: [], totalCentavos: 0 }
  for (const gravado of entrada.contratos) {
    // From here on the month's version of the contract is used, both for the skip test and for the
    // amount.
    const contrato = contratoNoMes(gravado, entrada.competencia)
    // The invoice is calculated just when there is no reason to skip.
    const resultado = motivoParaPular(contrato, mes) ?? faturaDoMes(contrato, mes, baseLegal)
    if (typeof resultado === 'string') {
      plano.pulados.push({ contratoId: contrato.id, motivo: resultado, texto: MOTIVOS_DE_PULO[resultado] })
      continue
    }
    plano.criar.push(comAAuditoria(resultado, contrato, mes, baseLegal))
    // The audit changes status, not amount, so the total also includes invoices held for triage.
    // Skipped contracts add nothing.
    plano.totalCentavos += resultado.valorCentavos
  }
  return plano
}
