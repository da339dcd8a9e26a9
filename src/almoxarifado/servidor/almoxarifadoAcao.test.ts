/*
 * Exercises the stock actions against one shared test database: documents, reversals,
 * requisitions, counts and the possessions derived from them. The setup signs in as Operacional
 * and seeds people, posts and a second stockroom once. `beforeEach` gives each test a fresh item
 * id, so balances don't mix, but Ana's possessions accumulate and tests look up their own item in
 * them. Code that changes role or permissions puts them back, because later tests rely on it.
 * Possessions are read after the triggers or the rebuilding routine have run.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { outroInstante } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, test } from 'vitest'
import { materialPorDevolver } from '@/cadastro/saida/bensEmPosse'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { instanteDoNegocio } from '../saldos/instante'
import type { PosseGuardada } from '../saldos/posseGuardada'
import { saldoDoItem } from '../saldos/saldo'
import type {
  ContagemDoAlmoxarifado,
  ItemDoAlmoxarifado,
  RequisicaoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { gravarDeTeste as gravar, type PedidoDeTeste as Pedido } from './paraTestes'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`

let quantos = 0
let item = ''
// The id is set before each test, so `item` is still empty while the `test.each` tables are built.
// That limits how those tables can use `linha`, which reads `item` when called.
beforeEach(() => {
  item = `item-${++quantos}`
})

const cadastrar = (campos: Partial<ItemDoAlmoxarifado> = {}, id = item) =>
  banco.gravar(`${RAIZ}/almox_itens/${id}`, { nome: 'Bota', grade: [], ...campos })
const linha = (quantidade: number, mais: object = {}) => ({ itemId: item, tamanho: null, quantidade, ...mais })
const saldo = () => banco.ler<SaldoDoAlmoxarifado>(`${RAIZ}/almox_saldos/${item}`)
const quanto = async (localId?: string) => saldoDoItem(await saldo(), localId).saldo

// Ana's place is found through `l1`: schedule, then post `p1`, then client `c1`. Bia is the
// opposite case, a Freelancer with no schedule.
await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', matricula: '12', empresaId: 'e1' })
await banco.gravar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia', vinculo: 'Freelancer' })
await banco.gravar(`${RAIZ}/clientes/c1`, { nome: 'Sol' })
await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'c1' })
await banco.gravar(`${RAIZ}/escalas/l1`, { funcionarioId: 'ana', postoId: 'p1', status: 'Ativo' })
await banco.gravar(`${RAIZ}/almox_locais/sul`, { nome: 'Base Sul', tipo: 'almoxarifado' })

const ana = { tipo: 'pessoa', funcionarioId: 'ana' } as const
const ASSINATURA = assinaturaDeExemplo('Ana')

// The request carries just Ana's id; her name, registration, post, client and company are filled
// in from the seeds. The stock goes 5 − 2 = 3.
test('a entrega assinada baixa o saldo e guarda os nomes, o CA e o desenho à parte', async () => {
  await cadastrar({
    categoria: 'epi',
    natureza: 'pessoal',
    epi: { ca: '123', caValidade: null, caConsultadoEm: null, vidaUtilDias: 90 },
  })
  await gravar({ tipo: 'entrada', linhas: [linha(5, { custoUnitarioCentavos: 100_00 })] })
  const entrega = await gravar({
    tipo: 'saida',
    destino: ana,
    linhas: [linha(2)],
    assinatura: { dataUrl: ASSINATURA, nome: 'Ana', documento: null },
  })
  expect(entrega).toMatchObject({
    numero: expect.stringMatching(/^MAT-\d{5}$/),
    destino: { nome: 'Ana', matricula: '12', postoNome: 'Portaria', clienteId: 'c1', empresaId: 'e1' },
    assinatura: { nome: 'Ana', doDestinatario: true },
    criadoPor: { nome: 'Marta' },
    linhas: [{ nome: 'Bota', ca: '123', vidaUtilDias: 90, custoMedioCentavos: 100_00 }],
  })
  expect(entrega.quando.slice(0, 10)).toBe(hoje())
  // The image is kept under the document's own id in another collection. Searching the document as
  // text finds a copy however deeply nested.
  expect(JSON.stringify(await banco.ler(`${RAIZ}/almox_documentos/${entrega.id}`))).not.toContain('base64')
  expect(await banco.ler(`${RAIZ}/almox_assinaturas/${entrega.id}`)).toMatchObject({ dataUrl: ASSINATURA })
  expect(await saldo()).toMatchObject({ custoMedioCentavos: 100_00, ultimaSaida: hoje() })
  expect(await quanto()).toBe(3)
})

// Both calls start together, so the key has to hold under concurrency: one document, and a balance
// of −2, not −4. A delivery may thus take the balance below zero.
test('a mesma chave não grava duas vezes, e recusa outro carrinho ou outro preço', async () => {
  await cadastrar()
  const pedido: Pedido = { tipo: 'saida', destino: ana, chaveIdempotencia: `chave-${item}`, linhas: [linha(2)] }
  const [um, outro] = await Promise.all([gravar(pedido), gravar(pedido)])
  expect(outro).toEqual(um)
  expect(await quanto()).toBe(-2)
  // Same key, other contents. Returning the stored document here would hide from the caller that
  // the 3 were not recorded.
  await expect(gravar({ ...pedido, linhas: [linha(3)] })).rejects.toThrow(`O documento ${um.numero} já foi gravado`)

  const comprar = (custoUnitarioCentavos: number) =>
    gravar({ tipo: 'entrada', chaveIdempotencia: `nota-${item}`, linhas: [linha(1, { custoUnitarioCentavos })] })
  await comprar(10_00)
  await expect(comprar(100_00)).rejects.toThrow('já foi gravado')
  // Quem tomasse o id do estorno impediria que alguém estornasse.
  await expect(gravar({ ...pedido, chaveIdempotencia: `estorno_${um.id}` })).rejects.toThrow('fora do formato')
})

test('o documento que esperou pela rede fica no dia da entrega; um relógio errado, não', async () => {
  await cadastrar()
  const ha = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString()
  const em = async (quando: string) =>
    Date.parse((await gravar({ tipo: 'saida', destino: ana, linhas: [linha(1)], quando })).quando)
  const doisDias = ha(2)
  expect(await em(doisDias)).toBe(Date.parse(doisDias))
  // One minute of slack for the call itself. A kept 400-day-old time would exceed it, and an
  // unparseable `quando` gives NaN, which fails the comparison.
  for (const errado of [ha(-1), ha(400), 'ontem']) expect(Date.now() - (await em(errado))).toBeLessThan(60_000)
})

// Central ends at 10 − 4 + 1 = 7: of the three pieces returned, the two marked `danificado` don't
// go back on the shelf.
test('a transferência muda de lugar; só o que volta bom entra no estoque', async () => {
  await cadastrar()
  await gravar({ tipo: 'entrada', linhas: [linha(10)] })
  await gravar({ tipo: 'transferencia', localDestinoId: 'sul', linhas: [linha(4)] })
  await gravar({ tipo: 'devolucao', destino: ana, linhas: [linha(1), linha(2, { estado: 'danificado' })] })
  expect([await quanto('central'), await quanto('sul')]).toEqual([7, 4])
})

// Each row gives a name, the document without its lines, the fields that vary on the line and part
// of the expected message. The body adds the line, since `item` has no value yet when the table is
// built.
test.each<[string, Pedido, object, string]>([
  ['tamanho fora da grade', { tipo: 'entrada' }, { tamanho: '50' }, 'o tamanho 50 não está na grade'],
  ['sem tamanho', { tipo: 'entrada' }, {}, 'escolha o tamanho'],
  ['quantidade zero', { tipo: 'entrada' }, { tamanho: '40', quantidade: 0 }, 'maior que zero'],
  ['sem destino', { tipo: 'saida' }, { tamanho: '40' }, 'para quem vai'],
  ['pessoa apagada', { tipo: 'saida', destino: { ...ana, funcionarioId: 'x' } }, { tamanho: '40' }, 'não está mais'],
  [
    'EPI a quem é diarista',
    { tipo: 'saida', destino: { ...ana, funcionarioId: 'bia' } },
    { tamanho: '40' },
    'ao posto',
  ],
  ['para o mesmo lugar', { tipo: 'transferencia', localDestinoId: 'central' }, { tamanho: '40' }, 'outro almoxarifado'],
  ['ajuste sem direito', { tipo: 'ajuste' }, { tamanho: '40' }, 'Ajustar estoque e lançar perda'],
  [
    'assinatura que não é imagem',
    { tipo: 'saida', destino: ana, assinatura: { dataUrl: 'data:text/html,oi', nome: 'Ana', documento: null } },
    { tamanho: '40' },
    'não é uma imagem',
  ],
])('recusa %s, e nada muda', async (_, documento, campos, frase) => {
  await cadastrar({ natureza: 'pessoal', grade: ['40', '41'] })
  await expect(gravar({ ...documento, linhas: [linha(1, campos)] })).rejects.toThrow(frase)
  // The item is new, so null shows that no balance was written, not even one at zero.
  expect(await saldo()).toBeNull()
})

// Caio is CLT by his record and Freelancer by his schedule. Bia is refused with Freelancer in her
// record, so what counts here is `vinculo`, not the schedule's `tipoJornada`.
test('o empregado que também cobre um posto por diária recebe o uniforme como os colegas', async () => {
  await cadastrar({ natureza: 'pessoal' })
  await banco.gravar(`${RAIZ}/funcionarios/caio`, { nome: 'Caio', vinculo: 'CLT - Prazo Indeterminado' })
  const diaria = { funcionarioId: 'caio', postoId: 'p1', status: 'Ativo', tipoJornada: 'Freelancer' }
  await banco.gravar(`${RAIZ}/escalas/l2`, diaria)
  const caio = { ...ana, funcionarioId: 'caio' }
  expect(await gravar({ tipo: 'saida', destino: caio, linhas: [linha(1)] })).toMatchObject({
    destino: { nome: 'Caio' },
  })
})

test('quem não tem o direito não dá entrada, nem chamando direto', async () => {
  await cadastrar()
  await entrarNoTeste(servidor, 'Colaborador')
  await expect(gravar({ tipo: 'entrada', linhas: [linha(1)] })).rejects.toThrow('Dar entrada de material')
  await entrarNoTeste(servidor, 'Operacional')
})

test('quem só cuida do material não lê as fichas das pessoas, e entrega a elas', async () => {
  await cadastrar()
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Colaborador}`
  await banco.atualizar(perfil, { permissoes: { papeisExtras: ['Suprimentos'] } })
  await entrarNoTeste(servidor, 'Colaborador')
  expect(await gravar({ tipo: 'saida', destino: ana, linhas: [linha(1)] })).toMatchObject({ tipo: 'saida' })
  await banco.atualizar(perfil, { permissoes: {} })
  await entrarNoTeste(servidor, 'Operacional')
})

/**
 * `finally` restores the session even when `fazer` rejects, which several tests expect. It goes
 * back to Operacional and not to the role held before, which matters when calls are nested.
 */
