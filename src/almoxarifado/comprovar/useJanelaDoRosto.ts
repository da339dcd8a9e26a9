/*
 * Drives the window that proves who is present: it opens the camera, compares the face with the
 * expected person's, and reports a result through aoTerminar. A match takes the frame and finishes
 * by itself. Any other outcome with a working camera moves to the photo phase and waits for a tap,
 * and a camera that does not open leads to a phase where the user goes on with a written reason.
 * Two abort signals hold this together: one lasts as long as the window, the other covers only the
 * face reading. Each wait is followed by a check of the signal, so late answers do not overwrite a
 * newer phase.
 */
import { ehAplicativoNativo } from '@nuvem/cliente/aparelho'
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { SituacaoDoRosto } from '@/data/rosto/enquadramentoFacial'
import { loadFaceModels } from '@/data/rosto/face'
import { abrirCamera, mostrarCamera } from '@/data/rosto/useCapturaSelfie'
import { descreverAparelho, MAIOR_MOTIVO_DA_PROVA } from '../saldos/comprovacao'
import type { ConfirmacaoFacial, ResultadoDoRosto } from '../tiposDoMaterial'
import { conferenteDe } from './conferente'
import { quadroDoVideo } from './confirmacaoNoPapel'
import type { ResultadoDoPasso } from './decisaoDoRosto'
import { conferirPelaCamera } from './lerDaCamera'

/**
 * Without an id there is nobody to compare with, and the result is "sem-cadastro".
 */
export interface PessoaDoPasso {
  id: string | null | undefined
  nome: string
}

/** "foto": espera que alguém a tire. */
export type FaseDaJanela = 'preparando' | 'lendo' | 'foto' | 'sem-camera'

const SEM_QUADRO = 'o quadro da câmera não pôde ser guardado'

/**
 * An empty message also falls to the default, so the reason is never blank.
 */
const fraseDe = (erro: unknown): string =>
  (erro instanceof Error ? erro.message : String(erro ?? '')) || 'motivo não informado'

/**
 * Keys are the error names browsers give when getUserMedia is refused or finds no device.
 */
const CAMERA: Readonly<Record<string, string>> = {
  NotAllowedError: 'a câmera foi negada neste aparelho',
  NotFoundError: 'o aparelho não tem câmera',
}
const motivoDaCamera = (erro: unknown): string =>
  CAMERA[(erro as Error | null)?.name ?? ''] ?? `a câmera não abriu (${fraseDe(erro)})`

/**
 * Browsers leave mediaDevices undefined outside a secure context. This error's name is not in
 * CAMERA, so it reaches the user inside the general "a câmera não abriu" sentence.
 */
async function ligarCamera(sinal: AbortSignal): Promise<MediaStream> {
  if (!navigator.mediaDevices?.getUserMedia) throw new Error('este aparelho não oferece câmera ao navegador')
  return abrirCamera(sinal)
}

/**
 * Optional fields are left out rather than set to undefined. The distance is tested by type
 * because 0 is a perfect match and a truthiness test would drop it.
 */
const confirmar = (resultado: ResultadoDoRosto, motivo?: string, distancia?: number | null): ConfirmacaoFacial => ({
  resultado,
  em: agoraEmISO(),
  aparelho: descreverAparelho(navigator.userAgent, ehAplicativoNativo()),
  ...(motivo && { motivo: motivo.slice(0, MAIOR_MOTIVO_DA_PROVA) }),
  ...(typeof distancia === 'number' && { distancia }),
})

/** Falha com o motivo por escrito. */
const ou = <T>(trabalho: Promise<T>, frase: string): Promise<T> =>
  trabalho.catch(erro => {
    // Joins the failed step to its cause, as in "o reconhecimento não carregou (tempo esgotado)".
    throw new Error(`${frase} (${fraseDe(erro)})`)
  })

interface Janela {
  /**
   * When false, the window goes straight from the camera to the photo, and results carry no
   * confirmacao.
   */
  comRosto: boolean
  pessoa: PessoaDoPasso
  aoTerminar: (resultado: ResultadoDoPasso) => void
}

