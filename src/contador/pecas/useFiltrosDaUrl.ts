/*
 * Keeps a list's filters in the address and corrects a link to a company the person may not open.
 * Such a link is read as if it had no filters, and an effect then replaces the address with the
 * first permitted company.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import type { ChaveDaTela } from '../catalogo'
import { type Filtros, filtrosEmUso, lerFiltros } from './filtros'

const EMPRESA_ALHEIA = 'O link era de uma empresa que você não atende neste cliente — mostrando a sua, sem filtros.'

export function useFiltrosDaUrl(tela: ChaveDaTela, empresasPermitidas: readonly string[]) {
  const [endereco, trocar] = useParametrosDaUrl()
  // Held in state because the corrected address no longer shows that anything was wrong.
  const [guardado, setGuardado] = useState<string | null>(null)
  const [fechado, setFechado] = useState(false)
  const empresa = endereco.get('empresa') ?? ''
  const alheia = empresa !== '' && !empresasPermitidas.includes(empresa)
  const { filtros, aviso } = lerFiltros(tela, alheia ? new URLSearchParams() : endereco)

  const irPara = (novos: Filtros, empresa = '') =>
    trocar({ ...(empresa && { empresa }), ...filtrosEmUso(novos) }, { replace: true })
  const voltarParaASua = useEffectEvent(() => {
    setGuardado(EMPRESA_ALHEIA)
    // With no permitted company this is undefined, the default '' applies, and empresa leaves the
    // address.
    irPara({}, empresasPermitidas[0])
  })
  useEffect(() => {
    if (alheia) voltarParaASua()
  }, [alheia])

  return {
    filtros,
    aviso: guardado ?? (fechado ? null : aviso),
    // Replaces the whole set of filters: one left out of novos is removed, while empresa stays.
    mudar: (novos: Filtros) => irPara(novos, empresa),
    fecharAviso() {
      setGuardado(null)
      setFechado(true)
    },
  }
}
