/*
 * A button that swaps itself for a question on the first click and calls aoConfirmar only on the
 * second.
 */
import { type ReactNode, useState } from 'react'
import { Botao } from '@/data/ui/pagina/Botao'

interface Props {
  rotulo: string
  ocupado: boolean
  aoConfirmar: () => void
  /** O que acontece a quem confirma. */
  children?: ReactNode
}

/** Pergunta no lugar do próprio botão. */
export function ConfirmarAqui({ rotulo, ocupado, aoConfirmar, children }: Props) {
  const [perguntando, setPerguntando] = useState(false)
  if (!perguntando)
    return (
      <Botao variante="secundario" disabled={ocupado} onClick={() => setPerguntando(true)}>
        {rotulo}
      </Botao>
    )
  // Confirming doesn't close the question: it stays until Voltar or until the parent removes it.
  // autoFocus is needed because the button that had the focus has just left the page.
  return (
    <div className="flex flex-wrap items-center gap-2">
      {children && <span className="text-sm text-slate-700">{children}</span>}
      <Botao variante="perigo" autoFocus disabled={ocupado} onClick={aoConfirmar}>
        {rotulo}
      </Botao>
      <Botao variante="fantasma" onClick={() => setPerguntando(false)}>
        Voltar
      </Botao>
    </div>
  )
}
