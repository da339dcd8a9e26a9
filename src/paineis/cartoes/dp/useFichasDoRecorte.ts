import { useMemo } from 'react'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { estadoDasLeituras } from '@/financeiro/periodo/leituras'
import { usePainel } from '../../quadro/chao/usePainel'

/** As fichas inteiras da empresa do painel, para o que o quadro de todos não traz: o contrato e o salário. */
export function useFichasDoRecorte() {
  const { pertenceEmpresa } = usePainel()
  const lidas = useColecaoConferida('funcionarios')
  const fichas = useMemo(
    () => lidas.data.filter(({ empresaId }) => pertenceEmpresa(empresaId)),
    [lidas.data, pertenceEmpresa],
  )
  return { fichas, ...estadoDasLeituras(lidas) }
}
