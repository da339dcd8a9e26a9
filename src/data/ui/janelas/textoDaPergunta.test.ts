/*
 * Fixes how a loose text is split into title and message, and how a message becomes paragraphs and
 * lists.
 */
import { expect, test } from 'vitest'
import { blocosDoTexto, separarTituloDaPergunta } from './textoDaPergunta'

/**
 * With no sentence break to cut at, the text stays whole as the message, under a standard title.
 */
const LONGO = 'a'.repeat(200)

// The title keeps its question mark but loses a final period or colon. 'Sair?' is too short alone
// and takes the next sentence along; the dot in 1.250,00 does not end a sentence.
test.each([
  ['uma pergunta e uma frase', 'Excluir o posto? Ele sai das escalas.', 'Excluir o posto?', 'Ele sai das escalas.'],
  ['frase com ponto', 'O mês já fechou. Reabrir?', 'O mês já fechou', 'Reabrir?'],
  [
    'pergunta curta demais',
    'Sair? O que você digitou se perde! Confirme.',
    'Sair? O que você digitou se perde!',
    'Confirme.',
  ],
  [
    'número com ponto no meio',
    'Pagar R$ 1.250,00 agora? Não dá para desfazer.',
    'Pagar R$ 1.250,00 agora?',
    'Não dá para desfazer.',
  ],
  ['duas linhas', '  Apagar tudo:\n\n• escalas\n• ponto ', 'Apagar tudo', '• escalas\n• ponto'],
  ['uma linha só', 'Reabrir o mês.', 'Reabrir o mês', ''],
  ['sem frase de abertura', LONGO, 'Confirme para continuar', LONGO],
])('o título sai do texto: %s', (_, texto, titulo, mensagem) =>
  expect(separarTituloDaPergunta(texto)).toEqual({ titulo, mensagem }),
)

test('as linhas viram parágrafos e listas, na ordem do texto', () => {
  expect(blocosDoTexto('')).toEqual([])
  // A plain line break only joins words, while a marker, '•' or '-', opens a list that the next
  // unmarked line closes.
  expect(blocosDoTexto('Sai da escala\n de amanhã.\n\n• férias\n- 13º\nFica no cadastro.')).toEqual([
    { tipo: 'paragrafo', texto: 'Sai da escala de amanhã.' },
    { tipo: 'lista', itens: ['férias', '13º'] },
    { tipo: 'paragrafo', texto: 'Fica no cadastro.' },
  ])
})