const comoOutro = async <R>(papel: 'Operacional' | 'Admin' | 'RH' | 'Financeiro', fazer: () => Promise<R>) => {
  await entrarNoTeste(servidor, papel)
  return fazer().finally(() => entrarNoTeste(servidor, 'Operacional'))
}

test('o estorno devolve o saldo, o custo e a posse; só uma vez, e não do que já voltou', async () => {
  await cadastrar({ natureza: 'emprestimo' })
  await gravar({ tipo: 'entrada', linhas: [linha(10, { custoUnitarioCentavos: 10_00 })] })
  const cara = await gravar({ tipo: 'entrada', linhas: [linha(10, { custoUnitarioCentavos: 999_00 })] })
  const estornar = (documentoId: string) => chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' })
  expect(await estornar(cara.id)).toMatchObject({ estornaDocumentoId: cara.id, observacao: 'engano' })
  expect(await saldo()).toMatchObject({ custoMedioCentavos: 10_00 })
  await expect(estornar(cara.id)).rejects.toThrow('já foi estornado')

  const entrega = await gravar({ tipo: 'saida', destino: ana, linhas: [linha(2)] })
  const volta = await gravar({ tipo: 'devolucao', destino: ana, linhas: [linha(2)] })
  await expect(estornar(entrega.id)).rejects.toThrow('Estorne antes a devolução')
  await estornar(volta.id)
  // Possessions are updated by triggers, so reading without this wait could show the state from
  // before the reversal.
  await servidor.gatilhos.esperar()
  const posse = () => banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_ana`)
  const deste = async () => (await posse())?.posses.find(({ itemId }) => itemId === item)
  // The item sets no `devolucaoDias`, and the loan still falls due in 7 days.
  expect(await deste()).toMatchObject({ comEle: 2, devolverAte: somarDias(hoje(), 7) })
  await estornar(entrega.id)
  await servidor.gatilhos.esperar()
  expect(await deste()).toBeUndefined()
  expect(await quanto()).toBe(10)
})

test('o que se empresta a um posto fica lá até se devolver: o formulário não diz um dia, e nada atrasa', async () => {
  await cadastrar({ natureza: 'emprestimo', devolucaoDias: 3 })
  const emprestar = async (destino: Pedido['destino'], mais?: object) =>
    (await gravar({ tipo: 'saida', destino, linhas: [linha(1, mais)] })).linhas[0]!.devolverAte
  expect(await emprestar(ana)).toBe(somarDias(hoje(), 3))
  expect(await emprestar({ tipo: 'posto', postoId: 'p1' })).toBeNull()
})

// Both records belong to Ana, whose post is `p1`. With access limited to `outro` the answer is
// `not-found`, which doesn't reveal that they exist; limited to `p1`, the same calls succeed.
test('quem só cuida de um posto não estorna nem cancela o que é de outro, que não vê', async () => {
  await cadastrar()
  const entrega = await gravar({ tipo: 'saida', destino: ana, linhas: [linha(1)] })
  const estornar = () => chamarAlmoxarifado({ acao: 'estornar', documentoId: entrega.id, motivo: 'engano' })
  const pedido = { localId: 'central', motivo: 'uso', precisaEm: null, observacao: null, linhas: [linha(1)] }
  const { id: requisicaoId } = await chamarAlmoxarifado({
    acao: 'requisicaoCriar',
    requisicao: { ...pedido, destino: ana, prioridade: 'normal' },
  })
  const cancelar = () => chamarAlmoxarifado({ acao: 'requisicaoCancelar', requisicaoId, motivo: 'engano' })
  const limitar = (...postosPermitidos: string[]) =>
    banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Operacional}`, { permissoes: { postosPermitidos } })
  await limitar('outro')
  // The codes are collected first, so that access is widened before an assertion can fail. A call
  // that succeeded would put its result in the array and break the comparison.
  const recusados = await Promise.all([estornar, cancelar].map(fazer => fazer().catch(({ code }) => code)))
  await limitar('p1')
  expect(recusados).toEqual(['not-found', 'not-found'])
  expect(await estornar()).toMatchObject({ estornaDocumentoId: entrega.id })
  expect(await cancelar()).toEqual({ estado: 'cancelada' })
  // An empty list doesn't restrict: later tests use other posts with this same user.
  await limitar()
})

