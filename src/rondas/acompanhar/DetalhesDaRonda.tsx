import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { useDoc } from '@/data/leituras/ganchos'
import { MapaExecucao } from '@/data/mapa/MapaExecucao'
import { useTrilhaNasVias } from '@/data/mapa/vias/useTrilhaNasVias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { minutoDoDia, situacaoNoPontoAgora } from '../baseamento/pontoBase'
import { regraDaExecucao } from '../fazer/rondaRegra'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { confirmacaoDoPonto } from './confirmacaoDoPonto'
import { EventosDoAparelho } from './EventosDoAparelho'
import { FitaDePontos } from './FitaDePontos'
import { FotosDaVolta } from './noite/FotosDaVolta'
import { dizerSituacaoDaBase } from './situacaoDaBase'

interface Props {
  execucaoId: string
  /** Ausente quando a ronda já não existe: vale a regra que a execução guardou. */
  ronda: Ronda | undefined
  agora: number
}

/** Uma ronda, enquanto se faz ou depois: o caminho, os pontos e o que houve com o celular. */
export function DetalhesDaRonda({ execucaoId, ...resto }: Props) {
  const { data: execucao, loading, error } = useDoc('rondas_execucoes', execucaoId)
  if (loading) return <Esqueleto linhas={3} altura="h-24" />
  if (!execucao) return <Aviso>{error ? 'Não consegui ler esta ronda.' : 'Este registro não existe mais.'}</Aviso>
  return <Detalhes execucao={execucao} {...resto} />
}

function Detalhes({ execucao, ronda, agora }: Omit<Props, 'execucaoId'> & { execucao: ExecucaoRonda }) {
  const { checkpoints, janelasBase } = regraDaExecucao(execucao, ronda)
  const { nasVias } = useTrilhaNasVias(`ronda:${execucao.id}`, execucao.trilha)
  const ehBase = execucao.regra?.tipo === 'permanencia'
  const naBase =
    ehBase && execucao.status === 'em_andamento'
      ? situacaoNoPontoAgora({
          janelas: janelasBase,
          pontos: checkpoints,
          trilha: execucao.trilha,
          ultimaPosicao: execucao.ultimaPosicao,
          agoraMs: agora,
          minutosDoDia: minutoDoDia(agora),
        })
      : null
  const dito = naBase && dizerSituacaoDaBase(naBase)
  return (
    <div className="flex flex-col gap-4">
      {dito && <Selo tom={dito.tom}>{dito.texto}</Selo>}
      {!ehBase && <FitaDePontos pontos={checkpoints} passagens={execucao.passagens} />}
      <MapaExecucao
        checkpoints={checkpoints}
        execucao={execucao}
        cobertos={naBase?.pontoAtual ? [naBase.pontoAtual.id] : []}
        nasVias={nasVias}
        confirmacaoDoPonto={confirmacaoDoPonto}
        altura={320}
      />
      {execucao.justificativa && (
        <p className="text-sm text-slate-700">
          <span className="font-medium text-slate-900">Motivo:</span> {execucao.justificativa}
        </p>
      )}
      {!!execucao.justificativasBase?.length && (
        <section className="text-sm text-slate-700">
          <h4 className="font-medium text-slate-900">O que o vigilante explicou</h4>
          <ul className="mt-1 flex flex-col gap-1">
            {execucao.justificativasBase.map(({ em, texto, por }) => (
              <li key={em}>
                {horaDoInstante(em)} — {texto}
                {por && ` (${por})`}
              </li>
            ))}
          </ul>
        </section>
      )}
      <EventosDoAparelho
        execucoes={[execucao]}
        deMs={paraMs(execucao.iniciadaEm) ?? 0}
        ateMs={paraMs(execucao.finalizadaEm) ?? agora}
      />
      <FotosDaVolta execucao={execucao} />
    </div>
  )
}
