/*
 * Checks who sees the individual salaries as the accountants of one company come, go and return
 * after a release. Each case changes the links or the release a little and compares the outcome
 * with a short text, or with null when the salaries are closed.
 */
import { expect, test } from 'vitest'
import type { AcessoDoContador } from '../tipos'
import { quemVeOsSalarios } from './liberacao'

/**
 * A fixed clock, passed to the function, keeps the cases with deadlines from depending on the day
 * they run.
 */
const AGORA = Date.parse('2026-07-16T12:00:00Z')
/**
 * Builds an active link to the company "sul" with no expiry; resto comes last, so it overrides
 * those defaults.
 */
const contador = (uid: string, perfil: AcessoDoContador['perfil'], resto: object = {}) =>
  ({ uid, perfil, empresas: ['sul'], situacao: 'ATIVO', validoAte: null, ...resto }) as AcessoDoContador

const rita = contador('rita', 'responsavel')
const alan = contador('alan', 'assistente')
const bruno = contador('bruno', 'responsavel')
/**
 * Acceptance dates are judged against the release of 2026-07-01: accepting on 2026-06-01 keeps the
 * right to see, accepting on 2026-07-15 counts as arriving later.
 */
const aceitou = (dia: string) => ({ termo: { versao: '1', aceitoEm: new Date(dia) } })
const SAIU = { situacao: 'REVOGADO' }
const DADA = {
  liberado: true,
  paraUids: ['rita', 'alan'],
  responsaveis: ['rita'],
  em: new Date('2026-07-01'),
  validaAte: null,
}

// The expected text has those who see before the bar and those who arrived later after it. The
// expiry cases use AGORA itself, which fixes the limit: at that exact instant access has already
// ended.
test.each<[string, AcessoDoContador[], object, string | null]>([
  ['a responsável e o assistente ainda atendem', [rita, alan], {}, 'rita,alan|'],
  ['outro responsável chegou depois', [rita, alan, bruno], {}, 'rita,alan|bruno'],
  ['a responsável saiu', [{ ...rita, ...SAIU } as AcessoDoContador, alan, bruno], {}, null],
  ['o acesso dela venceu', [contador('rita', 'responsavel', { validoAte: new Date(AGORA) }), alan], {}, null],
  ['ela ficou só com outra empresa', [contador('rita', 'responsavel', { empresas: ['norte'] }), alan], {}, null],
  ['ela voltou como assistente', [contador('rita', 'assistente'), alan], {}, null],
  ['ela saiu, e voltou por outro convite', [contador('rita', 'responsavel', aceitou('2026-07-15')), alan], {}, null],
  [
    'o assistente é que voltou',
    [contador('rita', 'responsavel', aceitou('2026-06-01')), contador('alan', 'assistente', aceitou('2026-07-15'))],
    {},
    'rita|alan',
  ],
  ['só o assistente a tinha recebido', [alan, bruno], { paraUids: ['alan'], responsaveis: [] }, 'alan|bruno'],
  ['passou o dia', [rita, alan], { validaAte: new Date(AGORA) }, null],
  ['fechada', [rita, alan], { liberado: false }, null],
])('quem vê os salários quando %s', (_, vinculos, resto, esperado) => {
  // A null result passes through the && unchanged, so one comparison serves both the closed and
  // the open cases.
  const liberados = quemVeOsSalarios({ ...DADA, ...resto } as never, vinculos, 'sul', AGORA)
  const uids = (quem: AcessoDoContador[]) => quem.map(({ uid }) => uid).join()
  expect(liberados && `${uids(liberados.veem)}|${uids(liberados.chegaramDepois)}`).toBe(esperado)
})