test('quem se transfere leva o uniforme para a empresa nova; o comprovante fica com a que o entregou', async () => {
  await cadastrar({ natureza: 'pessoal' })
  const { id } = await gravar({ tipo: 'saida', destino: ana, linhas: [linha(1)] })
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { empresaId: 'e2' })
  await servidor.gatilhos.esperar()
  const deQuem = async (caminho: string) => (await banco.ler<PosseGuardada>(`${RAIZ}/${caminho}`))?.destino
  expect(await deQuem('almox_posses/pessoa_ana')).toMatchObject({ empresaId: 'e2' })
  expect(await deQuem(`almox_documentos/${id}`)).toMatchObject({ empresaId: 'e1' })

  // A de quem se transferiu antes de ela ir com a pessoa.
  await banco.semGatilhos().atualizar(`${RAIZ}/almox_posses/pessoa_ana`, { 'destino.empresaId': 'e1' })
  // The write before this one put the possession back to `e1` without triggers, to imitate stale
  // data. The transfer record and the routine must bring it to `e2`.
  await banco.gravar(`${RAIZ}/esocial_transferencias/t`, { funcionarioId: 'ana' })
  await servidor.rotinas.rodar('possesPorRefazer')
  expect(await deQuem('almox_posses/pessoa_ana')).toMatchObject({ empresaId: 'e2' })
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { empresaId: 'e1' })
})

// Two changes reach the possession: Davi's schedule moves from `p1` to `p2`, then `p2` moves from
// client `c2` to `c1`. The second touches neither Davi nor his schedule, yet must update his
// possession and the post's own. The delivery document stays at `p1`.
test('quem muda de posto leva o uniforme, e o posto que muda de cliente também: cobra-o quem agora cuida deles', async () => {
  await cadastrar({ natureza: 'pessoal' })
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Doca', clienteId: 'c2' })
  await banco.gravar(`${RAIZ}/funcionarios/davi`, { nome: 'Davi' })
  await banco.gravar(`${RAIZ}/escalas/davi`, { funcionarioId: 'davi', postoId: 'p1', status: 'Ativo' })
  const davi = { tipo: 'pessoa', funcionarioId: 'davi' } as const
  const entrega = await gravar({ tipo: 'saida', destino: davi, linhas: [linha(1)] })
  await gravar({ tipo: 'saida', destino: { tipo: 'posto', postoId: 'p2', nome: 'Doca' } as never, linhas: [linha(1)] })
  const deQuem = async (id: string) => {
    await servidor.gatilhos.esperar()
    return (await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/${id}`))?.destino
  }
  await banco.atualizar(`${RAIZ}/escalas/davi`, { postoId: 'p2' })
  expect(await deQuem('pessoa_davi')).toMatchObject({ postoId: 'p2', postoNome: 'Doca', clienteId: 'c2' })
  await banco.atualizar(`${RAIZ}/postos/p2`, { clienteId: 'c1' })
  expect(await deQuem('pessoa_davi')).toMatchObject({ postoId: 'p2', clienteId: 'c1' })
  expect(await deQuem('posto_p2')).toMatchObject({ clienteId: 'c1', clienteNome: 'Sol' })
  expect(entrega.destino).toMatchObject({ postoId: 'p1' })
})

// `bota-certa` is `pessoal` from the start; `bota-trazida` is delivered without a `natureza` and
// corrected later. Both must end with two to return and 2 on the record.
test('o uniforme que se entregou enquanto o cadastro o dizia material de consumo cobra-se, e está na ficha, como o outro', async () => {
  const fardado = { natureza: 'pessoal', categoria: 'epi' } as const
  const comQuemSai = async (id: string) => {
    await servidor.gatilhos.esperar()
    const posse = (await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_${id}`))!
    const naFicha = posse.ficha.map(({ quantidade }) => quantidade)
    return { porDevolver: materialPorDevolver(posse.posses), naFicha }
  }
  await cadastrar(fardado, 'bota-certa')
  await cadastrar({}, 'bota-trazida')
  // One person per item, so that each possession holds a single article and `toEqual` can compare
  // the two results whole.
  for (const itemId of ['bota-certa', 'bota-trazida']) {
    const destino = { tipo: 'pessoa', funcionarioId: `com-${itemId}` } as const
    await banco.gravar(`${RAIZ}/funcionarios/${destino.funcionarioId}`, { nome: 'Caio' })
    await gravar({ tipo: 'saida', destino, linhas: [linha(2, { itemId })] })
  }
  await banco.atualizar(`${RAIZ}/almox_itens/bota-trazida`, fardado)
  const certa = await comQuemSai('com-bota-certa')
  expect(certa).toEqual({ porDevolver: ['Bota (2)'], naFicha: [2] })
  expect(await comQuemSai('com-bota-trazida')).toEqual(certa)

  // A ficha prova o que se entregou, ainda que o item deixe de ser EPI.
  await banco.atualizar(`${RAIZ}/almox_itens/bota-certa`, { natureza: 'consumo', categoria: 'outros' })
  expect(await comQuemSai('com-bota-certa')).toEqual({ porDevolver: [], naFicha: [2] })
})

// The loan is three days old and was due yesterday, hence late. Changing the item to `pessoal`
// must clear the date and the flag on a possession already stored.
test('o que se emprestou e passa a ser da pessoa já não tem dia para voltar, e não se dá por atrasado', async () => {
  await cadastrar({ natureza: 'emprestimo' })
  const prazo = async () => {
    await servidor.gatilhos.esperar()
    const { posses } = (await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_emprestado`))!
    return posses.map(({ devolverAte, atrasado }) => [devolverAte, atrasado])
  }
  await banco.gravar(`${RAIZ}/funcionarios/emprestado`, { nome: 'Davi' })
  const [quando, devolverAte] = [new Date(Date.now() - 3 * 86_400_000).toISOString(), somarDias(hoje(), -1)]
  const destino = { tipo: 'pessoa', funcionarioId: 'emprestado' } as const
  await gravar({ tipo: 'saida', destino, quando, linhas: [linha(1, { devolverAte })] })
  expect(await prazo()).toEqual([[devolverAte, true]])
  await banco.atualizar(`${RAIZ}/almox_itens/${item}`, { natureza: 'pessoal' })
  expect(await prazo()).toEqual([[null, false]])
})

// Eva starts at `p1` 90 days ago, gets the uniform 25 days ago and moves to `p3` 10 days ago; then
// she loses her place, by an inactive schedule or an empty `postoId`. The possession has to stay
// with `p3` and not fall back to `p1`, where it was delivered.
test.each([
  ['ficou sem posto', { status: 'Inativo', alteracaoDaEscala: { encerradaEm: hoje() } }],
  ['foi para a reserva técnica', { postoId: '' }],
])('quem mudou de posto e depois %s: o uniforme ainda se cobra no último em que esteve', async (_, depois) => {
  await cadastrar({ natureza: 'pessoal' })
  await banco.gravar(`${RAIZ}/postos/p3`, { nome: 'Garagem', clienteId: 'c2' })
  const id = `eva-${item}`
  await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: 'Eva' })
  const ha = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString()
  await banco.gravar(`${RAIZ}/escalas/${id}`, { funcionarioId: id, postoId: 'p1', status: 'Ativo', criadoEm: ha(90) })
  const eva = { tipo: 'pessoa', funcionarioId: id } as const
  await gravar({ tipo: 'saida', destino: eva, linhas: [linha(1)], quando: ha(25) })
  await banco.atualizar(`${RAIZ}/escalas/${id}`, { postoId: 'p3', valeDesde: somarDias(hoje(), -10) })
  await banco.atualizar(`${RAIZ}/escalas/${id}`, depois)
  await servidor.gatilhos.esperar()
  expect((await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_${id}`))?.destino).toMatchObject({
    postoId: 'p3',
    clienteId: 'c2',
  })
})

