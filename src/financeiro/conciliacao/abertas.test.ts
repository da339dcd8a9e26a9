/*
 * Checks which statements conciliacoesAbertas keeps, their order and the wording of their text.
 */
import { expect, test } from 'vitest'
import { conciliacoesAbertas } from './abertas'

test('os extratos por resolver, do mais antigo ao mais novo', () => {
  const sessao = {
    id: 's1',
    estado: 'aberta',
    pendentes: 1,
    bancoNome: 'Banco Azul',
    de: '2024-01-02',
    ate: '2024-01-05',
  }
  // s3 has nothing pending and s4 is concluded, so both drop out. s2 was created three days before
  // the given date and must move ahead of s1, which comes first in the input.
  const abertas = conciliacoesAbertas(
    [
      { ...sessao, criadaEm: '2024-01-10T12:00:00Z' },
      {
        ...sessao,
        id: 's2',
        pendentes: 3,
        bancoNome: '',
        contaApelido: 'Folha',
        ate: '2024-01-02',
        criadaEm: '2024-01-07T12:00:00Z',
      },
      { ...sessao, id: 's3', pendentes: 0 },
      { ...sessao, id: 's4', estado: 'concluida' },
    ],
    '2024-01-10',
  )
  expect(abertas.map(a => a.texto)).toEqual([
    'Extrato do Folha de 02/01/2024 com 3 linhas pendentes há 3 dias',
    'Extrato do Banco Azul de 02/01/2024 a 05/01/2024 com 1 linha pendente desde hoje',
  ])
})
