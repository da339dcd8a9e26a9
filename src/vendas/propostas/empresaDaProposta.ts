import type { Empresa } from '@/cadastro/tipos'
import { parametrosDoPreco } from '../precos/parametros'
import { novaProposta, type PropostaNova } from './novaProposta'
import type { RegrasDoPreco } from './precoDaProposta'
import type { Proposta } from './tipos'

type Tributos = Pick<Proposta, 'regime' | 'modoTributo'>

interface Cadastros {
  empresas: readonly Pick<Empresa, 'id' | 'ativo' | 'regimeTributario'>[]
  regras: Pick<RegrasDoPreco, 'config'>
  /** O contador é que diz o regime. */
  regimeTravado: boolean
}

function tributosDaEmpresa(empresaId: string | undefined, { empresas, regras, regimeTravado }: Cadastros): Tributos {
  const regime = empresas.find(({ id }) => id === empresaId)?.regimeTributario
  // O modo escolhido nos parâmetros comerciais vale para todas as propostas.
  if (!regime || parametrosDoPreco(regras.config).modoTributo) return { regime: undefined, modoTributo: undefined }
  return { regime: regimeTravado ? undefined : regime, modoTributo: 'calculado' }
}

/** Numa proposta por gravar, a empresa traz os tributos dela, se ninguém escolheu outros. */
export function escolherEmpresa(
  proposta: Tributos & Pick<Proposta, 'empresaId'>,
  empresaId: string,
  cadastros: Cadastros,
): Tributos & Pick<Proposta, 'empresaId'> {
  const deAntes = tributosDaEmpresa(proposta.empresaId, cadastros)
  const intocados = deAntes.regime === proposta.regime && deAntes.modoTributo === proposta.modoTributo
  return { empresaId, ...(intocados && tributosDaEmpresa(empresaId, cadastros)) }
}

/** A proposta em branco, já com a empresa quando só há uma. */
export function comecarProposta(cadastros: Cadastros): PropostaNova {
  const nova = novaProposta()
  const [unica, ...outras] = cadastros.empresas.filter(({ ativo }) => ativo !== false)
  return unica && !outras.length ? { ...nova, ...escolherEmpresa(nova, unica.id, cadastros) } : nova
}
