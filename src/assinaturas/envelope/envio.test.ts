/*
 * Checks a document on its way to being sent: the file chosen, the PDF read, the channels open to
 * each person, the request built from the draft, the draft copied through the browser and the
 * wording of server failures. The functions are called directly with small literal objects, so no
 * server or screen takes part. Many inputs are untidy, with spaces and repeated or unknown values,
 * and the expectations show what is cleaned, dropped or refused.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { expect, test } from 'vitest'
import type { Funcionario } from '@/cadastro/tipos'
import type { CapacidadesDeEnvio, PessoaDoEnvio } from '../tipos'
import { lerRascunhoCopiado } from './copia'
import { mensagemDoServidorDeAssinaturas } from './mensagemDoServidor'
import { estaCortado, problemaDoPdf, temAssinaturaDigital } from './pdf'
import {
  canalDoCodigoDisponivel,
  canalDoLinkDisponivel,
  opcoesDeFichas,
  pedidoDoEnvelope,
  problemaDoArquivo,
  type RascunhoDoEnvelope,
  signatarioDaEmpresa,
  signatarioEu,
} from './pedido'

// The limit is 10 × 1,048,576 bytes, and 13,000,000 divided by 1,048,576 is about 12.4. The third
// row shows that the extension may be in capitals and the type may be absent.
test.each([
  [{ name: 'contrato.DOCX', type: 'application/octet-stream', size: 9 }, 0, 'por ora, só PDF'],
  [{ name: 'termo.pdf', type: '', size: 0 }, 0, '"termo.pdf" está vazio.'],
  [{ name: 'termo.PDF', size: 9 }, 0, null],
  [{ name: 'termo.pdf', type: 'application/pdf', size: 13_000_000 }, 0, 'tem 12,4 MB — o máximo é 10 MB'],
  [{ name: 'termo.pdf', type: 'application/pdf', size: 9 }, 10, 'No máximo 10 arquivos por envio.'],
  [{ name: 'foto.jpg', type: 'image/jpeg', size: 9 }, 0, 'não é PDF'],
])('o arquivo %o, já com %i', (arquivo, jaEscolhidos, frase) => {
  const problema = problemaDoArquivo(arquivo, jaEscolhidos)
  // A null frase stays null through the &&, so that row demands no problem at all.
  expect(problema).toEqual(frase && expect.stringContaining(frase))
})

test('um PDF cortado, com senha ou sem páginas não se envia', () => {
  const inteiro = new TextEncoder().encode('%PDF-1.4\n…\n%%EOF\n')
  // The ellipsis takes three bytes in UTF-8, so the first 12 bytes end right after it and leave
  // out %%EOF.
  expect([estaCortado(inteiro), estaCortado(inteiro.slice(0, 12))]).toEqual([false, true])
  const assinado = new TextEncoder().encode('<</Type/Sig/ByteRange [0 840 960 240]>>')
  expect([temAssinaturaDigital(inteiro), temAssinaturaDigital(assinado)]).toEqual([false, true])
  const lido = { paginas: 1, comSenha: false, cortado: false }
  expect(problemaDoPdf('a.pdf', lido)).toBeNull()
  // Each defect is tried alone over a good reading, so one cannot cover for another that goes
  // unnoticed.
  for (const defeito of [{ paginas: 0 }, { comSenha: true }, { cortado: true }])
    expect(problemaDoPdf('a.pdf', { ...lido, ...defeito })).toContain('"a.pdf"')
})

/**
 * Holds two kinds of absence: the WhatsApp code is listed as unavailable with its own reason,
 * while SMS and the WhatsApp link are not listed and get a general phrase.
 */
const CAPACIDADES: CapacidadesDeEnvio = {
  canais: [
    { canal: 'email', disponivel: true },
    { canal: 'whatsapp', disponivel: false, motivo: 'Sem número.' },
  ],
  links: [{ canal: 'email', disponivel: true }],
}

