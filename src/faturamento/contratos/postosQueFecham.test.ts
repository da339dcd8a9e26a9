/*
 * Exercises which sites close when a contract ends, and the notice shown when one is suspended.
 * The table varies only the other contracts around a fixed one and its five sites, and also checks
 * whether the client keeps a contract.
 */
import { expect, test } from 'vitest'
import type { Posto } from '@/escalas/tipos'
import type { Contrato } from '../tipos'
import { avisoDosPostosDoSuspenso, postosQueFecham } from './postosQueFecham'

const contrato = (id: string, resto: Partial<Contrato> = {}) =>
  ({ id, clienteId: 'c', status: 'Ativo', vigenciaInicio: '2026-01-01', ...resto }) as Contrato
const posto = (id: string, resto: Partial<Posto> = {}): Posto => ({ id, nome: id, clienteId: 'c', ...resto })

/**
 * It lists 'citado' among its locations although that site names no contract itself, so both kinds
 * of link are covered.
 */
const ACABA = contrato('acaba', { vigenciaFim: '2026-12-31', enderecos: [{ postoId: 'citado' }] as never })
/**
 * The last two are in no expected list: one is inactive, the other belongs to another client.
 */
const POSTOS = [
  posto('dele', { contratoId: 'acaba' }),
  posto('citado'),
  posto('solto'),
  posto('inativo', { contratoId: 'acaba', status: 'Inativo' }),
  posto('de-outro-cliente', { clienteId: 'd' }),
]
/**
 * Shared by a contract that starts later and one already over, so only the dates decide whether
 * 'dele' is taken over.
 */
const CITA = { enderecos: [{ postoId: 'dele' }] as never }

test.each<[string, Contrato[], string[], boolean]>([
  ['sem outro contrato, todos os que estão abertos', [], ['dele', 'citado', 'solto'], false],
  ['o que outro em vigor não cita', [contrato('outro')], ['dele', 'citado'], true],
  [
    'nunca o que passa ao que só começa depois',
    [contrato('novo', { ...CITA, vigenciaInicio: '2027-02-01' })],
    ['citado'],
    true,
  ],
  [
    'também o que um contrato já acabado citava',
    [contrato('velho', { ...CITA, vigenciaFim: '2025-12-31' })],
    ['dele', 'citado', 'solto'],
    false,
  ],
  [
    'o que é deste, tenha quem tiver outros clientes',
    [contrato('alheio', { clienteId: 'd' })],
    ['dele', 'citado', 'solto'],
    false,
  ],
])('com o contrato fecha %s', (_, outros, fecham, clienteContinua) => {
  // The day passed is the one after the contract's last, 2026-12-31. A contract that ended in 2025
  // is dropped by then, so its locations hold nothing back.
  const lido = postosQueFecham(ACABA, '2027-01-01', {
    contratos: [ACABA, ...outros],
    encerramentos: [],
    postos: POSTOS,
  })
  // Ids are compared in order, which follows POSTOS because the sites are only filtered.
  expect([lido.postos.map(({ id }) => id), lido.clienteContinua]).toEqual([fecham, clienteContinua])
})

test('o contrato suspenso diz que os postos dele continuam a pedir gente, até que se fechem', () => {
  const suspenso = contrato('suspenso', { status: 'Suspenso' })
  const aviso = (...postos: Posto[]) =>
    avisoDosPostosDoSuspenso(suspenso, '2027-01-10', { contratos: [suspenso], encerramentos: [], postos })
  // One site is named; from two on, the text gives the count instead.
  expect(aviso(posto('Escola'))).toMatch(/: Escola continua a pedir gente na Agenda da Escala\./)
  expect(aviso(posto('a'), posto('b'))).toMatch(/: os 2 postos dele continuam/)
  // With no open site left there is nothing to warn about, hence null and not an empty text.
  expect(aviso(posto('Escola', { status: 'Inativo' }))).toBeNull()
})
