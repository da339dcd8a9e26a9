/*
 * Checks `conferirBlocoEsocial`: which drafts it refuses, how an accepted draft joins the stored
 * block, and what happens when nothing was changed.
 */
import { expect, test } from 'vitest'
import { conferirBlocoEsocial, type RascunhoDoEsocial } from './blocoEsocial'

/**
 * Defaults to a changed draft over an empty stored block. The admission is fixed on 2024-03-01,
 * and the transfer cases depend on it.
 */
const conferir = (rascunho: RascunhoDoEsocial, salvo = {}, mudou = true) =>
  conferirBlocoEsocial({ pode: true, mudou, salvo, rascunho, admissao: '2024-03-01' })

/**
 * Valid as it stands: the transfer falls one day after the admission. The refusal cases spoil one
 * field of it at a time.
 */
const TRANSFERENCIA = { cnpjAnterior: '11.222.333/0001-81', dtTransf: '2024-03-02' }

// Each row has a name, a draft and a piece of the expected message. The hour cases sit just
// outside the limits, with 0 and 71 around 1 to 70.
test.each<[string, RascunhoDoEsocial, string]>([
  ['0 hora por semana', { jornada: { qtdHrsSem: 0 } }, 'entre 1 e 70'],
  ['meia hora por semana', { jornada: { qtdHrsSem: '0,5' } }, 'entre 1 e 70'],
  ['71 horas por semana', { jornada: { qtdHrsSem: 71 } }, 'entre 1 e 70'],
  ['horas que não são número', { jornada: { qtdHrsSem: '4x' } }, 'entre 1 e 70'],
  ['município de nascimento curto', { codMunicNascto: '330455' }, 'município de nascimento'],
  ['município do endereço com letra', { codMunicEndereco: '330455A' }, 'use "Pelo CEP"'],
  ['sindicato com 13 números', { cnpjSindCategProf: '1122233300018' }, '14 números'],
  ['data-base zero', { dtBase: 0 }, 'um mês'],
  ['data-base 13', { dtBase: 13 }, 'um mês'],
  ['data-base quebrada', { dtBase: 6.5 }, 'um mês'],
  ['aprendiz sem contratação', { aprendiz: {} }, 'direta ou indireta'],
  ['CNPJ anterior com dígito errado', { transferencia: { ...TRANSFERENCIA, cnpjAnterior: '11222333000180' } }, 'CNPJ'],
  ['transferência sem dia', { transferencia: { cnpjAnterior: '11222333000181' } }, 'diga o dia'],
  ['transferência no dia da admissão', { transferencia: { ...TRANSFERENCIA, dtTransf: '2024-03-01' } }, 'depois da'],
])('recusa %s', (_, rascunho, motivo) =>
  expect(conferir(rascunho)).toMatchObject({ tipo: 'erro', motivo: expect.stringContaining(motivo) }),
)

test('o que foi mudado fica por cima do guardado, e as horas viram número', () => {
  const salvo = { grauInstr: '07', admissaoNoGoverno: { recibo: '1.2' } }
  // The stored keys the draft does not mention must survive, and the text '44' must come out as
  // the number 44.
  expect(conferir({ jornada: { qtdHrsSem: '44' }, transferencia: TRANSFERENCIA }, salvo)).toEqual({
    tipo: 'ok',
    esocial: { ...salvo, jornada: { qtdHrsSem: 44 }, transferencia: TRANSFERENCIA },
  })
})

test('um bloco antigo com defeito não impede de salvar o resto da ficha', () => {
  // The same `dtBase` 13 is refused in the table above, where it arrives as a change; here `mudou`
  // is false and the stored value is left alone.
  expect(conferir({}, { dtBase: 13 }, false)).toEqual({ tipo: 'nada' })
})
