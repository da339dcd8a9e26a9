/*
 * Runs the move to the legal rate against the test environment's database and checks both the
 * message and what was stored.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { regraDoContrato } from '../retencoes/regra'
import type { Contrato } from '../tipos'
import { passarContratosParaALei } from './passarContratosParaALei'

const { banco } = (await entrarNoAmbienteDeTeste()).servidor

test('o contrato que falha não segura os outros, e o resto da regra fica', async () => {
  const caminhos = ['contratos/a', 'config/dp'].map(caminho => `orgs/${AMBIENTE_DE_TESTE}/${caminho}`)
  for (const caminho of caminhos) await banco.gravar(caminho, { retencoes: { pccRetido: true, pccPct: 3, issPct: 2 } })
  // 'sumiu' was never written, so its update fails while contract 'a' and the environment default
  // go through.
  const contratos = [{ id: 'sumiu', numero: 'CT-2' }, { id: 'a' }] as Contrato[]
  expect(await passarContratosParaALei(contratos, true, 'uid')).toEqual({
    ok: false,
    texto: expect.stringMatching(/^2 passaram a seguir a lei; 1 não gravou — CT-2: /),
  })
  // Shows that the typed 3 gave way to the legal 4.65 while issPct, in the same object, survived
  // the write.
  for (const caminho of caminhos)
    expect(regraDoContrato(await banco.ler<Contrato>(caminho))).toMatchObject({
      pccPela: 'lei',
      pccPct: 4.65,
      issPct: 2,
    })
})
