import { expect, test } from 'vitest'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import type { Lotacao } from '@/escalas/tipos'
import { frequenciaDaPessoa } from '../frequencia/frequenciaDaPessoa'
import { notasDaEscala } from './notasDaEscala'

test.each([
  ['já trabalhava na empresa', { admissao: '2024-03-04' }, '2026-03-12', ['Sem lotação de 01/03 a 11/03']],
  ['entrou na véspera', { admissao: '2026-03-11' }, '2026-03-12', ['Sem lotação em 11/03']],
  ['entrou nesse dia', { admissao: '2026-03-12' }, '2026-03-12', []],
  ['só então começou a usar o relógio', { admissao: '2024-03-04', pontoDesde: '2026-03-12' }, '2026-03-12', []],
  ['já lá estava', { admissao: '2024-03-04' }, '2025-01-10', []],
])('a ficha diz em que dias a falta de batidas não é falta: quem %s', (_, ficha, noPostoDesde, notas) => {
  const lotacao = { id: 'l', funcionarioId: 'ana', postoId: 'p', status: 'Ativo', tipoJornada: '5x2', noPostoDesde }
  const frequencia = frequenciaDaPessoa(
    {
      mes: '2026-03',
      escalas: [lotacao as Lotacao],
      calendarios: calendariosDosPostos([], null),
      pontos: [],
      ocorrencias: [],
      ajustes: [],
      ferias: [],
    },
    { id: 'ana', ...ficha },
    new Date('2026-03-25T12:00:00-03:00'),
  )
  const achadas = notasDaEscala(frequencia, '2026-03').filter(nota => nota.startsWith('Sem lotação'))
  expect(achadas).toEqual(notas.map(nota => `${nota}: um dia sem batidas só é falta se alguém a lançar.`))
})
