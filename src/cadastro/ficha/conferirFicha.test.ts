/*
 * Exercises conferirFicha with plain objects, casting partial forms to the full types. The first
 * test gathers many faults in one call and fixes their order; the table then varies one hire, a
 * freelancer becoming an employee, and looks only at the fields reported.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { conferirFicha } from './conferirFicha'
import type { FormularioDaFicha, FormularioDaLotacao } from './tipos'

/**
 * With every right granted, no check is skipped for want of permission.
 */
const PODE = { lerTudo: true, editar: true, lotacao: true, foto: true, banco: true, esocial: true }

test('a ficha diz de uma vez tudo o que falta, com a aba e o campo de cada coisa', () => {
  const datas = { admissao: '2026-05-02', desligamentoEm: '2026-04-30' }
  const almoco = { almocoAutomatico: true, almocoAutomaticoMin: 240 }
  // The blank name is reported although mudaram does not list it: the name is checked whenever the
  // ficha may be edited.
  const form = { nome: ' ', cpf: '111', ...datas, ...almoco } as FormularioDaFicha
  const lotacao = { diasFolga: [], horaEntrada: '7', almocoFixo: true, almocoSaida: '12:00', almocoVolta: '' }
  const { faltas } = conferirFicha({
    form,
    esocial: undefined,
    guardada: null,
    lotacao: lotacao as unknown as FormularioDaLotacao,
    jornadas: [{ tipoJornada: '12x36' }],
    mudaram: ['cpf', 'desligamentoEm', 'almocoAutomaticoMin'],
    pode: PODE,
  })
  // The order is that in which conferirFicha runs its checks, so moving a check there changes this
  // list.
  expect(faltas.map(({ aba, campo }) => [aba, campo])).toEqual([
    ['identificacao', 'nome'],
    ['identificacao', 'cpf'],
    ['rescisao', 'desligamentoEm'],
    ['contrato', 'horaEntrada'],
    ['contrato', 'almocoVolta'],
    ['contrato', 'almocoAutomaticoMin'],
  ])
})

/**
 * Employed until April, then paid by the day from 2026-05-01, the day after the old vinculo ended.
 * An admission equal to that day is the return, not a new contract.
 */
const JA_FOI_EMPREGADO = {
  admissao: '2026-05-01',
  anteriores: [{ campo: 'vinculo', ate: '2026-04-30', valor: 'CLT - Prazo Indeterminado' }],
  contratosAnteriores: [{ admissao: '2024-03-10', desligamentoEm: '2026-04-04', matricula: '7' }],
}

// Each row holds a title, what is typed over the form, what is added to the stored ficha, the
// jornadas and the fields expected to fail.
test.each([
  ['sem a admissão', { admissao: '' }, {}, ['12x36'], ['admissao']],
  ['com ela', {}, {}, ['12x36'], []],
  ['com a admissão da volta', { admissao: '2026-05-01' }, JA_FOI_EMPREGADO, ['12x36'], ['admissao']],
  ['com a admissão nova já salva', {}, { ...JA_FOI_EMPREGADO, admissao: '2026-11-20' }, ['12x36'], []],
  ['depois de já ter sido empregado', { matricula: '8' }, JA_FOI_EMPREGADO, ['12x36'], []],
  ['com a matrícula do contrato que acabou', { matricula: ' 7 ' }, JA_FOI_EMPREGADO, ['12x36'], ['matricula']],
  ['ainda com a jornada de quem recebe por diária', {}, {}, ['Freelancer'], ['tipoJornada']],
  ['com essa, e outra de empregado', {}, {}, ['Freelancer', '5x2'], []],
])('o freelancer que passa a empregado, %s', (_, digitado, resto, jornadas, campos) => {
  // The base form is a valid hire; digitado is spread last so that it can spoil one value.
  const form = { nome: 'Eva', vinculo: 'CLT - Prazo Indeterminado', admissao: '2026-11-20', ...digitado }
  const { faltas } = conferirFicha({
    form: form as FormularioDaFicha,
    guardada: { id: 'eva', nome: 'Eva', vinculo: 'Freelancer', ...resto } as Funcionario,
    esocial: undefined,
    lotacao: null,
    jornadas: jornadas.map(tipoJornada => ({ tipoJornada })),
    mudaram: ['vinculo'],
    pode: PODE,
  })
  expect(faltas.map(({ campo }) => campo)).toEqual(campos)
})
