/*
 * Wraps a screen in `EmpresaFixa` when the address names a company, and drops that parameter once
 * the header's choice changes.
 */
import { type ReactNode, useEffect, useRef } from 'react'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useEmpresa } from '@/sessao/empresa'
import { EmpresaFixa } from './EmpresaProvider'

/** A empresa do endereço (`?empresa=`) vale só nesta tela, e até se escolher outra no cabeçalho. */
export function EmpresaDoEndereco({ children }: { children: ReactNode }) {
  const [endereco, trocar] = useParametrosDaUrl()
  const { empresaSelecionada } = useEmpresa()
  // Starting from the current choice keeps the first effect run from clearing the address just
  // opened.
  const noCabecalho = useRef(empresaSelecionada)
  useEffect(() => {
    if (noCabecalho.current === empresaSelecionada) return
    noCabecalho.current = empresaSelecionada
    // Replacing the history entry keeps Back from returning to the dropped company.
    trocar(comParametros({ empresa: '' }), { replace: true })
  }, [empresaSelecionada, trocar])
  const pedida = endereco.get('empresa')
  return pedida ? <EmpresaFixa empresaId={pedida}>{children}</EmpresaFixa> : children
}
