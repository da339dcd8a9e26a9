/*
 * Runs the screen of a route in progress: the list of posts, the steps of each one, and the
 * closing of the route. useRotaNaRua supplies the live execution, the position and the actions
 * that record things; this component decides what is in front, with aberta holding the one open
 * window and aVista the expanded post. A step opens a window, the window calls back into naRua,
 * and the changed execution flows down again to the cards. Closing goes through encerrar, which
 * either finishes or opens the window for what is still lacking, and a final panel reading feeds
 * back into that same path.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { ArrowLeft, CarFront, Flag } from 'lucide-react'
import { useState } from 'react'
import type { EstadoDaLeitura } from '@/data/leituras/estado'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { abrirCaminho } from '@/data/mapa/abrirCaminho'
import { distanciaEmMetros, posicaoValida } from '@/data/mapa/posicao'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Pagina } from '@/data/ui/pagina/Pagina'
import type { Veiculo } from '@/frota/tipos'
import type { PainelDaRota } from '@/frota/usos/kmDasRotas'
import { NovaVistoria } from '@/frota/vistoriar/NovaVistoria'
import { useAuth } from '@/sessao/contexto'
import { useRelatoriosDaRota } from '../acompanhar/relatorio/useRelatoriosDaRota'
import { lerModelo, type ModeloChecklist, type ModeloLido } from '../checklists/checklistMotor'
import { PreencherChecklist } from '../checklists/preencher/PreencherChecklist'
import type { LeituraDoPainel } from './CampoDoPainel'
import { ChegouAoPosto } from './ChegouAoPosto'
import { dentroDaCerca, podeContinuar } from './cerca'
import { guardarPainel } from './comecarRota'
import { FotosPresas } from './FotosPresas'
import { JanelaDoPasso, type PassoAberto } from './JanelaDoPasso'
import { PainelFinal, PedidoDeEncerrar } from './JanelasDoFim'
import { NoutroAparelho } from './NoutroAparelho'
import { PostoDaRota } from './PostoDaRota'
import { ProximoPosto } from './ProximoPosto'
import { checklistFeito, houveOcorrencia } from './passosDoPosto'
import { RelatorioDoPosto } from './RelatorioDoPosto'
import { useRotaNaRua } from './useRotaNaRua'
import {
  type ExecucaoVisita,
  type ParadaDaRota,
  type RotaDeVisita,
  visitaCompleta,
  visitaEmCurso,
} from './visitaEstado'

/**
 * One value for everything that can be open, so two windows can never overlap. The members with a
 * parada go to JanelaDoPasso, except the checklist, which takes the place of the whole page.
 */
type Aberta =
  | PassoAberto
  | { tipo: 'checklist'; parada: ParadaDaRota; modelo: ModeloLido }
  | { tipo: 'painel' | 'pedido' | 'devolucao' }

interface Props {
  execucao: ExecucaoVisita
  rota: RotaDeVisita
  /** Nulo enquanto não se leram. */
  veiculos: readonly Veiculo[] | null
  modelos: readonly ModeloChecklist[]
  /**
   * Tells an empty list still loading from one that is really empty; lerChecklist waits on it.
   */
  leituraDosModelos: EstadoDaLeitura
  aoVincularCarro: () => void
  aoVoltar: () => void
}

