import { RotateCw } from 'lucide-react'
import type { ReactNode } from 'react'
import { Aviso } from '../avisos/Aviso'
import { Botao } from '../pagina/Botao'

interface PropsDoErro {
  mensagem: ReactNode
  aoTentar?: () => void
  className?: string
}

export const ErroComTentar = ({ mensagem, aoTentar, className }: PropsDoErro) => (
  <Aviso
    gravidade="impede"
    papel="alert"
    className={className}
    acoes={
      aoTentar && (
        <Botao variante="escritorio" icone={<RotateCw aria-hidden size={14} />} onClick={aoTentar}>
          Tentar de novo
        </Botao>
      )
    }
  >
    {mensagem}
  </Aviso>
)
