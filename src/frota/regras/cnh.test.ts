/*
 * Pins the limits at which a CNH passes, warns or blocks, and those of a temporary release. Each
 * row goes through lerCnhDoCondutor before travaDaCnh, so reading and judging are tested together
 * against a fixed day.
 */
import { expect, it } from 'vitest'
import { lerCnhDoCondutor, pendenciasDaLiberacaoDaCnh, travaDaCnh } from './cnh'

const HOJE = '2026-06-10'
const liberacao = (ate: string) => ({ liberacao: { motivo: 'Renovada no Detran', ate } })

// The rows sit on both sides of each limit. From 2026-05-11 to HOJE are 30 days, still tolerated;
// from 2026-05-10 are 31, which blocks. 2026-07-11 is 31 days ahead, one past the warning window.
it.each([
  ['sem validade', { validade: '' }, 'carro', 'aviso', 'sem-cnh', false],
  ['vencida há 30 dias', { validade: '2026-05-11' }, 'carro', 'aviso', 'vencida-tolerancia', false],
  ['vencida há 31 dias', { validade: '2026-05-10' }, 'carro', 'trava', 'cnh-vencida', false],
  ['vencida, liberada até hoje', { validade: '2026-05-10', ...liberacao(HOJE) }, 'carro', 'aviso', 'cnh-vencida', true],
  [
    'vencida, liberada até ontem',
    { validade: '2026-05-10', ...liberacao('2026-06-09') },
    'carro',
    'trava',
    'cnh-vencida',
    false,
  ],
  [
    'na tolerância, a liberação nada muda',
    { validade: '2026-06-01', ...liberacao(HOJE) },
    'carro',
    'aviso',
    'vencida-tolerancia',
    false,
  ],
  ['vence hoje', { validade: HOJE }, 'carro', 'aviso', 'vence-logo', false],
  ['em dia', { validade: '2026-07-11' }, 'carro', 'ok', '', false],
  ['de carro, numa moto', { categorias: 'E' }, 'moto', 'trava', 'cnh-categoria', false],
  ['de ônibus, num carro', { categorias: 'AD' }, 'carro', 'ok', '', false],
] as const)('a CNH %s', (_, dados, tipo, nivel, motivo, liberada) => {
  // The row is spread last, so it replaces the valid category B and the distant validade only
  // where it names them.
  const cnh = lerCnhDoCondutor({ categorias: 'B', validade: '2030-01-01', ...dados }, 'ana')
  expect(travaDaCnh(cnh, tipo, '', HOJE)).toMatchObject({ nivel, motivo, liberada })
})

it('uma liberação é curta, tem motivo e não nasce vencida', () => {
  expect(pendenciasDaLiberacaoDaCnh('Renovada no Detran', '2026-06-17', HOJE)).toEqual([])
  // Nine characters miss the minimum of ten, and both problems are reported together.
  expect(pendenciasDaLiberacaoDaCnh('123456789', '2026-06-09', HOJE)).toEqual([
    'Escreva o motivo da liberação (pelo menos 10 letras): ele fica gravado com o seu nome.',
    'A data final já passou.',
  ])
  // Eight days ahead, one over the limit; the 17th, at seven, passed above.
  expect(pendenciasDaLiberacaoDaCnh('Renovada no Detran', '2026-06-18', HOJE)).toHaveLength(1)
})
