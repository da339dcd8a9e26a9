/*
 * Runs both face engines on the live camera of this device, to time them and to compare captured
 * faces. A button hands its job to comACamera, which checks camera and engines, marks the panel
 * busy and passes on the video element; the job then appends to passadas or amostras. Tempos and
 * Amostras derive their tables from those lists at render time. Everything lives in component
 * state, so it goes away when the panel unmounts.
 */
import { esperar } from '@nuvem/cliente/tarefas'
import { useState } from 'react'
import { faceDistance } from '@/data/rosto/descritor'
import { distanciaV2 } from '@/data/rosto/faceV2'
import { useWebcam } from '@/data/rosto/useWebcam'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import {
  type AmostraDoLab,
  capturarAmostra,
  doisMotoresProntos,
  fraseDaFalha,
  type MedidaDeTempo,
  medirTempos,
  resumirTempos,
} from './bancada'
import { comVirgula } from './relatorio'
import { TabelaDeNumeros } from './TabelaDeNumeros'

const PASSADAS = 10
const PAUSA_MS = 80
/**
 * The first item of a pair is a field of MedidaDeTempo; as const keeps it literal, so
 * passada[passo] type-checks. The order here is the order of the table's rows.
 */
const PASSOS = [
  ['tV1', 'v1: leitura inteira'],
  ['tDeteccao', 'v1: só os pontos do rosto'],
  ['tEmbedding', 'v2: o rosto, pelos pontos'],
] as const

/**
 * Zero is a valid time and shows as "0 ms"; the typeof test sends just null and undefined to the
 * dash.
 */
const emMs = (tempo: number | null | undefined): string => (typeof tempo === 'number' ? `${Math.round(tempo)} ms` : '—')

function Tempos({ passadas }: { passadas: readonly MedidaDeTempo[] }) {
  // A pass counts once even when both v1 steps missed the face. tEmbedding isn't consulted,
  // because without the points from tDeteccao it has nothing to run on.
  const semRosto = passadas.filter(({ tV1, tDeteccao }) => tV1 === null || tDeteccao === null).length
  const linhas = PASSOS.map(([passo, rotulo]) => {
    const { mediana, p90 } = resumirTempos(passadas.map(passada => passada[passo]))
    // Before the first pass at(-1) gives undefined and the summary gives nulls, so the three cells
    // show dashes.
    return { rotulo, valores: [passadas.at(-1)?.[passo], mediana, p90].map(emMs) }
  })
  const contagem = `${passadas.length} de ${PASSADAS} passadas, ${semRosto} sem rosto`
  return <TabelaDeNumeros colunas={[contagem, 'última', 'mediana', '9 em cada 10 até']} linhas={linhas} />
}

/**
 * The id keeps names apart when two samples share a rotulo; the table uses the resulting pair text
 * as a React key.
 */
const nomeDa = ({ id, rotulo }: AmostraDoLab) => `${id}. ${rotulo}`

function Amostras({ amostras }: { amostras: readonly AmostraDoLab[] }) {
  // Pairs a sample with the ones after it, so a pair appears once and nothing is compared with
  // itself: samples 1, 2 and 3 give 1 × 2, 1 × 3 and 2 × 3.
  const pares = amostras.flatMap((uma, lugar) =>
    amostras.slice(lugar + 1).map(outra => ({
      rotulo: `${nomeDa(uma)} × ${nomeDa(outra)}`,
      valores: [faceDistance(uma.d1, outra.d1), distanciaV2(uma.d2, outra.d2)].map(comVirgula),
      forte: uma.rotulo === outra.rotulo,
    })),
  )
  return (
    <>
      <ul className="my-3 flex flex-wrap gap-2">
        {amostras.map(amostra => (
          <li key={amostra.id} className="w-16 truncate text-center text-xs text-slate-600">
            <img src={amostra.thumb} alt="" className="mb-1 size-16 rounded-md" />
            {nomeDa(amostra)}
          </li>
        ))}
      </ul>
      {pares.length ? (
        <TabelaDeNumeros colunas={['em negrito, a mesma pessoa', 'distância v1', 'distância v2']} linhas={pares} />
      ) : (
        <p className="text-xs text-slate-600">Capture duas ou mais para ver a distância entre elas em cada motor.</p>
      )}
    </>
  )
}

