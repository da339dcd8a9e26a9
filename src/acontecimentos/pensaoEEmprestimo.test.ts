/*
 * Takes one company from September to December 2026, with four employees who have the same salary
 * but whose alimony and loan are recorded in different ways. The entries are written once, before
 * the tests, and the tests then calculate months, close October, settle a termination and work out
 * the 13th salary. They share one database and one clock that moves forward, so each test sees
 * what the earlier ones wrote, and their order matters.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import type { Mes } from '@/data/calendario/dias'
import { updateItem } from '@/data/gravacao/itens'
import { calcularDecimo } from '@/folha/decimo/calcularDecimo'
import { gravarEncerramento, gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import { pontosAConferir } from '@/folha/previa/lista/linhasDaPrevia'
import { abrirCasa } from './paraTestes'

/* A pensão muda a meio do mês, de uma quantia para uma percentagem, ao lado de um empréstimo que já não cabe no salário. */

const casa = await abrirCasa('2026-09-02', 'RH')
const { em, gravar } = casa
/**
 * The `typeof import` is only a type: it gives the call its signature without loading the server
 * module here.
 */
const apurarDecimo = noServidor<typeof import('@/afastamentos/decimo/servidor/apurarDecimo.funcao')>('apurarDecimo')
await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
const EMPRESTIMO = { descricao: 'Empréstimo consignado', valorCentavos: 4500_00 }
const PENSAO = { descricao: 'Pensão alimentícia', valorCentavos: 1500_00 }
/**
 * The change takes effect on the first day of the month given, so '2026-10' is stored as
 * '2026-10-01', whatever day the clock shows.
 */
const naFicha = (id: string, ficha: Partial<Funcionario>, desde: Mes) =>
  updateItem('funcionarios', id, { ...ficha, valeDesde: `${desde}-01` })
/**
 * The default repeats the deduction with no last month; passing null for `recorrencia` makes it a
 * one-off for that month.
 */
const lancar = async (
  id: string,
  funcionarioId: string,
  desconto: typeof PENSAO,
  competencia: Mes,
  recorrencia: { ate: Mes | null } | null = { ate: null },
) => {
  const pedido = { id, funcionarioId, competencia, empresaId: 'e1', natureza: 'descontoAvulso', recorrencia } as const
  // A refused entry stops the run here, instead of showing up later as a wrong amount in some
  // payroll.
  expect((await gravarLancamentos([{ ...pedido, ...desconto }])).recusas).toEqual([])
}

// All four start with 1500.00 of alimony on their record. Their `pontoDesde` is later than every
// month used here.
for (const id of ['atrasada', 'lancada', 'na-ficha', 'sozinha']) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 6000_00 }
  await gravar(`funcionarios/${id}`, { ...ficha, admissao: '2025-07-01', pontoDesde: '2027-01-01' })
  await naFicha(id, { pensaoAlimenticiaCentavos: PENSAO.valorCentavos }, '2026-09')
}
// O empréstimo é sempre o mais antigo dos dois.
for (const id of ['lancada', 'na-ficha']) await lancar(`a-${id}`, id, EMPRESTIMO, '2026-09')
for (const id of ['lancada', 'sozinha']) await lancar(`b-${id}`, id, PENSAO, '2026-09')
// Em outubro a sentença manda pagar meses atrás, e não cabe tudo.
await lancar('y', 'atrasada', { ...PENSAO, valorCentavos: 7000_00 }, '2026-10', null)
// October's one-off of 7000.00 is more than the 6000.00 salary, so part of it passes to November,
// where it meets a loan that was entered before the regular alimony.
await lancar('w', 'atrasada', EMPRESTIMO, '2026-11')
await lancar('z', 'atrasada', PENSAO, '2026-11')
// The same alimony, this time as a recurring deduction on the record instead of a payroll entry,
// so that both routes can be held to the same result.
await naFicha('na-ficha', { descontosRecorrentes: [{ id: 'p', ...PENSAO }] }, '2026-09')

/**
 * Amounts are keyed by description, so two deductions with the same description would show only
 * the last one. `conferir` counts the warnings and points to check whose text matches the pattern.
 */
async function descontos(mes: Mes) {
  const { pessoas } = await casa.folha(mes, 'e1')
  return Object.fromEntries(
    pessoas.map(pessoa => {
      const { lancamentos, descontosRecorrentes, irrf, avisos } = pessoa.r
      const feitos = [...lancamentos, ...descontosRecorrentes].map(um => [um.descricao, um.valorCentavos])
      const conferir = [...avisos, ...pontosAConferir(pessoa)].filter(texto => /pensão|facultativ/.test(texto))
      return [pessoa.func.id, { ...Object.fromEntries(feitos), irrf, conferir: conferir.length }]
    }),
  )
}

test('o empréstimo que não cabe fica para depois, e quem vive da pensão recebe-a inteira', async () => {
  // Only 3845.57 of the 4500.00 loan fits beside the full 1500.00 of alimony, which leaves 654.43
  // for later.
  const inteira = { [PENSAO.descricao]: 1500_00, [EMPRESTIMO.descricao]: 3845_57, irrf: 12_92, conferir: 0 }
  expect(await descontos('2026-09')).toMatchObject({ lancada: inteira, 'na-ficha': inteira })
})

