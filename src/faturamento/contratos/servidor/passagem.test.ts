/*
 * Moves contracts and postos from one client to another on a running test server, then reads back
 * who owns the postos, feedbacks, rondas and faturas. The contract k is changed through passar,
 * which waits for the triggers; moves dated in the future are instead carried out by running the
 * routine by hand. donos pairs what a posto says now with what it said on a given day, so the
 * history is checked together with the present. The database is shared between tests, and dates
 * are derived from today, so the same cases hold in whatever month they run.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { mesAnterior, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { postosDaMedicao } from '../../medir/montarMedicao'
import type { Contrato, Fatura } from '../../tipos'

/**
 * One server serves all the tests here, and beforeEach empties just contratos and postos. What a
 * test writes elsewhere outlives it, which is why the ones that touch contratos_encerramentos or
 * config delete their own records.
 */
const servidor = await abrirServidorDosTestes()
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
/**
 * If today were 2025-03-17, this would be 2025-03-01 and MES_QUE_VEM 2025-04-01. The first has
 * always arrived and the second never has, which decides whether the trigger or the routine moves
 * the postos.
 */
const ESTE_MES = `${hoje().slice(0, 7)}-01`
const MES_QUE_VEM = `${proximaCompetencia(hoje().slice(0, 7))}-01`
const guardar = (caminho: string, dados: object) => banco.gravar(`${RAIZ}/${caminho}`, dados)

/**
 * The postos are moved by a trigger after the contract is written, so reading them without this
 * wait could still show the old owner. valeDesde is the first day the new client holds the
 * contract, or SEMPRE to rewrite the past as well.
 */
const passar = async (clienteId: string, valeDesde: string) => {
  await banco.atualizar(`${RAIZ}/contratos/k`, { clienteId, valeDesde })
  await servidor.gatilhos.esperar()
}
/** De quem o cadastro diz que é cada posto, e de quem diz que era no dia. */
async function donos(dia = hoje()) {
  // A result such as "novo c" means the record belongs to novo now but belonged to c on the day
  // asked about.
  const postos = await banco.buscar<Posto>(`${RAIZ}/postos`)
  return Object.fromEntries(postos.map(posto => [posto.id, `${posto.clienteId} ${naData(posto, dia).clienteId}`]))
}

beforeEach(async () => {
  for (const colecao of ['contratos', 'postos'])
    for (const { id } of await banco.buscar(`${RAIZ}/${colecao}`)) await banco.apagar(`${RAIZ}/${colecao}/${id}`)
  for (const id of ['c', 'novo', 'meio', 'fim']) await guardar(`clientes/${id}`, { nome: id })
  // The postos differ in how they are tied to k. "dele" names it, "livre" is listed by k alone,
  // "dos-dois" is listed by both k and k2, and "solto" is in no list. "fechado" names k but closed
  // on the 10th of last month.
  const enderecos = ['livre', 'dos-dois'].map(postoId => ({ postoId }))
  await guardar('contratos/k', { clienteId: 'c', status: 'Ativo', enderecos })
  await guardar('contratos/k2', { clienteId: 'c', status: 'Ativo', enderecos: [{ postoId: 'dos-dois' }] })
  await guardar('postos/dele', { clienteId: 'c', contratoId: 'k' })
  await guardar('postos/livre', { clienteId: 'c' })
  for (const id of ['dos-dois', 'solto']) await guardar(`postos/${id}`, { clienteId: 'c' })
  await guardar('postos/fechado', { clienteId: 'c', contratoId: 'k' })
  const fechou = `${mesAnterior(hoje().slice(0, 7))}-10`
  await banco.atualizar(`${RAIZ}/postos/fechado`, { status: 'Inativo', valeDesde: fechou })
})

/**
 * What stays behind when k leaves c this month while k2 still lasts: "dos-dois" is also claimed by
 * k2, "solto" could belong to either contract, and "fechado" was no longer open on the first day
 * of the new client.
 */
const FICAM = { 'dos-dois': 'c c', solto: 'c c', fechado: 'c c' }

