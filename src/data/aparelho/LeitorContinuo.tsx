/*
 * Keeps a reading box open and hands codes to `aoLer`, whether the camera sees them or they are
 * typed. Setting `ligada` mounts the video, and an effect then starts the camera loop; its cleanup
 * stops the loop when the state is turned off or the component leaves. Each frame is tried as a QR
 * and then as a barcode, and `receber` drops repeats and decides whether to go on looking. Typed
 * text skips that filter.
 */
import { vibrar } from '@nuvem/cliente/aparelho'
import { Camera, CameraOff, ScanLine } from 'lucide-react'
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { juntarClasses } from '../texto/basico'
import { Aviso } from '../ui/avisos/Aviso'
import { CampoTexto } from '../ui/formulario/CampoTexto'
import { Botao } from '../ui/pagina/Botao'
import { olharPelaCamera } from './camera'
import { novoLeitorDeBarras } from './codigoDeBarras'

const REPETICAO_MS = 2_500
const VIBRACAO_MS = 60
const PISCADA_MS = 350

interface Props {
  aoLer: (codigo: string) => void
  /** Começa com a câmera ligada. */
  abrirCamera?: boolean
  semVibrar?: boolean
  /** Desliga a câmera na primeira leitura. */
  fecharAoLer?: boolean
}

/**
 * Browsers give a refused permission the name `NotAllowedError`; other failures show their own
 * message, and an empty one falls back to the fixed phrase.
 */
function motivoDaFalha(erro: unknown): string {
  const { name, message } = erro as Partial<Error>
  return name === 'NotAllowedError' ? 'sem permissão' : message || 'aparelho sem câmera'
}

/** Fica aberto e lê um código atrás do outro, pela câmera, pelo leitor de mão ou digitado. */
export function LeitorContinuo({ aoLer, abrirCamera = false, semVibrar, fecharAoLer }: Props) {
  const campo = useId()
  const video = useRef<HTMLVideoElement>(null)
  // A ref, because it changes at every sighting and nothing drawn depends on it.
  const ultima = useRef({ texto: '', vistaEm: 0 })
  const [ligada, setLigada] = useState(abrirCamera)
  const [piscando, setPiscando] = useState(false)
  const [erro, setErro] = useState('')
  const [digitado, setDigitado] = useState('')

  /** Responde se a câmera continua olhando. */
  const receber = useEffectEvent((texto: string): boolean => {
    const agora = Date.now()
    const { texto: anterior, vistaEm } = ultima.current
    // Stored before the repeat check, so every sighting renews the window. A code seen at 0, 2000
    // and 4000 ms is delivered once, since each gap is under 2500; seen next at 7000, it is
    // delivered again. Another code in between also ends the repetition: A, B, A gives three
    // deliveries.
    ultima.current = { texto, vistaEm: agora }
    // Um código parado na frente da câmera é lido uma vez só.
    if (texto === anterior && agora - vistaEm < REPETICAO_MS) return true
    if (!semVibrar && !vibrar(VIBRACAO_MS)) console.debug('[leitor] sem vibração')
    // Unmounts the video and triggers the effect's cleanup on the next render; the `false`
    // returned below ends the loop without waiting for that.
    if (fecharAoLer) setLigada(false)
    setPiscando(true)
    aoLer(texto)
    return !fecharAoLer
  })

  // Depends on `ligada` alone: `receber` is an effect event and sees the current props, so a new
  // `aoLer` does not restart the camera.
  useEffect(() => {
    if (!ligada || !video.current) return
    // The barcode reader is asynchronous and may answer after the cleanup; this flag keeps that
    // late code from being delivered.
    let acabou = false
    setErro('')
    const lerBarras = novoLeitorDeBarras()
    const desligar = olharPelaCamera(
      video.current,
      async ({ tela, qr }) => {
        // Barcodes are tried only when the frame has no QR.
        const texto = qr ?? (await lerBarras(tela))
        return !texto || acabou || receber(texto)
      },
      falha => {
        // The effect runs again with `ligada` false and returns before `setErro('')`, so the
        // message set here stays on screen.
        setLigada(false)
        setErro(`Não consegui abrir a câmera (${motivoDaFalha(falha)}). Digite o número ou use o leitor de mão.`)
      },
    )
    return () => {
      acabou = true
      desligar()
    }
  }, [ligada])

  // A second reading during the flash does not restart the timer, as `piscando` is already true:
  // readings at 0 and 200 ms still end the flash at 350.
  useEffect(() => {
    if (!piscando) return
    const relogio = setTimeout(() => setPiscando(false), PISCADA_MS)
    return () => clearTimeout(relogio)
  }, [piscando])

  // Blank text is ignored. The same number entered twice is delivered twice, and `fecharAoLer` has
  // no effect on this path.
  function entregarDigitado(): void {
    const texto = digitado.trim()
    if (!texto) return
    setDigitado('')
    aoLer(texto)
  }

  return (
    <div className="flex flex-col gap-3">
      {ligada ? (
        <div className="relative overflow-hidden rounded-lg bg-slate-900">
          <video ref={video} muted playsInline className="aspect-4/3 max-h-[55dvh] w-full object-cover" />
          <div
            className={juntarClasses(
              'pointer-events-none absolute inset-x-[12%] inset-y-[18%] rounded-xl border-3 transition-colors',
              piscando ? 'border-emerald-400 bg-emerald-400/30' : 'border-white/85',
            )}
          />
          <Botao
            variante="secundario"
            className="absolute right-2 bottom-2"
            icone={<CameraOff aria-hidden size={16} />}
            onClick={() => setLigada(false)}
          >
            Desligar
          </Botao>
        </div>
      ) : (
        <button
          type="button"
          onClick={() => setLigada(true)}
          className={juntarClasses(
            'flex min-h-28 w-full flex-col items-center justify-center gap-2 rounded-lg border border-dashed px-4 py-5 font-medium transition-colors',
            piscando
              ? 'border-emerald-500 bg-emerald-50 text-emerald-900'
              : 'border-slate-400 bg-white text-slate-700 hover:border-marca-500 hover:bg-marca-50 hover:text-marca-800',
          )}
        >
          <Camera aria-hidden size={24} />
          Ligar a câmera
        </button>
      )}
      {erro && (
        <Aviso gravidade="atencao" papel="alert">
          {erro}
        </Aviso>
      )}
      {/* Sem formulário próprio: este leitor também mora dentro dos formulários das telas. */}
      <div className="flex items-end gap-2">
        <div className="min-w-0 flex-1">
          <label htmlFor={campo} className="mb-1 block text-sm font-medium text-slate-700">
            Digite o número ou use o leitor de mão
          </label>
          <CampoTexto
            id={campo}
            value={digitado}
            autoComplete="off"
            autoCapitalize="characters"
            enterKeyHint="done"
            aoMudar={setDigitado}
            onKeyDown={evento => {
              if (evento.key !== 'Enter') return
              // Without this, Enter would also submit a form around the reader.
              evento.preventDefault()
              entregarDigitado()
            }}
          />
        </div>
        <Botao
          variante="secundario"
          icone={<ScanLine aria-hidden size={16} />}
          disabled={!digitado.trim()}
          onClick={entregarDigitado}
        >
          Ler
        </Botao>
      </div>
    </div>
  )
}
