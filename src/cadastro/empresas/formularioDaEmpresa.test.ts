/*
 * Checks the company form from opening to saving: validation, the round trip to the record, the
 * eSocial section and the readiness summary. Most cases open one stored company, change a few
 * typed fields and look at the errors or at the record that would be saved. What happens to blank
 * fields gets special care, since some remove the stored value while others leave it alone.
 */
import { expect, test } from 'vitest'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import type { Empresa } from '../tipos'
import { abrirEsocialDaEmpresa, errosDoEsocialDaEmpresa, esocialParaGravar } from './esocialDaEmpresa'
import {
  abrirEmpresaParaEditar,
  empresaParaGravar,
  errosDaEmpresa,
  type FormularioDaEmpresa,
} from './formularioDaEmpresa'
import { faltasDaEmpresa, prontidaoDaEmpresa } from './prontidao'

const CNPJ = '11.222.333/0001-81'
/**
 * Has an address on one line and no separate parts, so its form opens with a blank end; the
 * address test depends on that.
 */
const guardada: Empresa = {
  id: 'e1',
  nome: 'Atalaia',
  cnpj: CNPJ,
  endereco: 'Rua Velha, 1',
  regimeTributario: 'presumido',
  fap: 1.2,
  encargos: { regime: 'Lucro Presumido', fgtsPct: 8 },
  retencoes: { inssPct: 11, issPct: 5, issRetido: true, csllPct: 1 },
}
/**
 * Changes are laid over the opened form, so they are written as typed text, such as "2,5", and not
 * as record values.
 */
const form = (mudancas: Partial<FormularioDaEmpresa> = {}) => ({ ...abrirEmpresaParaEditar(guardada), ...mudancas })

// Each row gives a title, the changes, and then pairs of field and message fragment; a row without
// pairs expects no error at all.
test.each<[string, Partial<FormularioDaEmpresa>, ...[campo: string, mensagem: string][]]>([
  ['tudo certo', {}],
  ['CNPJ torto vem antes do nome', { cnpj: '11.222', nome: '' }, ['cnpj', 'CNPJ: O CNPJ tem 14'], ['nome', 'Informe']],
  ['sem nome', { nome: ' ', cnpj: '' }, ['nome', 'Informe a razão social.'], ['cnpj', 'Informe o CNPJ.']],
  ['Pix de outro CNPJ', { chavePix: '00000000000191' }, ['chavePix', 'é de OUTRO CNPJ']],
  ['CNPJ de outra empresa', { cnpj: '00.000.000/0001-91' }, ['cnpj', 'Já existe um cadastro com este CNPJ: Maré']],
  ['FAP fora da faixa', { fap: '2,5' }, ['fap', 'FAP do ano: vai de 0,5000']],
  ['FAP com casas demais', { fap: '1,00001' }, ['fap', 'FAP do ano: ']],
  ['alíquota do Simples torta, já escondida por outro regime', { simplesPct: '6,,5' }],
  ['percentual que não é número', { issPct: '5..' }, ['issPct', 'ISS: escreva um número']],
])('conferência: %s', (_, mudancas, ...esperados) => {
  // Its CNPJ is stored as bare digits while the duplicate row types it with a mask, so the match
  // must ignore formatting.
  const outra: Empresa = { id: 'e2', nome: 'Maré', cnpj: '00000000000191' }
  // The edited company is in the list too. Passing its id keeps it from being reported as a
  // duplicate of itself.
  const erros = Object.entries(errosDaEmpresa(form(mudancas), [guardada, outra], 'e1'))
  // Comparing arrays of entries also checks the order: a malformed CNPJ comes before the name,
  // while a missing one comes after it.
  expect(erros).toEqual(esperados.map(([campo, mensagem]) => [campo, expect.stringContaining(mensagem)]))
})

test('o que se abre e se salva sem mexer fica igual', () => {
  // The id is left out because only the saved fields are compared; toMatchObject also lets the
  // result have extra ones.
  const { id: _, ...registro } = guardada
  expect(empresaParaGravar(form(), guardada)).toMatchObject(registro)
})

test('os campos em branco: uns somem, outros deixam o que estava', () => {
  const registro = empresaParaGravar(form({ fap: '', regimeTributario: '', retIssPct: '', fgtsPct: '' }), guardada)
  expect([registro.fap, registro.regimeTributario, registro.encargos]).toEqual([undefined, undefined, null])
  // Clearing the ISS rate removes issRetido along with it, while the INSS and CSLL rates stay.
  expect(registro.retencoes).toEqual({ inssPct: 11, csllPct: 1 })
  // The opposite case: clearing INSS drops that rate alone, and "3,5" is saved as the number 3.5
  // with issRetido still true.
  const comIss = empresaParaGravar(form({ retInssPct: '', retIssPct: '3,5' }), guardada)
  expect(comIss.retencoes).toEqual({ csllPct: 1, issPct: 3.5, issRetido: true })
})

