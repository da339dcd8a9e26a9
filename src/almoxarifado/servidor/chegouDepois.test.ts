/*
 * Runs the store's server actions against a test database to pin down what happens when a delivery
 * carries a past `quando`, and what happens when a reversed delivery is written again. A delivery
 * without `quando` is judged by the present; one with it can enter with notes in `paraConferir`
 * where the other is refused. Reversing and re-entering then links the documents through `refaz`.
 * The tests share one server, one `item` variable and the same posts and person, so the setup
 * renews the item id and rewrites those records, while schedules and profile permissions are put
 * back by the tests that change them.
 */
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { SEMPRE } from '@nuvem/comum/anteriores'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { assinaturaDeExemplo } from '@/data/demonstracao/foto'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { historicoDosMateriais, idDoMaterial, materiaisDaPessoa } from '@/portal/materiais/materiaisDaPessoa'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { linhasDoRelatorio } from '../dados/linhasDoRelatorio'
import { fichasDeEpiPorPessoa, posseComPostos } from '../dados/quemTemOQue'
import { aAcompanhar, pessoasDoEpi } from '../epi/pessoasDoEpi'
import { recorteInicial } from '../relatorios/catalogo'
import { naRua } from '../relatorios/construtores/naRua'
import type { DadosDosRelatorios } from '../relatorios/modelo'
import { chegaramDepois } from '../relatorios/painel/contasDoPainel'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { fichaDeEpi } from '../saldos/fichaDeEpi'
import type { PosseGuardada } from '../saldos/posseGuardada'
import { saldoDoItem } from '../saldos/saldo'
import type {
  DestinoDoAlmoxarifado,
  DocumentoDoAlmoxarifado,
  ItemDoAlmoxarifado,
  RequisicaoDoAlmoxarifado,
  SaldoDoAlmoxarifado,
} from '../tiposDoMaterial'
import { gravarDeTeste as gravar, type PedidoDeTeste } from './paraTestes'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
const ASSINATURA = { dataUrl: assinaturaDeExemplo('Ana'), nome: 'Ana', documento: null }
const POSTO = { tipo: 'posto', postoId: 'p1', nome: 'Portaria' } as const
const ANA = { tipo: 'pessoa', funcionarioId: 'ana' } as const
const SEM_LOTACAO = { matricula: null, cargo: null, empresaId: null, postoId: null, postoNome: null, clienteNome: null }

/**
 * Fractions are allowed: `ha(0.1)` is 2 h 24 min ago. `ha(0)` is the present moment, but passing
 * it as `quando` still sends the delivery down the path of one recorded without signal.
 */
const ha = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString()
let quantos = 0
let item = ''
/**
 * Reads `item` when called, so it belongs inside a test, after the setup has chosen the id.
 * Whatever comes in `mais` wins over the defaults.
 */
const linha = (quantidade: number, mais: object = {}) => ({ itemId: item, tamanho: null, quantidade, ...mais })
/**
 * `mais` is spread after `linhas`, so a test can replace the single default line with several; the
 * quantity passed is then ignored.
 */
const saida = (destino: DestinoDoAlmoxarifado, quantidade: number, mais: Partial<PedidoDeTeste> = {}) =>
  gravar({ tipo: 'saida', destino, linhas: [linha(quantidade)], ...mais })
const saldo = async () => saldoDoItem(await banco.ler<SaldoDoAlmoxarifado>(`${RAIZ}/almox_saldos/${item}`))
const lerDocumento = (id: string) => banco.ler<DocumentoDoAlmoxarifado>(`${RAIZ}/almox_documentos/${id}`)
const cadastrar = (campos: Partial<ItemDoAlmoxarifado> = {}) =>
  banco.gravar(`${RAIZ}/almox_itens/${item}`, { nome: 'Colete', grade: [], ...campos })

beforeEach(async () => {
  // A new id gives the test its own balance, movements and reversed deliveries, which matters
  // because the server looks for an earlier reversed delivery to link to. Documents kept per post
  // or person still gather items from several tests, so readers of those must filter by `item`.
  item = `item-${++quantos}`
  await banco.gravar(`${RAIZ}/clientes/a`, { nome: 'Banco A' })
  await banco.gravar(`${RAIZ}/clientes/b`, { nome: 'Banco B' })
  // One test below deletes this post and also Ana's record; writing them again here lets the tests
  // that follow start with both.
  await banco.gravar(`${RAIZ}/postos/p1`, { nome: 'Portaria', clienteId: 'a' })
  await banco.gravar(`${RAIZ}/postos/p2`, { nome: 'Doca', clienteId: 'b' })
  await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana', vinculo: '' })
})
// Tests may end under another role: the stock count stays as Admin, and a decision that throws
// inside `requisicaoAprovada` skips its return to Operacional.
afterEach(() => entrarNoTeste(servidor, 'Operacional'))

