/*
 * Exercises certificate signing from end to end against a test server: A1 file, a program outside
 * the platform, and cloud provider. Helpers store an envelope, open a session for a signer, and
 * sign with test certificates; the tests then combine them and read the result from the database
 * and file storage. The server, the company `alfa` and the certificates are shared by the tests,
 * so each test creates its own envelope, and a changed setting must be put back.
 */
import { createHash, privateEncrypt, sign } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { PDF } from '@libpdf/core'
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { rotaDaFuncao } from '@nuvem/comum/rotas'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, expect, onTestFinished, test, vi } from 'vitest'
import type { AcoesDoLink, Atende, ChamadaDoLink, Contrato, RespostaDoArquivoAssinado } from '../../contratos'
import { CABECALHO_DA_SESSAO } from '../../envelope/constantes'
import { LACRE_NO_COFRE } from '../../selar/servidor/lacreDaPlataforma'
import { destinoDoSignatario, pastaDoEnvelope } from '../../servidor/caminhos'
import { criarLink } from '../../servidor/links'
import { comDerivados } from '../../servidor/naMesa'
import type { Envelope, MetodoDeAssinatura, Signatario } from '../../tipos'
import { autoridadeDeTeste, certificadoDaPessoaDeTeste, listaDeTeste } from '../paraTestes'
import { lerBytes } from './arquivoDigital'
import { assinadorDaChave, assinarPdf } from './assinarPdf'
import conferirAssinado from './conferirAssinado.trabalho'
import { PROVEDORES_NO_COFRE, type ProvedorDeNuvem } from './provedoresDeNuvem'

const CPFS = { ana: '52998224725', rui: '11144477735', bia: '39053344705' }
type Quem = keyof typeof CPFS

/**
 * The three people's certificates come from this one intermediate authority, so it can also issue
 * the revocation lists used in the last test.
 */
const icp = autoridadeDeTeste()
/**
 * The name in the certificate is the id in capitals, which is why the tests expect `ANA` for
 * `ana`.
 */
const certificados = Object.fromEntries(
  Object.entries(CPFS).map(([id, cpf]) => [id, certificadoDaPessoaDeTeste(icp.intermediaria, id.toUpperCase(), cpf)]),
) as Record<Quem, ReturnType<typeof certificadoDaPessoaDeTeste>>
const pasta = mkdtempSync(join(tmpdir(), 'raizes-'))
// O provedor da nuvem só devolve o certificado da pessoa: as autoridades acima dele vêm com a raiz.
writeFileSync(join(pasta, 'icp.pem'), `# Raiz\n${icp.raizPem}\n${certificados.bia.cadeia}`)

const servidor = await abrirServidorDosTestes({
  variaveis: { GOVERNO_RAIZES: join(pasta, 'icp.pem'), SAIDA_LIBERADA: '127.0.0.1' },
  enderecoPublico: 'https://atalaia.example',
})
const { banco, arquivos, codigos, cofre, gatilhos } = servidor
const ninguem = new PaginaDeTeste(servidor.endereco)
// The page is closed and the folder with the root file removed once the tests end, so nothing is
// left in the temporary directory.
afterAll(async () => {
  await ninguem.fechar()
  rmSync(pasta, { recursive: true, force: true })
})

const pdf = PDF.create()
pdf.addPage().drawText('Contrato', { x: 50, y: 700 })
const original = await pdf.save()

const pessoa = (id: Quem, metodos: MetodoDeAssinatura[]): Signatario => ({
  id,
  nome: id,
  cpf: CPFS[id],
  email: `${id}@fora.com.br`,
  celular: null,
  papel: 'assinar',
  ordem: 1,
  canais: ['email'],
  fatores: [],
  canalDoLink: 'link',
  funcionarioId: null,
  rubricarTodas: false,
  metodos,
})

/**
 * Gives `env1`, `env2` and so on, so signatures from one test don't show up in another's envelope.
 */
