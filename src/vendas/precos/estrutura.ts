/*
 * Turns the equipment of a contract into a monthly cost in cents and into warnings about the cash
 * tied up in it. custoDaEstrutura drops the incomplete items, has linhaDoItem work out the others,
 * then sums the lines and splits what the term does not recover into what returns for another
 * contract and what is lost. avisoDaImplantacao looks at an early cancellation instead. The second
 * half is a table of suggested items, flattened into ITENS_DE_ESTRUTURA_SUGERIDOS.
 */
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { inteiroPositivo } from '@/data/texto/numeros'
import type { ItemDeEstrutura } from '@/faturamento/tipos'
import type { AvisoDoPreco, CustoDaEstrutura, LinhaDaEstrutura } from './tipos'

export const PRAZO_PADRAO = 12
const AVISO_PREVIO_DIAS = 30

/**
 * Zero, blank or unreadable values take the default, and the result is at least 1, since
 * linhaDoItem divides by it: 0.4 and -3 both give 1.
 */
const meses = (valor: unknown, padrao: number): number => Math.max(1, Math.round(Number(valor) || padrao))

function linhaDoItem(item: ItemDeEstrutura, prazo: number): LinhaDaEstrutura {
  const quantidade = inteiroPositivo(item.quantidade)
  const vezes = (unitario: number | undefined) => inteiroPositivo(unitario) * quantidade
  // Purchase and rental exclude each other by modo, so a value left in the other field does not
  // count. Maintenance is charged in either case.
  const investimentoCentavos = item.modo === 'comprar' ? vezes(item.aquisicaoUnitariaCentavos) : 0
  const mesesDeAmortizacao = meses(item.amortizarMeses, prazo)
  const amortizacaoMensalCentavos = Math.round(investimentoCentavos / mesesDeAmortizacao)
  const aluguelMensalCentavos = item.modo === 'alugar' ? vezes(item.mensalUnitarioCentavos) : 0
  const manutencaoMensalCentavos = vezes(item.manutencaoMensalUnitariaCentavos)
  // When dilution fits in the term, the whole purchase counts as recovered, because rounded
  // instalments may not add up to it: 10,000 cents over 12 months give 833 × 12 = 9,996. Otherwise
  // only the instalments within the term count: 700,000 over 24 months in a 12-month term recovers
  // 29,167 × 12 = 350,004 and leaves 349,996 uncovered. Math.min stops rounded-up instalments from
  // exceeding the purchase.
  const pagoNoPrazo =
    mesesDeAmortizacao <= prazo
      ? investimentoCentavos
      : Math.min(investimentoCentavos, amortizacaoMensalCentavos * prazo)
  return {
    item: { ...item, quantidade },
    investimentoCentavos,
    amortizacaoMensalCentavos,
    aluguelMensalCentavos,
    manutencaoMensalCentavos,
    mensalCentavos: amortizacaoMensalCentavos + aluguelMensalCentavos + manutencaoMensalCentavos,
    mesesDeAmortizacao,
    descobertoNoFimDoContratoCentavos: investimentoCentavos - pagoNoPrazo,
  }
}

/**
 * Only an explicit false means the item stays behind; when the field is missing, it is taken as
 * reusable.
 */
const volta = ({ item }: LinhaDaEstrutura) => item.reaproveitavel !== false

function avisoDaImplantacao(
  compras: readonly LinhaDaEstrutura[],
  paybackMeses: number | null,
  avisoDias: number,
): AvisoDoPreco[] {
  const investimento = somaDe(compras, linha => linha.investimentoCentavos)
  // Notice is counted in whole months, rounded up and never less than one: 30 days is 1 month, 45
  // days is 2.
  const mesesDeAviso = Math.max(1, Math.ceil(avisoDias / 30))
  // What the instalments have not returned if notice comes at the very start: 120,000 cents
  // diluted over 12 months, with one month of notice, leaves 110,000.
  const emAberto = investimento - somaDe(compras, linha => linha.amortizacaoMensalCentavos) * mesesDeAviso
  if (emAberto <= 0) return []
  const tudoVolta = compras.every(volta)
  const fim = tudoVolta
    ? ' — o equipamento volta e serve a outro contrato, mas o caixa fica preso até lá. '
    : ' — e parte disso não volta. '
  const payback = paybackMeses ? `O investimento só se paga no mês ${paybackMeses} do contrato.` : ''
  return [
    {
      texto: `Implantação de ${formatarCentavos(investimento)} sai do caixa ANTES do primeiro pagamento. Se o cliente cancelar no aviso de ${avisoDias} dias, ${formatarCentavos(emAberto)} ainda não voltaram pelo preço${fim}${payback}`,
      onde: tudoVolta
        ? 'se o caixa aperta, alugue em vez de comprar, ou negocie entrada de implantação'
        : 'negocie no contrato quem paga a instalação, ou alugue em vez de comprar',
    },
  ]
}

