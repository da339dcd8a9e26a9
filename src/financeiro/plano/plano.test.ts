/*
 * Tests the rules of the chart of accounts and cost centres as pure functions, with no server. One
 * small set of centres serves the tests on tree, codes, validation and spending, so changing an
 * entry there moves expected values in several of them. Expenses come from a helper that fills in
 * a valid one, and each case overrides just what it is about.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { type CentroDeCusto, centroEFilhos, centrosParaEscolha } from './centrosDeCusto'
import { classificador } from './classificacao'
import {
  formularioDoCentro,
  proximoCodigoDoCentro,
  recusaDoArquivamento,
  validarCentroDeCusto,
} from './formularioDoCentro'
import { gastoPorCentro, resumoDoCentro } from './gastoDosCentros'
import { lerCategoriasDaPlanilha } from './importarCategorias'
import { agruparPlanoDeContas, planoDeContasEfetivo, planoDeContasPadrao, planoParaGuardar } from './planoDeContas'

/**
 * Unless overridden, 100 cents in March 2025 with neither category nor centre; the totals below
 * count on these defaults.
 */
const conta = (campos: Partial<Despesa>): Despesa => ({
  id: 'd',
  status: 'Pendente',
  valorCentavos: 100,
  dataCompetencia: '2025-03-14',
  ...campos,
})

/**
 * Out of order on purpose for the sorting, and covering the edge cases: an archived parent with an
 * active child, a parent id that doesn't exist, a missing code, and a code ending in a letter.
 */
const CENTROS: CentroDeCusto[] = [
  { id: 'dez', codigo: '10', nome: 'Frota', ativo: false },
  { id: 'solto', nome: 'Almoxarifado', paiId: 'sumiu' },
  { id: 'filho', codigo: '2.1', nome: 'Cobrança', paiId: 'dois' },
  { id: 'dois', codigo: '2', nome: 'Finanças' },
  { id: 'carros', codigo: '10.x', nome: 'Carros', paiId: 'dez' },
]

test('só se guarda o que difere do padrão, e a categoria de fábrica não muda de grupo', () => {
  expect([planoDeContasEfetivo().length, planoParaGuardar(planoDeContasPadrao)]).toEqual([33, []])
  // The group sent here is ignored: a factory category goes back with its own group.
  const guardado = planoParaGuardar([{ id: 'des-juridico', nome: 'Advogados', grupo: 'investimento', arquivada: true }])
  const plano = planoDeContasEfetivo(guardado)
  expect(plano.find(({ id }) => id === 'des-juridico')).toMatchObject({
    nome: 'Advogados',
    grupo: 'despesa-operacional',
  })
  const despesas = agruparPlanoDeContas(plano)[2]!
  // The group has 13 factory categories and one was archived, hence 12. The unnamed subgroup comes
  // first because empty text sorts before the others.
  expect([despesas.total, despesas.subgrupos[0]!.nome]).toEqual([12, ''])
})

// An unknown id is kept and counts as an operating expense; a filled id beats the text; old text
// is matched against aliases and factory names. The empty list passed below falls back to the
// factory plan.
test.each<[Partial<Despesa>, string, boolean]>([
  [{}, '', true],
  [{ categoriaId: 'sumiu' }, 'sumiu', true],
  [{ categoria: 'ENERGIA elétrica' }, 'des-utilidades', true],
  [{ categoriaLegado: 'Pagamento de empréstimos' }, 'fin-amortizacao', false],
  [{ categoriaId: 'inv-bens', categoria: 'Aluguel' }, 'inv-bens', false],
  [{ categoriaId: 'cus-provisoes', usoDaProvisao: true }, 'cus-provisoes', false],
  [{ status: 'Cancelada' }, '', false],
])('%j cai em "%s"; gasto operacional: %s', (campos, categoriaId, gastoOperacional) =>
  expect(classificador([])(conta(campos))).toMatchObject({ mes: '2025-03', categoriaId, gastoOperacional }),
)

