/*
 * Keeps one visit route going on the phone, fed by two streams: position readings and the steps a
 * person takes. Each reading enters through seguir, which updates the visits, the trail and the
 * position shown on the map. Steps at a post go through registrar, which wraps the work in fazer
 * for the notices and saves with gravarVisita and gravar. Both streams decide on comoEsta, the
 * live route with this phone's unanswered changes laid over it, and never on the rendered
 * execucao. Refs hold what must survive between readings without causing a render. Either stream
 * can close the route by itself once fechaSozinha agrees.
 */
import { vibrar } from '@nuvem/cliente/aparelho'
import { useRef, useState } from 'react'
import { useIntervaloDaPosicaoMs } from '@/cadastro/organizacao/intervaloDaPosicao'
import { agoraEmISO, agoraEmMs } from '@/data/calendario/fuso'
import { descartarDaFila, enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { useAcompanharPosicao } from '@/data/mapa/useAcompanharPosicao'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { assumirRecusa } from '@/data/offline/pendencias'
import { temServidor } from '@/data/offline/useTemServidor'
import { comInicialMaiuscula, comPontoFinal } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import type { Veiculo } from '@/frota/tipos'
import type { PainelDaRota } from '@/frota/usos/kmDasRotas'
import { useAuth } from '@/sessao/contexto'
import { MAXIMO_DE_FOTOS_POR_ITEM } from '../checklists/limites'
import { dentroDaCerca, provaDeLugar } from './cerca'
import { caminhoDaFotoDaVisita, gravarPosicao, type MudancaDaRota, mudarExecucao, seguirComEste } from './gravarRota'
import { seguidaNoutroAparelho } from './NoutroAparelho'
import type { Passo } from './passosDoPosto'
import { comOTempoPorProvar, fechaSozinha, memoriaNova, seguirPosicao } from './seguirPosicao'
import { useRotaNoTelefone } from './useRotaNoTelefone'
import {
  type ExecucaoVisita,
  execucaoCompleta,
  iniciarOuRetomarVisita,
  type ParadaDaRota,
  pedirEncerramento,
  proximaParada,
  type RotaDeVisita,
  type VisitaAoPosto,
} from './visitaEstado'

const ESPERA_DA_GRAVACAO_MS = 2_500
/**
 * Oldest reading that may still prove presence: one of exactly 60 s passes, one of 61 s is
 * refused.
 */
const VALIDADE_DA_POSICAO_MS = 60_000
const CHEGOU = [200, 100, 200]
const SAIU_CEDO = [400, 150, 400]

const CONCLUIDA = '🏁 Rota concluída — todos os postos completos!'

/** O servidor recusou: a frase já é a que se diz. */
class GravacaoRecusada extends Error {}

const recusouGravar = (rotulo: string): string =>
  `O servidor recusou gravar ${rotulo}. Atualize a tela e tente de novo.`

/**
 * The step being saved and the post it belongs to, so the screen can show where work is under way;
 * null when registrar is idle.
 */
export interface Ocupado {
  postoId: string
  oQue: string
}

interface Props {
  execucao: ExecucaoVisita
  rota: RotaDeVisita
  /** Nulo enquanto não se leram. */
  veiculos: readonly Veiculo[] | null
}

/** Uma rota em andamento neste telefone: o que a posição faz com ela, e cada passo que a pessoa registra. */
export function useRotaNaRua({ execucao: aoVivo, rota, veiculos }: Props) {
  const notify = useToast()
  const { ator, orgId } = useAuth()
  // execucao is for drawing. Code that runs after an await should call comoEsta or visitaDe again,
  // since the route may have changed meanwhile.
  const { execucao, comoEsta, visitaDe, faltaOPainel, juntarVisitas } = useRotaNoTelefone(aoVivo, rota, veiculos)
  const [posicao, setPosicao] = useState<PosicaoDoAparelho | null>(null)
  const [semGps, setSemGps] = useState('')
  const [ocupado, setOcupado] = useState<Ocupado | null>(null)
  // The dismissed posts live in a ref, and changing a ref draws nothing; bumping this counter
  // does.
  const [, redesenhar] = useState(0)
  // What one reading leaves for the next, such as suspected departures, plus the dismissed posts.
  // It is lost when the hook unmounts.
  const memoria = useRef(memoriaNova())
  // Kept beside the state so that a gesture reads the latest position at the moment it runs, and
  // with lidaEm, this phone's time of arrival, to judge its age.
  const ultimaPosicao = useRef<(PosicaoDoAparelho & { lidaEm: number }) | null>(null)
  const intervaloMs = useIntervaloDaPosicaoMs()
  // Starting at zero makes the first reading pass the interval check.
  const enviadaEm = useRef(0)
  const { id } = execucao

  const concluida = () => ({ status: 'concluida', finalizadaEm: agoraEmISO() }) as const
  /** Com as visitas, o servidor sabe que já se pediu o encerramento, e guarda o resto em vez de recusar tudo. */
  const fim = () => ({ ...juntarVisitas([]).campos, ...concluida() })

  /** Responde se chegou ao servidor; sem sinal, fica no aparelho. Lança quando ele recusa. */
  async function gravar(
    campos: MudancaDaRota,
    { rotulo, lugar = rota.nome, recusa = recusouGravar(rotulo) }: { rotulo: string; lugar?: string; recusa?: string },
    aoResponder = () => {},
  ): Promise<boolean> {
    const gravacao = mudarExecucao(id, campos)
    // Runs on acceptance and on refusal, whenever the answer comes, even long after gravar has
    // returned false for lack of signal. That is why local copies are released here and not after
    // the await.
    gravacao.then(aoResponder, aoResponder)
    // A recusa fica à vista com o nome do posto, para quem já está no seguinte.
    const nome = [comInicialMaiuscula(rotulo), lugar].filter(Boolean).join(' — ')
    const { sincronizado, rejeitado } = await gravarComPendencia(gravacao, ESPERA_DA_GRAVACAO_MS, nome)
    if (rejeitado) throw new GravacaoRecusada(recusa)
    return sincronizado
  }

  async function gravarVisita(
    visita: VisitaAoPosto,
    { daRota, ...como }: { rotulo: string; lugar: string; recusa?: string; daRota?: MudancaDaRota },
  ) {
    // Must come before the closing check: it puts the new visit among the local ones, so comoEsta
    // already counts it and the last step of the last post can close the route.
    const { campos, largar } = juntarVisitas([visita])
    const fecha = fechaSozinha(comoEsta(), faltaOPainel(comoEsta()))
    // The closing fields travel in the same change as the visit that completed the route.
    const chegou = await gravar({ ...daRota, ...campos, ...(fecha && concluida()) }, como, largar)
    return { chegou, fecha }
  }

  // A posição

  function seguir(lida: PosicaoDoAparelho) {
    const agora = agoraEmMs()
    // Stored before the early return below, so the map and iniciarVisita have a fresh position
    // even when this device is not following the route.
    ultimaPosicao.current = { ...lida, lidaEm: agora }
    setPosicao(lida)
    setSemGps('')
    const atual = comoEsta()
    // Suspected departures are dropped here. If they stayed, a suspicion from before another
    // device took over could be confirmed by a reading hours later, with a departure that did not
    // happen then.
    if (atual.status !== 'em_andamento' || seguidaNoutroAparelho(atual)) return memoria.current.saidas.clear()
    const { chegouA, relampagos, visitas, ponto } = seguirPosicao(memoria.current, {
      execucao: atual,
      rota,
      posicao: lida,
      agora,
    })
    if (chegouA.length) vibrar(CHEGOU)
    for (const { postoNome, minutos } of relampagos) {
      vibrar(SAIU_CEDO)
      notify(
        `⚡ Você ficou só ${minutos} min em ${postoNome} — o mínimo é ${rota.permanenciaMinMin} min. A central é avisada.`,
      )
    }
    // Entre dois pontos da trilha, a posição só serve a quem a está vendo no mapa: sem rede, não se guarda.
    const mostrar = agora - enviadaEm.current >= intervaloMs && temServidor()
    // A changed visit or a trail point is written regardless of interval and network. A bare
    // position needs both: with 30 s, a reading 20 s after the last write stops here and one at 40
    // s goes on.
    if (!visitas && !ponto && !mostrar) return
    // Trail points and visit changes restart the interval too, as they also carry the position.
    enviadaEm.current = agora
    // Compares by identity and index, so it depends on seguirPosicao returning untouched visits as
    // the same objects in the same order. A needless copy would be kept as a local change and hide
    // newer live data until the server answers.
    const mudadas = visitas?.filter((visita, i) => visita !== atual.visitas[i])
    const { campos, largar } = mudadas ? juntarVisitas(mudadas) : { campos: {}, largar: () => {} }
    const fecha = fechaSozinha(comoEsta(), faltaOPainel(comoEsta()))
    const { lat, lng, precisaoM } = lida
    // Not awaited, so readings are not held up by a slow network. The position is merged after the
    // visit fields, and the closing fields last.
    gravarPosicao(atual, ponto, {
      ...campos,
      ultimaPosicao: { lat, lng, precisaoM: Math.round(precisaoM), em: new Date(agora).toISOString() },
      ...(fecha && concluida()),
    }).then(largar, erro => {
      // After a refusal the local copies go too; otherwise comoEsta would keep showing changes the
      // server did not take.
      largar()
      assumirRecusa(erro)
      console.error('[rota] gravação da posição recusada', erro)
    })
    if (fecha) notify(CONCLUIDA)
  }

  useAcompanharPosicao({
    titulo: 'Rota de visitas',
    mensagem: 'A sua posição é seguida enquanto a rota está aberta.',
    paraQue: 'a rota de visitas',
    aoLer: seguir,
    aoFalhar: setSemGps,
  })

  // Chegar e partir

  async function iniciarVisita(parada: ParadaDaRota): Promise<boolean> {
    const recusar = (frase: string) => {
      notify(frase, 'error')
      return false
    }
    const visita = visitaDe(parada)
    if (!visita) return false
    if (comoEsta().status !== 'em_andamento')
      return recusar('A rota não está em andamento — a visita não pode começar agora.')
    const aqui = ultimaPosicao.current
    // Without this check a position from the previous post, or from before the signal was lost,
    // could serve as proof of place.
    if (!aqui || agoraEmMs() - aqui.lidaEm > VALIDADE_DA_POSICAO_MS)
      return recusar('Aguardando o GPS atualizar a sua posição — tente de novo em instantes.')
    if (!dentroDaCerca(parada, aqui))
      return recusar('Você ainda não está dentro da cerca do posto — chegue mais perto e tente de novo.')
    const iniciada = iniciarOuRetomarVisita(visita, agoraEmISO(), provaDeLugar(parada, aqui))
    if (!iniciada) return recusar('Esta visita já está em andamento.')
    return registrar({
      parada,
      oQue: 'inicio',
      rotulo: 'o início da visita',
      recusa: 'O servidor recusou iniciar a visita. Atualize a tela e tente de novo.',
      daRota: { ultimaPosicao: { lat: aqui.lat, lng: aqui.lng, em: agoraEmISO() } },
      // Ignores the visit registrar passes in: the start was already computed above, together with
      // the proof of place taken from aqui.
      mudar: () => iniciada,
      // visita is the state before this start, so an earlier arrival there means the person is
      // resuming.
      dizer: () => `Visita ${visita.chegadaEm ? 'retomada' : 'iniciada'} em ${comPontoFinal(parada.postoNome)}`,
    })
  }

  async function escolherProximo(parada: ParadaDaRota) {
    const { postoId, postoNome } = parada
    const { naOrdem } = proximaParada(rota.paradas, comoEsta().visitas)
    // If the order suggests b and the person picks c, foraDaOrdem is true; picking b, or having
    // nothing left in the order, gives false.
    const proximaEscolhida = { postoId, em: agoraEmISO(), foraDaOrdem: !!naOrdem && naOrdem.postoId !== postoId }
    await fazer(async () => {
      await gravar(
        { proximaEscolhida },
        {
          rotulo: 'o próximo posto',
          lugar: postoNome,
          recusa: 'O servidor recusou gravar o próximo posto. Atualize a tela e tente de novo.',
        },
      )
      return `Próximo posto: ${comPontoFinal(postoNome)}`
    })
  }

  function dispensar({ postoId }: ParadaDaRota) {
    // Lasts as long as this hook stays mounted; nothing is sent to the server.
    memoria.current.dispensados.add(postoId)
    redesenhar(n => n + 1)
  }

  // Os passos de um posto

  /** Verdadeiro quando se fez. O que não se fez já foi dito. */
  async function fazer(gesto: () => Promise<string>, falha = (motivo: string) => motivo): Promise<boolean> {
    try {
      notify(await gesto())
      return true
    } catch (erro) {
      const motivo = (erro as Error)?.message || 'erro'
      // A refusal already carries a complete sentence and is shown as it is. Other errors give
      // just a reason, which falha may wrap in its own words.
      notify(erro instanceof GravacaoRecusada ? motivo : falha(motivo), 'error')
      return false
    }
  }

  /** Verdadeiro quando se registrou. O que não se registrou já foi dito. */
  async function registrar({ parada, oQue, fotos = [], mudar, dizer, falha, ...como }: Passo): Promise<boolean> {
    const { postoId, postoNome } = parada
    // Photo numbers start at 1, and the path includes the post and the step, so the same step at
    // the same post is what shares a base name.
    const novas = fotos.map((dataUrl, i) => ({
      caminho: caminhoDaFotoDaVisita({ orgId: orgId!, execId: id, postoId, passo: oQue }, i + 1),
      dataUrl,
    }))
    const caminhos = novas.map(({ caminho }) => caminho)
    setOcupado({ postoId, oQue })
    const feito = await fazer(async () => {
      // Photos are put in the phone's queue before the visit that refers to their paths is saved,
      // so a visit is not written pointing to photos the phone failed to keep.
      if (novas.length) await guardarFotosNaFila(novas)
      // Read after the wait above, because a position reading or another gesture may have changed
      // the visit while the photos were being stored.
      const guardada = visitaDe(parada)
      if (!guardada) throw new Error('este posto saiu da rota')
      const visita = comOTempoPorProvar(memoria.current, guardada, { execucao: comoEsta(), parada, agora: agoraEmMs() })
      try {
        const { chegou, fecha } = await gravarVisita(mudar(visita, caminhos), { ...como, lugar: postoNome })
        // Upload starts once the visit has been saved or left pending, and is not awaited: the
        // step counts as done without it.
        if (novas.length) void enviarFotosPendentes()
        if (fecha) notify(CONCLUIDA)
        return dizer(chegou)
      } catch (erro) {
        // The visit was not accepted, so nothing will refer to these photos. The error goes on to
        // fazer, which tells the person.
        await descartarDaFila(caminhos)
        throw erro
      }
    }, falha)
    // fazer turns a failure into false instead of throwing, so the busy mark is cleared after
    // either outcome.
    setOcupado(null)
    return feito
  }

  const cabemFotos = (visita: VisitaAoPosto | undefined, i: number): number =>
    MAXIMO_DE_FOTOS_POR_ITEM - (visita?.obrigacoes[i]?.fotos.length ?? 0)

  /** Quantas fotos a câmera pode tirar; zero, já dito à pessoa, quando não cabe nenhuma. */
  function fotosQueCabem(parada: ParadaDaRota, i: number): number {
    const cabem = cabemFotos(visitaDe(parada), i)
    if (cabem > 0) return cabem
    notify(`Esta obrigação já tem ${MAXIMO_DE_FOTOS_POR_ITEM} fotos.`, 'error')
    return 0
  }

  // O fim da rota

  /** O que falta perguntar antes de fechar; nulo quando a rota se fechou, ou não pôde. */
  async function encerrar(painelFim = comoEsta().painelFim): Promise<'painel' | 'pedido' | null> {
    // A caller holding a panel photo that the live route does not show yet can pass it in, and the
    // checks below count it.
    const atual = { ...comoEsta(), painelFim }
    if (atual.status !== 'em_andamento') {
      notify('Esta rota não está em andamento.', 'error')
      return null
    }
    // The panel is asked for first; a route with incomplete posts then needs a request, and one
    // that passes both checks is closed here.
    if (faltaOPainel(atual)) return 'painel'
    if (!execucaoCompleta(atual)) return 'pedido'
    await fazer(async () => {
      await gravar(fim(), {
        rotulo: 'o encerramento da rota',
        recusa: 'O servidor recusou encerrar a rota. Atualize a tela e tente de novo.',
      })
      return '🏁 Rota concluída — todos os postos completos.'
    })
    return null
  }

  /** Lança a frase do que impede o pedido. */
  async function mandarPedido(motivo: string, justificativa: string): Promise<string> {
    const atual = comoEsta()
    const pedido = pedirEncerramento(atual, {
      motivo,
      justificativa,
      porUid: ator?.uid ?? '',
      porNome: ator?.nome || rota.supervisorNome,
      agoraISO: agoraEmISO(),
    })
    // Thrown to the caller, unlike the other gestures: this function does not go through fazer, so
    // whoever calls it must show the message.
    if (!pedido.ok) throw new Error(pedido.erro)
    // Com as visitas, a base vê também o posto que se acrescentou e a que ele não chegou.
    const chegou = await gravar(
      { ...pedido.patch, ...juntarVisitas([]).campos },
      {
        rotulo: 'o pedido de encerramento',
        recusa: 'O servidor recusou o pedido de encerramento. Atualize a tela e tente de novo.',
      },
    )
    return chegou
      ? 'Pedido enviado à base — a rota fica "Aguardando aprovação".'
      : 'Pedido guardado no aparelho — sobe para a base quando o sinal voltar.'
  }

  /** Lança quando o servidor recusa. */
  async function guardarPainelFinal(painelFim: PainelDaRota): Promise<{ fechou: boolean }> {
    // The second argument is false because the photo being saved is the missing panel itself. If
    // the posts are complete, photo and closing go in one change.
    const fechou = fechaSozinha({ ...comoEsta(), painelFim }, false)
    await gravar(
      { painelFim, ...(fechou && fim()) },
      {
        rotulo: 'a foto do painel',
        recusa: 'O servidor recusou gravar a foto do painel. Atualize a tela e tente de novo.',
      },
    )
    return { fechou }
  }

  return {
    execucao,
    posicao,
    semGps,
    ocupado,
    noutroAparelho: execucao.status === 'em_andamento' && seguidaNoutroAparelho(execucao),
    seguirComEste: () => seguirComEste(id),
    dispensados: memoria.current.dispensados as ReadonlySet<string>,
    // Reads the ref when called, so it gives the newest reading, with its arrival time, even to a
    // callback created in an earlier render.
    obterGeo: () => ultimaPosicao.current,
    iniciarVisita,
    escolherProximo,
    dispensar,
    fotosQueCabem,
    registrar,
    encerrar,
    mandarPedido,
    guardarPainelFinal,
  }
}

export type RotaNaRua = ReturnType<typeof useRotaNaRua>