test('os postos vão com o contrato, tenham ou não contrato próprio; os que já tinham fechado ficam com quem os teve', async () => {
  // Quem só cuida do cliente novo não lê o que se disse do posto quando ele era de outro.
  const avaliar = (dia: string) => guardar(`feedbacks/${dia}`, { postoId: 'dele', data: `${dia}T23:30:00-03:00` })
  // At 23:30 with offset -03:00 it is already the 1st in UTC. Expecting "c" for this feedback pins
  // the owner to the local day, not the UTC one.
  await avaliar(somarDias(ESTE_MES, -1))
  await avaliar(ESTE_MES)
  await passar('novo', ESTE_MES)
  const avaliacoes = await banco.buscar<{ clienteId: string }>(`${RAIZ}/feedbacks`)
  expect(avaliacoes.map(({ clienteId }) => clienteId)).toEqual(['c', 'novo'])
  expect(await donos()).toEqual({ ...FICAM, dele: 'novo novo', livre: 'novo novo' })
  expect(await donos(somarDias(ESTE_MES, -1))).toEqual({ ...FICAM, dele: 'novo c', livre: 'novo c' })
})

test('o posto sem contrato vai com o único que dura, tenha o outro acabado no formulário ou na ficha', async () => {
  // With k2 concluded back in 2020, c has no other lasting contract. The two postos that were in
  // doubt, "solto" and "dos-dois", therefore go with k.
  await guardar('contratos_encerramentos/x', { contratoId: 'k2', tipo: 'concluido', quando: '2020-05-01T12:00:00Z' })
  await passar('novo', ESTE_MES)
  await banco.apagar(`${RAIZ}/contratos_encerramentos/x`)
  expect(await donos()).toMatchObject({ solto: 'novo novo', 'dos-dois': 'novo novo' })
})

test('o contrato que só passa no mês que vem leva os postos no dia, ainda que o servidor estivesse parado', async () => {
  // The trigger runs at once but finds that c still holds the contract today, so it returns
  // without touching the postos and leaves the move to the routine.
  await passar('novo', MES_QUE_VEM)
  const ainda = { ...FICAM, dele: 'c c', livre: 'c c' }
  expect(await donos()).toEqual(ainda)
  const rodar = (dia: string) =>
    servidor.rotinas.rodar('postosDoContrato', AMBIENTE_DE_TESTE, new Date(`${dia}T12:00:00-03:00`))
  // The last day of c is the very day of this run, and the routine takes only passages whose last
  // day is already behind it, so nothing moves yet.
  await rodar(somarDias(MES_QUE_VEM, -1))
  expect(await donos()).toEqual(ainda)
  // O relógio dele esteve adiantado, e alguém o acertou.
  await guardar('vezes_das_rotinas/postosDoContrato', {
    feita: Date.parse(`${somarDias(MES_QUE_VEM, 1000)}T03:00:00Z`),
  })
  // Running one day late must not shift the history: the move is dated from the day after c's last
  // day, so novo owns the postos on the 1st itself.
  await rodar(somarDias(MES_QUE_VEM, 1))
  expect(await donos(MES_QUE_VEM)).toEqual({ ...FICAM, dele: 'novo novo', livre: 'novo novo' })
  // The record already names novo, because the routine has run for a future day, while its history
  // still gives today to c.
  expect(await donos()).toEqual({ ...FICAM, dele: 'novo c', livre: 'novo c' })
})

test('a correção de quem sempre foi o cliente leva também os fechados, e só os que são do contrato', async () => {
  // Without enderecos, no contract lists "livre". A correction from SEMPRE takes just postos that
  // name the contract or are listed by it, so "livre" stays with c, whereas "fechado" goes because
  // the open-on-that-day check is skipped.
  await guardar('contratos/k', { clienteId: 'c', status: 'Ativo' })
  await passar('certo', SEMPRE)
  expect(await donos('2020-01-01')).toEqual({
    ...FICAM,
    livre: 'c c',
    dele: 'certo certo',
    fechado: 'certo certo',
  })
})

