/*
 * Runs the listing, the links, the batch and the time-clock count against a test server, with a
 * mailbox that catches the codes. The tests share one server, two open pages and one counter that
 * names envelopes and batches. Each test writes its own envelopes straight to the database and
 * then acts through the pages. Codes are read from the last letter received, so a batch can only
 * begin after pedirCodigo has sent one.
 */
import { createHash } from 'node:crypto'
import { PDF } from '@libpdf/core'
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirSmtpDeTeste } from '@nuvem/servidor/correio/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import type {
  AcoesDeMinhasAssinaturas,
  AcoesDoLote,
  AndamentoDoLote,
  AssinaturaBaixar,
  Atende,
  Contrato,
} from '../../contratos'
import { pastaDoEnvelope } from '../../servidor/caminhos'
import { abrirLink } from '../../servidor/links'
import { comDerivados } from '../../servidor/naMesa'
import type { ProvasDoSignatario } from '../../servidor/provas'
import type { Envelope, EventoGuardado, Signatario } from '../../tipos'
import type { LoteGuardado } from './lote'

/**
 * The mailbox opens first because its variables configure the server on the next line.
 */
const smtp = await abrirSmtpDeTeste()
const servidor = await abrirServidorDosTestes({ variaveis: smtp.variaveis, enderecoPublico: 'https://atalaia.example' })
const { banco, arquivos, uids, emailDe, rotinas } = servidor
const RAIZ = 'orgs/alfa'
const [rh, colaborador] = [await abrirPagina(servidor, 'RH'), await abrirPagina(servidor, 'Colaborador')]
afterAll(async () => {
  await Promise.all([rh.fechar(), colaborador.fechar()])
  await smtp.fechar()
})
// Only letters and envelopes are cleared. History and proofs stay, so contador must keep rising: a
// reused id would find the events of an earlier test.
beforeEach(async () => {
  smtp.cartas.length = 0
  for (const { id } of await banco.buscar(`${RAIZ}/assinaturas`)) await banco.apagar(`${RAIZ}/assinaturas/${id}`)
})

/**
 * One blank page serves every envelope; enviar hashes these same bytes, so the stored hash matches
 * the file.
 */
const pdf = PDF.create()
pdf.addPage()
const bytes = await pdf.save()
const UM_PONTO =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII='

/**
 * By default this signer has neither account nor employee record, only an e-mail, so no page finds
 * the document through it until dados adds one of them.
 */
