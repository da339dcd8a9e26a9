import { expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { conferirFicha } from './conferirFicha'
import type { FormularioDaFicha, FormularioDaLotacao } from './tipos'

const PODE = { lerTudo: true, editar: true, lotacao: true, foto: true, banco: true, esocial: true }

test('a ficha diz de uma vez tudo o que falta, com a aba e o campo de cada coisa', () => {
  const datas = { admissao: '2026-05-02', desligamentoEm: '2026-05-01' }
  const almoco = { almocoAutomatico: true, almocoAutomaticoMin: 240 }
  const form = { nome: ' ', cpf: '111', ...datas, ...almoco } as FormularioDaFicha
  const lotacao = { diasFolga: [], horaEntrada: '7', almocoFixo: true, almocoSaida: '12:00', almocoVolta: '' }
  const { faltas } = conferirFicha({
    form,
    esocial: undefined,
    guardada: null,
    lotacao: lotacao as unknown as FormularioDaLotacao,
    mudaram: ['cpf', 'desligamentoEm', 'almocoAutomaticoMin'],
    pode: PODE,
  })
  expect(faltas.map(({ aba, campo }) => [aba, campo])).toEqual([
    ['identificacao', 'nome'],
    ['identificacao', 'cpf'],
    ['rescisao', 'desligamentoEm'],
    ['contrato', 'horaEntrada'],
    ['contrato', 'almocoVolta'],
    ['contrato', 'almocoAutomaticoMin'],
  ])
})

const JA_FOI_EMPREGADO = {
  admissao: '2026-05-01',
  contratosAnteriores: [{ admissao: '2024-03-10', desligamentoEm: '2026-04-04', matricula: '7' }],
}

test.each([
  ['', {}, ['admissao']],
  ['2026-11-20', {}, []],
  ['2026-05-01', JA_FOI_EMPREGADO, ['admissao']],
  ['2026-11-20', JA_FOI_EMPREGADO, []],
])('o freelancer que passa a empregado precisa da admissão: "%s" (%#)', (admissao, resto, campos) => {
  const form = { nome: 'Eva', vinculo: 'CLT - Prazo Indeterminado', admissao } as FormularioDaFicha
  const guardada = { id: 'eva', nome: 'Eva', vinculo: 'Freelancer', ...resto } as Funcionario
  const pedido = { form, guardada, esocial: undefined, lotacao: null, mudaram: ['vinculo' as const], pode: PODE }
  expect(conferirFicha(pedido).faltas.map(({ campo }) => campo)).toEqual(campos)
})
