import { reduzirImagem } from '@/data/aparelho/fotos'
import { enviarArquivo, pastaDoAmbiente } from '@/data/arquivos/enviarArquivo'
import { agoraEmISO } from '@/data/calendario/fuso'
import { lerDataUrl } from '@/frota/fotos/filaDeFotos'
import { momentoNoNome } from '@/frota/fotos/lerFoto'
import { type AutorDaOrdem, alterarOrdem } from '../gravarOrdem'
import type { EvidenciaDaOrdem } from '../ordemDeServico'
import { MOMENTOS_DA_FOTO } from './etapas'

const LADO_DA_FOTO = 1600
const FOTOS_POR_VEZ = 6
const FOTOS_POR_ORDEM = 30
const JA_TEM_TODAS = `Cabem ${FOTOS_POR_ORDEM} fotos por ordem.`

const guardar = async (osId: string, nome: string, arquivo: Blob, oQue: string): Promise<string> => {
  const caminho = pastaDoAmbiente('ordens_servico', osId, nome)
  await enviarArquivo(caminho, arquivo, { contentType: arquivo.type }, `O envio ${oQue}`)
  return caminho
}

export const guardarAssinatura = (osId: string, imagem: string): Promise<string> => {
  const arquivo = lerDataUrl(imagem)
  const extensao = arquivo.type.split('/')[1] ?? 'png'
  return guardar(osId, `aceite-${momentoNoNome()}.${extensao}`, arquivo, 'da assinatura')
}

/** Uma de cada vez, para o sinal fraco; a ordem só as ganha depois de todas terem chegado. */
export async function anexarFotos(
  osId: string,
  momento: keyof typeof MOMENTOS_DA_FOTO,
  escolhidas: readonly File[],
  { uid, nome: por }: AutorDaOrdem,
  jaTem: number,
): Promise<string> {
  const arquivos = escolhidas.slice(0, FOTOS_POR_VEZ)
  if (jaTem + arquivos.length > FOTOS_POR_ORDEM) throw new Error(JA_TEM_TODAS)
  const novas: EvidenciaDaOrdem[] = []
  const lote = momentoNoNome()
  for (const [i, arquivo] of arquivos.entries()) {
    const id = `e${lote}${i}`
    const { blob } = await reduzirImagem(arquivo, LADO_DA_FOTO)
    const url = await guardar(osId, `${id}.jpg`, blob, 'da foto')
    novas.push({ id, url, momento, legenda: '', em: agoraEmISO(), por })
  }
  const acao = novas.length === 1 ? 'Foto anexada' : `${novas.length} fotos anexadas`
  await alterarOrdem(osId, ({ evidencias }) => {
    // Um colega pode ter anexado as dele enquanto estas subiam.
    if ((evidencias ?? []).length + novas.length > FOTOS_POR_ORDEM) throw new Error(JA_TEM_TODAS)
    return {
      patch: { evidencias: [...(evidencias ?? []), ...novas] },
      fato: { em: agoraEmISO(), porUid: uid, por, acao, texto: MOMENTOS_DA_FOTO[momento] },
    }
  })
  return `${acao}.`
}
