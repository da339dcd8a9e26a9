/*
 * Exercises a signer's answer, from opening the link to the stored proof, against a test server
 * with its database, files, triggers and a local SMTP. Some tests take the public route: enviar
 * stores an envelope, entrar opens the link and confirms the code read from the mail. Others call
 * responder directly with a codigo already filled in, to reach the rules that apply at the moment
 * of writing. The server is shared by the whole file, so enviar gives each envelope a new id.
 */
import { createHash } from 'node:crypto'
import { PDF } from '@libpdf/core'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { rotaDaFuncao } from '@nuvem/comum/rotas'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import type { AcoesDoLink, Atende, ChamadaDoLink, Contrato, PedidoDeResposta } from '../../contratos'
import { CABECALHO_DA_SESSAO } from '../../envelope/constantes'
import { pastaDoEnvelope } from '../../servidor/caminhos'
import { criarLink } from '../../servidor/links'
import { comDerivados } from '../../servidor/naMesa'
import type { ProvasDoSignatario } from '../../servidor/provas'
import type { Envelope, Signatario } from '../../tipos'
import { responder } from './responder'

const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: { ...smtp.variaveis, SAIDA_LIBERADA: '127.0.0.1' },
  enderecoPublico: 'https://atalaia.example',
})
const { banco, arquivos, gatilhos } = servidor
const RAIZ = 'orgs/alfa'
const ninguem = new PaginaDeTeste(servidor.endereco)
afterAll(async () => {
  await ninguem.fechar()
  await smtp.fechar()
})
// entrar reads the last letter and some tests compare the whole list, so letters from an earlier
// test must not remain.
beforeEach(() => void Object.assign(smtp, { cartas: [] }))

const pdf = PDF.create()
pdf.addPage()
const bytes = await pdf.save()
/**
 * The hash of the same bytes that enviar stores. resposta sends it in hashesVistos, so the default
 * answer matches the default envelope.
 */
const HASH = createHash('sha256').update(bytes).digest('hex')
const UM_PONTO =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII='
/** Com o começo certo, e sem os pontos da imagem. */
const UM_PONTO_CORTADO = UM_PONTO.slice(0, 82)
const CPF = '52998224725'

const pessoa = (id: string, dados: Partial<Signatario> = {}): Signatario => ({
  id,
  nome: `Pessoa ${id}`,
  cpf: CPF,
  email: `${id}@fora.com.br`,
  celular: null,
  papel: 'assinar',
  ordem: 1,
  canais: ['email'],
  fatores: [],
  canalDoLink: 'link',
  funcionarioId: null,
  rubricarTodas: false,
  ...dados,
})

let contador = 0
/**
 * Writes the envelope straight to the database instead of going through the sending functions,
 * which lets a test start from states such as a past deadline or a cancelled document. By default
 * ana answers before rui, so one signature from ana leaves the envelope open.
 */
async function enviar(dados: Partial<Envelope> = {}) {
  const id = `env${++contador}`
  const caminho = `${pastaDoEnvelope('alfa', id)}/d1.pdf`
  await arquivos.guardar({ caminho, bytes })
  const envelope: Envelope = {
    id,
    situacao: 'em_curso',
    titulo: 'Contrato',
    modo: 'assinatura',
    ordem: 'sequencial',
    codigoVerificacao: '23456789ABCDEFGH',
    prazoEm: '2099-01-01T00:00:00.000Z',
    criadoPorNome: 'RH',
    documentos: [{ id: 'd1', nome: 'contrato.pdf', caminho, paginas: 1, bytes: bytes.length, hashOriginal: HASH }],
    signatarios: [pessoa('ana'), pessoa('rui', { ordem: 2 })],
    empresas: [''],
    ...dados,
  }
  // The id is taken out of the stored data because the database path already carries it.
  const { id: _, ...guardado } = comDerivados(envelope, new Date().toISOString())
  await banco.gravar(`${RAIZ}/assinaturas/${id}`, guardado)
  return id
}

