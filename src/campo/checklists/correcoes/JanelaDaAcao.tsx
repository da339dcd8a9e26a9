/*
 * Shows one correction in a window: the problem as recorded, a form to resolve it while it is
 * open, the resolution once it is closed, and the history of steps. Text, photos and videos not
 * yet submitted are held by a draft hook that saves them as they change, so closing the window
 * does not lose them. New files go into the pending queue first, and from then on the window knows
 * them by path. Resolving sends that queue, hands the paths to resolverAcao, and then erases the
 * draft and closes. Reopening and closing without a fix share one path that asks for a reason
 * first.
 */
import { Video } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { agoraEmISO, agoraEmMs } from '@/data/calendario/fuso'
import { dataHoraBrAs, diaBr } from '@/data/calendario/textos'
import { BotaoDeFoto } from '@/data/fotos/BotaoDeFoto'
import { FotoGuardada, VideoGuardado } from '@/data/fotos/FotoGuardada'
import { descartarDaFila, enviarFotosPendentes, guardarFotosNaFila } from '@/data/fotos/filaDeFotos'
import { fotoParaAFila } from '@/data/fotos/lerFoto'
import { type PosicaoDoAparelho, posicaoAtual } from '@/data/mapa/posicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { type AcaoDoChecklist, localDaAcao, type PassoDaAcao } from '../acoes'
import { CameraDeCampo } from '../camera/CameraDeCampo'
import { carimbarFoto, linhasDoCarimbo } from '../camera/carimbo'
import type { VideoGravado } from '../camera/tipos'
import { cuidaDosChecklists } from '../direitos'
import { MAXIMO_DE_FOTOS_POR_ITEM, MAXIMO_DE_VIDEOS_POR_ITEM } from '../limites'
import { cancelarAcao, reabrirAcao, resolverAcao } from '../modelos/tratativa'
import { caminhoDaFotoDaCorrecao, caminhoDoVideo } from '../preencher/caminhos'
import { abrirRascunho, chaveDoRascunho, esquecerRascunho, guardarRascunho } from '../preencher/rascunho'
import { AtribuirAcao } from './AtribuirAcao'

/**
 * Handed to posicaoAtual when a photo is chosen from the picker, because juntarFoto waits for the
 * position before it stamps. The camera path does not use it, since there the reading runs in the
 * background.
 */
const ESPERA_DA_POSICAO_MS = 4_000

const PASSOS: Record<PassoDaAcao, string> = {
  aberta: 'Aberta',
  atribuida: 'Passada a',
  prazo: 'Prazo mudado',
  resolvida: 'Resolvida',
  reaberta: 'Reaberta',
  cancelada: 'Encerrada',
}

const dita = (erro: unknown): string => (erro as Error).message || 'Não salvou.'

interface Props {
  acao: AcaoDoChecklist
  aoFechar: () => void
}

function OProblema({ acao }: { acao: AcaoDoChecklist }) {
  const { descricao, valor, fotos, data, checklistNome } = acao
  return (
    <BlocoDaJanela titulo={acao.itemNome} apoio={[localDaAcao(acao), checklistNome, diaBr(data)].join(' · ')}>
      {valor && <p className="text-sm text-slate-700">Registrado: {valor}</p>}
      {descricao && <p className="text-sm whitespace-pre-line text-slate-700">{descricao}</p>}
      <div className="mt-2 flex flex-wrap gap-2">
        {fotos.map(caminho => (
          <FotoGuardada key={caminho} caminho={caminho} alt="O problema" className="size-28" />
        ))}
      </div>
    </BlocoDaJanela>
  )
}

function AResolucao({ acao: { resolucao } }: { acao: AcaoDoChecklist }) {
  // A correction closed without a fix is also "not open", so the window renders this block for it;
  // with no resolution stored there is nothing to show.
  if (!resolucao) return null
  const { texto, fotos, videos, porNome, em } = resolucao
  return (
    <BlocoDaJanela titulo="O que foi feito" apoio={[porNome, dataHoraBrAs(em)].filter(Boolean).join(', ')}>
      {texto && <p className="text-sm whitespace-pre-line text-slate-700">{texto}</p>}
      <div className="mt-2 flex flex-wrap gap-2">
        {fotos.map(caminho => (
          <FotoGuardada key={caminho} caminho={caminho} alt="Depois da correção" className="size-28" />
        ))}
        {videos.map(caminho => (
          <VideoGuardado key={caminho} caminho={caminho} alt="Vídeo da correção" className="h-28" />
        ))}
      </div>
    </BlocoDaJanela>
  )
}