let contador = 0
async function enviar(...pessoas: Quem[]): Promise<string> {
  const id = `env${++contador}`
  const caminho = `${pastaDoEnvelope('alfa', id)}/d1.pdf`
  await arquivos.guardar({ caminho, bytes: original })
  const hashOriginal = createHash('sha256').update(original).digest('hex')
  // The id is taken out of the stored data because it already is the last part of the database
  // path.
  const { id: _, ...envelope } = comDerivados(
    {
      id,
      situacao: 'em_curso',
      titulo: 'Contrato (2026)',
      modo: 'assinatura',
      prazoEm: '2099-01-01T00:00:00.000Z',
      codigoVerificacao: `ABCDEFGHJKMNPQR${contador + 1}`,
      documentos: [{ id: 'd1', nome: 'c.pdf', caminho, paginas: 1, bytes: original.length, hashOriginal }],
      signatarios: pessoas.map(quem => pessoa(quem, ['certificado'])),
      empresas: [''],
    },
    new Date().toISOString(),
  )
  await banco.gravar(`orgs/alfa/assinaturas/${id}`, envelope)
  return id
}

const chamar = noServidor<Atende<Contrato<ChamadaDoLink, unknown>>>('assinaturaPublica', { nuvem: ninguem.nuvem })

/** Quem abriu o link e confirmou o código. */
async function entrar(id: string, quem: Quem) {
  // The token is the last piece of the link's path; the rest of the link isn't needed, since the
  // calls below build their own addresses.
  const token = (await criarLink(servidor, 'alfa', { id }, quem)).split('/').at(-1)!
  const destino = destinoDoSignatario('alfa', id, quem)
  const contato = `${quem}@fora.com.br`
  // The code is created and checked directly on the server object, so no message has to be read to
  // obtain the session.
  const codigo = await codigos.criar(destino, contato, '127.0.0.1')
  const sessao = await codigos.conferir(destino, contato, codigo, 60, '127.0.0.1')
  const pedir = <A extends keyof AcoesDoLink>(acao: A, dados: Omit<AcoesDoLink[A]['pede'], 'sessao'>) =>
    chamar({ orgId: 'alfa', token, pedido: { ...dados, sessao, acao } } as never) as Promise<AcoesDoLink[A]['responde']>
  const url = `${ninguem.nuvem.endereco}${rotaDaFuncao('assinaturaArquivo')}?org=alfa&token=${token}`
  const headers = { [CABECALHO_DA_SESSAO]: sessao }
  return {
    pedir,
    // Download and upload share one address: GET with `digital=1` delivers the PDF to sign, and
    // POST takes the signed one back.
    baixar: async () => new Uint8Array(await (await fetch(`${url}&digital=1`, { headers })).arrayBuffer()),
    enviar: async (bytes: Uint8Array) =>
      (await (
        await fetch(url, {
          method: 'POST',
          headers: { ...headers, 'content-type': 'application/pdf' },
          body: new Uint8Array(bytes),
        })
      ).json()) as RespostaDoArquivoAssinado,
  }
}

/**
 * Drops the PEM header, footer and line breaks, leaving the plain base64 that `umCertificado`
 * accepts.
 */
const emBase64 = (pem: string) => pem.replace(/-----[^-]+-----|\s/g, '')
const ler = async (id: string) => (await banco.ler<Envelope>(`orgs/alfa/assinaturas/${id}`))!

/**
 * Prepares and signs, but returns the conclusion as a function, so a test can let something else
 * happen in between. A refusal while preparing rejects this call; a refusal while concluding
 * rejects the returned function. `com` lets a test use a certificate other than the person's usual
 * one.
 */
async function assinarComA1(id: string, quem: Quem, com = certificados[quem]) {
  const { pedir } = await entrar(id, quem)
  const dele = [com.titular, ...com.cadeia].map(emBase64)
  const { paraAssinar, preparoId } = await pedir('digitalPreparar', { certificados: dele })
  const assinatura = sign('sha256', Buffer.from(paraAssinar, 'base64'), com.chave).toString('base64')
  return () => pedir('digitalConcluir', { preparoId, assinatura, certificados: dele })
}

