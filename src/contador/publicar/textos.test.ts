/*
 * Pins down the sentences that the publishing screens show, from the value being typed to the
 * preview of its effects. The cases call the text functions directly, with small objects made by
 * hand, and compare the wording. The last ones go through itemDoForm first and then linhaDoItem,
 * so they also hold the stored number and its written form together.
 */
import { expect, test } from 'vitest'
import type { LinhaDeCalculo } from '@/data/base/linhas'
import { chaveDoCatalogo } from '../valores/chaves'
import { CAMPO_APAGADO } from '../valores/tipos'
import { type FormDoValor, itemDoForm } from './secoes/formDoValor'
import { leiHoje } from './secoes/leiHoje'
import {
  linhaDoAlcance,
  linhasDosExemplos,
  resumoDaLinhaDeBase,
  textoDaMudancaDesdeAImportacao,
  valorEmTextoNaPrevia,
} from './textosDaPrevia'
import { linhaDoItem, nomesDe } from './textosDoItem'

test('a prévia conta por alcance e mostra até três mudanças de cada exemplo', () => {
  // i || null makes the first change start empty, and the fourth one exists to be cut, since an
  // example shows three.
  const mudancas = [true, CAMPO_APAGADO, {}, 4].map((depois, i) => ({ campo: `c${i}`, antes: i || null, depois }))
  const impacto = { mudam: 1, naoMudam: 0, pendencias: 2, amostra: true, exemplos: [{ docId: 'CT-1', mudancas }] }
  expect(linhaDoAlcance('contratos', impacto)).toBe('1 contrato ativo mudam · 2 pendências · contagem por amostra')
  expect(linhasDosExemplos(impacto)).toEqual(['CT-1: c0 (vazio) → Sim; c1 1 → (vazio); c2 2 → tabela'])
  // A count of -1 and the absent excecoes both read as 0, while valeALei and ilegiveis add up to 2
  // avisos.
  expect(resumoDaLinhaDeBase({ herdados: 1, escolhas: -1, valeALei: 1, ilegiveis: 1 })).toBe(
    '1 valor herdado, 0 informações a escolher, 0 exceções de contrato, 2 avisos',
  )
})

// Of 61 letters 57 remain, followed by the ellipsis. The 1n is there because JSON.stringify throws
// on a BigInt.
test.each([
  [4.65, 'percentual', '4,65%'],
  [-150, 'centavos', '-R$ 1,50'],
  ['real', 'regime_da_proposta', 'Lucro Real'],
  [false, 'campo', 'não'],
  ['x'.repeat(61), 'campo', `${'x'.repeat(57)}…`],
  [{ n: 1n }, 'campo', '(bloco ilegível)'],
])('o valor na prévia (%#)', (valor, traducao, texto) => expect(valorEmTextoNaPrevia(valor, traducao)).toBe(texto))

test('a mudança desde a importação diz o campo pelo nome, e o dia no fuso daqui', () => {
  const mudanca = {
    rotulo: 'Padrão',
    colecao: 'config',
    docId: 'dp',
    campo: 'retencoes.pccPct',
    traducao: 'percentual',
  }
  // At 01:00 UTC on the 11th it is still the 10th in Brasília, which is the day the sentence must
  // show.
  const texto = textoDaMudancaDesdeAImportacao({
    ...mudanca,
    naImportacao: null,
    agora: 3,
    quem: 'Ana',
    quando: '2026-08-11T01:00:00Z',
  })
  expect(texto).toBe(
    'Padrão — Alíquota de PIS/COFINS/CSLL: (vazio) → 3% (mudado por Ana em 10/08/2026, segundo o registro de alterações do sistema)',
  )
})

/**
 * Percentages are stored times 10,000, so 20_000 reads as 2%, just as the 46_500 further down is
 * 4,65%.
 */
const linha = (vigencia: object, dimensoes = {}) => ({ valor: 20_000, vigencia, dimensoes }) as LinhaDeCalculo

// The day asked about is 2026-08-10. A line ending on the 9th is out and one starting on the 11th
// is not yet in, but one ending on the 10th still counts, which gives the two lines of the last
// case. An empty vigencia has no limits.
test.each([
  [[], '—'],
  [[linha({ fim: '2026-08-09' })], 'Sem linha que valha hoje'],
  [[linha({}), linha({ inicio: '2026-08-11' })], '2%'],
  [[linha({}, { uf: 'RJ', municipio_ibge: 1 }), linha({ fim: '2026-08-10' })], 'Varia por uf e município (2 linhas)'],
])('a lei hoje (%#)', (linhas, texto) => {
  expect(leiHoje({ linhas, unidade: 'percentual', dia: '2026-08-10', daBase: true }).texto).toBe(texto)
})

/**
 * Starts from a form that passes, so each case changes only the field it is about. The company
 * name counts as already typed.
 */
const digitar = (campos: Partial<FormDoValor>) => {
  const form = {
    dimensoes: {},
    texto: '4,65',
    valeALei: false,
    inicio: '2026-08-10',
    fim: '',
    justificativa: ' ',
    fonte: '',
  }
  const escopo = { tipo: 'contrato', id: 'c1' } as const
  return itemDoForm({ ...form, escopo, ...campos }, chaveDoCatalogo('retencao.csrf.aliquota_total')!, 'sul', true)
}

test.each<[Partial<FormDoValor>, string]>([
  [{ texto: ' ', escopo: { tipo: 'servico', id: '' } }, 'Falta: o serviço; o valor.'],
  [{ texto: 'quatro' }, 'Percentual com até 4 casas'],
  [{ texto: '101' }, 'Acima do máximo'],
  [{ fim: '2026-08-09' }, 'O fim da vigência vem antes do começo.'],
])('o editor recusa %j', (campos, problema) => expect(digitar(campos).problema).toContain(problema))

test('o que se digitou chega ao administrador como foi dito', () => {
  const nomes = nomesDe({ contratos: [{ id: 'c1', nome: 'CT-7' }] })
  // The second form leaves the id of its cnpj scope empty on purpose: the item must take the
  // company's id, sul.
  const guardados = [digitar({}), digitar({ valeALei: true, fim: '2026-12-31', escopo: { tipo: 'cnpj', id: '' } })]
  expect(guardados).toMatchObject([
    { problema: null, item: { valor: 46_500, justificativa: null, fonte: null } },
    { problema: null, item: { valor: null, escopo: { id: 'sul' } } },
  ])
  expect(guardados.map(({ item }) => linhaDoItem(item, nomes))).toEqual([
    'Retenção de PIS/COFINS/CSLL: 4,65% · a partir de 10/08/2026 · só para o contrato CT-7',
    'Retenção de PIS/COFINS/CSLL: vale a lei · a partir de 10/08/2026 até 31/12/2026',
  ])
})
