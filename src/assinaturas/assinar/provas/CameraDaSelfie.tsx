/*
 * Shows the selfie camera in a bottom sheet and hands an accepted photo to the parent. The live
 * video has two triggers, the button and the automatic framing help, and both end in the same
 * capture, which encodes the current frame and then either passes it up through aoTirar or shows
 * why it was refused. When the webcam reports an error, the sheet offers the file picker route
 * instead. When just the framing help fails, the button keeps working.
 */
import { useRef, useState } from 'react'
import { useWebcam } from '@/data/rosto/useWebcam'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { BotaoPrincipal } from '../pecas/botoes'
import { FolhaDeBaixo } from '../pecas/FolhaDeBaixo'
import type { Palco } from './enquadramento'
import { type ArquivoAceito, encaixarEvidencia, fotoAceita } from './evidencia'
import { useAjudaDeEnquadramento } from './useAjudaDeEnquadramento'

/** Metade do oval do visor em pé, em partes dele. */
const RAIO = { x: 0.31, y: 0.37 }

interface Props {
  cor: string
  aoTirar: (foto: ArquivoAceito) => void
  /** Sem câmera que se abra aqui, a do próprio aparelho ainda tira a foto. */
  aoEscolherArquivo: () => void
  aoFechar: () => void
}

export function CameraDaSelfie({ cor, aoTirar, aoEscolherArquivo, aoFechar }: Props) {
  const { videoRef, ready, error } = useWebcam()
  const [problema, setProblema] = useState('')
  // A ref, not state, because the guard must take effect at once: the button and the countdown can
  // both call tirar before React renders again.
  const tirando = useRef(false)

  // Measures the video element as laid out at the moment of the call. At 360 by 480 the oval is
  // centred on (180, 240) with radii 111.6 and 177.6. An element that is not mounted or has no
  // size gives null, and the framing help then skips that look.
  function palco(): Palco | null {
    const { width: largura = 0, height: altura = 0 } = videoRef.current?.getBoundingClientRect() ?? {}
    const oval = { x: largura / 2, y: altura / 2, raioX: largura * RAIO.x, raioY: altura * RAIO.y }
    return largura > 0 && altura > 0 ? { largura, altura, oval } : null
  }

  async function tirar(): Promise<void> {
    const video = videoRef.current
    if (!video || tirando.current) return
    tirando.current = true
    try {
      // A string from fotoAceita is a refusal to show; anything else is the photo.
      const foto = fotoAceita(await encaixarEvidencia('selfie', video))
      if (typeof foto === 'string') setProblema(foto)
      else aoTirar(foto)
    } catch (erro) {
      setProblema(`A foto não saiu (${(erro as Error).message}). Tente de novo.`)
    } finally {
      tirando.current = false
    }
  }

  const ajuda = useAjudaDeEnquadramento({ video: videoRef, palco, ligada: ready, aoDisparar: () => void tirar() })
  const avaliacao = ajuda.estado === 'ligada' ? ajuda.avaliacao : null
  const segundos = ajuda.estado === 'ligada' ? ajuda.segundos : null
  // Folds the nine verdicts into three for the viewer: too dark, off centre or too close all show
  // as longe, while the text below the video still carries the exact instruction.
  const situacao = !avaliacao || avaliacao.situacao === 'sem-rosto' ? 'sem-rosto' : avaliacao.pode ? 'ok' : 'longe'
  const carregando = ajuda.estado === 'carregando' ? 'Coloque o rosto dentro do oval' : 'Tire a foto pelo botão'

  return (
    <FolhaDeBaixo titulo="A sua selfie" aoFechar={aoFechar}>
      {error ? (
        <>
          <Aviso gravidade="impede" papel="alert" className="text-base!">
            {error}
          </Aviso>
          <BotaoPrincipal cor={cor} onClick={aoEscolherArquivo}>
            Usar a câmera do aparelho
          </BotaoPrincipal>
        </>
      ) : (
        <>
          <div className="mx-auto w-full max-w-[min(100%,42dvh)]">
            <VisorDoRosto videoRef={videoRef} situacao={situacao} emPe>
              {segundos !== null && (
                <span
                  aria-hidden
                  className="absolute inset-0 grid place-items-center text-7xl font-bold text-white drop-shadow-lg"
                >
                  {segundos}
                </span>
              )}
            </VisorDoRosto>
          </div>
          <Dito className="min-h-12 text-center text-lg font-semibold">{avaliacao?.instrucao ?? carregando}</Dito>
          {ajuda.estado === 'indisponivel' && <Aviso className="text-base!">{ajuda.motivo}</Aviso>}
          {problema && (
            <Aviso gravidade="impede" papel="alert" className="text-base!">
              {problema}
            </Aviso>
          )}
          <BotaoPrincipal cor={cor} desligado={!ready} onClick={tirar}>
            Tirar a foto
          </BotaoPrincipal>
        </>
      )}
    </FolhaDeBaixo>
  )
}
