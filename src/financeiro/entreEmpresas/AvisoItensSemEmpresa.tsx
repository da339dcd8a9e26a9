/*
 * Tells the user that some listed items carry no company and therefore show up under every
 * company, not just the selected one.
 */
import { comPontoFinal } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { useEmpresa } from '@/sessao/empresa'

export function AvisoItensSemEmpresa({
  itens,
  oque,
}: {
  itens: readonly { empresaId?: string | null }[]
  oque: string
}) {
  const { empresaSelecionada, empresasVisiveis } = useEmpresa()
  // Null, undefined and empty ids all count as having no company.
  const quantos = itens.filter(({ empresaId }) => !empresaId).length
  // With no company selected there is no separation to explain, so the notice stays away.
  if (!empresaSelecionada || !quantos) return null
  const empresa = empresasVisiveis.find(({ id }) => id === empresaSelecionada)?.nome ?? 'esta empresa'
  return (
    <AvisoEmLinha>
      <b>
        {quantos} {oque} sem empresa
      </b>{' '}
      aparecem aqui e em todas as outras empresas — não são necessariamente de {comPontoFinal(empresa)} Abra cada um e
      informe a empresa para separar.
    </AvisoEmLinha>
  )
}
