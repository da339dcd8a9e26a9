/*
 * Pins down how asset type names are normalised, which names count as consumables, and how
 * technical fields are merged, read for due dates and split for storage. The cases run against the
 * real built-in type definitions, so a change to those can break them too.
 */
import { expect, test } from 'vitest'
import type { Ativo } from '../tipos'
import { definicoesDosTipos } from './definicoesDosTipos'
import { acharTipoDoCatalogo, camposDaFichaTecnica, camposDoTipo, vencimentosDosCampos } from './fichaTecnica'
import { catalogoDeNomesDeTipo, ehMaterialDeConsumo, nomeOficialDoTipo, tiposDeBemPadrao } from './nomesDeTipo'

test('os nomes dos tipos: os da casa, os da empresa, e como se escrevem', () => {
  // Slicing off the built-in names leaves the company's own. The first spelling wins: 'drone'
  // repeats 'Drone', 'CÂMERA' repeats 'camera' despite the accent, and the empty name is dropped.
  expect(catalogoDeNomesDeTipo([' Drone ', 'drone', 'camera', 'CÂMERA', '']).slice(tiposDeBemPadrao.length)).toEqual([
    'Drone',
    'camera',
  ])
  expect(nomeOficialDoTipo('  câmera ', tiposDeBemPadrao)).toBe('Câmera')
  expect(nomeOficialDoTipo('Drone  de  ronda', tiposDeBemPadrao)).toBe('Drone de ronda')
})

test.each([
  ['Pilhas AAA', true],
  ['Luvas de látex', true],
  ['Colete descartável M', true],
  ['Colete balístico', false],
  ['Papel de parede', false],
  ['Cone', true],
  ['', false],
])('%s é de consumo: %s', (nome, ehConsumo) => {
  // 'Cone' passes as a consumable with the company's extra list given here.
  expect(ehMaterialDeConsumo(nome, ['Cone'])).toBe(ehConsumo)
})

test('a ficha técnica junta os campos da empresa aos do tipo, e as escoltas acham as datas da arma e do colete', () => {
  const arma = acharTipoDoCatalogo(' revolver', definicoesDosTipos)
  const extra = { chave: 'cofre', rotulo: 'Cofre', tipo: 'texto' } as const
  // The built-in validadeCR beats the company's 'Outra', and the 'cofre' listed for the type beats
  // the one under '*'.
  const campos = camposDoTipo(arma, {
    'arma de fogo': [{ ...extra, chave: 'validadeCR', rotulo: 'Outra' }, extra],
    '*': [{ ...extra, rotulo: 'Repetida' }],
  })
  expect(campos.filter(({ chave }) => ['cofre', 'validadeCR'].includes(chave)).map(c => c.rotulo)).toEqual([
    'Validade do registro',
    'Cofre',
  ])
  // The empty date yields no due date, and the calibre isn't one.
  const especificacoes = { validadeCR: '2026-05-01', validadeGuiaTrafego: '', calibre: '.38' }
  expect(vencimentosDosCampos({ especificacoes } as never as Ativo, campos)).toEqual([
    { rotulo: 'Registro da arma', data: '2026-05-01' },
  ])
  const colete = camposDoTipo(acharTipoDoCatalogo('Colete balístico', definicoesDosTipos), null)
  expect(colete.find(({ chave }) => chave === 'validadeCA')?.vence).toBe(true)
  const linha = camposDoTipo(acharTipoDoCatalogo('Chip', definicoesDosTipos), null)
  // fidelidadeAte leaves the specifications for a field of its own; the plan is trimmed and the
  // blank value disappears.
  expect(camposDaFichaTecnica(linha, { fidelidadeAte: '2026-09-01', plano: ' Voz ', vazio: ' ' })).toEqual({
    fidelidadeAte: '2026-09-01',
    especificacoes: { plano: 'Voz' },
  })
})
