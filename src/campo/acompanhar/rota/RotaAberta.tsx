/*
 * Shows one execution of a visiting route: header, closing decision, figures, stops, map, reports
 * and photos. The outer component reads the execution and then the route it points to, settles
 * loading, failure and absence, and mounts the inner one when there is an execution to show. The
 * inner component rebuilds the stops as they were for that day and hands this same list to the
 * stops, the map, the reports and the photos, so they agree on order and client.
 */
import { ArrowLeft } from 'lucide-react'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { MapaExecucao } from '@/data/mapa/MapaExecucao'
import { ParaConferir } from '@/data/offline/ParaConferir'
import { naData } from '@/data/passado/passado'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { Posto } from '@/escalas/tipos'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { formatarKm } from '@/frota/regras/valores'
import { kmEmTexto } from '@/frota/usos/textos'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { lerExecucaoVisita, lerRotaDeVisita } from '../../visitar/leitura'
import { comOCombinado, comOsPostosDeHoje } from '../../visitar/rotasDoDia'
import { SeloDaRota } from '../../visitar/SeloDaRota'
import {
  type ExecucaoVisita,
  fotosDoItem,
  horaDaVisita,
  type ParadaDaRota,
  type RotaDeVisita,
  visitaCompleta,
  visitaIncompleta,
} from '../../visitar/visitaEstado'
import { kmDaRota } from '../../visitar/visitaFrota'
import { fotoEhDaVisita, kmEntrePaineis, lerPainelDaRota } from '../../visitar/visitaPainel'
import { FotosEmGrade } from '../FotosEmGrade'
import { useRelatoriosDaRota } from '../relatorio/useRelatoriosDaRota'
import { DecisaoDoEncerramento } from './DecisaoDoEncerramento'
import { PostosEmLinha } from './PostosEmLinha'
import { RelatoriosDosPostos } from './RelatoriosDosPostos'

/**
 * Limit given to the grid of route photos. The heading counts them all: with 40 photos it says 40,
 * while the grid receives a maximum of 24.
 */
const MINIATURAS = 24

interface Props {
  id: string
  aoVoltar: () => void
}

/** Uma rota que se está fazendo, ou que se fez, vista da central. */
export function RotaAberta({ id, aoVoltar }: Props) {
  const { data: guardada, carregando, erro: falha, semCopia } = useDoc('visitas_execucoes', id)
  // The route id is known after the first reading, but a hook cannot be called conditionally, so
  // `semColecao` takes the collection's place until there is an id, and also when the execution
  // has no route.
  const rota = useDoc(guardada?.rotaId ? 'rotas_visitas' : semColecao, guardada?.rotaId ?? '')
  if (carregando || rota.carregando) return <Esqueleto linhas={6} altura="h-16" />
  // The execution's failure takes precedence, since the second reading depends on the first.
  const erro = falha ?? rota.erro
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler esta rota')} />
  // Tested after loading and failure, so an absent document is not mistaken for one still on its
  // way or one that could not be read.
  if (!guardada)
    return (
      <Vazio
        titulo={porQueNaoAparece({ semCopia }, 'esta rota')}
        acao={<Botao onClick={aoVoltar}>Ver as rotas de hoje</Botao>}
      />
    )
  // A component apart, because the returns above would otherwise come before its hooks and change
  // their order between renders.
  return (
    <Rota
      execucao={lerExecucaoVisita(guardada, id)}
      rota={lerRotaDeVisita(rota.data, guardada.rotaId)}
      aoVoltar={aoVoltar}
    />
  )
}

/** O relatório é de quem era cliente nesse dia, e a rota só diz o de agora. */
function comOClienteDoDia(parada: ParadaDaRota, posto: Posto | undefined, { data }: ExecucaoVisita): ParadaDaRota {
  // A post missing from the visible list has no history to consult, so the stop keeps its own
  // client. For a known post, an empty client on that day becomes null, the form that the
  // comparison below expects.
  const clienteId = posto ? naData(posto, data).clienteId || null : parada.clienteId
  // The name belongs to the client being replaced, so it is dropped with it: a stop of client A
  // that was B's on that day becomes clienteId B with clienteNome null. When the client is the
  // same, the stop is returned untouched.
  return clienteId === parada.clienteId ? parada : { ...parada, clienteId, clienteNome: null }
}

