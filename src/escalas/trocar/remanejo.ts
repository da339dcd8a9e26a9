/*
 * Validates a pedido to move a person to another posto for a period, sorts the period's days into
 * those that move and those that do not, and builds the record and the turnos that follow.
 * validarRemanejo checks the fields, then the period, then the overlap with other remanejos, and
 * only then goes day by day. The days it finds go into registroDoRemanejo, and the record's days
 * into turnosNoDestino. errosDoRemanejo reuses the field and period checks to give errors by form
 * field. The functions return values and save nothing.
 */
import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { horasDoTurno, idDoTurno } from '../agenda/turno'
import { remanejoTiraDe, type TurnoConferido } from '../conferir/periodosDeTrabalho'
import { diasAjustadosValidos, horarioValido, semServicoNoDia } from '../jornada/escala'
import { periodoNaData } from '../jornada/escalaZerada'
import { folgaNaData } from '../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Autoria, Lotacao, Remanejo, Turno } from '../tipos'
import type { Expedientes } from '../valendo/expedientes'
import { comOsFeriados } from '../valendo/lotacoesValendo'
import { motivoCurto } from './rotulos'

/**
 * Counts both ends of the period: from the 1st to the 31st is 31 days and passes, one day more is
 * refused.
 */
export const TETO_DO_REMANEJO_DIAS = 31

export interface PedidoDeRemanejo {
  /** A lotação de origem. */
  escala: Lotacao
  paraPostoId: string
  paraPostoNome: string | null
  destinoAtivo: boolean
  deISO: Dia
  ateISO: Dia
  horario: string
  funcao: string
  motivo: string
  motivoTexto: string
  hojeISO: Dia
  ehFreelancer: boolean
  foraDoQuadro: boolean
  /** Os outros remanejos da pessoa. */
  outros: readonly Pick<Remanejo, 'estado' | 'deISO' | 'ateISO' | 'paraPostoNome'>[]
  turnosDaPessoa: readonly TurnoConferido[]
  /**
   * Days on which the person is away; separarOsDias leaves them out with a reason instead of
   * refusing the whole pedido.
   */
  ausentes: ReadonlySet<Dia>
  expedientes: Expedientes
}

/**
 * `impede` decides: the pedido can go ahead only when it is empty. `dias` may be filled even when
 * something impedes, so its length alone is no sign of approval.
 */
export interface ValidacaoDoRemanejo {
  impede: string[]
  dias: Dia[]
  /**
   * Days left out that deserve an explanation. Ordinary folgas, days of escala zerada and days
   * without service are in neither `dias` nor `fora`.
   */
  fora: { data: Dia; porque: string }[]
  voltaEm: Dia | null
  /** Os dias de `dias` com plantão já publicado na origem. */
  origemPublicadas: Dia[]
}

type CampoDoRemanejo = 'pessoa' | 'paraPostoId' | 'motivo' | 'motivoTexto' | 'horario' | 'funcao' | 'deISO' | 'ateISO'

interface RecusaDoCampo {
  campo: CampoDoRemanejo
  texto: string
}

function recusasDosCampos(pedido: PedidoDeRemanejo): RecusaDoCampo[] {
  const { escala, paraPostoId, motivo } = pedido
  // Each entry pairs a field with its text, or with false when the rule holds. One field may have
  // several entries, and their order is the order of the messages.
  const recusas: [CampoDoRemanejo, string | false][] = [
    [
      'pessoa',
      pedido.ehFreelancer &&
        'Freelancer não tem lotação para remanejar — escale-o pela cobertura da noite ou do período.',
    ],
    [
      'pessoa',
      pedido.foraDoQuadro &&
        `${escala.funcionarioNome || 'A pessoa'} não está no quadro ativo (desligamento ou fora da escala).`,
    ],
    ['pessoa', !lotacaoEmVigor(escala) && 'A lotação de origem está inativa — remanejo parte de uma lotação que vale.'],
    ['paraPostoId', !paraPostoId && 'Escolha o posto de destino.'],
    [
      'paraPostoId',
      paraPostoId === escala.postoId &&
        'O destino é o mesmo posto da lotação — para mudar o horário ali, use a troca ou a cobertura.',
    ],
    [
      'paraPostoId',
      !!paraPostoId && !pedido.destinoAtivo && `O posto ${pedido.paraPostoNome || 'de destino'} está desativado.`,
    ],
    ['motivo', !motivo && 'Escolha o motivo do remanejo — fica no registro.'],
    ['motivoTexto', motivo === 'outro' && motivoCurto(pedido.motivoTexto) && 'Em "Outro motivo", escreva qual é.'],
    [
      'horario',
      !Object.values(horasDoTurno(pedido.horario)).every(horarioValido) && 'Informe o horário (entrada e saída).',
    ],
    ['funcao', !pedido.funcao.trim() && 'Escolha a função no posto de destino.'],
  ]
  // A false or empty text yields no recusa, so only the broken rules are left.
  return recusas.flatMap(([campo, texto]) => (texto ? [{ campo, texto }] : []))
}

