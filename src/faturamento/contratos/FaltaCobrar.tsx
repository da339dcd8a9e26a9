import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import type { Contrato } from '../tipos'
import { porAcertarNosFaturados } from './mesCobrado'

interface Props {
  antes: Contrato
  /** Como ficará, se se gravar o que está na tela. */
  depois: Contrato
  className?: string
}

export function FaltaCobrar({ antes, depois, className }: Props) {
  const { data: faturas } = useCollection('faturas', onde('contratoId', '==', antes.id))
  const { data: clientes } = useCollection('clientes')
  return porAcertarNosFaturados(antes, depois, faturas, clientes).map(texto => (
    <NotaDoFormulario key={texto} tom="atencao" className={className}>
      {texto}
    </NotaDoFormulario>
  ))
}