function Rota({ execucao, rota, aoVoltar }: { execucao: ExecucaoVisita; rota: RotaDeVisita; aoVoltar: () => void }) {
  const { data } = usePostosVisiveis()
  const postos = mapaPorId(data)
  // The helper works on lists, so the route goes in as a list of one and the first result is
  // taken. The `!` on the next line relies on one route coming out for the one put in.
  const [comoSeFez] = comOsPostosDeHoje([comOCombinado({ rota, execucao })], data)
  // The client of the day is applied last, over the stops already merged, so that neither earlier
  // step can put the present client back.
  const paradas = comoSeFez!.rota.paradas.map(parada => comOClienteDoDia(parada, postos.get(parada.postoId), execucao))
  // The reports receive the route with the adjusted stops in place of its own; passing `rota` as
  // it was read would address them to the client of now.
  const relatorios = useRelatoriosDaRota({
    exec: execucao,
    rota: { ...rota, paradas },
    cidadeDoPosto: postoId => postos.get(postoId)?.municipio,
  })
  // Indexed by post for the lookups below. If a post appeared twice, the later visit would be the
  // one kept.
  const visitas = new Map(execucao.visitas.map(visita => [visita.postoId, visita]))
  const inicio = lerPainelDaRota(execucao.painelInicio)
  const fim = lerPainelDaRota(execucao.painelFim)
  // Null when there is no distance to show. The figure below tests for null and not for a falsy
  // value, so a distance of 0 km still appears.
  const doPainel = kmEntrePaineis(inicio, fim)
  // Follows the order of the stops, then of the obligations within the visit, and the titles carry
  // the post, the obligation and the time. Stops without a visit add nothing, and paths that do
  // not belong to this execution are filtered out.
  const fotos = paradas.flatMap(({ postoId, postoNome }) =>
    (visitas.get(postoId)?.obrigacoes ?? []).flatMap(obrigacao =>
      fotosDoItem(obrigacao)
        .filter(caminho => fotoEhDaVisita(caminho, execucao.id))
        .map(caminho => ({
          caminho,
          titulo: `${postoNome} — ${obrigacao.nome} (${horaDaVisita(obrigacao.feitaEm)})`,
        })),
    ),
  )
  // The completed figure counts the execution's visits, not the stops: 3 complete among 5 visits
  // reads '3 de 5'. In the map's passages, a visit without an arrival time returns an empty array,
  // which `flatMap` removes, so a post not yet reached does not count as passed. The panel section
  // appears with either reading present; the missing one leaves no photo and no text.
  return (
    <div className="flex flex-col gap-4">
      <header className="flex flex-wrap items-center gap-x-3 gap-y-2">
        <BotaoIcone title="Ver todas as rotas" onClick={aoVoltar}>
          <ArrowLeft aria-hidden size={20} />
        </BotaoIcone>
        <div className="min-w-0 flex-1 basis-48">
          <h2 className="text-lg leading-tight font-semibold text-slate-900">
            {execucao.rotaNome || 'Rota de visitas'}
          </h2>
          <p className="text-sm text-slate-600">
            {[execucao.supervisorNome, diaBr(execucao.data)].filter(Boolean).join(' · ')}
          </p>
        </div>
        <SeloDaRota execucao={execucao} />
      </header>
      <ParaConferir pontos={execucao.paraConferir ?? []} />
      <DecisaoDoEncerramento execucao={execucao} paradas={paradas} />
      <Indicadores
        itens={[
          {
            rotulo: 'Postos completos',
            valor: `${execucao.visitas.filter(visitaCompleta).length} de ${execucao.visitas.length}`,
          },
          { rotulo: 'Começou', valor: dataHoraBr(execucao.iniciadaEm) || '—' },
          { rotulo: 'Terminou', valor: dataHoraBr(execucao.finalizadaEm) || '—' },
          {
            rotulo: 'Km pelo GPS',
            valor: formatarKm(kmDaRota(execucao)),
            ...(doPainel !== null && { apoio: `${kmEmTexto(doPainel)} no painel` }),
          },
        ]}
      />
      <section className="cartao">
        <PostosEmLinha
          paradas={paradas}
          visitas={visitas}
          minimo={execucao.permanenciaMinMin}
          aoAbrirRelatorio={parada => void relatorios.abrir(parada)}
        />
      </section>
      <MapaExecucao
        checkpoints={paradas.map(({ postoId, postoNome, lat, lng, raioM, ordem }) => ({
          id: postoId,
          nome: postoNome,
          lat,
          lng,
          raioM,
          ordem,
        }))}
        execucao={{
          id: execucao.id,
          status: execucao.status,
          funcionarioNome: execucao.supervisorNome,
          modoDeslocamento: execucao.modoDeslocamento,
          trilha: execucao.trilha,
          ultimaPosicao: execucao.ultimaPosicao,
          passagens: execucao.visitas.flatMap(({ postoId, chegadaEm }) =>
            chegadaEm ? { checkpointId: postoId, em: chegadaEm } : [],
          ),
        }}
        incompletos={execucao.visitas.filter(visitaIncompleta).map(({ postoId }) => postoId)}
      />
      <RelatoriosDosPostos execucao={execucao} paradas={paradas} visitas={visitas} relatorios={relatorios} />
      {(inicio || fim) && (
        <section className="cartao flex flex-col gap-3">
          <h3 className="font-semibold text-slate-900">
            Painel do carro {execucao.veiculo && <Selo>{execucao.veiculo.placa}</Selo>}
          </h3>
          <FotosEmGrade
            fotos={[
              { painel: inicio, quando: 'Saída' },
              { painel: fim, quando: 'Volta' },
            ].flatMap(({ painel, quando }) =>
              painel?.foto ? { caminho: painel.foto, titulo: `${quando}: ${kmEmTexto(painel.km)}` } : [],
            )}
          />
          <p className="text-sm text-slate-600">
            {[inicio && `Saída: ${kmEmTexto(inicio.km)}`, fim && `Volta: ${kmEmTexto(fim.km)}`]
              .filter(Boolean)
              .join(' · ')}
          </p>
        </section>
      )}
      {fotos.length > 0 && (
        <section className="cartao">
          <h3 className="mb-3 font-semibold text-slate-900">Fotos da rota ({fotos.length})</h3>
          <FotosEmGrade fotos={fotos} maximo={MINIATURAS} />
        </section>
      )}
    </div>
  )
}
