/*
 * Watches the camera video, tells the person how to place their face and fires the shutter once it
 * holds still. One effect loads the detector on mount; when that is done and the camera is on, a
 * second effect runs a loop of looks, each one detecting, judging, counting and publishing. The
 * count lives inside the loop, and React state receives just what the screen shows. Once the state
 * is indisponivel it stays so while the component is mounted, and the photo is left to the button.
 */
import { type RefObject, useEffect, useEffectEvent, useState } from 'react'
import { comPrazo } from '@/data/rosto/comPrazo'
import { dicaSemRosto, LADO_DA_AMOSTRA_DE_IMAGEM as LADO, medirImagem } from '@/data/rosto/enquadramentoFacial'
import { carregarSoODetector, detectarRostosLeve } from '@/data/rosto/face'
import type { CaixaDoRosto } from '@/data/rosto/marcos'
import { motorFacialEmUso } from '@/data/rosto/motor'
import {
  avaliarEnquadramento,
  contagemParaDisparo,
  type Palco,
  rostoPrincipal,
  SEM_CONTAGEM,
  type VereditoDoEnquadramento,
} from './enquadramento'

const PRAZO_DA_CARGA_MS = 25_000
const FALHAS_SEGUIDAS = 5
const ENTRE_OLHADAS = { minimo: 60, maximo: 800 }

/**
 * The first match wins and the message arrives in lower case, so the patterns are lower case too.
 * A message with both load and webgl gets the internet advice, because that row comes first.
 */
const CAUSAS: readonly (readonly [RegExp, string])[] = [
  [/demorou/, 'demorou demais — internet lenta?'],
  [/fetch|network|load|failed|token '<'|json/, 'não consegui baixá-la — confira a internet'],
  [/backend|webgl|wasm|motor/, 'o navegador não ligou o motor da IA'],
]

function motivoDaFalhaDaAjuda(erro: unknown): string {
  const mensagem = String((erro as Error | null)?.message ?? erro).toLowerCase()
  return CAUSAS.find(([causa]) => causa.test(mensagem))?.[1] ?? 'erro do navegador'
}

type Ajuda =
  | { estado: 'carregando' }
  | { estado: 'ligada'; avaliacao: VereditoDoEnquadramento | null; segundos: number | null }
  | { estado: 'indisponivel'; motivo: string }

interface Opcoes {
  video: RefObject<HTMLVideoElement | null>
  /** Medido a cada olhada: o telefone gira. */
  palco: () => Palco | null
  ligada: boolean
  aoDisparar: () => void
}

/**
 * Ignores the face box, which changes at nearly every look. The published verdict can therefore
 * hold an older box and should not be used to follow the face.
 */
const mesmoVeredito = (a: VereditoDoEnquadramento | null, b: VereditoDoEnquadramento): boolean =>
  !!a && a.situacao === b.situacao && a.instrucao === b.instrucao

/** Uma amostra pequena do rosto basta para medir a luz. */
function criarAmostra() {
  const tela = Object.assign(document.createElement('canvas'), { width: LADO, height: LADO })
  const pincel = tela.getContext('2d', { willReadFrequently: true })
  return {
    medir(video: HTMLVideoElement, { x, y, width, height }: CaixaDoRosto) {
      if (!pincel) return null
      pincel.drawImage(video, x, y, width, height, 0, 0, LADO, LADO)
      return medirImagem(pincel.getImageData(0, 0, LADO, LADO))
    },
    soltar() {
      tela.width = 0
      tela.height = 0
    },
  }
}

