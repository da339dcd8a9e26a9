/*
 * Runs one table of cases through the function that lists what a person's record leaves unsaid,
 * all for the same day. Each row combines a record, what is known of the post, and the expected
 * gaps. The two base records are opposites, one blank and one complete, and most rows alter a
 * single answer.
 */
import { expect, test } from 'vitest'
import type { Posto } from '@/escalas/tipos'
import { type FichaQueSePergunta, oQueFaltaDizer } from './oQueFaltaDizer'

type Onde = Parameters<typeof oQueFaltaDizer>[1]

/**
 * The post's profile starts on this very day, so the profile rows also cover the first day of
 * validity.
 */
const DIA = '2027-01-11'
const linha = { quantidade: 1, escala: '12x36', horaInicio: '', horaFim: '', horario: '' }
/**
 * Of the two jobs sold, only the guard's carries a risk; that is why the same blank record has a
 * risk gap as 'Vigilante' and none as 'Porteiro'.
 */
const POSTO = {
  id: 'posto',
  previstos: [
    { ...linha, funcao: 'Vigilante', periculosidade: true },
    { ...linha, funcao: 'Porteiro' },
  ],
  perfisDeBeneficio: [{ perfilId: 'do-contrato', motivo: 'contrato', vigenteDe: DIA }],
} as unknown as Posto
const PERFIS = [
  { id: 'comum', nome: 'Comum' },
  { id: 'do-contrato', nome: 'Do contrato' },
]
/**
 * `risco: null` means the post was read and says nothing, so the risk is asked about. Rows that
 * omit `risco` expect no risk gap.
 */
const LOTADO: Onde = { posto: POSTO, risco: null, perfis: PERFIS }
const EM_ORDEM: FichaQueSePergunta = {
  status: 'Ativo',
  cargo: 'Vigilante (noturno)',
  usaVR: true,
  adicionalPericulosidade: true,
  perfilBeneficioId: 'do-contrato',
}
const EM_BRANCO: FichaQueSePergunta = { status: 'Ativo', cargo: 'Vigilante' }

// The risk paid from 31 January is still missing on the 11th: the day decides, not the month.
// Someone who left on the 10th is already out.
test.each<[string, FichaQueSePergunta, Onde, string[]]>([
  ['quem entrou por uma planilha', EM_BRANCO, LOTADO, ['vales', 'risco', 'perfil']],
  ['ainda sem posto', EM_BRANCO, {}, ['vales']],
  ['sem ter lido o risco do posto', EM_BRANCO, { posto: POSTO }, ['vales']],
  ['quem tem tudo', EM_ORDEM, LOTADO, []],
  ['um "não" também é uma resposta', { ...EM_ORDEM, usaVR: undefined, usaVT: false }, LOTADO, []],
  [
    'quem respondeu para outro mês em diante',
    { ...EM_ORDEM, usaVR: undefined, anteriores: [{ campo: 'usaVR', ate: '9999-12-31', valor: true }] },
    LOTADO,
    [],
  ],
  ['o risco que o posto paga', EM_BRANCO, { posto: POSTO, risco: { adicionalPericulosidade: true } }, ['vales']],
  [
    'o risco que o posto só paga mais tarde',
    EM_BRANCO,
    { posto: POSTO, risco: { adicionalPericulosidade: true, vigenteDe: '2027-01-31' } },
    ['vales', 'risco'],
  ],
  [
    'quem já recebe o outro adicional',
    { ...EM_BRANCO, insalubridadePct: 40 },
    { posto: POSTO, risco: null },
    ['vales'],
  ],
  ['o cargo que se vendeu sem risco', { ...EM_BRANCO, cargo: 'Porteiro' }, { posto: POSTO, risco: null }, ['vales']],
  ['o perfil comum num posto que pede outro', { ...EM_ORDEM, perfilBeneficioId: 'comum' }, LOTADO, ['perfil']],
  ['a diarista', { ...EM_BRANCO, vinculo: 'Freelancer' }, LOTADO, []],
  ['o PJ', { ...EM_BRANCO, vinculo: 'PJ / Terceirizado' }, LOTADO, []],
  ['quem já saiu', { ...EM_BRANCO, desligamentoEm: '2027-01-10' }, LOTADO, []],
])('o que falta dizer na ficha: %s', (_, ficha, onde, faltam) => {
  // Compares the kinds of gap and their order (vouchers, risk, profile), not the sentences.
  expect(oQueFaltaDizer(ficha, onde, DIA).map(({ falta }) => falta)).toEqual(faltam)
})
