/*
 * Follows contacts from spreadsheet text to the address book: reading columns and lines,
 * normalizing, deciding who enters and searching. It works on plain strings and objects, without
 * screen or server. Several cases compare whole messages, so rewording one in the rules breaks
 * them too.
 */
import { expect, test } from 'vitest'
import type { ContatoDeAssinatura } from '../tipos'
import { celularParaLer } from './celularParaLer'
import { buscarContatos, normalizarContato, problemasDoContato } from './contato'
import { importarContatos } from './importarContatos'
import { lerPlanilhaDeContatos } from './planilhaDeContatos'

const CPF = '52998224725'
/**
 * The e-mail is made from the first word of the name unless dados brings another, and the name
 * doubles as id. Going through normalizarContato gives the contact the same form as a stored one.
 */
const contato = (nome: string, dados: Partial<ContatoDeAssinatura> = {}): ContatoDeAssinatura => ({
  id: nome,
  ...normalizarContato({ nome, email: `${nome.split(' ')[0]}@parceiros.example`, ...dados }),
})

test('a planilha do Excel: marca de início, ponto e vírgula, e os nomes que cada um dá às colunas', () => {
  const { colunas, linhas, problemas } = lerPlanilhaDeContatos(
    '\uFEFFNome;E-mail;WhatsApp\r\n\r\nAna Lima;ana@x.com;\r\n;b@x.com;\r\nCaio;;\r\n',
  )
  expect(colunas).toEqual(['nome', 'email', 'celular'])
  expect(linhas).toEqual([{ linha: 3, valores: { nome: 'Ana Lima', email: 'ana@x.com', celular: '' } }])
  expect(problemas.map(({ motivo }) => motivo)).toEqual([
    'Linha 4: sem nome.',
    'Linha 5 (Caio): sem e-mail nem celular.',
  ])
})

// In the last two cases both telefone and whatsapp feed celular: neither the blank cell nor the
// landline 2133334444 displaces the mobile number read before it.
test.each([
  ['com vírgulas, a célula entre aspas guarda a dela', 'nome,email\n"Lima, ""Ana""",a@x.com', 'nome', 'Lima, "Ana"'],
  ['colada de uma planilha', 'Nome\tE-mail\tCPF\nAna Lima\ta@x.com\t', 'nome', 'Ana Lima'],
  ['a célula vazia não apaga a outra', 'nome;telefone;whatsapp\nAna;21987654321;', 'celular', '21987654321'],
  ['nem o telefone fixo', 'nome;whatsapp;telefone\nAna;21987654321;2133334444', 'celular', '21987654321'],
])('%s', (_, texto, coluna, valor) => {
  expect(lerPlanilhaDeContatos(texto).linhas[0]?.valores[coluna]).toBe(valor)
})

test.each([
  ['', null, 'A planilha está vazia.'],
  ['nome;email\n', null, 'A planilha só tem o cabeçalho — nenhuma pessoa.'],
  ['\nemail\na@x.com', 2, 'Falta a coluna "nome" no cabeçalho.'],
  ['nome;email;endereco\nAna;a@x.com;"Rua A\n', 2, expect.stringMatching(/^Linha 2: .*quebra de linha/)],
])('planilha que não serve: %j', (texto, linha, motivo) => {
  expect(lerPlanilhaDeContatos(texto)).toMatchObject({ linhas: [], problemas: [{ linha, motivo }] })
})

test('entra quem é novo e tem contato; dos outros diz-se a linha e o porquê', () => {
  const agenda = [contato('Márcio Valadares', { email: 'marcio@x.com', cpf: CPF })]
  const { entram, naoEntram } = importarContatos(
    [
      'nome;email;celular;cpf;obs;Grupos',
      'Teresa Guimarães;TERESA@x.com;(21) 98765-4321;;síndica;Síndicos',
      'M. Valadares;outro@x.com;;529.982.247-25;',
      'Teresa G.;;21987654321;;',
      'Zé;torto;123;111;',
      'Outra Pessoa;marcio@x.com;;01234567890;',
    ].join('\n'),
    agenda,
  )
  expect(entram).toMatchObject([
    { linha: 2, email: 'teresa@x.com', celular: '21987654321', cpf: null, observacao: 'síndica', grupos: [] },
    // O e-mail é do prédio: com outro CPF, é outra pessoa.
    { linha: 6, cpf: '01234567890' },
  ])
  expect(naoEntram.map(({ motivo }) => motivo)).toEqual([
    'Linha 3 (M. Valadares): já está na agenda como "Márcio Valadares".',
    'Linha 4 (Teresa G.): repete a linha 2 (Teresa Guimarães).',
    'Linha 5 (Zé): nome com menos de 3 letras; e-mail inválido (torto); celular inválido (use DDD + número com 9 dígitos); CPF inválido.',
  ])
})

test('o número de outro país fica como se escreve, e não serve de celular: sem o "+", seria o de um desconhecido daqui', () => {
  const dela = normalizarContato({ nome: 'Lucía Quispe', celular: '+51 987 654 321' })
  expect([dela.celular, celularParaLer(dela.celular)]).toEqual(['+51 987 654 321', '+51 987 654 321'])
  expect(problemasDoContato(dela)).toEqual([expect.stringContaining('celular inválido')])
  // With +55 the number is Brazilian: the country code is dropped and 51 is read as the area code.
  expect(celularParaLer(normalizarContato({ celular: '+55 (51) 98765-4321' }).celular)).toBe('(51) 98765-4321')
})

test('o CPF que perdeu o zero na planilha é o da pessoa', () => {
  // The ten digits 1234567890 get their leading zero back, and the last assertion shows that the
  // restored number passes the CPF check.
  const { cpf, ...resto } = normalizarContato({ nome: ' Ana   Lima ', email: 'A@X.com', cpf: '1234567890' })
  expect([cpf, resto.nome, resto.email]).toEqual(['01234567890', 'Ana Lima', 'a@x.com'])
  expect(problemasDoContato({ ...resto, cpf })).toEqual([])
})

test.each([
  ['', ['Ana Souza', 'Mariana Reis', 'Otávio Prates']],
  ['ana', ['Ana Souza']],
  ['prates ota', ['Otávio Prates']],
  ['parceiros', ['Ana Souza', 'Mariana Reis', 'Otávio Prates']],
  ['4321', ['Otávio Prates']],
  ['43', []],
])('buscar "%s"', (busca, nomes) => {
  // Given out of name order, to show that the result is sorted. Mariana has an address without
  // 'ana' because e-mails are searched in any part; with the default one, the search 'ana' would
  // find her too.
  const contatos = [
    contato('Otávio Prates', { celular: '21987654321' }),
    contato('Mariana Reis', { email: 'reis@parceiros.example' }),
    contato('Ana Souza'),
  ]
  expect(buscarContatos(contatos, busca).map(({ nome }) => nome)).toEqual(nomes)
})
