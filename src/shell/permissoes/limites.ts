import { CAMPO_ID, type Filtro } from '../../../nuvem/comum/consulta'
import type { Ator } from './ator'

const empresasDe = ({ permissoes }: Ator): readonly string[] => permissoes?.empresasPermitidas ?? []

/** Quem só vê algumas empresas recebe os registros delas; os que não são de nenhuma passam sempre. */
export const soDasSuasEmpresas = (quem: Ator): Filtro[] => {
  const empresas = empresasDe(quem)
  return empresas.length ? [['empresaId', 'in', [...empresas, null, '']]] : []
}

export const soAsSuasEmpresas = (quem: Ator): Filtro[] => {
  const empresas = empresasDe(quem)
  return empresas.length ? [[CAMPO_ID, 'in', [...empresas]]] : []
}

/** Quem só atende alguns clientes recebe o que é deles; `campo` diz de que cliente é cada registro. */
export const soDosSeusClientes = ({ permissoes }: Ator, campo: string): Filtro[] => {
  const clientes = permissoes?.clientesPermitidos ?? []
  return clientes.length ? [[campo, 'in', [...clientes]]] : []
}
