import { comoMapa } from '@nuvem/comum/valores'
import { ehMes, type Mes, mesAnterior } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import {
  ehInteiroPositivo,
  ehNatureza,
  ehVerbaQueSeZera,
  MAXIMO_DE_CENTAVOS,
  MAXIMO_DE_MINUTOS,
  NATUREZAS_DO_LANCAMENTO,
  type NaturezaDoLancamento,
} from './naturezas'
import { rubricaDoLancamentoValida } from './rubricaDoLancamento'
import type { LancamentoDaConta, LancamentoDaPrevia } from './tipos'

type Vigencia = Pick<LancamentoDaPrevia, 'competencia' | 'recorrente' | 'ate'>

export const alcancaOMes = ({ competencia, recorrente, ate }: Vigencia, mes: Mes): boolean =>
  recorrente ? competencia <= mes && (!ate || ate >= mes) : competencia === mes

export const valeNoMes = (lancamento: Vigencia & Pick<LancamentoDaPrevia, 'situacao'>, mes: Mes): boolean =>
  lancamento.situacao === 'ativo' && alcancaOMes(lancamento, mes)

/** As duas leituras do mês numa lista só: um recorrente que começa no mês vem em ambas. */
export function juntarLancamentos(
  doMes: readonly LancamentoDaPrevia[],
  recorrentes: readonly LancamentoDaPrevia[],
): LancamentoDaPrevia[] {
  const lidos = new Set(doMes.map(({ id }) => id))
  return [...doMes, ...recorrentes.filter(({ id }) => !lidos.has(id))]
}

type Repeticao = Pick<LancamentoDaPrevia, 'recorrente' | 'ate' | 'encerradoAPartirDe' | 'fimAoLancar'>

/** Com um último mês dito ao lançar, é uma soma em partes. O que não o tinha, e depois se encerrou, repetiu sem fim até lá. */
export const repeteSemFim = ({ recorrente, ate, encerradoAPartirDe, fimAoLancar }: Repeticao): boolean =>
  !!recorrente && !fimAoLancar && (!ate || !!encerradoAPartirDe)

/** A gratificação de todo mês é salário (CLT, art. 457, § 1º), também lançada por uma rubrica da empresa. */
export const contaComoSalario = (lancamento: Repeticao & Pick<LancamentoDaPrevia, 'natureza'>): boolean =>
  lancamento.natureza === 'gratificacao' && repeteSemFim(lancamento)

/** O que se grava no que deixa de repetir neste mês. */
export const fimDaRepeticao = (
  { ate, encerradoAPartirDe }: Repeticao,
  mes: Mes,
  quem: { nome: string },
  em: string,
) => ({
  ate: mesAnterior(mes),
  encerradoAPartirDe: mes,
  encerradoEm: em,
  encerradoPor: quem.nome,
  ...(ate && !encerradoAPartirDe && { fimAoLancar: ate }),
})

function comoAContaVe(lancamento: LancamentoDaPrevia): LancamentoDaConta {
  const { id, natureza, valorCentavos, descricao, referencia, quantidadeMinutos, verbaZerada, rubrica } = lancamento
  return {
    id: String(id),
    natureza,
    valorCentavos,
    descricao: descricao || null,
    referencia: referencia || null,
    ...(typeof quantidadeMinutos === 'number' && { quantidadeMinutos }),
    ...(verbaZerada && { verbaZerada }),
    ...(rubricaDoLancamentoValida(natureza, rubrica) && { rubrica }),
    ...(contaComoSalario(lancamento) && { contaComoSalario: true }),
  }
}

/** Um lançamento sem empresa é de qualquer uma. */
export const ehDaEmpresa = (lancamento: Pick<LancamentoDaPrevia, 'empresaId'>, empresaId?: string | null): boolean =>
  !empresaId || !lancamento.empresaId || lancamento.empresaId === empresaId

/** Ativos no mês e fora da conta: a pessoa mudou de empresa, e eles ficaram na antiga. */
export const deixadosEmOutraEmpresa = (gravados: readonly LancamentoDaPrevia[], mes: Mes, empresaId: string) =>
  gravados.filter(gravado => valeNoMes(gravado, mes) && !ehDaEmpresa(gravado, empresaId))

/** O que as gratificações de uma pessoa que contam como salário somam ao dela num mês inteiro. */
export const gratificacaoNoMes = (
  gravados: readonly LancamentoDaPrevia[],
  mes: Mes,
  empresaId?: string | null,
): number =>
  somaDe(
    gravados.filter(um => contaComoSalario(um) && valeNoMes(um, mes) && ehDaEmpresa(um, empresaId)),
    ({ valorCentavos }) => valorCentavos,
  )

export function lancamentosPorPessoa(
  gravados: readonly (LancamentoDaPrevia | null | undefined)[],
  mes: Mes,
  empresaId?: string | null,
): Map<string, LancamentoDaConta[]> {
  const porPessoa = new Map<string, LancamentoDaConta[]>()
  for (const gravado of gravados) {
    if (!gravado?.funcionarioId || !valeNoMes(gravado, mes)) continue
    if (!ehDaEmpresa(gravado, empresaId) || !ehNatureza(gravado.natureza)) continue
    const daPessoa = porPessoa.get(gravado.funcionarioId) ?? []
    daPessoa.push(comoAContaVe(gravado))
    porPessoa.set(gravado.funcionarioId, daPessoa)
  }
  return porPessoa
}

type Quantia = Omit<LancamentoDaConta, 'id' | 'natureza' | 'descricao'>