/**
 * Plays the part of the person's own program: it appends a signature to the downloaded bytes
 * without going through the server.
 */
const assinarFora = (bytes: Uint8Array, quem: Quem) =>
  assinarPdf(bytes, assinadorDaChave(certificados[quem]), { motivo: 'Fora daqui' })

/** De quem são as assinaturas de um arquivo, da primeira à última, conferida cada uma. */
async function quemAssinou(bytes: Uint8Array, semAssinaturas: number): Promise<string[]> {
  const campos = (await PDF.load(bytes)).getForm()?.getSignatureFields() ?? []
  const fins = campos.map(campo => {
    const cobre = campo.getSignatureDict()!.getArray('ByteRange')!
    // The end of the second range is where the file ended when that signature was made: [0, 1000,
    // 9000, 500] gives 9500.
    const [, , inicio, tamanho] = [0, 1, 2, 3].map(i => Number((cobre.at(i) as { value?: number }).value))
    return inicio! + tamanho!
  })
  const titulares: string[] = []
  // Starts from the document without signatures, so the first check sees exactly one new
  // signature.
  let antes = bytes.slice(0, semAssinaturas)
  // Each signature was appended after the previous one, so sorting by end gives the signing order.
  // Cutting the file at each end rebuilds the version as it was then, and that version becomes
  // `antes` for the next check. With ends 9500 and 18000, the second check compares the first 9500
  // bytes with the first 18000.
  for (const fim of fins.sort((a, b) => a - b)) {
    const depois = bytes.slice(0, fim)
    const raizes = { certificado: [icp.raizPem], govbr: [] }
    // The job is run directly, with the same input receberAssinado gives it. It needs the ICP root
    // alone, as no gov.br certificate is used here.
    titulares.push((await conferirAssinado.executar({ antes, depois, raizes }, undefined as never)).titular)
    antes = depois
  }
  return titulares
}

test('uma pessoa assina com o A1 e outra fora daqui: as duas ficam no mesmo arquivo, que a selagem lacra', async () => {
  const { chave, titular, cadeia } = certificadoDaPessoaDeTeste(icp.intermediaria, 'PLATAFORMA', CPFS.bia)
  await cofre.guardar('', LACRE_NO_COFRE, { cnpj: '', validoAte: '2044-01-01T00:00:00.000Z', chave, titular, cadeia })
  const id = await enviar('ana', 'rui')
  expect(await (await assinarComA1(id, 'ana'))()).toEqual({ titular: 'ANA', ac: 'Autoridade de teste' })
  // Ana's signature is already recorded, so a second attempt stops before there is anything to
  // conclude.
  await expect(assinarComA1(id, 'ana')).rejects.toThrow('já está no documento')

  const rui = await entrar(id, 'rui')
  // This download already carries Ana's signature, so Rui signs on top of it and both stay in one
  // file.
  const baixado = await rui.baixar()
  const enviado = await rui.enviar(await assinarFora(baixado, 'rui'))
  expect(enviado).toEqual({ ok: true, titular: 'RUI', ac: 'Autoridade de teste', como: 'certificado-programa' })

  // Placing the digital signature doesn't answer the request. Both people still have to send
  // `responder` before the envelope can be concluded.
  for (const quem of ['ana', 'rui'] as const) {
    const { pedir } = await entrar(id, quem)
    await pedir('responder', {
      resposta: 'assinou',
      hashesVistos: [(await ler(id)).documentos![0]!.hashOriginal],
      leuODocumento: true,
      aceitouOsTermos: true,
      assinatura: { tipo: 'digital' },
      rubrica: null,
      textos: {},
      cpfDigitado: null,
      motivo: null,
      diasMarcados: [],
      geo: null,
      paginasVistas: 1,
      segundos: 9,
    })
  }
  // Sealing happens after the answers, in triggered work, so the envelope is read again once that
  // has finished.
  await gatilhos.esperar()
  const { situacao, digital, final, signatarios } = await ler(id)
  const bytesDe = (caminho: string) => lerBytes(servidor, caminho)
  // The platform's seal is a third signature in this file, yet `digital.assinaturas` stays at 2,
  // as it counts the people's.
  expect(await quemAssinou(await bytesDe(digital!.caminho), digital!.semAssinaturas)).toEqual([
    'ANA',
    'RUI',
    'PLATAFORMA',
  ])
  const copia = await bytesDe(final!.caminho)
  // The final copy has no stored unsigned length, so it is found from the first end marker: five
  // characters plus the line break. A marker at 5000 gives 5006.
  const semLacre = Buffer.from(copia).indexOf('%%EOF') + 6
  expect(await quemAssinou(copia, semLacre)).toEqual(['PLATAFORMA'])
  expect([situacao, digital?.assinaturas, signatarios?.map(({ digital }) => digital?.como)]).toEqual([
    'concluido',
    2,
    ['certificado-arquivo', 'certificado-programa'],
  ])
  // Replaced versions and finished preparations must be deleted, leaving just the digital file in
  // use.
  const restos = (await arquivos.listar(pastaDoEnvelope('alfa', id))).map(({ caminho }) => caminho.split('/').at(-1))
  expect(restos.filter(nome => /^(preparo|digital)/.test(nome!))).toHaveLength(1)
})

