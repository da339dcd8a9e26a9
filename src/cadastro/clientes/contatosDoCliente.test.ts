/*
 * Checks who receives each message to a client, what survives when stored contacts are cleaned,
 * and what the editor shows and saves. The expectations rest on the real message catalogue and
 * sector list, with no mocks, so changing an id, a label or a default there changes the results
 * here. Destinations are compared by part, while cleaned and saved contacts are compared whole.
 */
import { describe, expect, test } from 'vitest'
import {
  type ClienteComContatos,
  contatosParaEditar,
  contatosParaGravar,
  destinoDoEnvio,
  MAXIMO_POR_ENVIO,
  normalizarContatosPorSetor,
} from './contatosDoCliente'

const FATURA = 'financeiro.fatura-cliente'
const VISITA = 'operacoes.relatorio-visita'
const CARTA = 'dp.carta-apresentacao'
/**
 * Gives a sector with contacts and neither incluir nor excluir, so it receives just the messages
 * that belong to it by default.
 */
const com = (...emails: string[]) => ({ contatos: emails.map(email => ({ email })) })
const enderecos = (n: number, prefixo: string) => Array.from({ length: n }, (_, i) => `${prefixo}${i}@x.com`)

const ONDE = 'Clientes → Ipê → Quem recebe o quê'

// Each row holds the title, the client, the message id, the expected addresses, the origin and the
// reason. The reason is compared in full, so the sentences shown to people are part of what is
// fixed here; it must be empty whenever someone receives.
test.each<[string, ClienteComContatos | null, string, string[], string, string]>([
  [
    'sem cliente',
    null,
    VISITA,
    [],
    'ninguem',
    'Este envio não está ligado a um cliente cadastrado — não há para quem mandar.',
  ],
  ['o setor marcado', { contatosPorSetor: { financeiro: com('A@x.com') } }, FATURA, ['a@x.com'], 'setores', ''],
  [
    'só o e-mail do cadastro, com dois endereços',
    { email: 'a@x.com; B@x.com' },
    VISITA,
    ['a@x.com', 'b@x.com'],
    'cadastro',
    '',
  ],
  [
    'operações preenchido não tira a fatura do cadastro',
    { email: 'a@x.com', contatosPorSetor: { operacoes: com('b@x.com') } },
    FATURA,
    ['a@x.com'],
    'cadastro',
    '',
  ],
  [
    'o que nunca vai para o cadastro',
    { nome: 'Ipê', email: 'a@x.com' },
    CARTA,
    [],
    'ninguem',
    `O cliente Ipê não tem ninguém para receber "Carta de apresentação". Cadastre um e-mail em ${ONDE} (DP / RH). Este envio não vai para o e-mail do cadastro.`,
  ],
  [
    'um setor preenchido responde pelos outros',
    { nome: 'Ipê', email: 'a@x.com', contatosPorSetor: { dp: com('b@x.com') } },
    VISITA,
    [],
    'ninguem',
    `O cliente Ipê não tem ninguém para receber "Relatório da visita". Cadastre um e-mail em ${ONDE} (Operações). Com a seção preenchida, só recebe quem está marcado nela.`,
  ],
  [
    'desmarcado no setor que cuida disso',
    { nome: 'Ipê', email: 'a@x.com', contatosPorSetor: { financeiro: { ...com('b@x.com'), excluir: [FATURA] } } },
    FATURA,
    [],
    'ninguem',
    `O cliente Ipê desmarcou "Fatura" no setor Financeiro e ninguém mais está marcado para receber. Marque alguém em ${ONDE}.`,
  ],
  [
    'o e-mail do cadastro torto',
    { nome: 'Ipê', email: 'a@@x.com' },
    FATURA,
    [],
    'ninguem',
    `O cliente Ipê tem o e-mail do cadastro escrito errado ("a@@x.com"). Corrija em ${ONDE}.`,
  ],
  [
    'um envio que o catálogo não conhece',
    {},
    'outro',
    [],
    'ninguem',
    'O cliente não tem ninguém para receber este envio. Cadastre um e-mail em Clientes → Quem recebe o quê.',
  ],
])('destino: %s', (_, cliente, envio, emails, origem, motivo) =>
  expect(destinoDoEnvio(cliente, envio)).toMatchObject({ emails, para: emails.join(', '), origem, motivo }),
)

