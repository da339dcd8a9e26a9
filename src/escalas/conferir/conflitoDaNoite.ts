/*
 * Checks one planned shift against the rest of the person's agenda and against absences, and
 * answers with blocks, warnings and notes. conferirTurno turns the shift into an interval, runs
 * the absence check in every case, then takes conferirHorario when there are hours or
 * conferirSemHorario when there are none, and joins the verdicts. The rest gaps come from
 * descansosEmVolta, which also feeds the short label of descansoDoTurno. descansosCurtos instead
 * walks a whole period, pair by pair, and conferirEmLote repeats a given check over days and
 * people. No state is kept between calls.
 */
import { type Dia, somarDias } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import type { Ausencia } from '../jornada/ausenciasPorDia'
import { horarioDosMinutos, horasEmTexto } from '../jornada/horas'
import { AFASTAMENTOS_MEDICOS, type FeriasConferidas, feriasNoDia, licencaDaLei, motivosNoDia } from './ausencias'
import {
  type AgendaDaPessoa,
  type AgendaNoPeriodo,
  classificarPeriodos,
  type Intervalo,
  intervaloDoTurno,
  type PeriodoDeTrabalho,
  type PeriodosEmVolta,
  periodosDeTrabalho,
  serveNoPosto,
} from './periodosDeTrabalho'
import { type Bloqueio, juntarConferencias, montarVeredicto, type VeredictoDaLei } from './veredicto'

/** CLT, art. 66. */
export const DESCANSO_ENTRE_JORNADAS_MIN = 11 * 60

export interface TurnoNaAgenda extends AgendaDaPessoa {
  dataISO: Dia
  /**
   * May be missing: the shift then goes through conferirSemHorario, which compares days instead of
   * hours.
   */
  horario: string | null | undefined
  postoId: string
}

/**
 * Reads from the day before to the day after, because a 19:00–07:00 shift of yesterday ends on
 * this date and one of today runs into tomorrow. With this date alone, those rests would go
 * unseen.
 */
const periodosVizinhos = (turno: TurnoNaAgenda): PeriodoDeTrabalho[] =>
  periodosDeTrabalho({ ...turno, deISO: somarDias(turno.dataISO, -1), ateISO: somarDias(turno.dataISO, 1) })

interface DescansoCurto {
  minutos: number
  postoNome: string
  /** Quando o turno vizinho termina, ou começa. */
  hora: string
}

/**
 * Measures the gap on each side of the shift and keeps only those under 660 minutes. A neighbour
 * that ends at 22:00 before a 07:00 start leaves 540 and is returned; exactly 660 gives null. A
 * side with no neighbour has nothing to report.
 */
function descansosEmVolta({ inicio, fim }: Intervalo, { anterior, posterior }: PeriodosEmVolta) {
  const curto = (minutos: number, postoNome: string, minuto: number): DescansoCurto | null =>
    minutos < DESCANSO_ENTRE_JORNADAS_MIN ? { minutos, postoNome, hora: horarioDosMinutos(minuto) } : null
  return {
    antes: anterior && curto(inicio - anterior.fim, anterior.postoNome, anterior.fim),
    depois: posterior && curto(posterior.inicio - fim, posterior.postoNome, posterior.inicio),
  }
}

export interface DescansoDoTurno {
  lado: 'antes' | 'depois'
  minutos: number
  postoNome: string
  texto: string
}

/** O pior dos dois descansos em volta do turno, quando algum fica abaixo do que a lei pede. */
export function descansoDoTurno(turno: TurnoNaAgenda): DescansoDoTurno | null {
  const alvo = intervaloDoTurno(turno.dataISO, turno.horario)
  // Without hours, or with entry equal to exit, there is no end from which to measure the rest
  // that follows, so no label is given.
  if (!alvo || alvo.fim === alvo.inicio) return null
  const { antes, depois } = descansosEmVolta(alvo, classificarPeriodos(alvo, periodosVizinhos(turno), turno.postoId))
  // The shorter rest wins, and a tie goes to the side before: 120 before and 300 after reports
  // "antes", as does 300 on both sides.
  if (antes && (!depois || antes.minutos <= depois.minutos)) {
    const { minutos, postoNome, hora } = antes
    const saida = `sai de ${postoNome} às ${hora}`
    // Zero minutes is a real result, two shifts that touch, and gets its own wording instead of a
    // rest of no hours.
    const texto = minutos ? `só ${horasEmTexto(minutos)} de descanso (${saida})` : `emenda: ${saida}`
    return { lado: 'antes', minutos, postoNome, texto }
  }
  if (!depois) return null
  const { minutos, postoNome, hora } = depois
  const texto = minutos
    ? `só ${horasEmTexto(minutos)} até entrar em ${postoNome} (${hora})`
    : `emenda direto em ${postoNome} às ${hora}`
  return { lado: 'depois', minutos, postoNome, texto }
}

export interface LinhaDeDescansoCurto {
  dataISO: Dia
  /** Negativo quando os dois períodos se cruzam. */
  minutos: number
  de: string
  para: string
  texto: string
}

