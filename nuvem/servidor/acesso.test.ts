/*
 * Exercises the access layer over an in-memory SQLite store, with a small rule table whose
 * collections use different features: row filters, hidden fields, remembered values, inheritance,
 * indexes and long texts. The store is rebuilt before each test and seeded with one complete ficha
 * written as RH. Tests then act through acesso under a role and read the result straight from
 * armazem, where nothing is hidden. Refusals are mostly compared by error code, because the code
 * itself can tell whether a record exists.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type Ator, lerConta, montarAtor } from '@/sessao/permissoes/ator'
import type { TabelaDeAcesso } from '../comum/acesso'
import type { Escrita, Gravacao } from '../comum/escrita'
import type { DadosCrus } from '../comum/valores'
import { Acesso, textoParaQuemLe } from './acesso'
import { derivadosDe } from './armazem/derivados'
import { comHerancas } from './armazem/herancas'
import { comPassados } from './armazem/passados'
import type { Armazem } from './armazem/porta'
import { abrirSqlite } from './armazem/sqlite'

const FICHAS = 'orgs/alfa/fichas'
/**
 * The papeis rule reports here what it was given, so a test can prove that a refusal came before
 * the rule ran.
 */
const lidoPelaRegra = vi.fn()
const tabela: TabelaDeAcesso<Ator> = {
  fichas: {
    le: () => true,
    linhas: quem => (quem.role === 'Cliente' ? [['clienteId', '==', quem.perfil!.clienteId]] : []),
    // Three shapes of hidden path: a plain field, a key inside a map, and a key inside each item
    // of a list.
    ocultos: quem => (quem.role === 'RH' ? [] : ['salario', 'banco.conta', 'contratos.valor']),
    escreve: () => true,
    lembra: { porDia: { salario: null, vinculo: null } },
  },
  recibos: {
    le: () => true,
    // Follows two links, recibo to ficha to mes. The comparison with true turns a break anywhere
    // in the chain into a refusal.
    escreve: (_, { depois }, outro) => outro('meses', outro('fichas', depois?.ficha)?.mes)?.aberto === true,
  },
  escalas: { le: () => true, escreve: (_, { depois }) => (depois!.dias as string[]).every(dia => dia !== '') },
  postos: {
    le: () => true,
    escreve: () => true,
    lembra: { porDia: { clienteId: null } },
    indices: [['equipe[]', 'lugar.cidade']],
  },
  turnos: {
    le: () => true,
    escreve: () => true,
    herda: [{ campo: 'cliente', de: 'postos', por: 'postoId', valor: 'clienteId' }],
    indices: [['cliente']],
  },
  papeis: {
    le: () => true,
    escreve: (_, { depois }) => {
      lidoPelaRegra(depois)
      return true
    },
    indices: [['cpf']],
    longos: ['html'],
  },
}

/**
 * Every role gets clienteId 'c1', so differences between roles come from the table and not from
 * the profile.
 */
function quem(role: 'RH' | 'Operacional' | 'Cliente') {
  const conta = lerConta({ uid: role, email: null, anonima: false, marcas: {}, daEquipe: false })
  const perfil = { uid: role, nome: role, role, ativo: true, clienteId: 'c1' }
  return { ambiente: 'alfa', ator: montarAtor({ conta, orgId: 'alfa', perfil, grupos: [] }) }
}

let armazem: Armazem
let acesso: Acesso
// Acesso must receive the wrapped store: comHerancas and comPassados add the derived fields and
// the past that the tests expect to find.
beforeEach(async () => {
  const { herancas, lembradas } = derivadosDe(tabela)
  armazem = comPassados(comHerancas(abrirSqlite({ arquivo: ':memory:' }), herancas), lembradas)
  acesso = new Acesso(tabela, armazem)
  await gravar('RH', { op: 'gravar', caminho: `${FICHAS}/f`, dados: COMPLETA })
})
afterEach(() => armazem.fechar())