/**
 * Returns the first problem found, because each test relies on the one before: the order of the
 * dates means nothing until both are valid, and the length means nothing until the end is not
 * before the start.
 */
function recusaDoPeriodo({ deISO, ateISO, hojeISO }: PedidoDeRemanejo): RecusaDoCampo | null {
  const distancia = diasEntre(deISO, ateISO)
  // With a start filled in, the end is the field blamed; otherwise the start is.
  if (distancia === null)
    return { campo: deISO ? 'ateISO' : 'deISO', texto: 'Informe as datas de início e fim do remanejo.' }
  if (distancia < 0)
    return { campo: 'ateISO', texto: `O fim (${diaEMes(ateISO)}) é antes do início (${diaEMes(deISO)}).` }
  // ISO dates sort as text in calendar order, so plain comparison is enough here and in the rest
  // of the file. Starting today is accepted.
  if (deISO < hojeISO)
    return {
      campo: 'deISO',
      texto: `O remanejo começa hoje ou depois (${diaEMes(hojeISO)}) — o que já passou é o ponto que diz.`,
    }
  // distancia is the gap between the dates, one less than the number of days: a gap of 30 is 31
  // days and passes, a gap of 31 is 32 days and does not.
  return distancia >= TETO_DO_REMANEJO_DIAS
    ? {
        campo: 'ateISO',
        texto: `São ${distancia + 1} dias — o teto do remanejo é ${TETO_DO_REMANEJO_DIAS}. Mais que isso é transferência de lotação: mude o posto na lotação.`,
      }
    : null
}

export const errosDoRemanejo = (pedido: PedidoDeRemanejo) =>
  porCampo([...recusasDosCampos(pedido), ...[recusaDoPeriodo(pedido)].filter(recusa => recusa !== null)])

/**
 * Two periods clash when each starts no later than the other ends, both ends included: one from
 * the 5th to the 10th clashes with one from the 10th to the 15th. Remanejos no longer valendo do
 * not count.
 */
const recusasDosOutros = ({ outros, deISO, ateISO }: PedidoDeRemanejo): string[] =>
  outros
    .filter(outro => outro.estado === 'valendo' && outro.deISO <= ateISO && outro.ateISO >= deISO)
    .map(
      outro =>
        `Já há um remanejo de ${diaEMes(outro.deISO)} a ${diaEMes(outro.ateISO)}${outro.paraPostoNome ? ` para ${outro.paraPostoNome}` : ''} — encerre ou desfaça aquele antes.`,
    )

/** Os dias de que a agenda já disse que a pessoa não vem. */
export const diasComFalta = (turnos: readonly TurnoConferido[]): Set<Dia> =>
  new Set(turnos.flatMap(({ estado, faltaId, data }) => (estado === 'recusado' && faltaId ? data : [])))

/**
 * Needs a valid period, since it walks from deISO to ateISO one day at a time; validarRemanejo
 * makes sure of that first.
 */
