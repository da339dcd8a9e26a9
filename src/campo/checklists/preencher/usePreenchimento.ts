/*
 * Keeps the state of a checklist being filled in, from opening or resuming a draft to recording
 * the execution. Answers change through mudar and responder, and an effect writes each change to
 * the device. Photos and videos go first to the upload queue, and then their paths enter the
 * answers. Sending marks the draft as mandado, builds the execution and records it, then concluir
 * erases the draft and hands over the result. If the page closes in between, the mark makes the
 * next opening look for that execution before letting anyone send again.
 */
import { useEffect, useRef, useState } from 'react'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { descartarDaFila, enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { novoDocumento } from '@/data/leituras/referencias'
import { type PosicaoDoAparelho, posicaoAtual } from '@/data/mapa/posicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { useAuth } from '@/sessao/contexto'
import type { VideoGravado } from '../camera/tipos'
import {
  comOsRespondidos,
  notaDoPreenchimento,
  type RespostaDoItem,
  respostasDoChecklist,
  statusDaExecucao,
} from '../checklistMotor'
import { MAXIMO_DE_FOTOS_POR_ITEM, MAXIMO_DE_VIDEOS_POR_ITEM } from '../limites'
import { caminhoDaFotoDoItem, caminhoDaFotoRiscada, caminhoDoVideo } from './caminhos'
import { execucaoJaMandada, gravarExecucao, type NovaExecucao } from './enviarChecklist'
import { abrirRascunho, chaveDoRascunho, esquecerRascunho, guardarRascunho, type RascunhoDoChecklist } from './rascunho'
import type { PropsDoPreenchimento } from './tipos'

const ESPERA_DA_POSICAO_MS = 5_000
const MAXIMO_DE_PONTOS = 10

/**
 * An error with an empty message, or a thrown value without one, falls back to the given text.
 */
const motivoDe = (erro: unknown, senao: string): string => (erro as Error)?.message || senao

/** "3 fotos ainda no aparelho — sobem sozinhas quando houver internet." */
export function fraseDasFotosPendentes(quantas: number): string {
  const [s, m] = quantas > 1 ? ['s', 'm'] : ['', '']
  return `${quantas} foto${s} ainda no aparelho — sobe${m} sozinha${s} quando houver internet.`
}

const novoPreenchimento = (): RascunhoDoChecklist => ({
  execId: novoDocumento('checklists_execucoes').id,
  inicioEm: agoraEmISO(),
  respostas: {},
})

interface QuemPreencheu {
  nome: string
  funcionarioId?: string
}

type Props = Pick<PropsDoPreenchimento, 'modelo' | 'local' | 'visita' | 'aoConcluir'>

/** O que se responde, guardado no aparelho a cada mudança, até o envio. */
export function usePreenchimento({ modelo: deAgora, local, visita, aoConcluir }: Props) {
  const notify = useToast()
  const { ator, orgId } = useAuth()
  const uid = ator?.uid ?? ''
  const chave = chaveDoRascunho({
    orgId: orgId ?? '',
    modeloId: deAgora.id,
    uid,
    postoId: local.postoId,
    visitaExecId: visita?.execId,
  })
  // The initialiser runs once, so the user and the place must already be known when the hook
  // mounts; a later change of key does not open another draft.
  const [rascunho, setRascunho] = useState(() => abrirRascunho(chave) ?? novoPreenchimento())
  // Fixed for the whole filling: the current model plus what was answered under the older items,
  // so questions do not change under the person's hands.
  const [modelo] = useState(() => comOsRespondidos(deAgora, rascunho.itens ?? [], rascunho.respostas))
  // A draft already marked as sent opens blocked, until the lookup below says whether the
  // execution exists.
  const [enviando, setEnviando] = useState(!!rascunho.mandado)
  const [enviado, setEnviado] = useState<NovaExecucao['nota'] | null>(null)
  const posicao = useRef<PosicaoDoAparelho | null>(null)
  const { execId, respostas } = rascunho

  useEffect(() => {
    // Stops once sent; otherwise this effect would write back the draft that concluir has just
    // erased.
    if (!enviado) guardarRascunho(chave, { ...rascunho, itens: modelo.itens })
  }, [chave, rascunho, modelo, enviado])

  /** Pede a posição sem fazer ninguém esperar por ela. */
  const atualizarPosicao = () =>
    posicaoAtual().then(lida => {
      // A failed reading keeps the last known position.
      posicao.current = lida ?? posicao.current
    })
  // biome-ignore lint/correctness/useExhaustiveDependencies: só ao abrir.
  useEffect(() => void atualizarPosicao(), [])

  const mudar = (mudanca: Partial<RascunhoDoChecklist>) => setRascunho(antes => ({ ...antes, ...mudanca }))

  // The change is computed from the latest answer rather than the one on screen when the work
  // began, so a photo that finishes saving late does not erase what was answered meanwhile.
  const responder = (itemId: string, mudanca: (antes: RespostaDoItem) => Partial<RespostaDoItem>) =>
    setRascunho(antes => {
      const resposta = antes.respostas[itemId] ?? {}
      return { ...antes, respostas: { ...antes.respostas, [itemId]: { ...resposta, ...mudanca(resposta) } } }
    })

  async function juntarFotos(itemId: string, imagens: readonly string[]) {
    const ja = respostas[itemId]?.fotos ?? []
    // Takes no more than the room left for the item. Numbering continues from what is there: with
    // 2 photos, the next are 3 and 4, which keeps names apart when a batch gets the same
    // timestamp.
    const novas = imagens.slice(0, MAXIMO_DE_FOTOS_POR_ITEM - ja.length).map((dataUrl, i) => ({
      caminho: caminhoDaFotoDoItem(orgId!, execId, itemId, ja.length + i + 1),
      dataUrl,
    }))
    try {
      // Saved before its path enters the answers, so a failure here leaves no answer pointing to a
      // photo that was not kept.
      await guardarFotosNaFila(novas)
      responder(itemId, ({ fotos = [] }) => ({ fotos: [...fotos, ...novas.map(({ caminho }) => caminho)] }))
    } catch (erro) {
      notify(`A foto não foi guardada: ${motivoDe(erro, 'erro ao ler a imagem')}. Tente de novo.`, 'error')
    }
  }

  /** Lança quando a foto riscada não se guarda: quem risca diz por quê. */
  async function trocarPelaRiscada(itemId: string, caminho: string, dataUrl: string) {
    const riscada = caminhoDaFotoRiscada(caminho)
    // The drawn copy is stored before the original leaves the queue. If storing fails, the
    // original and the answer stay untouched.
    await guardarFotosNaFila([{ caminho: riscada, dataUrl }])
    await descartarDaFila([caminho])
    // Replaced in the same position, so the order of the photos does not change.
    responder(itemId, ({ fotos = [] }) => ({ fotos: fotos.map(foto => (foto === caminho ? riscada : foto)) }))
  }

  async function tirarArquivo(itemId: string, caminho: string) {
    await descartarDaFila([caminho])
    // One function serves photos and videos: the path is filtered out of both lists, and the one
    // that lacks it keeps its contents.
    responder(itemId, ({ fotos = [], videos = [] }) => ({
      fotos: fotos.filter(foto => foto !== caminho),
      videos: videos.filter(video => video !== caminho),
    }))
  }

  async function juntarVideo(itemId: string, { dataUrl, comSom }: VideoGravado) {
    const caminho = caminhoDoVideo(orgId!, execId, itemId, dataUrl)
    try {
      await guardarFotosNaFila([{ caminho, dataUrl }])
      responder(itemId, ({ videos = [] }) => ({ videos: [...videos, caminho].slice(0, MAXIMO_DE_VIDEOS_POR_ITEM) }))
      if (!comSom) notify('Vídeo guardado — sem som neste aparelho.')
    } catch (erro) {
      notify(`O vídeo não foi guardado: ${motivoDe(erro, 'erro ao ler o vídeo')}. Tente de novo.`, 'error')
    }
  }

  async function montarExecucao(assinou: boolean, quem: QuemPreencheu): Promise<NovaExecucao> {
    // Waits for a position just when none has been read yet, passing the 5,000 limit; the
    // execution can still go with a null geo.
    const geo = posicao.current ?? (await posicaoAtual(ESPERA_DA_POSICAO_MS))
    const nota = notaDoPreenchimento(modelo, respostas)
    // Read once, so the execution and its signature carry the same instant.
    const em = agoraEmISO()
    const { pct, conformes, naoConformes, na, reprovado } = nota
    // A QR that was read takes precedence: the reason is then recorded as null, even if one had
    // been written before.
    const { qrLido = null, qrMotivo } = rascunho
    return {
      versao: 2,
      checklistId: modelo.id,
      checklistNome: modelo.nome,
      funcionarioUid: uid,
      funcionarioNome: quem.nome,
      ...(quem.funcionarioId !== undefined && { funcionarioId: quem.funcionarioId }),
      data: hoje(),
      em,
      inicioEm: rascunho.inicioEm,
      respostas: respostasDoChecklist(modelo, respostas),
      observacoes: (rascunho.observacoes ?? '').trim().slice(0, 2_000),
      geo: geo && { lat: geo.lat, lng: geo.lng },
      status: statusDaExecucao(nota),
      ...local,
      meta: modelo.meta,
      nota: { pct, conformes, naoConformes, na, reprovado },
      assinatura: assinou ? { nome: quem.nome, em } : null,
      qrLido,
      qrMotivo: qrLido ? null : qrMotivo || null,
      ...(visita && { visitaExecId: visita.execId, visitaPostoId: visita.postoId }),
    }
  }

  // Works from the execution it receives, not from the form, because that may be one recorded
  // earlier with other answers.
  function concluir({ em, nota, respostas: respondidos }: NovaExecucao) {
    esquecerRascunho(chave)
    setEnviado(nota)
    // The upload is started without waiting, so the result shows at once; the notice appears later
    // if photos are still pending.
    if (respondidos.some(({ fotos, videos }) => fotos.length + videos.length))
      void enviarFotosPendentes().then(({ pendentes }) => pendentes && notify(fraseDasFotosPendentes(pendentes)))
    const { pct, naoConformes, reprovado } = nota
    const pontos = respondidos.filter(({ ok }) => !ok).map(({ nome }) => nome)
    aoConcluir({ execId, em, pct, naoConformes, reprovado, pontos: pontos.slice(0, MAXIMO_DE_PONTOS) })
  }

  // A página fechou-se a meio do envio: o que já está a caminho não se preenche outra vez.
  // biome-ignore lint/correctness/useExhaustiveDependencies: só ao abrir.
  useEffect(() => {
    if (!rascunho.mandado) return
    let aberto = true
    // A failed lookup counts as not found: the form is released and the draft remains, still
    // marked, so the next send looks again.
    execucaoJaMandada(execId)
      .catch(() => null)
      .then(jaMandada => {
        // The screen may have closed while the lookup ran; a late answer must not conclude it or
        // call aoConcluir.
        if (!aberto) return
        setEnviando(false)
        if (!jaMandada) return
        notify('Este checklist já tinha sido enviado.')
        concluir(jaMandada)
      })
    return () => {
      aberto = false
    }
  }, [])

  async function mandar(desenho: string | null, quem: QuemPreencheu) {
    // The draft seen here is the one from the click, before enviar marks it. A first attempt
    // therefore skips the lookup, and a retry makes it, since the earlier attempt may have been
    // recorded.
    const jaMandada = rascunho.mandado ? await execucaoJaMandada(execId) : null
    const execucao = jaMandada ?? (await montarExecucao(!!desenho, quem))
    // Recusado horas depois, volta a ser um rascunho, se outro não tomou o lugar.
    const guardarDeNovo = () => abrirRascunho(chave) ?? guardarRascunho(chave, { ...rascunho, itens: modelo.itens })
    // An immediate refusal throws, so concluir below is not reached and the draft stays. Offline
    // gives false and still concludes; a refusal that comes later calls guardarDeNovo, which puts
    // the draft back unless another is already under the key.
    const chegou = !!jaMandada || (await gravarExecucao(execId, execucao, desenho, guardarDeNovo))
    if (jaMandada) notify('Este checklist já tinha sido enviado: vale o que foi da primeira vez.')
    else if (!chegou)
      notify('Sem internet agora: o checklist está guardado no aparelho e vai sozinho quando o sinal voltar.')
    concluir(execucao)
  }

  async function enviar(desenho: string | null, quem: QuemPreencheu) {
    setEnviando(true)
    // Marked before anything is recorded: if the page closes midway, the stored draft already says
    // that an execution may exist under this execId.
    mudar({ mandado: true })
    try {
      await mandar(desenho, quem)
    } catch (erro) {
      const motivo = motivoDe(erro, 'erro desconhecido')
      notify(`O checklist não foi enviado: ${motivo}. Ele continua guardado aqui — tente de novo.`, 'error')
    } finally {
      // Runs on failure too, so the button becomes available for another try.
      setEnviando(false)
    }
  }

  return {
    modelo,
    rascunho,
    mudar,
    responder,
    juntarFotos,
    juntarVideo,
    trocarPelaRiscada,
    tirarArquivo,
    enviar,
    enviando,
    enviado,
    atualizarPosicao,
    // A function, because a change in the ref does not render again; callers get the position
    // known at the moment they ask.
    obterGeo: () => posicao.current,
    respondidos: respostasDoChecklist(modelo, respostas).length,
  }
}

export type Preenchimento = ReturnType<typeof usePreenchimento>
