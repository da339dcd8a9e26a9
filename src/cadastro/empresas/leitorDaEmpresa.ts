import type { Empresa, Funcionario } from '../tipos'

/** Com uma empresa só, a ficha que não diz a sua é dela; com várias, de nenhuma: nas duas, seria paga duas vezes. */
export function leitorDaEmpresa(empresas: readonly Empresa[]) {
  const ativas = empresas.filter(({ ativo }) => ativo !== false)
  const unica = ativas.length === 1 ? ativas[0]!.id : ''
  return ({ empresaId }: Pick<Funcionario, 'empresaId'>): string => empresaId || unica
}