function separarOsDias(pedido: PedidoDeRemanejo) {
  const { paraPostoId, deISO, ateISO, turnosDaPessoa, ausentes, expedientes } = pedido
  const escala = comOsFeriados(pedido.escala, { de: deISO, ate: ateISO }, expedientes)
  // Days with a turno at the origin that the remanejo would take away. They do not block the day.
  const naOrigem = new Set<Dia>()
  // Days already taken by another turno, with the reason. If two turnos take the same day, the
  // text of the last one stays.
  const tomados = new Map<Dia, string>()
  const noDestino = { horario: pedido.horario, remanejadaDe: escala.postoId }
  // Refused turnos hold no day here, but diasComFalta reads them below, because a refusal with a
  // faltaId is an absence.
  for (const turno of turnosDaPessoa.filter(({ estado }) => estado !== 'recusado')) {
    const { data, postoId, remanejoId, origem, horario = '' } = turno
    // A turno at the origin that came from a remanejo is not the person's usual one, so it falls
    // to the next test. There an extra turno, one at the destination, or one that remanejoTiraDe
    // matches against the new hours takes the day.
    if (postoId === escala.postoId && !remanejoId) naOrigem.add(data)
    else if (origem === 'avulso' || postoId === paraPostoId || remanejoTiraDe({ ...noDestino, data }, postoId, horario))
      tomados.set(data, `já escalado ${postoId === paraPostoId ? 'no posto de destino' : 'em outro posto'} nesse dia`)
  }
  // Trabalhasse ela onde fosse, a falta continuaria a descontar o dia.
  const comFalta = diasComFalta(turnosDaPessoa)
  const ajustados = new Set(diasAjustadosValidos(escala.diasAjustados).map(({ data }) => data))
  const dias: Dia[] = []
  const fora: ValidacaoDoRemanejo['fora'] = []
  for (let data = deISO; data <= ateISO; data = somarDias(data, 1)) {
    // The person would not work these days anyway, so they are passed over without a reason.
    if (periodoNaData(escala.escalaZerada, data) || semServicoNoDia(escala, data)) continue
    const folga = folgaNaData(escala, data)
    const tomado = tomados.get(data)
    // The first reason that fits wins. Swapped days come before the folga test because a folga got
    // by troca must be explained, while an ordinary one is passed over in silence.
    if (ajustados.has(data))
      fora.push({ data, porque: folga ? 'folga trocada com colega' : 'dia trocado com colega — a troca vale' })
    else if (folga) continue
    else if (ausentes.has(data)) fora.push({ data, porque: 'férias, atestado ou suspensão' })
    else if (comFalta.has(data)) fora.push({ data, porque: 'falta lançada nesse dia' })
    else if (tomado) fora.push({ data, porque: tomado })
    else if (!expedientes.noDia(paraPostoId, data).aberto)
      fora.push({ data, porque: 'o posto de destino fecha nesse dia' })
    else dias.push(data)
  }
  return { dias, fora, origemPublicadas: dias.filter(dia => naOrigem.has(dia)) }
}

export function validarRemanejo(pedido: PedidoDeRemanejo): ValidacaoDoRemanejo {
  const impede = recusasDosCampos(pedido).map(({ texto }) => texto)
  const doPeriodo = recusaDoPeriodo(pedido)
  // Stops here because the overlap and day-by-day steps both depend on valid dates.
  if (doPeriodo)
    return { impede: [...impede, doPeriodo.texto], dias: [], fora: [], voltaEm: null, origemPublicadas: [] }
  impede.push(...recusasDosOutros(pedido))
  const separados = separarOsDias(pedido)
  // Said only when nothing else impedes, so that it does not pile up on a more useful message.
  if (!impede.length && !separados.dias.length)
    impede.push('Não há dia de trabalho neste período (folgas, ausências ou dias já escalados) — nada a remanejar.')
  return { impede, ...separados, voltaEm: diaDaVolta(pedido) }
}

/**
 * The day after the last day of the remanejo: one that ends on the 10th has its volta on the 11th.
 */
export const diaDaVolta = ({ ateISO }: Pick<Remanejo, 'ateISO'>): Dia => somarDias(ateISO, 1)

export const quantosPlantoes = (dias: readonly Dia[]): string => pluralizar(dias.length, 'plantão', 'plantões')