const chamar = noServidor<Atende<Contrato<ChamadaDoLink, unknown>>>('assinaturaPublica', { nuvem: ninguem.nuvem })
/**
 * The token is the last segment of the link's path.
 */
const tokenDe = async (id: string, quem: string) => (await criarLink(servidor, 'alfa', { id }, quem)).split('/').at(-1)!
const pelo =
  (token: string) =>
  <A extends keyof AcoesDoLink>(acao: A, dados: AcoesDoLink[A]['pede']) =>
    chamar({ orgId: 'alfa', token, pedido: { ...dados, acao } } as ChamadaDoLink) as Promise<AcoesDoLink[A]['responde']>

/**
 * Confirms a person by the same steps a page takes: ask for the code, pick the six digits out of
 * the letter, validate them. It relies on the letter having arrived by the time pedirCodigo
 * answers. The session to use afterwards is in vista.
 */
async function entrar(id: string, quem: string) {
  const token = await tokenDe(id, quem)
  const pedir = pelo(token)
  await pedir('pedirCodigo', { canal: 'email' })
  const codigo = /\b\d{6}\b/.exec(smtp.cartas.at(-1)!.texto)![0]
  return { token, pedir, vista: await pedir('validarCodigo', { canal: 'email', codigo }) }
}

/**
 * A complete signature that responder accepts for the default envelope. Each refusal case below
 * changes what it needs to break and leaves the rest valid, so a new required field has to be
 * filled in here too.
 */
const resposta = (dados: Partial<PedidoDeResposta> = {}): PedidoDeResposta => ({
  sessao: '',
  resposta: 'assinou',
  hashesVistos: [HASH],
  leuODocumento: true,
  aceitouOsTermos: true,
  assinatura: { tipo: 'desenhada', png: UM_PONTO },
  rubrica: null,
  textos: {},
  cpfDigitado: null,
  motivo: null,
  diasMarcados: [],
  geo: null,
  paginasVistas: 1,
  segundos: 30,
  ...dados,
})
/**
 * The session travels in a header and not in the query, which is where quemPede looks for it.
 */
const baixar = (consulta: string, token: string, sessao: string) =>
  fetch(`${ninguem.nuvem.endereco}${rotaDaFuncao('assinaturaArquivo')}?org=alfa&token=${token}&${consulta}`, {
    headers: { [CABECALHO_DA_SESSAO]: sessao },
  })

test('do link à resposta: o código abre o documento, e o que se assinou fica guardado como prova', async () => {
  const id = await enviar()
  const { token, pedir, vista } = await entrar(id, 'ana')
  expect(vista.eu.respostasPossiveis).toEqual(['assinou', 'recusou'])
  const { sessao } = vista
  const arquivo = await baixar('doc=d1', token, sessao)
  expect(
    createHash('sha256')
      .update(new Uint8Array(await arquivo.arrayBuffer()))
      .digest('hex'),
  ).toBe(HASH)
  // A session that doesn't fit is answered with 401, before the file is even chosen. With the
  // right session, the final PDF that doesn't exist yet gives 404.
  expect((await baixar('doc=d1', token, 'outra')).status).toBe(401)
  expect((await baixar('final=1', token, sessao)).status).toBe(404)

  // rui has not answered yet, so the envelope stays em_curso after ana signs.
  const respondeu = await pedir('responder', resposta({ sessao }))
  expect(respondeu).toMatchObject({ ok: true, situacao: 'em_curso', codigoVerificacao: '23456789ABCDEFGH' })
  // A confirmação que se perdeu no caminho pede-se de novo, e não assina outra vez.
  expect(await pedir('responder', resposta({ sessao }))).toEqual(respondeu)

  const provas = await banco.ler<ProvasDoSignatario>(`${RAIZ}/assinaturas_provas/${id}-ana`)
  expect(provas?.resposta).toMatchObject({
    assinatura: { tipo: 'desenhada' },
    codigo: { canal: 'email', destino: 'an***@fora.com.br' },
    hashesVistos: [HASH],
    textosAceitos: ['Li o documento inteiro.', expect.stringContaining('Concordo em assinar eletronicamente')],
    rede: { ip: expect.any(String) },
  })
  // The proof keeps a path in place of the image, and the file at that path must have been stored
  // as a PNG.
  const { assinatura } = provas!.resposta!
  expect(assinatura?.tipo === 'desenhada' && (await arquivos.ler(assinatura.caminho)).tipo).toBe('image/png')
  const historico = await banco.buscar<{ tipo: string }>(`${RAIZ}/assinaturas_historico`, {
    filtros: [['envelopeId', '==', id]],
    ordem: [['seq', 'asc']],
  })
  // Just the first four events are compared, in seq order; whatever is noted after the answer is
  // not this test's concern.
  expect(historico.map(({ tipo }) => tipo).slice(0, 4)).toEqual([
    'codigo_enviado',
    'codigo_confirmado',
    'visualizado',
    'respondeu',
  ])
  // The word base64 is part of the drawing's data URL, so finding it here would mean the image
  // itself had leaked into the history or the envelope.
  expect(JSON.stringify([historico, await banco.ler(`${RAIZ}/assinaturas/${id}`)])).not.toContain('base64')
})