// A second active schedule doesn't move the uniform away from `p1`, where it was given. Once the
// first schedule ends, `p2` is the place left.
test('quem passa a cobrir também outro posto continua a responder pelo uniforme no que lho deu', async () => {
  await cadastrar({ natureza: 'pessoal' })
  await banco.gravar(`${RAIZ}/funcionarios/gil`, { nome: 'Gil' })
  const lotar = (id: string, postoId: string, mais?: object) =>
    banco.gravar(`${RAIZ}/escalas/${id}`, { funcionarioId: 'gil', postoId, status: 'Ativo', ...mais })
  await lotar('gil', 'p1')
  await gravar({ tipo: 'saida', destino: { ...ana, funcionarioId: 'gil' }, linhas: [linha(1)] })
  const onde = async () => {
    await servidor.gatilhos.esperar()
    return (await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_gil`))?.destino
  }
  expect(await onde()).toMatchObject({ postoId: 'p1' })
  await lotar('gil-2', 'p2', { horaEntrada: '08:00', horaSaida: '17:00' })
  expect(await onde()).toMatchObject({ postoId: 'p1' })
  await banco.atualizar(`${RAIZ}/escalas/gil`, { status: 'Inativo' })
  expect(await onde()).toMatchObject({ postoId: 'p2' })
})

// The first return has no delivery to match. Netted against the later one it would leave 1 − 1 =
// 0; as it came earlier, it is set aside and Ana still has 1.
test('a bota de antes do sistema que voltou não esconde a nova, e as posses de antes se refazem', async () => {
  await cadastrar({ natureza: 'pessoal', categoria: 'epi' })
  await gravar({ tipo: 'devolucao', destino: ana, linhas: [linha(1, { estado: 'descarte' })] })
  const nova = await gravar({ tipo: 'saida', destino: ana, linhas: [linha(1)] })
  await servidor.gatilhos.esperar()
  const caminho = `${RAIZ}/almox_posses/pessoa_ana`
  const deste = async () => (await banco.ler<PosseGuardada>(caminho))?.posses.find(({ itemId }) => itemId === item)
  const comUma = { entregue: 1, devolvido: 0, comEle: 1 }
  expect(await deste()).toMatchObject(comUma)

  const { posses } = (await banco.ler<PosseGuardada>(caminho))!
  // Puts the rows in the netted form, with `emOrdem` at null, so that the routine has something to
  // rebuild. The result must match what the triggers gave.
  const deAntes = posses.map(posse => ({ ...posse, devolvido: 1, comEle: 0 }))
  await banco.atualizar(caminho, { posses: deAntes, emOrdem: null })
  await servidor.rotinas.rodar('possesPorRefazer')
  expect(await deste()).toMatchObject(comUma)

  await chamarAlmoxarifado({ acao: 'estornar', documentoId: nova.id, motivo: 'era da Bia' })
  await servidor.gatilhos.esperar()
  expect(await deste()).toMatchObject({ comEle: 0 })
})

// A delivery for `extravio` replaces what was lost: after 1 and then 2, Ana holds 2 and not 3.
// Reversing it takes those 2 away and brings the lost one back, which gives 1.
test('a reposição de um extravio estorna-se, e o que se tinha perdido volta a pedir-se', async () => {
  await cadastrar({ natureza: 'emprestimo' })
  await gravar({ tipo: 'entrada', linhas: [linha(5)] })
  await gravar({ tipo: 'saida', destino: ana, linhas: [linha(1)] })
  const reposicao = await gravar({ tipo: 'saida', destino: ana, motivo: 'extravio', linhas: [linha(2)] })
  const comAna = async () => {
    await servidor.gatilhos.esperar()
    const guardada = await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_ana`)
    return guardada?.posses.find(({ itemId }) => itemId === item)?.comEle
  }
  expect(await comAna()).toBe(2)
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: reposicao.id, motivo: 'apareceu' })
  expect(await comAna()).toBe(1)
})

// Deliveries leave 20 days ago, 9 days ago and today, and are reversed from the newest.
// `ultimaSaida` steps back to the latest one still standing, and disappears with the last.
test('a saída estornada já não é a última: o que está parado na prateleira continua parado', async () => {
  await cadastrar()
  const ha = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString()
  const sair = (quando?: string) =>
    gravar({ tipo: 'saida', destino: ana, linhas: [linha(1)], ...(quando && { quando }) })
  const saidas = [await sair(ha(20)), await sair(ha(9)), await sair()]
  const ultimas = []
  for (const { id: documentoId } of saidas.reverse()) {
    await chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' })
    ultimas.push((await saldo())?.ultimaSaida)
  }
  expect(ultimas).toEqual([somarDias(hoje(), -9), somarDias(hoje(), -20), undefined])
})

test('estornada uma de duas entradas ao mesmo preço, o que fica ainda tem custo', async () => {
  await cadastrar()
  const comprar = () => gravar({ tipo: 'entrada', linhas: [linha(10, { custoUnitarioCentavos: 10_00 })] })
  // Both purchases run, one after the other; the destructuring merely keeps the first.
  const [primeira] = [await comprar(), await comprar()]
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: primeira.id, motivo: 'em dobro' })
  expect(await saldo()).toMatchObject({ custoMedioCentavos: 10_00 })
})

// After 10 at 10.00, 10 at 999.00, 5 without cost and 8 out, the two reversals leave 2 pieces. The
// entry without cost, reversed first, must not break the way back to 10.00.
test('estornada uma entrada sem custo, a última compra ainda se desfaz com o custo de antes dela', async () => {
  await cadastrar()
  await gravar({ tipo: 'entrada', linhas: [linha(10, { custoUnitarioCentavos: 10_00 })] })
  const cara = await gravar({ tipo: 'entrada', linhas: [linha(10, { custoUnitarioCentavos: 999_00 })] })
  const semCusto = await gravar({ tipo: 'entrada', linhas: [linha(5)] })
  await gravar({ tipo: 'saida', destino: ana, linhas: [linha(8)] })
  for (const { id: documentoId } of [semCusto, cara])
    await chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' })
  expect(await saldo()).toMatchObject({ custoMedioCentavos: 10_00 })
})

// The average runs 50.00, then 30.00, then 25.00. With the older mistake reversed first, the later
// reversal can't simply restore the 30.00 from before its purchase, since that still contained the
// first mistake.
test('estornadas duas compras, a mais velha primeiro, o que fica vale o que custou', async () => {
  await cadastrar()
  const comprar = (quantos: number, custoUnitarioCentavos: number) =>
    gravar({ tipo: 'entrada', linhas: [linha(quantos, { custoUnitarioCentavos })] })
  await comprar(10, 50_00)
  const erradas = [await comprar(10, 10_00), await comprar(20, 20_00)]
  for (const { id: documentoId } of erradas)
    await chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'de outra empresa' })
  expect(await saldo()).toMatchObject({ custoMedioCentavos: 50_00 })
})

