import { type Dia, diasEntre, ehDiaIso } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import type { MotivoDeZerar, PeriodoZerado } from '@/escalas/tipos'
import { codigoDeAfastamentoDoMotivo } from '@/esocial/afastamentos/codigosDeAfastamento'
import { type FatoDeAfastamento, fatosDeAfastamento } from '@/folha/contrato/fatosDeAfastamento'
import {
  type Ausencia,
  ausenciasParciaisPorDia,
  ausenciasPorDia,
  datasDoPeriodo,
  MAXIMO_DE_DIAS_DA_AUSENCIA,
} from '../ausenciasPorDia'
import { MOTIVO_DO_ACIDENTE, motivoDaAusencia, statusDoMotivo, tipoDeLicenca } from '../motivos'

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

/** A licença que não vira ausência, e sim um período sem escala. */
export const motivoDeZerar = (form: Lancamento): MotivoDeZerar | undefined =>
  form.motivo === 'licenca' ? tipoDeLicenca(form.tipoDeLicenca)?.escalaZerada : undefined

export const ehDeHoras = (form: Lancamento): boolean =>
  !motivoDeZerar(form) && (form.parcial || !!motivoDaAusencia(form.motivo).soDeHoras)

export const ultimoDiaDe = (form: Lancamento): Dia => (ehDeHoras(form) ? form.de : form.ate || form.de)

export const contaNos15Dias = (form: Lancamento): boolean =>
  !ehDeHoras(form) && !!codigoDeAfastamentoDoMotivo(form.motivo)

function problemaNasHoras({ horaInicio, horaFim }: Lancamento): string | null {
  const inicio = minutosDoHorario(horaInicio)
  const fim = minutosDoHorario(horaFim)
  if (inicio === null || fim === null) return 'Diga de que horas a que horas a pessoa ficou fora.'
  return inicio === fim ? 'A hora do fim tem de ser diferente da do início.' : null
}

function jaEstaLancado(form: Lancamento, outras: readonly Ausencia[]): boolean {
  const doMotivo = outras.filter(({ motivo }) => motivo === form.motivo)
  if (ehDeHoras(form))
    return (ausenciasParciaisPorDia(doMotivo).get(form.de) ?? []).some(
      ({ horaInicio, horaFim }) => horaInicio === form.horaInicio && horaFim === form.horaFim,
    )
  const lancados = ausenciasPorDia(doMotivo)
  return datasDoPeriodo(form.de, form.ate).every(dia => lancados.has(dia))
}

/** O atestado que prolonga um acidente leva a CAT do primeiro, emitida antes dele. */
const catAntesDoAcidente = ({ motivo, de, catEmitidaEm }: Lancamento, outras: readonly Ausencia[]): boolean =>
  motivo === MOTIVO_DO_ACIDENTE &&
  !!catEmitidaEm &&
  catEmitidaEm < de &&
  !outras.some(outra => outra.motivo === motivo && outra.data <= catEmitidaEm)

export function problemaNoLancamento(form: Lancamento, outras: readonly Ausencia[]): string | null {
  if (!form.motivo) return 'Escolha o motivo da ausência.'
  if (form.motivo === 'licenca' && !tipoDeLicenca(form.tipoDeLicenca)) return 'Diga que tipo de licença é.'
  if (form.motivo === 'outro' && !form.observacao.trim()) return 'No motivo "Outro", escreva qual é na observação.'
  if (!ehDiaIso(form.de)) return 'Diga o primeiro dia da ausência: um dia que exista no calendário.'
  const depois = diasEntre(form.de, ultimoDiaDe(form))
  if (depois === null) return 'O último dia não existe no calendário.'
  if (depois < 0) return 'O último dia não pode ser antes do primeiro.'
  if (motivoDeZerar(form)) return null
  if (depois >= MAXIMO_DE_DIAS_DA_AUSENCIA)
    return `São ${depois + 1} dias, e um lançamento vai até ${MAXIMO_DE_DIAS_DA_AUSENCIA}. Lance em partes; se for doença ou acidente, lance os dias da empresa e passe o resto ao INSS.`
  if (catAntesDoAcidente(form, outras)) return 'A CAT não pode ter sido emitida antes do acidente.'
  const dasHoras = ehDeHoras(form) ? problemaNasHoras(form) : null
  return dasHoras ?? (jaEstaLancado(form, outras) ? 'Esta ausência já está lançada, com o mesmo motivo.' : null)
}

/** No ponto, a falta de um dia vale mais do que o abono dele. */
export function avisoDasFaltasJaLancadas(form: Lancamento, outras: readonly Ausencia[]): string | null {
  if (!form.motivo || statusDoMotivo(form.motivo) === 'Falta') return null
  const faltas = ausenciasPorDia(outras.filter(({ status }) => status === 'Falta'))
  const dias = datasDoPeriodo(form.de, ultimoDiaDe(form)).filter(dia => faltas.has(dia))
  return dias.length
    ? `Já há falta lançada em ${dias.map(diaBr).join(', ')}. Ela continua descontando até ser excluída (a da agenda se desfaz na agenda).`
    : null
}

type DeTodosOsDias = Omit<Ausencia, 'id' | 'data' | 'status'> & { grupoId: string }

/** Um registro por dia. O id sai do lançamento e do dia: gravar de novo não repete nada. */
export function diasDoLancamento(form: Lancamento, deTodos: DeTodosOsDias): Ausencia[] {
  const { motivo, horaInicio, horaFim, emitidoEm, catEmitidaEm, mesmaDoenca, acidenteTransito } = form
  const comum = {
    ...deTodos,
    motivo,
    status: statusDoMotivo(motivo),
    origem: 'dp',
    avisoPrevio: form.avisoPrevio,
    observacao: form.observacao.trim() || undefined,
    ...(ehDeHoras(form) && { horaInicio, horaFim }),
    ...(motivoDaAusencia(motivo).atestado && emitidoEm && { emitidoEm }),
    ...(contaNos15Dias(form) && mesmaDoenca && { mesmaDoenca: mesmaDoenca === 'sim' }),
    ...(contaNos15Dias(form) && acidenteTransito && { acidenteTransito }),
  }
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
): FatoDeAfastamento | undefined {
  if (!contaNos15Dias(form) || !ehDiaIso(form.de)) return undefined
  const ausencias = [...outras, ...diasDoLancamento(form, { funcionarioId: '', grupoId: 'novo' })]
  const codigo = codigoDeAfastamentoDoMotivo(form.motivo)
  return fatosDeAfastamento({ ausencias, periodos }).find(
    ({ codMotAfast, inicio, fim }) => codMotAfast === codigo && inicio <= form.de && form.de <= (fim ?? form.de),
  )
}
