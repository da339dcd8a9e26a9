/*
 * Puts five employees on different kinds of leave over the same months and checks how many
 * twelfths of the 13th salary the company owes, what the notes say and how overtime is averaged.
 * One table holds, per person, how the leave is recorded and what to expect; the setup loop runs
 * the first part and the tests read the rest. The tests share these people, and the overtime punch
 * is added in the last group, after the settlements whose 13th is expected without any average.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { expect, test } from 'vitest'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import { calcularRescisao } from '@/afastamentos/rescisao/calcularRescisao'
import { congelarAcerto } from '@/afastamentos/rescisao/servidor/paraTestes'
import { fonteDaBase } from '@/data/base/fonte'
import type { Dia } from '@/data/calendario/dias'
import type { MotivoDeZerar } from '@/escalas/tipos'
import { lancarEscalaZerada } from '@/escalas/zerar/lancarEscalaZerada'
import { calcularDecimo } from '@/folha/decimo/calcularDecimo'
import { abrirCasa } from './paraTestes'

/* Doente de 2 de fevereiro a 10 de julho: o INSS paga o salário desses meses, e o 13º deles. */

const { em, gravar, banco, baterPonto, servidor } = await abrirCasa('2026-02-02', 'RH')
const apurar = noServidor<typeof import('@/afastamentos/decimo/servidor/apurarDecimo.funcao')>('apurarDecimo')

await gravar('empresas/e1', { nome: 'Alfa', cnpj: '11222333000181' })
/**
 * All leaves end on 10 July; the callback answers yes to whatever confirmation is asked.
 */
const afastar = (quem: string, motivo: MotivoDeZerar, inicio: Dia) =>
  lancarEscalaZerada(
    { acao: 'zerar', loteId: quem, funcionarioIds: [quem], pedido: { inicio, fim: '2026-07-10', motivo } },
    async () => true,
  )
/**
 * The same illness recorded in two pieces: 15 days of medical certificate, 2 to 16 February, and
 * social security from the 17th.
 */
const comAtestado = async (quem: string) => {
  const form = { ...LANCAMENTO_EM_BRANCO, motivo: 'atestado', de: '2026-02-02', ate: '2026-02-16' }
  await gravarDias(diasDoLancamento(form, { funcionarioId: quem, grupoId: quem }))
  await afastar(quem, 'inss-doenca', '2026-02-17')
}

/**
 * For the sick, March to June drop out: 12 − 4 = 8. February stays because its first days are
 * still the company's, and July because work resumes on the 11th. Unpaid leave has no such first
 * days, so February goes too, leaving 7. Accident and maternity keep all 12.
 */
const CASOS: Record<string, [afastar: (quem: string) => Promise<unknown>, avos: number, frase: string]> = {
  doente: [
    quem => afastar(quem, 'inss-doenca', '2026-02-02'),
    8,
    'Esteve no INSS de 02/02 a 10/07/2026: o abono de 4 meses é do INSS, e não está aqui.',
  ],
  atestada: [comAtestado, 8, 'Esteve no INSS de 17/02 a 10/07/2026: o abono de 4 meses é do INSS, e não está aqui.'],
  acidentada: [
    quem => afastar(quem, 'inss-acidente', '2026-02-02'),
    12,
    'Esteve no INSS de 02/02 a 10/07/2026 por acidente de trabalho: os meses contam.',
  ],
  gravida: [quem => afastar(quem, 'maternidade', '2026-02-02'), 12, ''],
  licenciada: [quem => afastar(quem, 'licenca-nao-remunerada', '2026-02-02'), 7, ''],
}
for (const [quem, [afastarA]] of Object.entries(CASOS)) {
  const ficha = { nome: quem, status: 'Ativo', empresaId: 'e1', cargo: 'Porteiro', salarioCentavos: 2800_00 }
  const vinculo = 'CLT - Prazo Indeterminado'
  await gravar(`funcionarios/${quem}`, { ...ficha, vinculo, admissao: '2023-08-01', pontoDesde: '2026-01-01' })
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  await gravar(`escalas/${quem}`, { funcionarioId: quem, postoId: 'p', status: 'Ativo', ...jornada })
  await afastarA(quem)
}
// Background triggers must finish before any test reads what the leaves produced.
await servidor.gatilhos.esperar()

test.each([
  ['doente', 1633_33],
  ['atestada', 1633_33],
  ['acidentada', 2566_67],
])('é dispensada em outubro, %s: o termo paga só os meses da empresa, e diz porquê', async (quem, centavos) => {
  em('2026-10-21')
  const { calculo } = await congelarAcerto(banco, quem)
  const { verbas, avisos } = calcularRescisao(calculo, fonteDaBase())
  // 1633_33 is 7/12 of 2800_00 and 2566_67 is 11/12; the gap is the same four months.
  expect(verbas.find(({ id }) => id === 'decimo')).toMatchObject({ centavos })
  expect(avisos).toContain(CASOS[quem]![2])
})

test.each(Object.entries(CASOS))('fica na empresa, %s', async (quem, [, avos, frase]) => {
  em('2027-01-05')
  const [apurada] = await apurar({ ano: 2026, pessoas: [quem] })
  expect(calcularDecimo(apurada!.entrada, fonteDaBase()).avos).toBe(avos)
  expect(apurada!.noInss ?? '').toBe(frase)
})

test.each([
  ['doente', 8],
  ['acidentada', 8],
  ['gravida', 7],
])('a hora extra do ano só se divide pelos meses de trabalho, %s', async (quem, meses) => {
  // Uma hora, que vale R$ 19,09.
  await baterPonto(quem, ['2026-08-03'], 'E08:00 S12:00 E13:00 S18:00')
  em('2027-01-05')
  const [apurada] = await apurar({ ano: 2026, pessoas: [quem] })
  // Months worked are not the twelfths: the accident case keeps 12 of those, yet divides by 8,
  // giving 2_39. Maternity loses February as well and divides by 7, giving 2_73.
  expect(apurada!.entrada.mediaVariaveisCentavos).toBe(Math.round(19_09 / meses))
  // The clock goes back here, since the settlement is to be made in October.
  em('2026-10-21')
  // O termo conta doze meses para trás, e só lhes tira os inteiros.
  expect((await congelarAcerto(banco, quem)).calculo.mediaCentavos).toBe(Math.round(19_09 / 8))
})