// The wrong price is mixed in before 50 go out and 10 more are bought. Without it the stock is
// worth 500.00 + 170.00 over 60 pieces, or 11.17 rounded to the cent.
test('o preço errado que só se viu depois de o material sair e de outra compra não fica na média', async () => {
  await cadastrar()
  const comprar = (quantos: number, custoUnitarioCentavos: number) =>
    gravar({ tipo: 'entrada', linhas: [linha(quantos, { custoUnitarioCentavos })] })
  await comprar(100, 10_00)
  const errada = await comprar(10, 999_00)
  await gravar({ tipo: 'saida', destino: ana, linhas: [linha(50)] })
  await comprar(10, 17_00)
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: errada.id, motivo: 'custavam 9,99' })
  // 50 a R$ 10 e 10 a R$ 17.
  expect(await saldo()).toMatchObject({ custoMedioCentavos: 11_17 })
})

// Of the 7 approved, 3 stay reserved after delivering 4, and none after 3 more. Reversing the
// second delivery returns the requisition to `parcial`, with 3 reserved and 13 + 3 = 16 in stock;
// cancelling frees the 3.
test('a requisição reserva o aprovado, duas entregas a encerram e o estorno a reabre', async () => {
  await cadastrar({ nome: 'Colete' })
  await gravar({ tipo: 'entrada', linhas: [linha(20)] })
  const posto = { tipo: 'posto', postoId: 'p1' } as const
  const pedir = (...linhas: ReturnType<typeof linha>[]) =>
    chamarAlmoxarifado({
      acao: 'requisicaoCriar',
      chave: `req-${item}`,
      requisicao: {
        localId: 'central',
        destino: posto,
        motivo: 'uso',
        prioridade: 'normal',
        precisaEm: null,
        observacao: null,
        linhas,
      },
    })
  // Equal requests under one key must give one requisition. Each has two lines for the same item
  // and size, 10 in all, which the approval answers with a single line of 7.
  const [{ id: requisicaoId }, outra] = await Promise.all([pedir(linha(4), linha(6)), pedir(linha(4), linha(6))])
  expect(outra.id).toBe(requisicaoId)
  await expect(pedir(linha(5))).rejects.toThrow('já foi enviada')
  const decidir = () =>
    chamarAlmoxarifado({
      acao: 'requisicaoDecidir',
      requisicaoId,
      decisao: 'aprovar',
      observacao: null,
      aprovadas: [linha(7)],
    })
  const requisicao = () => banco.ler<RequisicaoDoAlmoxarifado>(`${RAIZ}/almox_requisicoes/${requisicaoId}`)
  const reservado = async () => saldoDoItem(await saldo()).reservado
  // Operacional made the request, so the same `decidir` is refused in this session and accepted as
  // RH.
  await expect(decidir()).rejects.toThrow('não aprova o próprio pedido')
  await comoOutro('RH', decidir)
  expect(await reservado()).toBe(7)

  const entregar = (quantidade: number) =>
    gravar({ tipo: 'saida', destino: posto, requisicaoId, linhas: [linha(quantidade)] })
  await entregar(4)
  expect([(await requisicao())?.estado, await reservado()]).toEqual(['parcial', 3])
  await expect(entregar(4)).rejects.toThrow('só espera mais 3')
  const segunda = await entregar(3)
  expect([(await requisicao())?.estado, await reservado(), await quanto()]).toEqual(['atendida', 0, 13])

  await chamarAlmoxarifado({ acao: 'estornar', documentoId: segunda.id, motivo: 'engano' })
  expect([(await requisicao())?.estado, await reservado(), await quanto()]).toEqual(['parcial', 3, 16])
  await chamarAlmoxarifado({ acao: 'requisicaoCancelar', requisicaoId, motivo: 'obra parou' })
  expect([(await requisicao())?.estado, await reservado()]).toEqual(['cancelada', 0])
})

// The number is compared with the stock at the moment of counting: 10 expected, 9 counted, a
// difference of −1. The 2 delivered afterwards stay out of it, so the stock ends at 10 − 2 − 1 =
// 7.
test('a contagem não estranha o que saiu depois do número, e quem contou não a decide', async () => {
  await cadastrar({ nome: 'Rádio' })
  await gravar({ tipo: 'entrada', linhas: [linha(10)] })
  const { id: contagemId } = await chamarAlmoxarifado({
    acao: 'contagemAbrir',
    localId: 'central',
    escopo: 'Rádios',
    itemIds: [item],
  })
  const contagem = () => banco.ler<ContagemDoAlmoxarifado>(`${RAIZ}/almox_contagens/${contagemId}`)
  const contar = (contado: number) =>
    chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId, linhas: [{ itemId: item, tamanho: null, contado }] })
  const concluir = (motivoDaPropriaContagem?: string) =>
    chamarAlmoxarifado({
      acao: 'contagemConcluir',
      contagemId,
      ...(motivoDaPropriaContagem && { motivoDaPropriaContagem }),
    })
  const diferencas = () => chamarAlmoxarifado({ acao: 'contagemDiferencas', contagemId })
  await contar(9)
  // Someone reading the open count must not find the expected quantity in it, or the count would
  // no longer be blind.
  expect(JSON.stringify(await contagem())).not.toContain('esperado')
  // Admin is refused while the count is open and accepted below, once it awaits approval.
  // Operacional, who counted, is refused even then.
  await expect(comoOutro('Admin', diferencas)).rejects.toThrow('Só quem decide')
  await gravar({ tipo: 'saida', destino: ana, linhas: [linha(2)] })
  expect(await concluir()).toMatchObject({ aguardandoAprovacao: true })
  await expect(contar(8)).rejects.toThrow('não recebe mais números')
  await expect(diferencas()).rejects.toThrow('Só quem decide')
  expect(await comoOutro('Admin', diferencas)).toMatchObject({ linhas: [{ esperado: 10, delta: -1 }] })

  const resposta = await comoOutro('Admin', concluir)
  expect(resposta).toMatchObject({ aguardandoAprovacao: false, ajustes: [{}], diferencas: 1 })
  // The expected value is stored once the count is decided, and `porNome` remains the one who
  // counted, not the Admin who concluded.
  expect((await contagem())?.linhas).toMatchObject([{ esperado: 10, contado: 9, delta: -1, porNome: 'Marta' }])
  expect(await quanto()).toBe(7)
})

/**
 * Makes a whole count of one item as Admin and returns the id of the adjustment, or an empty
 * string if none was needed. `antesDeConcluir` runs between the number and the conclusion, still
 * as Admin.
 */
const contarTudo = (contado: number, localId = 'central', antesDeConcluir = async () => {}) =>
  comoOutro('Admin', async () => {
    // The pauses keep earlier documents, the number, the conclusion and later documents at
    // distinct instants. What a count explains depends on which side of it a document falls.
    await outroInstante()
    const escolha = { localId, escopo: 'Botas', itemIds: [item] }
    const { id: contagemId } = await chamarAlmoxarifado({ acao: 'contagemAbrir', ...escolha })
    const linhas = [{ itemId: item, tamanho: null, contado }]
    await chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId, linhas })
    await outroInstante()
    await antesDeConcluir()
    const { ajustes } = await chamarAlmoxarifado({
      acao: 'contagemConcluir',
      contagemId,
      motivoDaPropriaContagem: 'só eu aqui',
    })
    await outroInstante()
    return ajustes[0]?.id ?? ''
  })