test('só abriu o documento quem confirmou o código: quem enviou pode ter experimentado o link', async () => {
  const id = await enviar()
  const vistoEm = async () => (await banco.ler<Envelope>(`${RAIZ}/assinaturas/${id}`))!.signatarios![0]!.vistoEm
  // Opening with the token alone must leave vistoEm unset; it is validating the code that fills it
  // in.
  await pelo(await tokenDe(id, 'ana'))('abrir', {})
  expect(await vistoEm()).toBeUndefined()
  await entrar(id, 'ana')
  expect(await vistoEm()).toBeTruthy()
})

test('a sessão de uma pessoa não serve a outra, nem a outro documento', async () => {
  // In parallel order rui is free to answer at once, so the rejection comes from the session and
  // not from waiting for a turn.
  const id = await enviar({ ordem: 'paralela' })
  const { vista } = await entrar(id, 'ana')
  // One token changes the signer within the same envelope, the other keeps the signer and changes
  // the envelope. Both are part of the destination a session is tied to, so both have to fail.
  const outros = [await tokenDe(id, 'rui'), await tokenDe(await enviar(), 'ana')]
  for (const token of outros)
    await expect(pelo(token)('responder', resposta({ sessao: vista.sessao }))).rejects.toMatchObject({
      code: 'unauthenticated',
      details: { motivo: 'SESSAO' },
    })
})

const TEXTO = { documentoId: 'd1', pagina: 1, x: 0, y: 0, w: 0.2, h: 0.1, rotulo: 'RG', obrigatorio: true } as const

