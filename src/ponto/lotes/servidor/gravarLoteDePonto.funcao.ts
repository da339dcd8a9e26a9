/*
 * Records one batch of imported punches or of external presence and applies its effects to the
 * stored data. The handler checks period and limits, loads the people's records into an Obra that
 * the helpers share, and runs the checks of the batch type. It then creates the batch document in
 * a transaction of its own, and applies the effects in slices, one transaction per slice. Each
 * slice repeats the check that the batch still stands and the months are open, because either can
 * change between commits. A repeated request is harmless: presence is recognised by loteId and
 * punches by an id computed from the punch.
 */
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem, recusa, recusarSe } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { somarDias } from '@/data/calendario/dias'
import { agoraEmISO, limitesDoPeriodo, paraISO } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import { anotarAcaoNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { acertarAlarmes } from '@/escalas/agenda/servidor/acertarAlarmes'
import { buscasDoPonto, daPessoa, porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { ORDEM_DAS_BATIDAS } from '@/escalas/batidas/tiposDeBatida'
import { diaDaBatida } from '@/escalas/batidas/turnosDeBatidas'
import type { Lotacao } from '@/escalas/tipos'
import { conferirLimites } from '@/sessao/servidor/limites'
import { postosDasBatidas } from '../../batidas/postosDasBatidas'
import { lerEscalasDasPessoas } from '../../batidas/servidor/escalasDasPessoas'
import { textoDoPeriodo } from '../../folhaManual/periodo'
import { corrigeOPonto } from '../../frequencia/acessoDaFrequencia'
import type { Ponto } from '../../tipos'
import { soVeOsSeusLotes } from '../acessoDosLotes'
import {
  acertaDesde,
  type BatidaAImportar,
  idDaImportada,
  idsOcupados,
  limitesDoLote,
} from '../importar/batidaImportada'
import { diaDaJornada, porQueODiaNaoEntra } from '../importar/diaDaImportacao'
import { conferirPeriodoDoLote } from '../periodoDoLote'
import { motivoForaDoLote, textoDeForaDoLote } from '../presenca/foraDoLote'
import { BATIDAS_POR_PEDIDO, NOMES_DOS_LOTES, resumoDoLote } from '../resumoDoLote'
import type { LoteDePonto } from '../tipos'
import { emCommits, lerMesesFechados, motivo } from './comum'

/** O registro do lote leva o nome de cada uma, e até aqui ainda cabe num documento. */
const MAXIMO_DE_PESSOAS = 7_000
/** O relógio de quem pede pode estar um pouco adiantado. */
const FOLGA_DO_RELOGIO_MS = 10 * 60_000

const quantidade = z.number().int().min(0)
const pessoa = { funcionarioId: umId, dias: quantidade }
/**
 * Each batch type adds its own fields to the common ones of a person. At least one person is
 * required, so the "in" filters built from this list have something to look for.
 */
const pessoas = <F extends z.ZodRawShape>(campos: F) =>
  z
    .array(z.object({ ...pessoa, ...campos }))
    .min(1)
    .max(MAXIMO_DE_PESSOAS)
/**
 * inicio and fim are plain text at this point; conferirPeriodoDoLote judges them at the start of
 * executar, before anything is read.
 */
const emTodo = {
  loteId: umId,
  inicio: z.string(),
  fim: z.string(),
  motivo,
  filtro: z.string().max(600),
  previstos: quantidade,
}

/**
 * A punch time is accepted when paraISO gives it back unchanged, because later code compares these
 * times as text. The empty text is refused before paraISO sees it. A request is limited in
 * punches, not in how much of the batch it describes: pessoas must be the full list in each
 * request with the same loteId, since conferirQueAindaPode compares it.
 */
const entrada = z.discriminatedUnion('tipo', [
  z.object({ ...emTodo, tipo: z.literal('externo'), pessoas: pessoas({ escalaIds: z.array(umId).max(100) }) }),
  z.object({
    ...emTodo,
    tipo: z.literal('importacao'),
    pessoas: pessoas({ batidas: quantidade, jaImportadas: quantidade.optional() }),
    arquivo: z.object({
      nome: z.string().max(120),
      tamanho: quantidade,
      sha256: z.string().regex(/^[\da-f]{64}$/),
      origem: z.enum(['afd', 'planilha']),
      leiaute: z.string().max(10).optional(),
      empregador: z.string().max(20).optional(),
    }),
    batidas: z
      .array(
        z.object({
          funcionarioId: umId,
          tipo: z.enum(ORDEM_DAS_BATIDAS),
          data: z.string().refine(data => !!data && paraISO(data) === data),
          acerta: z.literal(true).optional(),
          segunda: z.literal(true).optional(),
        }),
      )
      .max(BATIDAS_POR_PEDIDO),
  }),
])

type Pedido = z.output<typeof entrada>
type Do<Tipo> = Extract<Pedido, { tipo: Tipo }>

/**
 * fichas holds a record for everyone in pedido.pessoas, because executar refuses the request
 * otherwise. The non-null assertions on fichas.get rely on that.
 */
interface Obra extends Contexto {
  raiz: string
  fichas: ReadonlyMap<string, Funcionario>
}

/**
 * Repeated ids collapse, so four punches of one person put a single id in the filter.
 */
const dasPessoas = (itens: readonly { funcionarioId: string }[]): Filtro => [
  'funcionarioId',
  'in',
  [...new Set(itens.map(({ funcionarioId }) => funcionarioId))],
]

/** Antes de cada commit: nem o lote foi desfeito, nem a folha fechou. Devolve o lote, se ele já existe. */
async function conferirQueAindaPode(t: Transacao, pedido: Pedido, { raiz, fichas, ator }: Obra) {
  // Read through the transaction, so that the answer belongs to the same commit as the writes that
  // follow it.
  const lote = await t.ler(`${raiz}/pontos_lotes/${pedido.loteId}`)
  if (lote?.desfeito) throw recusa('Este lote já foi desfeito.')
  // A reused loteId counts as a repeat when author, type, period and people agree, the people in
  // the same order too. Reason, filter and forecast are not compared: a repeat that changes them
  // keeps what the first request stored.
  const ehOMesmo = ({ porUid, tipo, inicio, fim, pessoas }: LoteDePonto) =>
    [porUid, tipo, inicio, fim, ...pessoas.map(({ funcionarioId }) => funcionarioId)].join() ===
    [ator.uid, pedido.tipo, pedido.inicio, pedido.fim, ...pedido.pessoas.map(p => p.funcionarioId)].join()
  if (lote && !ehOMesmo(lote)) throw recusa('Já existe outro lote com este número.')
  const fechadosDe = await lerMesesFechados(t, raiz, pedido)
  // Goes through everyone in the batch, not just the slice being written: one closed month of one
  // person stops the whole commit.
  for (const ficha of fichas.values()) {
    const [mes] = fechadosDe(ficha)
    if (mes)
      throw recusa(`A folha de ${mesBr(mes)} está fechada — reabra a competência ou escolha um período depois dela.`)
  }
  // An empty result tells executar that it has to create the batch; the slices ignore it.
  return lote
}

/**
 * Judges each person by schedules, occurrences and holidays read here. The request contributes ids
 * and dates, and the first person who does not fit refuses the whole batch by name.
 */
async function conferirPresenca({ pessoas, inicio: de, fim: ate }: Do<'externo'>, obra: Obra): Promise<void> {
  const { banco, raiz, fichas } = obra
  const buscas = buscasDoPonto({ de, ate })
  const delas = async <T extends { funcionarioId: string }>(colecao: string, filtros: Filtro[]) =>
    porPessoa(await banco.buscar<T>(`${raiz}/${colecao}`, { filtros: [dasPessoas(pessoas), ...filtros] }))
  const [escalas, ocorrencias, ferias] = await Promise.all([
    delas<Lotacao>('escalas', [['status', '==', 'Ativo']]),
    delas<Ocorrencia>(buscas.ocorrencias.colecao, buscas.ocorrencias.filtros),
    delas<Ferias>(buscas.ferias.colecao, buscas.ferias.filtros),
  ])
  const postos = pessoas.flatMap(({ funcionarioId, escalaIds }) => {
    const ficha = fichas.get(funcionarioId)!
    // An id that is not an active schedule of this same person simply drops out, so ativas can be
    // empty; motivoForaDoLote receives it as it is.
    const ativas = escalaIds.flatMap(escalaId => daPessoa(escalas, funcionarioId).filter(({ id }) => id === escalaId))
    const dela = { ativas, ocorrencias: daPessoa(ocorrencias, funcionarioId), ferias: daPessoa(ferias, funcionarioId) }
    const fora = motivoForaDoLote(ficha, dela, { de, ate })
    if (fora) throw recusa(`${ficha.nome}: ${textoDeForaDoLote(fora)}.`)
    return ativas.map(({ postoId }) => postoId)
  })
  // The posts come from the schedules just read, so the limits are tested against where the people
  // really are placed.
  await conferirLimites(obra, { posto: postos })
}

/** As batidas que esse lote ainda tem aqui passam por já importadas, e sairiam quando se acabasse de o desfazer. */
async function conferirQueNadaSeDesfaz({ loteId, pessoas, inicio, fim }: Do<'importacao'>, obra: Obra) {
  const { banco, raiz, ator } = obra
  const porDesfazer = await banco.buscar(`${raiz}/pontos_lotes`, {
    filtros: [['desfeito.parouEm.faltam', '>', 0]],
  })
  const dela = new Set(pessoas.map(({ funcionarioId }) => funcionarioId))
  // Two periods meet when each starts no later than the other ends, ends included: 26 May to 6
  // June and 6 to 10 June share one day and count. The request's own batch is left out, since
  // conferirQueAindaPode already refuses it once undone.
  const lote = porDesfazer.find(
    lote =>
      lote.id !== loteId &&
      lote.tipo === 'importacao' &&
      lote.inicio <= fim &&
      inicio <= lote.fim &&
      lote.pessoas.some(({ funcionarioId }) => dela.has(funcionarioId)),
  )
  if (!lote) return
  // Someone who sees just their own batches could not find this one in the list, so the message
  // sends them to whoever was undoing it.
  const comoAcabar =
    soVeOsSeusLotes(ator) && lote.porUid !== ator.uid
      ? `Peça a quem o desfazia, ${lote.desfeito!.porNome}, ou a um administrador, que acabe de o desfazer`
      : 'Acabe de o desfazer em "Lotes"'
  throw recusa(
    `O lote ${textoDoPeriodo(lote.inicio, lote.fim)}, de ${lote.porNome}, ainda tem pessoas por desfazer. ${comoAcabar} e leia o arquivo de novo.`,
  )
}

async function conferirImportacao(pedido: Do<'importacao'>, obra: Obra): Promise<void> {
  const { batidas, inicio, fim } = pedido
  await conferirQueNadaSeDesfaz(pedido, obra)
  // O turno que começa no último dia acaba no seguinte.
  const { de, ate } = limitesDoPeriodo({ de: inicio, ate: somarDias(fim, 1) })
  // Corrections may reach further back than new punches, so they get a lower limit of their own;
  // just the start of this range is used.
  const acertam = limitesDoPeriodo({ de: acertaDesde(inicio), ate: inicio }).de
  // The earlier of the two wins: for a period still running, at 12:00 on the server a punch of
  // 12:10 passes and one of 12:11 does not.
  const ultima = Math.min(Date.parse(ate), Date.now() + FOLGA_DO_RELOGIO_MS)
  // This is the coarse sieve, which refuses the whole request. Whether a punch near the edges
  // belongs to a day of the batch is decided later, one by one, by leitorDoDia.
  if (
    batidas.some(
      ({ funcionarioId, data, acerta }) =>
        !obra.fichas.has(funcionarioId) || data < (acerta ? acertam : de) || Date.parse(data) > ultima,
    )
  )
    throw recusa('Há batidas que não são das pessoas ou do período deste lote.')
}

/**
 * Adds the period of the batch to the active schedules of each person. A failure leaves the
 * earlier slices written, and a repeat skips them by their loteId.
 */
async function darPresenca(pedido: Do<'externo'>, obra: Obra): Promise<number> {
  const { loteId, inicio, fim, pessoas, previstos } = pedido
  for (const fatia of emCommits(pessoas))
    await obra.banco.transacao(async t => {
      // Repeated in each slice, so that undoing the batch or closing a month halfway stops the
      // remaining ones.
      await conferirQueAindaPode(t, pedido, obra)
      // Em todas as ativas, também nas que quem pede não vê: a frequência lê uma só, e pode ser qualquer delas.
      const filtros: Filtro[] = [dasPessoas(fatia), ['status', '==', 'Ativo']]
      // The whole list is written back, so it has to come from this transaction for other batches
      // to keep their periods: [outro] becomes [outro, this one], and a second pass leaves it
      // alone.
      for (const { id, registroExterno = [] } of await t.buscar<Lotacao>(`${obra.raiz}/escalas`, { filtros }))
        if (!registroExterno.some(periodo => periodo.loteId === loteId))
          t.atualizar(`${obra.raiz}/escalas/${id}`, { registroExterno: [...registroExterno, { inicio, fim, loteId }] })
    })
  // Presence is stored as periods, with no document per day to count, so the forecast of the
  // request serves as the total.
  return previstos
}

/** As batidas importadas não passam pelo gatilho que leva à ficha que ficou as de quem se juntou a outra. */
async function conferirFichasJuntadas(t: Transacao, raiz: string, batidas: readonly { funcionarioId: string }[]) {
  const ids = [...new Set(batidas.map(({ funcionarioId }) => funcionarioId))]
  const ficaram = await t.buscar(`${raiz}/funcionarios`, {
    filtros: [['juntouFichas', 'array-contains-any', ids]],
  })
  // Duas junções cruzadas deixam na ficha que fica também o id dela.
  const sairam = ficaram.flatMap(({ id, juntouFichas = [] }) => juntouFichas.filter(outra => outra !== id))
  // A record found by one merged id can list others that have nothing to do with this slice, hence
  // the second test against ids.
  recusarSe(
    sairam.some(id => ids.includes(id)) &&
      'A ficha de uma das pessoas do arquivo juntou-se a outra. Leia o arquivo de novo.',
  )
}

/** Com as horas de outro arquivo, que a página não viu, as deste podiam ser uma correção, e ficavam umas ao lado das outras. */
function conferirQueNadaSeImportou({ loteId, pessoas }: Do<'importacao'>, emVolta: readonly Ponto[], { fichas }: Obra) {
  // Compares how many punches of other batches exist now with how many the page saw: 2 now against
  // 0 then refuses the import. Without jaImportadas the limit is infinite and nothing is refused
  // here.
  const deOutros = porPessoa(emVolta.filter(p => p.metodo === 'importado' && p.loteImportacaoId !== loteId))
  const mudou = pessoas.find(
    ({ funcionarioId, jaImportadas = Number.POSITIVE_INFINITY }) =>
      daPessoa(deOutros, funcionarioId).length > jaImportadas,
  )
  recusarSe(
    mudou &&
      `Depois desta conferência importaram-se outras batidas de ${fichas.get(mudou.funcionarioId)!.nome}. Confira de novo antes de importar.`,
  )
}

/** O que se bateu depois de a página conferir o arquivo também conta. */
function leitorDoDia(fatia: Do<'importacao'>['batidas'], existentes: readonly Ponto[], { fichas }: Obra) {
  // Prepares, per person, what is needed to tell whether a punch enters. The day of a shift is
  // worked out from new and stored punches together, while the days that are barred depend on the
  // stored ones alone.
  const noSistema = porPessoa(existentes)
  const novas = porPessoa(fatia.filter(({ acerta }) => !acerta))
  const pessoas = [...novas].map(([id, dela]) => {
    const jaBatidas = daPessoa(noSistema, id)
    return [
      id,
      { todas: [...dela, ...jaBatidas], foraPeloDia: porQueODiaNaoEntra(fichas.get(id)!, jaBatidas) },
    ] as const
  })
  const porDono = new Map(pessoas)
  return (batida: BatidaAImportar, { inicio, fim }: Do<'importacao'>): boolean => {
    // Corrections have no entry in this map. The caller tests acerta first, and that order keeps
    // this lookup from failing.
    const { todas, foraPeloDia } = porDono.get(batida.funcionarioId)!
    // The day is that of the shift, not of the clock: an exit on the morning of 7 June that closes
    // the night of 6 June still fits a batch ending on the 6th.
    const dia = diaDaJornada(batida, todas)
    return dia >= inicio && dia <= fim && !foraPeloDia(dia)
  }
}

type BatidaNova = Ponto & { metodo: 'importado' }

/** Cada batida fica no posto em que a pessoa estava a essa hora. */
function comOsPostos(
  novas: readonly BatidaNova[],
  emVolta: readonly Ponto[],
  { escalaDe, postos }: Awaited<ReturnType<typeof lerEscalasDasPessoas>>,
): BatidaNova[] {
  const jaBatidas = porPessoa(emVolta)
  const postoDe = mapaPorId(postos)
  return [...porPessoa(novas)].flatMap(([id, dela]) => {
    // Neighbouring punches take part in the choice of post, but just the new ones are returned.
    const postosDela = postosDasBatidas(dela, [...dela, ...daPessoa(jaBatidas, id)], escalaDe(id))
    return dela.map(batida => {
      const postoId = postosDela.get(batida.id) ?? null
      const posto = postoDe.get(postoId ?? '')
      // The client is the one the post had on the day of the punch. A post that is not found, or
      // has no client, gives null while postoId stays.
      return { ...batida, postoId, clienteId: (posto && naData(posto, diaDaBatida(batida)).clienteId) ?? null }
    })
  })
}

async function importar(pedido: Do<'importacao'>, obra: Obra): Promise<number> {
  const { banco, raiz, fichas, ator } = obra
  const pontos = `${raiz}/pontos` as const
  const { de } = limitesDoPeriodo({ de: pedido.inicio, ate: pedido.fim })
  const limites = limitesDoLote({ de: pedido.inicio, ate: pedido.fim })
  const calado = banco.semGatilhos()
  // Read once, outside the transactions, and shared by all the slices.
  const escalas = await lerEscalasDasPessoas(
    banco,
    raiz,
    pedido.batidas.map(({ funcionarioId }) => funcionarioId),
    { de: pedido.inicio, ate: pedido.fim },
  )
  // As novas são às centenas de milhares, de meses abertos, e nada têm a dizer aos gatilhos; as que se acertam, têm.
  for (const fatia of emCommits(pedido.batidas))
    await (fatia.some(({ acerta }) => acerta) ? banco : calado).transacao(async t => {
      await conferirQueAindaPode(t, pedido, obra)
      await conferirFichasJuntadas(t, raiz, fatia)
      // The second search finds punches by id, so one that was imported and later moved to another
      // hour, even outside the window, is still recognised.
      const [emVolta, comOsIds] = await Promise.all([
        t.buscar(pontos, { filtros: [dasPessoas(fatia), ['data', '>=', limites.de], ['data', '<=', limites.ate]] }),
        t.buscar(pontos, { filtros: [[CAMPO_ID, 'in', fatia.map(idDaImportada)]] }),
      ])
      conferirQueNadaSeImportou(pedido, emVolta, obra)
      // emVolta stays whole, because the posts and the alarms also look at what lies before the
      // period.
      const existentes = [...emVolta.filter(({ data }) => data >= de), ...comOsIds]
      const ocupados = idsOcupados(existentes)
      const porId = mapaPorId(existentes)
      const entraNoDia = leitorDoDia(fatia, [...porId.values()], obra)
      const entram: BatidaNova[] = []
      // acerta and segunda are instructions of the request and are taken out of what is stored;
      // segunda still takes part in the id.
      for (const { acerta, segunda, ...batida } of fatia) {
        const id = idDaImportada({ ...batida, segunda })
        const { tipo: antes, metodo, desconsiderada } = porId.get(id) ?? {}
        // The earlier type is kept so that undoing can restore it: an exit turned into a lunch
        // exit stores "Saída" in antes. On a repeat the types already agree and nothing is
        // written, which keeps antes from being overwritten. Punches since edited by hand or
        // disregarded are left alone.
        if (acerta && antes && antes !== batida.tipo && metodo === 'importado' && !desconsiderada)
          t.atualizar(`${pontos}/${id}`, { tipo: batida.tipo, acertadaPor: { loteId: pedido.loteId, antes } })
        if (acerta || ocupados.has(id) || !entraNoDia(batida, pedido)) continue
        // Marks the id at once, so a line repeated within the slice is not created twice.
        ocupados.add(id)
        entram.push({
          ...batida,
          id,
          funcionarioNome: fichas.get(batida.funcionarioId)!.nome ?? '',
          metodo: 'importado',
          loteImportacaoId: pedido.loteId,
          lancadoPor: ator.nome,
        })
      }
      const novas = comOsPostos(entram, emVolta, escalas)
      for (const { id, ...nova } of novas) t.criar(`${pontos}/${id}`, nova)
      await acertarAlarmes(t, raiz, {
        quem: [...porPessoa(novas).keys()],
        periodo: { de: pedido.inicio, ate: pedido.fim },
        // Quem entra de madrugada pode ter batido na véspera.
        batidas: [...emVolta, ...novas],
        agora: Date.now(),
      })
    })
  // Counts what carries this loteId now instead of adding up the slices, so earlier requests of
  // the same batch are included and corrections are not.
  return banco.contar(pontos, { filtros: [['loteImportacaoId', '==', pedido.loteId]] })
}

/**
 * gravados starts at zero and is filled in at the very end, so a batch whose first run stopped
 * halfway still shows zero.
 */
function novoLote(pedido: Pedido, { ator, fichas }: Obra): Omit<LoteDePonto, 'id'> {
  const { tipo, inicio, fim, motivo, filtro, previstos } = pedido
  return {
    tipo,
    inicio,
    fim,
    motivo,
    filtro,
    previstos,
    gravados: 0,
    ...(pedido.tipo === 'importacao' && { arquivo: pedido.arquivo }),
    pessoas: pedido.pessoas.map(pessoa => ({
      funcionarioId: pessoa.funcionarioId,
      nome: fichas.get(pessoa.funcionarioId)!.nome ?? '',
      dias: pessoa.dias,
      ...('batidas' in pessoa && { batidas: pessoa.batidas }),
    })),
    porUid: ator.uid,
    porNome: ator.nome,
    em: agoraEmISO(),
  }
}

/** O registro do lote entra primeiro: o que parar no meio aparece na lista, e se desfaz ou se repete sem dobrar nada. */
export default funcao({
  entrada,
  quem: corrigeOPonto,
  async executar(pedido, contexto): Promise<{ loteId: string; gravados: number }> {
    const { banco, ator } = contexto
    const { loteId, inicio, fim } = pedido
    // The period is judged first, since the searches and limits below are built from it.
    const problema = conferirPeriodoDoLote(inicio, fim)
    if (problema) throw new ErroDaNuvem('invalid-argument', problema)
    const ids = pedido.pessoas.map(({ funcionarioId }) => funcionarioId)
    await conferirLimites(contexto, { pessoa: ids })
    const raiz = `orgs/${ator.orgId}`
    const fichas = mapaPorId(await banco.buscar(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', ids]] }))
    if (ids.some(id => !fichas.has(id))) throw recusa('Uma das pessoas do lote não está mais no cadastro.')
    const obra = { ...contexto, raiz, fichas }
    await (pedido.tipo === 'externo' ? conferirPresenca(pedido, obra) : conferirImportacao(pedido, obra))

    const caminho = `${raiz}/pontos_lotes/${loteId}` as const
    await banco.transacao(async t => {
      // A repeat goes straight on to the effects, with no second batch and no second entry in the
      // trail.
      if (await conferirQueAindaPode(t, pedido, obra)) return
      const lote = novoLote(pedido, obra)
      t.criar(caminho, lote)
      // Nothing has been applied yet at this point, so the trail entry states the forecast as the
      // amount.
      const resumo = `${resumoDoLote({ ...lote, gravados: lote.previstos })}: gravado`
      anotarAcaoNaTrilha(t, ator, { colecao: 'pontos_lotes', docId: loteId, alvo: NOMES_DOS_LOTES[lote.tipo], resumo })
    })
    const gravados = await (pedido.tipo === 'externo' ? darPresenca(pedido, obra) : importar(pedido, obra))
    await banco.atualizar(caminho, { gravados })
    return { loteId, gravados }
  },
})
