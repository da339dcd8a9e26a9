/*
 * Turns a face distance into a verdict and the verdict into wording, captures the photo at the
 * door, and groups a night's photos by person. No state is kept here: the verdict travels inside
 * each photo's conferencia, and both the wording and the grouping read it from there.
 */
import { agruparPor } from '@/data/empresa/agruparPor'
import { redesenhar } from '@/data/rosto/quadro'
import { compararTexto } from '@/data/texto/basico'
import type { FotoDeConferencia } from '../tiposDaNoite'

export type VereditoDaFoto = 'confere' | 'nao_confere' | 'sem_rosto' | 'sem_cadastro'

export interface ConferenciaNaPorta {
  veredito: VereditoDaFoto
  /** Com três casas. */
  distancia: number | null
  pareceCom: string | null
}

export function vereditoDaFoto(distancia: number | null, temCadastro: boolean, limite: number): VereditoDaFoto {
  // Comes before the distance is looked at: 0.1 without a record is still 'sem_cadastro'.
  if (!temCadastro) return 'sem_cadastro'
  if (distancia === null || !Number.isFinite(distancia)) return 'sem_rosto'
  // The limit itself passes: with a limit of 0.5, a distance of 0.5 is 'confere' and 0.51 is
  // 'nao_confere'.
  return distancia <= limite ? 'confere' : 'nao_confere'
}

const TEXTOS: Readonly<Record<string, string>> = {
  confere: 'rosto confere com o cadastro',
  nao_confere: 'a foto NÃO é da pessoa do CPF',
  sem_cadastro: 'sem rosto cadastrado — não deu para comparar',
}

export function textoDoVeredito(conferencia: FotoDeConferencia['conferencia']) {
  const { veredito = '', pareceCom } = conferencia ?? {}
  const grave = veredito === 'nao_confere'
  // 'sem_rosto', an unknown verdict and a photo with no conferencia all end in the last text.
  const texto =
    grave && pareceCom
      ? `a foto NÃO é dessa pessoa — parece ${pareceCom}`
      : Object.hasOwn(TEXTOS, veredito)
        ? TEXTOS[veredito]!
        : 'não deu para ver o rosto na foto'
  return { texto, grave, bom: veredito === 'confere' }
}

/** Nula quando a câmera ainda não mostra nada: a porta segue sem ela. */
export function capturarFotoDaPorta(video: HTMLVideoElement | null | undefined, largura = 480): string | null {
  // The width is 0 until the stream has dimensions, and it is the divisor below.
  if (!video?.videoWidth) return null
  try {
    // Keeps the proportions: 1280 × 720 at a width of 480 gives a height of 270.
    const altura = Math.round((video.videoHeight * largura) / video.videoWidth)
    return redesenhar(video, largura, altura).toDataURL('image/jpeg', 0.6)
  } catch {
    return null
  }
}

export interface FotosDaPessoa extends Pick<FotoDeConferencia, 'prestadorId' | 'prestadorNome' | 'cpf'> {
  entrada: FotoDeConferencia | null
  saida: FotoDeConferencia | null
  /** Alguma foi tirada porque o rosto não serviu para entrar. */
  temContingencia: boolean
  suspeita: boolean
}

/** As fotos de uma noite por pessoa, as que pedem atenção primeiro. */
export const fotosPorPessoa = (fotos: readonly FotoDeConferencia[]): FotosDaPessoa[] =>
  [...agruparPor(fotos, ({ prestadorId }) => prestadorId).values()]
    .map((dela): FotosDaPessoa => {
      // Name and CPF come from the first photo, entrada and saida from the last of their kind, so
      // the list must arrive oldest first for the newest to win.
      const { prestadorId, prestadorNome, cpf } = dela[0]!
      return {
        prestadorId,
        prestadorNome,
        cpf,
        entrada: dela.findLast(({ tipo }) => tipo === 'entrada') ?? null,
        saida: dela.findLast(({ tipo }) => tipo !== 'entrada') ?? null,
        temContingencia: dela.some(({ origem }) => origem === 'cpf'),
        suspeita: dela.some(({ conferencia }) => conferencia?.veredito === 'nao_confere'),
      }
    })
    .sort(
      (a, b) =>
        Number(b.suspeita) - Number(a.suspeita) ||
        Number(b.temContingencia) - Number(a.temContingencia) ||
        compararTexto(a.prestadorNome, b.prestadorNome),
    )
