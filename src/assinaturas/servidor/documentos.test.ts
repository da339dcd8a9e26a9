/*
 * Drives the life of a signing document from creation to its signed copies, its trash and its
 * final removal, through calls made by two signed-in pages, and checks the outcome in the
 * database, the letters caught by the mail double and the messages caught by the WhatsApp double.
 * The usual path is a request built by the helpers, an action or an answer written straight to the
 * envelope, then a wait for the triggers or a run of the routine, since much of the work happens
 * after the call returns. The server, the `alfa` organisation, both pages and the counter are
 * shared by the tests, which run in order. A test that changes a profile, the clock or the
 * configuration therefore has to put it back, or the ones after it see the change.
 */
import { createHash } from 'node:crypto'
import { PDF, PdfName, PdfStream } from '@libpdf/core'
import { guardarArquivo, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { Correio } from '@nuvem/servidor/correio/correio'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { vezDosGatilhos } from '@nuvem/servidor/gatilhos/disparos'
import { abrirServidorDosTestes, retomarOsGatilhos } from '@nuvem/servidor/paraTestes'
import { resumoDe } from '@nuvem/servidor/segredos'
import { Vez } from '@nuvem/servidor/vez'
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { abrirPlataformaDeTeste, ligarNumeroDeTeste } from '@/comunicacao/atender/servidor/paraTestes'
import { caminhoDasCartasDoDia } from '@/comunicacao/avisar/servidor/cartasDoDia'
import { guardarLigacao } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import { lerConteudo } from '@/comunicacao/avisar/servidor/conteudoNaFila'
import { remetentePrincipal } from '@/comunicacao/avisar/tipos'
import { hoje } from '@/data/calendario/fuso'
import { alertasDoModulo } from '../acompanhar/painel/contagensEAlertas'
import type {
  AcaoDoDocumento,
  AcoesDoDocumento,
  AssinaturaAcao,
  AssinaturaBaixar,
  AssinaturaCriar,
  Atende,
} from '../contratos'
import { abreEm } from '../paraTestes'
import type { Envelope, PedidoDeEnvelope, RegistroDeExclusao, SignatarioDoPedido } from '../tipos'
import { horaDeLembrar } from './assinaturas.rotina'
import { destinoDoSignatario } from './caminhos'
import { entregarAQuemTemAVez, lembrar } from './entregarLinks'
import { abrirLink } from './links'
import { mandarCodigo } from './mandarCodigo'
import { naMesa } from './naMesa'

/**
 * Both doubles have to be listening before the server opens, because its mail and WhatsApp
 * settings are spread from their `variaveis`.
 */
const smtp = await abrirSmtpDeTeste()
const whatsapp = await abrirPlataformaDeTeste()
const servidor = await abrirServidorDosTestes({
  variaveis: { ...smtp.variaveis, ...whatsapp.variaveis, SAIDA_LIBERADA: '127.0.0.1' },
  enderecoPublico: 'https://atalaia.example',
})
const { uids, banco, gatilhos, arquivos, rotinas, emailDe } = servidor
const RAIZ = 'orgs/alfa'
/**
 * Two roles are needed because some actions depend on them: RH creates and manages documents, but
 * is refused `excluir`, which the Admin page can do.
 */
const [rh, admin] = [await abrirPagina(servidor, 'RH'), await abrirPagina(servidor, 'Admin')]
// A test that fails between `useFakeTimers` and its own `useRealTimers` would leave the date
// faked, so the real clock comes back before anything closes. The pages go before the mail and
// WhatsApp doubles.
afterAll(async () => {
  vi.useRealTimers()
  await Promise.all([rh.fechar(), admin.fechar()])
  await Promise.all([smtp.fechar(), whatsapp.fechar()])
})
// Letters and failure modes of the mail double start afresh for each test; the database and the
// WhatsApp double are not touched here. `void` keeps the hook from returning the object, since
// vitest gives a meaning to what a hook returns.
beforeEach(() => void Object.assign(smtp, { cartas: [], modo: 'aceita', adiados: [], cabem: {} }))

/**
 * Built once and used as the default upload. Tests that need a broken or locked PDF derive it from
 * these bytes and leave them as they are.
 */
const pdf = PDF.create()
pdf.addPage()
const UMA_PAGINA = await pdf.save()

/**
 * Loads its own copy before setting the password, so `UMA_PAGINA` stays readable for the other
 * tests.
 */
async function comSenha(): Promise<Uint8Array> {
  const trancado = await PDF.load(UMA_PAGINA)
  trancado.setProtection({ userPassword: 'segredo' })
  return trancado.save()
}

/**
 * The name and e-mail here differ on purpose from the Admin user's own. The sequential test
 * expects `Admin` and `emailDe('Admin')` in the envelope, which shows that the user record wins
 * over what the sector's list says.
 */
const setores = [{ id: 'dp', nome: 'DP', responsaveis: [{ uid: uids.Admin, nome: 'X', email: 'outro@x.com.br' }] }]
await banco.gravar(`${RAIZ}/config/assinaturas`, { setores })
await banco.gravar(`${RAIZ}/funcionarios/ana`, {
  nome: 'Ana Lima',
  cpf: '529.982.247-25',
  email: 'Ana@x.com.br',
  empresaId: 'norte',
  status: 'Ativo',
})

/**
 * Shared by `subir` and `novaChave`, so neither a draft path nor a request key repeats in the run.
 * Its current value is also read as a document id, which makes the order of calls matter there.
 */
let contador = 0
/**
 * The content stream is handed over already compressed, with its filter declared, so the file
 * stays small while reading the page would inflate it. The case that uses it expects a refusal for
 * having no readable page.
 */
async function enorme(): Promise<Uint8Array> {
  const pdf = PDF.create()
  const texto = PdfStream.fromDict({ Filter: PdfName.of('FlateDecode') }, abreEm(600))
  pdf.addPage().dict.set('Contents', pdf.register(texto))
  return pdf.save()
}

/**
 * Uploads as the given page into the draft folder of `uid`, because a request may only use drafts
 * of whoever sends it. The path serves one creation: once the document exists, the draft is gone
 * from there.
 */
async function subir(pagina: PaginaDeTeste, uid: string, bytes: Uint8Array = UMA_PAGINA): Promise<string> {
  const caminho = `${RAIZ}/assinaturas/rascunhos/${uid}/d${++contador}.pdf`
  await guardarArquivo(
    referenciaDeArquivo({ nuvem: pagina.nuvem }, caminho),
    new Blob([new Uint8Array(bytes)], { type: 'application/pdf' }),
  )
  return caminho
}

/**
 * `dados` is spread last, so it overrides any default. Two signers built from the defaults would
 * share `p1` and the same e-mail, and a request with a repeated e-mail is refused, so the second
 * one needs its own `id` and contact.
 */
const pessoa = (dados: Partial<SignatarioDoPedido>): SignatarioDoPedido => ({
  id: 'p1',
  nome: 'Rui Costa',
  cpf: null,
  email: 'rui@fora.com.br',
  celular: null,
  papel: 'assinar',
  ordem: 1,
  canais: ['email'],
  fatores: [],
  canalDoLink: 'email',
  funcionarioId: null,
  rubricarTodas: false,
  ...dados,
})

/**
 * The spaces in `pasta` are deliberate: ` Contratos / 2026 ` must be stored as `Contratos/2026`.
 * With `lembreteACadaDias` at 0 and no `lembrete`, documents made from these defaults send no
 * automatic reminders, which lets a later test count reminders across the whole organisation.
 */
const pedido = (rascunhoCaminho: string, dados: Partial<PedidoDeEnvelope> = {}): PedidoDeEnvelope => ({
  titulo: 'Contrato',
  pasta: ' Contratos / 2026 ',
  modo: 'assinatura',
  ordem: 'paralela',
  mensagem: 'Segue.',
  prazoDias: 10,
  lembreteACadaDias: 0,
  documentos: [{ rascunhoCaminho, nome: 'contrato.pdf' }],
  signatarios: [pessoa({})],
  campos: [],
  origem: { tipo: 'avulso' },
  ...dados,
})

const criarCom = ({ nuvem }: PaginaDeTeste) => noServidor<Atende<AssinaturaCriar>>('assinaturaCriar', { nuvem })
/**
 * A repeated key means the same request sent again and gives back the same document, so a test
 * that wants a new one needs a new key.
 */
const novaChave = () => `chave${++contador}`
/**
 * Sends as RH. The default draft is uploaded even when `dados` brings its own `documentos`, and
 * then simply goes unused. The counter moves before each wait, so several calls can run at once
 * without sharing a key or a path.
 */
const criar = async (dados: Partial<PedidoDeEnvelope> = {}) =>
  criarCom(rh)({ chave: novaChave(), pedido: pedido(await subir(rh, uids.RH), dados) })
/**
 * The type of `acao` decides both what `dados` must hold and what comes back; the cast is needed
 * because the function's own type covers the answers of all actions. `id` and `acao` come after
 * the spread, so `dados` cannot replace them.
 */
const agir = <A extends AcaoDoDocumento>(
  pagina: PaginaDeTeste,
  id: string,
  acao: A,
  dados: AcoesDoDocumento[A]['pede'],
) =>
  noServidor<Atende<AssinaturaAcao>>('assinaturaAcao', { nuvem: pagina.nuvem })({ ...dados, id, acao }) as Promise<
    AcoesDoDocumento[A]['responde']
  >
/**
 * Reads straight from the database and not through a page, so the permissions a test has just
 * changed do not affect what it can check. A document removed for good gives `null`.
 */
const ler = (id: string) => banco.ler<Envelope>(`${RAIZ}/assinaturas/${id}`)
/**
 * Sorted by `seq`, so a test can compare the whole list and thereby the order in which things
 * happened.
 */
const historico = async (id: string) =>
  (
    await banco.buscar<{ tipo: string }>(`${RAIZ}/assinaturas_historico`, {
      filtros: [['envelopeId', '==', id]],
      ordem: [['seq', 'asc']],
    })
  ).map(({ tipo }) => tipo)
/**
 * Takes the organisation and the token from the end of the link: `.../assinatura/alfa/abc` gives
 * `alfa` and `abc`. Nothing may follow the token, or the pattern does not match. It resolves to
 * the name of the signer the link opens for, which tells whose link it is as well as whether it
 * still works.
 */
const abre = (link: string) => {
  const [, orgId = '', token = ''] = /assinatura\/([^/]+)\/(\w+)$/.exec(link) ?? []
  return abrirLink({ ...servidor, origem: '127.0.0.1' }, { orgId, token }).then(({ signatario }) => signatario.nome)
}
/**
 * Writes the answer directly on the envelope, without opening a link or checking a code. What
 * follows from it, such as the next person's link or the notice of a refusal, is left to the
 * triggers, so callers wait for `gatilhos.esperar()` before looking.
 */
const responder = (id: string, signatarioId: string, resposta: 'assinou' | 'recusou' = 'assinou') =>
  naMesa(banco, 'alfa', id, mesa => {
    // `motivo` is set for a signature too, where it has no effect on these tests; for a refusal it
    // is the text looked for in the letter to the sender.
    Object.assign(mesa.signatario(signatarioId), { resposta, respondeuEm: mesa.agora, motivo: 'Errado' })
    mesa.anotar({ tipo: 'respondeu', signatarioId })
  })

// Both signers have a user's e-mail, but only the one who created the document is tied to a user
// in `pessoas`. Matching the Admin's address is not enough to put the document on the Admin's
// list.
test('quem se inclui a si mesmo acha o documento em Minhas assinaturas; só ele', async () => {
  const signatarios = [pessoa({ id: 'eu', email: emailDe('RH') }), pessoa({ id: 'outro', email: emailDe('Admin') })]
  const { envelopeId } = await criar({ signatarios })
  expect((await ler(envelopeId))!.pessoas).toEqual([`usuario:${uids.RH}`])
})

test('um depois do outro: o cadastro manda no que se diz de cada um, e o link sai quando chega a vez', async () => {
  const caminho = await subir(rh, uids.RH)
  // The request lies about the employee: another name and another e-mail beside `funcionarioId:
  // 'ana'`. The envelope and the letter must follow the employee record, or a page could send
  // someone's link to an address of its choosing.
  const assinam = [
    pessoa({ id: 'ana', nome: 'Outra', email: 'ladrao@x.com.br', funcionarioId: 'ana' }),
    pessoa({ id: 'adm', papel: 'aprovar', ordem: 2, usuarioId: uids.Admin, setorId: 'dp', canalDoLink: 'painel' }),
    pessoa({ id: 'rui', ordem: 3 }),
  ]
  const campo = {
    id: 'c1',
    pagina: 1,
    tipo: 'assinatura',
    x: 0,
    y: 0,
    w: 0.2,
    h: 0.1,
    rotulo: 'x',
    obrigatorio: true,
  } as const
  // The first field points to the draft just uploaded: if `subir` made `d7.pdf`, the counter is
  // still 7 and the id is `d7`. This has to be built before `novaChave` moves the counter. The
  // second field names a document that is not in the request and must be dropped.
  const campos = [
    { ...campo, signatarioId: 'ana', documentoId: `d${contador}` },
    { ...campo, id: 'c2', signatarioId: 'ana', documentoId: 'outro' },
  ]
  const chave = novaChave()
  const doPedido = pedido(caminho, { ordem: 'sequencial', signatarios: assinam, campos })
  const criado = await criarCom(rh)({ chave, pedido: doPedido })
  // In sequential order a link is made just for whoever is first, so the answer lists one although
  // three people take part.
  expect(criado.links).toMatchObject([{ signatarioId: 'ana', enviadoPor: 'email' }])
  expect(await abre(criado.links[0]!.link)).toBe('Ana Lima')
  // A resposta que se perdeu pede-se de novo: o mesmo documento, e nenhuma carta a mais.
  expect((await criarCom(rh)({ chave, pedido: doPedido })).envelopeId).toBe(criado.envelopeId)

  const id = criado.envelopeId
  const envelope = (await ler(id))!
  // `toMatchObject` compares arrays by length as well, so the single entry in `campos` proves that
  // `c2` was discarded, and the bare `{}` still demands a third signer. The label `x` becomes
  // `null` on a signature field.
  expect(envelope).toMatchObject({
    pasta: 'Contratos/2026',
    empresas: ['norte'],
    documentos: [{ paginas: 1 }],
    campos: [{ id: 'c1', rotulo: null }],
    signatarios: [
      { email: 'ana@x.com.br', cpf: '52998224725', enviadoEm: expect.any(String) },
      { nome: 'Admin', email: emailDe('Admin') },
      {},
    ],
  })
  // The envelope must not carry the end of the token, since whoever can read the record could
  // otherwise open the link and sign as that person.
  expect(JSON.stringify(envelope)).not.toContain(criado.links[0]!.link.slice(-20))
  await expect(arquivos.ler(caminho)).rejects.toMatchObject({ code: 'storage/object-not-found' })

  await responder(id, 'ana')
  await gatilhos.esperar()
  // Rui's turn comes when this second answer is in. The approver uses the panel and gets no
  // letter, hence two letters for three people.
  await responder(id, 'adm')
  await gatilhos.esperar()
  expect(smtp.cartas.map(carta => carta.para)).toEqual([['ana@x.com.br'], ['rui@fora.com.br']])
  expect(smtp.cartas[1]!.texto).toMatch(/https:\/\/atalaia\.example\/assinatura\/alfa\/\w{48}/)

  // Quem enviou também entra por um nome de usuário.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { loginUsuario: 'rh' })
  await responder(id, 'rui', 'recusou')
  await gatilhos.esperar()
  expect(smtp.cartas.at(-1)).toMatchObject({ para: [emailDe('RH')], texto: expect.stringContaining('Errado') })
  // The helper writes only `respondeu`, so `recusado` comes from the code under test. There is no
  // `link_gerado` between the first two answers because the approver has no link.
  expect(await historico(id)).toEqual([
    'criado',
    'link_gerado',
    'respondeu',
    'respondeu',
    'link_gerado',
    'respondeu',
    'recusado',
  ])
})

// The requests are functions, so each upload happens inside its own test. The WhatsApp case relies
// on no number being connected yet: a later test connects one, and this table has to stay before
// it.
test.each<[string, () => Promise<Partial<PedidoDeEnvelope>>, string]>([
  [
    'o rascunho de outra pessoa',
    async () => ({ documentos: [{ rascunhoCaminho: await subir(admin, uids.Admin), nome: 'a.pdf' }] }),
    'não é um arquivo deste envio',
  ],
  [
    'um PDF cortado',
    async () => ({
      documentos: [{ rascunhoCaminho: await subir(rh, uids.RH, UMA_PAGINA.slice(0, 300)), nome: 'a.pdf' }],
    }),
    'veio pela metade',
  ],
  [
    'um PDF com senha',
    async () => ({ documentos: [{ rascunhoCaminho: await subir(rh, uids.RH, await comSenha()), nome: 'a.pdf' }] }),
    'está protegido com senha',
  ],
  [
    'um PDF pequeno que abre em 600 MB',
    async () => ({ documentos: [{ rascunhoCaminho: await subir(rh, uids.RH, await enorme()), nome: 'a.pdf' }] }),
    '"a.pdf" não tem nenhuma página que se possa ler.',
  ],
  [
    'quem não responde pelo setor',
    async () => ({ signatarios: [pessoa({ usuarioId: uids.RH, setorId: 'dp' })] }),
    'não é responsável',
  ],
  ['dois com o mesmo e-mail', async () => ({ signatarios: [pessoa({}), pessoa({ id: 'p2' })] }), 'o mesmo e-mail'],
  [
    'um canal que não existe aqui',
    async () => ({ signatarios: [pessoa({ celular: '21999990000', canais: ['whatsapp'] })] }),
    'nenhum canal',
  ],
])('recusa %s, e não deixa nada', async (_, dados, frase) => {
  // Counting before and after catches a refusal that comes too late, after the envelope was
  // already written.
  const antes = await banco.contar(`${RAIZ}/assinaturas`)
  await expect(criar(await dados())).rejects.toThrow(frase)
  expect(await banco.contar(`${RAIZ}/assinaturas`)).toBe(antes)
})

// An open mirror blocks another for the same month and employee; cancelling it frees the month.
test('o espelho de um mês só se envia uma vez, enquanto o anterior vale', async () => {
  const espelho = {
    modo: 'espelho',
    signatarios: [pessoa({ funcionarioId: 'ana' })],
    origem: { tipo: 'espelho-ponto', competencia: '2026-03', funcionarioId: 'ana' },
  } as const satisfies Partial<PedidoDeEnvelope>
  const { envelopeId } = await criar(espelho)
  await expect(criar(espelho)).rejects.toMatchObject({ code: 'already-exists' })
  await agir(rh, envelopeId, 'cancelar', { motivo: 'Mês errado' })
  await expect(criar(espelho)).resolves.toBeTruthy()
})

test('o espelho duplicado é o do mesmo mês da mesma pessoa, e não um segundo', async () => {
  await banco.gravar(`${RAIZ}/funcionarios/lia`, { nome: 'Lia Reis', email: 'lia@x.com.br', status: 'Ativo' })
  const origem = { tipo: 'espelho-ponto', competencia: '2026-05', funcionarioId: 'lia', retrato: 'aaaa' } as const
  const { envelopeId } = await criar({ modo: 'espelho', signatarios: [pessoa({ funcionarioId: 'lia' })], origem })
  const duplicar = async () => {
    const copia = await agir(rh, envelopeId, 'duplicar', {})
    // The copy is sent as `avulso`, as if the page had forgotten where it came from. The server is
    // still expected to treat it as the mirror of that month: refused while the first is open, and
    // stored with the original `origem`, `retrato` included, once that one is cancelled.
    return criarCom(rh)({ chave: novaChave(), pedido: { ...copia, origem: { tipo: 'avulso' } } })
  }
  await expect(duplicar()).rejects.toMatchObject({ code: 'already-exists' })
  await agir(rh, envelopeId, 'cancelar', { motivo: 'Venceria nas férias dela' })
  expect(await ler((await duplicar()).envelopeId)).toMatchObject({ origem })
})

test('de um espelho assinado só se envia outro se o ponto mudou depois, e o assinado fica', async () => {
  const doPonto = (retrato: string) =>
    criar({
      modo: 'espelho',
      signatarios: [pessoa({ funcionarioId: 'ana' })],
      origem: { tipo: 'espelho-ponto', competencia: '2026-04', funcionarioId: 'ana', retrato },
    })
  const { envelopeId } = await doPonto('aaaa')
  await expect(doPonto('bbbb')).rejects.toMatchObject({ code: 'already-exists' })
  // Marked as concluded by hand. There is no `final` on the envelope, so the trigger that sends
  // copies returns at once and no letter gets in the way.
  await banco.atualizar(`${RAIZ}/assinaturas/${envelopeId}`, { situacao: 'concluido' })
  // With the signed mirror on `aaaa`, the same `retrato` is refused and `bbbb` passes, because the
  // time record changed. That second mirror is now open, so `cccc` is refused although it differs
  // from both: a change counts against a signed mirror, not against one still waiting.
  await expect(doPonto('aaaa')).rejects.toMatchObject({ code: 'already-exists' })
  await expect(doPonto('bbbb')).resolves.toBeTruthy()
  expect(await ler(envelopeId)).toMatchObject({ situacao: 'concluido', origem: { retrato: 'aaaa' } })
  await expect(doPonto('cccc')).rejects.toMatchObject({ code: 'already-exists' })
})

test('quem é trocado deixa de abrir, e quem entra recebe o seu link', async () => {
  const { envelopeId: id, links } = await criar()
  const novo = { nome: 'Bia Reis', email: 'bia@fora.com.br', celular: null, cpf: null }
  const { link } = await agir(rh, id, 'trocarSignatario', { signatarioId: 'p1', pessoa: novo })
  await expect(abre(links[0]!.link)).rejects.toMatchObject({ details: { motivo: 'LINK_MORTO' } })
  expect(await abre(link)).toBe('Bia Reis')
  expect(smtp.cartas.map(({ para }) => para[0])).toEqual(['rui@fora.com.br', 'bia@fora.com.br'])
  // Asked with `seDevido`, nothing is due so soon after the link went out, and nobody is reminded.
  // Without it, someone has pressed the button and the reminder goes.
  expect(await agir(rh, id, 'lembrar', { seDevido: true })).toEqual({ lembrados: 0 })
  expect(await agir(rh, id, 'lembrar', {})).toEqual({ lembrados: 1 })
})

test('não entra no lugar de outro quem não teria por onde receber o código', async () => {
  const { envelopeId: id } = await criar()
  // The signer's channel stays `email` when the person changes, so a newcomer with just a phone
  // number could never receive the code. The swap must fail before anything is written, and the
  // old name must still be there.
  const novo = { nome: 'Bia Reis', email: null, celular: '21987654321', cpf: null }
  const troca = agir(rh, id, 'trocarSignatario', { signatarioId: 'p1', pessoa: novo })
  await expect(troca).rejects.toThrow('informe o e-mail')
  expect((await ler(id))!.signatarios![0]).toMatchObject({ nome: 'Rui Costa' })
})

test('um processo guarda também as provas que uma troca de pessoa apagaria', async () => {
  // The hold is left on when the test ends, so it is placed on an address that no other test uses.
  const { envelopeId: id } = await criar({ signatarios: [pessoa({ email: 'guardado@fora.com.br' })] })
  await agir(admin, id, 'guardaJudicial', { ligar: true, motivo: 'Processo 2', signatarioId: 'p1' })
  const provas = `${RAIZ}/assinaturas_provas/${id}-p1`
  // The proof is written by hand because a swap normally clears what the replaced person left.
  // Under a hold the swap itself is refused, and the proof has to survive.
  await banco.gravar(provas, { envelopeId: id, signatarioId: 'p1', evidencias: [{ tipo: 'selfie', caminho: 'x.jpg' }] })
  const novo = { nome: 'Bia Reis', email: 'bia@fora.com.br', celular: null, cpf: null }
  const troca = agir(rh, id, 'trocarSignatario', { signatarioId: 'p1', pessoa: novo })
  await expect(troca).rejects.toThrow('guardado por processo judicial')
  expect(await banco.ler(provas)).not.toBeNull()
})

test('de duas pessoas com o mesmo e-mail, cada uma tem a sua guarda, e a de uma acaba sem a da outra', async () => {
  // The same family e-mail with two different CPFs, in separate documents. If holds were told
  // apart by e-mail alone, releasing the mother's would let the son's document be deleted.
  const familia = (cpf: string) => criar({ signatarios: [pessoa({ cpf, email: 'familia@fora.com.br' })] })
  const [{ envelopeId: daMae }, { envelopeId: doFilho }] = [await familia('52998224725'), await familia('11144477735')]
  const guardar = (id: string, ligar: boolean) =>
    agir(admin, id, 'guardaJudicial', { ligar, motivo: 'Processo 3', signatarioId: 'p1' })
  const excluir = (id: string) =>
    agir(admin, id, 'excluir', { motivo: 'Enviado em duplicidade', confirmacao: 'excluir' })
  await guardar(daMae, true)
  await guardar(doFilho, true)
  await guardar(daMae, false)
  await expect(excluir(doFilho)).rejects.toThrow('guardado por processo judicial')
  await guardar(doFilho, false)
  await expect(excluir(doFilho)).resolves.toBeTruthy()
})

test('quem cuida de outra empresa da mesma pessoa liga a sua guarda, e a dele não acaba com a primeira', async () => {
  const perfil = `${RAIZ}/usuarios/${uids.Admin}`
  const cuidaDe = (empresa: string) => banco.mesclar(perfil, { permissoes: { empresasPermitidas: [empresa] } })
  await banco.gravar(`${RAIZ}/funcionarios/eva`, { nome: 'Eva Reis', email: 'eva@x.com.br', empresaId: 'norte' })
  const daEva = () => criar({ signatarios: [pessoa({ funcionarioId: 'eva' })] })
  const guardar = (id: string, ligar: boolean) =>
    agir(admin, id, 'guardaJudicial', { ligar, motivo: 'Processo 4', signatarioId: 'p1' })
  const { envelopeId: doNorte } = await daEva()
  // The employee changes company between the two documents, so one belongs to `norte` and the
  // other to `sul`. The single Admin then plays two people by switching `empresasPermitidas`
  // before each action.
  await banco.atualizar(`${RAIZ}/funcionarios/eva`, { empresaId: 'sul' })
  const { envelopeId: doSul } = await daEva()

  await cuidaDe('norte')
  await guardar(doNorte, true)
  await cuidaDe('sul')
  await guardar(doSul, true)
  await cuidaDe('norte')
  // The hold set for `norte` ends here while the one set for `sul` stands, so the deletion tried
  // from `sul` must still fail.
  await guardar(doNorte, false)
  await cuidaDe('sul')
  const excluir = agir(admin, doSul, 'excluir', { motivo: 'Enviado em duplicidade', confirmacao: 'excluir' })
  await expect(excluir).rejects.toThrow('guardado por processo judicial')
  // An empty list lifts the restriction, which the later tests that use the Admin page depend on.
  await banco.mesclar(perfil, { permissoes: { empresasPermitidas: [] } })
})

test('a carta que não sai fica dita, e o documento existe', async () => {
  // A failed letter must not undo the creation: the call still answers with the link, so someone
  // can pass it on by hand, and the error is kept on the signer for whoever opens the document
  // later.
  smtp.modo = 'recusa'
  const { envelopeId, links } = await criar()
  expect(links[0]).toMatchObject({ link: expect.any(String), erroNoEnvio: expect.any(String) })
  expect((await ler(envelopeId))!.signatarios![0]).toMatchObject({ erroNoEnvio: expect.any(String) })
})

test('o link que o sistema não entregou, e alguém copiou para o mandar, deixa de pedir que o façam', async () => {
  smtp.modo = 'recusa'
  const { envelopeId: id } = await criar()
  // The alerts are computed for an hour from now, not for this instant, so the expectation
  // describes a failure that has been standing for a while.
  const alertas = async () => alertasDoModulo([(await ler(id))!], Date.now() + 3_600_000).map(({ tipo }) => tipo)
  expect(await alertas()).toEqual(['falha-no-envio'])
  await agir(rh, id, 'linkNovo', { signatarioId: 'p1' })
  expect(await alertas()).toEqual([])
  // The property has to be gone, not just emptied. Copying the link counts as someone taking
  // charge of the delivery.
  expect((await ler(id))!.signatarios![0]).not.toHaveProperty('erroNoEnvio')
})

// `cabem` says how many letters an account still takes, so 0 stands for an account that has
// reached its limit while the server itself answers. Both cases are temporary failures, which the
// routine must retry without anyone asking.
test.each([
  ['o servidor de e-mail fora', { modo: 'fora' }],
  ['a conta no limite do provedor dela', { cabem: { [smtp.variaveis.EMAIL_REMETENTE!]: 0 } }],
] as const)('com %s, o link e a cópia assinada saem quando volta a mandar', async (_, semMandar) => {
  const volta = { modo: 'aceita', cabem: {} }
  Object.assign(smtp, semMandar)
  const { envelopeId: id } = await criar()
  await rotinas.rodar('assinaturas', 'alfa')
  // The routine has just tried again and failed again, yet the history keeps one entry. Otherwise
  // a long outage would fill it with a line for every run.
  expect((await historico(id)).filter(tipo => tipo === 'falha_no_envio')).toHaveLength(1)
  Object.assign(smtp, volta)
  await rotinas.rodar('assinaturas', 'alfa')
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['rui@fora.com.br']])
  expect((await ler(id))!.signatarios![0]).toMatchObject({ enviadoEm: expect.any(String) })

  // Também a quem entretanto o recebeu por outra mão: sem isso, ficaria sem lembretes.
  Object.assign(smtp, semMandar)
  const { envelopeId: copiado } = await criar()
  await agir(rh, copiado, 'linkNovo', { signatarioId: 'p1' })
  Object.assign(smtp, volta)
  await rotinas.rodar('assinaturas', 'alfa')
  expect((await ler(copiado))!.signatarios![0]).toMatchObject({ canalDoLink: 'email', enviadoEm: expect.any(String) })
  smtp.cartas.length = 0

  Object.assign(smtp, semMandar)
  // The copy is sent by a trigger that throws `AindaNao`, and `concluir` surfaces that while
  // waiting. In the case of the provider's limit this counts one attempt in `noLimite`; two would
  // exhaust it, so the retry below still gets through, and its success clears the count.
  await expect(concluir(id)).rejects.toThrow('A cópia assinada ainda não saiu')
  Object.assign(smtp, volta)
  await retomarOsGatilhos(servidor)
  expect(smtp.cartas.map(({ anexos }) => anexos[0]?.nome)).toEqual(['contrato.pdf'])
})

