/*
 * Runs a test server and checks it from outside, over HTTP and its WebSocket channel: sign-in and
 * attempt limits, functions, stored files, malformed input and what reaches the log. One server,
 * one token per role and the captured log text are shared by nearly all tests; two tests open a
 * server of their own. Requests mostly go through pedir, while contas, arquivos and banco are
 * called directly to prepare or inspect state. That state carries over from test to test, so a new
 * test needs its own e-mail or path, or must delete what it stored. The last test searches
 * everything logged before it.
 */
import { once } from 'node:events'
import { Writable } from 'node:stream'
import { afterAll, beforeAll, describe, expect, onTestFinished, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { ROTA_DO_CANAL, rotaDaFuncao, rotaDoArquivo } from '../../comum/rotas'
import { GUARDADOS } from '../arquivos/guardado'
import { FioDeTeste } from '../canal/fioDeTeste'
import { abrirServidorDeTeste, type PapelDeTeste, SENHA_DE_TESTE, type ServidorDeTeste } from '../paraTestes'
import { idDoResumo } from '../segredos'

/**
 * Filled in beforeAll, after the test.each tables have been evaluated: those tables can name a
 * role or hold a function, but cannot read the server or a token.
 */
let servidor: ServidorDeTeste
/**
 * Grows for the whole run and is never cleared, so the final test sees the lines of every earlier
 * request to the shared server.
 */
let registro = ''
const saida = new Writable({
  write(pedaco, _, pronto) {
    registro += pedaco
    // Without this call the stream would hold back every later write, and the log would stop at
    // its first chunk.
    pronto()
  },
})
const tokens = {} as Record<PapelDeTeste, string>

beforeAll(async () => {
  servidor = await abrirServidorDeTeste({ registro: saida, enderecoPublico: 'https://sistema.example' })
  // The const assertion keeps the role names as literals, which lets each one index tokens.
  for (const papel of ['Admin', 'RH', 'Financeiro', 'Operacional', 'Cliente', 'Colaborador'] as const)
    tokens[papel] = (await servidor.entrar(papel)).token
})
afterAll(() => servidor.fechar())

interface Pedido {
  corpo?: unknown
  /**
   * Sent untouched and preferred over corpo, for broken JSON and file bytes that JSON.stringify
   * could not produce.
   */
  cru?: string | Uint8Array
  token?: string
  metodo?: string
  tipo?: string
}
/**
 * Sends a POST with a JSON body unless told otherwise; with neither cru nor corpo the body is {}.
 * A GET carries no body, since fetch refuses one. The answer comes back both as raw bytes and,
 * when its type mentions json, parsed in corpo; otherwise corpo is null.
 */
async function pedir(rota: string, { corpo, cru, token, metodo = 'POST', tipo = 'application/json' }: Pedido = {}) {
  const resposta = await fetch(servidor.endereco + rota, {
    method: metodo,
    headers: { 'content-type': tipo, ...(token ? { authorization: `Bearer ${token}` } : {}) },
    ...(metodo === 'GET' ? {} : { body: (cru as string) ?? JSON.stringify(corpo ?? {}) }),
  })
  // A response body can be read once only, so the bytes are taken first and any JSON is decoded
  // from them.
  const bytes = new Uint8Array(await resposta.arrayBuffer())
  const ehJson = resposta.headers.get('content-type')?.includes('json')
  return { resposta, bytes, corpo: ehJson ? JSON.parse(new TextDecoder().decode(bytes)) : null }
}

describe('entrada', () => {
  test('quem não existe recebe a mesma resposta, no mesmo tempo, de quem errou a senha', async () => {
    const tentar = async (email: string) => {
      const inicio = performance.now()
      const { corpo } = await pedir('/api/contas/entrar', { corpo: { email, senha: 'errada' } })
      return { corpo, ms: performance.now() - inicio }
    }
    // The first request pays for one-off work such as opening the connection, so its time is
    // thrown away.
    await tentar('aquecer@alfa.example')
    // Os menores tempos, medidos às vezes um, às vezes outro: o que a máquina fez no meio não conta.
    const menor = { existe: Number.POSITIVE_INFINITY, naoExiste: Number.POSITIVE_INFINITY }
    const papeis = ['RH', 'Financeiro', 'Operacional', 'Cliente', 'Colaborador'] as const
    // 25 rounds over 5 roles give each account 5 wrong passwords, below the 10 after which the
    // answer would become auth/too-many-requests. The unknown addresses are new in each round for
    // the same reason.
    for (let i = 0; i < 25; i++) {
      const existe = await tentar(servidor.emailDe(papeis[i % papeis.length]!))
      const naoExiste = await tentar(`ninguem${i}@alfa.example`)
      expect(existe.corpo.code).toBe('auth/invalid-credential')
      // Compares the whole body, so a different message would fail as well as a different code.
      expect(naoExiste.corpo).toEqual(existe.corpo)
      menor.existe = Math.min(menor.existe, existe.ms)
      menor.naoExiste = Math.min(menor.naoExiste, naoExiste.ms)
    }
    // Both bounds matter, because either case being clearly faster would reveal which addresses
    // exist. If the fastest known account takes 100 ms, the fastest unknown one must fall between
    // 40 and 250 ms.
    expect(menor.naoExiste / menor.existe).toBeGreaterThan(0.4)
    expect(menor.naoExiste / menor.existe).toBeLessThan(2.5)
  })

  test('mil senhas erradas param nas primeiras, sem travar os outros', async () => {
    const email = 'alvo@alfa.example'
    // All are sent at once, so the limit has to hold while attempts overlap. Counting an attempt
    // only after its password had been checked would let far more than ten through.
    const tentativas = await Promise.all(
      Array.from({ length: 1_000 }, (_, i) => pedir('/api/contas/entrar', { corpo: { email, senha: `errada${i}` } })),
    )
    const codigos = tentativas.map(t => t.corpo.code)
    expect(codigos.filter(c => c === 'auth/invalid-credential').length).toBeLessThanOrEqual(10)
    expect(codigos.filter(c => c === 'auth/too-many-requests').length).toBeGreaterThanOrEqual(990)
  })

  // Follows the sinais that entrar returns and accepts back as its fourth argument: a device
  // presenting one gets its own count of attempts, apart from the count its network has used up.
  test('as senhas que um estranho erra não fecham a porta ao aparelho em que já se entrou, nem ele adivinha por lá', async () => {
    const atacado = await abrirServidorDeTeste()
    onTestFinished(() => atacado.fechar())
    const email = atacado.emailDe('RH')
    const { contas } = atacado
    const entrar = (senha: string, rede: string, sinais: string[] = []) => contas.entrar(email, senha, rede, sinais)
    const [sinal = ''] = (await entrar(SENHA_DE_TESTE, '10.0.0.1')).sinais
    const [outro = ''] = (await contas.entrar(atacado.emailDe('Admin'), SENHA_DE_TESTE, '10.0.0.1')).sinais
    // Ten failures use up the attempts from this network. The rejections are expected and
    // swallowed; what counts is that the right password is then refused too.
    await Promise.all(Array.from({ length: 10 }, () => entrar('errada', '10.0.0.1').catch(() => {})))
    const barrado = { code: 'auth/too-many-requests' }
    await expect(entrar(SENHA_DE_TESTE, '10.0.0.1')).rejects.toMatchObject(barrado)
    // Splices a forged signal from the first dotted piece of one account's and the remaining
    // pieces of another's: a.b.c and x.y.z give a.y.z.
    const [id, ...resto] = [sinal.split('.')[0], ...outro.split('.').slice(1)]
    // None of the three opens the door: a genuine signal of another account, the spliced one, and
    // plain rubbish.
    for (const alheio of [outro, [id, ...resto].join('.'), 'x'])
      await expect(entrar(SENHA_DE_TESTE, '10.0.0.1', [alheio])).rejects.toMatchObject(barrado)
    // The valid signal is found among others, and it alone comes back: the foreign one is dropped
    // and no new one is issued.
    expect((await entrar(SENHA_DE_TESTE, '10.0.0.1', [outro, sinal])).sinais).toEqual([sinal])
    // The signal brings ten attempts, not unlimited ones. All ten wrong passwords are still
    // checked, and then even the right one is refused.
    for (let i = 0; i < 10; i++)
      await expect(entrar('errada', '10.0.0.1', [sinal])).rejects.toMatchObject({ code: 'auth/invalid-credential' })
    await expect(entrar(SENHA_DE_TESTE, '10.0.0.1', [sinal])).rejects.toMatchObject(barrado)
  })

  test('quem sabia a senha antiga, e entrou com ela muitas vezes, não guarda tentativas contra a nova', async () => {
    const { contas } = servidor
    const email = 'mudou@alfa.example'
    await contas.criar({ email, senha: 'antiga1' })
    const sinais: string[] = []
    // Each sign-in without a signal yields more, so the holder of the old password collects
    // several.
    for (let i = 0; i < 3; i++) sinais.push(...(await contas.entrar(email, 'antiga1', '10.9.0.1')).sinais)
    const { token } = await contas.entrar(email, 'antiga1', '10.9.0.2')
    // Changing the password also returns signals, and these belong to the device that made the
    // change.
    const daDona = await contas.trocarSenha(await contas.conferirToken(token), 'novinha1')
    let ouvidas = 0
    // If the old signals still counted, ten attempts from the network plus ten for each of three
    // signals would let all 40 guesses be checked.
    for (let i = 0; i < 40; i++)
      await contas.entrar(email, `chute-${i}`, '10.9.0.1', sinais).catch(({ code }) => {
        // Only this code means that the password was really compared; a blocked attempt answers
        // with another.
        if (code === 'auth/invalid-credential') ouvidas++
      })
    expect(ouvidas).toBe(10)
    // O aparelho em que se trocou continua a entrar, mesmo ao lado de quem erra.
    expect(await contas.entrar(email, 'novinha1', '10.9.0.1', daDona.sinais)).toMatchObject({ sinais: daDona.sinais })
  })

  test('atrás de um proxy, quem inventa de onde vem não ganha tentativas nem pedidos novos', async () => {
    const atras = await abrirServidorDeTeste({ atrasDeProxy: true })
    const tentar = async (de: string) => {
      const resposta = await fetch(`${atras.endereco}/api/contas/entrar`, {
        method: 'POST',
        headers: { 'content-type': 'application/json', 'x-forwarded-for': de },
        body: JSON.stringify({ email: 'alvo@alfa.example', senha: 'errada' }),
      })
      const { code } = (await resposta.json()) as { code: string }
      return { code, restam: Number(resposta.headers.get('x-ratelimit-remaining')) }
    }
    const primeira = await tentar('203.0.113.7')
    for (let i = 0; i < 9; i++) await tentar(`10.9.8.${i}, 203.0.113.7`)
    // This is the eleventh request, ten after the first: if the first left 50, this one must leave
    // 40.
    expect(await tentar('10.9.8.9, 203.0.113.7')).toEqual({
      code: 'auth/too-many-requests',
      restam: primeira.restam - 10,
    })
    // Another real address starts with a full allowance, so the proxy's clients do not share one
    // counter.
    expect((await tentar('203.0.113.8')).restam).toBe(primeira.restam)
    await atras.fechar()
  })

  test('quem escreve o endereço de outro modo não escapa ao limite de pedidos', async () => {
    const restam = async (rota: string) => Number((await pedir(rota)).resposta.headers.get('x-ratelimit-remaining'))
    // %61 is the letter a, so both spellings name one route. The left side runs first: if it
    // leaves 20, the plain address must leave 19, and 19 + 1 matches. Separate counters would
    // break the equality.
    expect(await restam('/%61pi/contas/renovar')).toBe((await restam('/api/contas/renovar')) + 1)
  })

  test('os pedidos de um estranho não gastam os de quem já entrou, na mesma rede', async () => {
    const restam = async (token?: string) => {
      const { resposta } = await pedir('/api/arquivos/listar', { corpo: { prefixo: 'x' }, ...(token && { token }) })
      return Number(resposta.headers.get('x-ratelimit-remaining'))
    }
    const { token } = await servidor.entrar('RH')
    // The two awaits run in order, one request on each counter, and give the starting values for
    // the differences below.
    const [deEstranhos, dela] = [await restam(), await restam(token)]
    // A token with an extra letter no longer verifies, so it is charged to the strangers' counter:
    // that one falls by two while hers falls by one.
    expect([await restam(), await restam(`${token}x`), await restam(token)]).toEqual([
      deEstranhos - 1,
      deEstranhos - 2,
      dela - 1,
    ])
    // Entrar de novo não dá outros tantos: a mesma pessoa encheria sozinha o servidor.
    expect(await restam((await servidor.entrar('RH')).token)).toBe(dela - 2)
  })

  test('trocar a senha pede prova recente e encerra as outras sessões', async () => {
    const { uid } = await servidor.contas.criar({ email: 'troca@alfa.example', senha: 'antiga1' })
    // Two sessions of one account; the first changes the password moments after signing in, so its
    // proof is recent.
    const [uma, outra] = [
      await servidor.contas.entrar('troca@alfa.example', 'antiga1', 'a'),
      await servidor.contas.entrar('troca@alfa.example', 'antiga1', 'b'),
    ]
    const nova = await pedir('/api/contas/trocar-senha', { corpo: { senha: 'novinha1' }, token: uma.token })
    expect(nova.corpo.conta.uid).toBe(uid)
    // The other session must lose both ways in: its renewal is refused here, and its current token
    // just below.
    const renovada = await pedir('/api/contas/renovar', { corpo: { renovacao: outra.renovacao } })
    expect(renovada.corpo.code).toBe('auth/user-token-expired')
    await expect(servidor.contas.conferirToken(outra.token)).rejects.toMatchObject({ code: 'auth/user-token-expired' })
    // The change hands out a new token, which keeps the person who made it signed in.
    await expect(servidor.contas.conferirToken(nova.corpo.token)).resolves.toMatchObject({ uid })
  })

  test('o código confirma uma vez, e enquanto o e-mail continua confirmado responde o mesmo', async () => {
    const conta = await servidor.contas.criar({ email: 'confirma@alfa.example', senha: 'segredo1' })
    const { codigo } = await servidor.contas.codigoDeConfirmacao(conta.uid)
    const confirmar = async () => (await pedir('/api/contas/confirmar-codigo', { corpo: { codigo } })).corpo
    expect(await confirmar()).toEqual({ email: 'confirma@alfa.example' })
    expect((await servidor.contas.ler(conta.uid))?.emailVerificado).toBe(true)
    // A link opened twice gets the same answer as long as the address is still confirmed.
    expect(await confirmar()).toEqual({ email: 'confirma@alfa.example' })
    // Once the confirmation is withdrawn, the used code must neither succeed nor confirm the
    // address again.
    await servidor.contas.mudar(conta.uid, { emailVerificado: false })
    expect((await confirmar()).code).toBe('auth/invalid-action-code')
    expect((await servidor.contas.ler(conta.uid))?.emailVerificado).toBe(false)
    // The account is confirmed here, but under another address than the one the code was issued
    // for, so the code still fails.
    await servidor.contas.mudar(conta.uid, { email: 'outro@alfa.example', emailVerificado: true })
    expect((await confirmar()).code).toBe('auth/invalid-action-code')
  })
})

describe('funções', () => {
  test('sem servidor de e-mail, diz que não está configurado em vez de fingir que mandou', async () => {
    const { corpo } = await pedir(rotaDaFuncao('enviarConfirmacaoDeEmail'), {
      corpo: { data: { voltarPara: '/app' } },
      token: tokens.Admin,
    })
    // The outcome travels inside data and not as an error code, and its message names the setting
    // to fill in.
    expect(corpo.data).toMatchObject({ naoConfigurado: true, mensagem: expect.stringContaining('SMTP_URL') })
  })

  test.each([
    ['sem entrar', { voltarPara: '/app' }, undefined, 'unauthenticated'],
    ['com dados fora da forma', { voltarPara: 1 }, 'Admin', 'invalid-argument'],
  ] as const)('recusa a chamada %s', async (_, data, papel, code) => {
    // Without a role this stays undefined, and the request goes out with no authorization header.
    const token = papel && tokens[papel]
    const { corpo } = await pedir(rotaDaFuncao('enviarConfirmacaoDeEmail'), {
      corpo: { data },
      ...(token ? { token } : {}),
    })
    expect(corpo.code).toBe(code)
  })
})

describe('arquivos', () => {
  // Starts with the PDF signature because the content is checked against the kind of file: the
  // same path refuses other bytes further down.
  const PDF = new TextEncoder().encode(`%PDF-1.4\n${'x'.repeat(2_000)}`)
  const enviar = (caminho: string, cru: Uint8Array, papel: PapelDeTeste, tipo = 'application/pdf') =>
    pedir(rotaDoArquivo(caminho), { cru, token: tokens[papel], metodo: 'PUT', tipo })
  const caminho = 'orgs/alfa/financeiro/faturas/f1/1700000000000-nota.pdf'

  test('o que entra sai igual pelo endereço guardado, até ser trocado', async () => {
    expect((await enviar(caminho, PDF, 'Financeiro')).corpo).toMatchObject({ caminho, tamanho: PDF.length })
    const { corpo } = await pedir('/api/arquivos/endereco', { corpo: { caminho }, token: tokens.Financeiro })
    // No token is sent: the address itself carries the permission to read.
    const baixado = await pedir(corpo.url, { metodo: 'GET' })
    expect(baixado.resposta.headers.get('content-type')).toBe('application/pdf')
    expect(baixado.bytes).toEqual(PDF)
    // Another path answers 404, while the right path with a changed ending answers 403.
    expect((await pedir(corpo.url.replace('f1', 'f2'), { metodo: 'GET' })).resposta.status).toBe(404)
    expect((await pedir(`${corpo.url}x`, { metodo: 'GET' })).resposta.status).toBe(403)

    // Uma página não o troca; o servidor, sim.
    expect((await enviar(caminho, PDF.slice(0, 1_500), 'Financeiro')).resposta.status).toBe(403)
    expect((await pedir(corpo.url, { metodo: 'GET' })).bytes).toEqual(PDF)
    // Called directly, the storage replaces the file that a page was not allowed to overwrite.
    await servidor.arquivos.guardar({ caminho, bytes: PDF.slice(0, 1_500) })
    // The address stood for the earlier content, so replacing the file ends it.
    expect((await pedir(corpo.url, { metodo: 'GET' })).resposta.status).toBe(403)
    // Left in place, the shorter file would block the upload of the same path in a later test,
    // which would then read 1 500 bytes instead of the full PDF.
    await servidor.arquivos.apagar(caminho)
  })

  test('o que o banco diz que existe e a pasta já não tem responde que não existe mais', async () => {
    const perdido = caminho.replace('nota', 'perdida')
    await enviar(perdido, PDF, 'Financeiro')
    const id = idDoResumo(perdido)
    // Points the record at a version whose bytes were never stored, which imitates a file missing
    // from the folder while the database still lists it.
    await servidor.banco.atualizar(`orgs/alfa/${GUARDADOS}/${id}`, { versao: 'bytes-que-se-perderam' })
    const { corpo } = await pedir('/api/arquivos/endereco', { corpo: { caminho: perdido }, token: tokens.Financeiro })
    const protegido = { corpo: { caminho: perdido }, token: tokens.Financeiro }
    // Both ways of reading must give the same 404 and message.
    for (const pedido of [pedir(corpo.url, { metodo: 'GET' }), pedir(rotaDaFuncao('arquivoProtegido'), protegido)])
      expect(await pedido).toMatchObject({
        resposta: { status: 404 },
        corpo: { message: 'O arquivo não existe mais.' },
      })
  })

  test('arquivoProtegido entrega os bytes a quem pode', async () => {
    await enviar(caminho, PDF, 'Financeiro')
    const protegido = (papel: PapelDeTeste) =>
      pedir(rotaDaFuncao('arquivoProtegido'), { corpo: { caminho }, token: tokens[papel] })
    expect((await protegido('Admin')).bytes).toEqual(PDF)
    expect((await protegido('Operacional')).resposta.status).toBe(403)
  })

  // One byte over 5 MiB: 5 242 881 bytes.
  const grande = new Uint8Array(5 * 1_048_576 + 1)
  // 400 answers what is wrong with the path or the bytes, 403 a place the person may not write to.
  // Admin is used for the other environment and the undeclared folder to show that the highest
  // role does not open them.
  test.each<[string, string, Uint8Array, PapelDeTeste, number]>([
    ['um programa com nome de PDF', caminho, new TextEncoder().encode('<script>'), 'Financeiro', 400],
    ['quem não é do financeiro', caminho, PDF, 'Operacional', 403],
    ['outro ambiente', caminho.replace('alfa', 'beta'), PDF, 'Admin', 403],
    ['pasta que ninguém declarou', 'orgs/alfa/qualquer/x.pdf', PDF, 'Admin', 403],
    ['um caminho que sobe', 'orgs/alfa/financeiro/faturas/../../../x', PDF, 'Admin', 400],
    ['um byte além do limite', 'orgs/alfa/extratos/c1/x.ofx', grande, 'Financeiro', 400],
  ])('recusa %s', async (_, destino, bytes, papel, status) => {
    expect((await enviar(destino, bytes, papel)).resposta.status).toBe(status)
  })

  test('aceita exatamente o limite, e o que não se conhece só se baixa', async () => {
    const extrato = 'orgs/alfa/extratos/c1/x.html'
    // Dropping one byte leaves 5 242 880, exactly the limit, which is still accepted.
    expect((await enviar(extrato, grande.slice(1), 'Financeiro', 'text/html')).resposta.status).toBe(200)
    const { resposta } = await pedir(rotaDoArquivo(extrato), { metodo: 'GET', token: tokens.Financeiro })
    // As an attachment, the HTML is downloaded and not rendered under the server's own address.
    expect(resposta.headers.get('content-disposition')).toMatch(/^attachment/)
  })

  // The header counts both ends in, while slice leaves the end out: bytes=10-19 is slice(10, 20),
  // ten bytes. bytes=-5 asks for the last five of 3 000, hence 2995 to 2999.
  test.each([
    ['bytes=10-19', 'bytes 10-19/3000', [10, 20]],
    ['bytes=2990-', 'bytes 2990-2999/3000', [2_990, 3_000]],
    ['bytes=-5', 'bytes 2995-2999/3000', [2_995, 3_000]],
  ] as const)('de um arquivo vem só o trecho pedido (%s), tal como está guardado', async (range, trecho, [de, ate]) => {
    const extrato = 'orgs/alfa/extratos/c1/trechos.ofx'
    const inteiro = Array.from({ length: 3_000 }, (_, i) => i % 10).join('')
    await servidor.arquivos.guardar({ caminho: extrato, bytes: new TextEncoder().encode(inteiro), tipo: 'text/plain' })
    const resposta = await fetch(servidor.endereco + rotaDoArquivo(extrato), {
      headers: { range, 'accept-encoding': 'gzip', authorization: `Bearer ${tokens.Financeiro}` },
    })
    expect(resposta.status).toBe(206)
    expect(resposta.headers.get('content-range')).toBe(trecho)
    // The positions refer to the stored bytes, so the piece must not be compressed even though the
    // request accepts gzip.
    expect(resposta.headers.get('content-encoding')).toBeNull()
    expect(await resposta.text()).toBe(inteiro.slice(de, ate))
  })

  test('nada do que se envia roda como script da página', async () => {
    const extrato = 'orgs/alfa/extratos/c1/x.js'
    const { corpo } = await enviar(extrato, new TextEncoder().encode('alert(1)'), 'Financeiro', 'Text/JavaScript')
    // The declared type is replaced by a neutral one, and its odd capitals do not get it past the
    // check.
    expect(corpo.tipo).toBe('application/octet-stream')
  })
})

describe('entrada malfeita', () => {
  // Balanced and valid JSON, so only its 5 000 levels can be the reason for refusing it.
  const PROFUNDO = `${'['.repeat(5_000)}${']'.repeat(5_000)}`
  const ouvir = (consulta: unknown) => JSON.stringify({ t: 'ouvir', n: 1, consulta })
  // Written as text because in an object literal __proto__ would set the prototype, and
  // JSON.stringify would then leave it out.
  const gravar = (dados: string, caminho = 'orgs/alfa/grupos/x') =>
    `{"t":"gravar","n":1,"gravacao":{"id":"12345678","escritas":[{"op":"gravar","caminho":"${caminho}","dados":${dados}}]}}`
  // Three segments name a collection; a fourth, as in orgs/alfa/grupos/x, names a document.
  const GRUPOS = 'orgs/alfa/grupos'

  // The name constructor is there because every plain object inherits it, so a careless lookup by
  // message type would find something.
  test.each([
    ['JSON quebrado', '{"t":'],
    ['mensagem que não existe', '{"t":"constructor","n":1}'],
    ['consulta sem forma', ouvir(null)],
    ['operador desconhecido', ouvir({ colecao: GRUPOS, filtros: [['a', 'like', 1]], ordem: [] })],
    ['caminho com ".."', ouvir({ colecao: 'orgs/../contas', filtros: [], ordem: [] })],
    ['campo que imita o protótipo', gravar('{"__proto__":{"role":"Admin"}}')],
    ['campo que imita uma marca', gravar('{"a":{"$m":"tudo"}}')],
    ['dados fundos demais', gravar(`{"a":${PROFUNDO}}`)],
    ['documento acima de 1 MB', gravar(`{"a":"${'x'.repeat(1_100_000)}"}`)],
    ['documento em caminho de coleção', gravar('{}', GRUPOS)],
    ['leituras sem forma', '{"t":"gravar","n":1,"gravacao":{"id":"12345678","escritas":[],"leituras":{}}}'],
  ])('o canal recusa %s e continua de pé', async (_, mensagem) => {
    const fio = await FioDeTeste.ligar(servidor.endereco, tokens.Admin)
    fio.enviar(mensagem)
    const { erro } = (await fio.esperar(m => m.t === 'erro')) as { erro: { code: string; message: string } }
    expect(erro.code).toBe('invalid-argument')
    expect(erro.message).toMatch(/\S/)
    // An error answer is not enough: nothing may have been written before the refusal.
    expect(await servidor.banco.ler('orgs/alfa/grupos/x')).toBeNull()
    fio.fechar()
  })

  test.each([
    ['como vem', {}],
    ['comprimido', { 'x-forwarded-for': '203.0.113.7' }],
  ])('de quem não entrou, o canal não guarda uma mensagem grande por acabar (%s)', async (_, headers) => {
    const soquete = new WebSocket(servidor.endereco.replace('http', 'ws') + ROTA_DO_CANAL, { headers })
    await once(soquete, 'open')
    // With fin false the message never ends, so the server has to refuse it by the size received
    // so far, without waiting for the rest.
    soquete.send(Buffer.alloc(17_000), { fin: false })
    const [codigo] = await once(soquete, 'close')
    // 1009 is the WebSocket close code for a message that is too big.
    expect(codigo).toBe(1009)
  })

  test('a gravação que sairia cara abrir é recusada a quem a mandou', async () => {
    const fio = await FioDeTeste.ligar(servidor.endereco, tokens.Admin)
    // About 319 000 characters, well below 1 MB: the number of fields is what makes it too much.
    const campos = Array.from({ length: 30_000 }, (_, i) => `"k${i}":1`)
    fio.enviar(`{"t":"gravar","n":7,"gravacao":{"id":"12345678","escritas":[{"dados":{${campos}}}]}}`)
    // The number n comes back with the error, so the sender can tell which of its requests failed.
    const { n, erro } = (await fio.esperar(m => m.t === 'erro')) as { n: number; erro: object }
    expect([n, erro]).toMatchObject([7, { message: 'São dados demais para uma gravação só.' }])
    fio.fechar()
  })

  // The 20 000 brackets are far from 1 MB and still get 413, because this route accepts much less
  // than the general limit. A body of acceptable size with bad content gets 400.
  test.each([
    ['JSON quebrado', '{"email":', 400],
    ['corpo acima de 1 MB', `{"email":"${'x'.repeat(1_100_000)}"}`, 413],
    ['corpo maior do que uma entrada pede', '['.repeat(20_000), 413],
    ['protótipo no corpo', '{"__proto__":{"a":1},"email":"a","senha":"b"}', 400],
  ])('a rota recusa %s', async (_, cru, status) => {
    const { resposta, corpo } = await pedir('/api/contas/entrar', { cru })
    expect(corpo).toMatchObject({ code: 'invalid-argument', message: expect.stringMatching(/\S/) })
    expect(resposta.status).toBe(status)
  })

  test('o que sairia caro abrir é recusado sem se abrir, venha de quem vier', async () => {
    // The server runs in this same process, so the spy also records what it parses.
    const abrir = vi.spyOn(JSON, 'parse')
    onTestFinished(() => abrir.mockRestore())
    const fundo = '['.repeat(1_000_000)
    // Wide where the other is deep: 100 000 zeros make a text of 200 010 characters.
    const largo = JSON.stringify({ data: Array(100_000).fill(0) })
    const fio = await FioDeTeste.ligar(servidor.endereco, tokens.Colaborador)
    fio.enviar(fundo)
    await fio.esperar(m => m.t === 'erro')
    fio.fechar()
    const anonima = (await pedir('/api/contas/anonima')).corpo.token
    // The code depends on who asks: no token, an anonymous account and a signed-in person are each
    // refused with a different one.
    for (const [pedido, code] of [
      [{ cru: fundo, token: tokens.Colaborador }, 'invalid-argument'],
      [{ cru: largo }, 'unauthenticated'],
      [{ cru: largo, token: anonima }, 'permission-denied'],
    ] as const)
      expect((await pedir(rotaDaFuncao('geocodificar'), pedido)).corpo).toMatchObject({ code })
    expect((await pedir(rotaDaFuncao('arquivoProtegido'), { cru: largo })).resposta.status).toBe(400)
    // Both large texts exceed 100 000 characters, while the short answers parsed by pedir stay
    // under it and are not counted.
    expect(abrir.mock.calls.filter(([texto]) => texto.length > 100_000)).toHaveLength(0)
  })

  test.each([
    ['forjado', () => `${tokens.Admin.slice(0, -4)}AAAA`],
    ['sem assinatura', () => `${btoa('{"alg":"none"}')}.${tokens.Admin.split('.')[1]}.`],
    ['vazio', () => ''],
  ])('um token %s não entra', async (_, token) => {
    const fio = await FioDeTeste.ligar(servidor.endereco, token())
    // The refusal must be the first message received, before anything else is sent.
    expect(fio.recebidas[0]).toMatchObject({ t: 'saiu', erro: { code: 'unauthenticated' } })
  })
})

test('senhas, tokens e chaves não aparecem em linha nenhuma do registro', async () => {
  const renovacao = (await servidor.entrar('RH')).renovacao
  await pedir('/api/contas/renovar', { corpo: { renovacao } })
  // The token goes both in the address and in the header, two places a request log could copy it
  // from.
  await pedir(`/api/nada?token=${tokens.RH}`, { token: tokens.RH })
  await pedir(rotaDaFuncao('nada'), { corpo: { data: { senha: SENHA_DE_TESTE } }, token: tokens.RH })
  // Proves that the log was captured at all; on an empty text the checks below would pass without
  // testing anything.
  expect(registro).toContain('Server listening')
  // $argon2 is how an encoded Argon2 hash begins, so a logged password hash is caught as well.
  for (const segredo of [SENHA_DE_TESTE, tokens.RH, tokens.Admin, renovacao, '$argon2'])
    expect(registro).not.toContain(segredo)
})