const COMPLETA = {
  nome: 'Ana',
  clienteId: 'c1',
  salario: 2_500,
  banco: { conta: '123', nome: 'Banco' },
  contratos: [{ cargo: 'Vigia', valor: 2_500 }],
}
const gravar = (papel: Parameters<typeof quem>[0], ...escritas: Escrita[]) =>
  acesso.gravar(quem(papel), { id: crypto.randomUUID(), escritas })
const consulta = { colecao: FICHAS, filtros: [], ordem: [] }
/**
 * Reads around the access layer, so hidden fields show. It takes the first document, which is the
 * seeded ficha while no other exists.
 */
const guardada = async (): Promise<DadosCrus> => JSON.parse((await armazem.consultar(consulta)).docs[0]!.texto)

// The page sends back the view it received, without the hidden fields. Since the operation is
// gravar, sobreOGuardado puts them back from the stored record; contratos returns as the whole
// stored list, because its items cannot be matched one by one.
test('quem não vê um campo troca a ficha inteira sem o apagar', async () => {
  const permitida = acesso.leitura(quem('Operacional'), consulta)
  const vista = JSON.parse(textoParaQuemLe((await armazem.consultar(consulta)).docs[0]!, permitida))
  expect(vista).toEqual({
    nome: 'Ana',
    clienteId: 'c1',
    banco: { nome: 'Banco' },
    contratos: [{ cargo: 'Vigia' }],
  })

  await gravar('Operacional', { op: 'gravar', caminho: `${FICHAS}/f`, dados: { ...vista, nome: 'Ana Lima' } })
  expect(await guardada()).toEqual({ ...COMPLETA, nome: 'Ana Lima' })
})

test('o passado de um campo, nenhuma página o escreve, e só o recebe quem vê o campo', async () => {
  const forjado = [{ campo: 'salario', ate: '2026-01-01', valor: 1 }]
  const ficha = `${FICHAS}/f`
  // The seeded ficha has to go first, or criar would find the path taken.
  await gravar('RH', { op: 'apagar', caminho: ficha })
  await gravar('RH', { op: 'criar', caminho: ficha, dados: { ...COMPLETA, vinculo: 'CLT', anteriores: forjado } })
  expect(await guardada()).not.toHaveProperty('anteriores')

  // The forged names are dropped by assinada because fichas has lembra. The server writes its own
  // entry instead: PJ holds from 2 December, so CLT ends on the 1st.
  const dados = { vinculo: 'PJ', anteriores: forjado, jaValeram: forjado, valeDesde: '2026-12-02' }
  await gravar('Operacional', { op: 'atualizar', caminho: ficha, dados })
  expect(await guardada()).toMatchObject({ anteriores: [{ campo: 'vinculo', ate: '2026-12-01', valor: 'CLT' }] })
  await gravar('RH', { op: 'atualizar', caminho: ficha, dados: { salario: 3_000, valeDesde: '2026-12-03' } })
  const [doc] = (await armazem.consultar(consulta)).docs
  const passadoVistoPor = (papel: 'RH' | 'Operacional') =>
    JSON.parse(textoParaQuemLe(doc!, acesso.leitura(quem(papel), consulta))).anteriores.map(
      ({ campo }: { campo: string }) => campo,
    )
  expect(passadoVistoPor('RH')).toEqual(['vinculo', 'salario'])
  expect(passadoVistoPor('Operacional')).toEqual(['vinculo'])
  // Sorting by the past would reveal the order of values this role cannot see, so the query itself
  // is refused.
  const peloPassado = { ...consulta, ordem: [['anteriores', 'asc']] as [string, 'asc'][] }
  expect(() => acesso.leitura(quem('Operacional'), peloPassado)).toThrow('Seu acesso não permite')
})

// The change is dated before the current salary took effect and cites the older 2,500 as seen, so
// it aims at the past. This is why conferirMudanca also looks at passadosMudados, not just at the
// current hidden values.
test('quem não vê um campo também não muda o que ele já valeu, dizendo que o via de outro modo', async () => {
  const ficha = `${FICHAS}/f`
  await gravar('RH', { op: 'atualizar', caminho: ficha, dados: { salario: 3_000, valeDesde: '2026-12-01' } })
  const era = await guardada()
  const dados = { salario: 9_000, valeDesde: '2026-03-01', viu: [{ campo: 'salario', valor: 2_500 }] }
  await expect(gravar('Operacional', { op: 'atualizar', caminho: ficha, dados })).rejects.toMatchObject({
    code: 'permission-denied',
  })
  expect(await guardada()).toEqual(era)
})

