/*
 * Shows a person's attendance as a badge for today and as a bar chart with counts for the month.
 * Both take the look of a status from the same table, so a change there reaches the two. The bars
 * and the marker of today share one horizontal grid, with a fixed step per day.
 */
import type { Dia } from '@/data/calendario/dias'
import type { SituacaoDoDia } from '@/data/calendario/situacaoDoDia'
import { quantidadeComNome } from '@/data/calendario/textos'
import type { ApuracaoDoMes, SituacaoDeHoje } from '@/ponto/frequencia/apurarMes'
import { Marca, type TomDaMarca } from './Marca'

interface Aspecto {
  tom: TomDaMarca
  hoje: string
  /** Altura da barra, de 0 a 20: o desenho se lê também sem as cores. */
  altura: number
  cor: string
}

const ASPECTOS: Readonly<Record<SituacaoDoDia, Aspecto>> = {
  presente: { tom: 'comum', hoje: 'presente', altura: 14, cor: 'fill-emerald-500' },
  extra: { tom: 'comum', hoje: 'trabalha na folga', altura: 14, cor: 'fill-emerald-700' },
  externo: { tom: 'comum', hoje: 'registro externo', altura: 14, cor: 'fill-emerald-500' },
  atraso: { tom: 'atencao', hoje: 'atraso', altura: 17, cor: 'fill-amber-500' },
  falta: { tom: 'grave', hoje: 'falta', altura: 20, cor: 'fill-red-500' },
  atestado: { tom: 'apagada', hoje: 'ausência justificada', altura: 7, cor: 'fill-sky-400' },
  abono: { tom: 'apagada', hoje: 'dia abonado', altura: 7, cor: 'fill-sky-400' },
  folga: { tom: 'apagada', hoje: 'folga', altura: 3, cor: 'fill-slate-300' },
  neutro: { tom: 'apagada', hoje: 'sem batida', altura: 1, cor: 'fill-slate-300' },
}

function palavraDeHoje({ status, atrasoMin, horaEntrada }: SituacaoDeHoje): string {
  // A delay of 12 minutes reads 'atraso de 12 min', and one of 0 just 'atraso'. Someone present
  // since 07:58 reads 'presente desde 07:58'; without an entry time only the word remains.
  const { hoje } = ASPECTOS[status]
  if (status === 'atraso' && atrasoMin > 0) return `${hoje} de ${atrasoMin} min`
  return status === 'presente' && horaEntrada ? `${hoje} desde ${horaEntrada}` : hoje
}

export const MarcaDeHoje = ({ hoje }: { hoje: SituacaoDeHoje }) => (
  <Marca tom={ASPECTOS[hoje.status].tom} title="Frequência de hoje">
    <span className="-mr-0.5 font-normal text-slate-500">Hoje</span>{' '}
    <span className="tabular-nums">{palavraDeHoje(hoje)}</span>
  </Marca>
)

/**
 * Each row holds the field of the month, the singular and the plural. The order matters: the
 * visible line of the chart shows only the first two counts that are not zero, so absences and
 * delays come first.
 */
const CONTAGENS = [
  ['faltas', 'falta', 'faltas'],
  ['atrasos', 'atraso', 'atrasos'],
  ['presentes', 'presença', 'presenças'],
  ['externos', 'registro externo', 'registros externos'],
  ['atestados', 'ausência justificada', 'ausências justificadas'],
  ['abonos', 'dia abonado', 'dias abonados'],
] as const

/**
 * Zero counts disappear, because flatMap flattens their empty arrays away.
 */
const contagensDo = (mes: ApuracaoDoMes): string[] =>
  CONTAGENS.flatMap(([campo, um, varios]) => (mes[campo] ? [quantidadeComNome(mes[campo], um, varios)] : []))

const PASSO = 10
/**
 * A bar of 7 in a step of 10 leaves a gap of 3. The drawing is 30 * 10 + 7 = 307 wide, just enough
 * for 31 days.
 */
const LARGURA = 7
const ALTURA = 20

/** Um traço só por cor: trinta desenhos em cada cartão pesariam ao rolar. */
function tracos({ dias }: ApuracaoDoMes): [cor: string, traco: string][] {
  // Statuses that share a colour also share a path: presente and externo end up in the same entry.
  const porCor = new Map<string, string>()
  // The position comes from the index, while marcaDeHoje uses the day of the month. The two line
  // up only if dias starts on day 1 and skips none.
  for (const [i, { status }] of dias.entries()) {
    const { cor, altura } = ASPECTOS[status]
    // Starts at the baseline, then goes up, right and down, and closes. A delay on the third day
    // (i = 2) gives 'M20 20v-17h7v17z'.
    const barra = `M${i * PASSO} ${ALTURA}v-${altura}h${LARGURA}v${altura}z`
    porCor.set(cor, (porCor.get(cor) ?? '') + barra)
  }
  return [...porCor]
}

/**
 * Takes the day from the ninth character on, so Dia must be in the form yyyy-mm-dd. '2024-03-05'
 * gives (5 - 1) * 10 = 40 and draws 'M40 22v2h7v-2z', a strip 2 units below the bars.
 */
const marcaDeHoje = (hoje: Dia): string => `M${(Number(hoje.slice(8)) - 1) * PASSO} ${ALTURA + 2}v2h${LARGURA}v-2z`

/** Sem o mês, guarda o lugar dele: o cartão não cresce quando as batidas chegam. */
export function BarrasDoMes({ mes, hoje }: { mes: ApuracaoDoMes | undefined; hoje: Dia }) {
  const contagens = mes ? contagensDo(mes) : []
  // Joining no counts gives '', so || moves on and tells a month with nothing counted from one
  // that has not arrived.
  const resumo = contagens.join(', ') || (mes ? 'nada apurado ainda' : 'lendo…')
  return (
    <div className="text-xs">
      <p className="flex justify-between gap-2 pb-1 text-slate-500">
        <span className="shrink-0">Frequência do mês</span>
        <span aria-hidden className="truncate text-slate-600 tabular-nums">
          {contagens.slice(0, 2).join(' · ')}
        </span>
      </p>
      <svg
        role="img"
        aria-label={`Frequência do mês: ${resumo}`}
        viewBox={`0 0 ${30 * PASSO + LARGURA} ${ALTURA + 4}`}
        preserveAspectRatio="none"
        className="block h-6 w-full"
      >
        <title>{resumo}</title>
        {mes && tracos(mes).map(([cor, traco]) => <path key={cor} d={traco} className={cor} />)}
        <path d={marcaDeHoje(hoje)} className="fill-slate-600" />
      </svg>
    </div>
  )
}
