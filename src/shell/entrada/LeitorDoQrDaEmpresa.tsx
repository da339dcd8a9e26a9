import type jsQR from 'jsqr'
import { X } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { useCamada } from '../../data/ui/janelas/camadas'
import { Botao } from '../../data/ui/pagina/Botao'
import { empresaDoQr } from './codigoDaEmpresa'

interface Props {
  onLido: (empresa: string) => void
  onFechar: () => void
}

function lerQuadro(video: HTMLVideoElement, tela: HTMLCanvasElement, decifrar: typeof jsQR): string | null {
  const { videoWidth, videoHeight } = video
  if (video.readyState < HTMLMediaElement.HAVE_ENOUGH_DATA || !videoWidth) return null
  tela.width = videoWidth
  tela.height = videoHeight
  const desenho = tela.getContext('2d', { willReadFrequently: true })
  if (!desenho) return null
  desenho.drawImage(video, 0, 0)
  const { data, width, height } = desenho.getImageData(0, 0, videoWidth, videoHeight)
  const texto = decifrar(data, width, height)?.data
  return texto ? empresaDoQr(texto, location.origin) : null
}

/** Cobre a tela com a câmera até achar o código de uma empresa. */
export function LeitorDoQrDaEmpresa({ onLido, onFechar }: Props) {
  const video = useRef<HTMLVideoElement>(null)
  const caixa = useRef<HTMLDivElement>(null)
  const [erro, setErro] = useState('')
  const entregar = useEffectEvent(onLido)
  useCamada(caixa, onFechar)

  useEffect(() => {
    let fechado = false
    let quadro = 0
    let camera: MediaStream | undefined
    const parar = () => {
      fechado = true
      cancelAnimationFrame(quadro)
      for (const trilha of camera?.getTracks() ?? []) trilha.stop()
    }
    const abrir = async () => {
      const { default: decifrar } = await import('jsqr')
      if (fechado) return
      camera = await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'environment' } })
      // Fechado enquanto a pessoa respondia se deixa usar a câmera.
      if (fechado || !video.current) return parar()
      video.current.srcObject = camera
      await video.current.play()
      const tela = document.createElement('canvas')
      const procurar = () => {
        if (fechado || !video.current) return
        const empresa = lerQuadro(video.current, tela, decifrar)
        if (!empresa) {
          quadro = requestAnimationFrame(procurar)
          return
        }
        parar()
        entregar(empresa)
      }
      procurar()
    }
    abrir().catch(falha => {
      if (fechado) return
      console.warn('[leitor]', falha)
      parar()
      setErro('Não consegui abrir a câmera — verifique a permissão.')
    })
    return parar
  }, [])

  return (
    <div
      ref={caixa}
      role="dialog"
      aria-modal="true"
      aria-labelledby="titulo-do-leitor"
      className="camada-janela fixed inset-0 flex flex-col items-center justify-center gap-5 overflow-y-auto bg-slate-950 p-6 text-white"
    >
      <p id="titulo-do-leitor" className="text-center text-lg font-medium">
        Aponte para o QR da empresa
      </p>
      <div className="relative aspect-square w-full max-w-sm overflow-hidden rounded-3xl bg-slate-800">
        <video ref={video} muted playsInline className="size-full object-cover" />
        <div className="absolute inset-[14%] rounded-2xl border-3 border-white/85 shadow-[0_0_0_100vmax_rgb(2_6_23/0.35)]" />
      </div>
      {erro && (
        <p role="alert" className="max-w-sm text-center text-amber-200">
          {erro}
        </p>
      )}
      <Botao variante="secundario" icone={<X aria-hidden size={16} />} onClick={onFechar}>
        Fechar
      </Botao>
    </div>
  )
}
