/*
 * Shows an attention note when avisoDosPostosDoSuspenso yields text for the contract as of today,
 * and renders nothing when it yields none. Closings are read here from their collection, while
 * contracts and posts come from the parent.
 */
import { hoje } from '@/data/calendario/fuso'
import { useCollection } from '@/data/leituras/ganchos'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../../tipos'
import { avisoDosPostosDoSuspenso } from '../postosQueFecham'

interface Props {
  contrato: Contrato
  contratos: readonly Contrato[]
  postos: readonly Posto[]
  className?: string
}

export function PostosDoSuspenso({ contrato, contratos, postos, className }: Props) {
  const { data: encerramentos } = useCollection('contratos_encerramentos')
  // A falsy aviso short-circuits the JSX below, so no empty box is left behind.
  const aviso = avisoDosPostosDoSuspenso(contrato, hoje(), { contratos, encerramentos, postos })
  return (
    aviso && (
      <NotaDoFormulario tom="atencao" className={className}>
        {aviso}
      </NotaDoFormulario>
    )
  )
}
