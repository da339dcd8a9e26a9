/*
 * Checks the form rules by themselves, then calls the sign-up, update and invitation functions on
 * a test server from a page with no role. The server tests share one database and run in the order
 * written: the first creates Ana and Beto, and later ones look them up and depend on the faces,
 * address and statuses left behind. Tests that would disturb the next ones undo their changes at
 * the end. Situations are staged by writing records directly, and results are read back the same
 * way.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import type { BiometriaFacial } from '@/ponto/tipos'
import { parecidoCom } from '../prestadores/perguntasDosBarrados'
import type { BloqueioDeCadastro, Evento } from '../tipos'
import { CADASTRO_EM_BRANCO, type CadastroPeloLink, contribuinteDoCadastro, errosDoCadastro } from './cadastroPeloLink'

/**
 * A form with no errors, from which each case departs by a small change. The CPF has punctuation
 * and the key does not, so the pair also shows that only digits count.
 */
const completo: CadastroPeloLink = {
  ...CADASTRO_EM_BRANCO,
  nome: 'Ana Lima',
  cpf: '529.982.247-25',
  telefone: '(21) 9999-0000',
  funcoes: ['Recepcionista'],
  pixChave: '52998224725',
  aceite: true,
}

// Each row gives a change and a fragment of the expected message, or null for none. The birth date
// 17 × 365 days back ignores leap days and so falls just short of 17 years. '(21) 999-000' has 8
// digits, below the minimum of 10, and '99999-0000' lacks the area code.
test.each<[Partial<CadastroPeloLink>, string | null]>([
  [{}, null],
  [{ nome: 'Anastácia' }, 'Escreva seu nome completo.'],
  [{ cpf: '529.982.247-24' }, 'Confira o CPF'],
  [{ telefone: '(21) 999-000' }, 'Telefone incompleto'],
  [{ dataNascimento: somarDias(hoje(), -17 * 365) }, '18 anos ou mais'],
  [{ email: 'ana@x.com, todos@y.com' }, 'Confira o seu e-mail'],
  [{ dataNascimento: '1920-01-01' }, 'o ano parece errado'],
  [{ funcoes: ['Vigilante'] }, 'validade da CNV'],
  [{ pixChave: '111' }, 'precisa ser o seu próprio CPF'],
  [{ pixTipo: 'celular', pixChave: '99999-0000' }, 'Confira a chave PIX'],
  [{ pixTipo: 'celular', pixChave: '(21) 99999-0000' }, null],
  [{ nit: '12345678901' }, 'Confira o NIT'],
  [{ aceite: false }, 'Confirme o aceite'],
])('o cadastro com %j: %s', (mudanca, problema) => {
  // Everything else in the form is valid, so the first error found has to come from the change.
  // The receipt flag is on because without it the NIT is not checked.
  const achado = primeiroErro(errosDoCadastro({ ...completo, ...mudanca }, { pedeDadosDoRecibo: true }))
  if (problema) expect(achado).toContain(problema)
  else expect(achado).toBeNull()
})

test('quem não respondeu nada sobre o recibo não manda nada', () => {
  expect(contribuinteDoCadastro(completo, true)).toBeNull()
  // 'nao' becomes false and counts as an answer, so the record is kept although the other two
  // values are null.
  expect(contribuinteDoCadastro({ ...completo, ehMei: 'nao' }, true)).toEqual({
    nit: null,
    ehMei: false,
    outraFonte: null,
  })
  // The same answer is dropped when the receipt questions are not asked.
  expect(contribuinteDoCadastro({ ...completo, ehMei: 'nao' }, false)).toBeNull()
})

/**
 * Awaited at module level because the constants below already need a running server. The tests all
 * share this one, closed after the last.
 */
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = 'orgs/alfa'
/**
 * A single token serves both links: it is the current one for updates and one of the others for
 * sign-up, as set in beforeAll.
 */
const LINK = 'k'.repeat(40)
const estranho = await abrirPagina(servidor)
afterAll(() => servidor.fechar())

/**
 * F is only a cast: the caller states the shape of request and answer, and nothing verifies it
 * against the function called.
 */
const chamar = <F>(nome: string) => noServidor(nome, { nuvem: estranho.nuvem }) as F
const cadastrar = chamar<(pedido: object) => Promise<{ resultado: string }>>('cadastroDoPrestador')
const atualizar =
  chamar<(pedido: object) => Promise<Record<string, unknown> & { passe: string }>>('atualizacaoDoPrestador')
