/*
 * A person's records become one entry per requested day, and each entry becomes the words shown on
 * the portal. diasDaEscala builds the office's schedule board for that person alone, reads their
 * agenda and settles each day in order: work, vacation, holiday, absence, day off. rotuloDoDia
 * then writes title and line, while entradaMaisComum and horaCurta serve the short marks of the
 * calendar. Positions matter throughout, because agenda and board cells are read by the index of
 * the day in "dias".
 */
import type { Ausencia } from '@/afastamentos/ausenciasPorDia'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { agendaPorPessoa, type ItemDaAgenda } from '@/escalas/agenda/agendaPorPessoa'
import { chaveDoDia } from '@/escalas/agenda/celulas'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import { comOsTurnos, criarQuadro, SEM_TURNOS } from '@/escalas/agenda/quadro'
import { rotulosDeAusencia } from '@/escalas/agenda/rotulosDeAusencia'
import { horasDoTurno } from '@/escalas/agenda/turno'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'

export type TipoDoDia = 'trabalha' | 'folga' | 'feriado' | 'ferias' | 'ausencia'

/** Um dia da escala, como o portal o conta à própria pessoa. */
export interface DiaDaEscala {
  dia: Dia
  tipo: TipoDoDia
  /**
   * Null on days without work, and also on a working day whose schedule gives no start time.
   */
  entrada: string | null
  saida: string | null
  /**
   * True when the end is not later than the start, compared as text: 23:00 to 07:00 crosses
   * midnight, 19:00 to 23:00 doesn't. Equal times count as crossing.
   */
  viraODia: boolean
  posto: string
  endereco: string
  /** "Cobertura", ou por que a pessoa não vem. */
  etiqueta: string
  /**
   * On a working day this is the holiday at that day's post, so someone can be working and still
   * have it filled in.
   */
  feriado: string | null
}

export interface RegistrosDaEscala {
  ficha: Funcionario
  lotacoes: readonly Lotacao[]
  postos: readonly Posto[]
  turnos: readonly Turno[]
  ocorrencias: readonly Ausencia[]
  ferias: readonly Ferias[]
  config: FeriadosDoAmbiente
  dias: readonly Dia[]
  hoje: Dia
}

const FERIAS = 'Férias'

const semTrabalho = (dia: Dia, tipo: TipoDoDia, etiqueta = '', feriado: string | null = null): DiaDaEscala => ({
  dia,
  tipo,
  entrada: null,
  saida: null,
  viraODia: false,
  posto: '',
  endereco: '',
  etiqueta,
  feriado,
})

/**
 * A shift not yet published counts as work too, so the person sees it.
 */
const trabalha = ({ situacao }: ItemDaAgenda) => situacao === 'trabalha' || situacao === 'nao-publicado'