// The number is saved with `tamanho: null` and the item then gains sizes. An ordinary entry
// without a size would now be refused, but the count's adjustment has to go through.
test('o item que ganhou tamanhos a meio da contagem não a deixa por concluir', async () => {
  await cadastrar()
  await contarTudo(3, 'central', async () => {
    await banco.atualizar(`${RAIZ}/almox_itens/${item}`, { grade: ['40', '41'] })
  })
  expect(await quanto()).toBe(3)
})

// Size 41 existed when the count opened, so it is accepted after leaving the item's list; a size
// that was never there is refused.
test('o número contado sem sinal entra, ainda que o tamanho tenha saído da grade entretanto', async () => {
  await cadastrar({ grade: ['40', '41'] })
  const { id: contagemId } = await chamarAlmoxarifado({
    acao: 'contagemAbrir',
    localId: 'central',
    escopo: 'Botas',
    itemIds: [item],
  })
  await banco.atualizar(`${RAIZ}/almox_itens/${item}`, { grade: ['40'] })
  await banco.atualizar(`${RAIZ}/almox_contagens/${contagemId}`, { linhas: [] })
  const contar = (tamanho: string) =>
    chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId, linhas: [{ itemId: item, tamanho, contado: 2 }] })
  await expect(contar('que nunca houve')).rejects.toThrow('não tem este tamanho')
  expect(await contar('41')).toEqual({ contadas: 1 })
})

const entrada = (quantidade: number, custo = 10_00): Pedido => ({
  tipo: 'entrada',
  linhas: [linha(quantidade, { custoUnitarioCentavos: custo })],
})
const saida = (quantidade: number): Pedido => ({ tipo: 'saida', destino: ana, linhas: [linha(quantidade)] })

// A function builds the documents inside the test, with its `item`; then come the quantity counted
// and the balance after each reversal. In the first row 8 is counted as 10, so the count adds 2
// and the reversal nothing. In the second 8 is counted as 8, so the reversal returns the 2. In the
// last 6 is counted as 8: the 2 found cover the first reversal, and the second brings 10.
test.each<[string, () => Pedido[], number, number[]]>([
  ['a saída que nunca houve não volta duas vezes', () => [entrada(10), saida(2)], 10, [10]],
  ['a saída em nome errado volta inteira, para se escrever de novo', () => [entrada(10), saida(2)], 8, [10]],
  ['a nota lançada em dobro não tira o que a contagem já tirou', () => [entrada(10), entrada(10, 90_00)], 10, [10]],
  [
    'a compra seguinte não deixa o preço da nota em dobro na média',
    () => [entrada(10), entrada(10, 90_00), entrada(5)],
    15,
    [15],
  ],
  ['de duas saídas, a contagem só explica uma', () => [entrada(10), saida(2), saida(2)], 8, [8, 10]],
])('estornar depois de contar: %s', async (_, documentos, contado, saldos) => {
  await cadastrar()
  const gravados = []
  for (const pedido of documentos()) gravados.push(await gravar(pedido))
  await contarTudo(contado)
  for (const [i, saldoDepois] of saldos.entries()) {
    // The first document is the good entry and stays, hence `i + 1`.
    await chamarAlmoxarifado({ acao: 'estornar', documentoId: gravados[i + 1]!.id, motivo: 'engano' })
    expect(await quanto()).toBe(saldoDepois)
  }
  expect(await saldo()).toMatchObject({ custoMedioCentavos: 10_00 })
})

// The stock goes 10, 20, back to 10 by the count, then 20. With the duplicate reversed, 10 at
// 10.00 and 10 at 20.00 give 15.00; its 90.00 must not weigh.
test('a compra de depois da contagem pesa na média com o que estava na prateleira, e não com a nota em dobro', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const emDobro = await gravar(entrada(10, 90_00))
  await contarTudo(10)
  await gravar(entrada(10, 20_00))
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: emDobro.id, motivo: 'em dobro' })
  expect([await quanto(), (await saldo())?.custoMedioCentavos]).toEqual([20, 15_00])
})

// The count takes 2 off, and the late delivery of 2 explains that same gap. Reversing the delivery
// leaves 10 on the shelf, so the next purchase gives 300 / 20 = 15.00. Reversing the count leaves
// the delivery, so 8 remain and 280 / 18 rounds to 15.56.
test.each<[string, (ajusteId: string, entregaId: string) => string, number]>([
  ['a entrega', (_, entregaId) => entregaId, 15_00],
  // 8 a R$ 10 e 10 a R$ 20.
  ['a contagem', ajusteId => ajusteId, 15_56],
])(
  'a entrega chegou depois de contada, e estorna-se %s: a média pesa o que ficou na prateleira',
  async (_, qual, medio) => {
    await cadastrar()
    await gravar(entrada(10))
    const quando = new Date().toISOString()
    const ajusteId = await contarTudo(8)
    const { id } = await gravar({ ...saida(2), quando })
    const estornar = (documentoId: string) => chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' })
    await comoOutro('Admin', () => estornar(qual(ajusteId, id)))
    await gravar(entrada(10, 20_00))
    expect(await saldo()).toMatchObject({ custoMedioCentavos: medio })
    // Buying one at 999.00 and reversing it has to land on the same average, so that the way back
    // agrees with the way forward.
    await estornar((await gravar(entrada(1, 999_00))).id)
    expect(await saldo()).toMatchObject({ custoMedioCentavos: medio })
  },
)

// The count raises 10 to 20, and the late purchase of 10 explains that surplus. Reversing the
// count removes its 10 but lets the purchase count in full, so the stock stays 20 and the average
// 300 / 20 = 15.00.
test('a compra que chegou depois de contada pesa na média com o que já havia, ainda que a contagem se estorne', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const quando = new Date().toISOString()
  const ajusteId = await contarTudo(20)
  await gravar({ ...entrada(10, 20_00), quando })
  const estornar = (documentoId: string) => chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' })
  await comoOutro('Admin', () => estornar(ajusteId))
  expect([await quanto(), (await saldo())?.custoMedioCentavos]).toEqual([20, 15_00])
  await estornar((await gravar(entrada(1, 999_00))).id)
  expect([await quanto(), (await saldo())?.custoMedioCentavos]).toEqual([20, 15_00])
})

// Central has 6 after the transfer and is counted at 10, so the count already put the 4 back. The
// reversal adds nothing there, yet still takes the 4 out of `sul`, which was not counted.
test('a transferência que não houve se estorna em cada almoxarifado, e o estorno diz o que a contagem já acertou', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const { id: documentoId } = await gravar({ tipo: 'transferencia', localDestinoId: 'sul', linhas: [linha(4)] })
  await contarTudo(10)
  const { observacao } = await chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'não foi' })
  expect(observacao).toMatch(/^não foi — A contagem INV-\d{5} já tinha acertado 4 de Bota\.$/)
  expect([await quanto('central'), await quanto('sul')]).toEqual([10, 0])
})

