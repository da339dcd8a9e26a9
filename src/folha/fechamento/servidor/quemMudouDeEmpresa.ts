import { recusa } from '@nuvem/comum/erros'
import { empresaNoMes, type FichaComEmpresas } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import { type Mes, mesAnterior } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { Ator } from '@/sessao/permissoes/ator'
import { alcancaEmpresa, limitesDe } from '@/sessao/permissoes/limites'
import type { ContextoDaFolha } from '../../calculo/contexto'
import type { RessalvaDaFolha } from '../../folhaFechada'
import type { LinhaAFechar } from '../montarFolhaFechada'
import { type PlanoDoFechamento, pagasNaReabertaDeOutra, pagasPorOutraEmpresa } from '../planoDoFechamento'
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

interface Pagamento {
  empresaId: string | null
  linhas: readonly { funcionarioId: string }[]
}

/** A ficha em que se corrigiu a empresa não diz a de antes: sabe-se por quem pagou. */
const recebeuDeOutra = (pagamentos: readonly Pagamento[], ator: Ator) =>
  new Set(
    pagamentos
      .filter(({ empresaId }) => !alcancaEmpresa(ator, empresaId ?? ''))
      .flatMap(({ linhas }) => linhas.map(({ funcionarioId }) => funcionarioId)),
  )

interface DeQuemPodeFaltar {
  fichas: readonly (FichaComEmpresas & { id: string })[]
  /** O mesmo pagamento, em todas as empresas. */
  pagamentos: readonly Pagamento[]
  empresaId: string
  mes: Mes
  ator: Ator
}

/**
 * O total mudou. Se por esta empresa passou alguém que também esteve, ou já recebeu, numa que quem fecha não vê, pode aceitar o
 * do servidor.
 */
export function recusarOTotal<V>(
  frase: string,
  { fichas, pagamentos, empresaId, mes, ator }: DeQuemPodeFaltar,
  porAceitar: TotalPorAceitar<V>,
): never {
  const daqui = ({ empresaId: atual, empresasAnteriores = [] }: FichaComEmpresas) =>
    atual === empresaId || empresasAnteriores.some(uma => uma.empresaId === empresaId)
  const receberam = recebeuDeOutra(pagamentos, ator)
  const naoVeTudo = fichas.some(ficha => daqui(ficha) && (receberam.has(ficha.id) || passouPorOutra(ficha, ator, mes)))
  throw recusa(frase, naoVeTudo ? { porAceitar } : undefined)
}

type LinhaPorFechar = Pick<LinhaAFechar, 'funcionarioId' | 'funcionarioNome' | 'r'>

/**
 * Quem só cuida de uma empresa não vê a ficha de quem se transferiu dela, nem o que a anterior deixou por descontar a quem
 * chegou: a conta que viu nunca seria a do servidor, e o mês não fecharia.
 */
export function mudaramDeEmpresa<L extends LinhaPorFechar>(
  { registros, competencia, adiantamentos, fechadasDoMesAnterior }: ContextoDaFolha,
  mudaram: readonly L[],
  ator: Ator,
): L[] {
  if (!limitesDe(ator).empresas.length) return []
  const fichas = mapaPorId(registros.funcionarios)
  const receberam = recebeuDeOutra([...adiantamentos, ...fechadasDoMesAnterior], ator)
  return mudaram.filter(
    ({ funcionarioId: id }) => receberam.has(id) || passouPorOutra(fichas.get(id) ?? {}, ator, competencia),
  )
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

/**
 * Quem se mudou depois de pago fica fora desta conta, mas a Prévia de quem não lê a folha da outra empresa ainda o mostra. Dos
 * vistos, devolve os que ele não tinha como saber; quem vê as duas tem de olhar outra vez.
 */
export function jaPagosPorOutra(plano: PlanoDoFechamento, vistos: readonly string[], ator: Ator): Funcionario[] {
  const pagos = pagasPorOutraEmpresa(plano)
  const jaPagos = vistos.filter(id => pagos.has(id))
  const fichas = mapaPorId(plano.contexto.registros.funcionarios)
  const semSaber = jaPagos.flatMap(id => {
    const ficha = fichas.get(id)
    // Os ids vêm de fora: só se fala de quem está numa empresa dele.
    const daqui = !!ficha && alcancaEmpresa(ator, empresaNoMes(ficha, plano.contexto.competencia) ?? '')
    return daqui && !alcancaEmpresa(ator, pagos.get(id) ?? '') ? ficha : []
  })
  if (semSaber.length < jaPagos.length)
    throw recusa(
      'Para alguém desta lista, este mês já foi pago na folha fechada de outra empresa. Confira a Prévia e feche de novo.',
    )
  return semSaber
}

export function ressalvaDosJaPagos(pessoas: readonly Funcionario[]): RessalvaDaFolha[] {
  if (!pessoas.length) return []
  return [
    {
      chave: `paga-por-outra:${pessoas.length}`,
      texto: `Este mês já foi pago por outra empresa, e fica fora desta folha: ${primeirosNomes(pessoas.map(({ nome }) => nome))}.`,
      quantos: pessoas.length,
    },
  ]
}

/** A transferência pode passar o mês para aqui; o dinheiro que a outra já deu é que ninguém devolve sozinho. */
export function ressalvaDaReabertaDeOutra(
  plano: PlanoDoFechamento,
  linhas: readonly Pick<LinhaAFechar, 'funcionarioId' | 'funcionarioNome'>[],
): RessalvaDaFolha[] {
  const pagas = pagasNaReabertaDeOutra(plano)
  const nomes = linhas.flatMap(linha => (pagas.has(linha.funcionarioId) ? linha.funcionarioNome : []))
  if (!nomes.length) return []
  return [
    {
      chave: `paga-na-reaberta:${nomes.length}`,
      texto: `Já teve este mês pago por outra empresa, que o reabriu depois: ${primeirosNomes(nomes)}. Esta folha paga-o outra vez; para o evitar, feche antes a de lá.`,
      quantos: nomes.length,
    },
  ]
}

export function exigirQueAsViu(ressalvas: readonly RessalvaDaFolha[], aceitas: readonly string[]): void {
  if (ressalvas.some(({ chave }) => !aceitas.includes(chave)))
    throw recusa('O checkup aponta ressalvas que você ainda não viu.', { ressalvas })
}
