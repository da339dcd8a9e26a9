/*
 * Draws the cards, bars, ring, funnel, hour chart and day list of an events dashboard as React
 * components that keep no state. The figures arrive in props already summed; GraficoDasHoras is
 * the exception and groups raw presences through checkinsPorHora before drawing. Bars that are
 * scaled to the largest value of their list take that maximum from at least 1, so a list of zeros
 * never divides by zero. Null means "no data yet" and is drawn differently from a real 0. In the
 * agenda, AgendaDosDias finds the best day once and hands it to each row, so the rows share one
 * scale.
 */
import { ArrowDown, ArrowUp, CalendarCheck, Landmark, MapPin, Minus, ScanFace } from 'lucide-react'
import type { ReactNode } from 'react'
import { diaDaSemana } from '@/data/calendario/dias'
import { DIAS_CURTOS } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import type { Evento } from '../tipos'
import type { PresencaDeEvento } from '../tiposDaNoite'
import { type DiaDaSerie, dinheiroCurto, type EtapaDoFunil, type LinhaDoRanking, type PilarDaIntegridade } from './bi'
import { checkinsPorHora, type DiaDaAgenda } from './eventoAoVivo'

/**
 * Both limits are inclusive: 85 is green, 84 and 65 are amber, 64 is red. Indice and CartaoDoPilar
 * take their colour from here, so a change moves both.
 */
const BOM = 85
const RAZOAVEL = 65
const corDoPct = (pct: number): string =>
  pct >= BOM ? 'text-emerald-600' : pct >= RAZOAVEL ? 'text-amber-600' : 'text-red-600'

export const Bloco = ({ titulo, children }: { titulo: string; children: ReactNode }) => (
  <section className="cartao flex min-w-0 flex-col gap-3 p-4">
    <h2 className="font-semibold">{titulo}</h2>
    {children}
  </section>
)

interface PropsDoNumero {
  titulo: string
  valor: string | number
  sub?: ReactNode
  delta?: number | null
  /** Subir é ruim. */
  invertido?: boolean
}

/**
 * The sign of delta is carried by the arrow alone, because the number is printed without it: -12.4
 * shows a down arrow and 12%. The colour says whether that movement is good, which depends on
 * invertido.
 */
export function CartaoDeNumero({ titulo, valor, sub, delta, invertido }: PropsDoNumero) {
  // Null, undefined, NaN and the infinities hide the whole variation line. A change measured
  // against a zero base would otherwise print as "Infinity%" or "NaN%".
  const temDelta = typeof delta === 'number' && Number.isFinite(delta)
  // For a cost or a count of absences a fall is the good news: with invertido, -12 is green and
  // +12 is red; without it, the reverse.
  const bom = temDelta && (invertido ? delta < 0 : delta > 0)
  // The icon follows the direction of the number and ignores invertido, so a rising cost still
  // points up, in red.
  const Seta = !temDelta || delta === 0 ? Minus : delta > 0 ? ArrowUp : ArrowDown
  return (
    <div className="cartao flex min-w-0 flex-col gap-0.5 p-4">
      <span className="text-xs font-medium text-slate-600">{titulo}</span>
      <span className="text-xl font-semibold tabular-nums">{valor}</span>
      {sub && <span className="text-xs text-slate-600">{sub}</span>}
      {temDelta && (
        <span
          className={juntarClasses(
            'flex items-center gap-0.5 text-xs font-medium',
            bom ? 'text-emerald-700' : 'text-red-700',
          )}
        >
          <Seta aria-hidden size={12} />
          {Math.abs(Math.round(delta))}%
        </span>
      )}
    </div>
  )
}

/**
 * Ranks by size of margin whatever its sign: profit and loss share one scale and differ by colour.
 * The rows keep the order in which linhas arrives; nothing is sorted here.
 */
