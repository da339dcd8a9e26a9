/*
 * Turns the calculated attendance and bank of hours into the plain shapes that the portal screen
 * displays. The server calls diasDoPonto, totaisDoPonto and bancoNoPortal separately and joins
 * their results into one PontoNoPortal. Nothing is read or stored here: today's date comes in as a
 * parameter wherever a result depends on it. Durations stay in minutes, apart from one formatted
 * in the explanation, and null marks what the screen should leave out.
 */
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import type { NomesDosBotoes } from '@/ponto/aparencia/nomesDosBotoes'
import { contarDiasTrabalhados, type DiaApurado } from '@/ponto/frequencia/apurarMes'
import type { SituacaoDoBanco } from '@/ponto/frequencia/bancoDeHoras'
import type { FrequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { nomesDasBatidas } from '@/ponto/frequencia/nomesDasBatidas'
import { ROTULOS_PARA_A_PESSOA, rotuloDoDia } from '@/ponto/frequencia/textos'
import type { PropsDoEntenda } from '../moldura/blocos/explicacoes'

export interface DiaDoPonto {
  dia: Dia
  /**
   * Drives the 'Dias para olhar' list; the day stays in the full list as well.
   */
  pedeAtencao: boolean
  situacao: string
  feriado: string | null
  marcas: { tipo: string; hora: string }[]
  previsto: string | null
  /**
   * Null for zero as well as for a missing value, so a reader cannot tell the two apart.
   */
  trabalhadoMin: number | null
}

export interface BancoNoPortal {
  /**
   * Signed: negative means the person owes hours.
   */
  saldoMin: number
  ateQuando: Dia
  vencendo: { minutos: number; ate: Dia }[]
  entenda: PropsDoEntenda
}

export interface PontoNoPortal {
  /** Nulos quando a escala não deixa julgar os dias. */
  totais: { trabalhadoMin: number; previstoMin: number; extraMin: number; faltaMin: number } | null
  /**
   * True for the current month and for later ones, whose numbers can still change.
   */
  aberto: boolean
  entenda: PropsDoEntenda
  espelho: { situacao: 'novo' | 'lido' | 'respondido'; documentoId: string } | null
  dias: DiaDoPonto[]
  banco: BancoNoPortal | null
}

const FALTOU: Readonly<Record<'entrada' | 'saida', string>> = {
  entrada: 'Faltou bater a entrada',
  saida: 'Faltou bater a saída',
}
/**
 * For these statuses a planned timetable would mislead, so none is shown. An 'extra' day is
 * excluded too, by its own test in horarioPrevisto.
 */
const SEM_TRABALHO_PREVISTO: ReadonlySet<DiaApurado['status']> = new Set(['folga', 'neutro', 'atestado', 'abono'])

function horarioPrevisto({ escala }: FrequenciaDaPessoa, { data, status }: DiaApurado): string | null {
  if (!escala || SEM_TRABALHO_PREVISTO.has(status) || status === 'extra') return null
  // Looked up by date, as the timetable may differ from one day of the month to another. Both ends
  // are needed: a start without an end gives null, not half a range.
  const { horaEntrada, horaSaida } = jornadaNaData(escala, data)
  return horaEntrada && horaSaida ? `${horaEntrada} às ${horaSaida}` : null
}

/** Cada dia do mês até hoje, com as batidas do turno que começou nele. */
export function diasDoPonto(frequencia: FrequenciaDaPessoa, hoje: Dia, botoes?: NomesDosBotoes): DiaDoPonto[] {
  const { freq, turnosBatidos, meusPontos, calendario } = frequencia
  // Names are worked out over all the person's punches at once and then fetched by punch id while
  // the days are built.
  const nomes = nomesDasBatidas(meusPontos, botoes)
  const turnos = agruparPor(turnosBatidos, ({ dia }) => dia)
  // Keyed by date for direct lookup below; were a date repeated, its last entry would win.
  const faltando = new Map(freq.diasComBatidaFaltando.map(({ data, falta }) => [data, falta]))
  return freq.dias
    .filter(({ data, foraDoVinculo }) => data <= hoje && !foraDoVinculo)
    .map(dia => {
      // A missing punch outranks the day's status: it supplies the text and asks for attention
      // even today. A plain absence waits until the day is over: a 'falta' on 2026-03-10 is not
      // flagged while hoje is 2026-03-10, and is from the 11th on.
      const falta = faltando.get(dia.data)
      return {
        dia: dia.data,
        pedeAtencao: !!falta || (dia.status === 'falta' && dia.data < hoje),
        situacao: falta ? FALTOU[falta] : rotuloDoDia(dia, ROTULOS_PARA_A_PESSOA),
        feriado: calendario.nomes.get(dia.data) ?? null,
        marcas: (turnos.get(dia.data) ?? [])
          .flatMap(({ marks }) => marks)
          .filter(({ desconsiderada }) => !desconsiderada)
          .map(({ id, data }) => ({ tipo: nomes.get(id) ?? 'Batida', hora: horaDoInstante(data) })),
        previsto: horarioPrevisto(frequencia, dia),
        trabalhadoMin: dia.trabalhadoMin || null,
      }
    })
}

export function totaisDoPonto({ freq }: FrequenciaDaPessoa): Pick<PontoNoPortal, 'totais' | 'entenda'> {
  // When the month cannot be judged, the totals are null instead of zeros, which would read as a
  // real result, and the explanation is left empty.
  if (!freq.apuravel) return { totais: null, entenda: {} }
  // The order here is the order on screen. Rows that count zero are dropped further down.
  const contagem = [
    ['Dias trabalhados', contarDiasTrabalhados(freq)],
    ['Atrasos', freq.atrasos],
    ['Faltas', freq.faltas],
    ['Faltas justificadas e férias', freq.atestados],
    ['Abonos', freq.abonos],
    ['Folgas', freq.folgas],
  ] as const
  // Extra and missing time are the two sides of one monthly balance, so at most one is above zero:
  // a balance of -30 gives extraMin 0 and faltaMin 30. Thirty minutes over on one day and thirty
  // short on another cancel out.
  return {
    totais: {
      trabalhadoMin: freq.horasTrabalhadasMin,
      previstoMin: freq.cargaEsperadaMin,
      extraMin: Math.max(0, freq.saldoMin),
      faltaMin: Math.max(0, -freq.saldoMin),
    },
    entenda: {
      titulo: 'Entenda estes números',
      linhas: [
        ...contagem.filter(([, n]) => n > 0).map(([rotulo, n]) => ({ rotulo, valor: String(n) })),
        ...(freq.horasDeDiariaMin
          ? [{ rotulo: 'Horas recebidas como diária', valor: duracaoEmHoras(freq.horasDeDiariaMin) }]
          : []),
      ],
      nota: 'Extras e horas a menos são a diferença entre o que você trabalhou e a sua escala no mês.',
    },
  }
}

/** O último dia em que as horas ganhas num mês ainda se podem folgar. */
const ultimoDiaParaUsar = (venceEm: Mes): Dia => somarDias(`${venceEm}-01`, -1)

/**
 * Lots already expired are left out of vencendo, and the others get their last usable day: one
 * expiring in '2026-06' can be used until 2026-05-31. The balance is positive minus negative, so
 * 600 and 120 give 480. Any expired minutes switch the note to the one about payment.
 */
export function bancoNoPortal(banco: SituacaoDoBanco, hoje: Dia): BancoNoPortal {
  const { lotes, saldoPositivoMin, saldoNegativoMin, vencidoMin } = banco
  return {
    saldoMin: saldoPositivoMin - saldoNegativoMin,
    ateQuando: hoje,
    vencendo: lotes
      .filter(({ vencido }) => !vencido)
      .map(({ minutos, venceEmISO }) => ({ minutos, ate: ultimoDiaParaUsar(venceEmISO) })),
    entenda: {
      titulo: 'Entenda o banco de horas',
      nota: vencidoMin
        ? 'Uma parte destas horas passou do prazo de folgar e deve ser paga como hora extra. Fale com o RH.'
        : 'É a soma dos meses: o que você trabalhou a mais, menos o que ficou faltando e as horas que já folgou.',
    },
  }
}
