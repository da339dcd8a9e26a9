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

const regimeDaEmpresa = (empresaId: string | undefined, { empresas }: Pick<Cadastros, 'empresas'>) =>
  empresas.find(({ id }) => id === empresaId)?.regimeTributario

/** Travado, o regime só chega à proposta ao gravá-la: antes disso, o preço já conta com o da empresa. */
export const regimeAoGravar = (
  { regime, empresaId }: Pick<Proposta, 'regime' | 'empresaId'>,
  cadastros: Pick<Cadastros, 'empresas' | 'regimeTravado'>,
): Proposta['regime'] => regime ?? (cadastros.regimeTravado ? regimeDaEmpresa(empresaId, cadastros) : undefined)

function tributosDaEmpresa(empresaId: string | undefined, cadastros: Cadastros): Tributos {
  const { regras, regimeTravado } = cadastros
  const regime = regimeDaEmpresa(empresaId, cadastros)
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
  if (intocados) return { empresaId, ...tributosDaEmpresa(empresaId, cadastros) }
  // Num percentual só, o regime não se vê nem se escolhe: continua a ser o da empresa.
  const segueAEmpresa =
    proposta.modoTributo === 'unico' &&
    !!proposta.regime &&
    proposta.regime === regimeDaEmpresa(proposta.empresaId, cadastros)
  return { empresaId, ...(segueAEmpresa && { regime: regimeDaEmpresa(empresaId, cadastros) }) }
}

/** A proposta em branco, já com a empresa quando só há uma. */
export function comecarProposta(cadastros: Cadastros): PropostaNova {
  const nova = novaProposta()
  const [unica, ...outras] = cadastros.empresas.filter(({ ativo }) => ativo !== false)
  return unica && !outras.length ? { ...nova, ...escolherEmpresa(nova, unica.id, cadastros) } : nova
}
