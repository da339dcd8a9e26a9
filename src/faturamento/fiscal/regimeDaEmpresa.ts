import type { Empresa } from '@/cadastro/tipos'
import { REGIMES_DA_NOTA } from './padrao'
import type { RegimeDaNota } from './tipos'

const doId = (id: unknown) => REGIMES_DA_NOTA.find(regime => regime.id === id)

/** Vale o do cadastro. Ele só não sabe dizer MEI, que se marca nos dados fiscais de quem é do Simples. */
export function regimeDaEmpresa(
  empresa: Pick<Empresa, 'regimeTributario' | 'anexoSimples' | 'fiscal'> | null,
): RegimeDaNota | null {
  const marcado = doId(empresa?.fiscal?.regime)
  if (empresa?.regimeTributario !== 'simples') return doId(empresa?.regimeTributario) ?? marcado ?? null
  return marcado?.id === 'mei' ? marcado : doId(empresa.anexoSimples === 'IV' ? 'simples-iv' : 'simples')!
}