test('a pensão que só muda de um lado é uma ressalva; e a que muda depois de paga a folha diz-se, para mais ou para menos', async () => {
  em('2026-10-15')
  // The old entry is ended, October gets its own amount and November starts the new one. 1350.00
  // is halfway between 1500.00 and 1200.00, for a change in the middle of the month.
  await gravarEncerramento('b-sozinha', '2026-10', 'Sentença de 15/10')
  await lancar('c', 'sozinha', { ...PENSAO, valorCentavos: 1350_00 }, '2026-10', null)
  await lancar('d', 'sozinha', { ...PENSAO, valorCentavos: 1200_00 }, '2026-11')
  // The payroll entry already says 1350.00 while the record still says 1500.00, and that mismatch
  // is the one point to check. It goes away once the record is changed too.
  expect((await descontos('2026-10')).sozinha).toMatchObject({ [PENSAO.descricao]: 1350_00, conferir: 1 })
  await naFicha('sozinha', { pensaoAlimenticiaCentavos: 1350_00 }, '2026-10')
  await naFicha('sozinha', { pensaoAlimenticiaCentavos: 1200_00 }, '2026-11')
  expect((await descontos('2026-10')).sozinha).toMatchObject({ irrf: 46_67, conferir: 0 })
  // Each 150.00 less of alimony adds 33.75 of tax, which is 22.5%: 12.92 at 1500.00, 46.67 at
  // 1350.00 and 80.42 at 1200.00.
  expect((await descontos('2026-11')).sozinha).toMatchObject({ irrf: 80_42, conferir: 0 })

  em('2026-11-03')
  const outubro = await casa.fecharFolha('2026-10', 'e1', '2026-11-06')
  em('2026-11-10')
  // These changes have to come after the closing, because the differences compare the closed lines
  // with what the records say now.
  await naFicha('lancada', { pensaoAlimenticiaCentavos: 1200_00 }, '2026-10')
  await naFicha('na-ficha', { pensaoAlimenticiaCentavos: 1800_00 }, '2026-10')
  // The label is cut at the dash, and `para` is the new amount, not the gap: 1200.00 against
  // 1500.00 was too much, 1800.00 too little. Someone with no alimony difference keeps just the
  // id.
  const ditas = (await casa.diferencas('2026-10', outubro)).map(({ funcionarioId, outras }) => [
    funcionarioId,
    ...outras.flatMap(({ rotulo, para }) => (rotulo.startsWith('Pensão') ? [rotulo.split(' — ')[0], para] : [])),
  ])
  expect(ditas).toEqual([
    ['atrasada'],
    ['lancada', 'Pensão alimentícia descontada a mais', 1200_00],
    ['na-ficha', 'Pensão alimentícia por descontar', 1800_00],
    ['sozinha'],
  ])
})

test('a pensão que não coube num mês também não espera, no seguinte, pelo empréstimo', async () => {
  const { pessoas } = await casa.folha('2026-11', 'e1')
  const { r } = pessoas.find(({ func }) => func.id === 'atrasada')!
  const avisada = r.avisos.some(aviso => aviso.includes('entregue-os a quem a recebe'))
  // 1654.43 is what October could not take: 7000.00 less 5345.57, the same room that held 1500.00
  // and 3845.57 in September. None of it is still overdue after November, although the loan is
  // there too.
  expect([r.descontoDoMesAnterior, r.pensaoAtrasada, avisada]).toEqual([1654_43, undefined, true])
})

test('no acerto de quem sai, também se desconta primeiro, e não conta no teto do que se deve à empresa', async () => {
  em('2026-12-10')
  await lancar('a0', 'lancada', { descricao: 'Convênio da farmácia', valorCentavos: 500_00 }, '2026-12', null)
  const termo = await congelarAcerto(casa.banco, 'lancada', { desligamento: '2026-12-15' })
  const avulsos = termo.verbas.filter(({ id }) => id.startsWith('lanc-')).map(({ centavos }) => centavos)
  // The alimony comes first although the loan was entered before it, and all three amounts appear
  // in full.
  expect(avulsos).toEqual([PENSAO.valorCentavos, EMPRESTIMO.valorCentavos, 500_00])
})

test('a que abate o imposto do 13º diz-se, até a folha de dezembro também a descontar dele', async () => {
  const porTirar = async () => {
    const [apurada] = await apurarDecimo({ ano: 2026, pessoas: ['sozinha'] })
    return calcularDecimo(apurada!.entrada, fonteDaBase()).abatidoPelaPensaoCentavos
  }
  // The alimony lowers the tax on the 13th from the start, and this amount stays above zero until
  // December has a deduction of its own for it.
  expect(await porTirar()).toBeGreaterThan(0)
  await lancar('p13', 'sozinha', { descricao: 'Pensão do 13º', valorCentavos: 1200_00 }, '2026-12', null)
  expect(await porTirar()).toBe(0)
})