// Escalas has no lembra, so assinada leaves anteriores in the write. The escreve rule alone would
// accept it, as every is true for an empty list; the refusal does not depend on that rule.
test('onde o servidor não guarda o passado, nenhuma página o inventa', async () => {
  const anteriores = [{ campo: 'dias', ate: '2026-01-01', valor: [] }]
  await expect(
    gravar('RH', { op: 'gravar', caminho: 'orgs/alfa/escalas/e', dados: { dias: [], anteriores } }),
  ).rejects.toMatchObject({ code: 'permission-denied' })
})

// Entries that are null, text or a map without campo must pass through the hiding step untouched,
// while telefone is still removed.
test('o que uma página pôs no lugar do passado, onde o servidor não o guarda, não impede ninguém de ler', () => {
  const anteriores = [null, 'x', { versao: 1 }]
  const doc = { id: 'c', versao: 1, texto: JSON.stringify({ nome: 'Shopping', anteriores, telefone: '2' }) }
  const lido = textoParaQuemLe(doc, { linhas: [], ocultos: ['telefone'], aceitaDiferenca: true })
  expect(JSON.parse(lido)).toEqual({ nome: 'Shopping', anteriores })
})

// The last two cases never name a hidden field, yet would erase one along with its container.
// Stored values are restored for gravar but not for atualizar, so the before and after comparison
// catches the loss.
test.each<[string, Escrita]>([
  ['atualizando', { op: 'atualizar', caminho: `${FICHAS}/f`, dados: { salario: 9_000 } }],
  ['por um caminho de dentro', { op: 'atualizar', caminho: `${FICHAS}/f`, dados: { 'banco.conta': '999' } }],
  ['trocando a lista que o contém', { op: 'atualizar', caminho: `${FICHAS}/f`, dados: { contratos: [] } }],
  ['trocando o mapa que o contém', { op: 'atualizar', caminho: `${FICHAS}/f`, dados: { banco: {} } }],
])('ninguém muda o que não vê, %s', async (_, escrita) => {
  await expect(gravar('Operacional', escrita)).rejects.toMatchObject({ code: 'permission-denied' })
  expect(await guardada()).toEqual(COMPLETA)
})

// The third case carries the proper clienteId filter, so salario alone causes the refusal:
// matching rows would disclose the hidden amount.
test.each([
  ['sem o filtro do próprio cliente', []],
  ['com o de outro', [['clienteId', '==', 'c2']]],
  [
    'filtrando por campo oculto',
    [
      ['clienteId', '==', 'c1'],
      ['salario', '>', 1_000],
    ],
  ],
] as [string, [string, '==', unknown][]][])('a leitura do cliente é recusada %s', (_, filtros) => {
  expect(() => acesso.leitura(quem('Cliente'), { ...consulta, filtros })).toThrow('/documents/')
})

// Counting by id gives 0 because soAsLinhas adds the role's own clienteId filter. The update would
// end with 'c1', which fits this client, so the refusal has to rest on the stored 'c2'.
test('a ficha de outro cliente não se acha nem pelo id, nem se toma para si', async () => {
  await gravar('RH', { op: 'gravar', caminho: `${FICHAS}/g`, dados: { nome: 'Bia', clienteId: 'c2' } })
  const porId = { ...consulta, filtros: [['$id', '==', 'g']] as ['$id', '==', string][] }
  expect(await acesso.contar(quem('Cliente'), porId)).toBe(0)
  await expect(
    gravar('Cliente', { op: 'atualizar', caminho: `${FICHAS}/g`, dados: { clienteId: 'c1' } }),
  ).rejects.toMatchObject({ code: 'permission-denied' })
})

