/*
 * Shows one round to the client: the line of its points and, when `inteira` is set, the map and
 * the photos too. The light record in `volta` feeds the line and the photos, while the full
 * execution, which carries the trail, is read by id only if the map or the stays at a base point
 * need it. `PercursoDaVolta` hands that document down to `MapaDaVolta`, which also works alone for
 * a caller that already holds an execution.
 */
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { MapaExecucao } from '@/data/mapa/MapaExecucao'
import { useTrilhaNasVias } from '@/data/mapa/vias/useTrilhaNasVias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { confirmacaoDoPonto } from '@/rondas/acompanhar/confirmacaoDoPonto'
import { FotosDaVolta } from '@/rondas/acompanhar/noite/FotosDaVolta'
import type { RondaSemTrilha } from '@/rondas/acompanhar/rondaSemTrilha'
import { pontosCobertos } from '@/rondas/baseamento/noitesDaRonda'
import { regraDaExecucao } from '@/rondas/fazer/rondaRegra'
import { ehPontoBase } from '@/rondas/programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '@/rondas/tipos'
import { LinhaDosPontos } from './LinhaDosPontos'
import { estadasDoPontoBase } from './voltas'

interface Props {
  volta: RondaSemTrilha
  ronda: Ronda
  agora: number
  /** Com o mapa e as fotos. */
  inteira: boolean
}

export function MapaDaVolta({ execucao, ronda, agora }: { execucao: ExecucaoRonda; ronda: Ronda; agora: number }) {
  const { nasVias } = useTrilhaNasVias(`ronda:${execucao.id}`, execucao.trilha)
  return (
    <MapaExecucao
      checkpoints={regraDaExecucao(execucao, ronda).checkpoints}
      execucao={execucao}
      cobertos={pontosCobertos(execucao, ronda, agora)}
      nasVias={nasVias}
      confirmacaoDoPonto={confirmacaoDoPonto}
      altura={320}
    />
  )
}

/** Os pontos de uma ronda feita; a trilha só se lê para o mapa, e para saber quanto se ficou num ponto base. */
export function PercursoDaVolta({ volta, ronda, agora, inteira }: Props) {
  // A base point needs the full execution even in the short form, because `estadasDoPontoBase`
  // works out the minutes at each point from it.
  const ehBase = ehPontoBase(ronda)
  // Passing null instead of an id means there is no document to ask for. The rest of the read
  // state stays in `leitura`, so the notice below can explain why nothing came.
  const { data: execucao, carregando, ...leitura } = useDoc('rondas_execucoes', inteira || ehBase ? volta.id : null)
  // Runs before the loading check and also in the short form, so `execucao` can be absent here and
  // `ronda` has to go along with it.
  const { checkpoints } = regraDaExecucao(execucao, ronda)
  if (carregando) return <Esqueleto linhas={1} altura="h-16" />
  return (
    <div className="flex flex-col gap-3">
      {checkpoints.length > 0 && (
        <LinhaDosPontos
          cps={checkpoints}
          execucao={volta}
          estadas={ehBase && execucao ? estadasDoPontoBase(ronda, execucao, agora) : undefined}
        />
      )}
      {inteira && execucao && <MapaDaVolta execucao={execucao} ronda={ronda} agora={agora} />}
      {inteira && !execucao && (
        <Aviso>{porQueNaoAparece(leitura, 'esta ronda', 'Este registro não existe mais.')}</Aviso>
      )}
      {inteira && <FotosDaVolta execucao={volta} clienteId={volta.clienteId ?? undefined} />}
    </div>
  )
}