const convidar = chamar<(pedido: object) => Promise<Record<string, unknown> & { passe: string }>>('conviteDoEvento')

const daAna = descritorDeExemplo('ana')
/**
 * Beto's face is built from Ana's with a very small deviation, so the two are hard to tell apart
 * by face alone. Several tests below depend on this closeness.
 */
const doBeto = descritorDeExemplo('beto', daAna, 0.07)
/** Tão perto de uma como do outro: o rosto de nenhum dos dois. */
const deNinguem = daAna.map((valor, i) => (valor + doBeto[i]!) / 2)

/**
 * A string is the seed of an example face, and an array is used as the descriptor itself.
 */
const rosto = (de: string | number[]) => ({
  descriptor: typeof de === 'string' ? descritorDeExemplo(de) : de,
  amostras: [],
  descriptorV2: null,
  retrato: null,
})
/**
 * Changes are laid over the valid form, so each call shows only what matters to it. The third
 * argument is for trying a token other than LINK.
 */
const enviar = (ficha: Partial<CadastroPeloLink>, semente: string, token = LINK) =>
  cadastrar({ orgId: 'alfa', token, envio: { ficha: { ...completo, ...ficha }, rosto: rosto(semente) } })
const fichas = () => banco.buscar<Prestador>(`${RAIZ}/prestadores`)

// The links must exist before the first call, since the functions check the token against this
// record. The token made of r is listed as revoked, to be refused later.
beforeAll(() =>
  banco.gravar(`${RAIZ}/config/eventos_links`, {
    cadastro: { atual: '', outros: [LINK], revogados: ['r'.repeat(40)], historico: [] },
    atualizacao: { atual: LINK, outros: [], revogados: [], historico: [] },
  }),
)

test('o cadastro pelo link faz a ficha e o rosto; o parecido espera a coordenação e não tenta de novo', async () => {
  // A revoked token gets not-found, although the form and the face sent with it are valid.
  await expect(enviar({}, 'ana', 'r'.repeat(40))).rejects.toMatchObject({ code: 'not-found' })
  // The server checks the form itself, so a request that never went through the page is still
  // refused without the consent.
  await expect(enviar({ aceite: false }, 'ana')).rejects.toThrow('aceite')
  expect(await enviar({ extras: { ninguemPerguntou: 'x' } }, 'ana')).toEqual({ resultado: 'cadastrado' })
  const [ana] = await fichas()
  // The key was sent as '52998224725' and is stored as '529.982.247-25', the same text as the CPF.
  // The extra answer nobody asked for was accepted in the request but does not reach the ficha.
  expect(ana).toMatchObject({ nome: 'Ana Lima', origemCadastro: 'link', temBiometria: true, pixChave: completo.cpf })
  expect(ana!.camposExtras).toEqual({})
  const [dela] = await banco.buscar<BiometriaFacial>(`${RAIZ}/biometria_eventos`)
  expect(dela).toMatchObject({ funcionarioId: ana!.id, ativo: true })
  // A CPF that already has a ficha is refused even when the face is a different one.
  await expect(enviar({}, 'outra')).rejects.toThrow('já tem cadastro')
  // O rosto dela parece com o dela mesma: não é um caso para a coordenação.
  await expect(enviar({}, 'ana')).rejects.toThrow('já tem cadastro')
  expect(await banco.contar(`${RAIZ}/cadastro_bloqueios`)).toBe(0)

  const beto = { nome: 'Beto Reis', cpf: '111.444.777-35', pixChave: '11144477735' }
  // Another CPF with Ana's face is neither accepted nor rejected: it opens a case. While that case
  // is open, even Beto's own face cannot get past it.
  expect(await enviar(beto, 'ana')).toEqual({ resultado: 'em-analise' })
  await expect(enviar(beto, 'beto')).rejects.toThrow('está com a coordenação')
  const [caso] = await banco.buscar<BloqueioDeCadastro>(`${RAIZ}/cadastro_bloqueios`)
  // Only the middle six digits of the CPF are readable in the case: '111.444.777-35' becomes
  // '***.444.777-**'.
  expect(caso).toMatchObject({ matchNome: 'Ana Lima', temCadastro: true, cpfMascarado: '***.444.777-**' })
  await banco.atualizar(`${RAIZ}/cadastro_bloqueios/${caso!.id}`, { decisao: 'recusado' })
  await expect(enviar(beto, 'beto')).rejects.toThrow('não foi aceito')
  // Liberado, o mesmo rosto passa uma vez.
  await banco.atualizar(`${RAIZ}/cadastro_bloqueios/${caso!.id}`, { liberadoEm: 'agora' })
  // Two identical requests compete for the single release. allSettled is needed because one of
  // them must fail, and the count of fichas confirms that no second Beto was made.
  const duas = await Promise.allSettled([enviar(beto, 'ana'), enviar(beto, 'ana')])
  expect(duas.filter(({ status }) => status === 'fulfilled')).toHaveLength(1)
  expect(await fichas()).toHaveLength(2)
  // Using the release closes the case, which ends up accepted and no longer pending.
  expect(await banco.ler(`${RAIZ}/cadastro_bloqueios/${caso!.id}`)).toMatchObject({ decisao: 'aceito', pendente: null })

  // A coordenação refaz o rosto dele, que continua muito parecido com o dela.
  const [dele] = (await banco.buscar<BiometriaFacial>(`${RAIZ}/biometria_eventos`)).filter(r => r.id !== dela!.id)
  // From here on Beto's stored face is the near copy of Ana's, and no longer her own. The
  // invitation test needs this to force the question about the CPF.
  await banco.atualizar(`${RAIZ}/biometria_eventos/${dele!.id}`, { descriptor: doBeto })
  // Outra ficha da mesma pessoa, juntada ou ainda por juntar, não é outra pessoa.
  await banco.gravar(`${RAIZ}/prestadores/juntada`, { nome: 'Ana', cpf: '', juntadaEm: ana!.id })
  // This ficha shares Ana's CPF in digits only, while 'juntada' points to her through juntadaEm.
  // Both receive her face below, and later tests must still recognise her in spite of them.
  await banco.gravar(`${RAIZ}/prestadores/repetida`, { nome: 'Ana', cpf: soDigitos(completo.cpf) })
  for (const funcionarioId of ['juntada', 'repetida'])
    await banco.gravar(`${RAIZ}/biometria_eventos/${funcionarioId}`, { funcionarioId, descriptor: daAna, ativo: true })
})