/** A rota que se está fazendo: um posto de cada vez, com o que cada um pede. */
export function RotaEmAndamento(props: Props) {
  // After this, aoVivo holds just the execucao from the props.
  const { rota, veiculos, modelos, leituraDosModelos, aoVincularCarro, aoVoltar, ...aoVivo } = props
  const notify = useToast()
  const { orgId } = useAuth()
  const naRua = useRotaNaRua({ execucao: aoVivo.execucao, rota, veiculos })
  // From here down the execution is the hook's, not the one in the props; mixing the two could
  // show a card and a window in different states.
  const { execucao, posicao, ocupado, obterGeo } = naRua
  const relatorios = useRelatoriosDaRota({ exec: execucao, rota })
  const [aberta, setAberta] = useState<Aberta | null>(null)
  // Null means he has touched nothing, so the screen picks the post; an empty string means he
  // closed them all; an id is the one he opened. The ?? below depends on this difference: with ||
  // a closed card would spring open again.
  const [aVista, setAVista] = useState<string | null>(null)
  // Its gravando covers the wait for the models as well, and marks every post as busy with the
  // checklist, unless a post has an action of its own running.
  const checklist = useGravacao()
  const fechar = () => setAberta(null)

  const visitas = new Map(execucao.visitas.map(visita => [visita.postoId, visita]))
  // With no position yet, he is inside nowhere.
  const dentro = (parada: ParadaDaRota) => !!posicao && dentroDaCerca(parada, posicao)
  // Null when there is no position or the post has no valid coordinates, so that no made-up
  // distance is shown.
  const distancia = (parada: ParadaDaRota) =>
    posicao && posicaoValida(parada) ? distanciaEmMetros(parada, posicao) : null
  // The post to announce as reached: inside its fence, not dismissed, and neither under way nor
  // complete. Fences can overlap, so the nearest wins: between posts at 60 m and 25 m, the second
  // is offered.
  const aqui = rota.paradas
    .filter(parada => {
      const visita = visitas.get(parada.postoId)
      const naoDisse = !naRua.dispensados.has(parada.postoId)
      return dentro(parada) && naoDisse && !visitaEmCurso(visita) && !visitaCompleta(visita)
    })
    .sort((a, b) => distancia(a)! - distancia(b)!)[0]
  const emCurso = execucao.visitas.find(visita => visitaEmCurso(visita))?.postoId
  // His own choice comes first, then the visit under way, then the post he has just reached.
  const aberto = aVista ?? emCurso ?? aqui?.postoId
  const completos = execucao.visitas.filter(visitaCompleta).length

  // The map opens directly in the tap, without waiting for the choice to be recorded. The empty
  // string folds all the cards, the one he is leaving included.
  function escolherProximo(parada: ParadaDaRota) {
    abrirCaminho(parada)
    setAVista('')
    void naRua.escolherProximo(parada)
  }

  async function iniciar(parada: ParadaDaRota) {
    // The card opens only if the visit did start; otherwise the screen stays as it was.
    if (await naRua.iniciarVisita(parada)) setAVista(parada.postoId)
  }

  // Runs the callback once the models have been read, with the post that was tapped. The step
  // button goes through checklist.gravar, which keeps it disabled meanwhile.
  const lerChecklist = useDepoisDeLer(leituraDosModelos, (parada: ParadaDaRota) => {
    // The visit's own model comes before the route's. A visit on m1 keeps m1 while it exists, even
    // if the route now says m2; with m1 gone, m2 is used.
    const modeloId = visitas.get(parada.postoId)?.checklist?.modeloId
    // Trocado na rota enquanto ele anda na rua, o de antes pode já não existir.
    const modelo = modelos.find(({ id }) => id === modeloId) ?? modelos.find(({ id }) => id === rota.checklistId)
    // Must stay ahead of setAberta: the modelo! there counts on a missing model having stopped
    // here.
    recusarSe(!modelo && 'O checklist desta rota não foi encontrado — avise a base (ele pode ter sido excluído).')
    // Quem está a meio segue com os itens que viu, mesmo que alguém mude o modelo.
    // O que se abriu enquanto os modelos não chegavam tem fotos e textos por guardar: não sai da frente por ele.
    setAberta(atual => atual ?? { tipo: 'checklist', parada, modelo: lerModelo(modelo!) })
    return null
  })

  // naRua.encerrar answers with the name of the window still needed, or with nothing. An empty
  // answer also clears aberta, so whatever was open closes.
  async function encerrar(painelFim?: PainelDaRota) {
    const falta = await naRua.encerrar(painelFim)
    setAberta(falta && { tipo: falta })
  }

  // If this reading was enough to close the route, it says so and closes the window. Otherwise the
  // same reading goes on to encerrar, which finds out what else is lacking, so he is not asked for
  // the panel twice.
  async function guardarPainelFinal(painel: PainelDaRota) {
    const { fechou } = await naRua.guardarPainelFinal(painel)
    if (fechou) {
      notify('🏁 Rota concluída — todos os postos completos e o km do painel registrado.')
      fechar()
    } else await encerrar(painel)
  }

  // Turns what was typed and photographed into a stored panel reading, then tries to close the
  // route with it. It throws instead of notifying, leaving the message to the window that called
  // it.
  async function fotografarPainel(leitura: LeituraDoPainel) {
    // The catch covers only the storing of the photo; a failure in guardarPainelFinal keeps its
    // own message.
    const painel = await guardarPainel(orgId!, execucao.id, 'fim', leitura).catch(erro => {
      const motivo = (erro as Error)?.message || 'erro desconhecido'
      throw new Error(`Não consegui guardar a foto do painel: ${motivo}. Tente de novo.`)
    })
    // guardarPainel gives null when the km or the photo is missing, and a route must not close on
    // half a reading.
    if (!painel) throw new Error('Falta a foto do painel.')
    await guardarPainelFinal(painel)
  }

  // Stays below all the hooks, which React needs to run in the same order on every render. Only
  // the page is swapped out: aVista and the rest of the state live on, so leaving the checklist
  // returns to the same card.
  if (aberta?.tipo === 'checklist') {
    const { parada, modelo } = aberta
    const { postoId, postoNome, clienteId, clienteNome } = parada
    return (
      <PreencherChecklist
        key={postoId}
        modelo={modelo}
        local={{ postoId, postoNome, clienteId, clienteNome }}
        visita={{ execId: execucao.id, postoId }}
        aoConcluir={resultado => void naRua.registrar(checklistFeito(parada, modelo, resultado))}
        aoSair={fechar}
      />
    )
  }

  return (
    <Pagina>
      <div className="mx-auto flex w-full max-w-2xl flex-col gap-4">
        <header className="flex items-center gap-3">
          <BotaoIcone title="Ver todas as rotas" onClick={aoVoltar}>
            <ArrowLeft aria-hidden size={20} />
          </BotaoIcone>
          <div className="min-w-0 flex-1">
            <h2 className="text-lg leading-tight font-semibold text-slate-900">{rota.nome || 'Rota de visitas'}</h2>
            <p className="text-sm text-slate-600">
              {completos} de {execucao.visitas.length} postos completos
              {execucao.veiculo && ` · ${execucao.veiculo.placa}`}
            </p>
          </div>
          <Botao variante="secundario" icone={<CarFront aria-hidden size={16} />} onClick={aoVincularCarro}>
            {execucao.veiculo ? 'Trocar de carro' : 'Vincular carro'}
          </Botao>
        </header>
        {naRua.semGps && <Aviso papel="status">{naRua.semGps}</Aviso>}
        {naRua.noutroAparelho && <NoutroAparelho aoSeguir={naRua.seguirComEste} />}
        <FotosPresas rotas={[{ rota, execucao }]} />
        {aqui && (
          <ChegouAoPosto
            parada={aqui}
            visita={visitas.get(aqui.postoId)!}
            ocupado={ocupado?.postoId === aqui.postoId}
            aoComecar={() => void iniciar(aqui)}
            aoDispensar={() => naRua.dispensar(aqui)}
          />
        )}
        {rota.paradas.map(parada => {
          // Tapping the open card stores an empty string, which folds it without letting the
          // automatic choice reopen it.
          const { postoId } = parada
          // A post with no visit in this execution gets no card. For a visit under way, dentro is
          // judged by podeContinuar, which forgives a vague reading; a post not yet begun needs a
          // position that places him inside.
          const visita = visitas.get(postoId)
          return (
            visita && (
              <PostoDaRota
                key={postoId}
                parada={parada}
                visita={visita}
                dentro={visitaEmCurso(visita) ? !!posicao && podeContinuar(parada, posicao) : dentro(parada)}
                distanciaM={distancia(parada)}
                permanenciaMinMin={rota.permanenciaMinMin}
                aberto={aberto === postoId}
                aoAbrir={() => setAVista(aberto === postoId ? '' : postoId)}
                ocupado={ocupado?.postoId === postoId ? ocupado.oQue : checklist.gravando ? 'checklist' : ''}
                aoIr={() => abrirCaminho(parada)}
                aoIniciar={() => void iniciar(parada)}
                aoFotografar={obrigacao => {
                  // The number of photos that still fit goes along to the window; zero opens
                  // nothing.
                  const cabem = naRua.fotosQueCabem(parada, obrigacao)
                  if (cabem) setAberta({ tipo: 'fotos', parada, obrigacao, cabem })
                }}
                aoAbrirChecklist={() => void checklist.gravar(() => lerChecklist(parada))}
                aoRegistrarOcorrencia={respondendo => setAberta({ tipo: 'ocorrencia', parada, respondendo })}
                aoResponderOcorrencia={resposta => void naRua.registrar(houveOcorrencia(parada, resposta))}
                aoResumir={() => setAberta({ tipo: 'resumo', parada })}
                aoAssinar={() => setAberta({ tipo: 'assinatura', parada })}
                rodape={
                  <>
                    <RelatorioDoPosto parada={parada} visita={visita} relatorios={relatorios} />
                    <ProximoPosto
                      execucao={execucao}
                      paradas={rota.paradas}
                      menos={postoId}
                      posicao={posicao}
                      aoEscolher={escolherProximo}
                    />
                  </>
                }
              />
            )
          )
        })}
        <Botao
          variante={completos === execucao.visitas.length ? 'primario' : 'secundario'}
          icone={<Flag aria-hidden size={18} />}
          className="min-h-12"
          onClick={() => void encerrar()}
        >
          Encerrar a rota
        </Botao>
      </div>

      {aberta && 'parada' in aberta && (
        <JanelaDoPasso
          aberto={aberta}
          visita={visitas.get(aberta.parada.postoId)}
          supervisorNome={execucao.supervisorNome}
          naRua={naRua}
          aoFechar={fechar}
        />
      )}
      {aberta?.tipo === 'painel' && (
        <PainelFinal
          execucao={execucao}
          obterGeo={obterGeo}
          aoGuardar={fotografarPainel}
          aoDevolver={() => setAberta({ tipo: 'devolucao' })}
          aoFechar={fechar}
        />
      )}
      {aberta?.tipo === 'devolucao' && execucao.veiculo && (
        <NovaVistoria
          veiculoInicial={execucao.veiculo.veiculoId}
          tipoInicial="Devolução"
          conhecidas={[]}
          aoFechar={fechar}
          aoRegistrar={(vistoriaId, { km, fotoPainel, em }) => {
            // Closes first, because guardarPainelFinal may go on to open another window, which
            // must find the place free.
            fechar()
            notify('Devolução registrada — a frota já sabe que o carro voltou.')
            // The return may come without a km, and then the route is left open; a km of 0 is a
            // reading like any other. The inspection serves as the source, so a missing photo
            // becomes an empty string instead of an error.
            if (km !== null)
              guardarPainelFinal({ km, foto: fotoPainel ?? '', em, fonte: 'vistoria', vistoriaId }).catch(erro =>
                notify((erro as Error).message, 'error'),
              )
          }}
        />
      )}
      {aberta?.tipo === 'pedido' && (
        <PedidoDeEncerrar
          incompletos={execucao.visitas.length - completos}
          aoPedir={naRua.mandarPedido}
          aoFechar={fechar}
        />
      )}
    </Pagina>
  )
}
