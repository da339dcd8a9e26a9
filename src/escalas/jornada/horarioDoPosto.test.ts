/*
 * Checks where a person's hours come from (lotação, posto, contract or the default of the escala),
 * which of several active lotações counts, and how sectors are kept apart from postos. The
 * schedule cases share one posto and one contract, and each compares only the fields it names.
 */
import { expect, test } from 'vitest'
import { opcoesDeSetor } from '@/cadastro/organizacao/opcoesDeSetor'
import type { Jornada, Lotacao } from '../tipos'
import { horarioDoPosto } from './horarioDoPosto'
import { lotacaoAtiva, lotacaoAtivaDaPessoa, lotacaoAtivaPorPessoa } from './lotacao'

const linha = (funcao: string, horaInicio: string, horaFim: string, escala = '12x36') => ({
  funcao,
  horaInicio,
  horaFim,
  escala,
  quantidade: 2,
  horario: '',
})
/**
 * Each row feeds a different rule: two shifts for one function, an equivalent function, a second
 * escala for Porteiro, and equal start and end under two escalas. Bombeiro's 12x36 row splits into
 * two shifts, while Supervisor's 24x72 row stays one 07:00–07:00.
 */
const previstos = [
  linha('Vigilante', '07:00', '19:00'),
  linha('Vigilante', '19:00', '07:00'),
  { ...linha('Porteiro', '6:00', '18:00'), contaTambem: ['Vigia'] },
  linha('Porteiro', '08:00', '17:00', '5x2'),
  linha('Bombeiro', '07:00', '07:00'),
  linha('Supervisor', '07:00', '07:00', '24x72'),
]
const postos = [{ id: 'p', nome: 'Portaria', clienteId: 'c', contratoId: 'ct', previstos }]
const contratos = [
  { id: 'ct', numero: 'CT-1', clienteId: 'c', funcoes: [linha('Zelador', '09:00', '18:00'), linha('Copeira', '', '')] },
]

// An entry of 19:00 picks the night row of Vigilante: 720 minutes less a 60-minute break gives
// 660. Without an entry both rows fit, so none is chosen.
test.each<[string, Jornada, object]>([
  ['Vigilante', { horaEntrada: '10:00', horaSaida: '22:00' }, { origem: 'lotacao', completaLotacao: false }],
  ['VIGILANTE', { horaEntrada: '19:00' }, { origem: 'posto', texto: '19:00–07:00', cargaMin: 660 }],
  ['Vigilante', {}, { origem: 'padrao', alternativas: ['07:00–19:00', '19:00–07:00'] }],
  ['Bombeiro', { tipoJornada: '12x36' }, { cargaMin: 720, alternativas: ['07:00–19:00', '19:00–07:00'] }],
  ['Supervisor', {}, { texto: '07:00–07:00' }],
  ['Porteiro', { tipoJornada: '5X2' }, { texto: '08:00–17:00' }],
  ['Vigia', {}, { texto: '06:00–18:00' }],
  ['Zelador', {}, { origem: 'contrato', detalhe: 'contrato CT-1 do posto Portaria, linha Zelador' }],
  ['Copeira', {}, { aviso: 'o contrato tem Copeira sem horário de início e fim' }],
  ['Jardineiro', { tipoJornada: '6x1' }, { cargaMin: 440, rotulo: 'jornada padrão do 6x1' }],
])('%s com %o', (cargo, jornada, horario) =>
  expect(horarioDoPosto({ lotacao: { postoId: 'p', ...jornada }, cargo, postos, contratos })).toMatchObject(horario),
)

test('de várias lotações vale a que tem horário, depois a do primeiro posto, em qualquer ordem', () => {
  const em = (postoNome: string, horaSaida: string): Lotacao => ({
    id: postoNome,
    funcionarioId: 'ana',
    postoId: 'p',
    status: 'Ativo',
    postoNome,
    horaEntrada: '07:00',
    horaSaida,
  })
  // Acervo comes first by name but lacks an exit time. Êxito must beat Zona Sul, which a plain
  // character-code sort would reverse.
  const todas = [em('Acervo', ''), em('Zona Sul', '19:00'), em('Êxito', '19:00')]
  for (const lista of [todas, todas.toReversed()])
    expect([
      lotacaoAtiva(lista, 'ana'),
      lotacaoAtivaDaPessoa(lista, 'ana'),
      lotacaoAtivaPorPessoa(lista).get('ana'),
    ]).toEqual(Array(3).fill(todas[2]))
})

// PORTÁRIA matches Portaria despite accent and case; Horto stays a sector because its posto is
// inactive.
test('um setor com nome de posto ativo aparece só entre os postos', () =>
  expect(
    opcoesDeSetor(['PORTÁRIA', 'Horto', 'Base'], [...postos, { nome: 'Horto', status: 'Inativo' }], 'Antigo'),
  ).toEqual({
    setores: ['Base', 'Horto'],
    postos: ['Portaria'],
    atualFora: 'Antigo',
  }))
