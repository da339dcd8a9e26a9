/*
 * Tests how a company's own wording and section layout are cleaned, stored and merged with the
 * declared defaults of each kind of paper. Most cases use one receipt type; the last walks through
 * every declaration, so new default texts are checked without adding a test.
 */
import { afterEach, expect, test } from 'vitest'
import { aplicarCorpos, montarCorpoDoPapel, normalizarCorpo } from './corpo'
import { DECLARACOES } from './declaracoes'
import {
  aplicarTextos,
  comTextosProvisorios,
  normalizarTextos,
  preencherVariaveis,
  textoDoPapel,
} from './textosDosPapeis'
import { tipoDePapel } from './tiposDePapel'

// The applied texts and layouts live in module state, so without this reset one test's values
// would leak into the next.
afterEach(() => {
  aplicarTextos([])
  aplicarCorpos([])
})

const TIPO = 'recibo-recebimento'
const assinar = ({ nome }: { nome: string }) => `[${nome}]`

test('fica só o texto declarado, limpo e diferente do padrão', () => {
  const textos = {
    titulo: ' Recibo\r\nde\n\npagamento\u0007 ',
    rodape: 'Um  \r\ndois\t\n\ntrês',
    secaoComposicao: 'Composição do valor',
    creditoNaConta: '   ',
    inventado: 'x',
  }
  // Three entries vanish: one equals its default, one is blank and one is not declared. The title
  // is single-line, so its breaks become one space, while the footer keeps its blank line and
  // loses only the spaces and tabs before breaks.
  expect(normalizarTextos(TIPO, textos)).toEqual({ titulo: 'Recibo de pagamento', rodape: 'Um\ndois\n\ntrês' })
  // Colado de uma planilha ou de um contrato: sem a tabulação, as palavras se juntavam.
  expect(normalizarTextos(TIPO, { rodape: '1.\tPago no dia' })).toEqual({ rodape: '1.\tPago no dia' })
})

test('vale o texto provisório, depois o da empresa, depois o padrão', () => {
  aplicarTextos([{ id: TIPO, textos: { titulo: 'Da empresa' } }])
  const titulo = () => textoDoPapel(TIPO, 'titulo')
  expect(comTextosProvisorios(TIPO, { titulo: 'Provisório' }, titulo)).toBe('Provisório')
  expect(() => comTextosProvisorios(TIPO, {}, () => textoDoPapel(TIPO, 'nada'))).toThrow(
    'O papel "recibo-recebimento" não declara o texto "nada" (src/lib/textosDosPapeis).',
  )
  // Quem volta ao padrão, antes de salvar, vê o padrão.
  expect(comTextosProvisorios(TIPO, {}, titulo)).toBe('Recibo')
  // The provisional texts last only for the callback; afterwards the company's text applies again.
  expect(titulo()).toBe('Da empresa')
  aplicarTextos([])
  expect(titulo()).toBe('Recibo')
})

test('a variável que o papel não oferece fica como foi escrita', () => {
  // The value put in for nome looks like a marker itself but is not expanded again, and a null
  // value leaves its marker in place.
  expect(preencherVariaveis('{{ nome }} e {{outra}} e {{vazia}}', { nome: '{{outra}}', vazia: null })).toBe(
    '{{outra}} e {{outra}} e {{vazia}}',
  )
  // Names inherited from Object.prototype must not count as variables.
  expect(preencherVariaveis('{{toString}}', {})).toBe('{{toString}}')
})

test('a seção que falta na ordem entra depois da que vem antes dela, e a fixa não se esconde', () => {
  const corpo = normalizarCorpo(TIPO, {
    ordem: ['credito', 'recebemosDe', 'destaques', 'credito', 'sumida'],
    ocultas: ['destaques', 'composicao', 'composicao'],
    blocos: [],
  })
  // The repeated and the unknown ids are dropped. The missing composicao enters after recebemosDe,
  // and retencoes after composicao. The fixed destaques cannot be hidden.
  expect(corpo).toEqual({
    ordem: ['credito', 'recebemosDe', 'composicao', 'retencoes', 'destaques'],
    ocultas: ['composicao'],
    blocos: [],
  })
  expect(normalizarCorpo(TIPO, { ocultas: ['destaques'] })).toBeNull()
})

test('o corpo sai na ordem da empresa, com os blocos livres no lugar e os dados escapados', () => {
  const secoes = { destaques: '<1>', recebemosDe: '<2>', composicao: '<3>' }
  expect(montarCorpoDoPapel(TIPO, secoes, {}, assinar)).toBe('<1><2><3>')
  aplicarCorpos([
    {
      id: TIPO,
      corpo: {
        ordem: ['recebemosDe', 'aviso', 'quem', 'destaques'],
        ocultas: ['composicao'],
        blocos: [
          { id: 'aviso', tipo: 'texto', texto: 'Olá, {{cliente}}\nobrigado' },
          { id: 'quem', tipo: 'assinatura', nome: 'Ana' },
          { id: 'destaques', tipo: 'quebra' },
          { id: 'foto', tipo: 'imagem', dataUrl: 'javascript:alert(1)' },
        ],
      },
    },
  ])
  const html = montarCorpoDoPapel(TIPO, secoes, { cliente: '<b>' }, assinar)
  // Section HTML goes in untouched while the variable's value is escaped. The block that reuses
  // the id destaques does not displace the section, which still yields <1>.
  expect(html).toMatch(/^<2><section[^>]*>Olá, &lt;b&gt;<br\/>obrigado<\/section><div[^>]*>\[Ana\]<\/div><1>$/)
})

test('quem monta um papel com seção que ele não declara fica sabendo', () => {
  expect(() => montarCorpoDoPapel('nfse-previa', {}, {}, assinar)).toThrow(
    'O papel "nfse-previa" não declara as seções do corpo (src/lib/textosDosPapeis).',
  )
  expect(() => montarCorpoDoPapel(TIPO, { extra: '' }, {}, assinar)).toThrow(
    'O papel "recibo-recebimento" montou a seção "extra", que não está declarada.',
  )
})

test('os textos padrão só citam variáveis descritas e já estão como a limpeza os deixaria', () => {
  for (const [tipo, { textos, variaveis }] of Object.entries(DECLARACOES)) {
    expect(tipoDePapel(tipo)).not.toBeNull()
    for (const { chave, padrao } of textos) {
      for (const [, nome] of padrao.matchAll(/\{\{(\w+)\}\}/g)) expect(variaveis).toHaveProperty(nome!)
      // An empty result means cleaning left the default identical, since a text equal to its
      // default is discarded.
      expect(normalizarTextos(tipo, { [chave]: padrao })).toEqual({})
    }
  }
})