test('de sete espelhos por uma caixa que só leva cinco cartas por dia, os outros dois saem sozinhos no dia seguinte', async () => {
  const caixa = 'rh@alfa.example'
  const lote = banco.lote()
  const conta = { host: '127.0.0.1', porta: smtp.porta, usuario: caixa, senha: 'abcd' }
  await guardarLigacao(servidor, 'alfa', remetentePrincipal, conta, lote)
  await banco.escrever(lote)
  await banco.gravar(`${RAIZ}/config/email`, { host: conta.host, email: caixa })
  // Registered as a cleanup so it runs even if an expectation fails. The tests after this one send
  // through the server's own account, and this configuration would divert their letters.
  onTestFinished(async () => {
    vi.useRealTimers()
    await banco.apagar(`${RAIZ}/config/email`)
  })
  Object.assign(smtp, { senhas: { [caixa]: conta.senha }, cabem: { [caixa]: 5 } })
  const pessoas = Array.from({ length: 7 }, (_, i) => `p${i}@espelhos.example`)
  // Created one after the other, so it is known which ones fit: `p0` to `p4` go out at once and
  // `p5` and `p6` stay behind.
  for (const email of pessoas) await criar({ modo: 'espelho', signatarios: [pessoa({ email })] })
  // Counts just the letters that left through this box. Nothing clears them between the two
  // checks, so the second list holds both days: five plus two.
  const receberam = () => smtp.cartas.flatMap(({ usuario, para }) => (usuario === caixa ? para : [])).sort()
  await rotinas.rodar('assinaturas', 'alfa')
  expect(receberam()).toEqual(pessoas.slice(0, 5))
  // Only `Date` is faked. Timers stay real, because the connections to the mail double and the
  // waits inside the server would hang if they were frozen too.
  vi.useFakeTimers({ now: Date.now() + 86_400_000, toFake: ['Date'] })
  smtp.cabem = { [caixa]: 5 }
  await rotinas.rodar('assinaturas', 'alfa')
  expect(receberam()).toEqual(pessoas)
})