/** O que os equipamentos do contrato custam por mês, e quando a compra se paga. */
export function custoDaEstrutura(
  itens: readonly ItemDeEstrutura[],
  prazoMeses: number = PRAZO_PADRAO,
  avisoDias: number = AVISO_PREVIO_DIAS,
): CustoDaEstrutura {
  const prazo = meses(prazoMeses, PRAZO_PADRAO)
  // Items without a name or a quantity leave silently, with no warning, and count in none of the
  // totals.
  const linhas = itens
    .filter(({ nome, quantidade }) => nome?.trim() && inteiroPositivo(quantidade))
    .map(item => linhaDoItem(item, prazo))
  const compras = linhas.filter(({ investimentoCentavos }) => investimentoCentavos > 0)
  const descoberto = (linha: LinhaDaEstrutura) => linha.descobertoNoFimDoContratoCentavos
  const descobertoQueVolta = somaDe(linhas.filter(volta), descoberto)
  // Taken by subtraction, so the two halves add up to the full uncovered amount.
  const descobertoPerdido = somaDe(linhas, descoberto) - descobertoQueVolta
  // The purchase that takes longest to dilute sets the month; null when nothing is bought.
  const paybackMeses = compras.length ? Math.max(...compras.map(linha => linha.mesesDeAmortizacao)) : null
  const avisos: AvisoDoPreco[] = linhas.flatMap(({ item, investimentoCentavos, aluguelMensalCentavos }) => {
    // Looks only at the price that fits the modo: a purchased item with maintenance but no
    // purchase price still triggers the warning.
    const semPreco = { comprar: !investimentoCentavos, alugar: !aluguelMensalCentavos }
    return (item.modo === 'comprar' || item.modo === 'alugar') && semPreco[item.modo]
      ? {
          texto: `"${item.nome}" está marcado para ${item.modo.toUpperCase()} e sem preço — o custo dele não está no preço.`,
        }
      : []
  })
  if (descobertoPerdido > 0)
    avisos.push({
      texto: `${formatarCentavos(descobertoPerdido)} do que você vai comprar NÃO se paga dentro dos ${prazo} meses do contrato E não volta para outro contrato — se o cliente não renovar, é perda. Ou reduza o prazo de diluição, ou negocie no contrato quem paga a instalação.`,
      onde: 'nos itens de estrutura: "diluir em (meses)" e "volta e serve para outro contrato"',
    })
  if (descobertoQueVolta > 0)
    avisos.push({
      texto: `${formatarCentavos(descobertoQueVolta)} do que você vai comprar não se paga dentro dos ${prazo} meses do contrato, mas VOLTA e serve a outro contrato — não é perda, é caixa preso até o próximo contrato usar o equipamento.`,
    })
  // A notice period that is not a finite number falls back to 30 days; a negative one becomes 0,
  // which avisoDaImplantacao still counts as one month.
  const diasDeAviso = Number.isFinite(avisoDias) ? Math.max(0, Math.round(avisoDias)) : AVISO_PREVIO_DIAS
  avisos.push(...avisoDaImplantacao(compras, paybackMeses, diasDeAviso))
  return {
    linhas,
    investimentoCentavos: somaDe(linhas, linha => linha.investimentoCentavos),
    custoMensalCentavos: somaDe(linhas, linha => linha.mensalCentavos),
    amortizacaoCentavos: somaDe(linhas, linha => linha.amortizacaoMensalCentavos),
    aluguelCentavos: somaDe(linhas, linha => linha.aluguelMensalCentavos),
    manutencaoCentavos: somaDe(linhas, linha => linha.manutencaoMensalCentavos),
    paybackMeses,
    descobertoNoFimDoContratoCentavos: descobertoQueVolta + descobertoPerdido,
    descobertoQueVoltaCentavos: descobertoQueVolta,
    descobertoPerdidoCentavos: descobertoPerdido,
    avisos,
  }
}