test.each<[string, Partial<Envelope>, Partial<PedidoDeResposta>, string]>([
  [
    'por quem entrou no lugar de quem confirmou o código',
    { signatarios: [pessoa('ana', { email: 'nova@fora.com.br' })] },
    {},
    'Este link não está mais disponível',
  ],
  ['antes da vez', { signatarios: [pessoa('rui'), pessoa('ana', { ordem: 2 })] }, {}, 'Ainda não é a sua vez'],
  ['depois do prazo', { prazoEm: '2020-01-01T00:00:00.000Z' }, {}, 'O prazo deste documento venceu'],
  ['um documento cancelado', { canceladoEm: '2026-01-01T00:00:00.000Z' }, {}, 'cancelado por quem o enviou'],
  ['um arquivo que não é o enviado', {}, { hashesVistos: ['0'.repeat(64)] }, 'não confere com o que foi enviado'],
  ['sem dizer que leu', {}, { leuODocumento: false }, 'Marque a caixa de leitura.'],
  ['sem assinatura', {}, { assinatura: null }, 'Faça a sua assinatura'],
  [
    'um desenho que não é um desenho',
    {},
    { assinatura: { tipo: 'desenhada', png: 'data:image/png;base64,AAAA' } },
    'não chegou inteiro',
  ],
  // Aceito, deixaria o documento sem PDF final para sempre.
  ['um desenho cortado', {}, { assinatura: { tipo: 'desenhada', png: UM_PONTO_CORTADO } }, 'não chegou inteiro'],
  ['um visto cortado', {}, { rubrica: UM_PONTO_CORTADO }, 'não chegou inteiro'],
  [
    'com uma assinatura digital que não existe',
    {},
    { assinatura: { tipo: 'digital' } },
    'Assine primeiro com o certificado',
  ],
  [
    'só com o desenho, quem tem de usar o certificado',
    { signatarios: [pessoa('ana', { metodos: ['certificado'] })] },
    {},
    'Assine primeiro com o certificado',
  ],
  [
    'sem preencher um campo',
    { campos: [{ ...TEXTO, id: 'c1', signatarioId: 'ana', tipo: 'texto' }] },
    { textos: { c1: ' ' } },
    'Preencha o campo',
  ],
  [
    'com o CPF de outra pessoa',
    { signatarios: [pessoa('ana', { fatores: ['cpf'] })] },
    { cpfDigitado: '11144477735' },
    'não é o do cadastro',
  ],
  ['sem a selfie pedida', { signatarios: [pessoa('ana', { fatores: ['selfie'] })] }, {}, 'Falta enviar: selfie.'],
  [
    'sem o anexo pedido',
    { signatarios: [pessoa('ana', { fatores: ['anexo'], anexoPedido: 'Comprovante de conta bancária' })] },
    {},
    'Falta enviar: Comprovante de conta bancária.',
  ],
  ['com uma resposta de outro modo', {}, { resposta: 'concordo' }, 'não está disponível para você'],
  ['uma recusa sem motivo', {}, { resposta: 'recusou' }, 'Escolha o motivo da recusa.'],
])('não se responde %s', async (_, envelope, dada, frase) => {
  const id = await enviar(envelope)
  const quem = {
    ambiente: 'alfa',
    envelopeId: id,
    signatarioId: 'ana',
    codigo: { canal: 'email', contato: 'ana@fora.com.br' },
    rede: {},
  } as const
  // The broken drawings fail in lerDesenhos, before the transaction starts; the other rows fail
  // inside it.
  await expect(responder(servidor, quem, resposta(dada))).rejects.toThrow(frase)
  // A refused attempt must leave every signer in the envelope without an answer.
  expect((await banco.ler<Envelope>(`${RAIZ}/assinaturas/${id}`))?.signatarios?.some(({ resposta }) => resposta)).toBe(
    false,
  )
})

test.each([
  ['email', 'o link chega de novo'],
  ['link', 'Abra de novo este mesmo link'],
] as const)('a quem abre antes da vez, com o link por "%s", diz-se como volta', async (canalDoLink, frase) => {
  // ana comes first and hasn't answered, so rui has to wait in both rows. Only the way back
  // differs: the system sends the link again by email, while a link handed over by the sender has
  // to be reopened.
  const id = await enviar({ signatarios: [pessoa('ana'), pessoa('rui', { ordem: 2, canalDoLink })] })
  const pedir = pelo(await tokenDe(id, 'rui'))
  expect((await pedir('abrir', {})).esperaAVez).toContain(frase)
  // Waiting blocks the code as well as the answer, with the same explanation.
  await expect(pedir('pedirCodigo', { canal: 'email' })).rejects.toThrow(frase)
})

test('uma recusa encerra o documento, com o que a pessoa escreveu; de um lote, fica a posição', async () => {
  const codigo = { canal: 'email', contato: 'ana@fora.com.br' } as const
  const comum = { ambiente: 'alfa', signatarioId: 'ana', codigo, rede: {} }
  const recusado = await enviar()
  // "Outro" carries no meaning of its own, so the stored reason is just the written text, without
  // the list entry in front.
  const recusa = resposta({ resposta: 'recusou', motivoDaLista: 'Outro', motivo: 'O cargo está errado' })
  await responder(servidor, { ...comum, envelopeId: recusado }, recusa)
  expect(await banco.ler(`${RAIZ}/assinaturas/${recusado}`)).toMatchObject({
    situacao: 'recusado',
    signatarios: [{ resposta: 'recusou', motivo: 'O cargo está errado' }, {}],
  })
  // For an answer given in a batch, the proof holds the position in the batch, here 2 of 20, where
  // a single answer would hold pages seen and seconds.
  const lote = { loteId: 'lote', posicao: 2, total: 20 }
  const emLote = await enviar()
  await responder(servidor, { ...comum, envelopeId: emLote, lote }, resposta())
  const provas = await banco.ler<ProvasDoSignatario>(`${RAIZ}/assinaturas_provas/${emLote}-ana`)
  expect(provas).toMatchObject({ resposta: { lote } })
  expect(provas!.resposta).not.toHaveProperty('paginasVistas')
})