export function BarrasDoRanking({ linhas, vazio }: { linhas: readonly LinhaDoRanking[]; vazio: string }) {
  if (!linhas.length) return <p className="text-xs text-slate-500 uppercase">{vazio}</p>
  // With margins of 200000 and -50000 the largest is 200000, so the bars take 100% and 25% of the
  // width, the second in red. A bar never goes under 4%, so a margin of zero still leaves a
  // visible mark.
  const maior = Math.max(1, ...linhas.map(({ margem }) => Math.abs(margem)))
  return (
    <ul className="flex flex-col gap-3 text-sm">
      {linhas.map(({ chave, nome, eventos, diarias, receita, margem, margemPct }) => (
        <li key={chave}>
          <div className="flex justify-between gap-3">
            <span className="min-w-0 truncate">{nome}</span>
            <span
              className={juntarClasses('font-medium tabular-nums', margem < 0 ? 'text-red-700' : 'text-emerald-700')}
            >
              {dinheiro(margem)}
            </span>
          </div>
          <div className="mt-1 h-1.5 rounded-full bg-slate-100">
            <div
              className={juntarClasses('h-full rounded-full', margem < 0 ? 'bg-red-500' : 'bg-emerald-500')}
              style={{ width: `${Math.max(4, Math.round((Math.abs(margem) / maior) * 100))}%` }}
            />
          </div>
          <p className="mt-0.5 text-xs text-slate-600">
            {eventos} evento(s) · {diarias} diária(s) · faturou {dinheiro(receita)} · margem {Math.round(margemPct)}%
          </p>
        </li>
      ))}
    </ul>
  )
}

/**
 * In viewBox units. The stroke of 10 straddles the circle, so the ring reaches 44 + 5 = 49 from
 * the centre and fits in the 55 available; a larger radius or stroke has to respect that limit.
 */
const RAIO = 44
/**
 * Length of the whole ring, about 276.5 units, against which the filled arc is measured.
 */
const VOLTA = 2 * Math.PI * RAIO

/**
 * The filled arc is a single dash: for pct 75 it is about 207.3 long, followed by a gap as long as
 * the full ring, so no second dash appears. An SVG circle starts at three o'clock, hence the turn
 * of -90 degrees to start at the top. The arc uses stroke-current, so its colour comes from the
 * text class on the svg. With null there is just the grey track and a dash; 0 prints as 0.
 */
export const Indice = ({ pct }: { pct: number | null }) => (
  <svg
    role="img"
    aria-label={pct === null ? 'índice ainda sem dados' : `índice ${pct}`}
    viewBox="0 0 110 110"
    className={juntarClasses('size-32 shrink-0', pct === null ? 'text-slate-400' : corDoPct(pct))}
  >
    <circle cx={55} cy={55} r={RAIO} className="fill-none stroke-slate-100" strokeWidth={10} />
    {pct !== null && (
      <circle
        cx={55}
        cy={55}
        r={RAIO}
        className="fill-none stroke-current"
        strokeWidth={10}
        strokeDasharray={`${(VOLTA * pct) / 100} ${VOLTA}`}
        transform="rotate(-90 55 55)"
      />
    )}
    <g textAnchor="middle" className="fill-slate-900">
      <text x={55} y={58} className="text-2xl font-semibold">
        {pct ?? '—'}
      </text>
      <text x={55} y={74} className="fill-slate-600 text-[9px]">
        {pct === null ? 'SEM DADOS' : 'DE 100'}
      </text>
    </g>
  </svg>
)

/**
 * Being a Record over the chave union, it makes the type check fail when a new pillar arrives
 * without an icon.
 */
const ICONES: Record<PilarDaIntegridade['chave'], typeof ScanFace> = {
  identidade: ScanFace,
  jornada: CalendarCheck,
  gps: MapPin,
  banco: Landmark,
}

/**
 * A null pct and a pct of 0 give the same empty bar, so the text is what tells them apart: "—"
 * against "0%". The `?? 0` serves the bar alone and must not reach the label. It renders an li, so
 * the caller supplies the list around it.
 */