/**
 * Creates the request, approves it under another role and comes back, so the deliveries that
 * follow are made as Operacional. Approval reserves the quantity: an approved request for 10 shows
 * `reservado` 10 until deliveries or a cancellation lower it.
 */
async function requisicaoAprovada(quantidade: number, destino: DestinoDoAlmoxarifado = POSTO) {
  const { id: requisicaoId } = await chamarAlmoxarifado({
    acao: 'requisicaoCriar',
    requisicao: {
      localId: 'central',
      destino,
      motivo: 'uso',
      prioridade: 'normal',
      precisaEm: null,
      observacao: null,
      linhas: [linha(quantidade)],
    },
  })
  await entrarNoTeste(servidor, 'RH')
  await chamarAlmoxarifado({ acao: 'requisicaoDecidir', requisicaoId, decisao: 'aprovar', observacao: null })
  await entrarNoTeste(servidor, 'Operacional')
  return {
    requisicaoId,
    // A function and not a value, because deliveries and reversals change the stored request and
    // the tests must read it again after each step.
    requisicao: async () => (await banco.ler<RequisicaoDoAlmoxarifado>(`${RAIZ}/almox_requisicoes/${requisicaoId}`))!,
  }
}
const estornar = (documentoId: string) => chamarAlmoxarifado({ acao: 'estornar', documentoId, motivo: 'engano' })

test('a entrega assinada sem sinal entra, e a requisição que o balcão já atendeu só leva o que esperava', async () => {
  await cadastrar()
  await gravar({ tipo: 'entrada', linhas: [linha(20)] })
  const { requisicaoId, requisicao } = await requisicaoAprovada(10)
  const quando = ha(0.1)
  await saida(POSTO, 6, { requisicaoId })
  // Both sends carry the same `chaveIdempotencia`, as when a phone repeats a request whose answer
  // it did not get. They run at once and must yield one document; counted twice, the stock would
  // end at 2 and not 8.
  const pedido = { requisicaoId, quando, assinatura: ASSINATURA, chaveIdempotencia: `tel-${item}` }
  const [doTelefone, outraVez] = await Promise.all([saida(POSTO, 6, pedido), saida(POSTO, 6, pedido)])
  expect(outraVez.numero).toBe(doTelefone.numero)

  // 20 came in, 6 left at the counter and 6 by phone, leaving 8. The request was waiting for only
  // 4 of the phone's 6, so it closes at 10 and the other 2 leave the stock without counting for
  // it.
  expect([(await saldo()).saldo, (await requisicao()).estado]).toEqual([8, 'atendida'])
  expect(await banco.ler(`${RAIZ}/almox_assinaturas/${doTelefone.id}`)).toMatchObject({ dataUrl: ASSINATURA.dataUrl })
  const { numero } = await requisicao()
  const noPainel = chegaramDepois([(await lerDocumento(doTelefone.id))!], hoje())
  expect(noPainel).toMatchObject([{ paraConferir: [`A requisição ${numero} só esperava mais 4.`] }])

  // Outro telefone, quando ela já não espera nada.
  const terceira = await saida(POSTO, 2, { requisicaoId, quando })
  expect(terceira.paraConferir).toEqual([`A requisição ${numero} já não esperava entrega.`])
  await estornar(terceira.id)
  // The third delivery took nothing from the request, so reversing it returns 2 to the stock but
  // must neither reopen the request nor reserve anything.
  expect([(await saldo()).reservado, (await requisicao()).estado]).toEqual([0, 'atendida'])
  const estorno = await estornar(doTelefone.id)
  // Reversing the phone's delivery brings the stock from 8 to 14, yet only the 4 units that had
  // counted for the request are reserved again, which leaves 10 available. The 6 from the counter
  // still stand, hence `parcial`.
  expect([await saldo(), (await requisicao()).estado]).toEqual([{ saldo: 14, reservado: 4, disponivel: 10 }, 'parcial'])
  expect(estorno.paraConferir).toBeUndefined()
  expect(chegaramDepois([(await lerDocumento(doTelefone.id))!], hoje())).toEqual([])
})

