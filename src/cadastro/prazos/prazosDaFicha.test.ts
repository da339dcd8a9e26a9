/*
 * Checks the deadline notices of one employee record against a fixed day, so the expected texts
 * never depend on the clock. A table of partial records goes through the prazos helper, which
 * flattens each notice to tone, tab and text, and the order of the expected array matters too.
 * Separate tests cover the holiday notices and the count of open holiday years behind them.
 */
import { expect, test } from 'vitest'
import type { Funcionario } from '../tipos'
import { prazosDaFicha, resumoDasFerias } from './prazosDaFicha'

const hoje = '2026-03-10'
/**
 * The default holiday summary has zero in both counts, so it yields no notice and the table rows
 * see only exits, documents and probation.
 */
const prazos = (campos: Partial<Funcionario>, ferias = { emDobro: 0, vencidos: 0 }) =>
  prazosDaFicha({ id: 'p', nome: 'Ana', status: 'Ativo', ...campos }, { hoje, ferias }).map(
    ({ tom, aba, texto }) => `${tom} ${aba}: ${texto}`,
  )

/**
 * With 45 days counted from 1 February, admission day included, probation ends on 17 March, 7 days
 * after the fixed day.
 */
const EXPERIENCIA = { vinculo: 'CLT - Contrato Experiência', admissao: '2026-02-01' }

test.each<[string, Partial<Funcionario>, string[]]>([
  [
    'saída que já passou, sem conclusão; o resto já não importa',
    { desligamentoEm: '2026-03-09', cnvValidade: '2026-01-01', ...EXPERIENCIA, experienciaDias: 45 },
    ['vencido rescisao: A saída de 09/03/2026 já passou: conclua o desligamento (situação "Desligado")'],
  ],
  ['desligado', { status: 'Desligado', desligamentoEm: '2026-03-01', asoValidade: '2026-01-01' }, []],
  ['último dia', { desligamentoEm: hoje }, ['atencao rescisao: Hoje é o último dia trabalhado (saída prevista)']],
  ['saída amanhã', { desligamentoEm: '2026-03-11' }, ['atencao rescisao: Saída prevista para 11/03/2026 — em 1 dia']],
  [
    'o vencido vem antes do que vence hoje',
    { cnvValidade: hoje, asoValidade: '2026-03-01', reciclagemValidade: '2026-04-10' },
    [
      'vencido documentos: Exame ocupacional (ASO) vencido desde 01/03/2026',
      'atencao documentos: Carteira de vigilante (CNV) vence hoje',
    ],
  ],
  [
    'o curso de escolta, que a lista também marca',
    { cursoEscoltaValidade: '2026-03-09' },
    ['vencido documentos: Curso de escolta vencido desde 09/03/2026'],
  ],
  [
    'experiência',
    { ...EXPERIENCIA, experienciaDias: 45 },
    ['atencao contrato: A experiência termina em 7 dias (17/03/2026)'],
  ],
  ['experiência sem o número de dias', EXPERIENCIA, []],
])('%s', (_, campos, esperado) => expect(prazos(campos)).toEqual(esperado))

test('férias: a dobra esconde as que só faltam programar', () => {
  expect(prazos({}, { emDobro: 1, vencidos: 2 })).toEqual([
    'vencido ferias: 1 período de férias passou do prazo (pagamento em dobro)',
  ])
  expect(prazos({}, { emDobro: 0, vencidos: 2 })).toEqual(['atencao ferias: 2 períodos de férias vencidos a programar'])
})

test('de um período de férias tirado em parte, os dias que faltam também passam do prazo', () => {
  const dez = {
    aquisitivoDe: '2023-02-01',
    inicio: '2024-06-03',
    diasGozados: 10,
    diasAbono: 0,
    status: 'Paga' as const,
  }
  // Three years are complete by 10 March 2026. The first two had to be granted by 31 January 2025
  // and 31 January 2026, so both are overdue while 10 days leave the first one open; 20 more days
  // close it and each count drops by one.
  const resumo = (outras: (typeof dez)[]) => resumoDasFerias('2023-02-01', [dez, ...outras], hoje)
  expect(resumo([])).toEqual({ emDobro: 2, vencidos: 3 })
  expect(resumo([{ ...dez, diasGozados: 20 }])).toEqual({ emDobro: 1, vencidos: 2 })
})