test('quem já tem ficha não volta com outro CPF, ainda que só as outras leituras sejam do seu rosto', async () => {
  const caio = { nome: 'Caio Luz', cpf: '390.533.447-05', pixChave: '39053344705' }
  const comLeituras = (descriptor: number[], amostras: number[][]) =>
    cadastrar({
      orgId: 'alfa',
      token: LINK,
      envio: { ficha: { ...completo, ...caio }, rosto: { ...rosto(descriptor), amostras } },
    })
  // Ana's face with a moderate deviation, standing for a reading taken on another day.
  const daAnaHoje = descritorDeExemplo('hoje', daAna, 0.3)
  // The main reading belongs to nobody known and the sample comes from Ana, so the two contradict
  // each other and the whole set is refused before any case is opened.
  await expect(comLeituras(descritorDeExemplo('ninguém'), [daAnaHoje])).rejects.toMatchObject({
    details: [{ mensagem: 'As leituras do rosto não são da mesma pessoa. Tire a foto de novo.' }],
  })
  // This reading is derived from daAnaHoje, one more step away from Ana's stored face. The
  // readings agree with each other, so the set is accepted as one person, and the sample close to
  // Ana is what holds it for analysis.
  const afastada = descritorDeExemplo('afastada', daAnaHoje, 0.34)
  expect(await comLeituras(afastada, [afastada, daAnaHoje])).toEqual({ resultado: 'em-analise' })
  // A case held for analysis must not leave a ficha behind.
  expect((await fichas()).some(({ nome }) => nome === caio.nome)).toBe(false)
})