const pessoa = (id: string, dados: Partial<Signatario> = {}): Signatario => ({
  id,
  nome: `Pessoa ${id}`,
  cpf: '52998224725',
  email: 'pessoa1@x.com.br',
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
/**
 * Found through the account of RH, and first in order, so in a default envelope the company's turn
 * comes before the employee's.
 */
const pelaEmpresa = (dados: Partial<Signatario> = {}) =>
  pessoa('rh', { usuarioId: uids.RH, email: emailDe('RH'), papel: 'aprovar', canalDoLink: 'painel', ...dados })
/**
 * Found through the employee record, and second in order unless a test says otherwise.
 */
const daFicha = (dados: Partial<Signatario> = {}) => pessoa('um', { funcionarioId: 'pessoa-1', ordem: 2, ...dados })

let contador = 0
/**
 * Skips the sending flow and writes the envelope as already running. comDerivados fills in what
 * the searches filter on.
 */
async function enviar(dados: Partial<Envelope> = {}): Promise<string> {
  const id = `env${++contador}`
  const caminho = `${pastaDoEnvelope('alfa', id)}/d1.pdf`
  await arquivos.guardar({ caminho, bytes })
  const hashOriginal = createHash('sha256').update(bytes).digest('hex')
  // The deadline grows with the counter: number 3 is due on 2099-01-03. Lists sorted by deadline
  // therefore come out in the order of creation.
  const envelope: Envelope = {
    id,
    situacao: 'em_curso',
    titulo: `Documento ${contador}`,
    modo: 'assinatura',
    ordem: 'sequencial',
    codigoVerificacao: '23456789ABCDEFGH',
    prazoEm: `2099-01-${String(contador).padStart(2, '0')}T00:00:00.000Z`,
    documentos: [{ id: 'd1', nome: 'a.pdf', caminho, paginas: 1, bytes: bytes.length, hashOriginal }],
    signatarios: [pelaEmpresa(), daFicha()],
    empresas: [''],
    ...dados,
  }
  const { id: _, ...guardado } = comDerivados(envelope, new Date().toISOString())
  await banco.gravar(`${RAIZ}/assinaturas/${id}`, guardado)
  return id
}

type Pagina = typeof rh
/**
 * The action name picks the types of both request and answer; the cast is needed because the
 * contract given to noServidor is a loose one.
 */
const chamarMinhas = async <A extends keyof AcoesDeMinhasAssinaturas>(
  { nuvem }: Pagina,
  acao: A,
  dados: AcoesDeMinhasAssinaturas[A]['pede'],
) =>
  noServidor<Atende<Contrato<object, unknown>>>('minhasAssinaturas', { nuvem })({ ...dados, acao }) as Promise<
    AcoesDeMinhasAssinaturas[A]['responde']
  >
const noLote = async <A extends keyof AcoesDoLote>({ nuvem }: Pagina, acao: A, dados: AcoesDoLote[A]['pede']) =>
  noServidor<Atende<Contrato<object, unknown>>>('assinaturaLote', { nuvem })({ ...dados, acao }) as Promise<
    AcoesDoLote[A]['responde']
  >
const respostaDe = async (id: string, quem: string) =>
  (await banco.ler<Envelope>(`${RAIZ}/assinaturas/${id}`))?.signatarios?.find(s => s.id === quem)?.resposta
/**
 * Counts events instead of reading the answer, because a second signature would leave resposta the
 * same but make this 2.
 */
const respostasNoHistorico = async (id: string) =>
  (await banco.buscar<EventoGuardado>(`${RAIZ}/assinaturas_historico`, { filtros: [['envelopeId', '==', id]] })).filter(
    ({ tipo }) => tipo === 'respondeu',
  ).length
/**
 * Fails when no letter has arrived, so the code must be requested first.
 */
const codigoQueChegou = () => /\b\d{6}\b/.exec(smtp.cartas.at(-1)!.texto)![0]

/**
 * Each call makes a new loteId, so repeating a request means reusing the same object. The letter
 * is read even when dados brings its own code.
 */
const comecar = (envelopes: string[], dados: Partial<AcoesDoLote['comecar']['pede']> = {}) => ({
  loteId: `lote${++contador}`,
  canal: 'email' as const,
  codigo: codigoQueChegou(),
  envelopes,
  assinatura: { tipo: 'desenhada' as const, png: UM_PONTO },
  cpfDigitado: null,
  leu: true,
  aceitouOsTermos: true,
  ...dados,
})
/**
 * A call may stop with items still waiting, so this goes on until the batch says it is over.
 */
async function ateOFim(pagina: Pagina, andamento: AndamentoDoLote) {
  let atual = andamento
  while (!atual.terminou) atual = await noLote(pagina, 'continuar', { loteId: atual.loteId })
  return atual
}

test('cada um acha só os seus, quando chega a vez dele, e abre-os por um link de verdade', async () => {
  // In this one RH signs first, so the employee must not see it yet.
  const depois = await enviar()
  const agora = await enviar({ signatarios: [daFicha({ ordem: 1 }), pessoa('outro', { ordem: 2 })] })
  // Carries the employee's e-mail but no account or record, and must not show up: an address alone
  // does not identify anyone.
  await enviar({ signatarios: [pessoa('xara', { email: emailDe('Colaborador') })] })
  await enviar({ signatarios: [daFicha()], naLixeira: true })

  const { pendentes } = await chamarMinhas(colaborador, 'listar', {})
  expect(pendentes.map(({ envelopeId }) => envelopeId)).toEqual([agora])
  expect(pendentes[0]!.link).toBe(`https://atalaia.example/assinatura/alfa/${agora}`)
  const { link } = await chamarMinhas(colaborador, 'link', { envelopeId: agora })
  const token = link.split('/').at(-1)!
  const aberto = await abrirLink({ ...servidor, origem: '127.0.0.1' }, { orgId: 'alfa', token })
  expect(aberto.signatario.id).toBe('um')
  // A document whose turn has not come and an id that does not exist get the same answer.
  for (const envelopeId of [depois, 'outro'])
    await expect(chamarMinhas(colaborador, 'link', { envelopeId })).rejects.toMatchObject({
      code: 'not-found',
    })
})

test('quem perde o acesso já não assina pela empresa, nem com um link que tinha aberto', async () => {
  const { link } = await chamarMinhas(rh, 'link', { envelopeId: await enviar() })
  const abrir = () => abrirLink({ ...servidor, origem: '127.0.0.1' }, { orgId: 'alfa', token: link.split('/').at(-1)! })
  const mudar = (ativo: boolean) => banco.atualizar(`${RAIZ}/usuarios/${uids.RH}`, { ativo })
  // Registered before the change, so RH gets access back even if an expectation fails; later tests
  // use the same account.
  onTestFinished(async () => void (await mudar(true)))
  // Opening it once shows that the link works, so the refusal below comes from the lost access.
  await abrir()
  await mudar(false)
  await expect(abrir()).rejects.toMatchObject({ code: 'not-found' })
})

test('um código e uma assinatura respondem a todos; o que uma queda deixou por anotar não se assina outra vez', async () => {
  const competencia = '2026-11'
  const origem = { tipo: 'espelho-ponto', competencia, funcionarioId: 'pessoa-1' } as const
  // The first is a timesheet, to show that the company can sign it in a batch along with ordinary
  // documents.
  const ids = [await enviar({ modo: 'espelho', origem }), await enviar(), await enviar()]
  const { linhas, destino, canal } = await noLote(rh, 'listar', {})
  expect(linhas.map(({ envelopeId }) => envelopeId)).toEqual(ids)
  expect(linhas[0]).toMatchObject({ pelaEmpresa: true, competencia })

  const { nuvem } = rh
  const baixar = noServidor<Atende<AssinaturaBaixar>>('assinaturaBaixar', { nuvem })
  // Opens the first document as a batch review; its vistoEm is checked near the end.
  await baixar({ caminho: linhas[0]!.documentos[0]!.caminho, revisaoDoLote: true })
  expect(await noLote(rh, 'pedirCodigo', { canal, envelopes: ids })).toEqual({ destino })

  // The refused attempt must leave the code usable, since the next request reads it from the same
  // letter.
  const errado = comecar(ids, { codigo: '000000' })
  await expect(noLote(rh, 'comecar', errado)).rejects.toMatchObject({ code: 'permission-denied' })
  const pedido = comecar(ids)
  const comecou = await noLote(rh, 'comecar', pedido)
  // A resposta que se perdeu pede-se de novo, e o código já foi gasto.
  expect(await noLote(rh, 'comecar', pedido)).toEqual(comecou)
  // The batch belongs to RH, so lerLote gives the other account nothing to continue.
  await expect(noLote(colaborador, 'continuar', { loteId: pedido.loteId })).rejects.toThrow()
  expect(await ateOFim(rh, comecou)).toMatchObject({ total: 3, assinados: 3, naoAssinados: 0 })

  const caminho = `${RAIZ}/assinaturas_lotes/${pedido.loteId}`
  const lote = await banco.ler<LoteGuardado>(caminho)
  // The drawing was deleted when the batch ended, and continuing needs it again, so it is put back
  // at the same path.
  await arquivos.guardar({
    caminho: `${RAIZ}/assinaturas/lotes/${pedido.loteId}.png`,
    bytes: Buffer.from(UM_PONTO.split(',')[1]!, 'base64'),
  })
  // Recreates a crash between signing and recording: the answers exist, but each item says it
  // still waits.
  await banco.atualizar(caminho, { itens: lote!.itens.map(item => ({ ...item, estado: 'espera' })) })
  expect(await noLote(rh, 'continuar', { loteId: pedido.loteId })).toMatchObject({ terminou: true, assinados: 3 })
  for (const id of ids) {
    expect(await respostaDe(id, 'rh')).toBe('assinou')
    // One event per document shows that the repeated run counted them as signed without answering
    // twice.
    expect(await respostasNoHistorico(id)).toBe(1)
  }
  // ids[1] was second in the request, hence position 2 of 3.
  const provas = await banco.ler<ProvasDoSignatario>(`${RAIZ}/assinaturas_provas/${ids[1]}-rh`)
  expect(provas?.resposta).toMatchObject({ lote: { posicao: 2, total: 3 }, assinatura: { tipo: 'desenhada' } })
  expect((await banco.ler<Envelope>(`${RAIZ}/assinaturas/${ids[0]}`))?.signatarios?.[0]?.vistoEm).toBeTruthy()

  // Moves the start far beyond the seven days, so the routine must pick this batch up.
  await banco.atualizar(caminho, { criadoEm: '2020-01-01T00:00:00.000Z' })
  await rotinas.rodar('lotesAntigos', 'alfa')
  expect(await banco.ler(caminho)).toBeNull()
})

test('o documento que mudou no caminho fica de fora, com o motivo, e o CPF errado não assina nenhum', async () => {
  const comCpf = { signatarios: [daFicha({ ordem: 1, fatores: ['cpf'] })] }
  const ids = [await enviar(comCpf), await enviar(comCpf)]
  // Same signer and factor, but a timesheet: it is listed as pending and is not offered for the
  // batch.
  const espelho = await enviar({ ...comCpf, modo: 'espelho' })
  const { pendentes } = await chamarMinhas(colaborador, 'listar', {})
  expect(pendentes.filter(item => item.noLote).map(({ envelopeId }) => envelopeId)).toEqual(ids)
  expect(pendentes.map(({ envelopeId }) => envelopeId)).toContain(espelho)

  await noLote(colaborador, 'pedirCodigo', { canal: 'email', envelopes: ids })
  // Refused before the code is checked, so the same code still works in the next request.
  const cpfErrado = comecar(ids, { cpfDigitado: '111.444.777-35' })
  await expect(noLote(colaborador, 'comecar', cpfErrado)).rejects.toThrow(/CPF/)
  // The record holds digits only and the typed number has punctuation; the comparison ignores it.
  const comecou = await noLote(colaborador, 'comecar', comecar(ids, { cpfDigitado: '529.982.247-25' }))
  // Cancelled after the batch has begun: each envelope is read again when its turn to be signed
  // comes, so this one fails and the other still goes through.
  await banco.atualizar(`${RAIZ}/assinaturas/${ids[0]}`, { canceladoEm: new Date().toISOString() })
  const { itens } = await ateOFim(colaborador, comecou)
  expect(itens.map(({ estado }) => estado)).toEqual(['falhou', 'assinado'])
  expect(itens[0]!.motivo).toContain('cancelado')
})

test('o relógio diz a quem acaba de bater quantos documentos esperam por ela, se a empresa o quer', async () => {
  await enviar()
  await enviar({ signatarios: [daFicha({ ordem: 1 })] })
  await banco.gravar(`${RAIZ}/dispositivos/r1`, { ativo: true })
  // The time clock signs in with an account whose role becomes Dispositivo, the only role the
  // function accepts.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Operacional}`, { role: 'Dispositivo', dispositivoId: 'r1' })
  const relogio = await abrirPagina(servidor, 'Operacional')
  onTestFinished(() => relogio.fechar())
  const perguntar = ({ nuvem } = relogio) =>
    noServidor<typeof import('./documentosNoRelogio.funcao')>('documentosNoRelogio', { nuvem })({
      funcionarioId: 'pessoa-1',
    })
  // RH has another role, so it is refused before anything is counted.
  await expect(perguntar(rh)).rejects.toMatchObject({ code: 'permission-denied' })
  // No outro documento, a vez ainda é de quem assina pela empresa.
  expect(await perguntar()).toBe(1)
  // The document still waits; only the setting changes the answer to 0.
  await banco.gravar(`${RAIZ}/config/assinaturas`, { avisoNoRelogio: false })
  expect(await perguntar()).toBe(0)
})