test('estornada a entrega repetida do balcão, a do telefone conta, e a requisição só espera o resto', async () => {
  await cadastrar()
  const { requisicaoId, requisicao } = await requisicaoAprovada(10)
  const doBalcao = await saida(POSTO, 10, { requisicaoId })
  const doTelefone = await saida(POSTO, 6, { requisicaoId, quando: ha(0.1) })
  await estornar(doBalcao.id)
  // There was no stock entry, so the balance is simply minus what stands delivered: -16 after
  // both, -6 once the counter's 10 are reversed. The phone's 6 found nothing to fulfil when they
  // arrived; with the 10 gone they now count, and 4 stay reserved.
  expect([await saldo(), await requisicao()]).toMatchObject([
    { saldo: -6, reservado: 4 },
    { estado: 'parcial', linhas: [{ atendida: 6 }], documentoIds: [doTelefone.id] },
  ])
  await estornar(doTelefone.id)
  expect([await saldo(), await requisicao()]).toMatchObject([{ saldo: 0, reservado: 10 }, { estado: 'aprovada' }])

  // Both lines are of the same item and share what the request awaits: the first uses up the 10
  // and the 2 of the second are left over, so there is one note and not two.
  const aMais = await saida(POSTO, 0, { requisicaoId, quando: ha(0.1), linhas: [linha(10), linha(2)] })
  const { numero } = await requisicao()
  expect(aMais.paraConferir).toEqual([`Colete: a requisição ${numero} já não esperava entrega.`])
})

// The correction must find its request by the `requisicaoId`, or without it through the reversed
// delivery, whether it is sent as a present delivery or with a `quando` of now.
test.each([
  ['pela requisição', (requisicaoId: string) => ({ requisicaoId })],
  ['ao balcão', () => ({})],
  ['ao balcão, e o sinal falhou', () => ({ quando: ha(0) })],
])('a entrega de uma requisição, estornada e corrigida %s, continua a atendê-la', async (_, como) => {
  await cadastrar()
  const { requisicaoId, requisicao } = await requisicaoAprovada(10)
  const errada = await saida(POSTO, 10, { requisicaoId })
  await estornar(errada.id)
  const aindaErrada = await saida(POSTO, 8, como(requisicaoId))
  await estornar(aindaErrada.id)
  const certa = await saida(POSTO, 7, como(requisicaoId))
  // With two corrections in a row, `documentoId` points to the latest reversed delivery while
  // `quando` still comes from the first one. The original time therefore survives any number of
  // corrections.
  expect(certa.refaz).toEqual({ documentoId: aindaErrada.id, quando: errada.quando })
  const comoFica = async () => [await saldo(), await requisicao()]
  expect(await comoFica()).toMatchObject([
    { saldo: -7, reservado: 3 },
    { estado: 'parcial', linhas: [{ atendida: 7 }], documentoIds: [certa.id] },
  ])
  expect(certa.paraConferir).toBeUndefined()
  await estornar(certa.id)
  expect(await comoFica()).toMatchObject([
    { saldo: 0, reservado: 10 },
    { estado: 'aprovada', linhas: [{ atendida: 0 }] },
  ])
})

test('a entrega que a contagem mostrou nunca ter havido, feita por fim ao balcão, atende a requisição', async () => {
  await cadastrar()
  await gravar({ tipo: 'entrada', linhas: [linha(20)] })
  const { requisicaoId, requisicao } = await requisicaoAprovada(10)
  const naoHouve = await saida(POSTO, 10, { requisicaoId })
  const escolha = { localId: 'central', escopo: 'Coletes', itemIds: [item] }
  await entrarNoTeste(servidor, 'Admin')
  const { id: contagemId } = await chamarAlmoxarifado({ acao: 'contagemAbrir', ...escolha })
  const contadas = [{ itemId: item, tamanho: null, contado: 20 }]
  await chamarAlmoxarifado({ acao: 'contagemSalvar', contagemId, linhas: contadas })
  // The same session opened, filled in and is concluding the count, so it supplies a reason for
  // concluding its own.
  await chamarAlmoxarifado({ acao: 'contagemConcluir', contagemId, motivoDaPropriaContagem: 'só eu aqui' })
  await estornar(naoHouve.id)
  // The count found all 20 units, so the reversed delivery did not take place and the new one must
  // not inherit its time. The request is still fulfilled, though no `requisicaoId` is sent. The
  // final balance of 10 shows that the 10 units were restored once between the count and the
  // reversal, and not twice.
  expect((await saida(POSTO, 10)).refaz).toBeUndefined()
  expect([await saldo(), (await requisicao()).estado]).toMatchObject([{ saldo: 10, reservado: 0 }, 'atendida'])
})