test('por que um canal não serve a uma pessoa', () => {
  // The e-mail "x" is filled in but not valid, so an available channel is not enough. A link to
  // copy gives an empty motivo even while the capabilities are still null.
  const daFicha = { origem: 'ficha', email: 'x', celular: '' } as const
  const motivos = [
    canalDoCodigoDisponivel(daFicha, 'email', null),
    canalDoCodigoDisponivel(daFicha, 'whatsapp', CAPACIDADES),
    canalDoCodigoDisponivel(daFicha, 'sms', CAPACIDADES),
    canalDoCodigoDisponivel(daFicha, 'email', CAPACIDADES),
    canalDoLinkDisponivel({ ...daFicha, origem: 'fora' }, 'email', CAPACIDADES),
    canalDoLinkDisponivel(daFicha, 'whatsapp', CAPACIDADES),
    canalDoLinkDisponivel(daFicha, 'link', null),
  ].map(({ motivo }) => motivo)
  expect(motivos).toEqual([
    'consultando o que este ambiente consegue enviar…',
    'Sem número.',
    'SMS não está disponível neste ambiente.',
    'sem e-mail válido na ficha',
    'sem e-mail válido',
    'não está disponível neste ambiente',
    '',
  ])
})

const pessoa = (dados: Partial<PessoaDoEnvio>): PessoaDoEnvio => ({
  id: 'p1',
  origem: 'fora',
  nome: ' Ana ',
  cpf: '529.982.247-25',
  email: 'ana@x.com.br',
  celular: '(21) 99999-0000',
  papel: 'assinar',
  ordem: 1,
  canais: ['email', 'email'],
  fatores: ['anexo'],
  anexoPedido: ' RG ',
  canalDoLink: 'email',
  funcionarioId: 'f1',
  rubricarTodas: true,
  desligado: false,
  metodos: ['codigo', 'certificado'],
  ...dados,
})

/**
 * "contrato" comes with the mode "ciencia", and the request must leave tipoDocumento out.
 * prazoDias 9.7 is cut to 9, and with lembrete present lembreteACadaDias goes out as 0.
 */
const RASCUNHO: RascunhoDoEnvelope = {
  titulo: ' Contrato ',
  pasta: '',
  etiquetas: [],
  modo: 'ciencia',
  tipoDocumento: 'contrato',
  ordem: 'paralela',
  mensagem: '',
  prazoDias: 9.7,
  lembreteACadaDias: 3,
  lembrete: { vezesPorDia: 2, porDias: 3 },
  arquivos: [{ id: 'd1', nome: 'a.pdf', caminho: 'x/d1.pdf' }],
  pessoas: [pessoa({}), pessoa({ id: 'p2', papel: 'observador' })],
  campos: [],
}

test('o pedido só leva o que vale para cada pessoa', () => {
  const pedido = pedidoDoEnvelope(RASCUNHO)
  expect(pedido).toMatchObject({ titulo: 'Contrato', prazoDias: 9, lembreteACadaDias: 0, lembrete: { vezesPorDia: 2 } })
  expect(pedido).not.toHaveProperty('tipoDocumento')
  const [ana, observador] = pedido.signatarios
  expect(ana).toMatchObject({
    nome: 'Ana',
    cpf: '52998224725',
    celular: '21999990000',
    canais: ['email'],
    anexoPedido: 'RG',
  })
  // The draft has funcionarioId f1, but the origem is "fora", and the id does not go.
  expect(ana).toMatchObject({ funcionarioId: null, metodos: ['codigo', 'certificado'] })
  expect(observador).toMatchObject({ canais: [], fatores: [], rubricarTodas: false })
  expect(Object.keys(observador!)).not.toEqual(expect.arrayContaining(['anexoPedido', 'metodos']))
})

