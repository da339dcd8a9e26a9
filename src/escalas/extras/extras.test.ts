/*
 * Checks the price lookup, the duplicate check on the price form, and how sums and the printed
 * list treat cancelled, unpriced and sent extras. The first two work on one small table whose
 * lines each carry an awkward trait.
 */
import { expect, test } from 'vitest'
import type { Extra } from '../tipos'
import { AVISO_CLT_COMO_DIARIA, somarExtras } from './extra'
import { papelDosExtras } from './papelDosExtras'
import { chaveDoValorDoExtra, errosDoValorDoExtra, valorDoExtra } from './valorDoExtra'

/**
 * Line b is inactive and line c has a fraction of a centavo; neither may yield a price.
 */
const TABELA = [
  { id: 'geral__vigilante', funcao: 'Vigilante', postoId: null, valorCentavos: 200 },
  { id: 'a', funcao: 'vigilante', postoId: 'a', valorCentavos: 250 },
  { id: 'b', funcao: 'Vigilante', postoId: 'b', valorCentavos: 300, ativo: false },
  { id: 'c', funcao: 'Porteiro', postoId: 'a', valorCentavos: 1999.5 },
]

// In order: case, accent and outer spaces don't matter; an inactive post line falls back to the
// general 200; no post means general; 1999.5 is refused with no general Porteiro to fall back on;
// an empty function finds nothing.
test.each([
  [' VIGILÂNTE ', 'a', 250, 'posto'],
  ['Vigilante', 'b', 200, 'geral'],
  ['Vigilante', null, 200, 'geral'],
  ['Porteiro', 'a', null, 'sem-valor'],
  ['', 'a', null, 'sem-valor'],
])('a diária de "%s" no posto %s', (funcao, postoId, valorCentavos, origem) =>
  expect(valorDoExtra(TABELA, { funcao, postoId })).toMatchObject({ valorCentavos, origem }),
)

test('a mesma função, escrita de outro jeito, não ganha uma segunda linha', () => {
  // The level is general, so the filled postoId doesn't count and the clash is with the general
  // Vigilante line.
  const form = { nivel: 'geral', postoId: 'a', funcao: 'vigilânte', valorCentavos: 1, ativo: true } as const
  expect(errosDoValorDoExtra(form, TABELA)).toEqual({ funcao: expect.stringContaining('já tem valor') })
  expect(errosDoValorDoExtra({ ...form, id: 'a' }, TABELA)).toEqual({})
  // A linha que se editou guarda o id da função de antes, que volta a estar livre.
  const editada = [{ ...TABELA[0]!, funcao: 'Porteiro' }]
  // The edited line still has the id geral__vigilante but now prices Porteiro, so the duplicate
  // check must go by function and not by id.
  expect(errosDoValorDoExtra(form, editada)).toEqual({})
  expect(errosDoValorDoExtra({ ...form, funcao: 'porteiro' }, editada)).toHaveProperty('funcao')
  expect(chaveDoValorDoExtra(null, 'Porteiro  Noturno')).toBe('geral__porteiro-noturno')
  // A function with no letter or digit still gets a usable key.
  expect(chaveDoValorDoExtra('a', '/?')).toBe('p_a__sem-funcao')
})

test('o cancelado não soma, nem traz a nota do CLT ou o que conferir, e o envio da noite sai no dia do negócio', () => {
  const doClt = { avisoClt: true, vinculo: 'clt' }
  const extras = [
    { status: 'cancelado', valorCentavos: 900, ...doClt, funcionarioNome: '<b>Ana', naoApareceu: true },
    { status: 'a_pagar', valorCentavos: 0, foraDoPosto: true },
    { status: 'enviado', valorCentavos: 200, enviadoPor: { nome: 'Rui' }, enviadoEm: '2026-03-03T01:30:00.000Z' },
  ] as Extra[]
  // The cancelled 900 is left out altogether, the 0 counts as without value, and only the 200 is
  // added.
  expect(somarExtras(extras)).toEqual({ centavos: 200, comValor: 1, semValor: 1 })
  const papel = papelDosExtras({ extras, marca: { empresa: 'Casa' }, titulo: 'Extras', identificacao: '', filtros: '' })
  // 01:30 UTC on day 3 is still the evening of day 2 in the business's time zone.
  expect(papel).toContain('por Rui em 02/03/2026')
  expect(papel).toContain('&lt;b&gt;Ana')
  // The cancelled no-show adds no warning, so the one match comes from the extra outside the post.
  expect(papel.match(/[^>]*: confira se a pessoa veio\./g)).toEqual([
    'Já tinha saído do posto: confira se a pessoa veio.',
  ])
  expect(papel).not.toContain(AVISO_CLT_COMO_DIARIA)
})