test('quem foi bloqueado não volta com outro CPF numa foto pior, que a porta ainda tomaria por ele', async () => {
  const edu = { nome: 'Edu Paz', status: 'Bloqueado', cpf: '123.456.789-09' }
  // The worse photo is Edu's own face with a deviation of 0.46, larger than those used for Ana
  // above.
  const [doEdu, numaFotoPior] = [
    descritorDeExemplo('edu'),
    descritorDeExemplo('óculos', descritorDeExemplo('edu'), 0.46),
  ]
  await banco.gravar(`${RAIZ}/prestadores/edu`, edu)
  await banco.gravar(`${RAIZ}/biometria_eventos/edu`, { funcionarioId: 'edu', descriptor: doEdu, ativo: true })
  // The CPF is a parameter because one that already has an open case cannot be sent again. The key
  // follows it, to satisfy the rule for keys of type 'cpf'.
  const voltar = (cpf: string) =>
    cadastrar({
      orgId: 'alfa',
      token: LINK,
      envio: { ficha: { ...completo, nome: 'Edson Paz', cpf, pixChave: soDigitos(cpf) }, rosto: rosto(numaFotoPior) },
    })
  expect(await voltar('987.654.321-00')).toEqual({ resultado: 'em-analise' })
  const casos = await banco.buscar<BloqueioDeCadastro>(`${RAIZ}/cadastro_bloqueios`)
  // The fragment stops at 0.4 so that the remaining decimals of the distance do not matter.
  expect(parecidoCom(casos.find(({ nome }) => nome === 'Edson Paz')!)).toContain(
    'Rosto parecido com Edu Paz, que está com o cadastro bloqueado (distância 0.4',
  )
  // De quem só se parece com um colega que trabalha, ninguém desconfia.
  await banco.atualizar(`${RAIZ}/prestadores/edu`, { status: 'Ativo' })
  // The photo is the same and only Edu's status has changed, so the block is what made this
  // distance suspicious. A new CPF is used since the first is still under analysis.
  expect(await voltar('714.287.938-60')).toEqual({ resultado: 'cadastrado' })
  const feita = (await fichas()).find(({ nome }) => nome === 'Edson Paz')!
  // Both fichas and their faces are removed because the next tests search the same collections;
  // the CPF accepted here is used again for Lia.
  for (const id of ['edu', feita.id]) await banco.apagar(`${RAIZ}/prestadores/${id}`)
  for (const { id, funcionarioId } of await banco.buscar<BiometriaFacial>(`${RAIZ}/biometria_eventos`))
    if (['edu', feita.id].includes(funcionarioId)) await banco.apagar(`${RAIZ}/biometria_eventos/${id}`)
})

test('de quem entra pelo link ficam só a última foto e a do pedido que espera, e só quem tem o link manda tanto', async () => {
  const { arquivos } = servidor
  // Comparing the punctuated CPF avoids 'repetida', which holds the same number in digits only.
  const ana = (await fichas()).find(p => p.origemCadastro === 'link' && p.cpf === completo.cpf)!
  // The 20,000 bytes become 26,668 characters in base64, which makes this a bulky request.
  const retrato = `data:image/jpeg;base64,${Buffer.alloc(20_000, 'foto').toString('base64')}`
  // The passe given here goes in the client options, apart from the request body. It carries the
  // organisation and the link token, and is not the passe that the server returns after
  // recognising a face.
  const pedir = (pedido: object, passe?: string) =>
    noServidor<typeof import('./servidor/atualizacaoDoPrestador.funcao')>('atualizacaoDoPrestador', {
      nuvem: estranho.nuvem,
      ...(passe && { passe }),
    })({ orgId: 'alfa', token: LINK, pedido: pedido as never })
  // The answer has a passe only in some cases, so its presence is tested before it is read, and an
  // empty string takes its place otherwise.
  const entrar = async (passe?: string) => {
    const ficha = await pedir({ acao: 'entrar', cpf: completo.cpf, rosto: { ...rosto(daAna), retrato } }, passe)
    return 'passe' in ficha ? ficha.passe : ''
  }
  const fotos = async () => (await arquivos.listar(`${RAIZ}/prestadores/${ana.id}`)).map(({ caminho }) => caminho)
  await expect(entrar()).rejects.toThrow('versão antiga')
  await expect(entrar(`alfa/${'r'.repeat(40)}`)).rejects.toMatchObject({ code: 'not-found' })

  const link = `alfa/${LINK}`
  await entrar(link)
  // A second entry replaces the photo of the first, so only one file may be listed below.
  const passe = await entrar(link)
  const [doPedido, ...outras] = await fotos()
  expect(outras).toEqual([])
  const dados = { digitados: {}, extras: {}, pix: null, telefone: '(21) 98888-0000' }
  // Changing the phone creates a pending request, and that request now holds on to the photo of
  // the entry that made it.
  await pedir({ acao: 'salvar', passe, ...dados })
  await entrar(link)
  const ultimoPasse = await entrar(link)
  // Of the two entries since the save only the last photo remains, next to the one that the
  // pending request still needs.
  expect(await fotos()).toEqual([doPedido, expect.any(String)])
  // O pedido novo leva a foto nova, e a do anterior sai.
  await pedir({ acao: 'salvar', passe: ultimoPasse, ...dados })
  expect(await fotos()).toHaveLength(1)
  expect(await fotos()).not.toContain(doPedido)

  const admin = await abrirPagina(servidor, 'Admin')
  // The em of the pending request is read from the ficha because a refusal has to name the request
  // it refers to.
  const { em } = (await banco.ler<Prestador>(`${RAIZ}/prestadores/${ana.id}`))!.alteracaoPendente!
  await noServidor<typeof import('../prestadores/servidor/acaoDoPrestador.funcao')>('acaoDoPrestador', {
    nuvem: admin.nuvem,
  })({ acao: 'recusarPedido', prestadorId: ana.id, pedidoEm: em, motivo: 'não foi ela' })
  // Refusing the request releases the last photo too, so no file of hers is left.
  expect(await fotos()).toEqual([])
})

