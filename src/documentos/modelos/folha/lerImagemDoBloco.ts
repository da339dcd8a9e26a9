/*
 * Checks a chosen image file and passes its data URL to `aoLer`, or tells the user why not;
 * without a file it does nothing.
 */
import { abrirImagem, lerComoDataUrl } from '@/data/aparelho/fotos'
import { limitesDoModelo } from '../modelo'

export const IMAGENS_ACEITAS = 'image/png,image/jpeg,image/webp'

export async function lerImagemDoBloco(
  arquivo: File | undefined,
  aoLer: (dataUrl: string) => void,
  avisar: (frase: string) => void,
): Promise<void> {
  if (!arquivo) return
  if (!IMAGENS_ACEITAS.split(',').includes(arquivo.type)) return avisar('Envie uma imagem PNG, JPG ou WebP.')
  // A failed read becomes an empty string, which passes the size check and ends in the last
  // notice.
  const dataUrl = await lerComoDataUrl(arquivo).catch(() => '')
  if (dataUrl.length > limitesDoModelo.imagem) return avisar('A imagem passa de 260 KB. Diminua e envie de novo.')
  // O tipo vem do nome do arquivo, que pode não dizer a verdade.
  const imagem = dataUrl && (await abrirImagem(dataUrl).catch(() => null))
  if (imagem) aoLer(dataUrl)
  else avisar('Não consegui ler esta imagem.')
}