/** Da câmera aberta ao resultado. Toda falha acaba na foto, ou no motivo de não haver uma: a entrega não fica parada. */
export function useJanelaDoRosto({ comRosto, pessoa, aoTerminar }: Janela) {
  const videoRef = useRef<HTMLVideoElement>(null)
  const [fase, setFase] = useState<FaseDaJanela>('preparando')
  const [mensagem, setMensagem] = useState('Abrindo a câmera…')
  const [situacao, setSituacao] = useState<SituacaoDoRosto>('sem-rosto')
  const [viuOutro, setViuOutro] = useState(false)
  const [confirmacao, setConfirmacao] = useState<ConfirmacaoFacial>()
  // Kept apart from the camera's signal so the reading can stop while the video stays on for the
  // photo.
  const leitura = useRef<AbortController>(null)

  const terminar = useEffectEvent((resultado: ResultadoDoPasso) => aoTerminar(resultado))
  // Aborts first, so a reading still under way cannot finish the step or change the phase later.
  // The argument is kept to go with the photo; without one, any earlier confirmation is cleared.
  const irParaAFoto = useCallback((sem?: ConfirmacaoFacial) => {
    leitura.current?.abort()
    setConfirmacao(sem)
    setFase('foto')
    setMensagem('Enquadre o rosto e toque em Tirar a foto.')
  }, [])

  // Null means the reading was cancelled and nobody should act on it. Failures are thrown with a
  // readable sentence, and conduzir records them as "falhou".
  const lerORosto = useEffectEvent(
    async (video: HTMLVideoElement, sinal: AbortSignal): Promise<ConfirmacaoFacial | null> => {
      const { id } = pessoa
      setMensagem('Buscando o cadastro facial…')
      const comparar = id ? await ou(conferenteDe(id), 'não consegui buscar o cadastro facial') : null
      if (!id || !comparar) return confirmar('sem-cadastro', 'sem rosto cadastrado no ponto')
      // Without this check, giving up during the search would be followed by a message about
      // loading on top of the photo phase.
      if (sinal.aborted) return null
      setMensagem('Carregando o reconhecimento…')
      await ou(loadFaceModels(), 'o reconhecimento não carregou')
      if (sinal.aborted) return null
      setFase('lendo')
      const veredito = await ou(
        conferirPelaCamera({
          video,
          esperado: id,
          comparar,
          sinal,
          aoVerOutro: () => setViuOutro(true),
          mostrar({ situacao: nova, instrucao }) {
            setSituacao(nova)
            setMensagem(instrucao)
          },
        }),
        'não consegui comparar o rosto',
      )
      return veredito && confirmar(veredito.resultado, undefined, veredito.distancia)
    },
  )

  // camera ends when the window closes; sinal ends then too, or earlier when the reading is
  // abandoned.
  const conduzir = useEffectEvent(async (camera: AbortSignal, sinal: AbortSignal) => {
    const video = videoRef.current
    try {
      const imagem = await ligarCamera(camera)
      // The window may have closed while the permission prompt was waiting.
      if (camera.aborted || !video) return
      await mostrarCamera(video, imagem)
    } catch (erro) {
      if (camera.aborted) return
      const motivo = motivoDaCamera(erro)
      // Stored even when no face was asked for; resultado leaves it out in that case.
      setConfirmacao(confirmar('falhou', motivo))
      setMensagem(`${motivo[0]!.toUpperCase()}${motivo.slice(1)}.`)
      setFase('sem-camera')
      return
    }
    if (camera.aborted) return
    if (!comRosto) return irParaAFoto()
    const lido = await lerORosto(video, sinal).catch(erro => confirmar('falhou', fraseDe(erro)))
    // Whoever cancelled has already chosen the next phase, so there is nothing left to do here.
    if (!lido || sinal.aborted) return
    // "sem-cadastro", "nao-confere" and "falhou" all continue with a photo, taking the outcome
    // along.
    if (lido.resultado !== 'confere') return irParaAFoto(lido)
    // Taken from the live video right after the match, without a tap. If no frame can be kept, the
    // match still counts and the reason is recorded.
    const foto = quadroDoVideo(video)
    terminar({ confirmacao: lido, foto, ...(!foto && { motivoSemFoto: SEM_QUADRO }) })
  })

  // Runs once per mount. The reading's controller must exist before conduzir starts, and closing
  // the window aborts both signals because the combined one follows the camera's.
  useEffect(() => {
    const camera = new AbortController()
    leitura.current = new AbortController()
    void conduzir(camera.signal, AbortSignal.any([camera.signal, leitura.current.signal]))
    return () => camera.abort()
  }, [])

  // Used by the manual exits; the automatic match builds its own result in conduzir.
  const resultado = (foto: string | null, motivoSemFoto?: string): ResultadoDoPasso => ({
    ...(comRosto && confirmacao && { confirmacao }),
    foto,
    ...(motivoSemFoto && { motivoSemFoto }),
  })

  return {
    videoRef,
    fase,
    mensagem,
    situacao,
    viuOutro,
    confirmacao,
    /** O rosto que não se deixa ler não prende ninguém. */
    desistirDoRosto: () => irParaAFoto(confirmar('falhou', 'o rosto não foi lido')),
    tirarFoto() {
      // Null when the video element is gone or gives no frame; the step then ends with SEM_QUADRO
      // as the reason instead of staying open.
      const foto = videoRef.current && quadroDoVideo(videoRef.current)
      aoTerminar(resultado(foto, foto ? undefined : SEM_QUADRO))
    },
    seguirSemFoto: (motivo: string) => aoTerminar(resultado(null, motivo)),
  }
}
