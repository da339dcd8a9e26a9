import { onde } from '@nuvem/cliente/banco'
import { horaDoInstante, paraMs } from '@/data/calendario/fuso'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { MapaExecucao } from '@/data/mapa/MapaExecucao'
import { useTrilhaNasVias } from '@/data/mapa/vias/useTrilhaNasVias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { CartaoDaBaseAoVivo } from '../fazer/CartaoDaBaseAoVivo'
import { PainelDasJanelas } from '../fazer/PainelDasJanelas'
import { regraDaExecucao } from '../fazer/rondaRegra'
import { periodoDasNoites } from '../programar/rondaProgramacao'
import type { ExecucaoRonda, Ronda } from '../tipos'
import { confirmacaoDoPonto } from './confirmacaoDoPonto'
import { EventosDoAparelho } from './EventosDoAparelho'
import { FitaDePontos } from './FitaDePontos'
import { FotosDaVolta } from './noite/FotosDaVolta'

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

/** Se a viatura está no ponto, e quanto de cada janela já se cumpriu, também com quem a rendeu. */
function BaseAgora({ ronda, execucao }: { ronda: Ronda; execucao: ExecucaoRonda }) {
  const { de } = periodoDasNoites(execucao.data)
  const { data } = useCollection('rondas_execucoes', onde('rondaId', '==', ronda.id), onde('data', '>=', de))
  return (
    <div className="grid gap-4 sm:grid-cols-2">
      <CartaoDaBaseAoVivo ronda={ronda} execucao={execucao} />
      <PainelDasJanelas ronda={ronda} execucaoAtiva={execucao} execucoes={data} compacto />
    </div>
  )
}

function Detalhes({ execucao, ronda, agora }: Omit<Props, 'execucaoId'> & { execucao: ExecucaoRonda }) {
  const { checkpoints } = regraDaExecucao(execucao, ronda)
  const { nasVias } = useTrilhaNasVias(`ronda:${execucao.id}`, execucao.trilha)
  const ehBase = execucao.regra?.tipo === 'permanencia'
  const emCurso = execucao.status === 'em_andamento'
  return (
    <div className="flex flex-col gap-4">
      {ehBase && emCurso && ronda && <BaseAgora ronda={ronda} execucao={execucao} />}
      {!ehBase && <FitaDePontos pontos={checkpoints} passagens={execucao.passagens} />}
      <MapaExecucao
        checkpoints={checkpoints}
        execucao={execucao}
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