export function CartaoDoPilar({ pilar }: { pilar: PilarDaIntegridade }) {
  const { chave, rotulo, pct, detalhe } = pilar
  const Icone = ICONES[chave]
  return (
    <li className="min-w-0 text-sm">
      <div className="flex items-center justify-between gap-2">
        <span className="flex items-center gap-1.5">
          <Icone aria-hidden size={16} className="text-slate-500" />
          {rotulo}
        </span>
        <b className="font-semibold tabular-nums">{pct === null ? '—' : `${pct}%`}</b>
      </div>
      <div className="mt-1 h-1.5 rounded-full bg-slate-100">
        <div
          className={juntarClasses('h-full rounded-full bg-current', corDoPct(pct ?? 0))}
          style={{ width: `${pct ?? 0}%` }}
        />
      </div>
      <p className="mt-0.5 text-xs text-slate-600">{detalhe}</p>
    </li>
  )
}

/** Num ano, só os vãos já passariam da largura do celular. */
const DIAS_COM_VAO = 92

/**
 * Each bar's height is the day's revenue against the best day. Days with events grow three times
 * as wide as empty ones, which keeps them readable in a long series. The top padding leaves room
 * for the amount that floats above the marked day.
 */
export function BarrasDosDias({ dias, marcado }: { dias: readonly DiaDaSerie[]; marcado: string }) {
  const maior = Math.max(1, ...dias.map(({ receita }) => receita))
  return (
    <div className={juntarClasses('flex h-36 items-end pt-5', dias.length <= DIAS_COM_VAO && 'gap-0.5')}>
      {dias.map(({ data, rotulo, eventos, diarias, receita, margem }) => {
        // With a best day of 80000, a day of 20000 is 25% high. A day with events but no revenue
        // stays at 6%, and an empty one at 2%, so both remain visible and distinct.
        const altura = Math.max(eventos ? 6 : 2, Math.round((receita / maior) * 100))
        // The green part is a share of this bar, not of the chart: revenue 20000 with margin 5000
        // paints 25% of the bar's height. A loss paints nothing, and a day without revenue skips
        // the division.
        const lucro = receita > 0 ? Math.round((Math.max(0, margem) / receita) * 100) : 0
        // Compared as text, so marcado must use the same date format as data. If it matches no
        // day, nothing is outlined. A marked day without events gets the outline but no amount.
        const ehMarcado = data === marcado
        return (
          <div
            key={data}
            title={`${rotulo} · ${dinheiro(receita)} · ${diarias} diária(s)`}
            className={juntarClasses(
              'relative flex min-w-0 flex-col justify-end rounded-t-xs',
              eventos ? 'grow-3 basis-0 bg-marca-200' : 'grow basis-0 bg-slate-200',
              ehMarcado && 'outline-2 outline-marca-700',
            )}
            style={{ height: `${altura}%` }}
          >
            {ehMarcado && eventos > 0 && (
              <span className="absolute -top-5 left-1/2 -translate-x-1/2 text-xs font-semibold whitespace-nowrap">
                {dinheiroCurto(receita)}
              </span>
            )}
            <span className="block rounded-t-xs bg-emerald-500" style={{ height: `${lucro}%` }} />
          </div>
        )
      })}
    </div>
  )
}

/**
 * The width of the bar is held between 8% and 100%, so a small number still fits inside it and a
 * stage larger than the top does not overflow the track. The percentage beside it is printed
 * unclamped: 3 shows "3%" on a bar of 8%.
 */
export const LinhasDoFunil = ({ etapas }: { etapas: readonly EtapaDoFunil[] }) => (
  <ol className="flex flex-col gap-2 text-sm">
    {etapas.map(({ chave, rotulo, valor, pctDoTopo }, i) => {
      // Loss against the stage just before, not against the top: 40 followed by 31 shows −9. The
      // first stage has nothing before it, and a stage that grows gives a negative loss, which is
      // not shown.
      const perda = i ? etapas[i - 1]!.valor - valor : 0
      return (
        <li key={chave} className="grid grid-cols-[9rem_1fr_4.5rem] items-center gap-2 max-sm:grid-cols-[1fr_4.5rem]">
          <span className="max-sm:col-span-2">{rotulo}</span>
          <span className="rounded-md bg-slate-100">
            {valor ? (
              <span
                className="block rounded-md bg-marca-600 px-2 py-0.5 text-right font-medium text-white tabular-nums"
                style={{ width: `${Math.max(8, Math.min(100, pctDoTopo))}%` }}
              >
                {valor}
              </span>
            ) : (
              <span className="px-2">0</span>
            )}
          </span>
          <span className="text-right text-xs tabular-nums">
            {pctDoTopo}%{perda > 0 && <span className="block text-red-700">−{perda}</span>}
          </span>
        </li>
      )
    })}
  </ol>
)

