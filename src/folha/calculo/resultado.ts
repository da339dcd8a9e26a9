import type { Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { somaDe } from '@/data/empresa/somaDe'
import { inteiroPositivo } from '@/data/texto/numeros'
import { falaDeAdicionalDeRisco } from '../adicionais/adicionaisDeRisco'
import { ehPensaoDoDecimo } from '../decimo/pensaoDoDecimo'
import { falaDePensao } from '../familia/pensao'
import { type EfeitoDoLancamento, NATUREZAS_DO_LANCAMENTO, type NaturezaDoLancamento } from '../lancamentos/naturezas'
import type { RubricaDoLancamento } from '../lancamentos/tipos'
import { fraseDoIrrfSomado } from '../tabelas/irrf'
import type { LadoDaVerba } from '../verbas'
import { GANHOS_DA_CONTA } from './ganhosDaConta'
import type { ResultadoDaFolha } from './tipos'

export interface ItemDeLancamento {
  id: string
  natureza: NaturezaDoLancamento
  rotulo: string
  descricao: string | null
  centavos: number
  pedidoCentavos: number
  lado: LadoDaVerba
  efeito: EfeitoDoLancamento
  referencia: Mes | null
  rubrica?: RubricaDoLancamento
  contaComoSalario?: true
}

type ComLancamentos = Partial<Pick<ResultadoDaFolha, 'lancamentos'>>

/** Os lançamentos em dinheiro que entraram na conta; os de horas já estão na hora extra e no noturno. */
export const itensDosLancamentos = ({ lancamentos = [] }: ComLancamentos): ItemDeLancamento[] =>
  lancamentos.flatMap(({ natureza, valorCentavos, rubrica, contaComoSalario, ...lancado }) => {
    const { id, pedidoCentavos, descricao, referencia } = lancado
    const { rotulo, lado, efeito } = NATUREZAS_DO_LANCAMENTO[natureza] ?? {}
    const centavos = inteiroPositivo(valorCentavos)
    if (!lado || !efeito || !centavos) return []
    const item = { id, natureza, descricao, centavos, pedidoCentavos, lado, efeito, referencia }
    return [
      {
        ...item,
        rotulo: rubrica?.nome || rotulo,
        ...(rubrica && { rubrica }),
        ...(contaComoSalario && { contaComoSalario }),
      },
    ]
  })

export const referenciaDoItem = ({ referencia, rubrica }: Pick<ItemDeLancamento, 'referencia' | 'rubrica'>): string =>
  referencia ? mesBr(referencia) : (rubrica?.referencia ?? '')

// Quase ninguém tem lançamentos: as conferências do mês perguntam por eles várias vezes, de milhares de pessoas.
export const somaDosItens = (r: ComLancamentos, vale: (item: ItemDeLancamento) => boolean): number =>
  r.lancamentos?.length ? itensDosLancamentos(r).reduce((soma, item) => soma + (vale(item) ? item.centavos : 0), 0) : 0

/** As gratificações que contam como salário, num mês inteiro. */
export const gratificacaoPorMes = ({ lancamentos }: ResultadoDaFolha): number =>
  somaDe(lancamentos, ({ contaComoSalario, pedidoCentavos }) => (contaComoSalario ? pedidoCentavos : 0))

/** Ficam fora de `proventos`, mas entram no líquido e no total impresso. */
export const proventosSoDoLiquido = (r: ComLancamentos): number =>
  somaDosItens(r, ({ lado, efeito }) => lado === 'provento' && efeito === 'liquido')

type ComDescontos = Pick<ResultadoDaFolha, 'descontosRecorrentes' | 'lancamentos' | 'ferias'>

function pensaoNosDescontos(r: ComDescontos, ehPensao: typeof falaDePensao): number {
  if (!r.descontosRecorrentes.length && !r.lancamentos.length && !r.ferias) return 0
  const nasFerias = (r.ferias?.recibos ?? []).flatMap(({ descontos }) =>
    descontos.filter(({ competencia }) => competencia),
  )
  const daFicha = [...r.descontosRecorrentes, ...nasFerias].filter(({ descricao }) => ehPensao(descricao))
  return (
    somaDe(daFicha, ({ valorCentavos }) => valorCentavos) +
    somaDosItens(r, ({ lado, rotulo, descricao }) => lado === 'desconto' && ehPensao(rotulo, descricao))
  )
}

const ehPensaoDoMes: typeof falaDePensao = (...textos) => falaDePensao(...textos) && !ehPensaoDoDecimo(...textos)

/**
 * A do mês, e não a do 13º. A ficha só diz quanto é: quem a retém é um desconto com esse nome, na folha ou no recibo das férias que
 * tomam o mês inteiro.
 */
export const pensaoDescontada = (r: ComDescontos): number => pensaoNosDescontos(r, ehPensaoDoMes)

/** O que a conta paga de adicional de risco, pela ficha ou pelo posto. */
export const adicionalDeRiscoNaConta = ({
  periculosidade,
  insalubridade,
}: Pick<ResultadoDaFolha, 'periculosidade' | 'insalubridade'>): number => (periculosidade || 0) + (insalubridade || 0)

/** O que se lançou à mão, e se soma ao da ficha e ao do posto. O de um mês anterior não é deste, e um reembolso devolve outra coisa. */
export const adicionalDeRiscoLancado = (r: ComLancamentos): number =>
  somaDosItens(
    r,
    ({ lado, efeito, referencia, rotulo, descricao }) =>
      lado === 'provento' && efeito !== 'liquido' && !referencia && falaDeAdicionalDeRisco(rotulo, descricao),
  )

/** A pensão que não coube, e a folha seguinte desconta: também a do 13º, se não se disser outra. */
export function pensaoAdiada(
  { descontosQueNaoCouberam, descontoAdiado, lancamentos, ferias }: ResultadoDaFolha,
  ehPensao = falaDePensao,
): number {
  // As folhas mais antigas não dizem de que descontos é.
  if (!descontosQueNaoCouberam) return descontoAdiado
  const naoCouberam: ComDescontos = {
    descontosRecorrentes: descontosQueNaoCouberam,
    lancamentos: lancamentos.map(um => ({ ...um, valorCentavos: um.pedidoCentavos - um.valorCentavos })),
    ...(ferias && {
      ferias: {
        ...ferias,
        recibos: ferias.recibos.map(um => ({ ...um, descontos: um.descontosQueNaoCouberam ?? [] })),
      },
    }),
  }
  return pensaoNosDescontos(naoCouberam, ehPensao)
}

/** A do mês, com a parte que não coube: a que se compara com a da ficha. */
export const pensaoPedida = (r: ResultadoDaFolha): number => pensaoDescontada(r) + pensaoAdiada(r, ehPensaoDoMes)

/** A base do INSS (que é também a do FGTS) sem a parte das férias, e a do IRRF. */
export const basesDoResultado = (r: Partial<ResultadoDaFolha>): { inss: number; irrf: number } => ({
  inss: inteiroPositivo(r.baseInssCentavos),
  irrf: inteiroPositivo(r.baseIrrfCentavos),
})

/** De que saíram o INSS e o FGTS do mês: a folha, as férias e, só no FGTS, os dias de acidente que o INSS paga. */
export function basesDoInssEDoFgts(r: Pick<ResultadoDaFolha, 'baseInssCentavos' | 'ferias' | 'baseFgtsDoAcidente'>) {
  const inss = basesDoResultado(r).inss + (r.ferias?.baseInssCentavos ?? 0)
  return { inss, fgts: inss + (r.baseFgtsDoAcidente ?? 0) }
}

/** Por aqui se mede a redução do IRRF: o que a falta tirou do salário não é rendimento. */
export const rendimentosTributaveis = (r: Partial<ResultadoDaFolha>): number =>
  basesDoResultado(r).inss + somaDosItens(r, ({ efeito }) => efeito === 'premio')

/** Por que o IRRF desta folha não é só o da base dela. */
export const explicacaoDoIrrf = ({ competenciaIrrf, outrosPagamentos }: ResultadoDaFolha): string | null =>
  outrosPagamentos?.length ? fraseDoIrrfSomado(competenciaIrrf, outrosPagamentos) : null

/** Os descontos de todo mês, com a parte que não coube: a folha seguinte cobra-a. */
export const descontosPedidos = ({ descontosRecorrentes, descontosQueNaoCouberam = [] }: ResultadoDaFolha) => [
  ...descontosRecorrentes,
  ...descontosQueNaoCouberam,
]

/** O adiantamento, com a parte que não coube: a folha seguinte cobra-a. */
export const adiantamentoPedido = ({ adiantamentoQuinzenal, adiantamentoQueNaoCoube = 0 }: ResultadoDaFolha): number =>
  adiantamentoQuinzenal + adiantamentoQueNaoCoube

/** O que o mês anterior deixou por descontar, com a parte que se passou adiante. */
export const descontoAnteriorPedido = ({
  descontoDoMesAnterior,
  descontoAnteriorQueNaoCoube = 0,
}: ResultadoDaFolha): number => descontoDoMesAnterior + descontoAnteriorQueNaoCoube

/** O adiantamento que não é recorrente, nem quinzenal, nem sobra do mês anterior. */
export const outrosAdiantamentos = (r: ResultadoDaFolha): number =>
  r.descontosRecorrentes.reduce(
    (resto, { valorCentavos }) => resto - valorCentavos,
    r.adiantamentos - r.adiantamentoQuinzenal - r.descontoDoMesAnterior,
  )

/** Se as partes dão os totais: quem não fecha não vai para uma folha paga. */
export function somasFecham(r: ResultadoDaFolha): boolean {
  const lancados = somaDosItens(r, ({ lado, efeito }) => lado === 'provento' && efeito !== 'liquido')
  const perdas = somaDosItens(r, ({ lado }) => lado === 'desconto')
  const proventos = [...GANHOS_DA_CONTA.map(campo => r[campo]), lancados]
  const descontos = [r.inss, r.irrf, r.descontoVT, r.descontoVR, r.descontoFaltas, r.adiantamentos, perdas]
  const somar = (partes: number[]) => partes.reduce((soma, parte) => soma + parte, 0)
  return (
    [...proventos, ...descontos, outrosAdiantamentos(r), r.liquido, r.custoTotal].every(
      centavos => Number.isInteger(centavos) && centavos >= 0,
    ) &&
    Math.abs(somar(proventos) - r.proventos) <= 1 &&
    somar(descontos) === r.descontos &&
    r.liquido === r.proventos + r.salarioFamilia + proventosSoDoLiquido(r) - r.descontos
  )
}
