/*
 * Checks that a change of city learned after payroll closes refunds an over-deducted meal share
 * and leaves an under-deducted one alone. Two workers do the same shifts in opposite cities, June
 * is closed, and their postings are then swapped as of the 16th. The comparison takes the closed
 * payroll as its baseline, so the closing has to come before the swap.
 */
import { expect, test } from 'vitest'
import { convencaoComDesconto } from '@/beneficios/contaCorrente/servidor/paraTestes'
import { diasDoMes } from '@/data/calendario/dias'
import { abrirCasa } from './paraTestes'

/*
 * Quinze plantões de R$ 40,00 em junho: no Rio desconta-se 5% da refeição, e em São Paulo, 20%. A folha fechou, e só depois se soube que no
 * dia 16 elas tinham trocado de cidade.
 */

const { em, gravar, baterPonto, fecharFolha, diferencas } = await abrirCasa('2026-05-20', 'Admin')

test('a parte da refeição que se descontou a mais volta, e a que se descontou a menos não se cobra', async () => {
  await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
  await gravar('config/dp', { politicasBeneficio: [convencaoComDesconto('RJ', 5), convencaoComDesconto('SP', 20)] })
  for (const uf of ['RJ', 'SP']) await gravar(`postos/${uf}`, { nome: uf, clienteId: 'c', uf, municipio: 'Centro' })
  const desde = { admissao: '2025-07-01', pontoDesde: '2025-07-01' }
  // The day number modulo 2 is 1 on odd days, giving 1, 3 and so on to 29: fifteen shifts, in step
  // with a 12x36 cycle based on June 1.
  const impares = diasDoMes('2026-06').filter(dia => Number(dia.slice(8)) % 2)
  const jornada = { tipoJornada: '12x36', diaBase: '2026-06-01', horaEntrada: '07:00', horaSaida: '19:00' }
  for (const [id, uf] of [
    ['ana', 'SP'],
    ['bia', 'RJ'],
  ] as const) {
    const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Vigilante', salarioCentavos: 3000_00 }
    await gravar(`funcionarios/${id}`, { ...ficha, ...desde, usaVR: true, usaVA: false })
    await gravar(`escalas/${id}`, { ...jornada, funcionarioId: id, postoId: uf, status: 'Ativo' })
    await baterPonto(id, impares, 'E07:00 S19:00')
  }
  em('2026-07-01')
  const fechada = await fecharFolha('2026-06', 'e1', '2026-07-03')

  em('2026-07-10')
  for (const [id, uf] of [
    ['ana', 'RJ'],
    ['bia', 'SP'],
  ]) {
    await gravar(`escalas/${id}`, { status: 'Inativo', alteracaoDaEscala: { encerradaEm: '2026-06-16' } })
    const nova = { ...jornada, funcionarioId: id, postoId: uf, status: 'Ativo', noPostoDesde: '2026-06-16' }
    await gravar(`escalas/${id}-2`, nova)
  }
  const motivo = 'o vale-transporte ou a refeição de 06/2026 se descontou a mais do que o devido'
  // Ana was charged 15 × 8.00 = 120.00 but owes 8 × 8.00 up to the 15th plus 7 × 2.00 from the
  // 17th, 78.00 in all, so 42.00 comes back. Bia paid 30.00 against 72.00, and her list stays
  // empty.
  expect((await diferencas('2026-06', fechada)).map(({ propostas }) => propostas)).toEqual([
    [{ natureza: 'estornoDescontoAnterior', valorCentavos: 120_00 - (8 * 8_00 + 7 * 2_00), motivo }],
    [],
  ])
})
