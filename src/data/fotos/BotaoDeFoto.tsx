/*
 * Shows a styled button that opens the camera or the file picker and hands the chosen image to the
 * caller. The real file input is a separate element reached through a ref: the button's click is
 * passed on to it, and its choice comes back through `aoEscolher`.
 */
import { Camera, FolderOpen } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  children: ReactNode
  /**
   * Receives one file per choice: the first of the list the picker returns.
   */
  aoEscolher: (arquivo: File) => void
  /** "arquivo" procura entre as que o aparelho já tem. */
  origem?: 'camera' | 'arquivo'
  /**
   * Reaches the visible button only; the input itself does not receive it.
   */
  disabled?: boolean
  className?: string
}

export function BotaoDeFoto({ children, aoEscolher, origem = 'camera', disabled, className }: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  // The same `origem` also decides `capture`, so the icon and what opens stay in step.
  const Icone = origem === 'camera' ? Camera : FolderOpen
  return (
    <>
      <SeletorDeArquivo
        ref={seletor}
        accept="image/*"
        capture={origem === 'camera' ? 'environment' : undefined}
        aria-label={typeof children === 'string' ? children : 'Foto'}
        aoEscolher={([arquivo]) => aoEscolher(arquivo)}
      />
      <Botao
        variante="secundario"
        icone={<Icone aria-hidden size={16} />}
        disabled={disabled}
        className={className}
        onClick={() => seletor.current?.click()}
      >
        {children}
      </Botao>
    </>
  )
}