/** A quantia legível, ou o aviso de por que ficou fora. */
function lerQuantia(natureza: NaturezaDoLancamento, bruto: Record<string, unknown>): Quantia | string {
  const { rotulo, unidade } = NATUREZAS_DO_LANCAMENTO[natureza]
  const { verbaZerada, quantidadeMinutos, valorCentavos, referencia, rubrica } = bruto
  if (unidade === 'zerar')
    return ehVerbaQueSeZera(verbaZerada)
      ? { valorCentavos: 0, verbaZerada, referencia: null }
      : 'Um "não descontar neste mês" não diz qual desconto e ficou fora da conta — corrija na janela da pessoa.'
  if (unidade === 'horas')
    return ehInteiroPositivo(quantidadeMinutos) && quantidadeMinutos <= MAXIMO_DE_MINUTOS
      ? { valorCentavos: 0, quantidadeMinutos, referencia: null }
      : `O lançamento "${rotulo}" tem a quantidade de horas ilegível e ficou fora da conta — corrija na janela da pessoa.`
  if (!ehInteiroPositivo(valorCentavos) || valorCentavos > MAXIMO_DE_CENTAVOS)
    return `O lançamento "${rotulo}" tem valor ilegível ou não positivo e ficou fora da conta — corrija em Lançamentos do mês.`
  return {
    valorCentavos,
    referencia: ehMes(referencia) ? referencia : null,
    ...(rubricaDoLancamentoValida(natureza, rubrica) && { rubrica }),
    ...(bruto.contaComoSalario === true && { contaComoSalario: true }),
  }
}

/** O que a conta aceita dos lançamentos de uma pessoa: o que veio estragado fica fora, com aviso, e o resto conta. */
export function lerLancamentos(lista: unknown): { validos: LancamentoDaConta[]; avisos: string[] } {
  const validos: LancamentoDaConta[] = []
  const avisos: string[] = []
  if (lista === null || lista === undefined) return { validos, avisos }
  if (!Array.isArray(lista))
    return { validos, avisos: ['Os lançamentos chegaram num formato ilegível e ficaram fora da conta.'] }

  for (const elemento of lista) {
    const bruto = comoMapa(elemento)
    const id = typeof bruto.id === 'string' ? bruto.id : ''
    const { natureza } = bruto
    if (!ehNatureza(natureza)) {
      avisos.push(`Um lançamento${id && ` (${id})`} tem natureza desconhecida e ficou fora da conta.`)
      continue
    }
    const quantia = lerQuantia(natureza, bruto)
    const descricao = typeof bruto.descricao === 'string' ? bruto.descricao.slice(0, 120) : null
    if (typeof quantia === 'string') avisos.push(quantia)
    else validos.push({ id: id || `${natureza}-${validos.length}`, natureza, descricao, ...quantia })
  }
  return { validos, avisos }
}

export interface TotaisDosLancamentos {
  salarioProvento: number
  salarioDesconto: number
  premio: number
  liquidoProvento: number
  /** Vêm um a um: a conta tira cada qual do que ainda sobra do líquido. */
  liquidoDesconto: LancamentoDaConta[]
}

export function totaisDosLancamentos(validos: readonly LancamentoDaConta[]): TotaisDosLancamentos {
  const totais: TotaisDosLancamentos = {
    salarioProvento: 0,
    salarioDesconto: 0,
    premio: 0,
    liquidoProvento: 0,
    liquidoDesconto: [],
  }
  for (const lancamento of validos) {
    const { unidade, efeito, lado } = NATUREZAS_DO_LANCAMENTO[lancamento.natureza]
    if (unidade) continue
    if (efeito === 'salario')
      totais[lado === 'provento' ? 'salarioProvento' : 'salarioDesconto'] += lancamento.valorCentavos
    else if (lado === 'desconto') totais.liquidoDesconto.push(lancamento)
    else totais[efeito === 'premio' ? 'premio' : 'liquidoProvento'] += lancamento.valorCentavos
  }
  return totais
}

type TipoDeHora = 'extraComum' | 'extraDomFer' | 'noturno'

const TIPO_DE_HORA: Partial<Record<NaturezaDoLancamento, TipoDeHora>> = {
  horaExtraMes: 'extraComum',
  horaExtraMesDomFer: 'extraDomFer',
  adicionalNoturnoMes: 'noturno',
}

export type HorasDosLancamentos = Record<TipoDeHora, number> & { emValor: LancamentoDaConta[] }

/** Em minutos. */
export function horasDosLancamentos(lancamentos: readonly LancamentoDaConta[]): HorasDosLancamentos {
  const horas: HorasDosLancamentos = { extraComum: 0, extraDomFer: 0, noturno: 0, emValor: [] }
  for (const lancamento of lancamentos) {
    const tipo = TIPO_DE_HORA[lancamento.natureza]
    if (!tipo) horas.emValor.push(lancamento)
    else if (ehInteiroPositivo(lancamento.quantidadeMinutos)) horas[tipo] += lancamento.quantidadeMinutos
  }
  return horas
}

/** As que a folha de um mês soma às do ponto de uma pessoa. */
export const horasLancadasNoMes = (
  gravados: readonly LancamentoDaPrevia[],
  mes: Mes,
  empresaId?: string | null,
): HorasDosLancamentos => horasDosLancamentos(gravados.filter(um => valeNoMes(um, mes) && ehDaEmpresa(um, empresaId)))

/** O que a lista de um mês mostra, o mais novo primeiro: também os cancelados, e o que foi encerrado a partir dele. */
export const lancamentosNaLista = (gravados: readonly LancamentoDaPrevia[], mes: Mes, empresaId?: string) =>
  gravados
    .filter(gravado => ehDaEmpresa(gravado, empresaId))
    .filter(gravado => alcancaOMes(gravado, mes) || gravado.encerradoAPartirDe === mes)
    .sort((a, b) => compararTexto(b.criadoEm, a.criadoEm) || compararTexto(a.funcionarioNome, b.funcionarioNome))
