/*
 * Shows one execution of a round, live or finished. DetalhesDaRonda loads the document and settles
 * the loading and missing cases, so that Detalhes can count on having it. From there the rule type
 * splits the view: a stay at a base gets PontoBase, which also reads the neighbouring executions,
 * and other rounds get the strip of checkpoints. The map, the device events and the photos are
 * common to both.
 */
import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { somarDias } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { MapaExecucao } from '@/data/mapa/MapaExecucao'
import { useTrilhaNasVias } from '@/data/mapa/vias/useTrilhaNasVias'
import { ParaConferir } from '@/data/offline/ParaConferir'
import type { PorqueSemRosto } from '@/data/rosto/autorizacao'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { BaseamentoDoDia } from '../baseamento/BaseamentoDoDia'
import { noiteDaExecucao, pontosCobertos } from '../baseamento/noitesDaRonda'
import { CartaoDaBaseAoVivo } from '../fazer/CartaoDaBaseAoVivo'
import { regraDaExecucao } from '../fazer/rondaRegra'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { AlteracoesDaVolta } from './AlteracoesDaVolta'
import { confirmacaoDoPonto } from './confirmacaoDoPonto'
import { EventosDoAparelho } from './EventosDoAparelho'
import { FitaDePontos } from './FitaDePontos'
import { FotosDaVolta } from './noite/FotosDaVolta'

interface Props {
  execucaoId: string
  /** Ausente quando a ronda já não existe: vale a regra que a execução guardou. */
  ronda: Ronda | undefined
  /**
   * The current time in milliseconds; it also serves as the end of an execution that has not
   * finished.
   */
  agora: number
}

/** Uma ronda, enquanto se faz ou depois: o caminho, os pontos e o que houve com o celular. */
export function DetalhesDaRonda({ execucaoId, ...resto }: Props) {
  const { data: execucao, carregando, erro, semCopia } = useDoc('rondas_execucoes', execucaoId)
  if (carregando) return <Esqueleto linhas={3} altura="h-24" />
  // Reached once loading is over, so an absent document means a failed read, no copy on this
  // device or a deleted record; the message is chosen from those.
  if (!execucao)
    return <Aviso>{porQueNaoAparece({ erro, semCopia }, 'esta ronda', 'Este registro não existe mais.')}</Aviso>
  return <Detalhes execucao={execucao} {...resto} />
}

type PropsDosDetalhes = Omit<Props, 'execucaoId'> & { execucao: ExecucaoRonda }

/** Se a viatura está no ponto, e como se passou cada janela daquela noite, também com quem a rendeu. */
function PontoBase({ ronda, execucao, agora }: PropsDosDetalhes) {
  // The night can differ from the calendar day of the clock, so it is worked out from the
  // execution and its rule, and the queries below are centred on it.
  const dataISO = noiteDaExecucao(execucao, ronda, agora)
  // Reads one day to each side, since executions that bear on this night may be dated next to it:
  // for the night of 2026-11-30, from the 29th to 1 December. Filtering by rondaId also brings
  // those of whoever took over the post.
  const { data: porPerto, carregando } = useCollection(
    'rondas_execucoes',
    onde('rondaId', '==', execucao.rondaId),
    onde('data', '>=', somarDias(dataISO, -1)),
    onde('data', '<=', somarDias(dataISO, 1)),
  )
  const aoVivo = ronda && execucao.status === 'em_andamento'
  // Hooks must run in the same order on every render, so when nothing is live the collection is
  // swapped for semColecao instead of skipping the call.
  const { data: deQuemAFaz } = useCollection(
    aoVivo ? 'equipe_localizacoes' : semColecao,
    onde(idDoDocumento(), '==', execucao.iniciadaPorUid),
  )
  // The execution on screen may be absent from the query result, for instance while it loads, so
  // it is added by hand. The check by id keeps it from being counted twice.
  const data = porPerto.some(({ id }) => id === execucao.id) ? porPerto : [...porPerto, execucao]
  return (
    <>
      {aoVivo && <CartaoDaBaseAoVivo ronda={ronda} execucao={execucao} posicaoDaEquipe={deQuemAFaz[0]} />}
      {carregando ? (
        <Esqueleto linhas={2} altura="h-16" />
      ) : (
        <BaseamentoDoDia
          ronda={ronda ?? execucao.regra}
          execucoes={data}
          dataISO={dataISO}
          agoraMs={agora}
          justificativas={data.flatMap(({ justificativasBase }) => justificativasBase ?? [])}
        />
      )}
    </>
  )
}

/**
 * Record requires a text for each reason, so a new one in PorqueSemRosto fails type checking until
 * it is worded here.
 */
const ASSINOU: Readonly<Record<PorqueSemRosto, string>> = {
  camera: 'câmera indisponível',
  rosto: 'rosto não reconhecido',
}

function Detalhes({ execucao, ronda, agora }: PropsDosDetalhes) {
  // The round may no longer exist, so the checkpoints come from regraDaExecucao, which is given
  // both the execution and the round.
  const { checkpoints } = regraDaExecucao(execucao, ronda)
  const { nasVias } = useTrilhaNasVias(`ronda:${execucao.id}`, execucao.trilha)
  // Taken from the rule saved with the execution, so changing the round's type later does not
  // change how this one is shown.
  const ehBase = execucao.regra?.tipo === 'permanencia'
  // The device events are limited to the execution's own span. Without a readable start the window
  // opens at 0, which cuts nothing off, and without an end it runs up to agora.
  return (
    <div className="flex flex-col gap-4">
      <ParaConferir pontos={execucao.paraConferir ?? []} />
      {ehBase && <PontoBase ronda={ronda} execucao={execucao} agora={agora} />}
      {!ehBase && <FitaDePontos pontos={checkpoints} passagens={execucao.passagens} />}
      <MapaExecucao
        checkpoints={checkpoints}
        execucao={execucao}
        cobertos={pontosCobertos(execucao, ronda, agora)}
        nasVias={nasVias}
        confirmacaoDoPonto={confirmacaoDoPonto}
        altura={320}
      />
      {execucao.semRosto && (
        <p className="text-sm text-slate-700">
          <span className="font-medium text-slate-900">Assinou:</span> {ASSINOU[execucao.semRosto]}
        </p>
      )}
      {execucao.justificativa && (
        <p className="text-sm text-slate-700">
          <span className="font-medium text-slate-900">Motivo:</span> {execucao.justificativa}
        </p>
      )}
      <EventosDoAparelho
        execucoes={[execucao]}
        deMs={paraMs(execucao.iniciadaEm) ?? 0}
        ateMs={paraMs(execucao.finalizadaEm) ?? agora}
      />
      {!!execucao.alteracoes?.length && <AlteracoesDaVolta execucaoId={execucao.id} />}
      <FotosDaVolta execucao={execucao} />
    </div>
  )
}
