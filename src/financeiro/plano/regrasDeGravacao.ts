import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { type CategoriaFinanceira, ehCategoriaPadrao, gruposDoPlano, planoDeContasPadrao } from './planoDeContas'

const ehCategoria = (crua: Partial<CategoriaFinanceira> | null) =>
  typeof crua?.id === 'string' &&
  typeof crua.nome === 'string' &&
  typeof (crua.subgrupo ?? '') === 'string' &&
  gruposDoPlano.some(({ id }) => id === crua.grupo) &&
  planoDeContasPadrao.every(({ id, grupo }) => id !== crua.id || grupo === crua.grupo)

/** Os lançamentos apontam para as categorias: a da empresa não some, e a de fábrica não muda de grupo. */
export function mantemOPlano({ antes, depois }: MudancaDeDocumento): boolean {
  const [havia, ficam] = [antes, depois].map(dados => dados?.categoriasFinanceiras ?? []) as CategoriaFinanceira[][]
  if (!Array.isArray(ficam) || !ficam.every(ehCategoria)) return false
  return havia!.every(({ id }) => ehCategoriaPadrao(id) || ficam.some(categoria => categoria.id === id))
}
