/*
 * Turns a camera image, a file or the record's photo into a descriptor plus the photo to keep. The
 * camera path demands two agreeing readings, while files and record photos share `lerDaFoto`, with
 * a single one. A step that fails throws a phrase meant for the person, and `contar` announces
 * each stage beforehand.
 */
import { desenharReduzida } from '@/data/aparelho/fotos'
import { comPrazo } from '@/data/rosto/comPrazo'
import { type Descritor, faceDistance } from '@/data/rosto/descritor'
import { mediaDeDuasLeituras } from '@/data/rosto/enquadramentoFacial'
import { detectarRostoEmFoto, getFaceDescriptor } from '@/data/rosto/face'
import { descriptorV2SeHouver } from '@/data/rosto/faceV2'
import { congelar, fotoEspelhada } from '@/data/rosto/quadro'
import { aceiteDaCaptura } from '@/data/rosto/qualidadeFoto'

export interface RostoLido {
  descriptor: Descritor
  /** Com `url`, a foto já está guardada. */
  foto: { url?: string; file?: Blob | null }
  descriptorV2: number[] | null
}

/** Diz à pessoa em que passo a leitura está. */
export type Contar = (passo: string) => void

const PRAZO_MS = 15_000
const PRAZO_DA_IMAGEM_MS = 10_000
const MAIOR_LADO = 1280

/**
 * Puts a time limit on one step and names that step in the message if it runs out.
 */
const noPrazo = <T>(passo: string, trabalho: Promise<T>, ms = PRAZO_MS) =>
  comPrazo(trabalho, ms, `${passo} demorou demais. Tente "Tirar foto".`)

export async function lerDaCamera(video: HTMLVideoElement, contar: Contar): Promise<RostoLido> {
  contar('Detectando o rosto...')
  // Detection and the quality check must look at the same still image, since the video keeps
  // moving.
  const quadro = congelar(video)
  const primeira = await noPrazo('A detecção do rosto', getFaceDescriptor(quadro))
  if (!primeira) throw new Error('Nenhum rosto encontrado. Deixe a pessoa de frente, dentro do oval, e tente de novo.')
  const { ok, motivo } = aceiteDaCaptura(quadro, primeira)
  if (!ok) throw new Error(motivo)

  contar('Conferindo a leitura...')
  const seguinte = congelar(video)
  const segunda = await noPrazo('A conferência da leitura', getFaceDescriptor(seguinte))
  // No face in the second image leaves this empty, and the descriptor with it, so the single error
  // below covers both a lost face and two readings too far apart.
  const leituras = segunda && ([primeira.descriptor, segunda.descriptor] as const)
  const descriptor = leituras && mediaDeDuasLeituras(...leituras, faceDistance(...leituras))
  if (!descriptor)
    throw new Error('As duas leituras não bateram — a pessoa se mexeu. Peça para ficar parada e tente de novo.')

  contar('Gravando...')
  // The landmarks come from the second reading, so they are only right for the second image; the
  // photo kept is that one too.
  const descriptorV2 = await descriptorV2SeHouver(seguinte, segunda.landmarks.positions)
  return { descriptor, descriptorV2, foto: { file: await fotoEspelhada(seguinte) } }
}

async function lerDaFoto(file: Blob, contar: Contar): Promise<RostoLido> {
  // Swaps the technical failure for a readable phrase and keeps the original as its cause.
  const aberta = desenharReduzida(file, MAIOR_LADO).catch(cause => {
    throw new Error('Não consegui abrir esta imagem.', { cause })
  })
  const imagem = await noPrazo('A leitura da imagem', aberta, PRAZO_DA_IMAGEM_MS)
  contar('Detectando o rosto...')
  const rosto = await noPrazo('A detecção do rosto', detectarRostoEmFoto(imagem))
  if (!rosto) throw new Error('Nenhum rosto encontrado nesta foto. Use uma de frente e bem iluminada, ou "Tirar foto".')
  const { ok, motivo } = aceiteDaCaptura(imagem, rosto)
  if (!ok) throw new Error(`Foto recusada: ${motivo}`)
  contar('Gravando...')
  const descriptorV2 = await descriptorV2SeHouver(imagem, rosto.landmarks.positions)
  // The reduced image serves only for reading; the file kept is the one received.
  return { descriptor: rosto.descriptor, descriptorV2, foto: { file } }
}

export function lerDoArquivo(arquivo: Blob, contar: Contar): Promise<RostoLido> {
  contar('Preparando a foto...')
  return lerDaFoto(arquivo, contar)
}

async function baixarFoto(endereco: string): Promise<Blob> {
  // A network failure becomes null and ends in the same message as a bad status.
  const resposta = await fetch(endereco).catch(() => null)
  if (!resposta?.ok) throw new Error('Não consegui baixar a foto salva.')
  return resposta.blob()
}

export async function lerDaFotoDoCadastro(foto: string | Blob, contar: Contar): Promise<RostoLido> {
  contar('Baixando a foto do cadastro...')
  if (typeof foto !== 'string') return lerDaFoto(foto, contar)
  const lido = await lerDaFoto(await noPrazo('O download da foto', baixarFoto(foto)), contar)
  // A web address is returned as `url`, so saving doesn't upload the photo again. A relative path
  // resolves against the page and counts as web when the page is; a `data:` address doesn't match,
  // so its downloaded file is kept for upload.
  return /^https?:$/.test(new URL(foto, location.href).protocol) ? { ...lido, foto: { url: foto } } : lido
}