test('a entrega de outra requisição não é a que se estornou, que continua por escrever', async () => {
  await cadastrar()
  const [uma, outra] = [await requisicaoAprovada(5), await requisicaoAprovada(3)]
  const errada = await saida(POSTO, 5, { requisicaoId: uma.requisicaoId })
  await estornar(errada.id)
  // A delivery that names another request must not consume the pending correction. The next one,
  // for 5 and with no request named, still finds `errada`.
  expect((await saida(POSTO, 3, { requisicaoId: outra.requisicaoId })).refaz).toBeUndefined()
  expect((await saida(POSTO, 5)).refaz?.documentoId).toBe(errada.id)
  expect([(await uma.requisicao()).estado, (await outra.requisicao()).estado]).toEqual(['atendida', 'atendida'])
})

test('com sinal, nada muda: a requisição cancelada recusa', async () => {
  await cadastrar()
  const { requisicaoId } = await requisicaoAprovada(3)
  await chamarAlmoxarifado({ acao: 'requisicaoCancelar', requisicaoId, motivo: 'obra parou' })
  await expect(saida(POSTO, 3, { requisicaoId })).rejects.toThrow('não espera entrega')
  // The same delivery enters when it carries a past time, because the goods have already left; it
  // only gets a note, and the cancelled request reserves nothing. A past time does not excuse a
  // destination other than the request's, which the last check still refuses.
  const tardia = await saida(POSTO, 3, { requisicaoId, quando: ha(1) })
  expect(tardia.paraConferir).toEqual([expect.stringContaining('já não esperava entrega.')])
  expect((await saldo()).reservado).toBe(0)
  await expect(saida(ANA, 1, { requisicaoId, quando: ha(1) })).rejects.toThrow('de outro destino')
})

test('a requisição de quem saiu não se aprova nem se entrega; o que já se tinha entregado entra', async () => {
  await cadastrar()
  const { requisicaoId } = await requisicaoAprovada(3, ANA)
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { status: 'Desligado', desligamentoEm: somarDias(hoje(), -1) })
  const JA_SAIU = 'Esta pessoa já saiu da empresa.'
  await expect(saida(ANA, 1, { requisicaoId })).rejects.toThrow(JA_SAIU)
  // The text that refuses a delivery made now becomes a note on one dated two days ago, before Ana
  // left yesterday.
  expect(await saida(ANA, 1, { requisicaoId, quando: ha(2) })).toMatchObject({ paraConferir: [JA_SAIU] })
  await expect(requisicaoAprovada(3, ANA)).rejects.toThrow(JA_SAIU)
})

test('o que se apagou, juntou ou mudou no cadastro desde a entrega não a recusa', async () => {
  await cadastrar({ natureza: 'pessoal', grade: ['M', 'GG'] })
  await gravar({ tipo: 'entrada', linhas: [linha(9, { tamanho: 'M' })] })
  const entregar = (destino: DestinoDoAlmoxarifado, tamanho = 'M') =>
    gravar({
      tipo: 'saida',
      destino,
      linhas: [linha(1, { tamanho })],
      quando: ha(1),
      assinatura: ASSINATURA,
    })
  await banco.atualizar(`${RAIZ}/almox_itens/${item}`, { grade: ['M'] })
  // A past time excuses only what was once true. GG was in the grade and was removed, so further
  // down it enters with a note; a size that never existed is refused.
  await expect(entregar(ANA, 'que nunca houve')).rejects.toThrow('não está na grade')
  await banco.apagar(`${RAIZ}/postos/p1`)
  expect(await entregar(POSTO)).toMatchObject({
    destino: { tipo: 'posto', postoId: 'p1', nome: 'Portaria' },
    paraConferir: ['Este posto foi apagado.'],
  })
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { vinculo: 'Freelancer' })
  expect(await entregar(ANA, 'GG')).toMatchObject({
    paraConferir: [
      'Ana trabalha por diária: uniforme e EPI em nome dela criam prova de vínculo.',
      'Colete: o tamanho GG já não está na grade do item.',
    ],
  })
  // `juntouFichas` lists the ids absorbed by this record, and that is how a delivery still
  // addressed to `ana` ends up with `ana-lima`.
  await banco.gravar(`${RAIZ}/funcionarios/ana-lima`, { nome: 'Ana Lima', juntouFichas: ['ana'] })
  await banco.apagar(`${RAIZ}/funcionarios/ana`)
  expect(await entregar(ANA)).toMatchObject({ destino: { funcionarioId: 'ana-lima', nome: 'Ana Lima' } })

  await banco.apagar(`${RAIZ}/funcionarios/ana-lima`)
  const esquecida = await entregar(ANA)
  // With no record left to lead to, the delivery still leaves the stock, but under a sector with a
  // generic name. Neither her name nor the signature sent with it may be stored. The word
  // boundaries in the pattern keep it from matching longer words that contain those letters.
  expect(esquecida.destino).toEqual({ tipo: 'setor', nome: 'Pessoa apagada' })
  expect(JSON.stringify(await lerDocumento(esquecida.id))).not.toMatch(/\bAna\b/)
  expect(await banco.ler(`${RAIZ}/almox_assinaturas/${esquecida.id}`)).toBeNull()
})