export function avisoDePlantoesPublicados(
  origemPublicadas: readonly Dia[],
  podeExcluir: boolean,
  nomeDaOrigem: string | null | undefined,
): string | null {
  // No warning when no published plantão would be lost, or when the person launching it may delete
  // them.
  if (!origemPublicadas.length || podeExcluir) return null
  const quantos = pluralizar(origemPublicadas.length, 'plantão já publicado', 'plantões já publicados')
  return `Há ${quantos} em ${nomeDaOrigem || 'o posto de origem'} nesses dias (${origemPublicadas.map(diaEMes).join(', ')}). Remanejar tira esses plantões da escala, e tirar plantão publicado é do Admin ou do Operacional (com a ação Excluir): peça a um deles para lançar este remanejo, ou comece o período depois do último plantão publicado.`
}

type DoRegistro = 'escala' | 'paraPostoId' | 'paraPostoNome' | 'deISO' | 'ateISO' | 'horario' | 'funcao' | 'motivo'

/**
 * Copies the pedido without checking it, so it must come after a validarRemanejo with nothing in
 * `impede`. `dias` is stored as validated, with the left-out days already gone. The free text is
 * kept only for 'outro'; for other motives it becomes null even if something was typed.
 */
export const registroDoRemanejo = (
  { escala, ...pedido }: Pick<PedidoDeRemanejo, DoRegistro | 'motivoTexto'>,
  { dias }: Pick<ValidacaoDoRemanejo, 'dias'>,
  autor: Autoria,
  nomeDaOrigem: string | null | undefined,
): Omit<Remanejo, 'id'> => ({
  funcionarioId: escala.funcionarioId,
  funcionarioNome: escala.funcionarioNome || null,
  escalaId: escala.id,
  dePostoId: escala.postoId,
  dePostoNome: nomeDaOrigem || null,
  paraPostoId: pedido.paraPostoId,
  paraPostoNome: pedido.paraPostoNome || null,
  deISO: pedido.deISO,
  ateISO: pedido.ateISO,
  dias,
  horario: pedido.horario,
  funcao: pedido.funcao.trim(),
  motivo: pedido.motivo,
  motivoTexto: pedido.motivo === 'outro' ? pedido.motivoTexto.trim() : null,
  estado: 'valendo',
  lancadoPor: autor,
  criadoEm: autor.em,
})

/**
 * One published turno for each stored day, not for each day between deISO and ateISO. Being
 * 'avulso' and carrying a remanejoId, these turnos make separarOsDias treat their days as taken if
 * another pedido is checked against them. Only 'reforco' adds `cobre`; for other motives the
 * spread of false adds nothing.
 */
export const turnosNoDestino = (remanejo: Remanejo): Turno[] =>
  remanejo.dias.map(data => ({
    id: idDoTurno(remanejo.paraPostoId, data, remanejo.funcionarioId),
    postoId: remanejo.paraPostoId,
    data,
    funcionarioId: remanejo.funcionarioId,
    funcionarioNome: remanejo.funcionarioNome ?? '',
    funcao: remanejo.funcao,
    horario: remanejo.horario,
    origem: 'avulso',
    vinculo: 'clt',
    estado: 'publicado',
    publicadoEm: remanejo.lancadoPor.em,
    publicadoPor: remanejo.lancadoPor.nome,
    remanejoId: remanejo.id,
    remanejadaDe: remanejo.dePostoId,
    ...(remanejo.motivo === 'reforco' && { cobre: { motivo: 'vaga', reforco: true } }),
  }))

/**
 * Returns the first reason not to end it early, or null when it can end. The volta may be today
 * and may be ateISO itself, but not later: with ateISO on the 10th, a volta on the 10th gives back
 * that day, while the 11th is already the automatic return.
 */
export function motivoParaNaoEncerrarRemanejo(
  { estado, ateISO }: Pick<Remanejo, 'estado' | 'ateISO'>,
  volta: Dia,
  hojeISO: Dia,
  motivo: string,
): string | null {
  if (estado !== 'valendo') return 'Este remanejo já foi encerrado ou desfeito.'
  // Comes before the comparisons below, which only make sense between ISO dates.
  if (!ehDiaIso(volta)) return 'Escolha o dia da volta.'
  if (volta < hojeISO) return `A volta é hoje ou depois (${diaEMes(hojeISO)}) — o que já passou é o ponto que diz.`
  if (volta > ateISO) return `O remanejo já termina em ${diaEMes(ateISO)} — a volta é automática.`
  return motivoCurto(motivo) ? 'Escreva o motivo — fica no registro.' : null
}
