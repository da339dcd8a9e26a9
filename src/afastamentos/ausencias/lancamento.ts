/*
 * Holds the rules of the absence form: it validates the fields, warns about faltas already
 * launched, unfolds the form into one record per day and finds the leave those days would join.
 * Nothing here writes data. Whether the form is by hours or is a licence that zeroes the schedule
 * is decided first, since that changes which checks apply and how many days it reaches.
 * diasDoLancamento checks nothing itself, so errors have to be settled before its records are
 * stored.
 */
import { codigoDeAfastamentoDoMotivo } from '@/cadastro/esocial/codigosDeAfastamento'
import { type Dia, diasEntre, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { type ErrosPorCampo, primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import {
  type Ausencia,
  ausenciasParciaisPorDia,
  ausenciasPorDia,
  datasDoPeriodo,
  MAXIMO_DE_DIAS_DA_AUSENCIA,
} from '@/escalas/jornada/ausenciasPorDia'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import {
  MOTIVO_DO_ACIDENTE,
  motivoDaAusencia,
  statusDoMotivo,
  tipoDeLicenca,
} from '@/escalas/jornada/motivosDeAusencia'
import type { MotivoDeZerar, PeriodoZerado } from '@/escalas/tipos'
import { type FatoDeAfastamento, fatosDeAfastamento } from '@/folha/salario/fatosDeAfastamento'
import { faltasDosDias } from '../diasQueFaltou'
import type { Ferias } from '../tipos'

/**
 * The Lancamento type is read off this object, so a field added here enters the type and the error
 * keys too. The casts keep the listed choices from widening to string.
 */
export const LANCAMENTO_EM_BRANCO = {
  motivo: '',
  tipoDeLicenca: '',
  de: '',
  ate: '',
  parcial: false,
  horaInicio: '',
  horaFim: '',
  emitidoEm: '',
  catEmitidaEm: '',
  mesmaDoenca: '' as '' | 'sim' | 'nao',
  acidenteTransito: '' as '' | '1' | '2' | '3',
  avisoPrevio: false,
  observacao: '',
}
export type Lancamento = typeof LANCAMENTO_EM_BRANCO
type CampoDoLancamento = keyof Lancamento

/** A licença que não vira ausência, e sim um período sem escala. */
export const motivoDeZerar = (form: Lancamento): MotivoDeZerar | undefined =>
  form.motivo === 'licenca' ? tipoDeLicenca(form.tipoDeLicenca)?.escalaZerada : undefined

/**
 * A licence that zeroes the schedule is never by hours, even with parcial still ticked.
 */
export const ehDeHoras = (form: Lancamento): boolean =>
  !motivoDeZerar(form) && (form.parcial || !!motivoDaAusencia(form.motivo).soDeHoras)

/**
 * By hours, ate is ignored even if filled in: from the 10th to the 12th becomes just the 10th. For
 * whole days, a blank ate means a single day.
 */
export const ultimoDiaDe = (form: Lancamento): Dia => (ehDeHoras(form) ? form.de : form.ate || form.de)

export const contaNos15Dias = (form: Lancamento): boolean =>
  !ehDeHoras(form) && !!codigoDeAfastamentoDoMotivo(form.motivo)

function errosNasHoras(form: Lancamento) {
  const inicio = minutosDoHorario(form.horaInicio)
  const fim = minutosDoHorario(form.horaFim)
  const faltam = 'Diga de que horas a que horas a pessoa ficou fora.'
  // Only equal times are refused. An end earlier than the start passes, so 22:00 to 02:00 is
  // accepted.
  return {
    horaInicio: inicio === null && faltam,
    horaFim: (fim === null && faltam) || (inicio === fim && 'A hora do fim tem de ser diferente da do início.'),
  }
}

function jaEstaLancado(form: Lancamento, outras: readonly Ausencia[]): boolean {
  const doMotivo = outras.filter(({ motivo }) => motivo === form.motivo)
  // By hours, a repeat needs the same day and the same two times; another stretch of that day is a
  // new absence.
  if (ehDeHoras(form))
    return (ausenciasParciaisPorDia(doMotivo).get(form.de) ?? []).some(
      ({ horaInicio, horaFim }) => horaInicio === form.horaInicio && horaFim === form.horaFim,
    )
  // For whole days, a repeat needs every day to be there already. With the 10th and 11th launched,
  // 10 to 11 is refused, but 10 to 12 passes.
  const lancados = ausenciasPorDia(doMotivo)
  return datasDoPeriodo(form.de, form.ate).every(dia => lancados.has(dia))
}

/**
 * O atestado que prolonga um acidente leva a CAT do primeiro, emitida antes dele. O de quem se acidentou no fim do turno começa no
 * dia seguinte.
 */
const catAntesDoAcidente = ({ motivo, de, catEmitidaEm }: Lancamento, outras: readonly Ausencia[]): boolean =>
  motivo === MOTIVO_DO_ACIDENTE &&
  !!catEmitidaEm &&
  catEmitidaEm < somarDias(de, -1) &&
  !outras.some(outra => outra.motivo === motivo && outra.data <= catEmitidaEm)

function erroNoUltimoDia(form: Lancamento): string | false {
  // An invalid first day has its own message in the de field, so nothing is said here.
  if (!ehDiaIso(form.de)) return false
  const depois = diasEntre(form.de, ultimoDiaDe(form))
  if (depois === null) return 'O último dia não existe no calendário.'
  if (depois < 0) return 'O último dia não pode ser antes do primeiro.'
  // depois is a difference, one less than the number of days: from the 1st to the 3rd it is 2, for
  // three days. That is why >= is right and a launch of exactly the maximum passes. Zeroed periods
  // have no such ceiling.
  return (
    !motivoDeZerar(form) &&
    depois >= MAXIMO_DE_DIAS_DA_AUSENCIA &&
    `São ${depois + 1} dias, e um lançamento vai até ${MAXIMO_DE_DIAS_DA_AUSENCIA}. Lance em partes; se for doença ou acidente, lance os dias da empresa e passe o resto ao INSS.`
  )
}

/**
 * Each field ends up with a message, or with false when it is fine.
 */
export function errosDoLancamento(form: Lancamento, outras: readonly Ausencia[]): ErrosPorCampo<CampoDoLancamento> {
  const campos = {
    motivo: !form.motivo && 'Escolha o motivo da ausência.',
    tipoDeLicenca: form.motivo === 'licenca' && !tipoDeLicenca(form.tipoDeLicenca) && 'Diga que tipo de licença é.',
    observacao:
      form.motivo === 'outro' && !form.observacao.trim() && 'No motivo "Outro", escreva qual é na observação.',
    de: !ehDiaIso(form.de) && 'Diga o primeiro dia da ausência: um dia que exista no calendário.',
    ate: erroNoUltimoDia(form),
  }
  // A zeroed period stops here: the CAT, the hours and the repetition concern only absences.
  if (motivoDeZerar(form)) return campos
  const doPeriodo = {
    ...campos,
    catEmitidaEm: catAntesDoAcidente(form, outras) && 'A CAT não pode ter sido emitida antes do acidente.',
    ...(ehDeHoras(form) && errosNasHoras(form)),
  }
  // Looked up only when all else is right, because it expands the dates and needs them valid. The
  // message then takes the place of the one in de.
  const repetido = !primeiroErro(doPeriodo) && jaEstaLancado(form, outras)
  return repetido ? { ...doPeriodo, de: 'Esta ausência já está lançada, com o mesmo motivo.' } : doPeriodo
}

/** Os dias que o lançamento abona; nenhum quando ele mesmo é uma falta. */
const diasAbonados = (form: Lancamento): Dia[] =>
  form.motivo && statusDoMotivo(form.motivo) !== 'Falta' ? datasDoPeriodo(form.de, ultimoDiaDe(form)) : []

/** Os que ele abona do princípio ao fim. A escala zerada já não deixa descontar a falta. */
export const diasAbonadosPorInteiro = (form: Lancamento): Dia[] =>
  ehDeHoras(form) || motivoDeZerar(form) ? [] : diasAbonados(form)

/** No ponto, a falta de um dia vale mais do que o abono dele. */
export function avisoDasFaltasNosDias(dias: readonly Dia[], ausencias: readonly Ausencia[]): string | null {
  // With ajustes empty, the answer rests on the launched absences alone.
  const { emAusencia } = faltasDosDias({ ausencias, ajustes: [] }, dias)
  return emAusencia.length
    ? `Já há falta lançada em ${emAusencia.map(diaBr).join(', ')}. Ela continua descontando até ser excluída (a da agenda se desfaz na agenda).`
    : null
}

export const avisoDasFaltasJaLancadas = (form: Lancamento, outras: readonly Ausencia[]): string | null =>
  avisoDasFaltasNosDias(diasAbonados(form), outras)

/**
 * The omitted fields are worked out for each record by diasDoLancamento. grupoId becomes required
 * because the ids are built on it.
 */
type DeTodosOsDias = Omit<Ausencia, 'id' | 'data' | 'status'> & { grupoId: string }

/** Um registro por dia. O id sai do lançamento e do dia: gravar de novo não repete nada. */
export function diasDoLancamento(form: Lancamento, deTodos: DeTodosOsDias): Ausencia[] {
  const { motivo, horaInicio, horaFim, emitidoEm, catEmitidaEm, mesmaDoenca, acidenteTransito } = form
  // deTodos comes first so that the form's values win. An unanswered mesmaDoenca is left out
  // altogether, which is not the same as 'nao', stored as false.
  const comum = {
    ...deTodos,
    motivo,
    status: statusDoMotivo(motivo),
    ...(motivo === 'folga' && { folga: true as const }),
    origem: 'dp',
    avisoPrevio: form.avisoPrevio,
    observacao: form.observacao.trim() || undefined,
    ...(ehDeHoras(form) && { horaInicio, horaFim }),
    ...(motivoDaAusencia(motivo).atestado && emitidoEm && { emitidoEm }),
    ...(contaNos15Dias(form) && mesmaDoenca && { mesmaDoenca: mesmaDoenca === 'sim' }),
    ...(contaNos15Dias(form) && acidenteTransito && { acidenteTransito }),
  }
  // The CAT date goes on the first day only. A launch by hours gives a single record, since
  // ultimoDiaDe stops at de.
  return datasDoPeriodo(form.de, ultimoDiaDe(form)).map((data, i) => ({
    ...comum,
    id: `${deTodos.grupoId}-${data}`,
    data,
    ...(i === 0 && motivo === MOTIVO_DO_ACIDENTE && catEmitidaEm && { catEmitidaEm }),
  }))
}

/** O afastamento de que estes dias fariam parte, com o que os anteriores já gastaram dos dias da empresa. */
export function afastamentoDoLancamento(
  form: Lancamento,
  outras: readonly Ausencia[],
  periodos: readonly PeriodoZerado[],
  ferias: readonly Ferias[] = [],
): FatoDeAfastamento | undefined {
  if (!contaNos15Dias(form) || !ehDiaIso(form.de)) return undefined
  // These days exist only for the calculation, which has to see the new launch next to the earlier
  // ones.
  const ausencias = [...outras, ...diasDoLancamento(form, { funcionarioId: '', grupoId: 'novo' })]
  const codigo = codigoDeAfastamentoDoMotivo(form.motivo)
  // The leave must have the same code, have begun by form.de under either of its two starts and
  // not be over. One from the 1st to the 10th takes in a form starting on the 5th; one that ended
  // on the 4th does not. Without fim it counts as open.
  return fatosDeAfastamento({ ausencias, periodos, ferias }).find(
    ({ codMotAfast, inicio, inicioLancado, fim }) =>
      codMotAfast === codigo && (inicio <= form.de || inicioLancado <= form.de) && form.de <= (fim ?? form.de),
  )
}