test('a hora de antes não abre o que o acesso não alcança', async () => {
  await cadastrar()
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Operacional}`
  await banco.atualizar(perfil, { permissoes: { postosPermitidos: ['p1', 'apagado'], empresasPermitidas: ['e1'] } })
  await entrarNoTeste(servidor, 'Operacional')
  const entregar = (destino: DestinoDoAlmoxarifado) => saida(destino, 1, { quando: ha(1) })
  const aoPosto = (postoId: string) => entregar({ tipo: 'posto', postoId, nome: 'Guarita' })
  const NEGADO = { code: expect.stringContaining('permission-denied') }
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { empresaId: 'e2' })
  // Three refusals: a post that exists outside the permitted list, a post that does not exist and
  // is not on the list either, and a person whose company is `e2` when only `e1` is permitted.
  const tentativas = [aoPosto('p2'), aoPosto('apagado-de-outros'), entregar(ANA)]
  await Promise.all(tentativas.map(tentativa => expect(tentativa).rejects.toMatchObject(NEGADO)))
  // For a post that still exists the registered name replaces the one sent; for `apagado`,
  // permitted but without a record, the name sent is all there is, so it stays.
  expect([await aoPosto('p1'), await aoPosto('apagado')]).toMatchObject([
    { destino: { nome: 'Portaria' } },
    { destino: { nome: 'Guarita' } },
  ])
  // The setup does not rewrite the profile, so the restriction would carry over to the following
  // tests.
  await banco.atualizar(perfil, { permissoes: {} })
})

test('a entrega que se corrige porque a escala dizia o posto errado fica no certo', async () => {
  await cadastrar()
  const escala = `${RAIZ}/escalas/da-ana`
  await banco.gravar(escala, { funcionarioId: 'ana', postoId: 'p1', status: 'Ativo' })
  const errada = await saida(ANA, 1, { quando: ha(2) })
  expect(errada).toMatchObject({ destino: { postoId: 'p1' } })
  // `SEMPRE` makes the new post hold for past days too, so the correction goes to `p2` although it
  // takes the place of a delivery from two days ago. With a real date, as in the test of the day
  // before yesterday's values, the earlier post would still apply to that day.
  await banco.atualizar(escala, { postoId: 'p2', valeDesde: SEMPRE })
  await estornar(errada.id)
  const certa = await saida(ANA, 1)
  expect(certa).toMatchObject({ refaz: { documentoId: errada.id }, destino: { postoId: 'p2', clienteId: 'b' } })
  await banco.apagar(escala)
})

test('quem não alcança a entrega estornada não a escreve de novo: a dele é do posto que ele vê', async () => {
  await cadastrar()
  await banco.gravar(`${RAIZ}/escalas/da-ana`, { funcionarioId: 'ana', postoId: 'p1', status: 'Ativo' })
  const noOutroPosto = await saida(ANA, 2)
  await banco.atualizar(`${RAIZ}/escalas/da-ana`, { postoId: 'p2' })
  await estornar(noOutroPosto.id)
  const perfil = `${RAIZ}/usuarios/${servidor.uids.Operacional}`
  await banco.atualizar(perfil, { permissoes: { postosPermitidos: ['p2'] } })
  await entrarNoTeste(servidor, 'Operacional')
  // The reversed delivery belongs to `p1`, which this profile cannot reach. The new one is not
  // refused for that: it follows the present schedule to `p2`.
  expect(await saida(ANA, 1)).toMatchObject({ destino: { postoId: 'p2', clienteId: 'b' } })
  await banco.atualizar(perfil, { permissoes: {} })
  await banco.apagar(`${RAIZ}/escalas/da-ana`)
})

test('a entrega de anteontem leva o CA, a empresa, o posto, o cliente e o custo de anteontem, também se hoje se corrige', async () => {
  const epi = (ca: string) => ({ ca, caValidade: null, caConsultadoEm: null, vidaUtilDias: 30 })
  const ontem = somarDias(hoje(), -1)
  await cadastrar({ categoria: 'epi', natureza: 'pessoal', epi: epi('111') })
  // If today is the 10th, `ontem` is the 9th and the last day at `e1` is the 8th, the day on which
  // `ha(2)` falls. The CA and the schedule below change on the 9th, so that delivery is on the old
  // side of all three.
  const antes = [{ empresaId: 'e1', ate: ontem.slice(0, 7), ultimoDia: somarDias(ontem, -1) }]
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { empresaId: 'e2', empresasAnteriores: antes })
  await banco.gravar(`${RAIZ}/escalas/da-ana`, { funcionarioId: 'ana', postoId: 'p1', status: 'Ativo' })
  await gravar({ tipo: 'entrada', linhas: [linha(5, { custoUnitarioCentavos: 10_00 })], quando: ha(5) })

  await banco.atualizar(`${RAIZ}/almox_itens/${item}`, { epi: epi('222'), valeDesde: ontem })
  await banco.atualizar(`${RAIZ}/escalas/da-ana`, { postoId: 'p2', valeDesde: ontem })
  await banco.atualizar(`${RAIZ}/postos/p2`, { nome: 'Doca Norte', valeDesde: SEMPRE })
  // Duas compras na mesma hora, e a que entrou primeiro com o id que vem depois.
  const naMesmaHora = { tipo: 'entrada', quando: ha(1) } as const
  // The average is 17.50 after the first purchase, (5 × 10 + 3 × 30) / 8, and 20.00 after the
  // second, (140 + 2 × 30) / 10. With equal times, order of entry has to decide which is the
  // latest; order by id would put `b-primeira` last.
  for (const [chave, quantidade] of [['b-primeira', 3] as const, ['a-segunda', 2] as const])
    await gravar({
      ...{ ...naMesmaHora, chaveIdempotencia: chave },
      linhas: [linha(quantidade, { custoUnitarioCentavos: 30_00 })],
    })

  const deAnteontem = {
    destino: { postoId: 'p1', clienteId: 'a', empresaId: 'e1' },
    linhas: [{ ca: '111', custoMedioCentavos: 10_00 }],
  }
  const aMais = await saida(ANA, 2, { quando: ha(2) })
  expect(aMais).toMatchObject(deAnteontem)
  // The 2 units that came in late, at 10.00, do not shift the current average, which stays at
  // 20.00.
  expect(await saida(ANA, 1)).toMatchObject({
    destino: { postoId: 'p2', clienteId: 'b', postoNome: 'Doca Norte', empresaId: 'e2' },
    linhas: [{ ca: '222', custoMedioCentavos: 20_00 }],
  })

  await estornar(aMais.id)
  // No `quando` is sent: the day before yesterday comes from the reversed delivery, and with it
  // the CA, company, post, client and cost of that day.
  const corrigida = await saida(ANA, 1)
  expect(corrigida).toMatchObject(deAnteontem)
  const anteontem = aMais.quando.slice(0, 10)
  // With the lookup maps empty, the client and the value in the report can only come from the
  // document itself.
  const semNomes = {
    itensPorId: new Map(),
    saldos: new Map(),
    lugares: { postoPorId: new Map(), clientePorId: new Map() },
  }
  expect(linhasDoRelatorio([corrigida], semNomes)).toMatchObject([
    { dia: anteontem, clienteId: 'a', valorCentavos: 10_00 },
  ])
  expect(historicoDosMateriais([corrigida])).toMatchObject([{ quando: anteontem }])
  expect(fichaDeEpi([corrigida], 'ana', hoje())).toMatchObject([{ proximaTroca: somarDias(anteontem, 30) }])
})

test('a devolução que se escreve depois de estornar outra não conta antes da entrega do que nela volta', async () => {
  await cadastrar()
  const devolver = (quantidade: number, mais: Partial<PedidoDeTeste> = {}) =>
    gravar({ tipo: 'devolucao', destino: POSTO, linhas: [linha(quantidade)], ...mais })
  const comOPosto = async () => {
    // The holdings document is written by triggers after the delivery or return, so reading it
    // without waiting could give the previous state.
    await servidor.gatilhos.esperar()
    const guardada = await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/posto_p1`)
    return guardada!.posses.find(({ itemId }) => itemId === item)!.comEle
  }
  await saida(POSTO, 1, { quando: ha(10) })
  const engano = await devolver(1, { quando: ha(5) })
  await saida(POSTO, 2, { quando: ha(2) })
  await estornar(engano.id)
  const tudo = await devolver(3)
  // Dated five days ago like `engano`, the return of 3 would fall when the post held just 1,
  // before the 2 delivered later. It therefore keeps its own time, and 1 + 2 - 3 leaves 0.
  expect([tudo.refaz, await comOPosto()]).toEqual([undefined, 0])

  await estornar(tudo.id)
  // Here the reversed return is later than both deliveries, so taking its time is harmless: 3
  // delivered less 2 returned leaves 1.
  expect([(await devolver(2)).refaz?.documentoId, await comOPosto()]).toEqual([tudo.id, 1])
})

