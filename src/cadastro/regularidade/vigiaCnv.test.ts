/*
 * Checks the list of pending papers that vigiaCnv builds from a mixed group of employees and
 * providers on a fixed day.
 */
import { expect, test } from 'vitest'
import { type PessoaVigiada, vigiaCnv, vigiaDoColaborador, vigiaDoPrestador } from './vigiaCnv'

const hoje = '2026-03-10'
const EM_DIA = { cnvValidade: '2028-01-01', reciclagemValidade: '2027-01-01' }

/**
 * One case each: a expired the day before, b is in order even with a blank cursoEscoltaValidade, c
 * has left, d is not a guard, e has 30 days left and no reciclagem date. In f the missing status
 * keeps a provider out, while a, an employee without one, is listed.
 */
const PESSOAS: PessoaVigiada[] = [
  vigiaDoColaborador({ id: 'a', nome: 'Zeca', cargo: 'Vigilante', ...EM_DIA, cnvValidade: '2026-03-09' }, hoje),
  vigiaDoColaborador({ id: 'b', nome: 'Em dia', cargo: 'Vigilante', ...EM_DIA, cursoEscoltaValidade: ' ' }, hoje),
  vigiaDoColaborador({ id: 'c', nome: 'Saiu', cargo: 'Vigilante', status: 'Desligado' }, hoje),
  vigiaDoColaborador({ id: 'd', nome: 'Porteiro', cargo: 'Porteiro' }, hoje),
  vigiaDoPrestador({ id: 'e', nome: 'Álvaro', funcoes: ['Vigilante'], status: 'Ativo', cnvValidade: '2026-04-09' }),
  vigiaDoPrestador({ id: 'f', nome: 'Sem situação', funcoes: ['Vigilante'] }),
]

test('a vigia lista, por nome, só quem está em atividade com algo a resolver', () => {
  // The list goes by name, Álvaro before Zeca, but assinatura goes by id, a before e. In resumo,
  // Álvaro counts under both vencendo and semData.
  expect(vigiaCnv(PESSOAS, hoje)).toEqual({
    pendencias: [
      {
        id: 'e',
        nome: 'Álvaro',
        origem: 'prestador',
        itens: [
          { doc: 'CNV', situacao: 'vencendo', validade: '2026-04-09', diasRestantes: 30 },
          { doc: 'Reciclagem', situacao: 'sem-data' },
        ],
      },
      {
        id: 'a',
        nome: 'Zeca',
        origem: 'colaborador',
        itens: [{ doc: 'CNV', situacao: 'vencido', validade: '2026-03-09', diasRestantes: -1 }],
      },
    ],
    temVencido: true,
    assinatura: 'a:CNV:vencido|e:CNV:vencendo|e:Reciclagem:sem-data',
    resumo: { vencidos: 1, vencendo: 1, semData: 1 },
  })
})