test('a atualização confere o rosto do CPF, completa a ficha e deixa a chave nova à espera', async () => {
  const entrar = (cpf: string, de: string | number[]) =>
    atualizar({ orgId: 'alfa', token: LINK, pedido: { acao: 'entrar', cpf, rosto: rosto(de) } })
  // Three ways of failing get the same message: an unknown face, a face halfway between Ana and
  // Beto, and Ana's face with a CPF that has no ficha.
  await expect(entrar(completo.cpf, 'desconhecido')).rejects.toThrow('Não reconhecemos')
  await expect(entrar(completo.cpf, deNinguem)).rejects.toThrow('Não reconhecemos')
  await expect(entrar('390.533.447-05', 'ana')).rejects.toThrow('Não reconhecemos')
  const { passe, pix } = await entrar(completo.cpf, 'ana')
  // Only the last four characters of the stored key are shown: '529.982.247-25' ends in '7-25'.
  expect(pix).toBe('••••7-25')
  // The same passe serves several saves in a row, without showing the face again. Each call starts
  // from a request that changes nothing.
  const salvar = (mais: object) =>
    atualizar({
      orgId: 'alfa',
      token: LINK,
      pedido: { acao: 'salvar', passe, digitados: {}, extras: {}, telefone: '', pix: null, ...mais },
    })
  const novo = { tipo: 'celular', chave: '21988887777', titular: '' }
  // One save has two outcomes: the address goes into the ficha at once, while the new key waits
  // and the old one stays in use.
  expect(await salvar({ digitados: { endereco: 'Rua A, 1', email: '' }, pix: novo })).toMatchObject({
    esperaDecisao: true,
  })
  const ana = (await fichas()).find(p => p.nome === 'Ana Lima')!
  expect(ana).toMatchObject({
    endereco: 'Rua A, 1',
    pixChave: completo.cpf,
    alteracaoPendente: { pixTipo: 'celular', pixChave: '21988887777' },
  })
  // The text has the shape of a date, but February has no day 30, so checking the format alone
  // would let it through.
  await expect(salvar({ digitados: { cnvValidade: '2026-02-30' } })).rejects.toThrow('datas não existe')
  await expect(salvar({ pix: { ...novo, tipo: 'email' } })).rejects.toThrow('Confira a chave PIX')
  // Quem escreve a chave que já tem desfaz o pedido, que pode nem ter sido dela.
  expect(await salvar({ pix: { tipo: 'cpf', chave: '', titular: '' } })).toMatchObject({ pedidoPendente: false })
  // The field disappears from the ficha rather than staying as null, which is what
  // not.toHaveProperty requires.
  expect((await fichas()).find(p => p.id === ana.id)).not.toHaveProperty('alteracaoPendente')
  // Once Ana's ficha is marked as joined to another, the passe obtained earlier no longer opens
  // it.
  await banco.atualizar(`${RAIZ}/prestadores/${ana.id}`, { juntadaEm: 'outra' })
  await expect(salvar({ telefone: '(21) 97777-0000' })).rejects.toMatchObject({ code: 'not-found' })
  // The mark is removed because the invitation test still needs Ana as an ordinary ficha.
  await banco.atualizar(`${RAIZ}/prestadores/${ana.id}`, { juntadaEm: null })
})

