/*
 * Shows the photos and videos of one item and lets the person remove them or draw on a photo.
 * Tapping a photo puts its path in aberta, which opens the window; choosing to draw resolves that
 * path to an address in riscando, which hides the window and shows the marker. Both states are
 * needed until the end, because the swap uses the original path. Videos are removed straight from
 * the list, without a window.
 */
import { PencilLine, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { enderecoDaFoto } from '@/data/fotos/enderecos'
import { FotoGuardada, VideoGuardado } from '@/data/fotos/FotoGuardada'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { MarcadorDoProblema } from '../camera/MarcadorDoProblema'

interface Props {
  nome: string
  fotos: readonly string[]
  videos: readonly string[]
  /**
   * Receives the path of the original and the drawn image. A rejection is how the marker learns
   * that the swap failed.
   */
  trocar: (caminho: string, riscada: string) => Promise<void>
  tirar: (caminho: string) => Promise<void>
}

/** As fotos e os vídeos de um item: cada foto se abre para riscar o problema ou para a tirar. */
export function ProvasDoItem({ nome, fotos, videos, trocar, tirar }: Props) {
  const [aberta, setAberta] = useState('')
  // Holds the address to draw on, not the stored path. If no address is found it stays empty, so
  // the window with the photo remains open.
  const [riscando, setRiscando] = useState('')
  if (!fotos.length && !videos.length) return null

  async function tirarAberta() {
    // The window closes after the removal finishes; if it rejects, the photo stays open.
    await tirar(aberta)
    setAberta('')
  }

  return (
    <>
      <ul className="flex flex-wrap gap-2">
        {fotos.map((caminho, i) => (
          <li key={caminho}>
            <button type="button" aria-label={`Abrir a foto ${i + 1} de ${nome}`} onClick={() => setAberta(caminho)}>
              <FotoGuardada caminho={caminho} alt="" className="size-20" />
            </button>
          </li>
        ))}
        {videos.map((caminho, i) => (
          <li key={caminho} className="flex items-center gap-1">
            <VideoGuardado caminho={caminho} alt={`Vídeo ${i + 1} de ${nome}`} className="h-20 max-w-36" />
            <Botao variante="fantasma" aria-label={`Tirar o vídeo ${i + 1} de ${nome}`} onClick={() => tirar(caminho)}>
              <Trash2 aria-hidden size={16} />
            </Botao>
          </li>
        ))}
      </ul>
      <Janela
        open={!!aberta && !riscando}
        title={nome}
        aoFechar={() => setAberta('')}
        footer={
          <>
            <Botao variante="secundario" icone={<Trash2 aria-hidden size={16} />} onClick={tirarAberta}>
              Tirar esta foto
            </Botao>
            <Botao
              icone={<PencilLine aria-hidden size={16} />}
              onClick={async () => setRiscando((await enderecoDaFoto(aberta)) ?? '')}
            >
              Riscar o problema
            </Botao>
          </>
        }
      >
        {aberta && <FotoGuardada caminho={aberta} alt={nome} className="max-h-[60dvh] w-full object-contain" />}
      </Janela>
      {riscando && (
        <MarcadorDoProblema
          foto={riscando}
          aoCancelar={() => setRiscando('')}
          aoTerminar={async riscada => {
            // Awaited before the states are cleared: a failed swap leaves the marker on screen
            // with the drawing still there to try again.
            await trocar(aberta, riscada)
            setRiscando('')
            setAberta('')
          }}
        />
      )}
    </>
  )
}