/**
 * Partial because grupo, nome, categoriaBem and the default quantity are only added when the table
 * is flattened below.
 */
type Resto = Partial<ItemDeEstrutura>

/**
 * resto is spread last, here and in alugar, so its fields win over the ones set before it. Values
 * are in cents: 90_000 is R$ 900.
 */
const comprar = (aquisicaoUnitariaCentavos: number, resto?: Resto): Resto => ({
  modo: 'comprar',
  aquisicaoUnitariaCentavos,
  ...resto,
})
const alugar = (mensalUnitarioCentavos: number, resto?: Resto): Resto => ({
  modo: 'alugar',
  mensalUnitarioCentavos,
  ...resto,
})

const COM_A_EQUIPE: Resto = { alocacao: 'com-a-equipe' }

const SUGERIDOS: readonly [grupo: string, itens: readonly [nome: string, categoriaBem: string, resto: Resto][]][] = [
  [
    'Comunicação',
    [
      [
        'Rádio HT (com bateria e carregador)',
        'Rádio HT',
        comprar(90_000, { ...COM_A_EQUIPE, quantidade: 2, manutencaoMensalUnitariaCentavos: 0 }),
      ],
      ['Celular corporativo com plano', 'Celular', alugar(6_000, COM_A_EQUIPE)],
      ['Rede de rádio (repetidora / licença Anatel)', 'Base de rádio (estação fixa)', alugar(25_000)],
    ],
  ],
  [
    'Veículo',
    [
      [
        'Viatura descaracterizada (locação)',
        'Carro (veículo leve)',
        alugar(350_000, {
          manutencaoMensalUnitariaCentavos: 120_000,
          observacao: 'manutenção = combustível, seguro e rastreador',
        }),
      ],
      ['Motocicleta de ronda (locação)', 'Motocicleta', alugar(90_000, { manutencaoMensalUnitariaCentavos: 40_000 })],
      ['Bicicleta de ronda', 'Bicicleta', comprar(150_000)],
    ],
  ],
  [
    'Tecnologia',
    [
      ['Tablet do relógio de ponto', 'Tablet', comprar(120_000)],
      ['Computador do posto', 'Computador', comprar(250_000)],
      ['Bastão de ronda eletrônica', 'Bastão de ronda eletrônica', comprar(80_000, COM_A_EQUIPE)],
      ['Câmera / CFTV do posto', 'Câmera', comprar(60_000, { quantidade: 2 })],
    ],
  ],
  [
    'Controle de acesso',
    [
      ['Catraca com leitor', 'Catraca de portaria', comprar(700_000, { reaproveitavel: false })],
      ['Detector de metais portátil', 'Detector de metal', comprar(45_000, COM_A_EQUIPE)],
    ],
  ],
  [
    'Estrutura do posto',
    [
      ['Guarita / cabine', 'Guarita / cabine de vigilância', alugar(80_000)],
      ['Armário e mobiliário de vestiário', 'Armário de escritório', comprar(180_000)],
      [
        'Máquina de limpeza (lavadora/enceradeira)',
        'Enceradeira',
        comprar(450_000, { manutencaoMensalUnitariaCentavos: 8_000 }),
      ],
      [
        'Material de limpeza (mensal)',
        'Material de limpeza',
        alugar(60_000, { tipoItem: 'consumo', observacao: 'consumo mensal, não é locação' }),
      ],
    ],
  ],
]

/**
 * Quantity starts at 1 and resto may replace it, as the radio and the camera do with 2.
 */
export const ITENS_DE_ESTRUTURA_SUGERIDOS: readonly ItemDeEstrutura[] = SUGERIDOS.flatMap(([grupo, itens]) =>
  itens.map(([nome, categoriaBem, resto]) => ({ grupo, nome, categoriaBem, quantidade: 1, ...resto })),
)