test('a chave pedida por um estranho fica com o rosto dele, ainda que a própria pessoa peça outra coisa depois', async () => {
  const cpf = '714.287.938-60'
  const daLia = { nome: 'Lia Sá', cpf, telefone: '(21) 99999-1111', pixTipo: 'email', pixChave: 'lia@x.com' }
  // Lia is written directly, with an e-mail key that is already valid, so the test can start from
  // a key in use.
  await banco.gravar(`${RAIZ}/prestadores/lia`, { ...daLia, status: 'Ativo' })
  const doRosto = { funcionarioId: 'lia', descriptor: descritorDeExemplo('lia'), ativo: true }
  await banco.gravar(`${RAIZ}/biometria_eventos/lia`, doRosto)
  const pedir = (pedido: object) =>
    noServidor<typeof import('./servidor/atualizacaoDoPrestador.funcao')>('atualizacaoDoPrestador', {
      nuvem: estranho.nuvem,
      passe: `alfa/${LINK}`,
    })({ orgId: 'alfa', token: LINK, pedido: pedido as never }) as Promise<object>
  // Both visitors present the face 'lia' and are recognised; de changes only the bytes of the
  // photo. The function returns the passe with the photo recorded for that entry, so each request
  // can later be traced to who made it.
  const entrar = async (de: string) => {
    const retrato = `data:image/jpeg;base64,${Buffer.from(de).toString('base64')}`
    const { passe } = (await pedir({ acao: 'entrar', cpf, rosto: { ...rosto('lia'), retrato } })) as { passe: string }
    return { passe, foto: (await banco.ler<{ retrato: string }>(`${RAIZ}/prestadores_links/lia`))!.retrato }
  }
  const salvar = (passe: string, mais: object) =>
    pedir({ acao: 'salvar', passe, digitados: {}, extras: {}, telefone: '', pix: null, ...mais })
  const pendente = async () => (await banco.ler<Prestador>(`${RAIZ}/prestadores/lia`))!.alteracaoPendente
  const dele = { pix: { tipo: 'celular', chave: '21988887777', titular: '' } }

  const antes = await entrar('estranho')
  const estranhoDeNovo = await entrar('estranho')
  // The second entry has taken the place of the first, so the older passe is no longer accepted.
  await expect(salvar(antes.passe, dele)).rejects.toThrow('mostre-o de novo')
  await salvar(estranhoDeNovo.passe, dele)
  const lia = await entrar('lia')
  // Lia changes only her phone, which must join the pending request without putting her photo on
  // the key asked for by the stranger.
  await salvar(lia.passe, { telefone: '(21) 97777-0000' })
  // Each pending change keeps its own photo: fotoUrl goes with the key and fotoDoTelefoneUrl with
  // the phone. chaveDeEntao records the key in force when the change was requested.
  expect(await pendente()).toMatchObject({
    pixChave: '21988887777',
    chaveDeEntao: 'lia@x.com',
    fotoUrl: estranhoDeNovo.foto,
    fotoDoTelefoneUrl: lia.foto,
  })
  // Both photos are still in use by the pending request, so neither may be deleted yet.
  expect(await servidor.arquivos.listar(`${RAIZ}/prestadores/lia`)).toHaveLength(2)
  // A chave que ela já tem desfaz o pedido do estranho, e fica só o telefone, com o rosto dela.
  await salvar(lia.passe, { pix: { tipo: 'email', chave: 'lia@x.com', titular: '' } })
  // toEqual demands the exact set of fields, which proves that nothing of the key request remains.
  // With only the phone left, fotoUrl now holds Lia's photo.
  expect(await pendente()).toEqual({ telefone: '(21) 97777-0000', fotoUrl: lia.foto, em: expect.any(String) })
  expect(await servidor.arquivos.listar(`${RAIZ}/prestadores/lia`)).toHaveLength(1)
})

