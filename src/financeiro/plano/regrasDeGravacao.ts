/*
 * Decides whether a change to the chart of accounts or to a cost centre may be saved, by comparing
 * the document before and after it. Malformed data gets false; the centre check also puts the new
 * data through the rules of the form and hands their refusals to recusarSe.
 */
import type { MudancaDeDocumento, Procura } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { mudou, soMudou } from '@nuvem/comum/mudanca'
import { type CentroDeCusto, centroAtivo } from './centrosDeCusto'
import { formularioDoCentro, recusaDoArquivamento, validarCentroDeCusto } from './formularioDoCentro'
import { type CategoriaFinanceira, ehCategoriaPadrao, gruposDoPlano, planoDeContasPadrao } from './planoDeContas'

/**
 * An id outside the standard plan passes the last test with any known group, since no standard
 * entry matches it.
 */
const ehCategoria = (crua: Partial<CategoriaFinanceira> | null) =>
  typeof crua?.id === 'string' &&
  typeof crua.nome === 'string' &&
  typeof (crua.subgrupo ?? '') === 'string' &&
  gruposDoPlano.some(({ id }) => id === crua.grupo) &&
  planoDeContasPadrao.every(({ id, grupo }) => id !== crua.id || grupo === crua.grupo)

/** Os lançamentos apontam para as categorias: a da empresa não some, e a de fábrica não muda de grupo. */
export function mantemOPlano({ antes, depois }: MudancaDeDocumento): boolean {
  // A missing document counts as an empty list, so deleting the plan passes only if it held
  // nothing but standard categories.
  const [havia, ficam] = [antes, depois].map(dados => dados?.categoriasFinanceiras ?? []) as CategoriaFinanceira[][]
  if (!Array.isArray(ficam) || !ficam.every(ehCategoria)) return false
  return havia!.every(({ id }) => ehCategoriaPadrao(id) || ficam.some(categoria => categoria.id === id))
}

/** O que o formulário recusa, contra os centros como estão agora. Reativar não tem condição. */
export function mantemAArvoreDosCentros(mudanca: MudancaDeDocumento, procurar?: Procura): boolean {
  if (!mudanca.depois) return false
  const centro = { ...mudanca.depois, id: mudanca.id } as CentroDeCusto
  const form = formularioDoCentro(centro)
  if (Object.values(form).some(campo => typeof campo !== 'string')) return false
  // With no lookup there are no other centres to compare with, so only the shape is checked.
  if (!procurar) return true
  const centros = procurar<CentroDeCusto>('centros_custo', [])
  const arquivou = mudou(mudanca, 'ativo') && !centroAtivo(centro)
  // The centre is tested with ativo put back to true, because the new document already has it
  // archived.
  recusarSe(arquivou && recusaDoArquivamento({ ...centro, ativo: true }, centros))
  // A change limited to ativo and atualizadoEm skips the form rules, which is how reactivating
  // gets through.
  recusarSe(!soMudou(mudanca, ['ativo', 'atualizadoEm']) && validarCentroDeCusto(form, centros, centro.id)[0])
  return true
}