test('recusa o certificado de outro CPF, nos dois caminhos, e o documento fica como estava', async () => {
  const id = await enviar('ana')
  // Here the refusal comes while preparing, before a signature is requested.
  await expect(assinarComA1(id, 'ana', certificados.rui)).rejects.toThrow('Este certificado é de RUI')
  const ana = await entrar(id, 'ana')
  const baixado = await ana.baixar()
  expect(await ana.enviar(await assinarFora(baixado, 'rui'))).toMatchObject({
    ok: false,
    erro: expect.stringContaining('Este certificado é de RUI'),
  })
  // The right person signed, but over the uploaded original rather than the joined document handed
  // out by `baixar`, so the bytes don't begin like the stored file.
  expect(await ana.enviar(await assinarFora(original, 'ana'))).toMatchObject({
    ok: false,
    erro: expect.stringContaining('não é o documento que você baixou'),
  })
  // The base file was already stored for signing, so `digital` exists, with its count still at
  // zero after the refusals.
  expect((await ler(id)).digital?.assinaturas).toBe(0)
})

test('com o arquivo A1 e a nuvem desligados nos ajustes, o servidor também não os aceita', async () => {
  const id = await enviar('ana')
  const ajustes = 'orgs/alfa/config/assinaturas_certificado'
  await banco.gravar(ajustes, { arquivo: false, nuvem: false })
  await expect(assinarComA1(id, 'ana')).rejects.toThrow('desligado nesta empresa')
  const { pedir } = await entrar(id, 'ana')
  await expect(pedir('digitalNuvemIniciar', { psc: 'p1' })).rejects.toThrow('desligado nesta empresa')
  // The setting belongs to the whole company, so leaving it would make the later tests fail.
  await banco.apagar(ajustes)
})