/** A mesma conta da agenda do escritório, com os registros de uma pessoa só. */
export function diasDaEscala({ ficha, lotacoes, postos, turnos, dias, ...resto }: RegistrosDaEscala): DiaDaEscala[] {
  const { ocorrencias, ferias, config, hoje } = resto
  const { id, nome, cargo, vinculo } = ficha
  const quadro = criarQuadro({
    postos,
    escalas: lotacoes,
    // Sem as validades: um documento vencido pede providência no início, e não apaga a escala de quem a cumpre.
    funcionarios: [{ id, nome, cargo, vinculo }],
    ocorrencias,
    ferias,
    config,
    dias,
    hoje,
  })
  const linhas = quadro(comOsTurnos(SEM_TURNOS, turnos))
  // May be undefined when the board has no row for this person; every day then has no items and
  // ends as an absence or a day off.
  const daPessoa = agendaPorPessoa(linhas, dias).find(({ funcionarioId }) => funcionarioId === ficha.id)
  const ausencias = rotulosDeAusencia(ocorrencias, ferias)
  const postoDe = mapaPorId(postos)

  return dias.map((dia, i): DiaDaEscala => {
    const itens = daPessoa?.dias[i] ?? []
    const feriadoEm = (postoId: string) =>
      linhas.find(({ posto }) => posto.id === postoId)?.celulas[i]?.feriado?.nome ?? null
    // The earliest start is the day's main shift and the others go into the label. With
    // 19:00–23:00 and 23:00–07:00, the first gives the times and the second becomes "Também 23:00
    // às 07:00" with its post.
    const [turno, ...outros] = itens.filter(trabalha).sort((a, b) => (a.horario < b.horario ? -1 : 1))
    if (turno) {
      const { entrada, saida } = horasDoTurno(turno.horario)
      return {
        dia,
        tipo: 'trabalha',
        entrada: entrada || null,
        saida: saida || null,
        viraODia: !!entrada && !!saida && saida <= entrada,
        posto: turno.postoNome,
        endereco: postoDe.get(turno.postoId)?.endereco?.formatado ?? '',
        etiqueta: [
          turno.avulso && 'Cobertura',
          ...outros.map(({ horario, postoNome }) => `Também ${horario.replace('–', ' às ')}, ${postoNome}`),
        ]
          .filter(Boolean)
          .join(' · '),
        feriado: feriadoEm(turno.postoId),
      }
    }
    // Reached only without a working shift, so a shift the agenda still counts as work wins over
    // the absence label.
    const ausencia = ausencias.get(chaveDoDia(ficha.id, dia))
    // Compared by prefix, so a vacation label with more text after the word still counts. It is
    // tested before the holiday, which therefore doesn't replace a vacation day.
    if (ausencia?.startsWith(FERIAS)) return semTrabalho(dia, 'ferias')
    const [parado] = itens
    if (parado?.situacao === 'dispensada') return semTrabalho(dia, 'feriado', '', feriadoEm(parado.postoId))
    // A registered absence gives the reason first; otherwise the agenda item's own reason is used,
    // and with neither the day is off.
    const motivo = ausencia ?? parado?.motivo
    return motivo ? semTrabalho(dia, 'ausencia', motivo) : semTrabalho(dia, 'folga')
  })
}

const NOMES: Readonly<Record<Exclude<TipoDoDia, 'trabalha'>, string>> = {
  folga: 'Folga',
  feriado: 'Feriado',
  ferias: 'Férias',
  ausencia: 'Ausência',
}

export interface RotuloDoDia {
  titulo: string
  linha: string
}

export function rotuloDoDia(dia: DiaDaEscala): RotuloDoDia {
  const { tipo, entrada, saida, viraODia, posto, etiqueta, feriado } = dia
  // A holiday with a name reads "Feriado: " and the name; without one, just "Feriado".
  if (tipo !== 'trabalha') return { titulo: [NOMES[tipo], feriado].filter(Boolean).join(': '), linha: etiqueta }
  // Falls back by what is known: both times, only the start, or simply a working day. Empty pieces
  // are filtered out of the line, so no stray separator remains.
  return {
    titulo: entrada && saida ? `${entrada} às ${saida}` : entrada ? `A partir das ${entrada}` : 'Dia de trabalho',
    linha: [viraODia && saida && 'termina no dia seguinte', posto, etiqueta, feriado && `Feriado: ${feriado}`]
      .filter(Boolean)
      .join(' · '),
  }
}

/** A entrada mais comum do mês: só os dias diferentes dela a escrevem no calendário. */
export function entradaMaisComum(dias: readonly DiaDaEscala[]): string | null {
  const vezes = new Map<string, number>()
  for (const { tipo, entrada } of dias)
    if (tipo === 'trabalha' && entrada) vezes.set(entrada, (vezes.get(entrada) ?? 0) + 1)
  // On a tie the time seen first in the month stays, because the Map keeps insertion order and >=
  // favours the earlier one. A month without start times gives null.
  return (
    [...vezes].reduce<[string, number] | null>((mais, esta) => (mais && mais[1] >= esta[1] ? mais : esta), null)?.[0] ??
    null
  )
}

/** "19:00" vira "19h"; "06:30" fica inteira. */
export const horaCurta = (hora: string): string => (hora.endsWith(':00') ? `${hora.slice(0, 2)}h` : hora)