test('a empresa e quem envia, entre os que assinam', () => {
  const responsavel = { uid: 'u', nome: ' Rui ', email: ' Rui@X.com.br' }
  expect(signatarioDaEmpresa({ id: 's', nome: 'DP' }, responsavel)).toMatchObject({
    nome: 'Rui',
    email: 'rui@x.com.br',
    papel: 'aprovar',
    canalDoLink: 'painel',
    cargo: null,
  })
  expect(signatarioEu('Eu', 'eu@x.com.br', true, { canaisPadrao: [] })).toHaveProperty('erro')
  expect(signatarioEu('Eu', 'admin@principal.local', false, { canaisPadrao: [] })).toEqual({
    erro: expect.stringContaining('(admin@principal.local) não recebe cartas'),
  })
  // signatarioEu receives no mobile number, and the default of WhatsApp gives way to e-mail.
  expect(signatarioEu('Eu', 'eu@x.com.br', false, { canaisPadrao: ['whatsapp'] })).toMatchObject({ canais: ['email'] })
})

test('os prestadores não se oferecem, e contam-se', () => {
  const fichas = [
    { id: 'b', nome: 'Bia', cargo: 'Vigia', status: 'Desligado' },
    { id: 'a', nome: 'ana', vinculo: 'CLT - Prazo Indeterminado' },
    { id: 'c', nome: 'Caio', vinculo: 'Freelancer' },
    { id: '', nome: 'Sem id' },
  ] as Funcionario[]
  // ana comes before Bia, so capitals do not count in the order. Only Caio is counted as hidden:
  // the ficha without an id is left out of both the list and the count.
  expect(opcoesDeFichas(fichas, [], '2026-04-01')).toEqual({
    opcoes: [
      { id: 'a', desligado: false, rotulo: 'ana' },
      { id: 'b', desligado: true, rotulo: 'Bia — Vigia (desligado)' },
    ],
    freelancersEscondidos: 1,
  })
})

test('a cópia guardada no navegador volta inteira, ou diz por que não', () => {
  const documentos = [{ rascunhoCaminho: 'orgs/a/assinaturas/rascunhos/u/d1.pdf', nome: '' }]
  const campos = [
    { id: 'c1', signatarioId: 'p1', documentoId: 'd1' },
    { id: 'c2', signatarioId: 'outro', documentoId: 'd1' },
  ]
  // "chefe" and "fax" are unknown, and "painel" needs a usuarioId: the role becomes "assinar", the
  // fax disappears and the link becomes "link".
  const signatarios = [
    { id: 'p1', papel: 'chefe', canais: ['email', 'fax'], canalDoLink: 'painel', funcionarioId: 'f' },
  ]
  expect(lerRascunhoCopiado(JSON.stringify({ documentos, signatarios, campos, prazoDias: 0 }))).toMatchObject({
    estado: { modo: 'assinatura', prazoDias: 15, lembreteACadaDias: 3 },
    arquivos: [{ id: 'd1', nome: 'documento.pdf' }],
    pessoas: [{ origem: 'ficha', papel: 'assinar', canais: ['email'], canalDoLink: 'link' }],
    campos: [{ id: 'c1' }],
  })
  expect(lerRascunhoCopiado('')).toBeNull()
  // One case per way to fail: broken JSON, missing lists and a path without an id.
  for (const torto of ['{', '{}', JSON.stringify({ documentos: [{ rascunhoCaminho: 'x' }], signatarios: [] })])
    expect(lerRascunhoCopiado(torto)).toEqual({ erro: expect.stringContaining('rascunho copiado') })
})

// A list of problemas is joined without its blank item. A failed-precondition shows its message
// when it is a sentence, but a bare code such as LINK_MORTO falls to the reserve phrase, as does
// unavailable.
test.each([
  [{ details: { problemas: ['Um.', ' ', 'Dois.'] } }, 'Um. Dois.'],
  [{ code: 'functions/internal', message: 'INTERNAL' }, 'não conseguiu responder'],
  [new ErroDaNuvem('failed-precondition', 'Este documento já acabou.'), 'Este documento já acabou.'],
  [new ErroDaNuvem('failed-precondition', 'LINK_MORTO'), 'reserva'],
  [new ErroDaNuvem('unavailable', 'O servidor caiu agora.'), 'reserva'],
])('a falha %o diz-se com palavras', (erro, frase) => {
  expect(mensagemDoServidorDeAssinaturas(erro, 'reserva')).toContain(frase)
})
