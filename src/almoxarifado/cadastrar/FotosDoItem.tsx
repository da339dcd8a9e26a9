/*
 * Prepares the photos chosen for an item and connects them to GradeDeFotos. Files are shrunk one
 * after another and come back with a preview URL and a notice, while the list itself belongs to
 * the parent, which changes it through mudar.
 */
import { reduzirImagem } from '@/data/aparelho/fotos'
import { FOTOS_POR_ITEM } from './formularioDoItem'
import { GradeDeFotos } from './fotos/GradeDeFotos'
import type { FotoDoItem } from './salvarItem'

const LADO_DA_FOTO = 1600

/** As que couberem, reduzidas; uma que não abre para as seguintes, e as de antes dela ficam. */
async function prepararFotos(
  arquivos: readonly File[],
  vagas: number,
): Promise<{ novas: FotoDoItem[]; aviso: string }> {
  if (vagas <= 0) return { novas: [], aviso: `Até ${FOTOS_POR_ITEM} fotos por item. Remova uma para pôr outra.` }
  const novas: FotoDoItem[] = []
  try {
    for (const arquivo of arquivos.slice(0, vagas)) {
      const { blob } = await reduzirImagem(arquivo, LADO_DA_FOTO)
      // An object URL holds its blob in memory until it is revoked. Nothing here revokes it; the
      // window that owns the list does so when it closes.
      novas.push({ url: URL.createObjectURL(blob), imagem: blob })
    }
  } catch (erro) {
    return { novas, aviso: (erro instanceof Error && erro.message) || 'Não consegui preparar a foto.' }
  }
  // With 5 files and 2 places, the slice keeps 2 and 5 > 2 brings the notice that only 2 more
  // fitted.
  const sobraram = arquivos.length > vagas
  return {
    novas,
    aviso: sobraram ? `Só cabiam mais ${vagas} — as outras ficaram de fora (até ${FOTOS_POR_ITEM} por item).` : '',
  }
}

interface Props {
  fotos: readonly FotoDoItem[]
  mudar: (como: (fotos: readonly FotoDoItem[]) => readonly FotoDoItem[]) => void
  preparando: boolean
  aoPreparar: (preparando: boolean) => void
  disabled?: boolean
}

export const FotosDoItem = ({ fotos, ...props }: Props) => (
  <GradeDeFotos
    {...props}
    fotos={fotos}
    preparar={arquivos => prepararFotos(arquivos, FOTOS_POR_ITEM - fotos.length)}
  />
)