/** O que se escreveu e fotografou, à espera de sinal para se resolver: só o servidor encerra uma correção. */
function useRascunhoDaCorrecao({ id, execId, itemId, postoId }: AcaoDoChecklist) {
  const { orgId, uid } = useAuth()
  // The correction's id fills the modeloId slot, so each correction has its own draft, separate
  // for each organisation, user and post.
  const chave = chaveDoRascunho({ orgId: orgId ?? '', modeloId: id, uid: uid ?? '', postoId })
  // The draft is read once, when the window mounts; later renders keep the state below. A caller
  // that swaps the action must therefore unmount the window in between, or the old text would be
  // saved under the new key.
  const [guardado] = useState(() => abrirRascunho(chave))
  const { obs = '', fotos: tiradas = [], videos: gravados = [] } = guardado?.respostas[itemId] ?? {}
  const [texto, setTexto] = useState(obs)
  const [fotos, setFotos] = useState(tiradas)
  const [videos, setVideos] = useState(gravados)
  // A resumed draft keeps its first start time; a new one starts now.
  const [inicioEm] = useState(() => guardado?.inicioEm ?? agoraEmISO())
  useEffect(() => {
    // Text made of spaces counts as empty. With no photo or video either, the draft is removed
    // instead of being stored blank, which also covers someone who deletes what they had typed.
    if (!texto.trim() && !fotos.length && !videos.length) return esquecerRascunho(chave)
    guardarRascunho(chave, { execId, inicioEm, respostas: { [itemId]: { obs: texto, fotos, videos } } })
  }, [chave, execId, inicioEm, itemId, texto, fotos, videos])
  // Erasing leaves the state as it is. The effect above runs again just when one of its
  // dependencies changes, so the draft stays erased if the window closes right after, as resolver
  // does.
  return { texto, setTexto, fotos, setFotos, videos, setVideos, esquecer: () => esquecerRascunho(chave) }
}