/**
 * These four are pixels and depend on one another. An hour takes 26 + 6 = 32 across. Entries rise
 * from y 60 to 14 at most, with the count at 11; exits start at 75, under the hour label, and
 * reach 121 at most, with the count at 131. The svg is 2 × 60 + 14 = 134 high, so a taller bar
 * needs a larger MEIO as well.
 */
const COLUNA = 26
const VAO = 6
const MEIO = 60
const ALTURA_DA_BARRA = 46

/**
 * Hours without movement have no column, so neighbours may be far apart in time: 22h can stand
 * right beside 2h. With no check-in or check-out at all, nothing is drawn, not even the caption.
 */
export function GraficoDasHoras({ evento, presencas }: { evento: Evento; presencas: readonly PresencaDeEvento[] }) {
  const horas = checkinsPorHora(evento, presencas)
  if (!horas.length) return null
  // Entries and exits share one maximum, so the two sides can be compared: with 12 in and 6 out as
  // the extremes, the bars are 46 and 23 high.
  const maior = Math.max(1, ...horas.flatMap(({ entradas, saidas }) => [entradas, saidas]))
  const largura = horas.length * (COLUNA + VAO)
  const alturaDe = (quantos: number) => (quantos / maior) * ALTURA_DA_BARRA
  return (
    <figure className="flex min-w-0 flex-col gap-1">
      <div className="overflow-x-auto">
        <svg width={largura} height={2 * MEIO + 14} aria-hidden className="max-w-none text-[10px]">
          {horas.map(({ rotulo, entradas, saidas }, i) => {
            // The column comes from the position in the list, not from the clock. The index also
            // goes into the key, since the same hour on two dates carries the same label.
            const x = i * (COLUNA + VAO)
            const centro = x + COLUNA / 2
            return (
              <g key={`${rotulo}-${i}`} textAnchor="middle" className="fill-slate-600">
                {entradas > 0 && (
                  <>
                    <rect
                      x={x}
                      y={MEIO - alturaDe(entradas)}
                      width={COLUNA}
                      height={alturaDe(entradas)}
                      rx={2}
                      className="fill-emerald-500"
                    />
                    <text x={centro} y={MEIO - alturaDe(entradas) - 3}>
                      {entradas}
                    </text>
                  </>
                )}
                <text x={centro} y={MEIO + 11} className="font-semibold">
                  {rotulo}
                </text>
                {saidas > 0 && (
                  <>
                    <rect
                      x={x}
                      y={MEIO + 15}
                      width={COLUNA}
                      height={alturaDe(saidas)}
                      rx={2}
                      className="fill-marca-500"
                    />
                    <text x={centro} y={MEIO + 25 + alturaDe(saidas)}>
                      {saidas}
                    </text>
                  </>
                )}
              </g>
            )
          })}
        </svg>
      </div>
      <figcaption className="text-xs text-slate-600">
        <span className="text-emerald-700">▲ check-ins</span> · <span className="text-marca-700">▼ check-outs</span> por
        hora
      </figcaption>
    </figure>
  )
}

/**
 * Has no guard for a zero total, so the callers keep it out: ResumoDoDia tests escaladosTotal
 * first, and DinheiroDoDia receives a maior of at least 1.
 */
const porcento = (parte: number, todo: number): number => Math.round((parte / todo) * 100)

/**
 * A day without open positions shows "3/— escalados" instead of a total of zero. The confirmed
 * share is measured against those scheduled, not against the positions.
 */