/**
 * The sign of the gap picks the sentence. When the first period ends at 19:00, a start at 18:00
 * gives -60 and they cross, 19:00 gives 0 and they join, and 22:00 gives 180, a short rest.
 */
function textoDaPassagem(de: PeriodoDeTrabalho, para: PeriodoDeTrabalho): string {
  const minutos = para.inicio - de.fim
  if (minutos < 0) return `${para.postoNome} (${para.horario}) cruza com ${de.postoNome} (${de.horario})`
  const saida = `${de.postoNome} (até ${horarioDosMinutos(de.fim)})`
  const entrada = `${para.postoNome} (${horarioDosMinutos(para.inicio)})`
  return minutos ? `só ${horasEmTexto(minutos)} entre ${saida} e ${entrada}` : `emenda ${saida} com ${entrada}`
}

/**
 * Compares each period with the one that ends latest among those before it, so it needs the
 * periods in order of start. Crossings also enter the list, since a negative gap is below the
 * limit too.
 */
export function descansosCurtos(agenda: AgendaNoPeriodo): LinhaDeDescansoCurto[] {
  const linhas: LinhaDeDescansoCurto[] = []
  let ultimo: PeriodoDeTrabalho | undefined
  for (const periodo of periodosDeTrabalho(agenda)) {
    if (ultimo && periodo.inicio - ultimo.fim < DESCANSO_ENTRE_JORNADAS_MIN)
      linhas.push({
        dataISO: periodo.dataISO,
        minutos: periodo.inicio - ultimo.fim,
        de: ultimo.postoNome,
        para: periodo.postoNome,
        texto: `${diaEMes(periodo.dataISO)}: ${textoDaPassagem(ultimo, periodo)}`,
      })
    // Keeps the latest end, not the latest period. After 07:00–19:00 and 08:00–10:00, a 22:00
    // start is measured from 19:00 (180 minutes, short); measured from 10:00 it would give 720 and
    // pass unnoticed.
    if (!ultimo || periodo.fim > ultimo.fim) ultimo = periodo
  }
  return linhas
}

function conferirAusencias(dataISO: Dia, ferias: readonly FeriasConferidas[], ocorrencias: readonly Ausencia[]) {
  const dia = diaEMes(dataISO)
  const motivos = motivosNoDia(ocorrencias, dataISO)
  const periodo = feriasNoDia(ferias, dataISO)
  const bloqueios: Bloqueio[] = []
  const avisos: string[] = []
  // Either source is enough to block, and both together still give one block. The start and end
  // dates appear only when a conferred holiday period covers the day.
  if (periodo || motivos.includes('ferias')) {
    const quando = periodo ? `${dia} (${diaEMes(periodo.inicio)} a ${diaEMes(periodo.fim)})` : dia
    bloqueios.push({
      id: 'escalado-de-ferias',
      texto: `Está de FÉRIAS em ${quando}. Trabalhar em férias se paga em dobro (art. 137) e descaracteriza o descanso — confirme com o DP antes.`,
    })
  }
  // One day can carry several reasons, and each adds its own text. Medical leave and legal leave
  // block, while suspension and a granted day off only warn.
  for (const motivo of motivos) {
    const medico = AFASTAMENTOS_MEDICOS.get(motivo)
    const licenca = licencaDaLei(motivo)
    if (medico)
      bloqueios.push({
        id: 'escalado-em-atestado',
        texto: `Está afastado(a) por ${medico.afastadoPor} em ${dia}. Quem disse que não pode trabalhar foi um médico — isso não se libera por emergência, e se o afastamento for do INSS, trabalhar cancela o benefício dela.`,
      })
    // A mesma trava de quem, sem poder ler o motivo, vê nesta licença um atestado.
    if (licenca)
      bloqueios.push({
        id: 'escalado-em-atestado',
        texto: `Está de licença em ${dia} (${licenca}). A lei garante esse dia à pessoa — isso não se libera por emergência.`,
      })
    if (motivo === 'suspensao')
      avisos.push(`Está com SUSPENSÃO disciplinar em ${dia} — escalar hoje desfaz a punição que a empresa aplicou.`)
    if (motivo === 'folga') avisos.push(`${dia} é folga concedida — trabalhar aqui vira hora extra ou dia a compensar.`)
  }
  return montarVeredicto({ bloqueios, avisos })
}

const ondeJaEsta = ({ origem, postoNome }: PeriodoDeTrabalho): string =>
  `${origem === 'turno' ? 'está escalada' : 'trabalha'} em ${postoNome}`

/**
 * With no hours an overlap can't be computed, so other posts on the same date become warnings
 * rather than blocks. Periods of the day before and after are dropped here, as only hours could
 * tell whether they touch this shift.
 */
function conferirSemHorario(turno: TurnoNaAgenda): VeredictoDaLei {
  const avisos = periodosVizinhos(turno)
    .filter(periodo => !serveNoPosto(periodo, turno.postoId) && periodo.dataISO === turno.dataISO)
    .map(
      periodo =>
        `Sem horário preenchido eu não consigo conferir a sobreposição — e nesse dia ela já ${ondeJaEsta(periodo)} (${periodo.horario}).`,
    )
  const pedido =
    'Preencha a hora de entrada e de saída: é com elas que o sistema confere se a pessoa já está em outro posto nesse horário.'
  // The request to fill in the hours shows only when no warning has already said they are missing.
  return montarVeredicto({ avisos, infos: avisos.length ? [] : [pedido] })
}