test('desfeita a passagem, voltam os postos que foram com o contrato, e só eles', async () => {
  await guardar('contratos/k', { clienteId: 'c', status: 'Ativo', enderecos: [{ postoId: 'livre' }] })
  await guardar('postos/ja-era', { clienteId: 'novo' })
  // Undoing from SEMPRE and undoing from the same day the contract arrived must end alike, since
  // either way novo never held it for a single day.
  for (const desfazerDe of [SEMPRE, ESTE_MES]) {
    await passar('novo', ESTE_MES)
    // Como o formulário deixa os locais: põe o que o cliente novo já tinha, e ao corrigir tira os que eram só dele.
    const enderecos = desfazerDe === SEMPRE ? [] : [{ postoId: 'livre' }, { postoId: 'ja-era' }]
    // The address list is made misleading on purpose: it either omits "livre" or includes
    // "ja-era". The way back is decided by who owned the posto on the eve of the passage, c for
    // "livre" and novo for "ja-era", not by this list.
    await banco.atualizar(`${RAIZ}/contratos/k`, { enderecos })
    await passar('c', desfazerDe)
    for (const dia of [hoje(), '2020-01-01'])
      expect(await donos(dia), desfazerDe).toEqual({ ...FICAM, dele: 'c c', livre: 'c c', 'ja-era': 'novo novo' })
    // Puts the list back so the second round starts from the same state as the first.
    await banco.atualizar(`${RAIZ}/contratos/k`, { enderecos: [{ postoId: 'livre' }] })
  }
})

test('o que se cobra a mais por um posto vai com ele a quem o tinha no mês, como a fatura do mês; desfeita a passagem, volta', async () => {
  const competencia = ESTE_MES.slice(0, 7)
  const aMais = { clienteId: 'c', contratoId: 'k', adicional: true, competencia, valorCentavos: 1, status: 'Prevista' }
  const doPosto = { ...aMais, postoId: 'dele' }
  // Apart from the first two, which must move, the entries vary one trait that keeps a fatura
  // where it is: an earlier month, already issued, grouped, numbered by an outside nota, tied to a
  // posto that stays, or tied to no posto.
  const faturas = {
    doPosto,
    semContrato: { ...doPosto, contratoId: '', adicional: false },
    doMesPassado: { ...doPosto, competencia: mesAnterior(competencia) },
    emitida: { ...doPosto, status: 'Emitida' },
    agrupada: { ...doPosto, agrupamento: { id: 'g' } },
    comNotaDeFora: { ...doPosto, numeroNotaFiscal: '7' },
    doPostoQueFica: { ...aMais, postoId: 'dos-dois' },
    semPosto: aMais,
  }
  for (const [id, fatura] of Object.entries(faturas)) await guardar(`faturas/${id}`, fatura)
  const deQuem = async () => {
    const lidas = await banco.buscar<Fatura>(`${RAIZ}/faturas`)
    return Object.fromEntries(lidas.map(um => [um.id, `${um.clienteId} ${um.contratoId}`.trim()]))
  }
  const eram = await deQuem()
  await passar('novo', ESTE_MES)
  expect(await deQuem()).toEqual({ ...eram, doPosto: 'novo k', semContrato: 'novo' })
  await passar('c', SEMPRE)
  expect(await deQuem()).toEqual(eram)

  // O posto também passa sozinho, para o contrato que o outro cliente já tinha.
  await guardar('contratos/kn', { clienteId: 'novo', empresaId: 'irma', status: 'Ativo' })
  // Here the posto changes hands and no contract does. The extra charge takes both the contract
  // and the empresaId of kn, while the fatura without a contract changes client alone.
  await banco.atualizar(`${RAIZ}/postos/dele`, { clienteId: 'novo', contratoId: 'kn', valeDesde: ESTE_MES })
  await servidor.gatilhos.esperar()
  expect(await deQuem()).toEqual({ ...eram, doPosto: 'novo kn', semContrato: 'novo' })
  expect(await banco.ler<Fatura>(`${RAIZ}/faturas/doPosto`)).toMatchObject({ empresaId: 'irma' })
})