function ResumoDoDia({ dia, veValores }: { dia: DiaDaAgenda; veValores: boolean }) {
  const { eventos, escaladosTotal, confirmadosTotal, vagasTotal, escaladosSemDiaria, vagasSemTarifa } = dia
  return (
    <p className="text-xs text-slate-600">
      {eventos.length} evento(s) · {escaladosTotal}/{vagasTotal || '—'} escalados
      {escaladosTotal > 0 && ` · ${porcento(confirmadosTotal, escaladosTotal)}% confirmados`}
      {/* A quem não vê valores, todas as diárias chegam em branco. */}
      {veValores && escaladosSemDiaria > 0 && (
        <span className="text-amber-700"> · {escaladosSemDiaria} sem diária definida</span>
      )}
      {veValores && vagasSemTarifa > 0 && <span className="text-amber-700"> · {vagasSemTarifa} sem tarifa</span>}
    </p>
  )
}

/**
 * The bar compares this day's expected revenue with the best day of the agenda; cost and margin
 * appear in the text alone.
 */
function DinheiroDoDia({ dia, maior }: { dia: DiaDaAgenda; maior: number }) {
  const { receitaPrevistaCentavos, custoPrevistoCentavos, vagasSemTarifa } = dia
  const margem = receitaPrevistaCentavos - custoPrevistoCentavos
  // Positions without a rate add nothing to revenue, so the margin is still provisional and amber
  // wins over red and green. With revenue 0, cost 45000 and three such positions, the margin of
  // -45000 shows in amber, next to the notice of incomplete revenue.
  const tom = vagasSemTarifa ? 'text-amber-700' : margem < 0 ? 'text-red-700' : 'text-emerald-700'
  return (
    <div className="text-xs tabular-nums">
      <div className="my-1 h-1.5 rounded-full bg-slate-100">
        <div
          className="h-full rounded-full bg-marca-500"
          style={{ width: `${porcento(receitaPrevistaCentavos, maior)}%` }}
        />
      </div>
      {dinheiro(receitaPrevistaCentavos)} · custo {dinheiro(custoPrevistoCentavos)} ·{' '}
      <span className={tom}>margem {dinheiro(margem)}</span>
      {vagasSemTarifa > 0 && <span className="block text-amber-700">receita incompleta</span>}
    </div>
  )
}

interface PropsDaAgenda {
  dias: readonly DiaDaAgenda[]
  /**
   * Matched as text against the data of each day, so it must come in the same format.
   */
  hoje: string
  veValores: boolean
}

export function AgendaDosDias({ dias, hoje, veValores }: PropsDaAgenda) {
  // One maximum for the whole list, passed down to each row. On an empty list it is just 1, and
  // the next line returns before it is used.
  const maior = Math.max(1, ...dias.map(({ receitaPrevistaCentavos }) => receitaPrevistaCentavos))
  if (!dias.length) return <Vazio titulo="Nenhum dia à frente." />
  return (
    <ol className="divide-y divide-slate-100 text-sm">
      {dias.map(dia => {
        const { data, eventos } = dia
        // The slice at 8 below takes the day from an ISO date, and Number drops its leading zero:
        // '2026-12-05' gives 5.
        const semana = DIAS_CURTOS[diaDaSemana(data)]!
        return (
          <li key={data} className="grid grid-cols-[3.5rem_1fr] gap-2 py-2">
            <span
              className={juntarClasses('font-medium', data === hoje && 'text-marca-700')}
              aria-current={data === hoje ? 'date' : undefined}
            >
              {semana.charAt(0).toUpperCase() + semana.slice(1)} {Number(data.slice(8))}
            </span>
            {eventos.length ? (
              <div className="min-w-0">
                <p>{eventos.map(({ localNome }) => localNome).join(' · ')}</p>
                <ResumoDoDia dia={dia} veValores={veValores} />
                {veValores && <DinheiroDoDia dia={dia} maior={maior} />}
              </div>
            ) : (
              <span className="text-slate-500">sem eventos</span>
            )}
          </li>
        )
      })}
    </ol>
  )
}
