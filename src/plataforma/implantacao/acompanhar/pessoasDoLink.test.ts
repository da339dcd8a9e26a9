/*
 * Exercises the rules for the people of a link and the reading of pasted lists, without server or
 * database. The fixtures hold Ana as the responsible person and Bia as a contact, and each case
 * applies one change and compares the result or the refusal text.
 */
import { expect, test } from 'vitest'
import type { LinkDaImplantacao } from '../colecoes'
import { lerListaDeEmails } from './lerListaDeEmails'
import { aplicarMudancaNasPessoas, MAXIMO_DE_PESSOAS, pessoasDoLink } from './pessoasDoLink'

const pessoa = (nome: string, email = '', whatsapp = '') => ({ nome, email, whatsapp })
const ANA = pessoa('Ana', 'ana@cliente.com.br')
const BIA = pessoa('Bia', 'bia@cliente.com.br', '21999990000')
const link = (responsavel: typeof ANA | null, ...contatos: (typeof ANA)[]) =>
  ({ responsavel, contatos, acessoDoCodigo: { modo: 'lista', emails: contatos.map(({ email }) => email) } }) as Pick<
    LinkDaImplantacao,
    'responsavel' | 'contatos' | 'acessoDoCodigo'
  >

test('cada pessoa aparece uma vez, completada pelo que se repete; a responsável pode só ter nome', () => {
  // Bia comes three times: a contact with only the e-mail, a full contact, and an untrimmed
  // capitalised address in the code list. All three reduce to the same key, so one entry must
  // remain, with the name and WhatsApp taken from the second.
  const repetida = {
    ...link(pessoa('Zeca '), pessoa('', 'BIA@cliente.com.br ')),
    contatos: [pessoa('', BIA.email), BIA],
  }
  expect(pessoasDoLink(repetida)).toEqual([
    { ...pessoa('Zeca'), chave: 'nome:zeca', responsavel: true },
    { ...BIA, chave: BIA.email, responsavel: false },
  ])
})

test('a primeira que entra num link vazio é a responsável, e o e-mail dela não vai para a lista do código', () => {
  // Ana is sent twice: the first becomes the responsible person, the second goes to repetidos, and
  // so adicionados is 2 and not 3.
  expect(aplicarMudancaNasPessoas(link(null), { op: 'adicionar', pessoas: [ANA, BIA, ANA] })).toEqual({
    ok: true,
    adicionados: 2,
    repetidos: [ANA],
    campos: { responsavel: ANA, contatos: [BIA], acessoDoCodigo: { modo: 'lista', emails: [BIA.email] } },
  })
})

/**
 * These 21 new people join the 2 already in the link, and 23 is over the limit of 21 (20 plus the
 * responsible person).
 */
const muitas = Array.from({ length: MAXIMO_DE_PESSOAS + 1 }, (_, i) => pessoa('', `p${i}@cliente.com.br`))

// Each row starts from Ana as responsible and Bia as contact. The foreign number matters because
// its digits alone, 51987654321, are eleven and would fit the pattern for a number with DDD.
test.each([
  ['ninguém', { op: 'adicionar', pessoas: [] }, 'Informe ao menos uma pessoa.'],
  ['quem já está', { op: 'adicionar', pessoas: [ANA] }, 'ana@cliente.com.br já está na lista deste link.'],
  ['todos já estão', { op: 'adicionar', pessoas: [ANA, BIA] }, 'Todos já estão na lista deste link.'],
  ['sem contato', { op: 'adicionar', pessoas: [pessoa('Caio')] }, 'Informe o e-mail (ou, sem e-mail, o WhatsApp).'],
  [
    'e-mail torto',
    { op: 'adicionar', pessoas: [pessoa('', 'caio@')] },
    'caio@: Confira o e-mail: falta um pedaço ou sobrou um sinal.',
  ],
  [
    'telefone sem DDD',
    { op: 'editar', chave: ANA.email, pessoa: pessoa('Ana', '', '99990000') },
    'WhatsApp com DDD: 10 ou 11 números, como (21) 99999-0000.',
  ],
  [
    'telefone de outro país, que sem o "+" seria o de um desconhecido daqui',
    { op: 'editar', chave: ANA.email, pessoa: pessoa('Ana', '', '+51 987 654 321') },
    'WhatsApp com DDD: 10 ou 11 números, como (21) 99999-0000.',
  ],
  [
    'o lugar de outra',
    { op: 'editar', chave: ANA.email, pessoa: BIA },
    'bia@cliente.com.br já está na lista deste link.',
  ],
  ['quem já saiu', { op: 'responsavel', chave: 'x' }, 'Esta pessoa já não está na lista.'],
  [
    'gente demais',
    { op: 'adicionar', pessoas: muitas },
    `No máximo ${MAXIMO_DE_PESSOAS} pessoas por link, além da responsável.`,
  ],
  ['o que não existe', { op: 'x' }, 'Mudança desconhecida.'],
] as const)('recusa %s', (_, mudanca, erro) =>
  expect(aplicarMudancaNasPessoas(link(ANA, BIA), mudanca as never)).toMatchObject({ ok: false, erro }),
)

test('trocar a responsável, tirá-la e abrir o código a qualquer um', () => {
  const depois = (mudanca: Parameters<typeof aplicarMudancaNasPessoas>[1]) => {
    // A refused change gives false here, so the toMatchObject below fails instead of passing
    // unnoticed.
    const feita = aplicarMudancaNasPessoas(link(ANA, BIA), mudanca)
    return feita.ok && feita.campos
  }
  // Promotion swaps the places: Ana is not lost, she becomes a contact.
  expect(depois({ op: 'responsavel', chave: BIA.email })).toMatchObject({ responsavel: BIA, contatos: [ANA] })
  // Removing the responsible person promotes nobody; Bia stays a contact.
  expect(depois({ op: 'remover', chave: ANA.email })).toMatchObject({ responsavel: null, contatos: [BIA] })
  expect(depois({ op: 'modo', modo: 'qualquer' })).toMatchObject({ acessoDoCodigo: { modo: 'qualquer' } })
  // Ana loses her e-mail and is keyed by the WhatsApp from then on, yet she remains the
  // responsible person.
  expect(depois({ op: 'editar', chave: ANA.email, pessoa: pessoa('Ana', '', '21988887777') })).toMatchObject({
    responsavel: pessoa('Ana', '', '21988887777'),
  })
})

test.each([
  ['Ana <ana@x.com>, Bia Lima <BIA@x.com>', ['Ana ana@x.com', 'Bia Lima bia@x.com'], []],
  ['"Silva, Ana" <ana@x.com>', ['Silva, Ana ana@x.com'], []],
  ['ana@x.com, Bia <bia@x.com>', [' ana@x.com', 'Bia bia@x.com'], []],
  ['ana@x.com bia@x.com', [' ana@x.com', ' bia@x.com'], []],
  ['Ana Souza - ana@x.com\nmailto:bia@x.com.; (ana@x.com)', ['Ana Souza ana@x.com', ' bia@x.com'], []],
  ['ana@x.com caio bia@x.com', [' ana@x.com', ' bia@x.com'], ['caio']],
])('a lista colada %j', (texto, pessoas, recusados) => {
  const lida = lerListaDeEmails(texto)
  expect(lida.pessoas.map(({ nome, email }) => `${nome} ${email}`)).toEqual(pessoas)
  expect(lida.recusados).toEqual(recusados)
})
