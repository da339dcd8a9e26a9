/*
 * Fetches the suppliers' entry summaries from a server function and gives the screen a map by id,
 * the loose entries, and loading, error and reload state.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { ehDoFinanceiro } from '../direitos'

const lancamentosDosFornecedores =
  noServidor<typeof import('./servidor/lancamentosDosFornecedores.funcao')>('lancamentosDosFornecedores')

/** Quem só cuida de compras não vê as contas a pagar; se a soma falha, o cadastro aparece sem ela. */
export function useLancamentosDosFornecedores() {
  const { ator } = useAuth()
  const { empresaSelecionada: empresaId } = useEmpresa()
  const [vez, setVez] = useState(0)
  // The key holds what the answer depends on, so another company or a higher `vez` asks for a new
  // read. Outside finance it is null, and `carregando` stays false.
  const chave = ator && ehDoFinanceiro(ator) ? [ator.orgId, empresaId, vez].join('/') : null
  const { atual } = useLeitura(chave, () => lancamentosDosFornecedores({ empresaId }))
  return {
    resumos: useMemo(() => mapaPorId(atual?.valor?.resumos ?? []), [atual]),
    soltos: atual?.valor?.soltos ?? [],
    veContas: !!atual?.valor,
    carregando: !!chave && !atual,
    erro: atual?.erro,
    reler: () => setVez(vez + 1),
  }
}