test('os centros saem em árvore, pelo número do código, e sem os arquivados', () => {
  // 2 comes before 10, so codes sort by number and not letter by letter. Frota is archived and
  // absent, yet still names its child.
  expect(centrosParaEscolha(CENTROS).map(({ rotulo }) => rotulo)).toEqual([
    '2 · Finanças',
    '2.1 · Finanças › Cobrança',
    '10.x · Frota › Carros',
    'Almoxarifado',
  ])
  // In the last case the parent has no code, so there is nothing to build on.
  expect([null, 'dois', 'dez', 'solto'].map(pai => proximoCodigoDoCentro(CENTROS, pai))).toEqual([
    '11',
    '2.2',
    '10.1',
    '',
  ])
  expect(recusaDoArquivamento(CENTROS[3]!, CENTROS)).toBe('Arquive antes os centros dentro de "Finanças" (Cobrança).')
})

// Just the first error is compared, so these cases also depend on the order of the checks. The
// last one saves a centre with its own name and code, which must pass.
test.each<[Partial<CentroDeCusto>, string | undefined, string]>([
  [{ nome: '  frota ' }, undefined, 'arquivado — reative'],
  [{ nome: 'financas' }, undefined, 'Já existe um centro chamado "Finanças".'],
  [{ codigo: '10.X' }, undefined, 'já é de "Carros"'],
  [{ codigo: '1 2' }, undefined, 'sem espaço'],
  [{ paiId: 'filho' }, undefined, 'no máximo dois níveis'],
  [{ paiId: 'dez' }, undefined, '"Frota" está arquivado.'],
  [{ paiId: 'dois' }, 'dez', 'seriam três níveis'],
  [{ nome: 'Finanças', codigo: '2' }, 'dois', 'passa'],
])('o centro %j, no lugar de %s: %s', (campos, id, erro) =>
  expect(validarCentroDeCusto(formularioDoCentro({ nome: 'Novo', ...campos }), CENTROS, id)[0] ?? 'passa').toContain(
    erro,
  ),
)

test('o centro de cima soma os de dentro, parte a parte, e só o gasto operacional', () => {
  const parte = (centroCustoId: string, centavos: number) => ({
    categoriaId: 'des-outras',
    postoId: null,
    centroCustoId,
    centavos,
  })
  const despesas = [
    conta({ valorCentavos: 160, rateio: [parte('filho', 100), parte('dois', 50), parte('solto', 10)] }),
    conta({ centroCustoId: 'dois', dataCompetencia: '2024-12-31' }),
    conta({ centroCustoId: 'dois', categoriaId: 'fin-amortizacao' }),
    conta({ centroCustoId: 'dois', status: 'Cancelada' }),
  ]
  // `dois` gets its own 50 plus the 100 of `filho`. The December line is out of range, the loan
  // payment is not operating spending, and the cancelled one doesn't count.
  const gasto = gastoPorCentro({ centros: CENTROS, despesas, de: '2025-01', ate: '2025-03' })
  expect([gasto.get('dois'), gasto.get('filho')]).toEqual([150, 100])
  const dele = centroEFilhos('dois', CENTROS)
  // December enters the average, (0 + 0 + 100) / 3 = 33, but not the year. The loan payment is the
  // one outside the sum.
  const resumo = resumoDoCentro({ despesas, mes: '2025-03', pertence: linha => dele.has(linha.centroCustoId!) })
  expect(resumo).toMatchObject({
    mesAtualCentavos: 150,
    anoCentavos: 150,
    media3Centavos: 33,
    foraDaSoma: 1,
    lancamentosNoAno: 2,
  })
  // The latest lines are the two parts, the loan payment and the December one: being outside the
  // sum doesn't hide a line, being cancelled does.
  expect([resumo.ultimos.length, resumo.serie[0]!.mes]).toEqual([4, '2024-10'])
})

test('da planilha só se propõe o que o plano não tem, uma vez', () => {
  // "juridico" is already in the plan despite the accent, and "LOCACAO" repeats the first row.
  const linhas = [
    ['Tipo', 'Categoria'],
    ['Receita', 'Locação'],
    ['Despesa', 'juridico'],
    ['', 'LOCACAO'],
  ]
  expect(lerCategoriasDaPlanilha(linhas, planoDeContasPadrao).propostas).toMatchObject([
    { nome: 'Locação', grupo: 'receita-operacional' },
  ])
  // Um colega importa a mesma planilha ao mesmo tempo.
  const [dele, dela] = [0, 1].map(() => lerCategoriasDaPlanilha(linhas, planoDeContasPadrao).propostas)
  // Also compares the ids, which must come from the name and not from chance.
  expect(dele).toEqual(dela)
})