test('quem foi digitado sem rosto ouve que lhe falta a foto, e as tentativas não lhe fecham o link', async () => {
  const cpf = '390.533.447-05'
  // A ficha typed in by hand, with no biometric record to go with it.
  await banco.gravar(`${RAIZ}/prestadores/digitada`, { nome: 'Duda Sá', cpf, status: 'Ativo' })
  const atualizarSem = () =>
    atualizar({ orgId: 'alfa', token: LINK, pedido: { acao: 'entrar', cpf, rosto: rosto('duda') } })
  await expect(enviar({ cpf, pixChave: cpf }, 'duda')).rejects.toThrow('falta a foto do seu rosto')
  // Six failures in a row must give the same answer each time. The entry that succeeds below, once
  // the face is stored, shows that they were not counted against the CPF.
  for (let vez = 0; vez < 6; vez++) await expect(atualizarSem()).rejects.toThrow('peça à coordenação para a tirar')

  const doDuda = { funcionarioId: 'digitada', descriptor: descritorDeExemplo('duda'), ativo: true }
  await banco.gravar(`${RAIZ}/biometria_eventos/digitada`, doDuda)
  expect(await atualizarSem()).toMatchObject({ nome: 'Duda Sá' })
  // With a face on file, sign-up no longer complains about the missing photo and sends the person
  // to the update link.
  await expect(enviar({ cpf, pixChave: cpf }, 'duda')).rejects.toThrow('Peça à coordenação o link de atualização')
})

