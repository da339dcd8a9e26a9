/*
 * Checks what the item form accepts and what it saves. Every case goes through the local helper
 * validar, which fills a form, changes a few fields and validates it against a list holding a
 * single existing item. The table covers one field at a time, and the two tests after it cover
 * editing, sizes, the return period and the protective equipment data.
 */
import { expect, test } from 'vitest'
import type { ItemDoAlmoxarifado } from '../tiposDoMaterial'
import { type FormularioDoItem, formularioDoItem, validarItem } from './formularioDoItem'

/**
 * Serves both as the other item whose codes may clash and as the item being edited. Its minimum of
 * 2.5 also tests the trip from number to text and back.
 */
const BOTA: ItemDoAlmoxarifado = {
  id: 'bota',
  nome: 'Bota de PVC',
  codigo: 'EPI-2',
  codigoBarras: '789',
  categoria: 'epi',
  natureza: 'emprestimo',
  grade: ['38', '40'],
  devolucaoDias: 30,
  minimo: 2.5,
}
/**
 * The name "Luva" keeps a new form valid, so only the field under test can fail. It also replaces
 * the name of an edited item unless the case passes one. When editing, size 38 is declared to have
 * stock.
 */
const validar = (campos: Partial<FormularioDoItem>, item: ItemDoAlmoxarifado | null = null) =>
  validarItem(
    { ...formularioDoItem(item), nome: 'Luva', ...campos },
    { outros: [BOTA], idAtual: item?.id, tamanhosComSaldo: item ? ['38'] : [] },
  )

// The last column is the expected message; undefined means that the value must be accepted.
test.each<[string, Partial<FormularioDoItem>, keyof FormularioDoItem, string | undefined]>([
  ['sem nome', { nome: '  ' }, 'nome', 'Dê um nome ao item.'],
  ['o código de outro, em minúsculas', { codigo: ' epi-2' }, 'codigo', 'Este código já é do item "Bota de PVC".'],
  ['as barras de outro', { codigoBarras: '789' }, 'codigoBarras', 'Este código de barras já é do item "Bota de PVC".'],
  ['mínimo acima do máximo', { minimo: '10', maximo: '5' }, 'maximo', 'O máximo não pode ser menor que o mínimo.'],
  ['máximo zero é como não ter', { minimo: '10', maximo: '0' }, 'maximo', undefined],
  ['o prazo de volta que já não se mostra', { natureza: 'consumo', devolucaoDias: '7x' }, 'devolucaoDias', undefined],
  ['um ponto que tanto é milhar como vírgula', { minimo: '1.500' }, 'minimo', 'Número igual ou maior que zero.'],
  ['meio pacote', { multiploCompra: '1,5' }, 'multiploCompra', 'Número inteiro, igual ou maior que zero.'],
  ['um CA com ponto', { ca: '12.345' }, 'ca', 'O CA é só o número (até 7 dígitos), como na consulta oficial.'],
  ['um CA de oito dígitos', { ca: '12345678' }, 'ca', 'O CA é só o número (até 7 dígitos), como na consulta oficial.'],
  ['30 de fevereiro', { caValidade: '2026-02-30' }, 'caValidade', 'Data que não existe.'],
])('%s', (_, campos, campo, frase) => {
  const { erros, dados } = validar(campos)
  // A field without a problem may hold false or another empty value, so it is reduced to undefined
  // before comparing.
  expect(erros[campo] || undefined).toBe(frase)
  // Data comes back exactly when no error is expected, which also proves that no other field
  // failed.
  expect(dados === null).toBe(!!frase)
})

test('o item editado fica com o seu código; um tamanho com saldo não sai da grade', () => {
  // BOTA is in the list of others too, so this passes only because the item's own id is excluded
  // from the search for clashes.
  expect(validar({ nome: BOTA.nome }, BOTA).dados).toMatchObject({ codigo: 'EPI-2', devolucaoDias: 30, minimo: 2.5 })
  expect(validar({ grade: ['unico'] }).dados?.grade).toEqual([])
  // Size 40 alone leaves out 38, which has stock.
  expect(validar({ grade: ['40'] }, BOTA).erros.grade).toBe(
    'Tem saldo em 38: esse tamanho não pode sair da grade. Zere o saldo (saída, transferência ou ajuste) antes.',
  )
})

test('só o emprestado tem prazo de volta, e um campo do EPI basta para haver ficha dele', () => {
  // BOTA has a 30-day return period, which must be dropped once the nature is no longer a loan.
  expect(validar({ natureza: 'consumo' }, BOTA).dados).toMatchObject({ devolucaoDias: null, epi: null })
  expect(validar({ vidaUtilDias: '180' }).dados?.epi).toEqual({
    ca: null,
    caValidade: null,
    caConsultadoEm: null,
    vidaUtilDias: 180,
  })
})
