/*
 * Draws one day as a horizontal bar built from layers: the expected stretch, the dividers, the
 * worked stretches, the clock marks and the current time. Positions are percentages from the
 * helpers in lugarNoDia, so the bar needs no measuring. The layers are absolutely positioned and
 * overlap in source order, so moving a block changes what covers what. One stretch can yield
 * several pieces, each drawn as its own span.
 */
import { juntarClasses } from '../../texto/basico'
import { corDoPonto } from '../avisos/Selo'
import { lugarNoDia, type PedacoDaBarra, pedacosDoTrecho, type TrechoDoDia, textoDoDia } from './lugarNoDia'

/**
 * Minutes count from midnight, so 360 is 6h. For agoraMin, null and undefined both mean no mark,
 * whereas 0 is a real time and is drawn.
 */
interface PropsDaLinha {
  previsto?: TrechoDoDia | null
  trabalhado?: readonly TrechoDoDia[]
  batidasMin?: readonly number[]
  agoraMin?: number | null
  altura?: number
  comHoras?: boolean
}

/**
 * Steps of six hours, in line with the dividers at 360, 720 and 1080 minutes.
 */
const HORAS = ['0h', '6h', '12h', '18h', '24h']

const emPorcentagem = ({ left, width }: PedacoDaBarra) => ({ left: `${left}%`, width: `${width}%` })

/** Um dia de trabalho numa barra: o previsto atrás, o trabalhado na frente e um traço por batida. */
export function LinhaDoDia({
  previsto,
  trabalhado = [],
  batidasMin = [],
  agoraMin,
  altura = 10,
  comHoras = false,
}: PropsDaLinha) {
  // The container hides its overflow, so a mark placed at 100% would vanish. The min() in the
  // clock marks and in the current time holds them back by their own width, 1 and 2 pixels.
  return (
    <div className="min-w-0">
      <div
        role="img"
        aria-label={textoDoDia(previsto, trabalhado)}
        className="relative w-full overflow-hidden rounded-sm bg-slate-100"
        style={{ height: altura }}
      >
        {previsto &&
          pedacosDoTrecho(previsto, agoraMin).map(pedaco => (
            <span
              key={pedaco.left}
              title={previsto.titulo}
              className="absolute inset-y-0 bg-marca-200/70"
              style={emPorcentagem(pedaco)}
            />
          ))}
        {[360, 720, 1080].map(minuto => (
          <span
            key={minuto}
            aria-hidden
            className="absolute inset-y-0 w-px bg-white"
            style={{ left: `${lugarNoDia(minuto)}%` }}
          />
        ))}
        {trabalhado.flatMap((trecho, i) =>
          pedacosDoTrecho(trecho, agoraMin).map(pedaco => (
            <span
              key={`${i}-${pedaco.left}`}
              title={trecho.titulo}
              className={juntarClasses('absolute inset-y-1/5 rounded-xs', corDoPonto[trecho.tom ?? 'ok'])}
              style={emPorcentagem(pedaco)}
            />
          )),
        )}
        {batidasMin.map((minuto, i) => (
          <span
            key={`${i}-${minuto}`}
            aria-hidden
            className="absolute inset-y-0 w-px bg-slate-800"
            style={{ left: `min(${lugarNoDia(minuto)}%, 100% - 1px)` }}
          />
        ))}
        {agoraMin !== undefined && agoraMin !== null && (
          <span
            title="Agora"
            className="absolute inset-y-0 w-0.5 bg-indigo-600"
            style={{ left: `min(${lugarNoDia(agoraMin)}%, 100% - 2px)` }}
          />
        )}
      </div>
      {comHoras && <HorasEmbaixo horas={HORAS} />}
    </div>
  )
}

/**
 * Being a const, this exists only after the module has run down to here; LinhaDoDia can use it
 * because it reads the name while rendering.
 */
const HorasEmbaixo = ({ horas }: { horas: readonly string[] }) => (
  <div aria-hidden className="mt-0.5 flex justify-between text-[11px] leading-4 text-slate-500 tabular-nums">
    {horas.map(hora => (
      <span key={hora}>{hora}</span>
    ))}
  </div>
)
