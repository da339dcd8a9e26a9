/*
 * Checks the settings side of the fiscal code through plain function calls, with nothing rendered
 * and no request sent. It covers reading a typed percentage, the round trip between the stored
 * fiscal map and the form, the sentence drawn from a municipality's reply, and the gathering of
 * the cities in use. Inputs are kept as raw as a person would type them, with stray spaces, a
 * percent sign or lower case, because tolerating those is part of what is asserted.
 */
import { expect, test } from 'vitest'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { municipios } from '@/data/tabelas/oficiais'
import type { Posto } from '@/escalas/tipos'
import { cidadesDaCasa, municipioDaEmpresa, procuraDeCidades } from './cidades'
import { errosDoFormularioFiscal, fiscalParaGravar, formularioFiscal } from './empresa/formularioFiscal'
import { conclusaoDaConsulta } from './parametrosDoMunicipio'
import { percentualDigitado } from './percentualDigitado'

/**
 * One message serves both ends of the range: "0" fails because minExclusivo shuts out the lower
 * bound, and "5,0001" because it passes the maximum of 5.
 */
const FORA = 'Use um percentual maior que 0 e até 5% — confira a vírgula (0,9 e não 9).'

// toMatchObject compares just the keys a row lists, so a row with only erro says nothing about
// valor. "9," counts as half typed: no value and no error yet, although 9 would be above the
// limit.
test.each([
  [' 2,01 %', { valor: 2.01, erro: null }],
  ['5', { valor: 5, erro: null }],
  ['9,', { valor: null, incompleto: true, erro: null }],
  ['', { erro: 'Preencha o percentual.' }],
  ['9,12345', { erro: 'Use só números e vírgula (ex.: 0,9).' }],
  ['0', { erro: FORA }],
  ['5,0001', { erro: FORA }],
])('o percentual digitado "%s"', (texto, esperado) =>
  expect(percentualDigitado(texto, { max: 5, minExclusivo: true })).toMatchObject(esperado),
)

test('o que se esvazia no cartão sai dos dados fiscais, e o que ele não mostra fica', () => {
  // cnae stands for a key the form does not show; it has to survive every save.
  const fiscal = { provedor: 'nacional', cnae: '8011101', pTotTribEst: 1, issDoSimplesPorMes: { '2026-01': 2 } }
  const digitado = { provedor: '', serieDps: ' 1 ', pTotTribFed: '11,33%', pTotTribEst: '101', issDoSimplesPorMes: {} }
  const form = { ...formularioFiscal({ fiscal }), ...digitado }
  // A form nobody touched must give back the stored map unchanged, cnae included, or opening and
  // saving would alter data.
  expect(fiscalParaGravar(formularioFiscal({ fiscal }), fiscal)).toEqual(fiscal)
  // Blank provedor and the emptied month map lose their keys, " 1 " is trimmed and "11,33%"
  // becomes 11.33. The "101" typed over pTotTribEst does not bring back the old 1: the key goes
  // too.
  expect(fiscalParaGravar(form, fiscal)).toEqual({ cnae: '8011101', serieDps: '1', pTotTribFed: 11.33 })
  expect(errosDoFormularioFiscal(form).serieDps).toBe(false)
  expect(errosDoFormularioFiscal({ ...form, serieDps: '123456' }).serieDps).toContain('de 1 a 5 números')
})

// Each row overrides parts of a 200 reply that holds code 001, judged on 2026-06-01. An entry
// without a code that ended on 2025-12-31 no longer counts, so a code is demanded; one in force
// since 2026-01-01 silences the sentence. That silence needs /^$/, since toMatch('') would accept
// any text.
test.each([
  [{ http: 0 }, undefined, 'sem resposta'],
  [{ http: 404, codigos: [], mensagem: 'Nada' }, undefined, 'o município não tem este código cadastrado (Nada).'],
  [{ consultadoComo: '110201004' }, '004', 'código municipal do catálogo (004)'],
  [{}, '001', 'já leva o código municipal 001'],
  [{}, '002', 'que o município não informou'],
  [{ codigos: [{ cTribMun: '001' }, { ate: '2025-12-31' }] }, undefined, 'O município exige'],
  [{ codigos: [{ cTribMun: '001' }, { desde: '2026-01-01' }] }, undefined, /^$/],
])('a resposta %j do município, com %s no catálogo', (resposta, doCatalogo, frase) =>
  expect(
    conclusaoDaConsulta({ http: 200, codigos: [{ cTribMun: '001' }], ...resposta }, '2026-06-01', doCatalogo),
  ).toMatch(frase),
)

test('as cidades da casa acham-se pelo nome ou pelo código, uma vez cada, a da empresa primeiro', () => {
  const procurar = procuraDeCidades(municipios)
  // With ibge empty and the name in lower case, the company's city can be found only by its name.
  const empresa = { enderecoPartes: { municipio: 'campinas', uf: 'sp', ibge: '' } } as Empresa
  // Campinas repeats the company's city and must not show up twice; the Atlântida entry and the
  // null one must add nothing.
  const postos = [
    { municipio: 'São Paulo', uf: 'SP' },
    { municipio: 'Campinas' },
    { municipio: 'Atlântida', uf: 'SP' },
    { municipio: null },
  ] as Posto[]
  const clientes = [{ enderecoFiscal: { cidade: 'Niterói', municipioIbge: '3303302' } }, {}] as Cliente[]
  expect(municipioDaEmpresa(empresa, procurar)).toEqual({ ibge: '3509502', nome: 'Campinas', uf: 'SP' })
  const cidades = cidadesDaCasa({ empresas: [empresa], postos, clientes }, procurar)
  expect(cidades.map(({ nome }) => nome)).toEqual(['Campinas', 'São Paulo', 'Niterói'])
})