test('a última assinatura, repetida ou ao mesmo tempo que uma recusa, acaba num estado só', async () => {
  const codigo = (quem: string) => ({ canal: 'email', contato: `${quem}@fora.com.br` }) as const
  const recusa = resposta({ resposta: 'recusou', motivoDaLista: 'Os dados estão errados' })
  const dar = (envelopeId: string, quem: string, dada: PedidoDeResposta) =>
    responder(servidor, { ambiente: 'alfa', envelopeId, signatarioId: quem, codigo: codigo(quem), rede: {} }, dada)
  // Reads the state after the triggers have finished, because the final PDF is produced after the
  // answer returns. The result is the situation, whether there is a final file, and the signers'
  // answers in order.
  const como = async (id: string) => {
    await gatilhos.esperar()
    const { situacao, signatarios = [], final } = (await banco.ler<Envelope>(`${RAIZ}/assinaturas/${id}`))!
    return [situacao, !!final, ...signatarios.map(um => um.resposta)]
  }
  const [repetido, disputado] = [await enviar({ ordem: 'paralela' }), await enviar({ ordem: 'paralela' })]
  await dar(repetido, 'ana', resposta())
  // Whichever transaction writes first decides rui's answer. If a signature wins, its repetition
  // gets the stored result and the refusal is rejected; if the refusal wins, both signatures are
  // rejected. The losers reject by design, hence allSettled.
  await Promise.allSettled([
    dar(repetido, 'rui', resposta()),
    dar(repetido, 'rui', resposta()),
    dar(repetido, 'rui', recusa),
  ])
  // Only these two outcomes are coherent. A final PDF next to a refusal, or a concluded envelope
  // without one, would fail.
  expect([
    ['concluido', true, 'assinou', 'assinou'],
    ['recusado', false, 'assinou', 'recusou'],
  ]).toContainEqual(await como(repetido))
  // Here the end doesn't depend on who is first. If ana signs first, the envelope still waits for
  // rui and his refusal closes it; if he refuses first, her signature is rejected. Her own answer
  // may differ between runs, so only the situation and the final file are compared.
  await Promise.allSettled([dar(disputado, 'rui', recusa), dar(disputado, 'ana', resposta())])
  expect((await como(disputado)).slice(0, 2)).toEqual(['recusado', false])
})

test('numa ciência a recusa não encerra o documento, e quem enviou é avisado na mesma', async () => {
  // criadoPorUid points to a real test user, so that the notice of the refusal has somewhere to
  // go.
  const id = await enviar({ modo: 'ciencia', criadoPorUid: servidor.uids.RH })
  const codigo = { canal: 'email', contato: 'ana@fora.com.br' } as const
  const recusa = resposta({ resposta: 'recusou', motivoDaLista: 'Os dados estão errados' })
  const quem = { ambiente: 'alfa', envelopeId: id, signatarioId: 'ana', codigo, rede: {} }
  // In ciencia mode a refusal counts as one person's answer, and rui still has to give his.
  expect(await responder(servidor, quem, recusa)).toMatchObject({ situacao: 'em_curso' })
  await gatilhos.esperar()
  const carta = smtp.cartas.find(({ para }) => para.includes(servidor.emailDe('RH')))
  // The s flag lets the dot cross line breaks, since the two phrases may be on different lines of
  // the letter.
  expect(carta?.texto).toMatch(/As outras pessoas continuam respondendo.*Os dados estão errados/s)
})

