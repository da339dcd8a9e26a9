/*
 * Shows stored photos as a row of small buttons and opens the clicked one large in a dialog. The
 * photo held in state drives both the dialog's visibility and its content: a click stores it, and
 * closing puts null back.
 */
import { useState } from 'react'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { Janela } from '@/data/ui/janelas/Janela'

export interface FotoComTitulo {
  caminho: string
  titulo: string
}

interface Props {
  fotos: readonly FotoComTitulo[]
  /** O resto fica para o relatório. */
  maximo?: number
}

/** Miniaturas que se abrem em grande. */
export function FotosEmGrade({ fotos, maximo = fotos.length }: Props) {
  const [grande, setGrande] = useState<FotoComTitulo | null>(null)
  // With 7 photos and a maximo of 4 this is 3, shown as "+3". When maximo is omitted it is 0, and
  // a maximo above the count makes it negative; neither shows a label.
  const sobram = fotos.length - maximo
  return (
    <div className="flex flex-wrap items-center gap-2">
      {fotos.slice(0, maximo).map(foto => (
        <button
          key={foto.caminho}
          type="button"
          title={foto.titulo}
          aria-label={`Abrir a foto: ${foto.titulo}`}
          onClick={() => setGrande(foto)}
        >
          <FotoGuardada caminho={foto.caminho} alt="" className="size-20" />
        </button>
      ))}
      {sobram > 0 && <span className="text-sm text-slate-600">+{sobram} no relatório</span>}
      <Janela open={!!grande} size="lg" title={grande?.titulo} aoFechar={() => setGrande(null)}>
        {grande && (
          <FotoGuardada caminho={grande.caminho} alt={grande.titulo} className="mx-auto max-h-[75dvh] object-contain" />
        )}
      </Janela>
    </div>
  )
}