// The count lowered 10 to 8 before the delivery was known. When that arrives, dated before the
// count, the stock stays at 8.
test('a entrega que chega depois da contagem, e é de antes dela, não se desconta outra vez', async () => {
  await cadastrar()
  await gravar({ tipo: 'entrada', linhas: [linha(10)] })
  const quando = new Date().toISOString()
  await contarTudo(8)
  const entrega = await gravar({ tipo: 'saida', destino: ana, linhas: [linha(2)], quando })
  expect(await quanto()).toBe(8)
  // Em nome errado, volta inteira e escreve-se de novo, como a que não esperou.
  await chamarAlmoxarifado({ acao: 'estornar', documentoId: entrega.id, motivo: 'engano' })
  expect(await quanto()).toBe(10)
  // This `quando` is taken after the count, so the 2 are discounted normally: 10 − 2 = 8.
  await gravar({ tipo: 'saida', destino: ana, linhas: [linha(2)], quando: new Date().toISOString() })
  expect(await quanto()).toBe(8)
})

// The count finds 20 where 10 were known, and the late entry explains the other 10: the quantity
// holds while the average goes from 10.00 to 15.00.
test('a compra que chega depois de contada não soma outra vez, e entra na média pelo que custou', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const quando = new Date().toISOString()
  await contarTudo(20)
  await gravar({ ...entrada(10, 20_00), quando })
  expect([await quanto(), (await saldo())?.custoMedioCentavos]).toEqual([20, 15_00])
})

// The stock is 8 when the number is given. Counted 8, the delivery is reversed and rewritten,
// which returns to 8; counted 10, the reversal alone gives 10. Neither leaves anything to adjust,
// hence the empty id.
test.each([
  ['em nome errado, que se escreve de novo', 8],
  ['que nunca houve', 10],
])('a saída %s, estornada entre o número e a conclusão da contagem', async (_, contado) => {
  await cadastrar()
  await gravar(entrada(10))
  const { id: documentoId } = await gravar(saida(2))
  const ajuste = await contarTudo(contado, 'central', async () => {
    await chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' })
    if (contado === 8) await gravar(saida(2))
  })
  expect([ajuste, await quanto()]).toEqual(['', contado])
})

// The number is 10 against a stock of 8. The reversal then brings 10 and the manual adjustment 9,
// and the conclusion must still end at the 10 counted.
test('o ajuste à mão feito com a contagem aberta cede ao número dela, também com um estorno pelo meio', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const { id: documentoId } = await gravar(saida(2))
  await contarTudo(10, 'central', async () => {
    await chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' })
    await gravar({ tipo: 'ajuste', motivo: 'outro', linhas: [linha(-1)] })
  })
  expect(await quanto()).toBe(10)
})

/**
 * Runs as Admin because some of the documents reversed from here on are adjustments made by a
 * count.
 */
const estornar = (documentoId: string) =>
  comoOutro('Admin', () => chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' }))

// The count already took off the duplicate's 10, so reversing the duplicate changes nothing. From
// then on that reversal accounts for them, and undoing the adjustment must not give them back, or
// the stock would be 20.
test('estornado o ajuste de uma contagem, fica o que outro estorno já tinha deixado por conta dela', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const emDobro = await gravar(entrada(10))
  const ajuste = await contarTudo(10)
  await estornar(emDobro.id)
  expect((await estornar(ajuste)).observacao).toBe('engano — Outros documentos já explicavam 10 de Bota.')
  expect(await quanto()).toBe(10)
})

// The stock is 10 + 2 − 3 = 9 and the count finds 10. The late delivery of 2 widens the gap to 3,
// exactly the delivery that never happened. So reversing the entry takes its full 2, giving 8, and
// reversing the 3 adds nothing.
test('o que a contagem acertou por uma saída que chegou depois dela não se atribui a outro documento', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const comOutroPreco = await gravar(entrada(2))
  const naoHouve = await gravar(saida(3))
  const quando = new Date().toISOString()
  await contarTudo(10)
  await gravar({ ...saida(2), quando })
  await estornar(comOutroPreco.id)
  expect(await quanto()).toBe(8)
  await estornar(naoHouve.id)
  expect(await quanto()).toBe(8)
})

// With the late delivery known, 10 + 3 − 3 is exactly the 10 counted. Until it arrives, the
// count's −3 seems to belong to the entry reversed in between, and that provisional link has to
// give way.
test('o que se estornou e escreveu de novo, entre a contagem e uma saída que chegou depois, não muda o saldo', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const comOutroPreco = await gravar(entrada(3))
  const quando = new Date().toISOString()
  await contarTudo(10)
  await estornar(comOutroPreco.id)
  await gravar(entrada(3))
  await gravar({ ...saida(3), quando })
  expect(await quanto()).toBe(10)
})

// The first count takes off 3 for the false entry, the second adds 2 for the false delivery. Each
// reversal has to be matched with the count that already corrected it.
test('uma entrada e uma saída que nunca houve, cada uma vista por uma contagem, estornam-se sem mudar o saldo', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const entrou = await gravar(entrada(3))
  await contarTudo(10)
  const saiu = await gravar(saida(2))
  await contarTudo(10)
  await estornar(entrou.id)
  await estornar(saiu.id)
  expect(await quanto()).toBe(10)
})

// Counted at 7, the stock lost 3, of which the late delivery explains 2. Without the adjustment
// that delivery counts in full: 10 − 2 = 8. The next late one gives 7, and reversing the first
// returns its 2, giving 9.
test('a saída que chega tarde conta inteira quando o ajuste da contagem se estorna, antes ou depois dela', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const quando = new Date().toISOString()
  const ajuste = await contarTudo(7)
  const tardia = await gravar({ ...saida(2), quando })
  await estornar(ajuste)
  expect(await quanto()).toBe(8)
  await gravar({ ...saida(1), quando })
  expect(await quanto()).toBe(7)
  await estornar(tardia.id)
  expect(await quanto()).toBe(9)
})

// The outer count saves 10, then the inner one saves 8 and concludes. The outer concludes last,
// but its number is the older one, so 8 stands.
test('de duas contagens da mesma prateleira vale a que a viu por último, seja qual for a que se conclui depois', async () => {
  await cadastrar()
  await gravar(entrada(10))
  await contarTudo(10, 'central', async () => {
    // Sumiram dois, e outra contagem deu por isso.
    await contarTudo(8)
    // The inner `contarTudo` left the session as Operacional, and the outer one still has to
    // conclude as Admin.
    await entrarNoTeste(servidor, 'Admin')
  })
  expect(await quanto()).toBe(8)
})

// `haMs` says how long ago the number was taken. The 10 is half an hour older than the stored 8,
// so it is ignored although it arrives later.
test('o número que esperou pelo sinal não desfaz o que a mesma pessoa contou depois noutro aparelho', async () => {
  await cadastrar()
  const { id: contagemId } = await chamarAlmoxarifado({
    acao: 'contagemAbrir',
    localId: 'central',
    escopo: 'Botas',
    itemIds: [item],
  })
  const caminho = `${RAIZ}/almox_contagens/${contagemId}`
  // The count's start is moved back an hour, so that a number from half an hour ago still falls
  // inside it.
  await banco.atualizar(caminho, { quando: instanteDoNegocio(Date.now() - 3_600_000) })
  const contar = async (contado: number, haMs: number) => {
    const linhas = [{ itemId: item, tamanho: null, contado, haMs }]
    await chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId, linhas })
    return (await banco.ler<ContagemDoAlmoxarifado>(caminho))!.linhas[0]!.contado
  }
  expect(await contar(8, 0)).toBe(8)
  expect(await contar(10, 1_800_000)).toBe(8)
  // A correção, logo a seguir, entra ainda que pareça de um instante antes.
  expect(await contar(7, 1_000)).toBe(7)
})