test.each([
  ['depois de devolver a velha', '10:05'],
  ['antes, no mesmo balcão', '09:55'],
])('a bota nova que se entregou sem sinal %s consta com quem já saiu, nas três telas', async (_, hora) => {
  const ontem = somarDias(hoje(), -1)
  // The fixed offset keeps the date and hour of the case the same whatever the time zone of the
  // machine.
  const asHoras = (hora: string) => `${ontem}T${hora}:00.000-03:00`
  await cadastrar({ nome: 'Bota', categoria: 'epi', natureza: 'pessoal' })
  const velha = linha(1, { estado: 'descarte' })
  // The old boot comes back with no delivery of it on record. In the 09:55 case a plain sum would
  // give 1 - 1 = 0, but the new boot must still show as being with Ana.
  await gravar({ tipo: 'devolucao', destino: ANA, linhas: [velha], quando: asHoras('10:00') })
  await banco.atualizar(`${RAIZ}/funcionarios/ana`, { status: 'Desligado', desligamentoEm: hoje() })
  await saida(ANA, 1, { quando: asHoras(hora), assinatura: ASSINATURA })
  await servidor.gatilhos.esperar()

  const dia = hoje()
  const guardada = (await banco.ler<PosseGuardada>(`${RAIZ}/almox_posses/pessoa_ana`))!
  const itensPorId = mapaPorId(await banco.buscar<ItemDoAlmoxarifado>(`${RAIZ}/almox_itens`))
  const posse = posseComPostos([guardada], dia, {
    itensPorId,
    lugares: { postoPorId: new Map(), clientePorId: new Map() },
  }).filter(({ itemId }) => itemId === item)
  // The cast hides from the type checker that only these four fields are filled in; a field that
  // `naRua` started to read would arrive here as undefined.
  const dados = { hoje: dia, itensPorId, saldos: new Map(), posse } as unknown as DadosDosRelatorios
  const ana = { id: 'ana', nome: 'Ana', desligado: true, freelancer: false, ...SEM_LOTACAO }
  const naAbaDeEpi = pessoasDoEpi({
    pessoas: [ana],
    quadro: new Map(),
    fichas: fichasDeEpiPorPessoa([guardada], dia, false),
    posse,
    itensPorId,
    hoje: dia,
  })
  const noPortal = materiaisDaPessoa({ posse: guardada, bens: [], pedidos: [], hoje: dia })
  expect(naRua(recorteInicial('na-rua', new URLSearchParams()), dados).linhas).toMatchObject([{ comEle: 1 }])
  expect(aAcompanhar(naAbaDeEpi)).toMatchObject([{ id: 'ana', comEla: 1 }])
  // Ana's holdings can include items from earlier tests, so the portal's list is narrowed to this
  // boot before it is compared.
  expect(noPortal.filter(({ id }) => id === idDoMaterial({ itemId: item, tamanho: null }))).toMatchObject([
    { quantidade: 1 },
  ])
})
