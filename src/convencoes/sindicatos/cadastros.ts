import type { ParametrosDoDp } from '@/cadastro/parametros'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { naoEhFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { naData } from '@/data/passado/passado'
import { limparDocumento } from '@/data/texto/documento'
import { horasPorSemanaDaPessoa } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Biblioteca } from '../regua/biblioteca'
import type { ReguaSindical } from '../regua/registro'

/** Tudo o que a tela dos sindicatos lê. */
export interface Cadastros {
  hoje: Dia
  config: ParametrosDoDp
  regua: ReguaSindical
  convencoes: Biblioteca
  empresas: readonly Empresa[]
  pessoas: readonly Funcionario[]
  postos: ReadonlyMap<string, Posto>
  /** A que está em vigor, por pessoa. */
  lotacoes: ReadonlyMap<string, Lotacao>
  /** As de cada pessoa, com as encerradas. */
  todasAsLotacoes: ReadonlyMap<string, readonly Lotacao[]>
}

export function postoDaLotacao({ postos, lotacoes, hoje }: Cadastros, funcionarioId: string, dia = hoje): Posto | null {
  const lotacao = lotacoes.get(funcionarioId)
  return postos.get((lotacao && naData(lotacao, dia).postoId) ?? '') ?? null
}

/** A ficha é a do dia. */
export const horasNoDia = ({ todasAsLotacoes }: Cadastros, ficha: Funcionario, dia: Dia): number | null =>
  horasPorSemanaDaPessoa(ficha, todasAsLotacoes.get(ficha.id) ?? [], dia)

export const quadroDeHoje = ({ pessoas, hoje }: Cadastros): Funcionario[] =>
  pessoas.filter(pessoa => naoEhFreelancer(pessoa) && estaAtivaEm(pessoa, hoje))

const raizDoCnpj = (cnpj: unknown) => limparDocumento(cnpj).slice(0, 8)

/** A biblioteca é de todos os ambientes, e um acordo só serve à empresa que o assinou, matriz ou filial. */
export const bibliotecaDasEmpresas = ({
  convencoes,
  empresas,
}: {
  convencoes: Biblioteca
  empresas: readonly Pick<Empresa, 'cnpj'>[]
}): Biblioteca =>
  convencoes.filter(
    ({ tipo, empresaCnpj }) =>
      tipo !== 'act' || !empresaCnpj || empresas.some(({ cnpj }) => raizDoCnpj(cnpj) === raizDoCnpj(empresaCnpj)),
  )

/** Quem só cuida de algumas vê nas convenções também as outras. */
const OUTRA_EMPRESA = 'Outra empresa'

export const nomeDaEmpresa = (empresas: Cadastros['empresas'], id: string): string =>
  empresas.find(empresa => empresa.id === id)?.nome ?? OUTRA_EMPRESA
