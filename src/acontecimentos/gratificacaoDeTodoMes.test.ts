/*
 * Records an open-ended monthly bonus for three employees and checks that payroll, holidays,
 * settlement and 13th salary each count it once on top of the salary. The setup loop writes the
 * people and their entries at load time, and the tests then share them, running in order as the
 * clock moves from January to December. The last test ends marina's bonus, so anything that relies
 * on it has to run before.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { calcularPeriodoDeFerias } from '@/afastamentos/ferias/calcularPeriodoDeFerias'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import type { Ferias } from '@/afastamentos/tipos'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Funcionario } from '@/cadastro/tipos'
import { fonteDaBase } from '@/data/base/fonte'
import { valoresCongeladosDasFerias } from '@/folha/ferias/recibo'
import { gravarLancamentos } from '@/folha/lancamentos/gravarLancamentos'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'
import { abrirCasa } from './paraTestes'

/* Quem ganha R$ 2.800,00 e uma gratificação de R$ 600,00 todo mês: o mês, as férias, o 13º e a saída contam com ela, uma vez. */

const casa = await abrirCasa('2026-01-05', 'RH')
const { em, gravar, ler, banco } = casa
const apurarDecimo = noServidor<typeof import('@/afastamentos/decimo/servidor/apurarDecimo.funcao')>('apurarDecimo')

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
for (const [id, admissao] of Object.entries({ marina: '2023-08-01', nova: '2026-03-23', demitida: '2023-08-01' })) {
  const ficha = { nome: id, status: 'Ativo', empresaId: 'e1', cargo: 'Líder', salarioCentavos: 2800_00 }
  const vinculo = 'CLT - Prazo Indeterminado'
  await gravar(`funcionarios/${id}`, { ...ficha, vinculo, admissao, pontoDesde: admissao })
  // Takes the later of the admission month and January 2026: marina gets 2026-01, nova 2026-03.
  const competencia = [admissao.slice(0, 7), '2026-01'].sort()[1]!
  // The entry takes the employee's own id, which is how the last test finds marina's entry to end
  // it.
  const { recusas } = await gravarLancamentos([
    {
      ...{ id, competencia, empresaId: 'e1', funcionarioId: id, funcionarioNome: id, natureza: 'gratificacao' },
      ...{ valorCentavos: 600_00, descricao: 'Lidera a equipe', recorrencia: { ate: null } },
    },
  ])
  expect(recusas).toEqual([])
}

/**
 * Gives undefined when the person is not on that payroll, so an absence cannot pass for the 0
 * expected in June.
 */
const proventosEm = async (mes: string, quem: string) =>
  (await casa.folha(mes, 'e1')).pessoas.find(({ func }) => func.id === quem)?.r.proventos

test('a quem entra a meio do mês paga-se pelos dias, como o salário', async () => {
  // From the 23rd to the end of a 30-day month there are 8 days: 3400_00 × 8 / 30 = 906_67. April
  // is whole.
  expect([await proventosEm('2026-03', 'nova'), await proventosEm('2026-04', 'nova')]).toEqual([906_67, 3400_00])
})

test('as férias de junho pagam-na com o terço, e a folha dele não a paga outra vez', async () => {
  em('2026-05-28')
  const dias = { inicio: '2026-06-01', fim: '2026-06-30', diasGozados: 30, diasAbono: 0, adiantar13: false }
  // This accrual period ended before the bonus began in January 2026, and the bonus counts all the
  // same: what matters is the pay when the holiday is taken.
  const aquisitivo = { aquisitivoDe: '2024-08-01', aquisitivoAte: '2025-07-31' }
  const ferias = { id: 'f', funcionarioId: 'marina', status: 'Programada', ...dias, ...aquisitivo } as Ferias
  const ficha = (await ler<Funcionario>('funcionarios')).find(({ id }) => id === 'marina')!
  const lancamentos = await ler<LancamentoDaPrevia>('lancamentos_previa')
  const trabalho = { batidas: [], lotacoes: [], postos: [], contratos: [], diarias: [] }
  const { recibo, remuneracaoBaseCentavos } = calcularPeriodoDeFerias(
    {
      ...{ ferias, ficha, parametros: PARAMETROS_DO_DP_PADRAO },
      trabalho: { ...trabalho, lancamentos: lancamentos.filter(({ funcionarioId }) => funcionarioId === 'marina') },
    },
    fonteDaBase(),
  )
  // 2800_00 + 600_00 = 3400_00, and a third of that is 1133_33.
  expect([recibo.calculo.feriasCentavos, recibo.calculo.tercoCentavos]).toEqual([3400_00, 1133_33])
  const valores = valoresCongeladosDasFerias(recibo, remuneracaoBaseCentavos, 0)
  // The holiday is stored as paid, with its amounts frozen, before the payroll is asked for; June
  // then has nothing left to pay and July is back to 3400_00.
  await gravar('ferias/f', { ...ferias, status: 'Paga', pagoEm: '2026-05-28', valores })
  expect([await proventosEm('2026-06', 'marina'), await proventosEm('2026-07', 'marina')]).toEqual([0, 3400_00])
})

test('na dispensa, contam-na o saldo, o aviso, o 13º e as férias, e nada dela fica por acertar', async () => {
  em('2026-09-11')
  const saida = { desligamento: '2026-09-10', motivo: 'sem-justa-causa' } as const
  const { verbas } = await congelarAcerto(banco, 'demitida', saida)
  // Ten days of September give 3400_00 × 10 / 30 = 1133_33, and 39 days of notice give 3400_00 ×
  // 39 / 30 = 4420_00.
  const pago = Object.fromEntries(verbas.map(({ id, centavos }) => [id, centavos]))
  // Com os 39 dias do aviso, nove meses do ano e dois do aquisitivo novo.
  expect(pago).toMatchObject({ saldo: 1133_33, aviso: 4420_00, decimo: 2833_33 })
  // The bonus is already inside the items above; an item of its own would pay it twice.
  expect(Object.keys(pago).filter(id => id.startsWith('lanc-'))).toEqual([])
  await gravar('funcionarios/demitida', { desligamentoEm: saida.desligamento, status: 'Desligado' })
  expect(await casa.aConferir('2026-09', 'e1')).not.toHaveProperty('lancamento-de-quem-sai')
})

test('o 13º é o do que se ganha em dezembro; o que se encerrou antes já não conta', async () => {
  em('2026-12-10')
  const decimoDe = async (quem: string) => (await apurarDecimo({ ano: 2026, pessoas: [quem] }))[0]!.entrada
  expect((await decimoDe('marina')).remuneracaoCentavos).toBe(3400_00)
  // Ending it in November leaves December with the bare salary, 2800_00.
  await gravar('lancamentos_previa/marina', { ate: '2026-11', encerradoAPartirDe: '2026-12' })
  expect((await decimoDe('marina')).remuneracaoCentavos).toBe(2800_00)
})
