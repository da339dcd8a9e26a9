/*
 * Checks the linking rules on small hand-made rows: which rubrica is suggested for a verba, which
 * links are made without a person, which code a choice resolves to and how the report prints a
 * name. The rows come from one fixture, an imported and accepted overtime rubrica, so whatever a
 * case overrides in it is what drives the result.
 */
import { expect, test } from 'vitest'
import { rubricaDeTeste as rubrica } from '../paraTestes'
import { codigoEscolhido, MANTER, proximoCodigoLivre } from './escolhas'
import { papelDasLigacoes } from './papelDasLigacoes'
import { ligacoesAutomaticas, quadroDasLigacoes } from './quadroDasLigacoes'
import { sugerirLigacoes } from './sugerirLigacoes'

// The expected value is the suggested code or, failing that, the kind of reason. Against the name
// "Horas extras", "HE 50%" scores 90 and wins because "Dif. horas extras" falls to 0, while "Horas
// extras do evento" gets 80 - 25 = 55, under the 60 required, hence 'nome'.
test.each([
  ['1', [rubrica('1', 'HE 50%'), rubrica('2', 'Dif. horas extras'), rubrica('3', 'Hora extra mês anterior')]],
  ['parecidas', [rubrica('1', 'Hora extra 50%'), rubrica('2', 'Hora extra 100%')]],
  ['incidencia', [rubrica('1', 'Horas extras', { codIncFGTS: '00' })]],
  ['nome', [rubrica('1', 'Horas extras do evento')]],
  ['nome', [rubrica('1', 'Horas extras na rescisão')]],
  ['sem', [rubrica('1', 'Horas extras', { natRubr: '1004' }), rubrica('2', 'Horas extras', { verba: 'dsr' })]],
  [null, [rubrica('1', 'Extras', { verba: 'horaExtra' }), rubrica('2', 'Horas extras')]],
])('a hora extra: %s', (esperado, linhas) => {
  const { sugerida, tipoDoMotivo } = sugerirLigacoes(linhas).find(({ verba }) => verba === 'horaExtra')!
  expect(sugerida ?? tipoDoMotivo).toBe(esperado)
})

test('só se liga sozinha a que o governo aceitou e ninguém decidiu; manter tira a verba das que pedem decisão', () => {
  const linhas = [
    rubrica('1', 'Horas extras'),
    rubrica('2', 'Periculosidade', { natRubr: '1203' }, { noGoverno: 'enviada' }),
    rubrica('3', 'Adic. noturno', { natRubr: '1205' }),
  ]
  const manter = (codigo: string) => ({ codigo, por: 'Marta', em: '' })
  // Both verbas were told to keep the system code, yet they part ways: adicionalNoturno has a
  // suggestion and lands in batemDecididas, while horaExtraDomFer has none and lands in mantidas.
  const manuais = { adicionalNoturno: manter('TV004'), horaExtraDomFer: manter('TV006') }
  expect(ligacoesAutomaticas(linhas, { manuais })).toEqual([{ verba: 'horaExtra', codigo: '1', antes: 'TV005' }])
  expect(quadroDasLigacoes(linhas).conferir).toContainEqual(
    expect.objectContaining({ verba: 'horaExtraDomFer', tipoDoMotivo: 'disputada' }),
  )
  expect(quadroDasLigacoes(linhas, 'falso', manuais)).toMatchObject({
    batemSemAceite: [{ verba: 'periculosidade' }],
    batemDecididas: [{ verba: 'adicionalNoturno' }],
    mantidas: [{ verba: 'horaExtraDomFer' }],
  })
})

test.each([
  ['a que se ligou por engano volta ao código do sistema', 'horaExtra', 'TV005', 'TV005'],
  ['a que já sai com ele não tem para onde voltar', 'dsr', 'TV007', undefined],
  ['manter é pedir o código de agora', 'horaExtra', MANTER, '1'],
  ['a que deixou de ser candidata não se grava', 'horaExtra', '9', undefined],
])('%s', (_, verba, escolha, codigo) => {
  // Rubrica 1 already holds horaExtra, so that verba's current code is 1, while dsr has no row of
  // its own and stays on TV007.
  const sugestoes = sugerirLigacoes([rubrica('1', 'Horas extras', { verba: 'horaExtra' })])
  expect(codigoEscolhido(sugestoes.find(sugestao => sugestao.verba === verba)!, escolha)).toBe(codigo)
})

// The first case expects 12 + 1 at the four digits of 0007; the second needs a numeric comparison,
// since as text 999999999 would rank above 1000000000.
test.each([
  [['0007', '12'], '0013'],
  [['999999999', '1000000000'], '1000000001'],
  [['A1'], null],
])('o código livre depois de %j', (emUso, livre) => expect(proximoCodigoLivre([], emUso)).toBe(livre))

test('no relatório, o nome da rubrica é só texto', () =>
  expect(papelDasLigacoes(quadroDasLigacoes([rubrica('1', '<img src=x>', { verba: 'horaExtra' })]))).toContain(
    '&lt;img src=x&gt;',
  ))