test('a cobrança a mais por um posto acaba com quem o tinha, excluída, num mês fechado, ou ele passando por outro', async () => {
  const competencia = ESTE_MES.slice(0, 7)
  const doPosto = { clienteId: 'c', contratoId: 'k', adicional: true, competencia, valorCentavos: 1, postoId: 'dele' }
  // An excluded fatura has a null clienteId and keeps its client inside exclusao, so that inner
  // field is the one that has to follow the posto.
  const exclusao = {
    statusAnterior: 'Prevista',
    clienteId: 'c',
    motivo: 'engano',
    por: 'x',
    em: '2020-01-01T12:00:00Z',
  }
  await guardar('faturas/viva', { ...doPosto, status: 'Prevista' })
  await guardar('faturas/excluida', { ...doPosto, clienteId: null, status: 'Cancelada', exclusao })
  // Closes the current month, so the assertions below also prove that the charge follows the posto
  // inside a closed month.
  await guardar('config/faturamento', { fechamento: { fechadoAte: competencia } })
  onTestFinished(async () => void (await banco.apagar(`${RAIZ}/config/faturamento`)))
  const passarOPosto = (clienteId: string, contratoId: string) =>
    banco.atualizar(`${RAIZ}/postos/dele`, { clienteId, contratoId, valeDesde: ESTE_MES })
  async function deQuem() {
    await servidor.gatilhos.esperar()
    const [viva, excluida] = await Promise.all(
      ['viva', 'excluida'].map(id => banco.ler<Fatura>(`${RAIZ}/faturas/${id}`)),
    )
    // The excluded fatura must mirror the live one in contract and client while remaining
    // cancelled, so every call to deQuem checks both.
    expect([excluida!.status, excluida!.clienteId, excluida!.contratoId]).toEqual(['Cancelada', null, viva!.contratoId])
    expect(excluida!.exclusao!.clienteId).toBe(viva!.clienteId)
    return `${viva!.clienteId} ${viva!.contratoId ?? ''}`.trim()
  }
  // No client has this id, so the charge has nobody to go to and remains with c and k.
  await passarOPosto('não há', '')
  expect(await deQuem()).toBe('c k')
  await passarOPosto('c', 'k')
  // Quem ainda não tem contrato deve-a na mesma; dado um ao posto, é dele.
  await passarOPosto('novo', '')
  expect(await deQuem()).toBe('novo')
  await guardar('contratos/kn', { clienteId: 'novo', status: 'Ativo' })
  await passarOPosto('novo', 'kn')
  expect(await deQuem()).toBe('novo kn')
  // O posto que não diz o contrato é do que o põe entre os seus locais.
  await banco.atualizar(`${RAIZ}/contratos/k`, { enderecos: [{ postoId: 'dele' }] })
  await passarOPosto('c', '')
  expect(await deQuem()).toBe('c k')
  // Duas passagens antes de o servidor atender a primeira.
  await banco.atualizar(`${RAIZ}/contratos/k`, { clienteId: 'meio', valeDesde: ESTE_MES })
  // There is no wait between the two updates, so the trigger for the first may run when the
  // contract already says "fim". It works from the snapshots of its own change, c to meio and then
  // meio to fim, and the charge still reaches the last client.
  await banco.atualizar(`${RAIZ}/contratos/k`, { clienteId: 'fim', valeDesde: ESTE_MES })
  expect(await deQuem()).toBe('fim k')
})