describe('os endereços do contrato', () => {
  test('vão na frente, cada um uma vez, e o limite conta quem fica de fora', () => {
    const doContrato = enderecos(MAXIMO_POR_ENVIO - 1, 'c')
    const contatosPorSetor = {
      operacoes: { ...com('c0@x.com', 'a@x.com', 'b@x.com') },
      dp: { ...com('b@x.com'), incluir: [VISITA] },
    }
    expect(destinoDoEnvio({ contatosPorSetor }, VISITA, { prioritarios: [doContrato.join(';')] })).toMatchObject({
      porSetor: [
        { setor: 'contrato', emails: doContrato },
        { setor: 'operacoes', emails: ['a@x.com'] },
      ],
      origem: 'setores',
      cortados: 1,
    })
  })

  // The client has a registered e-mail, yet it is not added: one contract address is enough to
  // keep the fallback from being used.
  test('bastam quando o setor não tem ninguém', () => {
    const destino = destinoDoEnvio({ email: 'a@x.com' }, FATURA, { prioritarios: ['c@x.com'] })
    expect(destino).toMatchObject({ emails: ['c@x.com'], origem: 'contrato' })
  })
})

// The second contact repeats the first once cleaned, the third is no address and the null is no
// object, so one contact remains. FATURA is dropped because operacoes is not a money sector, dp
// because it holds nothing beyond the default, and the unknown sector because only listed ones are
// read.
test('só fica guardado o que se entende', () => {
  const guardados = {
    operacoes: {
      contatos: [
        { email: ' A@x.com ', nome: '  Ana  Lima ', cargo: '' },
        { email: 'a@x.com' },
        { email: 'torto' },
        null,
      ],
      incluir: [CARTA, FATURA, 'inventado'],
      excluir: 'x',
    },
    dp: { contatos: [] },
    inventado: com('b@x.com'),
  }
  expect(normalizarContatosPorSetor(guardados)).toEqual({
    operacoes: { contatos: [{ email: 'a@x.com', nome: 'Ana Lima' }], incluir: [CARTA] },
  })
  expect(normalizarContatosPorSetor(['x'])).toEqual({})
})

describe('no editor', () => {
  test('abrir e gravar devolve o que estava guardado; marcar de volta o que é do setor não guarda nada', () => {
    const contatosPorSetor = {
      operacoes: { ...com('a@x.com'), incluir: [CARTA], excluir: [VISITA] },
      financeiro: com('b@x.com'),
    }
    // Both operacoes and financeiro have someone, so the registered e-mail is not added to either
    // and the round trip can give back exactly what was stored.
    const editor = contatosParaEditar({ email: 'b@x.com', contatosPorSetor })
    expect(contatosParaGravar(editor)).toEqual(contatosPorSetor)
    // Ticking VISITA again and unticking CARTA brings the sector back to its default, so neither
    // incluir nor excluir is written.
    editor.operacoes.avisos = [...editor.operacoes.avisos, VISITA].filter(id => id !== CARTA)
    expect(contatosParaGravar(editor).operacoes).toEqual(com('a@x.com'))
  })

  test('quem só tinha o e-mail do cadastro aparece em Operações e no Financeiro', () => {
    const { operacoes, dp, financeiro } = contatosParaEditar({ email: 'a@x.com' })
    expect([operacoes.contatos, dp.contatos, financeiro.contatos]).toEqual([
      [{ email: 'a@x.com' }],
      [],
      [{ email: 'a@x.com' }],
    ])
  })
})