export function PainelDaCamera() {
  const [ligada, setLigada] = useState(false)
  const { videoRef, ready, error } = useWebcam(ligada)
  const [passadas, setPassadas] = useState<MedidaDeTempo[]>([])
  const [amostras, setAmostras] = useState<AmostraDoLab[]>([])
  const [rotulo, setRotulo] = useState('')
  const [ocupada, setOcupada] = useState(false)
  const [erro, setErro] = useState('')

  // Gate shared by the two jobs that read the video. While a job runs, ocupada disables the
  // panel's buttons, the camera switch included, so a second job can't start over the first. The
  // catch turns a failure into text, which also lets the line that releases ocupada run.
  async function comACamera(trabalho: (video: HTMLVideoElement) => Promise<void>) {
    if (!ready || !videoRef.current) return setErro('A câmera ainda não está pronta.')
    if (!doisMotoresProntos()) return setErro('Carregue os dois motores primeiro.')
    setErro('')
    setOcupada(true)
    await trabalho(videoRef.current).catch(falha => setErro(fraseDaFalha(falha, 'Não consegui ler o rosto.')))
    setOcupada(false)
  }

  async function cronometrar(video: HTMLVideoElement) {
    setPassadas([])
    // Stops early once the video element leaves the document, for instance when the user changes
    // page in the middle of the ten passes.
    for (let i = 0; i < PASSADAS && video.isConnected; i++) {
      // The pause sits outside medirTempos, so it doesn't enter the measured times.
      await esperar(PAUSA_MS)
      const passada = await medirTempos(video)
      // The updater form is needed here: passadas in this closure is still the list from the
      // click, and spreading it would lose the earlier passes of this run.
      setPassadas(feitas => [...feitas, passada])
    }
  }

  async function capturar(video: HTMLVideoElement) {
    // The list and the rotulo are those of the render where the button was clicked. That holds
    // because ocupada blocks another capture meanwhile, and it makes ids run 1, 2, 3. If the
    // capture throws, the list stays as it was.
    setAmostras([...amostras, await capturarAmostra(video, amostras.length + 1, rotulo)])
  }

  const botao = (texto: string, aoClicar: () => void) => (
    <Botao variante="secundario" disabled={ocupada} onClick={aoClicar}>
      {texto}
    </Botao>
  )
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        apoio="Os tempos e as amostras ficam só nesta tela."
        acoes={botao(ligada ? 'Desligar a câmera' : 'Ligar a câmera', () => setLigada(!ligada))}
      >
        Os dois motores neste aparelho
      </CabecalhoDoCartao>
      {(error || erro) && (
        <Aviso gravidade="impede" papel="alert" className="mb-4">
          {error || erro}
        </Aviso>
      )}
      <div className="grid grid-cols-1 items-start gap-6 md:grid-cols-[20rem_minmax(0,1fr)]">
        <VisorDoRosto videoRef={videoRef} />
        <div className="flex flex-col gap-6">
          <div>
            <CartaoTitulo acoes={botao('Medir o tempo', () => comACamera(cronometrar))}>Tempo de leitura</CartaoTitulo>
            <Tempos passadas={passadas} />
          </div>
          <div>
            <CartaoTitulo>Amostras</CartaoTitulo>
            <div className="flex gap-2">
              <CampoTexto aria-label="De quem é a amostra" placeholder="De quem é" value={rotulo} aoMudar={setRotulo} />
              {botao('Capturar amostra', () => comACamera(capturar))}
            </div>
            <Amostras amostras={amostras} />
          </div>
        </div>
      </div>
    </SecaoDaPagina>
  )
}
