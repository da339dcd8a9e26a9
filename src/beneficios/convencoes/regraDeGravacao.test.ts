/*
 * Tries writes to the DP document straight from a client signed in as RH, to see which changes to
 * politicasBeneficio the server takes. Each case starts from one active policy and either resolves
 * or is rejected with the text that a policy only changes through a new version.
 */
import { bancoDeDados, documentoPorCaminho, gravarDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'

const servidor = await abrirServidorDosTestes()

const DP = 'orgs/alfa/config/dp'
const ATIVA = {
  id: 'cct',
  nome: 'Asseio',
  categoria: 'asseio',
  uf: 'RJ',
  municipios: [],
  situacao: 'ativa',
  vigenteDe: '2026-01-01',
  vt: { descontoPct: 6, clausula: 'cl. 2' },
}
const vt = { descontoPct: 3, clausula: 'cl. 2' }
/**
 * The accepted pair: the old policy keeps its own vt and only gains substituidaPor, while the new
 * one starts on that same day.
 */
const versaoEm = (dia: string) => [
  { ...ATIVA, substituidaPor: { id: 'nova', aPartirDe: dia } },
  { ...ATIVA, id: 'nova', vigenteDe: dia, vt },
]

test.each([
  ['abre uma versão', versaoEm('2026-04-01'), true],
  ['abre uma versão num mês fechado no financeiro', versaoEm('2026-03-31'), true],
  ['encerra a política sem pôr outra no lugar', versaoEm('2026-04-01').slice(0, 1), false],
  ['muda o número no lugar', [{ ...ATIVA, vt }], false],
  ['ativa com cláusula a conferir', [ATIVA, { ...ATIVA, id: 'b', vt: { ...vt, clausula: 'a conferir' } }], false],
])('o RH, sem a tela, %s', async (_, politicasBeneficio, grava) => {
  // Resets the document before signing in, so a case never inherits policies from the one before
  // it.
  await servidor.banco.gravar(DP, { fechadoAte: '2026-03', politicasBeneficio: [ATIVA] })
  await entrarNoTeste(servidor, 'RH')
  const gravacao = gravarDocumento(documentoPorCaminho(bancoDeDados, DP), { politicasBeneficio }, { merge: true })
  if (grava) await gravacao
  else await expect(gravacao).rejects.toThrow('só muda por uma versão nova')
})