// Segredos is not in the table, so it is seeded through armazem. An existing path, an absent one
// and one outside the organisation must give the same answer.
test('ninguém descobre se existe o que não pode ler', async () => {
  const segredo = 'orgs/alfa/segredos/s'
  await armazem.gravar({ id: 'semeia-um', escritas: [{ op: 'gravar', caminho: segredo, dados: { a: 1 } }] })
  const tentativas = (caminho: string): Partial<Gravacao>[] => [
    { leituras: [[caminho, 0]] },
    { escritas: [{ op: 'criar', caminho, dados: {} }] },
    { escritas: [{ op: 'atualizar', caminho, dados: { a: 1 } }] },
  ]
  for (const caminho of [segredo, 'orgs/alfa/segredos/nada', 'contas/qualquer'])
    for (const tentativa of tentativas(caminho))
      await expect(
        acesso.gravar(quem('RH'), { id: crypto.randomUUID(), escritas: [], ...tentativa }),
      ).rejects.toMatchObject({ code: 'permission-denied' })
})

// Both paths must give identical outcomes. A claimed version 0 is accepted even for the existing
// record, since soAsQueVe replaces it with the real version; a claimed 2 becomes a version no
// document has, and aborts.
test('nem pelas leituras de uma transação, nem pelo erro, se descobre se existe a ficha de outro', async () => {
  await gravar('RH', { op: 'gravar', caminho: `${FICHAS}/alheia`, dados: { clienteId: 'c2' } })
  const naSua: Escrita = { op: 'mesclar', caminho: `${FICHAS}/f`, dados: { nome: 'Ana' } }
  const desfecho = (tentativa: Partial<Gravacao>) =>
    acesso.gravar(quem('Cliente'), { id: crypto.randomUUID(), escritas: [naSua], ...tentativa }).then(
      () => 'entrou',
      erro => erro.code,
    )
  for (const caminho of [`${FICHAS}/alheia`, `${FICHAS}/nenhuma`])
    expect([
      await desfecho({ leituras: [[caminho, 0]] }),
      await desfecho({ leituras: [[caminho, 2]] }),
      await desfecho({ escritas: [{ op: 'atualizar', caminho, dados: {} }] }),
      await desfecho({ escritas: [{ op: 'criar', caminho, dados: { clienteId: 'c2' } }] }),
    ]).toEqual(['entrou', 'aborted', 'permission-denied', 'permission-denied'])
  // For a record the person can read, the true answers are kept: it exists, so version 0 aborts
  // and criar reports already-exists.
  expect(await desfecho({ leituras: [[naSua.caminho, 0]] })).toBe('aborted')
  expect(await desfecho({ escritas: [{ ...naSua, op: 'criar' }] })).toBe('already-exists')
})

// With dias equal to 5, the rule's call to every throws a TypeError. The pelaRegra wrapper logs it
// once and turns it into invalid-argument.
test('o registro que nem a regra consegue ler é recusado, e não passa por falha do servidor', async () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  const escala = (dias: unknown): Escrita => ({ op: 'gravar', caminho: 'orgs/alfa/escalas/e', dados: { dias } })
  await gravar('RH', escala(['seg']))
  await expect(gravar('RH', escala(5))).rejects.toMatchObject({ code: 'invalid-argument' })
  expect(registro).toHaveBeenCalledOnce()
  registro.mockRestore()
})

test('uma regra consulta outros registros, como eles ficam depois da gravação', async () => {
  const mes = (id: string, aberto: boolean): Escrita => ({
    op: 'gravar',
    caminho: `orgs/alfa/meses/${id}`,
    dados: { aberto },
  })
  // Meses has no rule in the table, so it can only be seeded through armazem.
  await armazem.gravar({ id: 'semeia-meses', escritas: [mes('maio', false), mes('junho', true)] })
  const recibo = (ficha: unknown): Escrita => ({ op: 'gravar', caminho: 'orgs/alfa/recibos/r', dados: { ficha } })
  const noMes = (mes: string): Escrita => ({ op: 'mesclar', caminho: `${FICHAS}/f`, dados: { mes } })
  await gravar('RH', noMes('junho'))
  await gravar('RH', recibo('f'))
  // The last batch moves ficha f to the closed maio alongside the recibo. Judged on the stored
  // junho it would pass, so the rule must see the ficha as the batch leaves it.
  for (const escritas of [[recibo('nenhuma')], [recibo({ f: 1 })], [recibo('f'), noMes('maio')]])
    await expect(gravar('RH', ...escritas)).rejects.toMatchObject({ code: 'permission-denied' })
})