test('de duas pessoas que assinam a mesma versão, a segunda assina de novo', async () => {
  const id = await enviar('ana', 'rui')
  const [ana, rui] = [await entrar(id, 'ana'), await entrar(id, 'rui')]
  // Nobody has signed yet, so both receive the same stored version, byte for byte.
  const [deAna, deRui] = [await ana.baixar(), await rui.baixar()]
  // Ana's signature is prepared over the unsigned version and held back while Rui's file goes in
  // first.
  const [concluirAna, primeira] = [await assinarComA1(id, 'ana'), await assinarFora(deRui, 'rui')]
  expect(deAna).toEqual(deRui)
  expect(await rui.enviar(primeira)).toMatchObject({ ok: true })
  await expect(concluirAna()).rejects.toThrow('Outra pessoa assinou')
  // Her file still starts with the unsigned document, but not with the version that now holds
  // Rui's signature. That difference selects this message instead of the one for an unknown file.
  expect(await ana.enviar(await assinarFora(deAna, 'ana'))).toMatchObject({
    ok: false,
    erro: expect.stringContaining('Outra pessoa assinou'),
  })
  // Preparing again takes Rui's version as the base, and the count reaches 2.
  await (await assinarComA1(id, 'ana'))()
  expect((await ler(id)).digital?.assinaturas).toBe(2)
})

test('os arquivos que alguém devolve seguidos conferem-se como de fora, e dela: o escritório não espera por eles', async () => {
  const fazer = vi.spyOn(servidor.trabalhos, 'fazer')
  // Registered at once, so the spy is removed even when an expectation fails.
  onTestFinished(() => fazer.mockRestore())
  const id = await enviar('ana', 'rui')
  const [ana, rui] = [await entrar(id, 'ana'), await entrar(id, 'rui')]
  const [deAna, deRui] = [await assinarFora(await ana.baixar(), 'ana'), await assinarFora(await rui.baixar(), 'rui')]
  await Promise.all([...Array.from({ length: 8 }, () => ana.enviar(deAna)), rui.enviar(deRui)])
  // Other jobs become an empty list and vanish, while a check started without `deFora` stays as
  // undefined and fails the next line.
  const deQuem = fazer.mock.calls.flatMap(([nome, , opcoes]) => (nome === 'conferirAssinado' ? opcoes?.deFora : []))
  expect(deQuem).not.toContain(undefined)
  // Nine uploads, two keys: the envelope id joined to `ana` or to `rui`. Ana's eight share a
  // single key, apart from Rui's.
  expect(new Set(deQuem).size).toBe(2)
})

test('enviado duas vezes ao mesmo tempo, o arquivo assinado entra uma vez e continua guardado', async () => {
  const id = await enviar('ana')
  const ana = await entrar(id, 'ana')
  const assinado = await assinarFora(await ana.baixar(), 'ana')
  const respostas = await Promise.all([ana.enviar(assinado), ana.enviar(assinado)])
  expect(respostas.filter(({ ok }) => ok)).toHaveLength(1)
  const { digital } = await ler(id)
  // The losing upload deletes the file it had stored. Reading the winner's by its recorded path
  // shows that the cleanup didn't take the one in use.
  expect((await lerBytes(servidor, digital!.caminho)).length).toBe(assinado.length)
})