const avisoDeAntes = ({ minutos, postoNome, hora }: DescansoCurto): string =>
  minutos
    ? `Só ${horasEmTexto(minutos)} desde o turno dela em ${postoNome} (terminou ${hora}) — o art. 66 pede 11h de descanso entre jornadas. O que faltar é pago como extra.`
    : `Ela sai de ${postoNome} às ${hora} e entra aqui no mesmo instante — são dois turnos emendados, e o art. 66 pede 11h de descanso entre jornadas.`

const avisoDeDepois = ({ minutos, postoNome, hora }: DescansoCurto): string =>
  minutos
    ? `Ela entra em ${postoNome} ${horasEmTexto(minutos)} depois de sair daqui (${hora}) — o art. 66 pede 11h entre jornadas.`
    : `Ela emenda direto em ${postoNome} às ${hora}, sem intervalo — o art. 66 pede 11h entre jornadas.`

/**
 * classificarPeriodos sorts the neighbours once, and each group has its own weight: the same post
 * informs, a crossing blocks, a short rest before or after warns.
 */
function conferirHorario(turno: TurnoNaAgenda, alvo: Intervalo): VeredictoDaLei {
  const emVolta = classificarPeriodos(alvo, periodosVizinhos(turno), turno.postoId)
  const { antes, depois } = descansosEmVolta(alvo, emVolta)
  return montarVeredicto({
    infos: emVolta.mesmoPosto.flatMap(({ postoId, dataISO, horario }) =>
      postoId
        ? `Ela já está prevista neste mesmo posto em ${diaEMes(dataISO)} (${horario}) — este turno só confirma.`
        : [],
    ),
    bloqueios: emVolta.cruzam.map(periodo => ({
      id: 'conflito-da-noite',
      texto: `Nesse horário ela já ${ondeJaEsta(periodo)} (${diaEMes(periodo.dataISO)}, ${horarioDosMinutos(periodo.inicio)}–${horarioDosMinutos(periodo.fim)}). Uma pessoa não cobre dois postos ao mesmo tempo — um dos dois vai ficar sem ninguém.`,
    })),
    avisos: [antes && avisoDeAntes(antes), depois && avisoDeDepois(depois)].filter(aviso => aviso !== null),
  })
}

export interface TurnoAConferir extends TurnoNaAgenda {
  /** As da pessoa. */
  ferias?: readonly FeriasConferidas[]
  ocorrencias?: readonly Ausencia[]
}

/** Descanso curto só avisa, porque o que falta se paga como extra; férias, atestado e dois postos ao mesmo tempo barram. */
export function conferirTurno({ ferias = [], ocorrencias = [], ...turno }: TurnoAConferir): VeredictoDaLei {
  const alvo = intervaloDoTurno(turno.dataISO, turno.horario)
  // De "07:00–07:00" só se confere a hora de entrar, e nesse dia a pessoa pode já ser de outro posto.
  const semDuracao = !!alvo && alvo.fim === alvo.inicio
  // A zero-length shift such as 07:00–07:00 passes through conferirHorario and also takes the
  // same-day warnings of conferirSemHorario. Only its warnings are taken, so nobody is asked for
  // hours that are already filled in.
  return juntarConferencias(
    conferirAusencias(turno.dataISO, ferias, ocorrencias),
    alvo ? conferirHorario(turno, alvo) : conferirSemHorario(turno),
    montarVeredicto({ avisos: semDuracao ? conferirSemHorario(turno).avisos : [] }),
  )
}

export interface DescansoNoLote {
  id: string
  dia: Dia
  minutos: number
  /**
   * Not part of the key made by chaveDosDescansos, so a change of wording alone does not ask for a
   * new confirmation; a change in minutes does.
   */
  texto: string
}

/**
 * Calls the check once for each day and person, so 2 days and 3 people make 6 calls, and drops the
 * pairs that return null. The result follows the order of the days, then that of the people.
 */
export const conferirEmLote = (
  dias: readonly Dia[],
  funcionarioIds: readonly string[],
  conferir: (id: string, dia: Dia) => Pick<DescansoDoTurno, 'minutos' | 'texto'> | null,
): DescansoNoLote[] =>
  dias.flatMap(dia =>
    funcionarioIds.flatMap(id => {
      const achado = conferir(id, dia)
      return achado ? { id, dia, minutos: achado.minutos, texto: achado.texto } : []
    }),
  )

/** O "estou ciente" vale para estes descansos: se algum muda, a chave muda, e pergunta-se de novo. */
export const chaveDosDescansos = (alvo: string, horario: string, linhas: readonly DescansoNoLote[]): string =>
  [
    alvo,
    horario,
    linhas
      .map(({ id, dia, minutos }) => `${id}@${dia}:${minutos}`)
      .sort()
      .join(),
  ].join('|')