test.each<[string, 'Cliente' | 'Operacional', (caminhos: string[]) => Partial<Gravacao>]>([
  ['ao citá-los como lidos', 'Cliente', caminhos => ({ leituras: caminhos.map(caminho => [caminho, 1]) })],
  [
    'ao trocá-los sem ver todos os campos',
    'Operacional',
    caminhos => ({ escritas: caminhos.map(caminho => ({ op: 'gravar', caminho, dados: { clienteId: 'c1' } })) }),
  ],
])('uma gravação de poucos kB não faz abrir registros de muitos megas %s', async (_, papel, cita) => {
  // Eighteen records of about a million letters each: naming them takes little space, but opening
  // them all would load some 18 MB.
  const caminhos = Array.from({ length: 18 }, (_, i) => `${FICHAS}/pesada-${i}`)
  const dados = { clienteId: 'c1', nome: 'x'.repeat(1_000_000) }
  await armazem.gravar({ id: 'semeia-pesadas', escritas: caminhos.map(caminho => ({ op: 'gravar', caminho, dados })) })
  // Spied on after the seeding, so the count covers just the attempt made through acesso.
  const gravarNoBanco = vi.spyOn(armazem, 'gravar')
  const naSua: Escrita = { op: 'mesclar', caminho: `${FICHAS}/f`, dados: { nome: 'Ana' } }
  await expect(
    acesso.gravar(quem(papel), { id: crypto.randomUUID(), escritas: [naSua], ...cita(caminhos) }),
  ).rejects.toMatchObject({ code: 'invalid-argument' })
  expect(gravarNoBanco).not.toHaveBeenCalled()
})

const POSTO = 'orgs/alfa/postos/p'
/**
 * One letter above the longest indexed value accepted, 400.
 */
const LONGO = 'x'.repeat(401)
const noPosto = (...mudancas: DadosCrus[]) =>
  gravar('RH', ...mudancas.map((dados): Escrita => ({ op: 'atualizar', caminho: POSTO, dados })))
/**
 * Skips the length checks, which lets a test start from a value that is already too long.
 */
const comPosto = (dados: DadosCrus) =>
  armazem.gravar({ id: crypto.randomUUID(), escritas: [{ op: 'gravar', caminho: POSTO, dados }] })

// The last two cases leave a short current value, but the long one would stay in the remembered
// past of clienteId, so it is refused there too.
test.each<[string, string, DadosCrus[]]>([
  ['que outros registros repetem', 'clienteId', [{ clienteId: LONGO }]],
  ['que é uma lista em vez de um id', 'clienteId', [{ clienteId: Array(100).fill('cliente') }]],
  ['de dentro de um mapa', 'lugar.cidade', [{ 'lugar.cidade': LONGO }]],
  ['do mapa que se troca inteiro', 'lugar.cidade', [{ lugar: { cidade: LONGO } }]],
  ['que se junta a uma lista', 'equipe', [{ equipe: { $m: 'unir', v: [LONGO] } }]],
  [
    'que só valeu até ontem',
    'clienteId',
    [
      { clienteId: LONGO, valeDesde: '2026-11-01' },
      { clienteId: 'c3', valeDesde: '2026-12-01' },
    ],
  ],
  [
    'que vale até ao dia em que um colega o mudou',
    'clienteId',
    [{ clienteId: LONGO, valeDesde: '2026-03-01', viu: [{ campo: 'clienteId', valor: 'c1' }] }],
  ],
])('não entra um valor comprido %s', async (_, campo, mudancas) => {
  await comPosto({ clienteId: 'c1', equipe: ['ana'], lugar: { cidade: 'Rio' } })
  await noPosto({ clienteId: 'c2', valeDesde: '2026-06-01' })
  const mensagem = `O campo "${campo}" é comprido demais.`
  await expect(noPosto(...mudancas)).rejects.toMatchObject({
    code: 'invalid-argument',
    message: mensagem,
    details: [{ mensagem }],
  })
})

