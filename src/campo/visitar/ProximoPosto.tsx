/*
 * Lists the posts still to be done, leaving out the one he is at, as buttons that hand the tapped
 * post to the parent. proximaParada works out the pending posts, the one next in order and the one
 * already chosen; the component keeps no state, so a choice shows up only when the parent passes a
 * changed execucao. With nothing left to offer it renders nothing.
 */
import { ChevronRight } from 'lucide-react'
import { distanciaEmMetros, type Posicao } from '@/data/mapa/posicao'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { type ExecucaoVisita, type ParadaDaRota, proximaParada } from './visitaEstado'

/**
 * Metres become kilometres with one decimal and a Brazilian comma: 1234 m reads "a 1,2 km", and
 * anything under 50 m reads "a 0,0 km".
 */
const aQuantosKm = (parada: ParadaDaRota, posicao: Posicao): string =>
  `a ${(distanciaEmMetros(parada, posicao) / 1000).toLocaleString('pt-BR', { minimumFractionDigits: 1, maximumFractionDigits: 1 })} km`

interface Props {
  execucao: Pick<ExecucaoVisita, 'visitas' | 'proximaEscolhida'>
  paradas: readonly ParadaDaRota[]
  /** O posto em que ele está: não se oferece. */
  menos?: string
  /**
   * Null while there is no position; the rows then simply drop the distance.
   */
  posicao: Posicao | null
  aoEscolher: (parada: ParadaDaRota) => void
}

/** Os postos que faltam, na ordem da rota; um toque escolhe e abre o caminho. */
export function ProximoPosto({ execucao, paradas, menos, posicao, aoEscolher }: Props) {
  // naOrdem and proxima are marked separately: the first gets the "na ordem" badge, the second the
  // coloured border, and that only when escolhida says it was picked. Both can land on the same
  // row.
  const { pendentes, naOrdem, proxima, escolhida } = proximaParada(paradas, execucao.visitas, execucao.proximaEscolhida)
  const outros = pendentes.filter(({ postoId }) => postoId !== menos)
  if (!outros.length) return null
  return (
    <section aria-label="Para onde agora?" className="flex flex-col gap-2">
      <h4 className="font-semibold text-slate-900">Para onde agora?</h4>
      <p className="text-sm text-slate-600">
        Toque no posto que você vai fazer agora — a ordem da rota é só sugestão. O caminho se abre no aplicativo de
        mapas.
      </p>
      {outros.map(parada => {
        const { postoId, postoNome, clienteNome, ordem } = parada
        // These posts are all pending, so an arrival time here means a visit begun and not
        // completed. A post without a visit gives undefined, which the filter below removes along
        // with a missing client or distance.
        const comecada = execucao.visitas.find(visita => visita.postoId === postoId)?.chegadaEm
        return (
          <button
            key={postoId}
            type="button"
            onClick={() => aoEscolher(parada)}
            className={juntarClasses(
              'flex min-h-14 items-center gap-3 rounded-lg border px-3 py-2 text-left hover:bg-slate-50',
              escolhida && proxima?.postoId === postoId ? 'border-marca-600 bg-marca-50' : 'border-slate-200 bg-white',
            )}
          >
            <span className="text-sm font-semibold text-slate-500 tabular-nums">{ordem}</span>
            <span className="min-w-0 flex-1">
              <span className="block font-medium text-slate-900">{postoNome}</span>
              <span className="block text-sm text-slate-600">
                {[clienteNome, posicao && aQuantosKm(parada, posicao), comecada && 'ficou pela metade']
                  .filter(Boolean)
                  .join(' · ')}
              </span>
            </span>
            {naOrdem?.postoId === postoId && <Selo tom="info">na ordem</Selo>}
            <ChevronRight aria-hidden size={18} className="shrink-0 text-slate-500" />
          </button>
        )
      })}
    </section>
  )
}
