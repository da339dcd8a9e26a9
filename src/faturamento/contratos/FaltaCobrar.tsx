import { onde } from '@nuvem/cliente/banco'
import { useCollection } from '@/data/leituras/ganchos'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import type { Contrato } from '../tipos'
import { contratoAteOEncerramento, type EncerramentoDeContrato } from './contratoSituacao'
import { porAcertarNosFaturados } from './mesCobrado'

interface Props {
  antes: Contrato
  /** Como ficará, se se gravar o que está na tela. */
  depois: Contrato
  /** Os do contrato: depois do último dia de serviço não se deve nada. */
  encerramentos: readonly EncerramentoDeContrato[]
  /** O que se está a registrar. */
  fim?: EncerramentoDeContrato
  className?: string
}

export function FaltaCobrar({ antes, depois, encerramentos, fim, className }: Props) {
  const { data: faturas } = useCollection('faturas', onde('contratoId', '==', antes.id))
  const { data: clientes } = useCollection('clientes')
  const era = contratoAteOEncerramento(antes, encerramentos)
  const sera = contratoAteOEncerramento(depois, fim ? [...encerramentos, fim] : encerramentos)
  return porAcertarNosFaturados(era, sera, faturas, clientes).map(texto => (
    <NotaDoFormulario key={texto} tom="atencao" className={className}>
      {texto}
    </NotaDoFormulario>
  ))
}
