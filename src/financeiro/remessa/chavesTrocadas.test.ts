/*
 * Checks when a supplier's payment key counts as changed since a bill was approved or last paid,
 * and which earlier key is reported. Each row gives the trail of changes, the key now on record
 * and whether there was an approval.
 */
import { expect, test } from 'vitest'
import { chaveTrocada, type RegistroDaTroca } from './chavesTrocadas'

/**
 * The day goes straight after a 0 in the date, so it must be a single digit. The reference moment
 * is day 5: a change on day 4 comes before it, one on day 6 or 7 after.
 */
const troca = (dia: number, antes: string, depois: string, campo = 'Chave pix'): RegistroDaTroca => ({
  id: `t${dia}`,
  quando: `2026-03-0${dia}T12:00:00.000Z`,
  quemNome: 'Rui',
  acao: 'alteracao',
  mudancas: [{ campo, antes, depois }],
})
const [SOL, LUA] = ['pix@sol.example', 'pix@lua.example']

test.each<[string, boolean, RegistroDaTroca[], string, string | null]>([
  ['trocada depois de aprovar', true, [troca(6, SOL, LUA)], LUA, SOL],
  ['trocada antes', true, [troca(4, SOL, LUA)], LUA, null],
  ['trocada e destrocada', true, [troca(6, SOL, LUA), troca(7, LUA, SOL)], SOL, null],
  ['apagada e posta outra', false, [troca(6, SOL, '—'), troca(7, '—', LUA)], LUA, SOL],
  ['posta onde não havia e logo trocada', false, [troca(6, '—', SOL), troca(7, SOL, LUA)], LUA, SOL],
  ['só escrita de outro modo', true, [troca(6, SOL, SOL.toUpperCase())], SOL.toUpperCase(), null],
  ['mudou outra coisa', true, [troca(6, SOL, LUA, 'Telefone')], SOL, null],
  ['posta onde não havia, já aprovada', true, [troca(6, '—', LUA)], LUA, ''],
  [
    'do cadastro que se apagou, e ficou outro do mesmo nome',
    true,
    [{ ...troca(6, '', ''), acao: 'exclusao', mudancas: [] }],
    LUA,
    'a de um cadastro que se apagou',
  ],
  ['posta onde não havia, sem aprovação', false, [troca(6, '—', LUA)], LUA, null],
])('a chave %s', (_, aprovada, registros, chavePix, era) => {
  // No change reads as null, while '' means the key was blank before, so the two must stay
  // distinct.
  const trocada = chaveTrocada({ nome: 'Sol', chavePix }, { instante: '2026-03-05T12:00:00.000Z', aprovada }, registros)
  expect(trocada?.era ?? null).toBe(era)
})
