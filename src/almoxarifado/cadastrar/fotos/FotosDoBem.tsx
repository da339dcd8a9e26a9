/*
 * Lets the user add, remove and crop the photos of an asset, up to a fixed number. The parent owns
 * the photo list, and this component changes it by passing update functions to aoMudar. New files
 * go through prepararFotos, and the only local state is the photo being cropped. Preview URLs are
 * released when a photo is removed or replaced.
 */
import { useState } from 'react'
import { GradeDeFotos } from './GradeDeFotos'
import { type FotoPreparada, prepararFoto, prepararFotoPadrao } from './prepararFoto'
import { RecorteDaFoto } from './RecorteDaFoto'

const FOTOS_POR_BEM = 8

/** Uma que não abre não impede as outras. */
export async function prepararFotos(
  arquivos: readonly File[],
  vagas: number,
): Promise<{ novas: FotoPreparada[]; aviso: string }> {
  const novas: FotoPreparada[] = []
  const avisos: string[] = []
  // Files are prepared one after another and stop at the free places. With 3 places and 5 files,
  // the first 3 are tried and the notice says 2 were left out.
  for (const arquivo of arquivos.slice(0, vagas))
    try {
      novas.push(await prepararFotoPadrao(arquivo))
    } catch (erro) {
      // The failure is kept as text with the file name, so the loop goes on to the next file.
      avisos.push(`${arquivo.name}: ${(erro instanceof Error && erro.message) || 'não abriu'}`)
    }
  const sobraram = arquivos.length - vagas
  if (sobraram > 0) avisos.push(`São até ${FOTOS_POR_BEM} fotos por bem. ${sobraram} ficaram de fora.`)
  return { novas, aviso: avisos.join(' ') }
}

interface Props {
  fotos: readonly FotoPreparada[]
  aoMudar: (como: (fotos: readonly FotoPreparada[]) => readonly FotoPreparada[]) => void
  preparando: boolean
  aoPreparar: (preparando: boolean) => void
  disabled?: boolean
}

export function FotosDoBem({ fotos, aoMudar, disabled, ...preparo }: Props) {
  const [recortando, setRecortando] = useState<FotoPreparada | null>(null)
  const vagas = FOTOS_POR_BEM - fotos.length
  return (
    <>
      <GradeDeFotos
        fotos={fotos}
        mudar={aoMudar}
        preparar={arquivos => prepararFotos(arquivos, vagas)}
        {...preparo}
        aoRemover={({ url }) => URL.revokeObjectURL(url)}
        aoRecortar={setRecortando}
        semVagas={vagas <= 0}
        disabled={disabled}
      />
      {recortando && (
        <RecorteDaFoto
          foto={recortando.original}
          corteInicial={{
            ...recortando.corte,
            ...(recortando.corte.proporcao === 'inteira' && { proporcao: 'quadrada' }),
          }}
          aoFechar={() => setRecortando(null)}
          aoPronto={async corte => {
            // Works from the original picture, not from the last crop, so repeated crops do not
            // add up. Passing the same id lets the next line find the photo and replace it in
            // place.
            const nova = await prepararFoto(recortando.original, corte, recortando.id)
            // The update receives the current list, because photos may have been added or removed
            // while the crop was being prepared.
            aoMudar(atuais => atuais.map(foto => (foto.id === nova.id ? nova : foto)))
            // Released only after the new photo has been handed to the list, so a failed crop
            // leaves the old preview usable.
            URL.revokeObjectURL(recortando.url)
            setRecortando(null)
          }}
        />
      )}
    </>
  )
}