/** Diz à pessoa como pôr o rosto, e tira a foto quando ele para no lugar; sem ela, fotografa-se pelo botão. */
export function useAjudaDeEnquadramento({ video, palco, ligada, aoDisparar }: Opcoes): Ajuda {
  const [ajuda, setAjuda] = useState<Ajuda>({ estado: 'carregando' })
  // Effect events let the loop call the newest callbacks without listing them as dependencies;
  // otherwise each render would restart the loop and lose the count.
  const disparar = useEffectEvent(aoDisparar)
  const medirPalco = useEffectEvent(palco)
  // The loop depends on this boolean and not on ajuda itself, since every publication replaces
  // ajuda.
  const pronta = ajuda.estado === 'ligada'

  useEffect(() => {
    let saiu = false
    comPrazo(carregarSoODetector(), PRAZO_DA_CARGA_MS, 'a ajuda demorou demais para carregar').then(
      () => saiu || setAjuda({ estado: 'ligada', avaliacao: null, segundos: null }),
      erro => {
        const motivo = `A ajuda para enquadrar não carregou (${motivoDaFalhaDaAjuda(erro)}). Tire a foto pelo botão.`
        if (!saiu) setAjuda({ estado: 'indisponivel', motivo })
      },
    )
    return () => {
      saiu = true
    }
  }, [])

  useEffect(() => {
    if (!pronta || !ligada) return
    const amostra = criarAmostra()
    let saiu = false
    let relogio: ReturnType<typeof setTimeout>
    let contagem = SEM_CONTAGEM
    let semRostoDesde: number | null = null
    let falhas = 0

    // Returning the same object makes React skip the render when nothing visible changed. The
    // first check keeps a late publication from bringing back a help that has already stopped.
    const publicar = (avaliacao: VereditoDoEnquadramento | null, segundos: number | null) =>
      setAjuda(antes => {
        if (antes.estado !== 'ligada') return antes
        const mesma = avaliacao && mesmoVeredito(antes.avaliacao, avaliacao)
        if ((mesma || avaliacao === antes.avaliacao) && antes.segundos === segundos) return antes
        return { estado: 'ligada', avaliacao: mesma ? antes.avaliacao : avaliacao, segundos }
      })

    async function olhar(): Promise<void> {
      const elemento = video.current
      // In a hidden page the count is dropped, so no photo is taken from time that passed while
      // the person was away.
      if (document.hidden) {
        contagem = SEM_CONTAGEM
        return publicar(null, null)
      }
      const lugar = medirPalco()
      // A video without a frame yet is not an error: this look ends quietly and does not add to
      // the failures.
      if (!elemento?.videoWidth || elemento.readyState < HTMLMediaElement.HAVE_CURRENT_DATA || !lugar) return
      const rostos = await detectarRostosLeve(elemento, motorFacialEmUso() !== 'webgl')
      // The cleanup may have run during detection; going on would use the released canvas and
      // could take a photo after closing.
      if (saiu) return
      const rosto = rostoPrincipal(rostos)
      const agora = Date.now()
      const avaliacao = avaliarEnquadramento({
        rostos,
        video: { largura: elemento.videoWidth, altura: elemento.videoHeight },
        palco: lugar,
        espelhado: true,
        luz: rosto && amostra.medir(elemento, rosto),
      })
      // Keeps the time of the first look without a face. If it was lost at 10,000 and it is now
      // 13,000, dicaSemRosto receives 3 seconds.
      semRostoDesde = rosto ? null : (semRostoDesde ?? agora)
      const dica = semRostoDesde === null ? null : dicaSemRosto((agora - semRostoDesde) / 1_000)
      const conta = contagemParaDisparo(contagem, avaliacao, agora)
      contagem = conta.contagem
      // The hint replaces just the text; the count has already used the original verdict.
      publicar(dica ? { ...avaliacao, instrucao: dica } : avaliacao, conta.segundos)
      if (conta.disparar) disparar()
    }

    // The next look is scheduled after the current one ends, so two never overlap.
    async function passar(): Promise<void> {
      const inicio = performance.now()
      try {
        await olhar()
        falhas = 0
      } catch (erro) {
        if (saiu) return
        // A success sets the counter back to zero, so it takes five failures in a row to stop.
        // Returning here without a new timer ends the loop.
        if (++falhas >= FALHAS_SEGUIDAS) {
          const motivo = `A ajuda para enquadrar parou (${motivoDaFalhaDaAjuda(erro)}). Tire a foto pelo botão.`
          return setAjuda({ estado: 'indisponivel', motivo })
        }
      }
      // Um aparelho lento descansa tanto quanto trabalhou.
      const durou = performance.now() - inicio
      // A look of 30 ms waits 60, one of 200 waits 200, and one of 2,000 waits 800.
      const espera = Math.min(ENTRE_OLHADAS.maximo, Math.max(ENTRE_OLHADAS.minimo, durou))
      if (!saiu) relogio = setTimeout(passar, espera)
    }
    void passar()
    // Clearing the verdict as well keeps an old instruction or number from staying on screen after
    // the camera goes off.
    return () => {
      saiu = true
      clearTimeout(relogio)
      amostra.soltar()
      publicar(null, null)
    }
  }, [pronta, ligada, video])

  return ajuda
}