test('a recusa do que enviou quem já não entra no sistema chega a quem o administra', async () => {
  const perfil = `${RAIZ}/usuarios/${servidor.uids.RH}`
  // The profile belongs to the shared server, so it is made active again even if the test fails;
  // later tests may need this user.
  onTestFinished(async () => void (await banco.atualizar(perfil, { ativo: true })))
  await banco.atualizar(perfil, { ativo: false })
  const envelopeId = await enviar({ criadoPorUid: servidor.uids.RH })
  const codigo = { canal: 'email', contato: 'ana@fora.com.br' } as const
  const recusa = resposta({ resposta: 'recusou', motivoDaLista: 'Os dados estão errados' })
  await responder(servidor, { ambiente: 'alfa', envelopeId, signatarioId: 'ana', codigo, rede: {} }, recusa)
  await gatilhos.esperar()
  // The whole list is compared, which also proves that the deactivated sender gets no letter.
  expect(smtp.cartas.flatMap(({ para }) => para)).toEqual([servidor.emailDe('Admin')])
})

test('a prova pedida é conferida pelos bytes; outra toma o lugar dela, e o arquivo antigo some', async () => {
  const id = await enviar({ signatarios: [pessoa('ana', { fatores: ['selfie'] })] })
  const { pedir, vista } = await entrar(id, 'ana')
  const { sessao } = vista
  // These three leading bytes are how a JPEG begins. latin1 keeps each as a single byte, whereas
  // UTF-8 would write two for each and spoil the signature.
  const foto = (conteudo: string) => Buffer.from(`\xff\xd8\xff${conteudo}`, 'latin1').toString('base64')
  const mandar = (base64: string) =>
    pedir('evidencia', { sessao, tipo: 'selfie', base64, mime: 'image/jpeg', nomeDoArquivo: null })
  // The request still says image/jpeg, but the content is an SVG tag: the declared type is not
  // enough.
  await expect(mandar(Buffer.from('<svg>').toString('base64'))).rejects.toThrow('formato aceito')
  await mandar(foto('um'))
  const guardadas = async () =>
    (await banco.ler<ProvasDoSignatario>(`${RAIZ}/assinaturas_provas/${id}-ana`))!.evidencias!
  const [primeira] = await guardadas()
  // A second selfie replaces the first in the list, and the first one's file is removed from
  // storage as well.
  await mandar(foto('dois'))
  expect(await guardadas()).toHaveLength(1)
  await expect(arquivos.ler(primeira!.caminho)).rejects.toMatchObject({ code: 'storage/object-not-found' })
  // ana is the only signer here, so her answer completes the envelope and it moves on to selando.
  expect(await pedir('responder', resposta({ sessao }))).toMatchObject({ situacao: 'selando' })
  // Waits for the work set off by the last answer, so that it ends within this test.
  await gatilhos.esperar()
})

test('o código de quem assina não passa pela caixa da empresa que mandou o documento', async () => {
  const rh = await abrirPagina(servidor, 'Admin')
  onTestFinished(() => rh.fechar())
  const email = 'rh@alfa.example'
  // The test SMTP now knows the company's mailbox, so a letter sent through that account would
  // show its user.
  smtp.senhas = { [email]: 'abcd' }
  const conta = { host: '127.0.0.1', porta: smtp.porta, usuario: email, email, senha: 'abcd' }
  await noServidor('emailConectar', rh)({ ...conta, remetenteNome: '', responderPara: '' } as never)
  // Drops whatever connecting the account may have sent, leaving only the letter with the code to
  // compare.
  smtp.cartas = []
  await entrar(await enviar({ signatarios: [pessoa('lia')] }), 'lia')
  // The system's own sender and no logged-in user show that the code did not go through the
  // company's account.
  expect(smtp.cartas).toMatchObject([
    { para: ['lia@fora.com.br'], de: smtp.variaveis.EMAIL_REMETENTE, usuario: undefined },
  ])
})
