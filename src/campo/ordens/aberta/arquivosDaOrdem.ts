/*
 * Stores the images of an order, signatures and photos, through a queue kept on the device. The
 * path of each image is decided before it is uploaded, so the order can cite it while the file
 * still waits. For photos the sequence is fixed: compress, queue, record on the order, then start
 * the upload.
 */
import { unirNaLista } from '@nuvem/cliente/banco'
import { comprimirFoto } from '@/data/aparelho/fotos'
import { pastaDoAmbiente } from '@/data/arquivos/enviarArquivo'
import { agoraEmISO } from '@/data/calendario/fuso'
import {
  descartarDaFila,
  enviarFotosPendentes,
  type FotoParaGuardar,
  guardarFotosNaFila,
} from '@/data/fotos/filaDeFotos'
import { momentoNoNome } from '@/data/fotos/lerFoto'
import { type AutorDaOrdem, alterarDaRua } from '../gravarOrdem'
import type { EvidenciaDaOrdem, OrdemServico } from '../ordemDeServico'
import { MOMENTOS_DA_FOTO } from './etapas'

const LADO_DA_FOTO = 1600
const QUALIDADE = 0.8
const FOTOS_POR_VEZ = 6
const FOTOS_POR_ORDEM = 30

/** O desenho fica no aparelho até subir; responde o lugar dele, para o aceite o citar. */
export async function guardarAssinatura(osId: string, dataUrl: string): Promise<string> {
  const caminho = pastaDoAmbiente('ordens_servico', osId, `aceite-${momentoNoNome()}.png`)
  await guardarFotosNaFila([{ caminho, dataUrl }])
  return caminho
}

export async function anexarFotos(
  ordem: OrdemServico,
  momento: keyof typeof MOMENTOS_DA_FOTO,
  escolhidas: readonly File[],
  { uid, nome: por }: AutorDaOrdem,
): Promise<string> {
  // Extra files beyond the batch size are left out without an error: choosing 9 attaches the first
  // 6.
  const arquivos = escolhidas.slice(0, FOTOS_POR_VEZ)
  // Checked before any compression. With 24 photos a batch of 6 fits exactly; with 25 the whole
  // batch is refused and none is attached.
  if (ordem.evidencias.length + arquivos.length > FOTOS_POR_ORDEM)
    throw new Error(`Cabem ${FOTOS_POR_ORDEM} fotos por ordem.`)
  // One stamp for the whole batch; the index appended below keeps the ids and paths within it
  // distinct.
  const lote = momentoNoNome()
  const fotos: FotoParaGuardar[] = []
  const novas: EvidenciaDaOrdem[] = []
  for (const [i, arquivo] of arquivos.entries()) {
    const id = `e${lote}${i}`
    const caminho = pastaDoAmbiente('ordens_servico', ordem.id, `${id}.jpg`)
    fotos.push({ caminho, dataUrl: await comprimirFoto(arquivo, LADO_DA_FOTO, QUALIDADE) })
    novas.push({ id, url: caminho, momento, legenda: '', em: agoraEmISO(), por })
  }
  const acao = novas.length === 1 ? 'Foto anexada' : `${novas.length} fotos anexadas`
  // Antes de a ordem as citar: uma página que se fecha a meio não deixa uma foto sem imagem.
  await guardarFotosNaFila(fotos)
  try {
    const fato = { em: agoraEmISO(), porUid: uid, por, acao, texto: MOMENTOS_DA_FOTO[momento] }
    // Adds to the stored list instead of replacing it, so photos attached from another device
    // meanwhile are not lost.
    await alterarDaRua(ordem, { evidencias: unirNaLista(...novas) }, fato)
  } catch (erro) {
    // If the order could not record them, the queued images would be uploaded with nothing citing
    // them, so they leave the queue before the error goes on to the caller.
    await descartarDaFila(fotos.map(({ caminho }) => caminho))
    throw erro
  }
  // Not awaited: the photos are already queued and recorded, and the person need not wait for the
  // upload.
  void enviarFotosPendentes()
  return `${acao}.`
}