// Limits apply to what a write brings in. A turno may inherit the long clienteId already stored,
// and joining 'ana' to equipe is accepted beside an old long item.
test('um texto livre, uma lista de milhares, o maior id e o que já era comprido continuam a gravar-se', async () => {
  const turno = (postoId: string) => gravar('RH', { op: 'gravar', caminho: 'orgs/alfa/turnos/t', dados: { postoId } })
  await expect(turno(LONGO)).rejects.toThrow('O campo "postoId"')
  await comPosto({ clienteId: LONGO, equipe: [LONGO] })
  await turno('p')
  await noPosto({ observacoes: LONGO, lugar: { cidade: null, mapa: LONGO }, equipe: { $m: 'unir', v: ['ana'] } })
  await noPosto({ clienteId: 'x'.repeat(400), valeDesde: '2026-12-01' })
  // Equipe is indexed item by item, so 2,000 short names fit, whereas a list placed in clienteId
  // is measured as a whole.
  await noPosto({ equipe: Array.from({ length: 2_000 }, (_, i) => `pessoa-${i}`), clienteId: { $m: 'apagar' } })
})

/**
 * Four letters times 25,000 makes 100,000; the spaces keep it from resembling base64.
 */
const SEM_FIM = 'a b '.repeat(25_000)
const noPapel = (dados: DadosCrus) => gravar('RH', { op: 'mesclar', caminho: 'orgs/alfa/papeis/p', dados })

test.each<[string, DadosCrus]>([
  ['solto', { nota: SEM_FIM }],
  ['dentro de uma lista', { itens: [{ nota: SEM_FIM }] }],
  ['que se junta a uma lista', { itens: { $m: 'unir', v: [SEM_FIM] } }],
  ['com uma imagem no meio', { nota: `<img src="data:image/png;base64,${'A'.repeat(20_000)}">` }],
  ['que se faz passar por imagem', { nota: `data:image/png;base64,${SEM_FIM}` }],
  ['escrito como uma imagem onde se procura', { cpf: 'A'.repeat(100_000) }],
])('um texto sem fim %s é recusado antes de a regra o ler', async (_, dados) => {
  lidoPelaRegra.mockClear()
  // An unbroken run of A's passes the general text check as if it were a file, so cpf is stopped
  // by the stricter limit on indexed fields.
  const mensagem = dados.cpf
    ? 'O campo "cpf" é comprido demais.'
    : 'Um dos textos ficou longo demais: aqui cabem até 20.000 letras. Encurte-o e tente de novo.'
  await expect(noPapel(dados)).rejects.toMatchObject({ code: 'invalid-argument', details: [{ mensagem }] })
  expect(lidoPelaRegra).not.toHaveBeenCalled()
})

// The note sits exactly at the limit of 20,000. The encoded 100,001 bytes take 133,336 letters and
// pass as file content, while html may be long because papeis lists it in longos.
test('uma nota de três páginas, um desenho, um arquivo e um papel inteiro guardam-se', async () => {
  const bytes = Buffer.alloc(100_001, 7).toString('base64')
  const papel = {
    nota: SEM_FIM.slice(0, 20_000),
    assinatura: `data:image/png;base64,${bytes}`,
    video: `data:video/webm;codecs=vp8,opus;base64,${bytes}`,
    arquivo: bytes,
    html: `${SEM_FIM}<img src="data:image/png;base64,${bytes}">`,
  }
  await noPapel(papel)
  const { docs } = await armazem.consultar({ ...consulta, colecao: 'orgs/alfa/papeis' })
  expect(JSON.parse(docs[0]!.texto)).toEqual(papel)
})
