/*
 * Checks the list's pure rules on small made-up accounts: filtering, reading the address, totals
 * in words, grouping by old text, batch categorising and the spreadsheet. `conta` supplies the
 * defaults each case overrides, and `dividida` is the shared split account.
 */
import { expect, test } from 'vitest'
import type { Despesa } from '@/data/lancamentos/despesa'
import { planoDeContasPadrao } from '../../plano/planoDeContas'
import { abrirRateios } from '../../rateio'
import { agruparPorTextoDeCategoria } from './agruparPorTextoDeCategoria'
import { categorizar } from './categorizar'
import { passaNosFiltros, SEM_FILTROS, situacaoDoEndereco } from './filtros'
import { linhasDoCsv } from './linhasDoCsv'
import { textoDasPartes } from './totais'

/**
 * Amounts are in centavos: 100_00 is R$ 100,00. The March competence and April due date differ on
 * purpose in value, so a filter on the wrong date shows up.
 */
const conta = (id: string, campos: Partial<Despesa>): Despesa => ({
  id,
  status: 'Pendente',
  valorCentavos: 100_00,
  dataCompetencia: '2026-03-20',
  dataVencimento: '2026-04-10',
  ...campos,
})
const parte = (postoId: string | null) => ({ categoriaId: 'c', postoId, centroCustoId: null, centavos: 50_00 })
/**
 * Two parts of 50,00 make up the 100,00; the second has no destination and so falls under
 * '__estrutura'.
 */
const dividida = conta('d', { rateio: [parte('p'), parte(null)] })

test.each([
  [{ destino: 'p:p' }, ['d#1']],
  [{ destino: '__estrutura' }, ['d#2']],
  [{ destino: 's:p', categoriaId: 'sem-categoria' }, ['s']],
  [{ competencia: '2026-03', empresaId: 'e1' }, ['d#1', 'd#2']],
  [{ ate: '2026-03-31' }, []],
])('com %j passam %j', (filtros, ids) => {
  // `dividida` has no `empresaId` and still passes the filter for 'e1', while 's', of 'e2', does
  // not.
  const linhas = abrirRateios([dividida, conta('s', { centroCustoId: 'p', empresaId: 'e2' })]).despesas
  expect(linhas.filter(linha => passaNosFiltros(linha, { ...SEM_FILTROS, ...filtros })).map(({ id }) => id)).toEqual(
    ids,
  )
})

test('uma situação que não existe, num endereço escrito à mão, vale como a de sempre', () => {
  // 'toString' exists on every object by inheritance, so it proves that own keys alone are
  // accepted.
  expect(['vencidas', 'lixo', 'toString', null].map(situacaoDoEndereco)).toEqual([
    'vencidas',
    'aberto',
    'aberto',
    'aberto',
  ])
})

test('o total diz quanto do valor cheio ainda está em aberto, como os cartões, e se cala quando é tudo', () => {
  // 100,00 less the 30,00 already paid leaves 70,00 open; the paid account counts at 105,00, above
  // its face value.
  const comParte = conta('a', { pagamentos: [{ em: '2026-04-01', valorCentavos: 30_00 }] })
  const comJuros = conta('b', { status: 'Pago', valorPagoCentavos: 105_00 })
  // The formatted currency uses a non-breaking space, swapped here for a plain one so the expected
  // text can be typed.
  const semEspaco = (texto: string) => texto.replaceAll('\u00A0', ' ')
  expect(semEspaco(textoDasPartes([comParte, comJuros], 200_00))).toBe('R$ 70,00 em aberto e R$ 105,00 pagos')
  expect(textoDasPartes([conta('c', {})], 100_00)).toBe('')
})

test('os textos antigos se agrupam, com o que não tem sugestão na frente', () => {
  const contas = ['Luz', ' LUZ ', 'Chaveiro', ''].map((categoriaLegado, i) => conta(`${i}`, { categoriaLegado }))
  // 'Chaveiro' comes first despite having one account against two, because it has no suggestion.
  // The blank text is counted in `semTexto`.
  expect(agruparPorTextoDeCategoria(contas, planoDeContasPadrao)).toMatchObject({
    semTexto: 1,
    grupos: [
      { texto: 'Chaveiro', categoriaId: null },
      { texto: 'Luz', ids: ['0', '1'], valorCentavos: 200_00, categoriaId: 'des-utilidades' },
    ],
  })
})

test('categorizar em lote não mexe numa conta dividida', async () => {
  expect(await categorizar([{ conta: dividida, categoriaId: 'x' }])).toMatch(/^0 lançamento.* 1 conta\(s\) dividida/)
})

test('na planilha, os reais levam vírgula, e a coluna soma-se', () => {
  const linhas = abrirRateios([conta('a', { valorCentavos: 3960_00 }), dividida]).despesas
  const nomes = { categoriaDe: () => '', nomeDoDestino: () => undefined, nomeDaEmpresa: () => undefined }
  // The split account yields two rows of 50,00 rather than one of 100,00, so the column adds up
  // without counting it twice; 3960,00 has no thousands separator.
  expect(linhasDoCsv(linhas, nomes).map(({ Valor_R$ }) => Valor_R$)).toEqual(['3960,00', '50,00', '50,00'])
})
