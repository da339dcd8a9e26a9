/*
 * Runs a May payroll for two colleagues on the same schedule, where one rests on a state holiday
 * and the other works it. Neither may lose pay for absence, and only the second gets a warning to
 * check the hours.
 */
import { expect, test } from 'vitest'
import { diaDaSemana, diasDoMes } from '@/data/calendario/dias'
import { pontosAConferir } from '@/folha/previa/lista/linhasDaPrevia'
import { abrirCasa } from './paraTestes'

/* Corpus Christi em Niterói, numa equipe de segunda a sexta: uma fica em casa, e a colega vai trabalhar. */

const { em, gravar, baterPonto, folha } = await abrirCasa('2027-04-30', 'RH')
const CORPUS_CHRISTI = '2027-05-27'

test('quem folga no feriado do estado não tem falta, e de quem trabalha a Prévia manda olhar as horas', async () => {
  await gravar('empresas/e1', { nome: 'Limpa Bem', cnpj: '11222333000181' })
  await gravar('postos/p', { nome: 'Escritório', uf: 'RJ', municipio: 'Niterói' })
  // Sunday is 0 and Saturday is 6, so the remainder by 6 is zero, and filtered out, just for the
  // weekend.
  const uteis = diasDoMes('2027-05').filter(dia => diaDaSemana(dia) % 6)
  const desde = { admissao: '2026-01-05', pontoDesde: '2026-01-05' }
  const jornada = { tipoJornada: '5x2', horaEntrada: '08:00', horaSaida: '17:00', intervaloMin: 60 }
  for (const id of ['Ana', 'Bia']) {
    await gravar(`funcionarios/${id}`, {
      ...{ nome: id, status: 'Ativo', empresaId: 'e1', salarioCentavos: 1980_00, almocoAutomatico: true },
      ...desde,
    })
    await gravar(`escalas/${id}`, { funcionarioId: id, postoId: 'p', status: 'Ativo', ...jornada })
    await baterPonto(
      id,
      uteis.filter(dia => id === 'Bia' || dia !== CORPUS_CHRISTI),
    )
  }
  // The payroll is read once May is over, so no day of it is still to come.
  em('2027-06-01')
  const { pessoas } = await folha('2027-05', 'e1')
  expect(pessoas.map(pessoa => [pessoa.func.nome, pessoa.r.descontoFaltas, pontosAConferir(pessoa)])).toEqual([
    ['Ana', 0, []],
    ['Bia', 0, [expect.stringContaining('Trabalhou em dia de folga ou feriado (8h00 em 27/05)')]],
  ])
})