test('o convite responde com o rosto, cada um no seu evento, e fecha com a noite', async () => {
  const ana = (await fichas()).find(p => p.nome === 'Ana Lima')!
  // The night lies two days ahead, so it still takes answers, and has a single place for
  // Recepcionista. The token ends in a hyphen on purpose, for the links that lose it.
  const noite = {
    nome: '',
    localId: 'c1',
    localNome: 'Arena',
    clienteId: null,
    data: somarDias(hoje(), 2),
    horaInicio: '20:00',
    horaFim: '02:00',
    vagas: [{ funcao: 'Recepcionista', quantidade: 1 }],
    status: 'Planejado',
    conviteToken: 'tok-',
  }
  await banco.gravar(`${RAIZ}/eventos/conf`, {
    ...noite,
    escalados: [{ prestadorId: ana.id, nome: ana.nome, funcao: 'Recepcionista' }],
  })
  // The second event asks who is available instead of inviting a fixed team, so it starts with
  // nobody in escalados.
  await banco.gravar(`${RAIZ}/eventos/disp`, { ...noite, modoConvite: 'disponibilidade', escalados: [] })
  // The default token is the one without the hyphen, so nearly every call below also exercises
  // that tolerance.
  const no = (eventoId: string, pedido: object, token = 'tok') => convidar({ orgId: 'alfa', eventoId, token, pedido })
  const identificar = (eventoId: string, semente = 'ana') =>
    no(eventoId, { acao: 'identificar', descriptor: rosto(semente).descriptor })
  const evento = (id: string) => banco.ler<Evento>(`${RAIZ}/eventos/${id}`)

  // O telefone que faz o link do texto da mensagem perde o hífen do fim.
  for (const token of ['tok', 'tok-'])
    expect(await no('conf', { acao: 'abrir' }, token)).toMatchObject({ aberto: true })
  await expect(no('conf', { acao: 'abrir' }, 'outro')).rejects.toMatchObject({ code: 'not-found' })
  // An unknown face is not refused outright; the page is told to ask for the CPF.
  expect(await identificar('conf', 'ninguém')).toMatchObject({ reconhecido: false, pedeCpf: true })
  // Ana e Beto são muito parecidos: só o CPF diz qual dos dois é.
  expect(await identificar('conf')).toMatchObject({ reconhecido: false })
  // Always sends Ana's CPF, whatever the face, so a mismatch between the two can be tried.
  const comCpf = (eventoId: string, descriptor = daAna) =>
    no(eventoId, { acao: 'identificar', descriptor, cpf: completo.cpf })
  // The CPF does not make up for a doubtful face. As it has already been given, it is not asked
  // for again.
  expect(await comCpf('conf', deNinguem)).toMatchObject({ reconhecido: false, pedeCpf: false })
  const { passe } = await comCpf('conf')
  const recusar = { acao: 'responder', passe, resposta: { resposta: 'recusado', motivo: 'viagem' } }
  // The passe was issued for 'conf' and is worthless in 'disp', even though the person and the
  // token are the same.
  await expect(no('disp', recusar)).rejects.toMatchObject({ code: 'not-found' })
  await no('conf', recusar)
  expect((await evento('conf'))!.escalados[0]).toMatchObject({
    confirmacao: 'recusado',
    motivoRecusa: 'viagem',
    viaLink: true,
  })
  // Builds a minimal place in the team, so the states below can be written without repeating its
  // fields.
  const lugar = (prestadorId: string, mais = {}) => ({ prestadorId, nome: '', funcao: 'Recepcionista', ...mais })
  const dela = lugar(ana.id, { confirmacao: 'recusado' })
  const confirmar = { acao: 'responder', passe, resposta: { resposta: 'confirmado' } }
  // After Ana's refusal the only place went to somebody else, so she cannot change her mind and
  // exceed the number of places.
  await banco.atualizar(`${RAIZ}/eventos/conf`, { escalados: [dela, lugar('outra')] })
  await expect(no('conf', confirmar)).rejects.toThrow('já ficou com a sua vaga')
  // A place marked with a substitute no longer counts as hers, even though her entry is still in
  // the list.
  await banco.atualizar(`${RAIZ}/eventos/conf`, { escalados: [{ ...dela, substituidoPorNome: 'Outra' }] })
  await expect(no('conf', confirmar)).rejects.toThrow('não está mais na equipe')
  await banco.atualizar(`${RAIZ}/prestadores/${ana.id}`, { status: 'Bloqueado' })
  await banco.atualizar(`${RAIZ}/eventos/conf`, { escalados: [dela] })
  // The passe was obtained before the block, so the status has to be checked again at the moment
  // of answering.
  await expect(no('conf', confirmar)).rejects.toThrow('não está liberado para este evento')
  await banco.atualizar(`${RAIZ}/prestadores/${ana.id}`, { status: 'Ativo' })

  // O convite completa o que falta, e não troca o que está na ficha.
  const digitados = { endereco: 'Rua de outro, 9', email: 'ana@x.com' }
  // The address 'Rua A, 1' comes from the update test and must survive. The e-mail was still
  // blank, so it is filled in.
  await no('conf', { acao: 'completar', passe, digitados, extras: {} })
  expect(await banco.ler(`${RAIZ}/prestadores/${ana.id}`)).toMatchObject({ endereco: 'Rua A, 1', email: 'ana@x.com' })

  // Quem deixou a página aberta não confirma o dia novo sem o ler.
  const { data = '', horaInicio = '' } = (await evento('conf'))!
  // Sends along the day and time that the page was showing, so the server can compare them with
  // the event as it is now.
  const aPagina = (dia: string, mais = {}) => no('conf', { ...confirmar, quando: { data: dia, horaInicio, ...mais } })
  // The page shows the day before the real one, as if the event had been moved after it was
  // opened.
  await expect(aPagina(somarDias(data, -1))).rejects.toThrow('mudou de dia ou de hora')
  await expect(aPagina(data, { localNome: 'Outra casa' })).rejects.toThrow('mudou de local')
  await expect(aPagina(data)).resolves.toMatchObject({ situacao: { confirmacao: 'confirmado' } })
  // Já lá dentro, um "não posso ir" abriria a vaga de quem está a trabalhar.
  await banco.gravar(`${RAIZ}/eventos_presencas/conf__${ana.id}`, { eventoId: 'conf', prestadorId: ana.id })
  await expect(no('conf', recusar)).rejects.toThrow('já fez o check-in')

  const { passe: daFila } = await comCpf('disp')
  const oferecer = (funcao: string) =>
    no('disp', { acao: 'responder', passe: daFila, resposta: { resposta: 'disponivel', funcao } })
  await expect(oferecer('Vigilante')).rejects.toThrow('não tem vaga na sua função')
  // Two equal offers sent at once must leave a single entry, so repeating the answer cannot put
  // the same person twice in the list.
  await Promise.all([oferecer('Recepcionista'), oferecer('Recepcionista')])
  expect((await evento('disp'))!.disponiveis).toHaveLength(1)

  // With the night three days in the past identification is refused, while opening the link still
  // works and reports that it is closed.
  await banco.atualizar(`${RAIZ}/eventos/disp`, { data: somarDias(hoje(), -3) })
  await expect(comCpf('disp')).rejects.toThrow('não recebe mais respostas')
  expect(await no('disp', { acao: 'abrir' })).toMatchObject({ aberto: false, cancelado: false })
  // The date returns to the future so that only the cancellation can explain why the event is
  // closed.
  await banco.atualizar(`${RAIZ}/eventos/disp`, { data: somarDias(hoje(), 3), status: 'Cancelado' })
  expect(await no('disp', { acao: 'abrir' })).toMatchObject({ aberto: false, cancelado: true })
})