test('o certificado em nuvem assina na volta do provedor, e cada volta vale uma vez', async () => {
  const pedidos: { url: string; corpo: string }[] = []
  const provedor = createServer(async (entrada, saida) => {
    const corpo = await text(entrada)
    const url = entrada.url!
    // Requests are kept in order, so the test can later inspect what was sent to the provider.
    pedidos.push({ url, corpo })
    const { titular, chave } = certificados.bia
    const respostas: Record<string, () => object> = {
      '/v0/oauth/token': () => ({ access_token: 'ficha' }),
      '/v0/oauth/certificate-discovery': () => ({
        status: 'S',
        certificates: [{ alias: 'bia', certificate: titular }],
      }),
      '/v0/oauth/signature': () => {
        const [{ id, hash }] = JSON.parse(corpo).hashes
        // "RAW": a assinatura do resumo que veio, já com o nome do algoritmo.
        const cabecalho = Buffer.from('3031300d060960864801650304020105000420', 'hex')
        // privateEncrypt pads and signs these bytes as they are. Calling `sign` with sha256 would
        // hash the received hash a second time, and the signature wouldn't match the document.
        const raw = privateEncrypt(chave, Buffer.concat([cabecalho, Buffer.from(hash, 'base64')]))
        return { signatures: [{ id, raw_signature: raw.toString('base64') }] }
      },
    }
    saida.end(JSON.stringify(respostas[url]?.() ?? {}))
  })
  // Port 0 lets the system pick a free one, so the address is built after the server is listening.
  await new Promise<void>(pronto => provedor.listen(0, '127.0.0.1', pronto))
  const endereco = `http://127.0.0.1:${(provedor.address() as AddressInfo).port}/v0`
  const psc: ProvedorDeNuvem = { id: 'p1', nome: 'Nuvem', ligado: true, endereco, clientId: 'c', clientSecret: 's' }
  await cofre.guardar('', PROVEDORES_NO_COFRE, [psc])

  const id = await enviar('bia')
  const { pedir } = await entrar(id, 'bia')
  const url = new URL((await pedir('digitalNuvemIniciar', { psc: 'p1' })).url)
  expect(Object.fromEntries(url.searchParams)).toMatchObject({ login_hint: CPFS.bia, scope: 'single_signature' })
  const state = url.searchParams.get('state')!
  // The order of these three calls matters: a wrong state is refused without using up the stored
  // one, the right state then signs, and repeating it is refused.
  await expect(pedir('digitalNuvemConcluir', { code: 'x', state: 'outro' })).rejects.toThrow('já não vale')
  expect(await pedir('digitalNuvemConcluir', { code: 'x', state })).toEqual({ titular: 'BIA' })
  await expect(pedir('digitalNuvemConcluir', { code: 'x', state })).rejects.toThrow('já não vale')
  expect((await ler(id)).signatarios![0]!.digital).toMatchObject({ como: 'certificado-nuvem' })
  // The refused attempt never reached the provider, so the first request is the code exchange. The
  // hash of its verifier must equal the challenge sent in the opening address, tying both ends to
  // the same start.
  const verificador = new URLSearchParams(pedidos[0]!.corpo).get('code_verifier')!
  expect(createHash('sha256').update(verificador).digest('base64url')).toBe(url.searchParams.get('code_challenge'))
  provedor.close()
})

test('um certificado revogado não assina, nem o que não se consegue conferir', async () => {
  let lista: Uint8Array | null = null
  // `lista` is read on every request, so assigning to it changes the answer: 503 while null, the
  // list afterwards.
  const autoridade = createServer((_, saida) => saida.writeHead(lista ? 200 : 503).end(lista))
  await new Promise<void>(pronto => autoridade.listen(0, '127.0.0.1', pronto))
  const endereco = `http://127.0.0.1:${(autoridade.address() as AddressInfo).port}/ac.crl`
  const com = certificadoDaPessoaDeTeste(icp.intermediaria, 'ANA', CPFS.ana, { lista: endereco })
  const id = await enviar('ana')

  // Preparing succeeds and the refusal comes on concluding. Nothing is recorded for Ana, so she
  // can try again in the same envelope.
  await expect((await assinarComA1(id, 'ana', com))()).rejects.toThrow('Não consegui confirmar agora')
  lista = await listaDeTeste(icp.intermediaria, [com.titular])
  await expect((await assinarComA1(id, 'ana', com))()).rejects.toThrow('foi revogado')
  // An empty list from another authority says nothing about this certificate, so it counts as not
  // confirmed.
  lista = await listaDeTeste(autoridadeDeTeste().intermediaria, [])
  await expect((await assinarComA1(id, 'ana', com))()).rejects.toThrow('Não consegui confirmar agora')
  // The right authority now lists Rui's certificate and not Ana's, so a list with entries doesn't
  // block those it leaves out.
  lista = await listaDeTeste(icp.intermediaria, [certificados.rui.titular])
  expect(await (await assinarComA1(id, 'ana', com))()).toMatchObject({ titular: 'ANA' })
  autoridade.close()
})
