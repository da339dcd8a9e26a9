/*
 * Covers the screen with a live camera and collects stamped photos until the user confirms them.
 * Shots and gallery files both pass through juntar, which keeps the busy flag and the error
 * message and appends the results to fotos. The list goes out through aoTerminar only on
 * confirmation, whereas a video is delivered to aoFilmar as soon as its recording ends. While
 * parar holds a function a recording is running, and most other controls are disabled so that it
 * is not disturbed.
 */
import { Camera, Check, Flashlight, Images, SwitchCamera, Video, X } from 'lucide-react'
import { type ChangeEvent, type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { comprimirFoto } from '@/data/aparelho/fotos'
import { agoraEmMs } from '@/data/calendario/fuso'
import { juntarClasses, pluralizar } from '@/data/texto/basico'
import { useCamada, useFocoDeVolta } from '@/data/ui/janelas/camadas'
import { confirmarSaidaSemSalvar } from '@/data/ui/janelas/sairSemSalvar'
import { Botao } from '@/data/ui/pagina/Botao'
import { carimbarFoto, linhasDoCarimbo } from './carimbo'
import { useTelaTravada } from './emPaisagem'
import type { PropsDaCameraDeCampo } from './tipos'
import { type LadoDaCamera, SEGUNDOS_DO_VIDEO, useCameraDaRua } from './useCameraDaRua'

const QUALIDADE_DA_CAPTURA = 0.8
const LADO_DA_GALERIA = 1_600
/**
 * How long, in milliseconds, the white flash stays over the picture.
 */
const CLARAO_MS = 140

/**
 * Rendering into the body keeps the fixed layer free of clipping or transforms in the page that
 * opened it; React context still reaches it.
 */
export const CameraDeCampo = (props: PropsDaCameraDeCampo) => createPortal(<CameraAberta {...props} />, document.body)

const frase = (erro: unknown): string => (erro as Error)?.message || 'A foto não saiu — tente de novo.'

interface PropsDoBotao {
  nome: string
  /**
   * Left undefined for plain actions, so React omits aria-pressed and they are not announced as
   * toggles.
   */
  ligado?: boolean
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

const BotaoDaCamera = ({ nome, ligado, children, ...resto }: PropsDoBotao) => (
  <button
    type="button"
    title={nome}
    aria-label={nome}
    aria-pressed={ligado}
    className={juntarClasses(
      'grid size-12 place-items-center rounded-full disabled:opacity-40',
      ligado ? 'bg-amber-300 text-slate-950' : 'bg-white/15 text-white',
    )}
    {...resto}
  >
    {children}
  </button>
)

/** Cobre a tela com a câmera e entrega as fotos já com a data, o lugar e a posição escritos nelas. */
function CameraAberta(props: PropsDaCameraDeCampo) {
  const { titulo, local, extra, comSegundos, obterGeo, maximo, aoTerminar, aoFilmar, aoFechar } = props
  const id = useId()
  const caixa = useRef<HTMLDivElement>(null)
  const galeria = useRef<HTMLInputElement>(null)
  const [lado, setLado] = useState<LadoDaCamera>('environment')
  const [fotos, setFotos] = useState<string[]>([])
  const [ocupada, setOcupada] = useState(false)
  const [clarao, setClarao] = useState(false)
  const [lanterna, setLanterna] = useState(false)
  const [falha, setFalha] = useState('')
  // Both the flag and the means to stop: null when nothing is being recorded, otherwise the
  // function that ends the recording.
  const [parar, setParar] = useState<(() => void) | null>(null)
  const { videoRef, pronta, erro, temLanterna, capturar, acenderLanterna, gravarVideo } = useCameraDaRua(lado)
  const travada = useTelaTravada()
  // A request to close is ignored during a recording, obeyed at once when there are no photos, and
  // otherwise needs confirmation, since the photos exist only in this component's state.
  useCamada(caixa, async () => {
    // O botão de voltar também fecha a câmera do telefone, e lá as fotos ficam.
    if (!parar && (!fotos.length || (await confirmarSaidaSemSalvar()))) aoFechar()
  })
  useFocoDeVolta()
  // Moves the focus into the dialog on opening; the tabIndex of -1 is what lets a div receive it.
  useEffect(() => caixa.current?.focus(), [])

  // Places left before the limit; below 1, both the shutter and the gallery are disabled.
  const cabem = maximo - fotos.length
  // comeco is glued to the first line and extra goes in as the second. With lines A and B, extra X
  // and the gallery prefix, the result is "Da galeria, em A", X, B.
  const carimbo = (comeco: string, geo: ReturnType<typeof obterGeo>) => {
    const [primeira = '', ...outras] = linhasDoCarimbo(agoraEmMs(), local, geo, comSegundos)
    return [comeco + primeira, ...(extra ? [extra] : []), ...outras]
  }

  // A batch goes in whole or not at all: if fazer rejects, none of its photos is added and the
  // reason is shown. The finally frees the controls in both cases.
  async function juntar(fazer: () => Promise<string[]>) {
    setFalha('')
    setOcupada(true)
    try {
      const novas = await fazer()
      // Uses the latest list, because photos can be removed during the wait, and cuts again at
      // maximo whatever fazer returned.
      setFotos(antes => [...antes, ...novas].slice(0, maximo))
    } catch (motivo) {
      setFalha(frase(motivo))
    } finally {
      setOcupada(false)
    }
  }

  const fotografar = () =>
    juntar(async () => {
      setClarao(true)
      // The third argument is handed to setClarao when the time is up, which turns the flash off.
      setTimeout(setClarao, CLARAO_MS, false)
      // The frame and the position are taken before the wait for the stamp, so both belong to the
      // moment of the tap. A capture that throws becomes a rejection here, and juntar shows it.
      return [await carimbarFoto(capturar(), carimbo('', obterGeo()), QUALIDADE_DA_CAPTURA)]
    })

  function daGaleria({ target }: ChangeEvent<HTMLInputElement>) {
    // Copied into an array before the input is cleared, as clearing it empties the file list. With
    // a maximum of 5 and 3 photos taken, only the first 2 of 4 chosen files are used.
    const arquivos = [...(target.files ?? [])].slice(0, cabem)
    // Without this, choosing the same file again would not fire a change event.
    target.value = ''
    // Não se sabe quando nem onde foi tirada: o carimbo diz só quando entrou aqui.
    void juntar(() =>
      Promise.all(
        arquivos.map(async arquivo =>
          carimbarFoto(await comprimirFoto(arquivo, LADO_DA_GALERIA, 0.9), carimbo('Da galeria, em ', null)),
        ),
      ),
    )
  }

  async function filmar() {
    // The same button starts and stops: during a recording it only calls the stored function, and
    // the state is cleared later by terminar.
    if (parar) return parar()
    setFalha('')
    try {
      // Shared by both endings. The recording state is cleared before the result is passed on, so
      // the controls are already released when aoFilmar or the error message follows.
      const terminar = (acabar: () => void) => {
        setParar(null)
        acabar()
      }
      // The two callbacks report how the recording ended, while the awaited value is the function
      // that stops it. A rejection of this call is a failure to start, handled in the catch.
      const como = await gravarVideo(
        video => terminar(() => aoFilmar?.(video)),
        motivo => terminar(() => setFalha(frase(motivo))),
      )
      // React calls a function given to a state setter as an updater. Without the outer arrow it
      // would run como at once and stop the video that has just begun.
      setParar(() => como)
    } catch (motivo) {
      setFalha(`O vídeo não começou: ${frase(motivo)}.`)
    }
  }

  // One message at a time: the last failed action first, then the camera's own error, then the
  // hint about rotation.
  const aviso = falha || erro || (travada ? 'Destrave a rotação da tela para a foto não sair de lado.' : '')
  return (
    <div
      ref={caixa}
      tabIndex={-1}
      role="dialog"
      aria-modal="true"
      aria-labelledby={id}
      className="camada-janela fixed inset-0 flex flex-col bg-slate-950 text-white outline-none"
    >
      <div className="flex items-center gap-3 p-3">
        <div className="min-w-0 flex-1">
          <p id={id} className="truncate font-medium">
            {titulo}
          </p>
          <p className="truncate text-sm text-slate-300">{[local, extra].filter(Boolean).join(' · ')}</p>
        </div>
        <BotaoDaCamera nome="Fechar a câmera" disabled={!!parar} onClick={aoFechar}>
          <X aria-hidden size={20} />
        </BotaoDaCamera>
      </div>
      <div className="relative min-h-0 flex-1">
        <video
          ref={videoRef}
          muted
          playsInline
          className={juntarClasses('size-full object-contain', lado === 'user' && '-scale-x-100')}
        />
        {clarao && <div className="absolute inset-0 bg-white" />}
        {parar && (
          <p role="status" className="absolute inset-x-0 top-2 text-center text-sm font-medium">
            <span className="rounded-full bg-red-700 px-3 py-1">Gravando — até {SEGUNDOS_DO_VIDEO} segundos</span>
          </p>
        )}
      </div>
      {aviso && (
        <p role="alert" className="px-4 pt-3 text-center text-sm text-amber-200">
          {aviso}
        </p>
      )}
      {fotos.length > 0 && (
        <ul className="flex gap-2 overflow-x-auto px-3 pt-3">
          {fotos.map((foto, i) => (
            <li key={i} className="relative shrink-0">
              <img src={foto} alt={`Foto ${i + 1}`} className="size-16 rounded-md object-cover" />
              <button
                type="button"
                aria-label={`Tirar a foto ${i + 1}`}
                onClick={() => setFotos(fotos.toSpliced(i, 1))}
                className="absolute -top-1 -right-1 grid size-7 place-items-center rounded-full bg-slate-950/80"
              >
                <X aria-hidden size={14} />
              </button>
            </li>
          ))}
        </ul>
      )}
      <div className="flex items-center justify-center gap-4 p-4">
        <BotaoDaCamera
          nome="Escolher da galeria"
          disabled={cabem < 1 || ocupada || !!parar}
          onClick={() => galeria.current?.click()}
        >
          <Images aria-hidden size={20} />
        </BotaoDaCamera>
        {temLanterna && (
          <BotaoDaCamera
            nome="Lanterna"
            ligado={lanterna}
            onClick={() => {
              // Both calls use the value from this render, so the button and the lamp are asked
              // for the same state.
              setLanterna(!lanterna)
              void acenderLanterna(!lanterna)
            }}
          >
            <Flashlight aria-hidden size={20} />
          </BotaoDaCamera>
        )}
        <button
          type="button"
          aria-label="Tirar a foto"
          disabled={!pronta || ocupada || cabem < 1 || !!parar}
          onClick={fotografar}
          className="grid size-18 place-items-center rounded-full border-4 border-white bg-white/20 disabled:opacity-40"
        >
          <Camera aria-hidden size={28} />
        </button>
        {aoFilmar && (
          <BotaoDaCamera
            nome={parar ? 'Parar o vídeo' : 'Gravar um vídeo'}
            ligado={!!parar}
            disabled={!pronta || ocupada}
            onClick={filmar}
          >
            <Video aria-hidden size={20} />
          </BotaoDaCamera>
        )}
        <BotaoDaCamera
          nome="Trocar de câmera"
          disabled={!!parar}
          onClick={() => setLado(lado === 'user' ? 'environment' : 'user')}
        >
          <SwitchCamera aria-hidden size={20} />
        </BotaoDaCamera>
      </div>
      <div className="flex justify-center px-4 pb-4">
        <Botao
          className="w-full max-w-sm"
          icone={<Check aria-hidden size={18} />}
          disabled={!fotos.length || ocupada || !!parar}
          onClick={() => aoTerminar(fotos)}
        >
          {fotos.length ? `Usar ${pluralizar(fotos.length, 'foto', 'fotos')}` : 'Tire a foto'}
        </Botao>
      </div>
      <input
        ref={galeria}
        type="file"
        accept="image/*"
        multiple={maximo > 1}
        hidden
        aria-label="Fotos da galeria"
        onChange={daGaleria}
      />
    </div>
  )
}
