import { recusa } from '@nuvem/comum/erros'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Ator } from '@/sessao/permissoes/ator'
import { alcancaEmpresa, limitesDe } from '@/sessao/permissoes/limites'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { FichaComEmpresas } from '../../contrato/empresaDeOrigem'
import type { RessalvaDaFolha } from '../../folhaFechada'
import type { LinhaAFechar } from '../montarFolhaFechada'
import { primeirosNomes } from '../travasDoFechamento'

/** O mês e o 13º não leem nada mais antigo. */
const MESES_QUE_CONTAM = 13

/** A pessoa passou por uma empresa que quem pede não vê: parte da conta dela está lá. Sem o mês, passasse quando passasse. */
export function passouPorOutra(
  { empresaId = '', empresasAnteriores = [] }: FichaComEmpresas,
  ator: Ator,
  mes?: Mes,
): boolean {
  const contam = empresasAnteriores.filter(({ ate }) => !mes || ate >= mesAnterior(mes, MESES_QUE_CONTAM))
  const passou = contam.length ? [empresaId, ...contam.map(uma => uma.empresaId)] : []
  return passou.some(id => !alcancaEmpresa(ator, id))
}

/** O que a página mostra, e manda de volta, de um total que quem fecha não podia calcular. */
export interface TotalPorAceitar<V> {
  visto: V
  texto: string
}

/** O total mudou. Se por esta empresa passou alguém que também esteve numa que quem fecha não vê, pode aceitar o do servidor. */
export function recusarOTotal<V>(
  frase: string,
  { fichas, empresaId, mes, ator }: { fichas: readonly FichaComEmpresas[]; empresaId: string; mes: Mes; ator: Ator },
  porAceitar: TotalPorAceitar<V>,
): never {
  const daqui = ({ empresaId: atual, empresasAnteriores = [] }: FichaComEmpresas) =>
    atual === empresaId || empresasAnteriores.some(uma => uma.empresaId === empresaId)
  const naoVeTudo = fichas.some(ficha => daqui(ficha) && passouPorOutra(ficha, ator, mes))
  throw recusa(frase, naoVeTudo ? { porAceitar } : undefined)
}

type LinhaPorFechar = Pick<LinhaAFechar, 'funcionarioId' | 'funcionarioNome' | 'r'>

/**
 * Quem só cuida de uma empresa não vê a ficha de quem se transferiu dela, nem o que a anterior deixou por descontar a quem
 * chegou: a conta que viu nunca seria a do servidor, e o mês não fecharia.
 */
export function mudaramDeEmpresa<L extends LinhaPorFechar>(
  { registros, competencia }: ContextoDaFolha,
  mudaram: readonly L[],
  ator: Ator,
): L[] {
  if (!limitesDe(ator).empresas.length) return []
  const fichas = mapaPorId(registros.funcionarios)
  return mudaram.filter(({ funcionarioId }) => passouPorOutra(fichas.get(funcionarioId) ?? {}, ator, competencia))
}

/** No lugar da conta que não pôde ver, quem fecha aceita quanto se paga. */
export function ressalvaDeQuemMudou(linhas: readonly LinhaPorFechar[]): RessalvaDaFolha[] {
  if (!linhas.length) return []
  const liquido = somaDe(linhas, ({ r }) => r.liquido)
  const nomes = primeirosNomes(linhas.map(({ funcionarioNome }) => funcionarioNome))
  return [
    {
      chave: `mudou-de-empresa:${linhas.length}:${liquido}`,
      texto: `Mudou de empresa, e parte da conta está em registros que o seu acesso não mostra: ${nomes}, ${formatarCentavos(liquido)} líquidos.`,
      quantos: linhas.length,
    },
  ]
}

export function exigirQueAsViu(ressalvas: readonly RessalvaDaFolha[], aceitas: readonly string[]): void {
  if (ressalvas.some(({ chave }) => !aceitas.includes(chave)))
    throw recusa('O checkup aponta ressalvas que você ainda não viu.', { ressalvas })
}
