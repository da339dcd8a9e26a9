/*
 * Shows an error notice with a button to try again, which runs the caller's action or, without
 * one, the one that `useLerDeNovo` returns.
 */
import { RotateCw } from 'lucide-react'
import type { ReactNode } from 'react'
import { useLerDeNovo } from '../../leituras/lerDeNovo'
import { Aviso } from '../avisos/Aviso'
import { Botao } from '../pagina/Botao'

interface PropsDoErro {
  mensagem: ReactNode
  /** Sem ele, repetem-se as leituras da tela que falharam, se as houver. */
  aoTentar?: () => void
  className?: string
}

export function ErroComTentar({ mensagem, aoTentar, className }: PropsDoErro) {
  const lerDeNovo = useLerDeNovo()
  // When both are absent `tentar` is empty, and the notice appears with its message but no button.
  const tentar = aoTentar ?? lerDeNovo
  return (
    <Aviso
      gravidade="impede"
      papel="alert"
      className={className}
      acoes={
        tentar && (
          <Botao variante="escritorio" icone={<RotateCw aria-hidden size={14} />} onClick={tentar}>
            Tentar de novo
          </Botao>
        )
      }
    >
      {mensagem}
    </Aviso>
  )
}
