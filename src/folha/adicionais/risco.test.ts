/*
 * Checks the hazard pay that adicionaisDaFicha works out from a worker's record, the settings and
 * the post's risk. The first table fixes the day and passes no post, so what varies is the record
 * and the settings. The 2099 test covers a year with no published minimum wage, and the last table
 * moves the day across one post's risk history. Warnings are compared as well as amounts.
 */
import { expect, test } from 'vitest'
import { fonteDaBase } from '@/data/base/fonte'
import { arquivarRiscoDoPosto } from '@/escalas/postos/riscoDoPosto'
import { comSalarioMinimoEstimado, type FichaComRisco, type ParametrosDeRisco } from './adicionaisDeRisco'
import { adicionaisDaFicha } from './remuneracaoContratual'

/**
 * The trailing space and lower case still have to match the job Vigia below: the tie row needs its
 * floor, 40% of 150,000 being the same 60,000 as 30% of this salary.
 */
const SALARIO = { salarioCentavos: 200_000, cargo: 'vigia ' }
const cargos = [{ nome: 'Vigia', salarioBaseCentavos: 150_000 }]
const OS_DOIS = { insalubridadePct: 40, adicionalPericulosidade: true }

// Amounts are in centavos, insalubridade before periculosidade: 20% of the 151,800 minimum wage
// gives 30,360, and a configured 25% still pays 30% of 200,000, or 60,000.
test.each<[string, Partial<FichaComRisco>, ParametrosDeRisco, number, number, string?]>([
  ['sobre o mínimo do ano', { insalubridadePct: 20 }, {}, 30_360, 0],
  ['nunca abaixo de 30%', { adicionalPericulosidade: true }, { percentualPericulosidade: 25 }, 0, 60_000],
  ['sem opção, o maior', OS_DOIS, {}, 60_720, 0, 'A periculosidade de R$ 600,00 ficou de fora'],
  ['no empate, a periculosidade', OS_DOIS, { baseInsalubridade: 'piso-categoria' }, 0, 60_000, 'é do EMPREGADO'],
  ['a opção, ainda que menor', { ...OS_DOIS, opcaoAdicional: 'periculosidade' }, {}, 0, 60_000, 'opção registrada do'],
  ['os dois, por liberalidade', OS_DOIS, { cumulacao: 'ambos' }, 60_720, 60_000, 'IRR Tema 17'],
  ['sem base', { insalubridadePct: 20 }, { baseInsalubridade: 'valor-fixo' }, 0, 0, 'não foi calculada'],
])('adicionais %s', (_, ficha, risco, insalubridade, periculosidade, aviso = '') => {
  const ajustes = { cargos, risco: { baseInsalubridade: 'minimo-nacional', ...risco } as const }
  const conta = adicionaisDaFicha({ ...SALARIO, ...ficha }, ajustes, null, '2025-06-15', fonteDaBase())
  expect(conta).toMatchObject({ insalubridade, periculosidade, semBase: !insalubridade && !periculosidade })
  // With no expected text, aviso is '' and the joined warnings must be empty too.
  expect(conta.avisos.join(' ')).toEqual(aviso && expect.stringContaining(aviso))
})

test('num ano sem salário mínimo publicado, a folha espera por ele, e a estimativa usa o último', () => {
  const insalubridadeCom = (ajustes: { risco: ParametrosDeRisco }) =>
    adicionaisDaFicha({ ...SALARIO, insalubridadePct: 20 }, { cargos, ...ajustes }, null, '2099-01-15', fonteDaBase())
      .insalubridade
  const risco = { baseInsalubridade: 'minimo-nacional' } as const
  expect(insalubridadeCom({ risco })).toBe(0)
  // 32,420 is 20% of 162,100; a lower bound instead of an exact figure lets a higher minimum wage
  // enter the table without breaking this.
  expect(insalubridadeCom(comSalarioMinimoEstimado({ risco }, '2099-01', fonteDaBase()))).toBeGreaterThanOrEqual(32_420)
  const digitado = { risco: { ...risco, salarioMinimoCentavos: 100_000 } }
  // A typed minimum wage wins over the estimate: 20% of 100,000.
  expect(insalubridadeCom(comSalarioMinimoEstimado(digitado, '2099-01', fonteDaBase()))).toBe(20_000)
})

const laudo = { numero: 'L1', responsavel: '', agentes: '', emitidoEm: '', validoAte: '2025-08-31' }
const risco = (insalubridadePct: number) => ({ insalubridadePct, adicionalPericulosidade: false, laudo })
/**
 * The 20% risk starts on 1 February and gives way to the 40% one on 1 June; the rows below test
 * both sides of each date.
 */
const POSTO = {
  ...arquivarRiscoDoPosto({ ...risco(20), vigenteDe: '2025-02-01' }, risco(40), '2025-06-01'),
  nome: 'UPA',
}

test.each([
  ['antes de o posto ter risco', '2025-01-31', 0, 0, ''],
  ['no último dia do laudo antigo', '2025-05-31', 0, 20, 'do laudo que valia nesta competência'],
  ['no primeiro do novo', '2025-06-01', 0, 40, ''],
  ['com o laudo vencido', '2025-09-01', 0, 40, 'O laudo L1 de o posto UPA venceu em 31/08/2025'],
  ['de quem tem a sua na ficha', '2025-09-01', 10, 10, 'Valendo o da ficha'],
])('a insalubridade %s', (_, dia, insalubridadePct, pct, aviso) => {
  const ajustes = { cargos, risco: { baseInsalubridade: 'salario-contratual' } as const }
  const { insalubridade, avisos } = adicionaisDaFicha(
    { ...SALARIO, insalubridadePct },
    ajustes,
    POSTO,
    dia,
    fonteDaBase(),
  )
  // On a salary of 200,000 centavos, one percentage point is worth 2,000. The list is compared
  // whole, so a second warning fails the row.
  expect([insalubridade, avisos]).toEqual([2000 * pct, aviso ? [expect.stringContaining(aviso)] : []])
})