test('com a conta no limite do provedor, duas cópias batem-lhe à porta; as outras esperam sem insistir, e saem todas depois', async () => {
  const ids = await Promise.all([criar(), criar(), criar()])
  smtp.cabem = { [smtp.variaveis.EMAIL_REMETENTE!]: 0 }
  // The first two refusals count one each and reach the 2 that `noLimite` allows in 15 minutes.
  // The third document is held back by that count alone: the account already accepts letters again
  // by then, and still none may leave.
  const [ultima, ...antes] = ids.map(({ envelopeId }) => envelopeId)
  for (const id of antes) await expect(concluir(id)).rejects.toThrow('A cópia assinada ainda não saiu')
  smtp.cabem = {}
  await expect(concluir(ultima!)).rejects.toThrow('A cópia assinada ainda não saiu')
  expect(smtp.cartas).toEqual([])
  // The hour given here is longer than the 15 minutes of the window, so the count has lapsed and
  // all three copies go out.
  await retomarOsGatilhos(servidor, 3_600_000)
  expect(smtp.cartas).toHaveLength(3)
})

test('a carta que o servidor de e-mail manda tentar mais tarde sai depois, sem segurar as dos outros', async () => {
  const [rui, ana] = ['rui@fora.com.br', 'ana@fora.com.br']
  // Empties the list as it reads it, so each check sees just the letters sent since the previous
  // one.
  const saidas = () => smtp.cartas.splice(0).map(({ para }) => para[0])
  smtp.adiados = [rui, ana]
  const signatarios = [pessoa({ email: rui }), pessoa({ id: 'p2', email: ana })]
  const { envelopeId: id } = await criar({ signatarios })
  // Quem também o copia para o mandar por outra mão não desiste da carta.
  await agir(rh, id, 'linkNovo', { signatarioId: 'p1' })
  const adiada = { canalDoLink: 'email', erroNoEnvio: expect.stringContaining('mais tarde') }
  expect((await ler(id))!.signatarios).toMatchObject([adiada, adiada])
  // In the first round one address is still put off and the other must receive all the same; in
  // the second nothing is put off and just the one left over receives. A letter to the person
  // already served would show up as an extra entry.
  for (const [adiados, recebe] of [
    [[rui], ana],
    [[], rui],
  ] as const) {
    smtp.adiados = [...adiados]
    await rotinas.rodar('assinaturas', 'alfa')
    expect(saidas()).toEqual([recebe])
  }

  // The other signer answers first because `concluir` gives the answer of `p1` and expects it to
  // be the last one missing.
  await responder(id, 'p2')
  smtp.adiados = [rui]
  // The address put off comes first in the list, and the second person still gets the copy:
  // `mandarCopias` goes on after a failure that concerns a single recipient. On the retry the
  // unchanged `chave` keeps that second person from getting it twice.
  await expect(concluir(id)).rejects.toThrow('A cópia assinada ainda não saiu')
  expect(saidas()).toEqual([ana])
  smtp.adiados = []
  await retomarOsGatilhos(servidor)
  expect(saidas()).toEqual([rui])
})