// The refused conclusion leaves the count open, so the second attempt, with a reason, works on the
// same id.
test('o Administrador que contou diz por que conclui a própria contagem', async () => {
  await cadastrar()
  await comoOutro('Admin', async () => {
    const escolha = { localId: 'sul', escopo: 'Botas', itemIds: [item] }
    const { id: contagemId } = await chamarAlmoxarifado({ acao: 'contagemAbrir', ...escolha })
    const linhas = [{ itemId: item, tamanho: null, contado: 3 }]
    await chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId, linhas })
    await expect(chamarAlmoxarifado({ acao: 'contagemConcluir', contagemId })).rejects.toThrow('Diga por que')
    await chamarAlmoxarifado({ acao: 'contagemConcluir', contagemId, motivoDaPropriaContagem: 'só eu na base' })
  })
  expect(await quanto('sul')).toBe(3)
})

// Two migrations start together and their results are added up, because either may do the work:
// two items and one document between them. A third call finds nothing left.
test('o estoque antigo vem uma vez só, com o saldo de hoje', async () => {
  await banco.gravar(`${RAIZ}/estoque/a`, { nome: 'Balde', quantidade: 4, status: 'Ativo' })
  await banco.gravar(`${RAIZ}/estoque/b`, { nome: 'Rodo', quantidade: -2, status: 'Ativo' })
  await banco.gravar(`${RAIZ}/estoque/c`, { nome: 'Pá', quantidade: 9, status: 'Inativo' })
  const migrar = () => chamarAlmoxarifado({ acao: 'migrarEstoqueAntigo' })
  const [um, outro] = await Promise.all([migrar(), migrar()])
  expect([um.itens + outro.itens, um.documentos.length + outro.documentos.length]).toEqual([2, 1])
  expect(await migrar()).toEqual({ itens: 0, documentos: [], naoTrazidos: [] })
  expect(saldoDoItem(await banco.ler<SaldoDoAlmoxarifado>(`${RAIZ}/almox_saldos/legado_a`)).saldo).toBe(4)
})

/**
 * Reverses as Admin, then writes the right document as Operacional. The tests below turn on
 * whether the second stands in for the first or is something new.
 */
const escreverDeNovo = async (documentoId: string, certo: Pedido) => {
  await estornar(documentoId)
  return gravar(certo)
}

// Columns: name, quantity counted, wrong document, right one, final stock. In the first row 6 is
// counted as 8; with 1 delivered it should be 9, so 1 is missing and 8 stands. In the third 8 is
// counted as 10, so the delivery hadn't happened; the one written today is new and gives 8.
test.each<[string, number, Pedido, Pedido, number]>([
  ['saíram 1 e não 4, e sumira 1', 8, saida(4), saida(1), 8],
  ['entraram 2 e não 5, e sumira 1', 11, entrada(5), entrada(2), 11],
  ['nunca se tinha entregado, e hoje entregou-se', 10, saida(2), saida(2), 8],
  ['nunca se tinha entregado, e hoje entregou-se mais', 10, saida(2), saida(3), 7],
  ['a nota em dobro, e hoje a compra seguinte', 10, entrada(10), entrada(5), 15],
])('o que se estorna e escreve de novo depois de contado: %s', async (_, contado, errado, certo, fica) => {
  await cadastrar()
  await gravar(entrada(10))
  // The rows call `saida` and `entrada` while the table is built, when `item` is still empty, so
  // the item is filled in here.
  const comItem = (pedido: Pedido) => ({ ...pedido, linhas: pedido.linhas!.map(uma => ({ ...uma, itemId: item })) })
  const { id } = await gravar(comItem(errado))
  await contarTudo(contado)
  const certa = await escreverDeNovo(id, comItem(certo))
  expect(await quanto()).toBe(fica)
  // Rewriting with the same contents must change nothing, so the link to the count has to survive
  // a chain of corrections.
  await escreverDeNovo(certa.id, comItem(certo))
  expect(await quanto()).toBe(fica)
})

// The delivery is rewritten after the purchase at 20.00. At its first place in time it leaves 2 at
// 10.00, and 220 / 12 is 18.33; placed after the purchase, all 20 would mix first and give 15.00.
test('a saída que se escreveu de novo depois de outra compra pesa na média desde o dia em que foi', async () => {
  await cadastrar()
  await gravar(entrada(10))
  const { id } = await gravar(saida(9))
  await gravar(entrada(10, 20_00))
  await escreverDeNovo((await escreverDeNovo(id, saida(7))).id, saida(8))
  await estornar((await gravar(entrada(1, 999_00))).id)
  // 2 a R$ 10 e 10 a R$ 20.
  expect([await quanto(), (await saldo())?.custoMedioCentavos]).toEqual([12, 18_33])
})

// The new entry has another `notaFiscal`, so it is a new purchase and not the duplicate rewritten.
// It joins the 1 left at 10.00: 190 / 10 = 19.00. In the duplicate's place it would weigh before
// the delivery and give 280 / 19, or 14.74.
test('a nota seguinte do fornecedor, a seguir ao estorno de uma em dobro, pesa na média desde o dia dela', async () => {
  await cadastrar()
  const nota = (notaFiscal: string, quantidade: number, custo?: number): Pedido => ({
    ...entrada(quantidade, custo),
    fornecedorId: 'f1',
    notaFiscal,
  })
  await gravar(nota('1', 10))
  const emDobro = await gravar(nota('1', 10))
  await gravar(saida(9))
  await escreverDeNovo(emDobro.id, nota('2', 9, 20_00))
  await estornar((await gravar(entrada(1, 999_00))).id)
  // 1 a R$ 10 e 9 a R$ 20.
  expect([await quanto(), (await saldo())?.custoMedioCentavos]).toEqual([10, 19_00])
})

// Two delivered five days ago are corrected to one today, which then goes to disposal. Here the
// return follows a delivery it can be matched with, so 1 − 1 leaves none and the record gets the
// date.
test('a bota velha que vai para descarte já não está com a pessoa, ainda que hoje se tenha escrito de novo a entrega', async () => {
  await cadastrar({ natureza: 'pessoal', categoria: 'epi' })
  const { id } = await gravar({ ...saida(2), quando: new Date(Date.now() - 5 * 86_400_000).toISOString() })
  await escreverDeNovo(id, saida(1))
  await gravar({ tipo: 'devolucao', destino: ana, linhas: [linha(1, { estado: 'descarte' })] })
  await servidor.gatilhos.esperar()
  const { posses, ficha } = (await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_ana`))!
  expect(posses.find(({ itemId }) => itemId === item)).toMatchObject({ devolvido: 1, comEle: 0 })
  expect(ficha.find(({ itemId }) => itemId === item)).toMatchObject({ devolvidoEm: hoje() })
})

// `quando` falls between the delivery and its rewriting. Judged by the time of rewriting, the
// return would precede the delivery and be set aside; it must count against the rewritten one,
// which keeps the first one's place.
test('o que voltou sem sinal, e chega depois de a entrega se escrever de novo, já não está com a pessoa', async () => {
  await cadastrar({ natureza: 'emprestimo' })
  await gravar(entrada(10))
  const { id } = await gravar(saida(4))
  const quando = new Date().toISOString()
  await escreverDeNovo(id, saida(1))
  await gravar({ tipo: 'devolucao', destino: ana, linhas: [linha(1)], quando })
  await servidor.gatilhos.esperar()
  const { posses } = (await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_ana`))!
  expect(posses.find(({ itemId }) => itemId === item)).toMatchObject({ entregue: 1, devolvido: 1, comEle: 0 })
})