test('o endereço de uma linha só é trocado por um com rua e cidade', () => {
  const { end } = form()
  // A CEP and a number without street and city are not enough to replace the old line, so it stays
  // and no parts are saved.
  const soCep = empresaParaGravar(form({ end: { ...end, cep: '20920-040', numero: '9' } }), guardada)
  expect([soCep.endereco, soCep.enderecoPartes]).toEqual(['Rua Velha, 1', undefined])
  const inteiro = { ...end, cep: '20920-040', logradouro: 'Rua Nova', municipio: 'Niterói', uf: 'RJ' }
  const completo = empresaParaGravar(form({ end: inteiro }), guardada)
  // The line carries the CEP with its mask, while the parts keep digits only.
  expect(completo).toMatchObject({
    endereco: 'Rua Nova — Niterói/RJ, 20920-040',
    enderecoPartes: { cep: '20920040', municipio: 'Niterói' },
  })
  // Here the stored company already has parts, so a blank form means the address was erased: the
  // line becomes empty instead of being kept.
  const apagado = empresaParaGravar(form({ end }), { ...guardada, ...completo })
  expect([apagado.endereco, apagado.enderecoPartes]).toEqual(['', undefined])
})

test.each([
  ['iniValid', { iniValid: '2024-13' }, 'O início da validade é um mês (AAAA-MM).'],
  [
    'jaNoGoverno',
    {
      jaNoGoverno: {
        desde: '',
        sistemaAnterior: 'Outro',
        quemEnvia: '',
        primeiraCompetencia: '',
        ideTabRubrAnterior: '',
      },
    },
    'Diga desde que mês a empresa está no eSocial pelo outro sistema (AAAA-MM).',
  ],
  [
    'a virada',
    {
      jaNoGoverno: {
        desde: '2020-01',
        sistemaAnterior: '',
        quemEnvia: 'este',
        primeiraCompetencia: '2027-1',
        ideTabRubrAnterior: '',
      },
    },
    'O primeiro mês enviado por este sistema é um mês (AAAA-MM).',
  ],
  ['cnpjSindicatoPadrao', { cnpjSindicatoPadrao: '123' }, 'O CNPJ do sindicato tem 14 números.'],
  ['fapForaDaBase', { fapForaDaBase: '0,4999' }, 'O FAP vai de 0,5000 a 2,0000, com até 4 casas (ex.: 1,0000).'],
])('o eSocial recusa %s fora da forma', (_, mudancas, mensagem) => {
  // Every row starts from an empty section, so the first error found can only come from its own
  // changes. That is why the "a virada" row fills in a valid desde: a blank one would raise its
  // own message.
  expect(primeiroErro(errosDoEsocialDaEmpresa({ ...abrirEsocialDaEmpresa({}), ...mudancas }))).toBe(mensagem)
})

test('o eSocial mantém o que a seção não mostra e tira o que ficou em branco', () => {
  // deOutraTela stands for a stored field this section does not show and must not lose.
  const esocial = { iniValid: '2020-01', classTrib: '99', fapForaDaBase: 1.5, deOutraTela: 'x' }
  const aberto = abrirEsocialDaEmpresa({ esocial })
  expect(aberto.fapForaDaBase).toBe('1,5')
  const mudado = { ...aberto, classTrib: '', fapForaDaBase: '', dataBasePadrao: '3' }
  // Outra pessoa mudou o início com a janela aberta.
  const novo = esocialParaGravar(mudado, aberto, { ...esocial, iniValid: '2021-05' })
  // The form still holds "2020-01", but the person did not touch it, so the newer "2021-05" in the
  // record wins. The cleared FAP is saved as null, and the typed "3" as a number.
  expect(novo).toMatchObject({ iniValid: '2021-05', deOutraTela: 'x', fapForaDaBase: null, dataBasePadrao: 3 })
  expect(novo.classTrib).toBeUndefined()
})

test('a prontidão diz para que a empresa ainda não serve', () => {
  const soComNome: Empresa = { id: 'e3', nome: 'NOVA', cnpj: '' }
  expect(prontidaoDaEmpresa(faltasDaEmpresa(soComNome))).toEqual({ tom: 'grave', texto: 'Cadastro incompleto' })
  // Fills in everything the summary asks for, so that each check below can take away one thing and
  // see its effect alone.
  const completa: Empresa = {
    ...guardada,
    chavePix: CNPJ,
    pixCidade: 'Niterói',
    cnaePreponderante: '8011-1/01',
    esocial: { iniValid: '2020-01', classTrib: '99', natJurid: '2062', indDesFolha: '0', indOptRegEletron: '1' },
    fiscal: { provedor: 'nacional', municipioIbge: '3303302' },
  }
  const prontidao = (mudancas: Partial<Empresa>) => prontidaoDaEmpresa(faltasDaEmpresa({ ...completa, ...mudancas }))
  expect(prontidao({})).toEqual({ tom: 'ok', texto: 'Completa' })
  // A missing FAP counts as a point to complete, without naming a use the company is not ready
  // for.
  expect(prontidao({ fap: undefined })).toEqual({ tom: 'atencao', texto: '1 ponto a completar' })
  // Two uses are blocked at once, and the text lists the invoice before Pix although the changes
  // come in the other order.
  expect(prontidao({ chavePix: '', fiscal: {} }).texto).toBe('Falta para Nota fiscal, Cobrança por Pix')
  // A filial usa o S-1000 da matriz.
  expect(prontidao({ esocial: { iniValid: '2020-01', filialDe: 'e1' } }).texto).toBe('Completa')
})