test('os links que hoje já não cabem na conta do servidor saem amanhã, sozinhos', async () => {
  onTestFinished(() => void vi.useRealTimers())
  // The day's count is written as already full, 500 of 500. It belongs to today's date, so moving
  // the clock a day ahead is enough to make room again.
  const doDia = { dia: hoje(), cartas: 500, maximo: 500, pessoasContadasEm: Date.now() }
  await banco.gravar(caminhoDasCartasDoDia('alfa'), { ...doDia, avisosDeAcesso: 0, dito: true })
  const { envelopeId: id, links } = await criar()
  expect(links).toMatchObject([{ erroNoEnvio: expect.stringContaining('Mande amanhã') }])
  await rotinas.rodar('assinaturas', 'alfa')
  expect(smtp.cartas).toEqual([])
  vi.useFakeTimers({ now: Date.now() + 86_400_000, toFake: ['Date'] })
  await rotinas.rodar('assinaturas', 'alfa')
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['rui@fora.com.br']])
  expect((await ler(id))!.signatarios![0]).toMatchObject({ enviadoEm: expect.any(String) })
})

test('se o servidor cai enquanto manda o link a quem vem depois, a carta sai quando ele volta', async () => {
  // Signals that the moment of the crash was reached and then returns a promise that never
  // settles. The delivery stays stuck there for good, as it would in a process that died, and none
  // of its later clean-up runs.
  const cair = (caiu: () => void) => {
    caiu()
    return new Promise<never>(() => {})
  }
  // A separate `Correio` with the server's own settings, so that replacing `tentar` does not
  // affect the one the rest of the server uses.
  const comCorreio = (tentar: Correio['tentar']) => ({
    correio: Object.assign(new Correio(servidor.saida, servidor.ajustes, () => {}), { tentar }),
  })
  // The three moments at which a crash leaves different traces: before the link exists, with the
  // letter reserved but not sent, and with the letter sent but not recorded. `Object.create` keeps
  // the other methods of `links` reachable while `criar` is replaced.
  const quedas: Record<string, (caiu: () => void) => Partial<typeof servidor>> = {
    'antes-da-carta': caiu => ({ links: Object.assign(Object.create(servidor.links), { criar: () => cair(caiu) }) }),
    'carta-reservada': caiu => comCorreio(() => cair(caiu)),
    'carta-entregue': caiu => comCorreio(carta => servidor.correio.tentar(carta).then(() => cair(caiu))),
  }
  // Outro processo tem a vez dos gatilhos, e morre no meio de cada entrega. Só a toma depois de acabar a deste.
  vi.useFakeTimers({ now: Date.now() + 5 * 60_000, toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // Holding the turn keeps the server's own triggers from delivering the link when `p1` answers;
  // otherwise they would get there before the simulated crash.
  const vez = await Vez.tomar(banco, vezDosGatilhos('alfa'))
  const ids: string[] = []
  for (const [queda, casaQueCai] of Object.entries(quedas)) {
    const { envelopeId } = await criar({
      ordem: 'sequencial',
      signatarios: [pessoa({}), pessoa({ id: 'p2', ordem: 2, email: `${queda}@fora.com.br` })],
    })
    await responder(envelopeId, 'p1')
    // Waits for the crash and not for the delivery, which never finishes.
    await new Promise<void>(caiu => void entregarAQuemTemAVez({ ...servidor, ...casaQueCai(caiu) }, 'alfa', envelopeId))
    ids.push(envelopeId)
  }
  // Clears the letter that did leave in `carta-entregue`. That person is expected below all the
  // same: when it is not known whether a link arrived, sending it twice is better than leaving the
  // document stuck.
  smtp.cartas = []
  vi.setSystemTime(Date.now() + 1_000)
  await vez!.soltar()
  await gatilhos.esperar()
  expect(smtp.cartas.map(({ para }) => para[0])).toEqual(Object.keys(quedas).map(queda => `${queda}@fora.com.br`))
  for (const id of ids) expect((await ler(id))!.signatarios![1]).toMatchObject({ enviadoEm: expect.any(String) })
})

test('o link que uma queda interrompeu ao criar o documento sai pela rotina', async () => {
  const { envelopeId: id } = await criar()
  await naMesa(banco, 'alfa', id, mesa => {
    // Rebuilds what a crash leaves behind: the sending was marked as begun 11 minutes ago and
    // never as done. The mark must be old, or the routine could take it for a sending still under
    // way.
    const quem = mesa.signatario('p1')
    delete quem.enviadoEm
    quem.saindoEm = new Date(Date.now() - 11 * 60_000).toISOString()
  })
  smtp.cartas = []
  await rotinas.rodar('assinaturas', 'alfa')
  await gatilhos.esperar()
  expect(smtp.cartas.map(({ para }) => para)).toEqual([['rui@fora.com.br']])
  expect((await ler(id))!.signatarios![0]).toMatchObject({ enviadoEm: expect.any(String) })
})

test('com o número conectado, o link e o código vão pelo WhatsApp, e o link que não chega fica dito', async () => {
  await ligarNumeroDeTeste(servidor, 'alfa', ['assinaturas_link'])
  const porWhatsApp = { email: null, celular: '21999990000', canais: ['whatsapp'], canalDoLink: 'whatsapp' } as const
  // `canais` is given again because `as const` made the array in `porWhatsApp` read-only, and the
  // request's type wants an ordinary one.
  const pessoas = [pessoa({ ...porWhatsApp, canais: ['whatsapp'] })]
  const { envelopeId: id, links } = await criar({ signatarios: pessoas })
  expect(links[0]).not.toHaveProperty('erroNoEnvio')
  const destino = destinoDoSignatario('alfa', id, 'p1')
  expect(await mandarCodigo({ ...servidor, origem: '127.0.0.1' }, destino, pessoas[0]!, 'whatsapp')).toBe(
    '(21) *****-0000',
  )
  // Links wait in a queue and leave in daytime, so the clock is set to noon for one run of it. The
  // waits on either side let the messages be queued before and their results be recorded after.
  const andarAFila = async () => {
    await gatilhos.esperar()
    // Um link só sai de dia.
    vi.useFakeTimers({ now: new Date(`${hoje()}T12:00:00-03:00`), toFake: ['Date'] })
    await rotinas.rodar('filaDoWhatsApp', 'alfa')
    await gatilhos.esperar()
    vi.useRealTimers()
  }
  await andarAFila()
  // Takes the first message sent with that template, so it has to be read before another document
  // adds a second. The result has a list of texts for each component: the body's values first,
  // then the button's.
  const mandado = (modelo: string) => {
    const { components } = whatsapp.mandadas.find(({ template }) => template?.name === modelo)!.template!
    return components.map(({ parameters }) => parameters.map(({ text }) => text))
  }
  const [valores, [botao]] = mandado('assinatura_link') as [string[], [string]]
  expect(valores.slice(0, 3)).toEqual(['Rui', expect.any(String), 'Contrato'])
  // The button carries the organisation and the token, `alfa/<token>`, and the fixed part of the
  // address is put in front of it here.
  expect(await abre(`https://atalaia.example/assinatura/${botao}`)).toBe('Rui Costa')
  const codigo = mandado('assinatura_codigo')[0]![0]!
  await expect(servidor.codigos.conferir(destino, porWhatsApp.celular, codigo, 60, '127.0.0.1')).resolves.toBeTruthy()

  whatsapp.recusa = 131026
  const { envelopeId } = await criar({ signatarios: pessoas })
  await andarAFila()
  // The failure appears once the queue has run, after the creation already answered without an
  // error, so it is looked for on the envelope and in the history and not in `links`.
  expect((await ler(envelopeId))!.signatarios![0]).toMatchObject({ erroNoEnvio: expect.stringContaining('WhatsApp') })
  expect(await historico(envelopeId)).toContain('falha_no_envio')
})

test('ao colaborador sem e-mail, o link vai para o telefone que a ficha mostra, diga a página o que disser', async () => {
  // Three numbers compete: `tel` and `celular` on the record, and the one the page sends. `tel`
  // must win; it is stored as `21988887777` and queued with the country code as `5521988887777`.
  const gil = { nome: 'Gil Reis', tel: '(21) 98888-7777', celular: '21900000000', empresaId: 'norte', status: 'Ativo' }
  await banco.gravar(`${RAIZ}/funcionarios/gil`, gil)
  const doCadastro = { funcionarioId: 'gil', email: null, celular: '21911111111' }
  const { envelopeId: id } = await criar({
    signatarios: [pessoa({ ...doCadastro, canais: ['whatsapp'], canalDoLink: 'whatsapp' })],
  })
  expect((await ler(id))!.signatarios).toMatchObject([{ nome: 'Gil Reis', celular: '21988887777' }])
  const saem = await banco.buscar(`${RAIZ}/wa_fila`, { filtros: [['refId', '==', id]] })
  expect(saem).toMatchObject([{ telefone: '5521988887777' }])
})

test('o link que esperava pela manhã não sai a quem já não se espera', async () => {
  // At 22h the link is not sent but left in the queue as `pendente`, which gives the test time to
  // change the document before the morning.
  vi.useFakeTimers({ now: new Date(`${hoje()}T22:00:00-03:00`), toFake: ['Date'] })
  const porWhatsApp = (id: string, celular: string) =>
    pessoa({ id, celular, email: null, canais: ['whatsapp'], canalDoLink: 'whatsapp' })
  const { envelopeId: id } = await criar({
    signatarios: [porWhatsApp('p1', '21999990001'), porWhatsApp('p2', '21999990002')],
  })
  const estados = async () => {
    await gatilhos.esperar()
    const mensagens = await banco.buscar<{ telefone: string; estado: string }>(`${RAIZ}/wa_fila`, {
      filtros: [['refId', '==', id]],
    })
    // Sorted by phone, so the first state belongs to `p1` and the second to `p2`, whatever order
    // the database returns them in.
    return mensagens.sort((a, b) => (a.telefone < b.telefone ? -1 : 1)).map(({ estado }) => estado)
  }
  expect(await estados()).toEqual(['pendente', 'pendente'])
  await responder(id, 'p1')
  // One answer withdraws one message; the cancellation then withdraws the other. Neither counts as
  // a failed delivery, or the sender would be warned about links that nobody needs any more.
  expect(await estados()).toEqual(['cancelado', 'pendente'])
  await agir(rh, id, 'cancelar', { motivo: 'Mês errado' })
  expect(await estados()).toEqual(['cancelado', 'cancelado'])
  expect(await historico(id)).not.toContain('falha_no_envio')
  vi.useRealTimers()
})

test('excluído à noite e restaurado, o documento ainda manda o link de manhã', async () => {
  vi.useFakeTimers({ now: new Date(`${hoje()}T22:00:00-03:00`), toFake: ['Date'] })
  const porWhatsApp = { celular: '21999990004', email: null, canais: ['whatsapp'], canalDoLink: 'whatsapp' } as const
  const { envelopeId: id } = await criar({ signatarios: [pessoa({ ...porWhatsApp, canais: ['whatsapp'] })] })
  await agir(admin, id, 'excluir', { motivo: 'Excluído por engano', confirmacao: 'excluir' })
  await gatilhos.esperar()
  await agir(admin, id, 'restaurarDaLixeira', {})
  await gatilhos.esperar()
  vi.useRealTimers()
  const mensagens = await banco.buscar<{ estado: string }>(`${RAIZ}/wa_fila`, { filtros: [['refId', '==', id]] })
  // Only the presence of a pending message is required, since the deletion may have left a
  // cancelled one beside it. Without one, the restored document would wait for someone who never
  // got a link.
  expect(mensagens.map(({ estado }) => estado)).toContain('pendente')
  expect(await historico(id)).not.toContain('falha_no_envio')
})

test('a mensagem que esperava pela manhã leva o link que se copiou entretanto, e não o que parou de funcionar', async () => {
  vi.useFakeTimers({ now: new Date(`${hoje()}T22:00:00-03:00`), toFake: ['Date'] })
  const porWhatsApp = { celular: '21999990003', email: null, canais: ['whatsapp'], canalDoLink: 'whatsapp' } as const
  const { envelopeId: id } = await criar({ signatarios: [pessoa({ ...porWhatsApp, canais: ['whatsapp'] })] })
  // A new link makes the previous one stop working, so the queued message must be brought up to
  // date with it, or the person would receive a dead link in the morning.
  const { link } = await agir(rh, id, 'linkNovo', { signatarioId: 'p1' })
  const [mensagem] = await banco.buscar(`${RAIZ}/wa_fila`, { filtros: [['refId', '==', id]] })
  const conteudo = await lerConteudo(servidor, 'alfa', mensagem!.id)
  vi.useRealTimers()
  const levado = `https://atalaia.example/assinatura/${conteudo?.modelo?.botao}`
  expect(levado).toBe(link)
  expect(await abre(levado)).toBe('Rui Costa')
})

test('corrigido o nome de quem ainda esperava pela manhã, nenhuma das mensagens leva um link que não abre', async () => {
  vi.useFakeTimers({ now: new Date(`${hoje()}T22:00:00-03:00`), toFake: ['Date'] })
  const porWhatsApp = { celular: '21999990005', email: null, canais: ['whatsapp'], canalDoLink: 'whatsapp' } as const
  const { envelopeId: id } = await criar({ signatarios: [pessoa({ ...porWhatsApp, canais: ['whatsapp'] })] })
  const certo = { nome: 'Ruy Costa', celular: '21999990005', email: null, cpf: null }
  vi.setSystemTime(Date.now() + 60_000)
  await agir(rh, id, 'trocarSignatario', { signatarioId: 'p1', pessoa: certo })
  await gatilhos.esperar()
  const mensagens = await banco.buscar(`${RAIZ}/wa_fila`, { filtros: [['refId', '==', id]] })
  const conteudos = await Promise.all(mensagens.map(mensagem => lerConteudo(servidor, 'alfa', mensagem.id)))
  vi.useRealTimers()
  const abertos = conteudos.map(conteudo => abre(`https://atalaia.example/assinatura/${conteudo?.modelo?.botao}`))
  // The correction keeps the same phone, so two messages are waiting for the same person. Both
  // must open, and under the corrected name, because nobody can tell which of the two will be
  // tapped.
  expect(await Promise.all(abertos)).toEqual(['Ruy Costa', 'Ruy Costa'])
})

test('quem entra no lugar de outro enquanto a carta dele ainda saía recebe a sua', async () => {
  const { envelopeId: id } = await criar({ signatarios: [pessoa({ email: 'antes@fora.com.br' })] })
  const trocar = (nome: string) =>
    agir(rh, id, 'trocarSignatario', {
      signatarioId: 'p1',
      pessoa: { nome, email: `${nome.toLowerCase()}@fora.com.br`, celular: null, cpf: null },
    })
  // Bound before the spy goes in, so the letter held back can still be sent through the real
  // method.
  const tentar = servidor.correio.tentar.bind(servidor.correio)
  smtp.cartas = []
  // Stops the first swap just as its letter is about to leave and lets a whole second swap run
  // inside it. That is why Bia's letter arrives before Ana's, although Ana's swap began first.
  const espia = vi.spyOn(servidor.correio, 'tentar').mockImplementationOnce(async (...carta) => {
    espia.mockRestore()
    await trocar('Bia')
    return tentar(...carta)
  })
  await trocar('Ana')
  expect(smtp.cartas.map(({ para }) => para[0])).toEqual(['bia@fora.com.br', 'ana@fora.com.br'])
  const links = smtp.cartas.map(({ texto }) => /https:\S+\/assinatura\/\S+/.exec(texto)![0])
  expect(await abre(links[0]!)).toBe('Bia')
  // The late letter still goes out, but its link must not open: by then the place belongs to
  // someone else. Three links were made, counting the one from the creation, and the history must
  // show only two.
  await expect(abre(links[1]!)).rejects.toMatchObject({ code: 'not-found' })
  expect((await historico(id)).filter(tipo => tipo === 'link_gerado')).toHaveLength(2)
})

test('duplicar dá um rascunho que se pode enviar', async () => {
  const { envelopeId } = await criar()
  const copia = await agir(rh, envelopeId, 'duplicar', {})
  const criado = await criarCom(rh)({ chave: novaChave(), pedido: { ...copia, origem: { tipo: 'avulso' } } })
  expect(await ler(criado.envelopeId)).toMatchObject({ titulo: 'Contrato', signatarios: [{ nome: 'Rui Costa' }] })
})

test('só vê e muda um documento quem cuida de uma das empresas dele', async () => {
  const { envelopeId: id } = await criar({ signatarios: [pessoa({ funcionarioId: 'ana' })] })
  const { caminho } = (await ler(id))!.documentos![0]!
  const baixar = noServidor<Atende<AssinaturaBaixar>>('assinaturaBaixar', { nuvem: rh.nuvem })
  const { url } = await baixar({ caminho })
  expect(new Uint8Array(await (await fetch(servidor.endereco + url)).arrayBuffer())).toEqual(new Uint8Array(UMA_PAGINA))
  const perfil = `${RAIZ}/usuarios/${uids.RH}`
  await banco.mesclar(perfil, { permissoes: { empresasPermitidas: ['sul'] } })
  // Someone from another company gets the same answer as for a document that does not exist, both
  // when downloading and when acting on it.
  await expect(baixar({ caminho })).rejects.toMatchObject({ code: 'not-found' })
  await expect(agir(rh, id, 'cancelar', { motivo: 'Não é meu' })).rejects.toMatchObject({ code: 'not-found' })
  // Gives RH access to every company again; the tests below create and change documents through
  // this page.
  await banco.mesclar(perfil, { permissoes: { empresasPermitidas: [] } })
})

/**
 * Brings a document to its end without the sealing step. It gives the answer of `p1`, so any other
 * required answer must already be in, or the envelope would not be `selando`. It rejects when the
 * copies cannot leave yet, and several tests expect exactly that.
 */
async function concluir(id: string, tamanho?: number) {
  await responder(id, 'p1')
  expect(await ler(id)).toMatchObject({ situacao: 'selando', selagemPedidaEm: expect.any(String) })
  // Drops the letters with the links, so what is left afterwards is the signed copies alone.
  smtp.cartas = []
  // The original file stands in for the final PDF. `tamanho` changes just the recorded size, which
  // is what decides between attachment and link, so no large file is needed.
  await naMesa(banco, 'alfa', id, ({ envelope, agora }) => {
    const { caminho, hashOriginal: hash, bytes } = envelope.documentos![0]!
    envelope.final = { caminho, hash, bytes: tamanho ?? bytes, em: agora }
  })
  await gatilhos.esperar()
}

test('a cópia que não cabe numa carta baixa-se pelo link de quem assinou', async () => {
  const { envelopeId: id } = await criar()
  // 30,000,000 bytes is above the attachment limit of 15 × 1,048,576 = 15,728,640, so the letter
  // goes without attachments and carries a new link instead.
  await concluir(id, 30_000_000)
  const [carta] = smtp.cartas
  expect(carta!.anexos).toEqual([])
  expect(await abre(/https:\S+\/assinatura\/\S+/.exec(carta!.texto)![0])).toBe('Rui Costa')
})

test('com o PDF final, cada um recebe a cópia, e quem só a recebe também', async () => {
  const documentos = [{ rascunhoCaminho: await subir(rh, uids.RH), nome: 'Contrato de obra' }]
  const { envelopeId: id } = await criar({ documentos })
  // An observer does not sign and so does not hold up the conclusion, but is in the list that
  // receives copies. The address is expected in lower case.
  await agir(rh, id, 'incluirObservador', { nome: 'Zeca', email: 'Zeca@fora.com.br' })
  await concluir(id)
  // The document's name has no extension, and `comoPdf` adds it so the recipient's system knows
  // how to open the file.
  expect(smtp.cartas.map(({ para, anexos }) => [para[0], anexos[0]?.nome])).toEqual([
    ['rui@fora.com.br', 'Contrato de obra.pdf'],
    ['zeca@fora.com.br', 'Contrato de obra.pdf'],
  ])
  expect(await historico(id)).toEqual(
    expect.arrayContaining(['observador_adicionado', 'respondeu', 'concluido', 'copia_enviada']),
  )
})

test('a cópia que não se sabe se saiu vai outra vez, uma só; se a dúvida fica, o histórico diz', async () => {
  const { envelopeId: id } = await criar()
  // Como a deixa um servidor que cai antes de a mandar.
  const reservada = `${RAIZ}/emails_enviados/c${resumoDe(`assinatura:${id}:p1:copia`)}`
  // The record's id is the digest of the same `chave` that `mandarCopias` uses for its first
  // attempt, so that attempt finds an uncertain sending and reports it. The second, under
  // `copia-outra-vez`, has no such record and sends the one letter expected.
  await banco.gravar(reservada, { ok: false, incerto: true })
  await concluir(id)
  expect(smtp.cartas).toMatchObject([{ para: ['rui@fora.com.br'], anexos: [{ nome: 'contrato.pdf' }] }])

  const { envelopeId: outro } = await criar()
  smtp.modo = 'cai'
  await concluir(outro)
  // Here both attempts end in doubt, and there is no third. Since an uncertain result is not
  // something to wait for, `concluir` does not reject; the copy is closed with the error written
  // in the history.
  expect(smtp.cartas).toHaveLength(2)
  const eventos = await banco.buscar(`${RAIZ}/assinaturas_historico`, { filtros: [['envelopeId', '==', outro]] })
  const dados = { erro: 'Rui Costa: o servidor de e-mail não confirmou o envio' }
  expect(eventos).toContainEqual(expect.objectContaining({ tipo: 'copia_enviada', dados }))
})

test.each([
  ['no dia em que o link chegou', '2026-05-10T15:05', { lembrete: { vezesPorDia: 1, porDias: 3 } }, false],
  ['no dia seguinte, de manhã', '2026-05-11T09:05', { lembrete: { vezesPorDia: 1, porDias: 3 } }, true],
  ['uma hora depois', '2026-05-11T10:05', { lembrete: { vezesPorDia: 1, porDias: 3 } }, false],
  ['a segunda vez do dia', '2026-05-11T15:05', { lembrete: { vezesPorDia: 2, porDias: 3 } }, true],
  ['depois do último dia', '2026-05-14T09:05', { lembrete: { vezesPorDia: 1, porDias: 3 } }, false],
  ['a cada três dias', '2026-05-16T09:05', { lembreteACadaDias: 3 }, true],
  ['entre um e outro', '2026-05-15T09:05', { lembreteACadaDias: 3 }, false],
])('o lembrete automático %s', (_, quando, lembretes, sai) => {
  // 13:00 UTC is 10:00 on 10 May at -03:00. With `porDias: 3` the reminders cover 11, 12 and 13
  // May, so the 14th is too late. With `lembreteACadaDias: 3` they fall on the 13th and the 16th,
  // and the 15th is between two.
  const enviadoEm = '2026-05-10T13:00:00.000Z'
  expect(horaDeLembrar(lembretes, { enviadoEm }, new Date(`${quando}:00-03:00`))).toBe(sai)
})

test('a rotina vence o que passou do prazo e lembra quem falta, das 8h às 20h', async () => {
  const lembrete = { vezesPorDia: 1, porDias: 3 }
  const [vence, espera] = [await criar({ prazoDias: 1 }), await criar({ lembrete })]
  // A quem morreu não se escreve que o documento ainda espera por ela.
  const morta = { nome: 'Ana', email: 'ana@fora.com.br', motivoDesligamento: 'morte-do-empregado' }
  await banco.gravar(`${RAIZ}/funcionarios/morta`, morta)
  await criar({ lembrete, signatarios: [pessoa({ funcionarioId: 'morta' })] })
  smtp.cartas = []
  // Two days ahead, in spite of the name, so that a deadline of one day has certainly passed.
  const amanha = new Date(Date.now() + 2 * 86_400_000).toISOString().slice(0, 10)
  // The first run is before 8h and must send nothing, the second sends the reminder, and the
  // third, five minutes later, must not repeat it.
  for (const hora of ['05:05', '09:05', '09:10']) {
    vi.useFakeTimers({ now: new Date(`${amanha}T${hora}:00-03:00`), toFake: ['Date'] })
    await rotinas.rodar('assinaturas', 'alfa')
  }
  vi.useRealTimers()
  expect((await ler(vence.envelopeId))?.situacao).toBe('expirado')
  const lembrados = await historico(espera.envelopeId)
  expect(lembrados.filter(tipo => tipo === 'lembrete')).toHaveLength(1)
  // Counts over the whole organisation, so it also shows that the employee who died got none and
  // that documents without reminders stayed silent.
  expect(smtp.cartas.filter(({ assunto }) => assunto.startsWith('Lembrete'))).toHaveLength(1)
})

test('o documento que espera por quem já não entra no sistema di-lo, e quem o enviou sabe-o numa carta só', async () => {
  const adm = pessoa({ id: 'adm', papel: 'aprovar', usuarioId: uids.Admin, setorId: 'dp', canalDoLink: 'painel' })
  const signatarios = [pessoa({}), adm]
  const [um, outro, assinado] = [
    await criar({ signatarios }),
    await criar({ signatarios }),
    await criar({ signatarios }),
  ]
  await responder(assinado.envelopeId, 'adm')
  await gatilhos.esperar()
  smtp.cartas = []
  const mudar = (ativo: boolean) => banco.atualizar(`${RAIZ}/usuarios/${uids.Admin}`, { ativo })
  onTestFinished(async () => void (await mudar(true)))
  const passarAHora = async () => {
    await rotinas.rodar('assinaturas', 'alfa')
    const marcas = await Promise.all([um, outro, assinado].map(({ envelopeId }) => ler(envelopeId)))
    return marcas.map(envelope => envelope!.signatarios!.map(({ semAcesso }) => !!semAcesso))
  }
  await mudar(false)
  smtp.modo = 'fora'
  // With the mail server down the signers are not marked. The mark goes with the letter: set
  // without it, the next run would find nothing new and the sender would never hear of it.
  expect((await passarAHora()).flat()).not.toContain(true)
  smtp.modo = 'aceita'
  const parado = [false, true]
  // The second run finds the marks already there and sends nothing more. The third document is not
  // marked, because the Admin had answered it before losing access.
  for (const _ of [1, 2]) expect(await passarAHora()).toEqual([parado, parado, [false, false]])
  const cartas = smtp.cartas.filter(({ assunto }) => assunto.includes('parado'))
  expect(cartas.map(({ para }) => para)).toEqual([[emailDe('RH')]])
  for (const { envelopeId } of [um, outro]) expect(cartas[0]!.texto).toContain(`doc=${envelopeId}`)
  expect(cartas[0]!.texto).not.toContain(assinado.envelopeId)
  await mudar(true)
  // The mark follows the user's present state and is removed once access comes back.
  expect((await passarAHora()).flat()).not.toContain(true)
})

test('quem assina pela empresa e mudou de e-mail recebe no novo o código do que ainda espera por ele', async () => {
  const daEmpresa = {
    id: 'adm',
    papel: 'aprovar',
    usuarioId: uids.Admin,
    setorId: 'dp',
    canalDoLink: 'painel',
  } as const
  const comElas = (email: string) => criar({ signatarios: [pessoa({ email }), pessoa(daEmpresa)] })
  // The same change of address meets three situations: an answer still awaited, an answer already
  // given, and a document where the new address is already another signer's. Only the first is
  // updated; an answer given keeps the contact it was given with.
  const [espera, assinado, doProprio] = [
    await comElas('rui@fora.com.br'),
    await comElas('rui@fora.com.br'),
    await comElas('novo@x.com.br'),
  ]
  await responder(assinado.envelopeId, 'adm')
  const mudar = (email: string) => banco.atualizar(`${RAIZ}/usuarios/${uids.Admin}`, { email })
  onTestFinished(async () => void (await mudar(emailDe('Admin'))))
  await mudar('Novo@x.com.br')
  await gatilhos.esperar()
  const emails = await Promise.all([espera, assinado, doProprio].map(({ envelopeId }) => ler(envelopeId)))
  expect(emails.map(envelope => envelope!.signatarios![1]!.email)).toEqual([
    'novo@x.com.br',
    emailDe('Admin'),
    // Com o contato de outra pessoa do documento, uma assinaria pelas duas.
    emailDe('Admin'),
  ])
})

test('quem responde enquanto os lembretes saem já não recebe o dele', async () => {
  const { envelopeId: id } = await criar()
  // Read before the answer is written, so `lembrar` receives an outdated list, as happens when
  // someone signs while a batch is going out. It has to check the envelope again for each person
  // before sending.
  const [quem] = (await ler(id))!.signatarios!
  await naMesa(banco, 'alfa', id, mesa => {
    mesa.signatario(quem!.id).resposta = 'assinou'
  })
  smtp.cartas = []
  expect(await lembrar(servidor, 'alfa', { id }, [quem!], 'x')).toEqual({ lembrados: 0, falhas: [] })
  expect(smtp.cartas).toEqual([])
})

test('o dossiê traz os arquivos e a história, só para o Admin e para quem enviou', async () => {
  const { envelopeId: id } = await criar()
  // RH created the document, so the recorded author is changed to leave that page without a reason
  // to have the dossier.
  await banco.atualizar(`${RAIZ}/assinaturas/${id}`, { criadoPorUid: 'outro' })
  await expect(agir(rh, id, 'dossie', {})).rejects.toMatchObject({ code: 'permission-denied' })
  const { url, hash, nome } = await agir(admin, id, 'dossie', {})
  const zip = Buffer.from(await (await fetch(servidor.endereco + url)).arrayBuffer())
  expect(createHash('sha256').update(zip).digest('hex')).toBe(hash)
  // Searches the raw bytes of the zip. The file names are always readable there, but finding
  // `Documento criado` also requires the history to be stored without compression.
  for (const parte of ['original-contrato.pdf', 'historico.csv', 'Documento criado'])
    expect(zip.includes(parte)).toBe(true)
  expect([nome, (await ler(id))?.dossie?.hashDoPacote]).toEqual(['dossie-Contrato.zip', hash])
})

test('o dossiê que ainda se montava quando o documento foi apagado de vez não fica guardado', async () => {
  const { envelopeId: id } = await criar()
  const guardar = arquivos.guardar.bind(arquivos)
  // Deletes the document just as the dossier is about to be saved. Waiting for the triggers first
  // lets the clean-up of the deletion finish, so a file saved after it can be removed only by the
  // dossier's own code.
  vi.spyOn(arquivos, 'guardar').mockImplementationOnce(async (...pedido) => {
    await banco.apagar(`${RAIZ}/assinaturas/${id}`)
    await gatilhos.esperar()
    return guardar(...pedido)
  })
  await expect(agir(admin, id, 'dossie', {})).rejects.toMatchObject({ code: 'not-found' })
  expect(await arquivos.listar(`${RAIZ}/assinaturas/envelopes/${id}`)).toEqual([])
})

test('a lixeira: restaura-se, apaga-se em 30 dias, e a guarda judicial segura', async () => {
  const exclusao = { motivo: 'Enviado em duplicidade', confirmacao: 'excluir' }
  const [um, outro] = [await criar(), await criar({ signatarios: [pessoa({ email: 'ze@fora.com.br' })] })]
  const id = um.envelopeId
  await expect(agir(rh, id, 'excluir', exclusao)).rejects.toMatchObject({ code: 'permission-denied' })
  await agir(admin, id, 'excluir', exclusao)
  await expect(abre(um.links[0]!.link)).rejects.toMatchObject({ code: 'not-found' })
  await agir(admin, id, 'restaurarDaLixeira', {})
  // The link sent at the start works again, so restoring does not oblige anyone to send a new one.
  expect(await abre(um.links[0]!.link)).toBe('Rui Costa')

  await agir(admin, id, 'excluir', exclusao)
  await agir(admin, outro.envelopeId, 'excluir', exclusao)
  // The hold is placed on a document already in the trash, and must still keep it from being
  // removed.
  await agir(admin, outro.envelopeId, 'guardaJudicial', { ligar: true, motivo: 'Processo 1', signatarioId: 'p1' })
  // A message already sent, written by hand to check that the removal also clears the name and
  // phone kept in the queue.
  const mensagem = { refColecao: 'assinaturas', refId: id, estado: 'enviado', nomeContato: 'Rui', telefone: '5521' }
  await banco.gravar(`${RAIZ}/wa_fila/do-link`, mensagem)
  // One day past the 30 for which the trash keeps a document.
  vi.useFakeTimers({ now: Date.now() + 31 * 86_400_000, toFake: ['Date'] })
  await rotinas.rodar('assinaturas', 'alfa')
  vi.useRealTimers()
  await gatilhos.esperar()

  expect([await ler(id), (await ler(outro.envelopeId))?.naLixeira]).toEqual([null, true])
  const cartas = await banco.buscar<{ para: string }>(`${RAIZ}/emails_enviados`, {
    filtros: [['motivo', '==', `assinatura:${id}`]],
  })
  // The record of the letter remains, but without the address. The removal erases who received it
  // and keeps the fact that something was sent.
  expect(cartas.map(({ para }) => para)).toEqual([''])
  expect(await banco.ler(`${RAIZ}/wa_fila/do-link`)).toMatchObject({ nomeContato: '', telefone: '' })
  expect(await historico(id)).toEqual([])
  expect(await arquivos.listar(`${RAIZ}/assinaturas/envelopes/${id}`)).toEqual([])
  const doDocumento = { filtros: [['envelopeId', '==', id] as ['envelopeId', '==', string]] }
  const exclusoes = await banco.buscar<RegistroDeExclusao>(`${RAIZ}/assinaturas_exclusoes`, doDocumento)
  // The document was deleted twice, and each deletion has its own record: the first ended in a
  // restoration, the second in the removal.
  expect(exclusoes.map(({ estado }) => estado).sort()).toEqual(['eliminado', 'restaurado'])
  // The verification code outlives the document, so whoever looks up a printed copy can learn that
  // it was eliminated instead of finding nothing.
  expect(await banco.ler(`codigos_de_assinatura/${um.codigoVerificacao}`)).toMatchObject({
    eliminadoEm: expect.any(String),
  })
})