/** A correção de um item: quem a tem no nome resolve com texto e fotos; a central também a passa, reabre e encerra. */
export function JanelaDaAcao({ acao, aoFechar }: Props) {
  const notify = useToast()
  const { ator, orgId } = useAuth()
  const { gravar, gravando } = useGravacao({ frase: dita })
  const { texto, setTexto, fotos, setFotos, videos, setVideos, esquecer } = useRascunhoDaCorrecao(acao)
  const [filmando, setFilmando] = useState(false)
  // A ref, because the position arrives after the camera is already open and needs no new render:
  // the camera reads it through obterGeo. It is null until the first reading comes in.
  const posicao = useRef<PosicaoDoAparelho | null>(null)
  const central = !!ator && cuidaDosChecklists(ator)
  const aberta = acao.status === 'aberta'
  // A closed correction cannot be resolved by anybody, central office included; it has to be
  // reopened first.
  const resolve = aberta && (central || acao.responsavelUid === ator?.uid)
  const local = acao.postoNome || acao.clienteNome

  async function guardarFotos(carimbadas: readonly string[]) {
    // The index keeps the photos of one batch apart: three photos of item "porta" pass "porta",
    // "porta-1" and "porta-2" to the path function.
    const novas = carimbadas.map((dataUrl, i) => ({
      caminho: caminhoDaFotoDaCorrecao(orgId!, acao.execId, i ? `${acao.itemId}-${i}` : acao.itemId),
      dataUrl,
    }))
    // The bytes go into the queue before the path enters the state. If storing fails, the error
    // reaches the caller's catch and neither the screen nor the draft points to a photo that was
    // not kept.
    await guardarFotosNaFila(novas)
    // Built from the previous state, so two additions that overlap both count. The cut falls at
    // the end of the joined list, so photos already there win over new ones.
    setFotos(antes => [...antes, ...novas.map(({ caminho }) => caminho)].slice(0, MAXIMO_DE_FOTOS_POR_ITEM))
  }

  // Takes the subject of the sentence and returns the handler, so the photo and video calls can
  // pass it straight to catch.
  const dizerFalha = (oQue: string) => (erro: unknown) => notify(`${oQue} não foi guardada: ${dita(erro)}`, 'error')

  async function juntarFoto(arquivo: File) {
    // The position is needed for the stamp's lines, and the stamp is drawn into the image before
    // it is queued, so these steps cannot be reordered.
    const geo = await posicaoAtual(ESPERA_DA_POSICAO_MS)
    const foto = await fotoParaAFila(arquivo)
    await guardarFotos([await carimbarFoto(foto, linhasDoCarimbo(agoraEmMs(), local, geo))])
  }

  function abrirCamera() {
    setFilmando(true)
    // Not awaited: the camera opens at once, and pictures taken before the reading arrives get
    // whatever the ref holds, which is null or the position from an earlier opening.
    void posicaoAtual().then(lida => {
      posicao.current = lida
    })
  }

  async function juntarVideo({ dataUrl }: VideoGravado) {
    // The camera closes before the video is stored, so a failure shows up as a notice over the
    // correction window.
    setFilmando(false)
    const caminho = caminhoDoVideo(orgId!, acao.execId, `acao-${acao.itemId}`, dataUrl)
    await guardarFotosNaFila([{ caminho, dataUrl }])
    setVideos(antes => [...antes, caminho].slice(0, MAXIMO_DE_VIDEOS_POR_ITEM))
  }

  async function tirar(caminho: string) {
    // The queue entry goes first; if discarding fails, the path stays in the lists. A path sits in
    // just one of the two lists, and the other filter leaves its list with the same content.
    await descartarDaFila([caminho])
    setFotos(fotos.filter(foto => foto !== caminho))
    setVideos(videos.filter(video => video !== caminho))
  }

  async function resolver() {
    // Text or a photo is required. A video alone does not pass this check.
    if (!texto.trim() && !fotos.length) return notify('Conte o que foi feito ou tire a foto da correção.', 'error')
    const feito = await gravar(async () => {
      // Files are sent before the resolution that cites their paths. If sending throws,
      // resolverAcao is never called and the correction stays open.
      if (fotos.length || videos.length) await enviarFotosPendentes()
      await resolverAcao(acao.id, { texto: texto.trim(), fotos, videos })
      return 'Ponto resolvido — o relatório do cliente já mostra a correção.'
    })
    // Without a successful save, the window and the draft stay as they are, ready for another try.
    if (!feito) return
    esquecer()
    aoFechar()
  }

  async function comMotivo(titulo: string, confirmar: string, fazer: (motivo: string) => Promise<unknown>) {
    const motivo = await pedirTexto({ titulo, rotulo: 'Motivo', confirmar, minimo: 3, maximo: 1_000 })
    // Null means the question was dismissed, so nothing is saved. The reason is trimmed just
    // before it is passed on.
    if (motivo === null) return
    const feito = await gravar(async () => {
      await fazer(motivo.trim())
      return 'Correção atualizada.'
    })
    // After a failure the window stays open; the draft is not touched in either case.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title="Correção"
      aoFechar={aoFechar}
      salvando={gravando}
      // Nada se perde ao fechar: fica no rascunho.
      alterada={false}
      footer={
        <>
          {central && !aberta && (
            <Botao
              variante="secundario"
              disabled={gravando}
              onClick={() => comMotivo('Reabrir a correção', 'Reabrir', motivo => reabrirAcao(acao.id, motivo))}
            >
              Reabrir
            </Botao>
          )}
          {central && aberta && (
            <Botao
              variante="secundario"
              disabled={gravando}
              onClick={() => comMotivo('Encerrar sem correção', 'Encerrar', motivo => cancelarAcao(acao.id, motivo))}
            >
              Encerrar sem correção
            </Botao>
          )}
          {resolve && (
            <Botao disabled={gravando} onClick={resolver}>
              {gravando ? 'Salvando…' : 'Marcar como resolvido'}
            </Botao>
          )}
        </>
      }
    >
      <OProblema acao={acao} />
      {central && aberta && <AtribuirAcao acao={acao} />}
      {resolve && (
        <BlocoDaJanela titulo="A correção">
          <div className="flex flex-col gap-3">
            <CampoForm label="O que foi feito">
              <CaixaDeTexto maxLength={1_000} value={texto} aoMudar={setTexto} />
            </CampoForm>
            <div className="flex flex-wrap gap-2">
              {fotos.map((caminho, i) => (
                <button key={caminho} type="button" title={`Tirar a foto ${i + 1}`} onClick={() => tirar(caminho)}>
                  <FotoGuardada caminho={caminho} alt={`Foto ${i + 1} da correção`} className="size-20" />
                </button>
              ))}
              {videos.map((caminho, i) => (
                <VideoGuardado key={caminho} caminho={caminho} alt={`Vídeo ${i + 1} da correção`} className="h-20" />
              ))}
            </div>
            <div className="flex flex-wrap gap-2">
              <BotaoDeFoto
                disabled={fotos.length >= MAXIMO_DE_FOTOS_POR_ITEM || gravando}
                aoEscolher={arquivo => juntarFoto(arquivo).catch(dizerFalha('A foto'))}
              >
                Foto da correção
              </BotaoDeFoto>
              {videos.length < MAXIMO_DE_VIDEOS_POR_ITEM && (
                <Botao
                  variante="secundario"
                  icone={<Video aria-hidden size={16} />}
                  disabled={gravando}
                  onClick={abrirCamera}
                >
                  Filmar
                </Botao>
              )}
            </div>
          </div>
        </BlocoDaJanela>
      )}
      {!aberta && <AResolucao acao={acao} />}
      {acao.historico.length > 0 && (
        <BlocoDaJanela titulo="Histórico">
          <ul className="flex flex-col gap-1 text-sm text-slate-600">
            {acao.historico.map(({ em, tipo, porNome, texto: escrito }, i) => (
              <li key={i}>
                {dataHoraBrAs(em)} — {PASSOS[tipo]}
                {escrito && `: ${escrito}`} ({porNome})
              </li>
            ))}
          </ul>
        </BlocoDaJanela>
      )}
      {filmando && (
        <CameraDeCampo
          titulo={acao.itemNome}
          local={local}
          obterGeo={() => posicao.current}
          maximo={MAXIMO_DE_FOTOS_POR_ITEM - fotos.length}
          aoFechar={() => setFilmando(false)}
          aoFilmar={video => void juntarVideo(video).catch(dizerFalha('A filmagem'))}
          aoTerminar={novas => {
            // Same order as for a video: close the camera, then queue. The pictures arrive as a
            // batch, at most as many as were still free when maximo was computed.
            setFilmando(false)
            void guardarFotos(novas).catch(dizerFalha('A foto'))
          }}
        />
      )}
    </Janela>
  )
}