test('juntos no mesmo cliente, cada posto mede-se num contrato só, ainda que nenhum o dissesse', async () => {
  await guardar('contratos/kn', { clienteId: 'novo', status: 'Ativo' })
  await guardar('postos/ja-era', { clienteId: 'novo' })
  await passar('novo', ESTE_MES)
  const contratos = await banco.buscar<Contrato>(`${RAIZ}/contratos`, { filtros: [['clienteId', '==', 'novo']] })
  const postos = await banco.buscar<Posto>(`${RAIZ}/postos`)
  const medidos = contratos.map(contrato => [
    contrato.id,
    ...postosDaMedicao(contrato, postos, 1_000_00, ESTE_MES.slice(0, 7)).map(({ postoId }) => postoId),
  ])
  // "ja-era" is in no list, but kn is the only other contract novo has, so the passage writes kn
  // into it. Left blank, it could be measured under k as well.
  expect(medidos).toEqual([
    ['k', 'dele', 'livre'],
    ['kn', 'ja-era'],
  ])
})

test('o contrato que se diz tarde ter passado não leva os dias em que o posto ainda era de outro', async () => {
  const mesPassado = `${mesAnterior(hoje().slice(0, 7))}-01`
  await guardar('postos/veio', { clienteId: 'terceiro', contratoId: 'k' })
  // "veio" belonged to terceiro until the eve of this month. When k passes from last month, the
  // start for this posto is pushed to the day after terceiro's last day, so last month stays
  // terceiro's.
  await banco.atualizar(`${RAIZ}/postos/veio`, { clienteId: 'c', valeDesde: ESTE_MES })
  await passar('novo', mesPassado)
  expect((await donos(somarDias(ESTE_MES, -1))).veio).toBe('novo terceiro')
  expect((await donos(ESTE_MES)).veio).toBe('novo novo')
})

test('o contrato que passa e volta no mesmo instante deixa a cada cliente os meses que foram dele', async () => {
  const mesPassado = `${mesAnterior(hoje().slice(0, 7))}-01`
  await guardar('rondas/dele', { postoId: 'dele', clienteId: 'c' })
  await banco.atualizar(`${RAIZ}/contratos/k`, { clienteId: 'novo', valeDesde: mesPassado })
  // The return starts later than the arrival, so it is a second passage and not an undoing: novo
  // keeps last month in the history of both the posto and the ronda.
  await passar('c', ESTE_MES)
  const meses = [somarDias(mesPassado, -1), mesPassado, ESTE_MES].map(async dia => (await donos(dia)).dele)
  expect(await Promise.all(meses)).toEqual(['c c', 'c novo', 'c c'])
  const ronda = (await banco.ler<Posto>(`${RAIZ}/rondas/dele`))!
  expect([mesPassado, ESTE_MES].map(dia => naData(ronda, dia).clienteId)).toEqual(['novo', 'c'])
})

test('a rotina que ficou parada leva os postos por todos os clientes por que o contrato passou, e nunca volta atrás', async () => {
  const outroMes = `${proximaCompetencia(MES_QUE_VEM.slice(0, 7))}-01`
  await passar('novo', MES_QUE_VEM)
  await passar('ultimo', outroMes)
  const rodar = async (feita: string, dia: string) => {
    const meiaNoite = (qual: string) => new Date(`${qual}T00:00:00-03:00`)
    await guardar('vezes_das_rotinas/postosDoContrato', { feita: meiaNoite(feita).getTime() })
    await servidor.rotinas.rodar('postosDoContrato', AMBIENTE_DE_TESTE, meiaNoite(dia))
  }
  // Both passages fall between the last run and this one. They are replayed one after the other, c
  // to novo and novo to ultimo, each with its own date, so next month still reads as novo's.
  await rodar(hoje(), somarDias(outroMes, 12))
  expect((await donos(MES_QUE_VEM)).dele).toBe('ultimo novo')
  expect((await donos(outroMes)).dele).toBe('ultimo ultimo')
  // O posto que o cliente de antes abriu depois não é do contrato que já lá não está.
  await banco.apagar(`${RAIZ}/contratos/k2`)
  await guardar('postos/aberto-depois', { clienteId: 'novo' })
  // The window now opens 12 days after the second passage, which is therefore not repeated.
  // Repeated, it would carry off "aberto-depois", a posto of novo that names no contract.
  await rodar(somarDias(outroMes, 12), somarDias(outroMes, 13))
  expect((await donos())['aberto-depois']).toBe('novo novo')
})
